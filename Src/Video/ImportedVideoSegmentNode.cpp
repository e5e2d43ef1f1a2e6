/*
 * Describes one stretch of imported video for rendering: it answers whether the picture hides what
 * lies beneath, and feeds a hash with what shapes the picture. The constructor copies the media's
 * settings and, if the media is online, asks the importer for its answers. AppendHashData later
 * combines these with the time, rate and speed asked for, so that requests for the same picture
 * give the same data. The order and width of the appended values are part of the hash, so changing
 * either changes the hash.
 */
#include "BE/Video/ImportedVideoSegmentNode.h"

#include <cmath>

#include "Core/Steps.h"

namespace BE {

using namespace Deprecated;
using kelmediatypes::FrameRate;
using kelmediatypes::PixelAspectRatio;
using kelmediatypes::TickTime;

namespace {

// Takes the bytes of each value as they lie in memory, in argument order. A type that holds a
// pointer would add its address and not its content.
template <class... Values>
void Append(ORX::HashData& ioData, const Values&... inValues)
{
    (ioData.Append(&inValues, sizeof inValues), ...);
}

template <class Range>
void AppendRange(ORX::HashData& ioData, const Range& inRange)
{
    ioData.Append(inRange.data(), inRange.size() * sizeof *inRange.data());
}

// How often the picture changes: with every field, or in slow motion with every frame that is shown.
FrameRate GetRateOfChange(const FrameRate& inRate, bool inIsInterlaced, double inSpeed)
{
    constexpr double kSlowestMotion = 1e-6;
    // Slow motion is tested first, so it also decides for interlaced video. At rate 30 and speed
    // 0.5 or -0.5 the result is 60. Speeds up to 1e-6 are left out, as the division would give an
    // enormous or infinite rate.
    if (const double speed = std::abs(inSpeed); speed > kSlowestMotion && speed < 1.0)
        return FrameRate(inRate.GetValue() / speed);
    return inIsInterlaced ? FrameRate(inRate.GetValue() * 2) : inRate;
}

// Holds sizes and their products beyond 32 bits.
struct SquarePixelRect {
    // Only the width is scaled: 720 pixels at a ratio of 1.5 become 1080, and a fraction is cut
    // off. The width is computed from left, which must therefore stay declared before it.
    SquarePixelRect(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio)
        : left(inRect.left), top(inRect.top), width(std::trunc(inRatio.ToDouble() * (inRect.right - left))),
          height(inRect.bottom - top)
    {}

    // Multiplies crosswise instead of dividing, so no quotient is rounded: 320 x 240 and 640 x 480
    // both give 153600.
    bool HasShapeOf(const SquarePixelRect& inOther) const { return height * inOther.width == width * inOther.height; }
    bool Contains(const SquarePixelRect& inOther) const
    {
        return inOther.left >= left && inOther.left + inOther.width <= left + width && inOther.top >= top &&
               inOther.top + inOther.height <= top + height;
    }

