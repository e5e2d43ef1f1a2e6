#pragma once
#include <optional>

#include "BE/Media/IMedia.h"
#include "BE/Media/IVideoStream.h"
#include "BE/Video/VideoSegmentNode.h"

namespace BE {

// The frames of a media and how they are to be treated. What it answers is as the media was when the node was made.
class BE_EXPORT ImportedVideoSegmentNode : public VideoSegmentNode {
public:
    static constexpr ORX::UInt32 kNodeType = 1;

    // The media has to have a video stream.
    ImportedVideoSegmentNode(const Deprecated::IMediaRef& inMedia, ORX::SInt32 inIndex,
                             const kelmediatypes::TickTime& inClipIn, const kelmediatypes::TickTime& inClipOut,
                             bool inReverseFieldDominance, ORX::UInt32 inFieldProcessing, bool inLowSpeedDeinterlace,
                             bool inFrameBlend, bool inIgnoreAlpha, bool inInvertAlpha, bool inScaleToFrameSize,
                             bool inRemovePulldown, double inFrameRateRatio);

    bool Empty() const override { return false; }
    bool Opaque(const ORX::ParamRect& inRect, const kelmediatypes::PixelAspectRatio& inRatio) const override;
    VideoSegmentNodePtr Clone() const override;
    bool IsCacheable() const override;
    void AppendHashData(ORX::HashData& ioData, const kelmediatypes::TickTime& inTime,
                        const kelmediatypes::FrameRate& inRate, double inSpeed) const override;

    Deprecated::IMediaRef GetMedia() const { return mMedia; }
    Deprecated::IMediaInfoRef GetMediaInfo() const { return mMediaInfo; } // empty unless the media was online
    Deprecated::IVideoStreamRef GetVideoStream() const { return mVideoStream; }
    Deprecated::IVideoSourceRef GetVideoSource() const { return mVideoSource; } // may be empty
    ORX::SInt32 GetIndex() const { return mIndex; }
    kelmediatypes::TickTime GetClipIn() const { return mClipIn; }
    kelmediatypes::TickTime GetClipOut() const { return mClipOut; }
    bool GetReverseFieldDominance() const { return mReverseFieldDominance; }
    ORX::UInt32 GetFieldProcessing() const { return mFieldProcessing; }
    bool GetLowSpeedDeinterlace() const { return mLowSpeedDeinterlace; }
    bool GetFrameBlend() const { return mFrameBlend; }
    bool GetIgnoreAlpha() const { return mIgnoreAlpha; }
    bool GetInvertAlpha() const { return mInvertAlpha; }
    bool GetRemovePulldown() const { return mRemovePulldown; }
    bool GetScaleToFrameSize() const { return mScaleToFrameSize; }
    virtual double GetFrameRateRatio() const { return mFrameRateRatio; }
    virtual MF::BinaryData GetMediaOpaqueData() const { return mMediaOpaqueData; } // the importer's settings

private:
    // What is in force for the pictures.
    struct Interpretation {
        explicit Interpretation(const Deprecated::IVideoStreamRef& inStream);

        kelmediatypes::PixelAspectRatio ratio;
        kelmediatypes::FieldType fieldType;
        ORX::UInt32 alphaType;
        ORX::ParamColor matteColor;
        kelmediatypes::FrameRate rate, originalRate;
        bool isStill, isContinuousTime;
    };

    void AskImporter();
    void AppendFile(ORX::HashData& ioData) const;
    void AppendInterpretation(ORX::HashData& ioData) const;
    void AppendAllFrames(ORX::HashData& ioData) const;
    void AppendFrame(ORX::HashData& ioData, const kelmediatypes::TickTime& inTime,
                     const kelmediatypes::FrameRate& inRate, double inSpeed) const;

    Deprecated::IMediaRef mMedia;
    Deprecated::IMediaInfoRef mMediaInfo;
    Deprecated::IVideoStreamRef mVideoStream;
    Deprecated::IVideoSourceRef mVideoSource;
    Interpretation mInterpretation;
    std::optional<Deprecated::MediaReplacement> mFile; // empty of a media that was offline
    kelcore::UTF16String mFileKey;
    bool mIsOffline;
    ORX::SInt32 mIndex;
    kelmediatypes::TickTime mClipIn, mClipOut;
    ORX::UInt32 mFieldProcessing;
    bool mReverseFieldDominance, mLowSpeedDeinterlace, mFrameBlend;
    bool mIgnoreAlpha, mInvertAlpha, mRemovePulldown, mScaleToFrameSize;
    ORX::UInt64 mStreamNumber;
    double mFrameRateRatio;
    MF::BinaryData mMediaOpaqueData;
    MF::BinaryData mImporterData;
    kelcore::UTF16String mImporterText;
};

} // namespace BE
