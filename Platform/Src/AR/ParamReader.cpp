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

struct ParamReader::Caches {
    std::vector<Reading<float>> numbers;
    Reading<bool> theSwitch;
};

ParamReader::ParamReader(const IAudioRenderContextRef& inContext, const FrameRate& inRate,
                         const RenderableParams& inParams, std::vector<float> inNeutral,
                         std::optional<std::size_t> inSwitchIndex)
    : mContext(inContext), mRate(inRate), mSwitchIndex(inSwitchIndex), mParams(inParams), mValues(std::move(inNeutral))
{
    mParams.resize(mValues.size());
    const auto isThere = [](const auto& param) { return bool(param); };
    const auto isOurs = [&](const auto& param) { return !param || RenderContext::Claim(mContext, param); };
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
    if (!std::exchange(mIsPrepared, false)) return;
    for (const auto& param : mParams)
        if (param) param->EndRender();
    Reset();
}

const std::vector<float>& ParamReader::Read(const TickTime& inTime)
{
    if (!mIsLive && HoldAt(inTime)) return mValues;
    if (!mCaches) {
        Prepare();
        mCaches = std::make_unique<Caches>();
        mCaches->numbers.resize(mParams.size());
    }
    mReadAt = inTime;
    mHoldUntil = kelmediatypes::kTime_Max;
    for (std::size_t index = 0; index < mParams.size(); ++index)
        if (mParams[index]) ReadOne(index, inTime);
    return mValues;
}

void ParamReader::ReadOne(std::size_t inIndex, const TickTime& inTime)
try {
    const auto read = [&](auto& ioReading) {
        mParams[inIndex]->GetRenderKeyframe(inTime, &ioReading.cache, &ioReading.keyframe);
        mValues[inIndex] = float(ioReading.keyframe.GetValue());
        if (mIsLive) return;
        TickTime next = inTime;
        mParams[inIndex]->GetNextChangeTime(next, inTime, &ioReading.cache);
        mHoldUntil = std::min(mHoldUntil, next);
    };
    if (inIndex == mSwitchIndex)
        read(mCaches->theSwitch);
    else
        read(mCaches->numbers[inIndex]);
} catch (const std::exception&) { // a keyframe from a file may have a curve that nobody knows
    mHoldUntil = inTime;
    mContext->NoteError(ORX::kResult_Failure);
}

} // namespace AR
