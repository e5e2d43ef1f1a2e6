#include "BE/Video/ImportedVideoSegmentNode.h"

#include <cmath>

namespace BE {

using namespace Deprecated;
using kelmediatypes::FrameRate;
using kelmediatypes::PixelAspectRatio;
using kelmediatypes::TickTime;

namespace {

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

void AppendInterpretation(ORX::HashData& ioData, const IVideoStreamRef& inStream)
{
    Append(ioData, inStream->GetPixelAspectRatio(), inStream->GetFieldType(), inStream->GetAlphaType());
    const ORX::ParamColor matte = inStream->GetAlphaMatteColor();
    ioData.Append(&matte.value, 3);
    const FrameRate rate = inStream->GetFrameRate();
    if (rate != Deprecated::IMediaStreamRef(inStream)->GetOriginalFrameRate()) Append(ioData, rate);
}

// How often the picture changes: with every field, or in slow motion with every frame that is shown.
FrameRate GetRateOfChange(const FrameRate& inRate, bool inIsInterlaced, double inSpeed)
{
    constexpr double kSlowestMotion = 1e-6;
    if (const double speed = std::abs(inSpeed); speed > kSlowestMotion && speed < 1.0)
        return FrameRate(inRate.GetValue() / speed);
    return inIsInterlaced ? FrameRate(inRate.GetValue() * 2) : inRate;
}

// Holds sizes and their products beyond 32 bits.
struct SquarePixelRect {
    SquarePixelRect(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio)
        : left(inRect.left), top(inRect.top), width(std::trunc(inRatio.ToDouble() * (inRect.right - left))),
          height(inRect.bottom - top)
    {}

    bool HasShapeOf(const SquarePixelRect& inOther) const { return height * inOther.width == width * inOther.height; }
    bool Contains(const SquarePixelRect& inOther) const
    {
        return inOther.left >= left && inOther.left + inOther.width <= left + width && inOther.top >= top &&
               inOther.top + inOther.height <= top + height;
    }

    double left, top, width, height;
};

bool HasTransparency(ORX::UInt32 inAlphaType) { return inAlphaType != 0 && inAlphaType != 3; }

} // namespace

ImportedVideoSegmentNode::ImportedVideoSegmentNode(const IMediaRef& inMedia, ORX::SInt32 inIndex,
                                                   const TickTime& inClipIn, const TickTime& inClipOut,
                                                   bool inReverseFieldDominance, ORX::UInt32 inFieldProcessing,
                                                   bool inLowSpeedDeinterlace, bool inFrameBlend, bool inIgnoreAlpha,
                                                   bool inInvertAlpha, bool inScaleToFrameSize, bool inRemovePulldown,
                                                   double inFrameRateRatio)
    : VideoSegmentNode(kNodeType), mMedia(inMedia), mVideoStream(inMedia->GetStream(kMediaType_Video)),
      mVideoSource(Deprecated::IMediaStreamRef(mVideoStream)->GetSourceRef()), mIndex(inIndex), mClipIn(inClipIn),
      mClipOut(inClipOut), mFieldProcessing(inFieldProcessing), mReverseFieldDominance(inReverseFieldDominance),
      mLowSpeedDeinterlace(inLowSpeedDeinterlace), mFrameBlend(inFrameBlend), mIgnoreAlpha(inIgnoreAlpha),
      mInvertAlpha(inInvertAlpha), mRemovePulldown(inRemovePulldown), mScaleToFrameSize(inScaleToFrameSize),
      mStreamNumber(inMedia->GetStreamNumber()), mFrameRateRatio(inFrameRateRatio),
      mMediaOpaqueData(inMedia->GetImporterPrefs())
{
    if (inMedia->GetMediaState(true) == kMediaState_Online) mMediaInfo = inMedia->GetMediaInfo();
    if (!mMediaInfo) return;
    mMediaInfo->GetImporterData(mImporterData);
    mImporterText = mMediaInfo->GetImporterText();
}

VideoSegmentNodePtr ImportedVideoSegmentNode::Clone() const
{
    return std::make_shared<ImportedVideoSegmentNode>(*this);
}

bool ImportedVideoSegmentNode::IsCacheable() const
{
    if (mMediaInfo) return mMediaInfo->IsCacheable();
    return mMedia->HasBeenReplaced() && mMedia->GetReplacement().isCacheable;
}

bool ImportedVideoSegmentNode::Opaque(const ORX::ParamRect& inRect, const PixelAspectRatio& inRatio) const
{
    if (mMedia->IsOffline()) return true; // the picture that says so fills the frame
    const Deprecated::IMediaStreamRef stream = mMedia->GetStream(kMediaType_Video);
    if (!stream) return false;
    const IVideoSourceRef source(stream->GetSourceRef());
    if (HasTransparency(source->GetAlphaType())) return false;

    const SquarePixelRect asked(inRect, inRatio);
    const SquarePixelRect picture(source->GetFrameRect(), IVideoStreamRef(stream)->GetPixelAspectRatio());
    return mScaleToFrameSize ? picture.HasShapeOf(asked) : picture.Contains(asked);
}

void ImportedVideoSegmentNode::AppendHashData(ORX::HashData& ioData, const TickTime& inTime, const FrameRate& inRate,
                                              double inSpeed) const
{
    if (mMediaInfo || mMedia->HasBeenReplaced()) {
        AppendFile(ioData);
        const IVideoStreamRef stream(mMedia->GetStream(kMediaType_Video));
        AppendInterpretation(ioData, stream);
        AppendRange(ioData, mMediaOpaqueData);
        Append(ioData, mStreamNumber);
        if (inTime == kelmediatypes::kTime_Invalid)
            Append(ioData, mIndex);
        else
            AppendFrame(ioData, *stream, inTime, inRate, inSpeed);
        Append(ioData, mMediaInfo ? mMediaInfo->Flag20() : mMedia->GetReplacement().flag20, mScaleToFrameSize);
    }
    Append(ioData, mReverseFieldDominance, mFieldProcessing, mLowSpeedDeinterlace, mFrameBlend, mIgnoreAlpha,
           mInvertAlpha, mRemovePulldown);
}

void ImportedVideoSegmentNode::AppendFile(ORX::HashData& ioData) const
{
    static std::atomic<ORX::UInt32> sNeverTheSame{0};
    AppendRange(ioData, mMedia->GetFileKey());
    if (!IsCacheable()) Append(ioData, ++sNeverTheSame);

    MF::BinaryData modificationState;
    if (mMediaInfo)
        mMediaInfo->GetModificationState(modificationState);
    else
        modificationState = mMedia->GetReplacement().modificationState;
    AppendRange(ioData, modificationState);
}

void ImportedVideoSegmentNode::AppendFrame(ORX::HashData& ioData, const IVideoStream& inStream, const TickTime& inTime,
                                           const FrameRate& inRate, double inSpeed) const
{
    if (!inStream.IsStill()) {
        if (inStream.IsContinuousTime())
            Append(ioData, (inTime - mClipIn) / (mClipOut - mClipIn));
        else
            Append(ioData, inTime.ToFrame64(GetRateOfChange(inRate, inStream.GetFieldType() != 0, inSpeed)));
    }
    Append(ioData, inSpeed, mFrameRateRatio);
}

} // namespace BE
