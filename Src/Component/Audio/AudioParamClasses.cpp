/*
 * Creates audio parameters of type float or bool and registers both classes with the class
 * factory. The public creators end in the local Create, which picks the class by type code and
 * runs a set-up function on the new object. CreateFloatAudioParam and CreateBoolAudioParam merely
 * fill in type, bounds and control type for CreateAudioComponentParam.
 */
#include "Component/Audio/AudioParamClasses.h"

#include "BE/Component/ControlTypes.h"
#include "Component/Audio/AudioComponentParam.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

// Makes a parameter of the type, and shows it to the function as what it is.
template <class SetUp>
IComponentParamRef Create(ORX::UInt32 inType, const SetUp& inSetUp)
{
    // Runs the set-up while the concrete type is still known; the caller gets just the interface.
    const auto finish = [&](const auto& inParam) {
        inSetUp(*inParam);
        return IComponentParamRef(inParam);
    };
    // Any other type code gives a null reference, and the set-up is not run.
    switch (inType) {
    case MF::ParamType<float>::kCode: return finish(ORX::NewInstance<AudioComponentParam<float>>());
    case MF::ParamType<bool>::kCode: return finish(ORX::NewInstance<AudioComponentParam<bool>>());
    default: return {};
    }
}

template <class T>
void Register()
{
    // Both texts are the same for float and bool, so the id alone tells the two classes apart.
    ORX::ClassFactory::RegisterORXClass(AudioParamFamily<T>::kClass.id, "ParamClassID<Type>()",
                                        "AudioComponentParam<Type>",
                                        ORX::ClassFactory::CreateObject<AudioComponentParam<T>>);
}

} // namespace

IComponentParamRef CreateAudioComponentParam(ORX::UInt32 inType, const ORX::ImmutableString& inName,
                                             const ORX::ImmutableString& inUnits,
                                             const ORX::ObjectPtr<MF::ParamValueBase>& inBox,
                                             const MF::ParamValueBase& inLowerBound,
                                             const MF::ParamValueBase& inUpperBound, bool inIsRangeLocked,
                                             bool inIsInverted, ORX::UInt32 inControlType)
{
    // The lambda is generic because it is compiled for the float class and for the bool class.
    return Create(inType, [&](auto& ioParam) {
        ioParam.Initialize(inName, inUnits, inBox);
        ioParam.SetUpperBound(inUpperBound);
        ioParam.SetLowerBound(inLowerBound);
        ioParam.SetRangeUpperBound(inUpperBound);
        ioParam.SetRangeLowerBound(inLowerBound);
        // The range has its bounds by now and is locked only afterwards.
        if (inIsRangeLocked) ioParam.LockRange();
        ioParam.SetInverted(inIsInverted);
        ioParam.SetParameterControlType(inControlType);
    });
}

// inBox is the object that holds the value; AudioFilterComponent passes an AudioFilterControl for
// the plug-in's parameter.
IComponentParamRef CreateFloatAudioParam(const ORX::ImmutableString& inName, const ORX::ImmutableString& inUnits,
                                         const ORX::ObjectPtr<MF::ParamValue<float>>& inBox, float inLowerBound,
                                         float inUpperBound, bool inIsRangeLocked, bool inIsInverted)
{
    return CreateAudioComponentParam(MF::ParamType<float>::kCode, inName, inUnits, inBox,
                                     MF::ParamValue<float>(inLowerBound), MF::ParamValue<float>(inUpperBound),
                                     inIsRangeLocked, inIsInverted, kControlType_Slider);
}

IComponentParamRef CreateBoolAudioParam(const ORX::ImmutableString& inName,
                                        const ORX::ObjectPtr<MF::ParamValue<bool>>& inBox)
{
    return CreateAudioComponentParam(MF::ParamType<bool>::kCode, inName, {}, inBox, MF::ParamValue<bool>(false),
                                     MF::ParamValue<bool>(true), false, false, kControlType_Switch);
}

// The parameter gets no name, value object or bounds here. AudioFilterComponent creates its
// offline parameters this way and supplies these in BindFilter.
IComponentParamRef CreateDefaultAudioComponentParam(ORX::UInt32 inType)
{
    return Create(inType, [](auto&) {});
}

// Has to run before the class factory is asked for either class by its id.
void RegisterAudioComponentParamClasses()
{
    Register<float>();
    Register<bool>();
}

} // namespace BE
