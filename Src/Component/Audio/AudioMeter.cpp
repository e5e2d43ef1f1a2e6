/*
 * Measures levels as buffers pass and turns the meter's times into the frame counts needed for
 * that. The setters check and store the times under mTimesLock, then UpdateFrameCounts derives the
 * atomics that ProcessBuffer reads without the lock. UpdateFrameCounts requires a frame rate other
 * than zero, so the rate has to be there before the other setters are used.
 */
#include "Component/Audio/AudioMeter.h"

#include <cmath>

#include "AR/AudioRendererFactory.h"
#include "Audio/AudioChannelType.h"
#include "Core/PostProcessContext.h"

namespace BE {

namespace {

constexpr kelmediatypes::TickTime kIntervalLimit{0.0001}, kHoldTimeLimit{0.1}; // both are too short themselves
constexpr ORX::UInt32 kIntervalMask = 0xFFFFFFF4;

} // namespace

// A level of 1.0 gives 0 dB, 0.5 about -6.02 dB, and 0 negative infinity.
float AudioMeter::ToDecibels(float inLevel) { return float(20.0 * std::log10(inLevel)); }

void AudioMeter::SetChannelType(MF::AudioChannelType inType)
{
    AudioComponentImpl::SetChannelType(inType);
    mNumChannels = AudioChannelTypeToChannelCount(inType);
    // The levels held so far belong to the former channels.
    mRing.Clear();
    const std::lock_guard lock(mTimesLock);
    UpdateFrameCounts(GetFrameRate());
}

void AudioMeter::SetFrameRate(const kelmediatypes::FrameRate& inRate)
{
    const std::lock_guard lock(mTimesLock);
    AudioComponentImpl::SetFrameRate(inRate);
    UpdateFrameCounts(inRate);
}

void AudioMeter::SetMeterInterval(const Time& inInterval)
{
    const std::lock_guard lock(mTimesLock);
    if (inInterval <= kIntervalLimit || inInterval >= mHoldTime) throw eIllegalTimeValue();
    mInterval = inInterval;
    UpdateFrameCounts(GetFrameRate());
}

AudioMeter::Time AudioMeter::GetMeterInterval() const
{
    const std::lock_guard lock(mTimesLock);
    return mInterval;
}

void AudioMeter::SetPeakHoldTime(const Time& inHoldTime)
{
    const std::lock_guard lock(mTimesLock);
    if (inHoldTime <= kHoldTimeLimit || inHoldTime < mInterval) throw eIllegalTimeValue();
    mHoldTime = inHoldTime;
    UpdateFrameCounts(GetFrameRate());
}

AudioMeter::Time AudioMeter::GetPeakHoldTime() const
{
    const std::lock_guard lock(mTimesLock);
    return mHoldTime;
}

// The caller holds mTimesLock. The render-ahead time lengthens the hold: 3.0 with 1.0 ahead counts
// the frames of 4.0.
void AudioMeter::UpdateFrameCounts(const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    mIntervalFrames = std::max(ORX::UInt32(mInterval.ToFrame32(inFrameRate)) & kIntervalMask, kShortestIntervalFrames);
    mHoldFrames = ORX::UInt32((mHoldTime + mRenderAhead).ToFrame32(inFrameRate));
}

// The hold is counted with the render-ahead time of the render before.
void AudioMeter::Prepare(const Time& inRenderAhead)
{
    const std::lock_guard lock(mTimesLock);
    UpdateFrameCounts(GetFrameRate());
    mRenderAhead = inRenderAhead;
    // One less than the number of intervals begun within the render-ahead time: with an interval
    // of 0.01, 0.05 ahead gives 4 and 0.055 gives 5. The tick taken off makes an exact multiple
    // fall to the lower count.
    mRing.Start(inRenderAhead > mInterval ? (inRenderAhead.GetTicks() - 1) / mInterval.GetTicks() : 0);
}

void AudioMeter::ProcessBuffer(AR::AudioBuffer& inBuffer)
{
    if (mIsEnabled) mRing.Measure(inBuffer, {mNumChannels, mIntervalFrames, mHoldFrames});
}

ORX::Result AudioMeter::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                       AR::IAudioProcessorRef& outProcessor)
{
    return AR::AudioRendererFactory::CreateAudioMeterRenderer(inContext, GetFrameRate(), this, outProcessor);
}

IComponentRef AudioMeter::Clone()
{
    const auto copy = ORX::NewInstance<AudioMeter>();
    copy->CopyFrom(*this);
    // Atomics cannot be copied directly, hence the loads. The enabled state is not taken over, so
    // the copy starts with measuring off.
    copy->mNumChannels = mNumChannels.load();
    copy->mIntervalFrames = mIntervalFrames.load();
    copy->mHoldFrames = mHoldFrames.load();
    copy->mInterval = GetMeterInterval();
    copy->mHoldTime = GetPeakHoldTime();
    return copy;
}

void AudioMeter::PostLoad(const IProjectLoadSupportRef&, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    const std::lock_guard lock(mTimesLock);
    // The frame counts are not stored and have to be worked out again.
    UpdateFrameCounts(GetFrameRate());
}

void AudioMeter::Serialize(Archive& ar)
{
    SerializePart(ar);
    ORX::UInt32 count = mNumChannels;
    ar.Value("NumChannels", count);
    // Keeps a stored count within what the ring allows.
    if (ar.IsReading()) mNumChannels = std::min(count, LevelRing::kMaxChannels);
}

} // namespace BE
