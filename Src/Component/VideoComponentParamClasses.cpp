/*
 * Holds one table of parameter classes that serves both CreateParamForType, which makes an object
 * from a type code, and the registration of the same creators with the class factory under their
 * IDs.
 */
#include "Component/VideoComponentParamClasses.h"

#include "Component/VideoComponentParam.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

struct ParamClass {
    ORX::UInt32 type;
    kelcore::utility::Guid id;
    ORX::CreateFunction create;
};

// Code, ID and creator all come from the same T, so they cannot disagree.
template <class T>
constexpr ParamClass kParamClass{MF::ParamType<T>::kCode, kParamClassID<T>,
                                 ORX::ClassFactory::CreateObject<VideoComponentParam<T>>};

constexpr ParamClass kParamClasses[] = {
    kParamClass<ORX::SInt32>, kParamClass<ORX::UInt32>, kParamClass<ORX::SInt64>, kParamClass<ORX::UInt64>,
    kParamClass<float>, kParamClass<double>, kParamClass<bool>, kParamClass<kelcore::UTF16String>};

} // namespace

IComponentParamRef CreateParamForType(ORX::UInt32 inType)
{
    for (const ParamClass& each : kParamClasses) {
        if (each.type != inType) continue;
        ORX::ORXUnknownRef param;
        each.create(param);
        return IComponentParamRef(param);
    }
    // A type outside the table throws, so no null reference is returned for it.
    throw -1;
}

void RegisterVideoComponentParamClasses()
{
    for (const ParamClass& each : kParamClasses)
        ORX::ClassFactory::RegisterORXClass(each.id, "ParamClassID<Type>()", "VideoComponentParam", each.create);
}

} // namespace BE
