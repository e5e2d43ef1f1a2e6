/*
 * Holds how video is compiled: file type, compressor, depth, quality, data rate, recompression,
 * fields and keyframes, together with a VideoSettings part for the picture itself. Most setters
 * just assign; the two defined out of line first check their argument. The initializers matter
 * beyond new objects, because a value that an older archive lacks keeps whatever the member held
 * before reading.
 */
#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IVideoCompileSettings.h"
#include "Core/Stored.h"
#include "Project/Settings/VideoSettings.h"

namespace BE {

class VideoCompileSettings final : public IVideoCompileSettings, public Stored<VideoCompileSettings> {
    ORX_OBJECT(VideoCompileSettings, IVideoCompileSettings, StoredObject)
public:
    // Version 9 is the one that brought RenderDepth into the stored form. A further value needs
    // the next number here and a matching test in Serialize.
    static constexpr StoredClass kClass{kVideoCompileSettingsClassID, "VideoCompileSettings", 9};
    void Serialize(Archive& ar) override;

    // Hands out the held part itself, so changes made through the result belong to these settings.
    IVideoSettingsRef GetVideoSettings() const override { return mVideoSettings; }
    void SetVideoSettings(const IVideoSettingsRef& inVideoSettings) override;
    FourCC GetVideoCompilerClassIDFourCC() const override { return mVideoCompilerClassIDFourCC; }
    void SetVideoCompilerClassIDFourCC(FourCC inCode) override { mVideoCompilerClassIDFourCC = inCode; }
    FourCC GetVideoFileTypeFourCC() const override { return mVideoFileTypeFourCC; }
    void SetVideoFileTypeFourCC(FourCC inCode) override { mVideoFileTypeFourCC = inCode; }
    FourCC GetCompressor() const override { return mCompressor; }
    void SetCompressor(FourCC inCode) override { mCompressor = inCode; }
    ORX::UInt32 GetDepth() const override { return mDepth; }
    void SetDepth(ORX::UInt32 inValue) override { mDepth = inValue; }
    ORX::SInt32 GetRenderDepth() const override { return mRenderDepth; }
    void SetRenderDepth(ORX::SInt32 inValue) override { mRenderDepth = inValue; }
    MF::BinaryData GetCodecPrivateData() const override { return mCodecPrivateData; }
    void SetCodecPrivateData(const MF::BinaryData& inData) override { mCodecPrivateData = inData; }
    bool GetAspect43() const override { return mAspect43; }
    void SetAspect43(bool inValue) override { mAspect43 = inValue; }
    ORX::UInt32 GetQuality() const override { return mQuality; }
    void SetQuality(ORX::UInt32 inValue) override { mQuality = inValue; }
    // The flag and the rate are independent. Clearing the flag keeps the rate, so a rate of 3500
    // is still there when the flag is set again.
    bool GetUseDataRate() const override { return mUseDataRate; }
    void SetUseDataRate(bool inValue) override { mUseDataRate = inValue; }
    ORX::UInt32 GetDataRate() const override { return mDataRate; }
    void SetDataRate(ORX::UInt32 inValue) override { mDataRate = inValue; }
    bool GetForceRecompress() const override { return mForceRecompress; }
    void SetForceRecompress(bool inValue) override { mForceRecompress = inValue; }
    ORX::UInt32 GetForceRecompressValue() const override { return mForceRecompressValue; }
    void SetForceRecompressValue(ORX::UInt32 inValue) override { mForceRecompressValue = inValue; }
    bool GetDeinterlace() const override { return mDeinterlace; }
    void SetDeinterlace(bool inValue) override { mDeinterlace = inValue; }
    bool GetIgnoreVideoFilters() const override { return mIgnoreVideoFilters; }
    void SetIgnoreVideoFilters(bool inValue) override { mIgnoreVideoFilters = inValue; }
    bool GetOptimizeStills() const override { return mOptimizeStills; }
    void SetOptimizeStills(bool inValue) override { mOptimizeStills = inValue; }
    bool GetFramesAtMarkers() const override { return mFramesAtMarkers; }
    void SetFramesAtMarkers(bool inValue) override { mFramesAtMarkers = inValue; }
    bool GetRealTimePreview() const override { return mRealTimePreview; }
    void SetRealTimePreview(bool inValue) override { mRealTimePreview = inValue; }
    kelmediatypes::FieldType GetVideoFieldType() const override { return mVideoFieldType; }
    // Requires a field type other than kFieldType_Invalid.
    void SetVideoFieldType(kelmediatypes::FieldType inVideoFieldType) override;
    bool GetDoKeyframeEveryNFrames() const override { return mDoKeyframeEveryNFrames; }
    void SetDoKeyframeEveryNFrames(bool inValue) override { mDoKeyframeEveryNFrames = inValue; }
    ORX::UInt32 GetDoKeyframeEveryNFramesValue() const override { return mDoKeyframeEveryNFramesValue; }
    void SetDoKeyframeEveryNFramesValue(ORX::UInt32 inValue) override { mDoKeyframeEveryNFramesValue = inValue; }
    bool GetAddKeyframesAtMarkers() const override { return mAddKeyframesAtMarkers; }
    void SetAddKeyframesAtMarkers(bool inValue) override { mAddKeyframesAtMarkers = inValue; }
    bool GetAddKeyframesAtEdits() const override { return mAddKeyframesAtEdits; }
    void SetAddKeyframesAtEdits(bool inValue) override { mAddKeyframesAtEdits = inValue; }
    ORX::SInt32 GetRelativeFrameSize() const override { return mRelativeFrameSize; }
    void SetRelativeFrameSize(ORX::SInt32 inValue) override { mRelativeFrameSize = inValue; }

