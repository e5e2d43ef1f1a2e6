#pragma once
#include "Audio/TakeFile.h"
#include "Audio/TakePlaces.h"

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

    // A block is rendered. What is heard has the rate of the file.
    void Follow(const Time& inStart, const Time& inEnd, AR::AudioBuffer& outHeard);
    void CatchUp(); // takes up the input that came after its block
    void Finish();  // writes the rest; later blocks are only heard

    bool HasLoss() const { return mHasLoss; }

private:
    using Piece = TakePlaces::Piece;

    AudioInput::Cycle FindCycle(ORX::UInt64 inSerial) const;
    AudioInput::Cycle Settle(const AudioInput::Cycle& inNext) const;
    AudioInput::Cycle FindNext();
    bool HasPiece() const { return bool(mPiece.cycle.buffer); }
    void Begin();
    void TakeUpAll();
    void TakeUp(const Piece& inPiece);
    void SettleBeginning(const Piece& inNext);

    void Hear(ORX::SInt64 inStart, AR::AudioBuffer& ioHeard) const;
    void MakeRoom(ORX::UInt32 inFrames);
    void CopyPiece();
    void WriteDue();
    void WritePiece(ORX::SInt64 inEnd);
    void WriteSilence(ORX::SInt64 inEnd);

    const std::shared_ptr<const AudioInput> mInput;
    const ORX::UInt32 mFirstChannel, mChannelCount;
    const Rate mRate;
    const ORX::UInt64 mSerialBefore;

    Time mRangeEnd = kelmediatypes::kTime_Max; // of the sequence
    TakePlaces mPlaces;
    TakeFile mFile;
    Piece mPiece;                // which may be written in part
    ORX::UInt64 mNextSerial = 0; // to look at
    AudioInput::Cycle mCopy;     // the last one taken up, in a buffer of our own
    bool mIsFinished = false;    // no input comes any more
    bool mMissesCycles = false, mHasLoss = false;
};

} // namespace BE
