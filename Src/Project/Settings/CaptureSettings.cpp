#include "Project/Settings/CaptureSettings.h"

#include "kelcore/Contract.h"

namespace BE {

void CaptureSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 6) return;
    ar.Value("RecordModuleDisplayName", mRecordModuleDisplayName);
    ar.Value("SupportedFileExtension", mSupportedFileExtension);
    if (ar.Version() >= 9) ar.Value("RecorderID", mRecorderID);
    ar.Value("VideoFrameRate", mVideoFrameRate);
    ar.Value("VideoFrameSize", mVideoFrameSize);
    ar.Value("VideoCompressorFourCC", mVideoCompressorFourCC);
    ar.Value("VideoCompressorDisplayName", mVideoCompressorDisplayName);
    ar.Value("AudioCompressorFourCC", mAudioCompressorFourCC);
    ar.Value("AudioCompressorDisplayName", mAudioCompressorDisplayName);
    ar.Value("AudioFrameRate", mAudioFrameRate);
    ar.Value("AudioSampleType", mAudioSampleType);
    ar.Value("AudioChannelType", mAudioChannelType);
    ar.Value("CapturePrefs0", mCapturePrefs0);
    if (ar.Version() >= 7) ar.Value("AbortCaptureOnDroppedFrames", mAbortCaptureOnDroppedFrames);
}

void CaptureSettings::CopyFrom(const ICaptureSettingsRef& inCaptureSettings)
{
    KEL_REQUIRE(inCaptureSettings != NULL);
    mRecordModuleDisplayName = inCaptureSettings->GetRecordModuleDisplayName();
    mSupportedFileExtension = inCaptureSettings->GetSupportedFileExtension();
    mRecorderID = inCaptureSettings->GetRecorderID();
    mVideoFrameRate = inCaptureSettings->GetVideoFrameRate();
    mVideoFrameSize = inCaptureSettings->GetVideoFrameSize();
    mVideoCompressorFourCC = inCaptureSettings->GetVideoCompressorFourCC();
    mVideoCompressorDisplayName = inCaptureSettings->GetVideoCompressorDisplayName();
    mAudioCompressorFourCC = inCaptureSettings->GetAudioCompressorFourCC();
    mAudioCompressorDisplayName = inCaptureSettings->GetAudioCompressorDisplayName();
    mAudioFrameRate = inCaptureSettings->GetAudioFrameRate();
    mAudioSampleType = inCaptureSettings->GetAudioSampleType();
    mAudioChannelType = inCaptureSettings->GetAudioChannelType();
    mCapturePrefs0 = inCaptureSettings->GetCapturePrefs0();
    mAbortCaptureOnDroppedFrames = inCaptureSettings->GetAbortCaptureOnDroppedFrames();
}

ICaptureSettingsRef CaptureSettings::Clone() const
{
    const ICaptureSettingsRef clone = ORX::NewInstance<CaptureSettings>();
    clone->CopyFrom(const_cast<CaptureSettings*>(this));
    return clone;
}

} // namespace BE
