#pragma once
#include <vector>

#include "MF/ParamValue.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct IClipTrackItem;
struct IComponent;
struct IComponentParam;
struct ISequence;
using IClipTrackItemRef = ORX::InterfaceRef<IClipTrackItem>;
using IComponentRef = ORX::InterfaceRef<IComponent>;
using IComponentParamRef = ORX::InterfaceRef<IComponentParam>;
using ISequenceRef = ORX::InterfaceRef<ISequence>;

// A question to an effect: whether the clip that it is applied to has no end.
inline constexpr ORX::UInt32 kFilterFlag_UnboundedMedia = 1;

// The family of a video effect. Match names begin with these letters and a point; there may be other families.
inline constexpr ORX::SInt32 kVideoFilterType_KT = 1, kVideoFilterType_QX = 2, kVideoFilterType_ZF = 3,
                             kVideoFilterType_Any = -1; // no effect has it

// One instance of a video effect of the host. The value objects have the type of the parameter asked about.
struct IVideoFilter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoFilter, "0053cd3f-c0f8-4b63-b65c-dbcd620e3742")
    virtual ORX::ImmutableString GetMatchName() = 0; // tells the effect in projects
    virtual kelcore::UTF16String GetDisplayName() = 0;
    virtual ORX::SInt32 GetVideoFilterType() = 0;
    virtual bool QueryFilterFlag(ORX::UInt32 inFlag) = 0;

    virtual ORX::UInt32 GetParamCount() = 0;
    // MF::ParamType; for any other the engine throws an int. ORX::UInt64 is a colour (ColorParameter.h).
    virtual ORX::UInt32 GetParamType(ORX::UInt32 inIndex) = 0;
    virtual void GetParamBounds(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) = 0;
    virtual void GetParamRange(ORX::UInt32 inIndex, MF::ParamValueBase& outLower, MF::ParamValueBase& outUpper) = 0;
    virtual void GetParamDefaultValue(ORX::UInt32 inIndex, MF::ParamValueBase& outValue) = 0;
    virtual kelcore::UTF16String GetParamName(ORX::UInt32 inIndex) = 0;
    virtual ORX::UInt32 GetParamControlType(ORX::UInt32 inIndex) = 0;
    virtual ORX::UInt32 GetParamControlSubType(ORX::UInt32 inIndex) = 0;
    virtual bool GetParamDiscontinuous(ORX::UInt32 inIndex) = 0; // whether each value stays until the next keyframe
    // By these a project finds its values again in another version of the plug-in; it also keeps those that this one
    // lacks. With -1, for none, all values are lost as soon as the plug-in has another number of parameters.
    virtual ORX::SInt32 GetParamID(ORX::UInt32 inIndex) = 0;
    virtual void SetParams(const std::vector<IComponentParamRef>& inParams) = 0;
    virtual ORX::ORXUnknownRef GetParamOwner(ORX::UInt32 inIndex) = 0;

    virtual ORX::InterfaceRef<IVideoFilter> Clone() = 0; // takes the sequence along
    virtual void SetSequence(const ISequenceRef& inSequence) = 0;
    virtual IClipTrackItemRef GetClipTrackItem() = 0;
    virtual void SetClipTrackItem(const IClipTrackItemRef& inItem) = 0;
    // A version that tells none right after it has been given some does not know them; then the project keeps them.
    virtual void GetPrivateData(MF::BinaryData& outData) = 0;
    virtual void SetPrivateData(const MF::BinaryData& inData) = 0;
};
using IVideoFilterRef = ORX::InterfaceRef<IVideoFilter>;

// Understands the values of a parameter that are mere bytes to the engine. IVideoFilter::GetParamOwner answers it, and
// is asked in the families above if the control type is kControlType_Arbitrary. Without an owner, reading an animated
// value throws, unless GetParamDiscontinuous is true. Threads that render may call it, several at once.
struct IParamOwner : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IParamOwner, "85e45000-89ef-4ef0-b727-bc3175367daf")
    // The value that has come the ratio, 0 to 1, of the way from the first to the second. The result code is not looked
    // at.
    virtual ORX::Result InterpolateArbitraryData(const MF::BinaryData& inFirst, const MF::BinaryData& inSecond,
                                                 double inRatio, MF::BinaryData& outValue) = 0;
};
using IParamOwnerRef = ORX::InterfaceRef<IParamOwner>;

// Make the effects that every clip has.
struct IIntrinsicVideoFilterFactory : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IIntrinsicVideoFilterFactory, "eb9d48d1-e19b-4618-af3c-2302d80f4c87")
    virtual IComponentRef CreateMotionComponent() = 0;
    virtual IComponentRef CreateOpacityComponent() = 0;
};
using IIntrinsicVideoFilterFactoryRef = ORX::InterfaceRef<IIntrinsicVideoFilterFactory>;

struct IIntrinsicAudioFilterFactory : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IIntrinsicAudioFilterFactory, "ca6472f0-368c-4e1e-9123-57a27b0ba6b2")
    virtual void CreateDefaultVolumeComponent(IComponentRef& outComponent, MF::AudioChannelType inChannelType,
                                              const kelmediatypes::FrameRate& inRate) = 0;
};
using IIntrinsicAudioFilterFactoryRef = ORX::InterfaceRef<IIntrinsicAudioFilterFactory>;

struct IFilterFactory : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IFilterFactory, "2391fed1-31f1-4c2e-9349-5ddb6630ce4c")
};
using IFilterFactoryRef = ORX::InterfaceRef<IFilterFactory>;

// One instance of a transition of the host. An audio transition with a curve of its own also answers
// AR::IAudioTransition.
struct ITransition : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ITransition, "8d3dfbed-7596-4a3c-a390-c4e38e597685")
    virtual kelcore::utility::Guid GetMediaType() = 0;
    virtual kelcore::UTF16String GetDisplayName() = 0;
    virtual ORX::ImmutableString GetMatchName() = 0;
    virtual ORX::InterfaceRef<ITransition> Clone() = 0; // may be empty
    virtual ORX::ORXUnknownRef GetSelf() = 0;
};
using ITransitionRef = ORX::InterfaceRef<ITransition>;

struct IVideoTransition : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoTransition, "42b40b89-6828-4f98-a0c3-30311b0e4e95")
    virtual std::vector<ORX::UInt8> GetDirections() = 0;
    virtual MF::BinaryData GetPrivateData() = 0;
    virtual void SetSequence(const ISequenceRef& inSequence) = 0;
};
using IVideoTransitionRef = ORX::InterfaceRef<IVideoTransition>;

} // namespace BE