    double left, top, width, height;
};

// Types 0 and 3 count as opaque, and every other value as transparent.
bool HasTransparency(ORX::UInt32 inAlphaType) { return inAlphaType != 0 && inAlphaType != 3; }

} // namespace

ImportedVideoSegmentNode::Interpretation::Interpretation(const IVideoStreamRef& inStream)
    : ratio(inStream->GetPixelAspectRatio()), fieldType(inStream->GetFieldType()), alphaType(inStream->GetAlphaType()),
      matteColor(inStream->GetAlphaMatteColor()), rate(inStream->GetFrameRate()),
      originalRate(Deprecated::IMediaStreamRef(inStream)->GetOriginalFrameRate()), isStill(inStream->IsStill()),
      isContinuousTime(inStream->IsContinuousTime())
{}

// The source and the interpretation are read from mVideoStream, so that member has to be
// initialized before them. The media needs a video stream, as its settings are copied here.
ImportedVideoSegmentNode::ImportedVideoSegmentNode(const IMediaRef& inMedia, ORX::SInt32 inIndex,
                                                   const TickTime& inClipIn, const TickTime& inClipOut,
                                                   bool inReverseFieldDominance, ORX::UInt32 inFieldProcessing,
                                                   bool inLowSpeedDeinterlace, bool inFrameBlend, bool inIgnoreAlpha,
                                                   bool inInvertAlpha, bool inScaleToFrameSize, bool inRemovePulldown,
                                                   double inFrameRateRatio)
    : VideoSegmentNode(kNodeType), mMedia(inMedia), mVideoStream(inMedia->GetStream(kMediaType_Video)),
      mVideoSource(Deprecated::IMediaStreamRef(mVideoStream)->GetSourceRef()), mInterpretation(mVideoStream),
      mFileKey(inMedia->GetFileKey()), mIsOffline(inMedia->IsOffline()), mIndex(inIndex), mClipIn(inClipIn),
      mClipOut(inClipOut), mFieldProcessing(inFieldProcessing), mReverseFieldDominance(inReverseFieldDominance),
      mLowSpeedDeinterlace(inLowSpeedDeinterlace), mFrameBlend(inFrameBlend), mIgnoreAlpha(inIgnoreAlpha),
      mInvertAlpha(inInvertAlpha), mRemovePulldown(inRemovePulldown), mScaleToFrameSize(inScaleToFrameSize),
      mStreamNumber(inMedia->GetStreamNumber()), mFrameRateRatio(inFrameRateRatio),
      mMediaOpaqueData(inMedia->GetImporterPrefs())
{
    if (mFileKey.empty()) mFileKey = inMedia->GetFilePath(); // as of a title, which lies in no file
    // A replacement supplies the file data at first, but if the media is online and has info,
    // AskImporter starts mFile anew. With neither, mFile stays empty and the node is not
    // cacheable.
    if (inMedia->HasBeenReplaced()) mFile = inMedia->GetReplacement();
    if (inMedia->GetMediaState(true) == kMediaState_Online) mMediaInfo = inMedia->GetMediaInfo();
    if (mMediaInfo) AskImporter();
}

// One that fails costs its own pictures their previews, and the film around them nothing.
void ImportedVideoSegmentNode::AskImporter()
{
    // Created before the importer is asked, so the node has file data even if the importer fails.
    // Answers given before a failure are kept.
    mFile.emplace();
    mMedia->GetModificationState(mFile->modificationState);
    TryStep([&] {
        mFile->isCacheable = mMediaInfo->IsCacheable();
        mFile->flag20 = mMediaInfo->Flag20();
        mMediaInfo->GetImporterData(mImporterData);
        mImporterText = mMediaInfo->GetImporterText();
    });
}

VideoSegmentNodePtr ImportedVideoSegmentNode::Clone() const
{
    return std::make_shared<ImportedVideoSegmentNode>(*this);
}

bool ImportedVideoSegmentNode::IsCacheable() const { return mFile && mFile->isCacheable; }

bool ImportedVideoSegmentNode::Opaque(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio) const
{
    if (mIsOffline) return true; // the picture that says so fills the frame
    // Asks the source for its alpha type, not the copied interpretation.
    if (HasTransparency(mVideoSource->GetAlphaType())) return false;

    const SquarePixelRect asked(inRect, inRatio);
    const SquarePixelRect picture(mVideoSource->GetFrameRect(), mInterpretation.ratio);
    // A scaled picture fills the frame if the shapes match; an unscaled one has to cover the area.
    // A 320 x 240 picture in a 640 x 480 area at the same origin is opaque only when scaled.
    return mScaleToFrameSize ? picture.HasShapeOf(asked) : picture.Contains(asked);
}

void ImportedVideoSegmentNode::AppendHashData(ORX::HashData& ioData, const TickTime& inTime, const FrameRate& inRate,
                                              double inSpeed) const
{
    if (mFile) {
        AppendFile(ioData);
        AppendInterpretation(ioData);
        AppendRange(ioData, mMediaOpaqueData);
        Append(ioData, mStreamNumber);
        // An invalid time stands for the clip as a whole, not for one frame.
        if (inTime == kelmediatypes::kTime_Invalid)
            AppendAllFrames(ioData);
        else
            AppendFrame(ioData, inTime, inRate, inSpeed);
        Append(ioData, mFile->flag20, mScaleToFrameSize);
    }
    // Added even without file data, so nodes with different settings still differ.
    Append(ioData, mReverseFieldDominance, mFieldProcessing, mLowSpeedDeinterlace, mFrameBlend, mIgnoreAlpha,
           mInvertAlpha, mRemovePulldown);
}

void ImportedVideoSegmentNode::AppendFile(ORX::HashData& ioData) const
{
    static std::atomic<ORX::UInt32> sNeverTheSame{0};
    AppendRange(ioData, mFileKey);
    // The counter is shared by all nodes and gives each call a new number, so equal requests for
    // an uncacheable picture do not match. It is atomic, so simultaneous calls get different
    // numbers.
    if (!IsCacheable()) Append(ioData, ++sNeverTheSame);
    AppendRange(ioData, mFile->modificationState);
}

void ImportedVideoSegmentNode::AppendInterpretation(ORX::HashData& ioData) const
{
    const Interpretation& picture = mInterpretation;
    Append(ioData, picture.ratio, picture.fieldType, picture.alphaType);
    // Only the first three bytes of the matte colour count.
    ioData.Append(&picture.matteColor.value, 3);
    // A rate equal to the original adds nothing; only a changed one sets the hash apart.
    if (picture.rate != picture.originalRate) Append(ioData, picture.rate);
}

// Those of continuous time, as of rolling credits, are spread over the clip.
void ImportedVideoSegmentNode::AppendAllFrames(ORX::HashData& ioData) const
{
    Append(ioData, mIndex);
    // Trimming such a clip changes its pictures, so both ends belong to the hash. For other clips
    // and for stills they are left out.
    if (mInterpretation.isContinuousTime && !mInterpretation.isStill) Append(ioData, mClipIn, mClipOut);
}

void ImportedVideoSegmentNode::AppendFrame(ORX::HashData& ioData, const TickTime& inTime, const FrameRate& inRate,
                                           double inSpeed) const
{
    // A still looks the same at any time, so the time is left out and all its moments share a
    // hash, given equal speeds.
    if (!mInterpretation.isStill) {
        // Continuous pictures depend on how far the clip has run: from 10 to 20 seconds, a time of
        // 15 gives one half. Others use a frame number at the rate of change, so interlaced video
        // at rate 25 is counted at 50, and 0.04 seconds is number 2.
        if (mInterpretation.isContinuousTime)
            Append(ioData, (inTime - mClipIn) / (mClipOut - mClipIn));
        else
            Append(ioData, inTime.ToFrame64(GetRateOfChange(inRate, mInterpretation.fieldType != 0, inSpeed)));
    }
    Append(ioData, inSpeed, mFrameRateRatio);
}

} // namespace BE
