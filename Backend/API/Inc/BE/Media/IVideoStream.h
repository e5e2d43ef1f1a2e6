#pragma once
#include "BE/Core/Action.h"
#include "MF/Types.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE::Deprecated {

// The pictures of a media. It also answers IMediaStream, IVideoSegments and MF::IRenderableCutlistProvider.
//
// The user may override what the file says of a property. The plain getter answers what is in force.
struct IVideoStream : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoStream, "7f8451ce-d092-458e-b29b-e4e3e88b0916")

    virtual ORX::UInt32 GetCodecType() const = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0;
    virtual ORX::ParamRect GetFrameRect() const = 0;

    // Alpha types are those of IVideoSource.
    virtual ORX::UInt32 GetAlphaType() const = 0;
    virtual bool IsAlphaTypeOverridden() const = 0;
    virtual ORX::UInt32 GetOverriddenAlphaType() const = 0;
    virtual ORX::UInt32 GetOriginalAlphaType() const = 0;
    virtual IActionRef CreateOverrideAlphaTypeAction(bool inIsOverridden, ORX::UInt32 inAlphaType) = 0;
    virtual bool IsAlphaInfoUncertain() const = 0; // of the next three properties too

    virtual bool GetIgnoreAlpha() const = 0;
    virtual bool IsIgnoreAlphaOverridden() const = 0;
    virtual bool GetOverriddenIgnoreAlpha() const = 0;
    virtual bool GetOriginalIgnoreAlpha() const = 0;
    virtual IActionRef CreateSetIgnoreAlphaAction(bool inIgnore) = 0;

    virtual bool GetInvertAlpha() const = 0;
    virtual bool IsInvertAlphaOverridden() const = 0;
    virtual bool GetOverriddenInvertAlpha() const = 0;
    virtual bool GetOriginalInvertAlpha() const = 0;
    virtual IActionRef CreateSetInvertAlphaAction(bool inInvert) = 0;

    virtual ORX::ParamColor GetAlphaMatteColor() const = 0;
    virtual bool IsAlphaMatteColorOverridden() const = 0;
    virtual ORX::ParamColor GetOverriddenAlphaMatteColor() const = 0;
    virtual ORX::ParamColor GetOriginalAlphaMatteColor() const = 0;
    virtual IActionRef CreateOverrideAlphaMatteColorAction(bool inIsOverridden, const ORX::ParamColor& inColor) = 0;

    // Without its pulldown a stream has four frames for every five of the file.
    virtual IActionRef CreateSetRemovePulldownAction(bool inRemove) = 0;
    virtual bool GetRemovePulldown() const = 0;

    virtual bool IsNumberedStills() const = 0;
    virtual bool IsStill() const = 0;
    virtual bool IsContinuousTime() const = 0;

    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual bool IsPixelAspectRatioOverridden() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetOverriddenPixelAspectRatio() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetOriginalPixelAspectRatio() const = 0;
    virtual IActionRef CreateOverridePixelAspectRatioAction(bool inIsOverridden,
                                                            const kelmediatypes::PixelAspectRatio& inRatio) = 0;
    virtual bool IsPixelAspectRatioUncertain() const = 0;

    virtual kelmediatypes::FieldType GetFieldType() const = 0;
    virtual bool IsFieldTypeOverridden() const = 0;
    virtual kelmediatypes::FieldType GetOverriddenFieldType() const = 0;
    virtual kelmediatypes::FieldType GetOriginalFieldType() const = 0;
    virtual bool IsFieldTypeUncertain() const = 0;
    virtual IActionRef CreateOverrideFieldTypeAction(bool inIsOverridden, kelmediatypes::FieldType inFieldType) = 0;

    virtual void GetImporterPrefs(MF::BinaryData& outPrefs) const = 0; // of its media, which has to exist
    virtual kelmediatypes::TickTime GetDuration() const = 0;
    virtual bool CarriesPulldown() const = 0; // asks the source, which has to exist
};
using IVideoStreamRef = ORX::InterfaceRef<IVideoStream>;

struct VideoStreamDescription {
    kelmediatypes::FrameRate mFrameRate;
    kelmediatypes::TickTime mDuration;
    bool mIsStill = false;
    bool mIsNumberedStills = false;
    ORX::UInt32 mCodecType = 0;
    ORX::ParamRect mFrameRect = {};
    kelmediatypes::PixelAspectRatio mPixelAspectRatio = {};
    ORX::UInt32 mAlphaType = 0; // the code that project files hold
    bool mInvertAlpha = false;
    bool mIsFrameRateOverridden = false;
    kelmediatypes::FrameRate mOverriddenFrameRate = {};
};

} // namespace BE::Deprecated
