#include "Audio/TakeWriter.h"

using ORX::SInt64;
using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;
using Cycle = AudioInput::Cycle;

constexpr UInt32 kSilentFrames = 1024;

// A host may round the time of a cycle to a frame of the sequence.
constexpr Time kRounding{1, kelmediatypes::kFrameRate_Audio8000};

// Whether nothing but sound lies between two cycles: no seek, no pause and no gap.
bool RunsOn(const Cycle& inEarlier, const Cycle& inLater)
{
    if (!inEarlier.buffer || inEarlier.buffer != inLater.buffer) return false;
    const auto frames = SInt64(inLater.serial - inEarlier.serial) * inEarlier.frameCount;
    const Time difference = inLater.time - inEarlier.time - Time(frames, inEarlier.rate);
    return -kRounding <= difference && difference <= kRounding;
}

} // namespace

TakeWriter::TakeWriter(std::shared_ptr<const AudioInput> inInput, UInt32 inFirstChannel, UInt32 inChannelCount,
                       const IAudioFileWriterRef& inFile, const Rate& inRate)
    : mInput(std::move(inInput)), mFirstChannel(inFirstChannel), mFile(inFile), mRate(inRate),
      mSerialBefore(mInput->GetCycle().serial)
{
    mSilence.Init(inChannelCount, kSilentFrames);
    MakeRoom(mInput->GetCycle().frameCount);
}

void TakeWriter::Follow(const Time& inStart, const Time& inEnd, AR::AudioBuffer& outHeard)
{
    if (inStart != mLastBlockEnd && !IsSkip(inStart)) {
        mFirstFrame = ToFrame(inStart) - std::max(mBlockEnd, mWritten);
        mHasSought = mWritten > 0;
        mPiece = mLastWritten; // the input may have been at the new place before
    }
    mLastBlockEnd = inEnd;
    const SInt64 start = ToFrame(inStart) - mFirstFrame;
    mBlockEnd = ToFrame(inEnd) - mFirstFrame;

    outHeard.Zero();
    if (mCopy.serial == mPiece.cycle.serial) mCopy.CopyTo(outHeard, 0, start - mPiece.start);
    CatchUp();
    WritePiece(mBlockEnd);
    Hear(start, outHeard);

    const Cycle newest = mInput->GetCycle();
    if (newest.buffer && newest.rate == mRate) return;
    mHasLoss |= bool(newest.buffer); // the host has changed its device meanwhile
    WriteSilence(mBlockEnd);
}

void TakeWriter::Hear(SInt64 inStart, AR::AudioBuffer& ioHeard) const
{
    for (Piece piece = mPiece; piece.cycle.buffer;) {
        piece.cycle.CopyTo(ioHeard, mFirstChannel, inStart - piece.start);
        const Cycle before = FindCycle(piece.cycle.serial - 1);
        if (piece.start <= inStart || before.serial >= piece.cycle.serial || !RunsOn(before, piece.cycle)) return;
        piece = {before, piece.start - before.frameCount};
    }
}

void TakeWriter::CatchUp()
{
    while (HasBegun() && GoOn()) {}
}

void TakeWriter::Finish()
{
    if (!HasBegun()) return;
    CatchUp();
    WritePiece(GetEndInRange());
    WriteSilence(mBlockEnd);
    mIsFinished = true;
}

Cycle TakeWriter::FindCycle(UInt64 inSerial) const
{
    const Cycle cycle = mInput->FindCycle(inSerial);
    return cycle.rate == mRate ? cycle : Cycle();
}

// A busy host left out some blocks. Unlike in a seek, the input went through that stretch too.
bool TakeWriter::IsSkip(const Time& inStart) const
{
    const Cycle newest = mInput->GetCycle();
    return inStart > mLastBlockEnd && RunsOn(mPiece.cycle, newest) &&
           newest.time - mLastBlockEnd > inStart - newest.time;
}

// The first piece is the cycle in which the file starts, or the oldest one since. What came before this take may lie at
// the same time, and counts only where it runs on into it.
bool TakeWriter::Begin()
{
    Cycle cycle = FindCycle(mInput->GetCycle().serial);
    if (!cycle.buffer) return false;
    while (ToFrame(cycle.time) > mFirstFrame) {
        const Cycle before = FindCycle(cycle.serial - 1);
        if (before.serial >= cycle.serial) mMissesCycles = cycle.serial > mSerialBefore + 1;
        if (before.serial >= cycle.serial || (before.serial <= mSerialBefore && !RunsOn(before, cycle))) break;
        cycle = before;
    }
    mPiece = {cycle, ToFrame(cycle.time) - mFirstFrame};
    CopyPiece();
    return true;
}

