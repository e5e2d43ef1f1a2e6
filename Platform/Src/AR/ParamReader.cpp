/*
 * Reads the render parameters of a processor and keeps their latest values in mValues, which the
 * three reading methods return by reference. Each of these gives ReadEach its own way to ask for a
 * keyframe, and ReadEach prepares the parameters if needed and stores the answers. A value stays
 * as it was where its parameter is missing or cannot be read. Reset forgets the keyframes and the
 * time of the last reading, while Finish also ends what Prepare began.
 */
#include "ParamReader.h"

#include "RenderContext.h"

namespace AR {

namespace {

// A keyframe for the answer, and its neighbours.
template <class T>
struct Reading {
    Reading() { cache.SetNumKeyframes(3); }

    MF::KeyframeCache<MF::Keyframe<T>> cache;
    MF::Keyframe<T> keyframe;
};

} // namespace

// The numbers have a slot for the switch too, which stays unused, so that one index serves
// parameters, values and readings.
struct ParamReader::Caches {
    std::vector<Reading<float>> numbers;
    Reading<bool> theSwitch;
};

ParamReader::ParamReader(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                         const RenderableParams& inParams, std::vector<float> inNeutral,
                         std::optional<std::size_t> inSwitchIndex)
    : mContext(inContext), mRate(inRate), mSwitchIndex(inSwitchIndex), mParams(inParams), mValues(std::move(inNeutral))
{
    // Surplus parameters are dropped, and missing ones become null and keep their neutral value.
    mParams.resize(mValues.size());
    const auto isThere = [](const auto& param) { return bool(param); };
    const auto isOurs = [&](const auto& param) { return !param || RenderContext::Claim(mContext, param); };
    // The order of the conditions matters: an isolated context must not claim anything. One
    // refused claim is enough to make the reader take copies of all its parameters.
    mIsLive = !mContext->IsIsolated() && std::ranges::any_of(mParams, isThere) && std::ranges::all_of(mParams, isOurs);
    if (!mIsLive) TakeCopies();
}

ParamReader::ParamReader(const ParamReader& inOther)
    : mContext(inOther.mContext), mRate(inOther.mRate), mSwitchIndex(inOther.mSwitchIndex), mParams(inOther.mParams),
      mValues(inOther.mValues)
{
    TakeCopies();
}

ParamReader::~ParamReader() { Finish(); }

void ParamReader::TakeCopies()
{
    // The copy is written into the slot of its original, which the local reference holds until
    // then.
    for (IRenderableAudioComponentParamRef& param : mParams)
        if (const auto original = std::exchange(param, nullptr)) original->CloneForRender(param, true);
}

void ParamReader::Prepare()
{
    if (std::exchange(mIsPrepared, true)) return;
    for (const auto& param : mParams)
        if (param) param->PrepareRender(mContext->GetBlockFrames(), mRate, mContext->IsAutomationReadOnly());
}

void ParamReader::Reset()
{
    mCaches.reset();
    mReadAt = mHoldUntil = kelmediatypes::kTime_Invalid;
}

void ParamReader::Finish()
{
    // Lets the destructor follow an earlier Finish without a second EndRender.
    if (!std::exchange(mIsPrepared, false)) return;
    for (const auto& param : mParams)
        if (param) param->EndRender();
    Reset();
}

const std::vector<float>& ParamReader::ReadBlock(const Clock& inClock, UInt32 inFrames)
{
    const SInt64 from = std::max(inClock.firstFrame, inClock.firstHeard);
    // For 512 frames from 1000 with firstHeard at 1200, the span is 1200 to 1512. It is empty
    // during a run-in, or if the block ends before firstHeard.
    const SInt64 to = RunIn::IsUnderWay() ? from : std::max(inClock.firstFrame + inFrames, from);
    const TickTime start = inClock.GetTime(from), end = inClock.GetTime(to), duration(to - from, inClock.rate);
    ReadEach([&](IRenderableAudioComponentParam& param, auto& ioReading) {
        param.GetBlockKeyframe(start, end, duration, &ioReading.cache, &ioReading.keyframe);
    });
    return mValues;
}

const std::vector<float>& ParamReader::ReadLastFrame(const Clock& inClock, UInt32 inFrames)
{
    if (RunIn::IsUnderWay()) return mValues;
    const TickTime time = inClock.GetTime(std::max(inClock.firstFrame + inFrames - 1, inClock.firstHeard));
    ReadEach([&](IRenderableAudioComponentParam& param, auto& ioReading) {
        param.FollowKeyframes(time, &ioReading.cache, &ioReading.keyframe);
    });
    return mValues;
}

const std::vector<float>& ParamReader::Read(const TickTime& inTime)
{
    if (HoldAt(inTime)) return mValues;
    mReadAt = inTime;
    // Each parameter can only lower this, so the values hold until the earliest change: changes at
    // 5 s and 3 s give 3 s.
    mHoldUntil = kelmediatypes::kTime_Max;
    ReadEach([&](IRenderableAudioComponentParam& param, auto& ioReading) {
        param.GetRenderKeyframe(inTime, &ioReading.cache, &ioReading.keyframe);
        TickTime next = inTime;
        param.GetNextChangeTime(next, inTime, &ioReading.cache);
        mHoldUntil = std::min(mHoldUntil, next);
    });
    return mValues;
}

template <class ReadValue>
void ParamReader::ReadEach(const ReadValue& inRead)
{
    // True at the first reading and after each Reset or Finish.
    if (!mCaches) {
        Prepare();
        mCaches = std::make_unique<Caches>();
        mCaches->numbers.resize(mParams.size());
    }
    const auto read = [&](std::size_t inIndex, auto& ioReading) {
        try {
            inRead(*mParams[inIndex], ioReading);
            mValues[inIndex] = float(ioReading.keyframe.GetValue());
        } catch (const std::exception&) { // a keyframe from a file may have a curve that nobody knows
            // The old value stays, but Read must not hold it beyond this time. Parameters that
            // follow cannot raise the limit again, as they go through std::min.
            mHoldUntil = mReadAt;
            mContext->NoteError(ORX::kResult_Failure);
        }
    };
    for (std::size_t index = 0; index < mParams.size(); ++index) {
        if (!mParams[index]) continue;
        if (index == mSwitchIndex)
            read(index, mCaches->theSwitch);
        else
            read(index, mCaches->numbers[index]);
    }
}

} // namespace AR
