#pragma once
#include "BE/Clip/ITimeRemapping.h"
#include "BE/Content/IContent.h"
#include "BE/Core/Action.h"
#include "MF/TimeTransform.h"

namespace BE {

// A range of a media or a sequence, played at a speed. It also answers IMarkerOwner, and IAudioClip or IVideoClip.
//
// The points are kept in native time, that of the source, and count from its end while the clip plays backwards.
// Clip time is native time divided by the speed; times are clip times unless they are called native.
struct IClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClip, "eba2d349-3767-4849-8b2f-6830b863b88a")
    using Time = kelmediatypes::TickTime;

    virtual kelcore::utility::Guid GetClipID() const = 0;
    virtual kelcore::utility::Guid GetMediaType() const = 0;
    virtual kelmediatypes::FrameRate GetFrameRate() const = 0; // of a cut, that of its sequence

    virtual double GetPlaybackSpeed() const = 0;                         // above zero, in either direction
    virtual IActionRef CreateSetPlaybackSpeedAction(double inSpeed) = 0; // for a cut, use that of IClipTrackItem
    virtual bool GetPlayBackwards() const = 0;
    virtual IActionRef CreateSetPlayBackwardsAction(bool inPlayBackwards) = 0; // keeps the range of the source
    // The sound then plays only from a preview. It is not silent while the picture is frozen: its last sound goes on.
    virtual bool GetMaintainAudioPitch() const = 0;
    virtual IActionRef CreateSetMaintainAudioPitchAction(bool inMaintainPitch) = 0;
    virtual ITimeRemappingRef GetTimeRemapping() const = 0;

    // Without points the range is the whole source. In a master clip a new point takes away the other one if it passes
    // that.
    virtual bool IsInPointSet() const = 0;
    virtual Time GetInPoint() const = 0;
    virtual Time GetNativeInPoint() const = 0;
    virtual bool IsOutPointSet() const = 0;
    virtual Time GetOutPoint() const = 0;
    virtual Time GetNativeOutPoint() const = 0;
    virtual IActionRef CreateSetInPointAction(const Time& inTime) = 0; // no earlier than zero
    virtual IActionRef CreateClearInPointAction() = 0;
    virtual IActionRef CreateSetOutPointAction(const Time& inTime) = 0;
    virtual IActionRef CreateClearOutPointAction() = 0;

    virtual Time GetDuration() const = 0;
    virtual Time GetSourceDuration() const = 0;
    virtual Time GetCurrentSourceDuration() const = 0; // what there is so far of a source that still grows
    virtual Time GetNativeSourceDuration() const = 0;
    virtual IContentRef GetContent() const = 0;

    // Whether it stands on a track. New groups of channels reach it only then.
    virtual bool IsInUse() const = 0;
    virtual IActionRef CreateSetInUseAction(bool inIsInUse) = 0;

    // From the time since the clip began to the time of the source, which counts from the start of the content's
    // boundaries if it has any.
    virtual MF::ITimeTransformRef GetTimeTransform() const = 0;

    // With a new ID and a content of its own, and not in use. The second one links the content's source quietly.
    virtual ORX::InterfaceRef<IClip> Clone() = 0;
    virtual ORX::InterfaceRef<IClip> CloneWithContentFlag() = 0;

    virtual void NotifyClipChanged() = 0;
};
using IClipRef = ORX::InterfaceRef<IClip>;

} // namespace BE
