/*
 * Keeps what is logged about a clip, such as names, notes, points and date, as plain values behind
 * the IClipLoggingInfo interface. Getters return copies and setters overwrite one field, so a
 * caller changes the record only through a setter. All state sits in mLog, which Clone copies
 * whole and Serialize passes to the archive field by field. Nothing here locks or sends a message
 * when a value changes.
 */
#pragma once
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Core/ClassIDs.h"
#include "Core/Stored.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {

class ClipLoggingInfo final : public IClipLoggingInfo, public Stored<ClipLoggingInfo> {
    ORX_OBJECT(ClipLoggingInfo, IClipLoggingInfo, StoredObject)
public:
    // The ID and the name are the same as those under which RegisterClipClasses registers the
    // class, so change them together.
    static constexpr StoredClass kClass{kClipLoggingInfoClassID, "ClipLoggingInfo", 4, 3};

    ORX::UInt32 GetCaptureMode() const override { return mLog.captureMode; }
    void SetCaptureMode(ORX::UInt32 inCaptureMode) override { mLog.captureMode = inCaptureMode; }
    Text GetTapeName() const override { return mLog.tapeName; }
    void SetTapeName(const Text& inTapeName) override { mLog.tapeName = inTapeName; }
    Text GetClipName() const override { return mLog.clipName; }
    void SetClipName(const Text& inClipName) override { mLog.clipName = inClipName; }
    Text GetDescription() const override { return mLog.description; }
    void SetDescription(const Text& inDescription) override { mLog.description = inDescription; }
    Text GetScene() const override { return mLog.scene; }
    void SetScene(const Text& inScene) override { mLog.scene = inScene; }
    Text GetShotTake() const override { return mLog.shotTake; }
    void SetShotTake(const Text& inShotTake) override { mLog.shotTake = inShotTake; }
    Text GetLogNote() const override { return mLog.logNote; }
    void SetLogNote(const Text& inLogNote) override { mLog.logNote = inLogNote; }
    ORX::UInt32 GetTimecodeFormat() const override { return mLog.timecodeFormat; }
    // The one setter that checks its argument, and therefore not inline: the format must pass the
    // test in the source file.
    void SetTimecodeFormat(ORX::UInt32 inTimecodeFormat) override;
    kelmediatypes::FrameRate GetMediaFrameRate() const override { return mLog.mediaFrameRate; }
    void SetMediaFrameRate(const kelmediatypes::FrameRate& inFrameRate) override { mLog.mediaFrameRate = inFrameRate; }
    Time GetMediaInPoint() const override { return mLog.mediaInPoint; }
    void SetMediaInPoint(const Time& inPoint) override { mLog.mediaInPoint = inPoint; }
    Time GetMediaOutPoint() const override { return mLog.mediaOutPoint; }
    void SetMediaOutPoint(const Time& inPoint) override { mLog.mediaOutPoint = inPoint; }
    ORX::Date GetDateShot() const override { return mLog.dateShot; }
    void SetDateShot(const ORX::Date& inDate) override { mLog.dateShot = inDate; }

    IClipLoggingInfoRef Clone() const override;
    ORX::ORXUnknownRef GetSelfReference() override { return IClipLoggingInfoRef(this); }
    void Serialize(Archive& ar) override;

private:
    static ORX::Date GetDefaultDateShot();

    // The initializers are what a new record holds, and also what a field keeps if reading does
    // not overwrite it.
    struct {
        ORX::UInt32 captureMode = kCaptureMode_AudioAndVideo;
        Text tapeName, clipName, description, scene, shotTake, logNote;
        ORX::UInt32 timecodeFormat = kelmediatypes::kTimeDisplay_None;
        // Both points start as kTime_Invalid, so a record without points differs from one that
        // starts at time zero.
        Time mediaInPoint = kelmediatypes::kTime_Invalid, mediaOutPoint = kelmediatypes::kTime_Invalid;
        kelmediatypes::FrameRate mediaFrameRate;
        // Runs for each new record, but the date, 1 January 1980, is built once and then copied.
        ORX::Date dateShot = GetDefaultDateShot();
    } mLog;
};

} // namespace BE
