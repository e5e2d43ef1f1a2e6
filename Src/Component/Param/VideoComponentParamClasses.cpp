/*
 * Holds one compile-time table that ties the type code of a parameter value to the class that
 * implements it. CreateParamForType looks a code up there and makes a new parameter, while
 * RegisterVideoComponentParamClasses gives the same entries to the class factory. A class added to
 * the table is thus known to both.
 */
#include "Component/VideoComponentParamClasses.h"

#include "Component/Param/ArbVideoComponentParam.h"
#include "Component/Param/PointComponentParam.h"
#include "Component/Param/VideoComponentParam.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

struct ParamClass {
    ORX::UInt32 type;
    ORX::ClassFactory::ClassEntry entry;
};

template <class Param>
constexpr ParamClass MakeClass(const char* inIDName)
{
    using Family = typename Param::Data::Family;
    // The code is derived from the value type of the class itself, so the two can't drift apart.
    return {MF::ParamType<typename Family::Value>::kCode,
            {Family::kClass.id, inIDName, Family::kClassName, ORX::ClassFactory::CreateObject<Param>}};
}
// The scalar classes share this ID name; the ID is what tells them apart.
template <class T>
constexpr ParamClass kScalarClass = MakeClass<VideoComponentParam<T>>("ParamClassID<Type>()");

constexpr ParamClass kParamClasses[] = {kScalarClass<ORX::SInt32>,
                                        kScalarClass<ORX::UInt32>,
                                        kScalarClass<ORX::SInt64>,
                                        kScalarClass<ORX::UInt64>,
                                        kScalarClass<float>,
                                        kScalarClass<double>,
                                        kScalarClass<bool>,
                                        kScalarClass<kelcore::UTF16String>,
                                        MakeClass<ArbVideoComponentParam>("kArbVideoComponentParamClassID"),
                                        MakeClass<PointComponentParam>("kPointComponentParamClassID")};

} // namespace

IComponentParamRef CreateParamForType(ORX::UInt32 inType)
{
    for (const ParamClass& each : kParamClasses) {
        if (each.type != inType) continue;
        // Calls the entry's own function, so it works before the classes are registered.
        ORX::ORXUnknownRef param;
        each.entry.create(param);
        return IComponentParamRef(param);
    }
    // An unknown code ends here and doesn't yield a null parameter.
    throw -1;
}

void RegisterVideoComponentParamClasses()
{
    for (const auto& [type, entry] : kParamClasses)
        ORX::ClassFactory::RegisterORXClass(entry.id, entry.idName, entry.className, entry.create);
}

} // namespace BE
