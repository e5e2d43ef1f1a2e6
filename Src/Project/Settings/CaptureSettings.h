#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/ICaptureSettings.h"
#include "Core/Stored.h"

namespace BE {

class CaptureSettings final : public ICaptureSettings, public Stored<CaptureSettings> {
    ORX_OBJECT(CaptureSettings, ICaptureSettings, StoredObject)
public:
    static constexpr StoredClass kClass{kCaptureSettingsClassID, "CaptureSettings", 10};
    void Serialize(Archive& ar) override;

    kelcore::UTF16String GetRecordModuleDisplayName() const override { return mRecordModuleDisplayName; }
    void SetRecordModuleDisplayName(const kelcore::UTF16String& inText) override { mRecordModuleDisplayName = inText; }
    kelcore::UTF16String GetSupportedFileExtension() const override { return mSupportedFileExtension; }
    void SetSupportedFileExtension(const kelcore::UTF16String& inText) override { mSupportedFileExtension = inText; }
    kelcore::utility::Guid GetRecorderID() const override { return mRecorderID; }
    void SetRecorderID(const kelcore::utility::Guid& inID) override { mRecorderID = inID; }
    kelmediatypes::FrameRate GetVideoFrameRate() const override { return mVideoFrameRate; }
    void SetVideoFrameRate(const kelmediatypes::FrameRate& inRate) override { mVideoFrameRate = inRate; }
    ORX::ParamRect GetVideoFrameSize() const override { return mVideoFrameSize; }
    void SetVideoFrameSize(const ORX::ParamRect& inRect) override { mVideoFrameSize = inRect; }
    FourCC GetVideoCompressorFourCC() const override { return mVideoCompressorFourCC; }
    void SetVideoCompressorFourCC(FourCC inCode) override { mVideoCompressorFourCC = inCode; }
    kelcore::UTF16String GetVideoCompressorDisplayName() const override { return mVideoCompressorDisplayName; }
    void SetVideoCompressorDisplayName(const kelcore::UTF16String& inText) override
    {
        mVideoCompressorDisplayName = inText;
    }
    FourCC GetAudioCompressorFourCC() const override { return mAudioCompressorFourCC; }
    void SetAudioCompressorFourCC(FourCC inCode) override { mAudioCompressorFourCC = inCode; }
    kelcore::UTF16String GetAudioCompressorDisplayName() const override { return mAudioCompressorDisplayName; }
    void SetAudioCompressorDisplayName(const kelcore::UTF16String& inText) override
    {
        mAudioCompressorDisplayName = inText;
    }
    kelmediatypes::FrameRate GetAudioFrameRate() const override { return mAudioFrameRate; }
    void SetAudioFrameRate(const kelmediatypes::FrameRate& inRate) override { mAudioFrameRate = inRate; }
    ORX::SInt32 GetAudioSampleType() const override { return mAudioSampleType; }
    void SetAudioSampleType(ORX::SInt32 inValue) override { mAudioSampleType = inValue; }
    ORX::SInt32 GetAudioChannelType() const override { return mAudioChannelType; }
    void SetAudioChannelType(ORX::SInt32 inValue) override { mAudioChannelType = inValue; }
    MF::BinaryData GetCapturePrefs0() const override { return mCapturePrefs0; }
    void SetCapturePrefs0(const MF::BinaryData& inData) override { mCapturePrefs0 = inData; }
    bool GetAbortCaptureOnDroppedFrames() const override { return mAbortCaptureOnDroppedFrames; }
    void SetAbortCaptureOnDroppedFrames(bool inValue) override { mAbortCaptureOnDroppedFrames = inValue; }

    ICaptureSettingsRef Clone() const override;
    void CopyFrom(const ICaptureSettingsRef& inCaptureSettings) override;

private:
    kelcore::UTF16String mRecordModuleDisplayName;
    kelcore::UTF16String mSupportedFileExtension;
    kelcore::utility::Guid mRecorderID;
    kelmediatypes::FrameRate mVideoFrameRate;
    ORX::ParamRect mVideoFrameSize;
    FourCC mVideoCompressorFourCC = 0;
    kelcore::UTF16String mVideoCompressorDisplayName;
    FourCC mAudioCompressorFourCC = 0;
    kelcore::UTF16String mAudioCompressorDisplayName;
    kelmediatypes::FrameRate mAudioFrameRate;
    ORX::SInt32 mAudioSampleType = -1;
    ORX::SInt32 mAudioChannelType = 0;
    MF::BinaryData mCapturePrefs0;
    bool mAbortCaptureOnDroppedFrames = false;
};

} // namespace BE
