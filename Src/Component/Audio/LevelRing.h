#pragma once
#include <array>
#include <atomic>
#include <vector>

#include "AR/AudioBuffer.h"

namespace BE {

// Measures sound that is rendered ahead, and shows each measurement some intervals later, when it is heard. One thread
// measures; any may read and clear, and none waits.
class LevelRing {
public:
    static constexpr ORX::UInt32 kMaxChannels = 16;
    enum Reading { kLevel, kPeak, kMaxPeak, kReadingCount };

    struct Format {
        ORX::UInt32 channelCount, intervalFrames, holdFrames;
    };

    // For the thread that measures.
    void Start(std::size_t inIntervalsLate);
    void Measure(const AR::AudioBuffer& inBuffer, const Format& inFormat);

    float Get(Reading inReading, ORX::UInt32 inChannel) const;
    void Clear();

private:
    using Channels = std::array<float, kMaxChannels>;
    using Frame = std::array<Channels, kReadingCount>;

    void HoldPeaks(const Format& inFormat);
    void CountHoldDown(ORX::UInt32 inFrames, const Format& inFormat);
    void Advance();
    void Show(const Frame& inFrame);

    std::vector<Frame> mWaiting = std::vector<Frame>(1);
    std::size_t mNext = 0;
    Frame mPresent{};
    std::array<ORX::UInt32, kMaxChannels> mHoldCounters{};
    ORX::UInt32 mMeasuredFrames = 0; // of the present interval

    std::atomic<float> mShown[kReadingCount][kMaxChannels] = {};
    std::atomic<bool> mIsToClear = false;
};

} // namespace BE
