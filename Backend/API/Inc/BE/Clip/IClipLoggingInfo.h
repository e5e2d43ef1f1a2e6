#pragma once
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

inline constexpr ORX::UInt32 kCaptureMode_Audio = 1;
inline constexpr ORX::UInt32 kCaptureMode_Video = 2;
inline constexpr ORX::UInt32 kCaptureMode_AudioAndVideo = 3;

// What was noted about footage when it was logged. A plain value: a master clip hands out a copy, and takes a changed
// one back by an action. A new one is made by kClipLoggingInfoClassID.
struct IClipLoggingInfo : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipLoggingInfo, "a85d3e61-9c27-4f0b-b4d8-52e7c1f09a36")
    using Text = kelcore::UTF16String;
    using Time = kelmediatypes::TickTime;

    virtual ORX::UInt32 GetCaptureMode() const = 0;
    virtual void SetCaptureMode(ORX::UInt32 inCaptureMode) = 0;
    virtual Text GetTapeName() const = 0;
    virtual void SetTapeName(const Text& inTapeName) = 0;
    virtual Text GetClipName() const = 0;
    virtual void SetClipName(const Text& inClipName) = 0;
    virtual Text GetDescription() const = 0;
    virtual void SetDescription(const Text& inDescription) = 0;
    virtual Text GetScene() const = 0;
    virtual void SetScene(const Text& inScene) = 0;
    virtual Text GetShotTake() const = 0;
    virtual void SetShotTake(const Text& inShotTake) = 0;
    virtual Text GetLogNote() const = 0;
    virtual void SetLogNote(const Text& inLogNote) = 0;

    // A kelmediatypes::TimeDisplay. It starts as kTimeDisplay_None, which cannot be set.
    virtual ORX::UInt32 GetTimecodeFormat() const = 0;
    virtual void SetTimecodeFormat(ORX::UInt32 inTimecodeFormat) = 0;

    virtual kelmediatypes::FrameRate GetMediaFrameRate() const = 0;
    virtual void SetMediaFrameRate(const kelmediatypes::FrameRate& inFrameRate) = 0;
    virtual Time GetMediaInPoint() const = 0; // kTime_Invalid until it is set
    virtual void SetMediaInPoint(const Time& inPoint) = 0;
    virtual Time GetMediaOutPoint() const = 0;
    virtual void SetMediaOutPoint(const Time& inPoint) = 0;
    virtual ORX::Date GetDateShot() const = 0; // files keep the day alone
    virtual void SetDateShot(const ORX::Date& inDate) = 0;

    virtual ORX::InterfaceRef<IClipLoggingInfo> Clone() const = 0;
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IClipLoggingInfoRef = ORX::InterfaceRef<IClipLoggingInfo>;

} // namespace BE
