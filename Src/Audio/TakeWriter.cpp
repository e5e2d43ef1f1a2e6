#include "Audio/TakeWriter.h"

using ORX::SInt64;
using ORX::UInt32;
using ORX::UInt64;

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;
using Cycle = AudioInput::Cycle;

Cycle CountBack(Cycle inCycle, const Cycle& inLater)
{
    inCycle.time = inLater.time - Time((inLater.serial - inCycle.serial) * inLater.frameCount, inLater.rate);
    return inCycle;
}

} // namespace

TakeWriter::TakeWriter(std::shared_ptr<const AudioInput> inInput, UInt32 inFirstChannel, UInt32 inChannelCount,
                       const IAudioFileWriterRef& inFile, const Rate& inRate)
    : mInput(std::move(inInput)), mFirstChannel(inFirstChannel), mChannelCount(inChannelCount), mRate(inRate),
      mSerialBefore(mInput->GetCycle().serial), mPlaces(inRate), mFile(inFile, inChannelCount, inRate)
{
    MakeRoom(mInput->GetCycle().frameCount);
}

void TakeWriter::Follow(const Time& inStart, const Time& inEnd, AR::AudioBuffer& outHeard)
{
    const Cycle newest = mInput->GetCycle();
    mPlaces.Play(inStart, inEnd, newest.serial > mSerialBefore ? newest : Cycle());
    const SInt64 start = mPlaces.Find(inStart);
    outHeard.Zero();
    if (mCopy.serial == mPiece.cycle.serial) mCopy.CopyTo(outHeard, 0, start - mPiece.byTime);
    TakeUpAll();
    Hear(start, outHeard);

    if (newest.buffer && newest.rate == mRate) return;
    mHasLoss |= bool(newest.buffer); // the host has changed its device meanwhile
    WriteSilence(mPlaces.GetEnd());
}

// What is heard goes by the time of the input, so that it keeps up with the blocks.
void TakeWriter::Hear(SInt64 inStart, AR::AudioBuffer& ioHeard) const
{
    for (Piece piece = mPiece; piece.cycle.buffer;) {
        piece.cycle.CopyTo(ioHeard, mFirstChannel, inStart - piece.byTime);
        const Cycle cycle = FindCycle(piece.cycle.serial - 1);
        const SInt64 start = piece.byTime - cycle.frameCount;
        if (piece.byTime <= inStart || cycle.serial >= piece.cycle.serial) return;
        if (!mPlaces.GoOn({cycle, start, start}, piece.cycle)) return;
        piece = {cycle, start, start};
    }
}

void TakeWriter::CatchUp()
{
    if (!mPlaces.HasBegun()) return;
    Begin();
    while (const auto next = mPlaces.GoOn(mPiece, FindNext())) TakeUp(*next);
    WriteDue();
}

void TakeWriter::TakeUpAll()
{
    Begin();
    while (const auto next = mPlaces.PlaceNext(mPiece, FindNext())) TakeUp(*next);
    WriteDue();
}

void TakeWriter::Finish()
{
    if (!mPlaces.HasBegun()) return;
    mIsFinished = true;
    TakeUpAll();
    WritePiece(mPiece.start + mPlaces.Find(mRangeEnd) - mPiece.byTime);
    WriteSilence(mPlaces.GetEnd());
    mFile.Finish();
}

Cycle TakeWriter::FindCycle(UInt64 inSerial) const
{
    const Cycle cycle = mInput->FindCycle(inSerial);
    return cycle.rate == mRate ? cycle : Cycle();
}

// One time out of line is no seek: the clock of a host may err, or stand for some cycles. The cycles behind it tell, so
// it waits for them. When one of them is in line again, this one is as well. A cycle without a time waits for its
// block.
Cycle TakeWriter::Settle(const Cycle& inNext) const
{
    if (!mPlaces.HasTime(inNext)) return mPiece.GetEnd() < mPlaces.GetEnd() ? inNext : Cycle();
    if (!inNext.buffer || mPlaces.GoOn(mPiece, inNext)) return inNext;
    for (Cycle before = inNext;;) {
        const Cycle later = FindCycle(before.serial + 1);
        if (!later.buffer) return mIsFinished ? inNext : Cycle();
        if (mPlaces.GoOn(mPiece, later)) return CountBack(inNext, later);
        if (mPlaces.GoOn(mPlaces.Place(before), later)) return inNext;
        before = later;
    }
}

