#pragma once
#include "Audio/AudioInput.h"
#include "BE/Audio/IAudioFileWriter.h"

namespace BE {

// Writes the input into the file of a take. Cycles and blocks neither begin together nor need one rate, so it counts
// both in frames of the file. A seek or a loop goes on where the last block ended, and each cycle lasts until the next:
//
//     rendered      |----block----|----block----|----block----|----block----|
//     captured   |--cycle--|--cycle--|--cycle--|--cycle--|--cycle--|--cycle--|
//     file          |-------------------------------------------------------|
//
// Cycles that the host's ring has lost by then are silent.
class TakeWriter {
public:
    using Time = kelmediatypes::TickTime;
    using Rate = kelmediatypes::FrameRate;

    TakeWriter(std::shared_ptr<const AudioInput> inInput, ORX::UInt32 inFirstChannel, ORX::UInt32 inChannelCount,
               const IAudioFileWriterRef& inFile, const Rate& inRate);

    void SetRangeEnd(const Time& inEnd) { mRangeEnd = inEnd; } // of the sequence that is recorded
    void Follow(const Time& inStart, const Time& inEnd);       // a block is rendered
    void Hear(AR::AudioBuffer& outBuffer) const;               // that block, at the rate of the file
    void CatchUp();                                            // takes up the input that came after its block
    void Finish();                                             // writes the rest; later blocks are only heard

    bool HasLoss() const { return mHasLoss; }

private:
    struct Piece {
        AudioInput::Cycle cycle;
        ORX::SInt64 start = 0; // in the file

        ORX::SInt64 GetEnd() const { return start + cycle.frameCount; }
    };

    ORX::SInt64 ToFrame(const Time& inTime) const { return inTime.ToFrame64(mRate); }
    bool HasBegun() const { return mLastBlockEnd != kelmediatypes::kTime_Invalid; }
    AudioInput::Cycle FindCycle(ORX::UInt64 inSerial) const;
    bool IsSkip(const Time& inStart) const;
    bool Begin();
    bool GoOn();
    ORX::SInt64 GetEndInRange() const;

    void WritePiece(ORX::SInt64 inEnd);
    void WriteSilence(ORX::SInt64 inEnd);
    template <class Fill> void Write(ORX::SInt64 inEnd, const Fill& inFill);

    const std::shared_ptr<const AudioInput> mInput;
    const ORX::UInt32 mFirstChannel;
    const IAudioFileWriterRef mFile;
    const Rate mRate;
    const ORX::UInt64 mSerialBefore;
    AR::AudioBuffer mSamples;

    Time mRangeEnd = kelmediatypes::kTime_Max, mLastBlockEnd = kelmediatypes::kTime_Invalid;
    ORX::SInt64 mFirstFrame = 0; // of the sequence, had there been no seek
    ORX::SInt64 mBlockStart = 0, mBlockEnd = 0, mWritten = 0;
    Piece mPiece, mLastWritten; // which may be written in part
    bool mHasSought = false, mMissesCycles = false, mHasLoss = false, mIsFinished = false;
};

} // namespace BE