    // Copies the values, including those of the video settings, and keeps this object's own part
    // instead of sharing the source's.
    void CopyFrom(const IVideoCompileSettingsRef& inVideoCompileSettings) override;

private:
    // Static, because it serves as a member initializer and needs nothing from the object under
    // construction.
    static FourCC GetDefaultCompressor();

    // Created with the object and never null, as the setter requires a reference that is set.
    IVideoSettingsRef mVideoSettings = ORX::NewInstance<VideoSettings>();
    // Stays in place after reading archives older than version 7, which have no such value.
    FourCC mVideoCompilerClassIDFourCC = MakeFourCC("????");
    FourCC mVideoFileTypeFourCC = MakeFourCC("AVIV");
    // Worked out anew for each object from the user's language at that moment. Reading or copying
    // then replaces it, so a stored project does not change its compressor with the language.
    FourCC mCompressor = GetDefaultCompressor();
    ORX::UInt32 mDepth = 24;
    // Also the outcome for archives older than version 9 when they are read into a new object.
    ORX::SInt32 mRenderDepth = 0;
    MF::BinaryData mCodecPrivateData;
    bool mAspect43 = false;
    ORX::UInt32 mQuality = 100;
    bool mUseDataRate = false;
    ORX::UInt32 mDataRate = 3500;
    bool mForceRecompress = true;
    // Has an effect of its own only in the stored data here: SetForceRecompress does not alter it,
    // nor does setting it turn the flag on.
    ORX::UInt32 mForceRecompressValue = 2;
    bool mDeinterlace = false;
    bool mIgnoreVideoFilters = false;
    bool mOptimizeStills = false;
    bool mFramesAtMarkers = false;
    bool mRealTimePreview = true;
    // The braces give it a defined value; without them it could be indeterminate until set.
    kelmediatypes::FieldType mVideoFieldType{};
    bool mDoKeyframeEveryNFrames = false;
    // Zero goes with the cleared flag above. Setting the flag does not supply an interval, so a
    // caller that sets it has to set this too.
    ORX::UInt32 mDoKeyframeEveryNFramesValue = 0;
    bool mAddKeyframesAtMarkers = false;
    bool mAddKeyframesAtEdits = false;
    // Archives older than version 8 leave this at 1 in a new object.
    ORX::SInt32 mRelativeFrameSize = 1;
};

} // namespace BE
