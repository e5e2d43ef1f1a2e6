/*
 * Keeps level, peak and maximum peak by channel in a ring that ProcessBuffer feeds and the getters
 * read; the dB getters convert the linear value at each call. Interval and hold time exist twice:
 * as times behind mTimesLock, which the setters change, and as frame counts in atomics, which the
 * measuring uses.
 */
#pragma once
#include <mutex>

#include "BE/Component/IAudioMeter.h"
#include "BE/Component/IAudioProcessor.h"
#include "Component/Audio/LevelRing.h"
#include "Component/AudioComponentImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// The level meter of a track. It has no parameters and leaves the sound as it is.
class AudioMeter final : public IAudioMeter,
                         public IAudioProcessor,
                         public AR::IAudioMeterSetter,
                         public Stored<AudioMeter>,
                         public AudioComponentImpl {
    ORX_OBJECT(AudioMeter, IAudioMeter, IAudioProcessor, AR::IAudioMeterSetter, StoredObject, AudioComponentImpl)
public:
    using Time = kelmediatypes::TickTime;
    static constexpr StoredClass kClass{kAudioMeterClassID, "AudioMeter", 2};

    AudioMeter() : AudioComponentImpl(kAudioComponentType_Meter) {}

    MF::AudioChannelType GetChannelType() const override { return AudioComponentImpl::GetChannelType(); }
    void SetChannelType(MF::AudioChannelType inType) override;
    void SetFrameRate(const kelmediatypes::FrameRate& inRate) override;

    void SetMeterInterval(const Time& inInterval) override;
    Time GetMeterInterval() const override;
    void SetPeakHoldTime(const Time& inHoldTime) override;
    Time GetPeakHoldTime() const override;
    // Takes effect with the next ProcessBuffer; switching off does not clear the ring.
    void SetEnabled(bool inIsEnabled) override { mIsEnabled = inIsEnabled; }

    float GetLevel(ORX::UInt32 inChannel) const override { return mRing.Get(LevelRing::kLevel, inChannel); }
    float GetLevelDB(ORX::UInt32 inChannel) const override { return ToDecibels(GetLevel(inChannel)); }
    float GetPeak(ORX::UInt32 inChannel) const override { return mRing.Get(LevelRing::kPeak, inChannel); }
    float GetPeakDB(ORX::UInt32 inChannel) const override { return ToDecibels(GetPeak(inChannel)); }
    float GetMaxPeak(ORX::UInt32 inChannel) const override { return mRing.Get(LevelRing::kMaxPeak, inChannel); }
    float GetMaxPeakDB(ORX::UInt32 inChannel) const override { return ToDecibels(GetMaxPeak(inChannel)); }
    void Reset() override { mRing.Clear(); }

    void Prepare(const Time& inRenderAhead) override;
    void ProcessBuffer(AR::AudioBuffer& inBuffer) override;

    ORX::UInt32 GetDelay() override { return 0; }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioProcessorRef& outProcessor) override;
    // Nothing is added, because the meter has no influence on the rendered sound.
    void AppendToRenderHash(AudioHashAccumulator&, bool) override {}

    IComponentRef Clone() override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    // Lower limit of mIntervalFrames, which also holds for an interval that comes to 0 frames.
    static constexpr ORX::UInt32 kShortestIntervalFrames = 4;

    static float ToDecibels(float inLevel);
    // Call it with mTimesLock held after a change of interval, hold time or rate, or the measuring
    // goes on with the old counts.
    void UpdateFrameCounts(const kelmediatypes::FrameRate& inFrameRate);

    mutable std::mutex mTimesLock; // also of the rate; measuring does not take it
    // The setters see to it that the hold time is never shorter than the interval.
    Time mInterval{0.01}, mHoldTime{3.0}, mRenderAhead;

    // The two frame counts are derived from the times above. They are atomic so that ProcessBuffer
    // can read them while a setter holds the lock.
    std::atomic<ORX::UInt32> mNumChannels = 0, mIntervalFrames = kShortestIntervalFrames, mHoldFrames = 0;
    // Off until SetEnabled turns it on.
    std::atomic<bool> mIsEnabled = false;
    LevelRing mRing;
};

} // namespace BE
