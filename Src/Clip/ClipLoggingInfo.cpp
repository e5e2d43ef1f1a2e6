/*
 * Does the work of a logging record that is more than plain access: checking timecode formats,
 * supplying the default date, copying and storage. SetTimecodeFormat and Serialize share one test
 * of the format. The setter requires a value that passes, while reading drops one that fails and
 * carries on.
 */
#include "Clip/ClipLoggingInfo.h"

#include "Core/Storage/Numbers.h"
#include "kelcore/Contract.h"

using namespace kelmediatypes;

namespace BE {

namespace {

bool IsTimecodeFormat(ORX::UInt32 inFormat)
{
    return (inFormat >= kTimeDisplay_24Timecode && inFormat <= kTimeDisplay_35mmFeetFrames) ||
           inFormat == kTimeDisplay_AudioSamplesTimecode || inFormat == kTimeDisplay_AudioMsTimecode;
}

} // namespace

ORX::Date ClipLoggingInfo::GetDefaultDateShot()
{
    static const ORX::Date sDate = [] {
        ORX::Date date;
        Numbers::Join({1980, 1, 1}, date);
        return date;
    }();
    return sDate;
}

void ClipLoggingInfo::SetTimecodeFormat(ORX::UInt32 inTimecodeFormat)
{
    KEL_REQUIRE(IsTimecodeFormat(inTimecodeFormat));
    mLog.timecodeFormat = inTimecodeFormat;
}

IClipLoggingInfoRef ClipLoggingInfo::Clone() const
{
    // The whole of mLog is assigned at once, so a field added to it is copied without a change
    // here, though Serialize needs a line for it.
    const auto copy = ORX::NewInstance<ClipLoggingInfo>();
    copy->mLog = mLog;
    return copy;
}

void ClipLoggingInfo::Serialize(Archive& ar)
{
    ar.Value("CaptureMode", mLog.captureMode);
    ar.Value("TapeName", mLog.tapeName);
    ar.Value("ClipName", mLog.clipName);
    ar.Value("Description", mLog.description);
    ar.Value("Scene", mLog.scene);
    ar.Value("ShotTake", mLog.shotTake);
    ar.Value("LogNote", mLog.logNote);
    ar.Value("MediaInPoint", mLog.mediaInPoint);
    ar.Value("MediaOutPoint", mLog.mediaOutPoint);
    ar.Value("MediaFrameRate", mLog.mediaFrameRate);
    ar.Value("DateShot", mLog.dateShot);

    // The format goes through a local, so that a stored value that fails the test leaves the
    // member as it was.
    ORX::UInt32 timecodeFormat = mLog.timecodeFormat;
    ar.Value("TimecodeFormat", timecodeFormat);
    if (ar.IsReading() && IsTimecodeFormat(timecodeFormat)) mLog.timecodeFormat = timecodeFormat;
}

} // namespace BE