// What lies behind the range never belongs to the take, even when that is played again in a loop. Only the cycle that
// runs on over the end of the loop does, and lies in front of the next one.
Cycle TakeWriter::FindNext()
{
    if (!HasPiece()) return {};
    mNextSerial = std::max(mNextSerial, mPiece.cycle.serial + 1);
    for (;;) {
        const Cycle next = Settle(FindCycle(mNextSerial));
        if (!next.buffer || next.time < mRangeEnd || !mPlaces.HasTime(next)) return next;
        const Cycle later = FindCycle(next.serial + 1);
        if (!later.buffer) return {};
        if (later.time < mRangeEnd) return CountBack(next, later);
        mNextSerial = later.serial;
    }
}

// The first piece is the cycle in which the file starts, or the oldest one since. What came before this take may lie at
// the same time, and counts only where it runs on into it. It looks again when that time turns out to stand.
void TakeWriter::Begin()
{
    if (HasPiece() && (mPlaces.HasTime(mPiece.cycle) || mFile.GetLength() > 0)) return;
    Piece first = mPlaces.Place(FindCycle(mInput->GetCycle().serial));
    if (!first.cycle.buffer || first.cycle.serial <= mSerialBefore) return;
    for (;;) {
        const Piece before = mPlaces.Place(FindCycle(first.cycle.serial - 1));
        const bool isThere = before.cycle.serial < first.cycle.serial;
        if (first.start <= 0 && before.start != first.start) break;
        if (!isThere) mMissesCycles = first.start > 0 && first.cycle.serial > mSerialBefore + 1;
        const bool runsOn = before.start < first.start && mPlaces.GoOn(before, first.cycle);
        if (!isThere || (before.cycle.serial <= mSerialBefore && !runsOn)) break;
        first = before;
    }
    mPiece = first;
    mNextSerial = 0;
    CopyPiece();
}

// A time may stand until the first block is heard. Then the file has begun too early, by as much as the first piece
// whose time goes lies before the end of the last one.
void TakeWriter::SettleBeginning(const Piece& inNext)
{
    const SInt64 early = mPlaces.GetLastSeek() > 0 ? 0 : std::max<SInt64>(mPiece.GetEnd() - inNext.start, 0);
    mFile.BeginAt(early);
    mPiece.start -= early;
}

// Each piece lasts until the next one, but in a seek no longer than what was played.
void TakeWriter::TakeUp(const Piece& inPiece)
{
    if (mFile.IsWaiting() && mPlaces.KnowsTime()) SettleBeginning(inPiece);
    WritePiece(std::max(inPiece.start, mPlaces.GetLastSeek()));
    mMissesCycles |= inPiece.cycle.serial > mPiece.cycle.serial + 1;
    mPiece = inPiece;
    CopyPiece();
}

void TakeWriter::MakeRoom(UInt32 inFrames)
{
    mCopy.buffer = std::make_shared<AR::AudioBuffer>();
    mCopy.buffer->Init(mChannelCount, inFrames);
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

// Only the next piece tells whether this one ran on over a seek.
void TakeWriter::WriteDue()
{
    const SInt64 lastSeek = mPlaces.GetLastSeek();
    WritePiece(std::max<SInt64>(mPiece.start, 0) < lastSeek ? lastSeek : mPlaces.GetEnd());
}

void TakeWriter::WritePiece(SInt64 inEnd)
{
    const SInt64 end = std::min(inEnd, mPiece.GetEnd());
    if (end <= std::max(mPiece.start, mFile.GetLength())) return;
    CopyPiece();
    if (mCopy.serial != mPiece.cycle.serial) return;

    WriteSilence(mPiece.start);
    mMissesCycles = false;
    AR::AudioSubBuffer part;
    part.Assign(*mCopy.buffer, UInt32(mFile.GetLength() - mPiece.start));
    part.SetFrameCount(UInt32(end - mFile.GetLength()));
    mFile.Write(part);
}

// A gap that no cycle would fit into comes from a rough time.
void TakeWriter::WriteSilence(SInt64 inEnd)
{
    const SInt64 missing = inEnd - mFile.GetLength();
    if (missing <= 0) return;
    mHasLoss |= std::exchange(mMissesCycles, false) && missing > mPiece.cycle.frameCount / 2;
    mFile.WriteSilence(inEnd);
}

} // namespace BE