// Takes up the next cycle. Its time says where it belongs, unless that would cut into sound that there is room for:
// some hosts know the time only roughly.
bool TakeWriter::GoOn()
{
    if (!mPiece.cycle.buffer) return Begin();
    const Cycle next = FindCycle(mPiece.cycle.serial + 1);
    if (!next.buffer) return false;

    const UInt64 count = next.serial - mPiece.cycle.serial;
    SInt64 start = mPiece.start + SInt64(count) * next.frameCount;
    SInt64 end = GetEndInRange();
    if (!RunsOn(mPiece.cycle, next)) {
        const SInt64 startByTime = ToFrame(next.time) - mFirstFrame;
        if (startByTime >= mBlockEnd && count == 1) return false; // the blocks have yet to follow it there
        if (mHasSought || startByTime > start || start >= mBlockEnd) start = startByTime;
        const bool isBefore = !std::exchange(mHasSought, false) && start < mPiece.start; // a seek that is yet to come
        const bool isLoop = std::abs(start - mPiece.GetEnd()) <= 1; // the piece goes on from its end to its start
        if (isLoop) { // at another rate its length was rounded, but the sound has no seam
            const SInt64 rounding = mPiece.GetEnd() - start;
            start += rounding;
            mBlockEnd += rounding;
            mFirstFrame -= rounding;
        }
        end = isBefore ? end : isLoop ? start : std::min(start, end);
    }
    WritePiece(end);
    mMissesCycles |= count > 1;
    mPiece = {next, start};
    CopyPiece();
    return true;
}

// A piece that was written past the end of the range has gone back to its start in a loop.
SInt64 TakeWriter::GetEndInRange() const
{
    const SInt64 end = mPiece.start + ToFrame(mRangeEnd) - ToFrame(mPiece.cycle.time);
    return mPiece.start < mWritten && end + 1 < mWritten ? mPiece.GetEnd() : end;
}

void TakeWriter::MakeRoom(UInt32 inFrames)
{
    mCopy.buffer = std::make_shared<AR::AudioBuffer>();
    mCopy.buffer->Init(mSilence.GetChannelCount(), inFrames);
}

// The host may fill its place in the ring again before the rest of it is due.
void TakeWriter::CopyPiece()
{
    const Cycle& cycle = mPiece.cycle;
    const auto isThere = [&] {
        const Cycle found = mInput->FindCycle(cycle.serial);
        return found.serial == cycle.serial || found.buffer != cycle.buffer;
    };
    if (!isThere()) return;
    if (mCopy.buffer->GetCapacity() < cycle.frameCount) MakeRoom(cycle.frameCount);
    mCopy.buffer->SetFrameCount(cycle.frameCount);
    mCopy.buffer->Zero();
    cycle.CopyTo(*mCopy.buffer, mFirstChannel, 0);
    mCopy.frameCount = cycle.frameCount;
    mCopy.serial = cycle.serial;
    mHasLoss |= !isThere(); // by now it is half one cycle and half another
}

void TakeWriter::WritePiece(SInt64 inEnd)
{
    const SInt64 end = std::min(inEnd, mPiece.GetEnd());
    if (end <= std::max(mPiece.start, mWritten)) return;
    CopyPiece();
    if (mCopy.serial != mPiece.cycle.serial) return;

    WriteSilence(mPiece.start);
    mMissesCycles = false;
    AR::AudioSubBuffer part;
    part.Assign(*mCopy.buffer, UInt32(mWritten - mPiece.start));
    part.SetFrameCount(UInt32(end - mWritten));
    Write(part);
    mLastWritten = mPiece;
}

void TakeWriter::WriteSilence(SInt64 inEnd)
{
    if (mWritten >= inEnd) return;
    mHasLoss |= std::exchange(mMissesCycles, false);
    while (mWritten < inEnd) {
        mSilence.SetFrameCount(UInt32(std::min<SInt64>(inEnd - mWritten, kSilentFrames)));
        Write(mSilence);
    }
}

void TakeWriter::Write(const AR::AudioBuffer& inSamples)
{
    if (!mIsFinished) mFile->Write(inSamples);
    mWritten += inSamples.GetFrameCount();
}

} // namespace BE
