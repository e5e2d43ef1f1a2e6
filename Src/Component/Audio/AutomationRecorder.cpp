#include "Component/Audio/AutomationRecorder.h"

#include <algorithm>

namespace BE {

namespace {

// What is left of the released value when a return counts as done.
constexpr double kLastWeight = 0.000001, kLastRecordedWeight = 0.00001;

} // namespace

template <class T>
AutomationRecorder<T>::AutomationRecorder(ORX::UInt32 inMode, bool inIsReadOnly, ORX::UInt32 inBlockFrames,
                                          const kelmediatypes::FrameRate& inRate, T inControl)
    : mState(GetFirstState(inMode, inIsReadOnly)), mRate(inRate), mBlock(inBlockFrames, inRate), mLastValue(inControl)
{}

template <class T>
auto AutomationRecorder<T>::GetFirstState(ORX::UInt32 inMode, bool inIsReadOnly) -> State
{
    if (inMode == kAutomationMode_Off) return kOff;
    if (inIsReadOnly) return kFollowing;
    switch (inMode) {
    case kAutomationMode_Latch: return kLatchIdle;
    case kAutomationMode_Touch: return kTouchIdle;
    case kAutomationMode_Write: return kWriteArmed;
    default: return kStaticEdit; // until a block finds keyframes: nobody has to wait for them here
    }
}

template <class T>
auto AutomationRecorder<T>::Step(const AutomationBlock& inBlock, T inControl, const std::optional<Curve>& inCurve)
    -> Outcome
{
    if (mState == kStaticEdit) {
        if (!inCurve) return {inControl, false};
        if (!inCurve->hasKeyframes) return {inControl, std::exchange(mLastValue, inControl) != inControl};
        mState = kFollowing;
    }
    mLastValue = Advance(inBlock, inControl, inCurve);
    if (IsWriting() && mState != kTouchFollowing) Record(inBlock, mLastValue);
    return {mLastValue, false};
}

template <class T>
T AutomationRecorder<T>::Advance(const AutomationBlock& inBlock, T inControl, const std::optional<Curve>& inCurve)
{
    constexpr bool kIsSwitch = std::is_same_v<T, bool>;
    const bool isChanged = inControl != mLastValue;
    const auto followOrEnter = [&](State inTouchedState) {
        if (isChanged) {
            mState = inTouchedState;
            return inControl;
        }
        mIsReleased = false; // of a touch that moved nothing
        return inCurve ? inCurve->value : inControl;
    };

    switch (mState) {
    case kFollowing: return followOrEnter(kTouched);
    case kLatchIdle: return followOrEnter(kLatchWriting);
    case kTouchIdle:
        if (kIsSwitch) mIsReleased = true; // nobody holds a switch
        return followOrEnter(kTouchWriting);
    case kTouchFollowing: return followOrEnter(kTouchWriting);
    case kTouched:
        if (BeginReturn(inControl)) mState = kReturning;
        break;
    case kTouchWriting:
        if (BeginReturn(inControl)) mState = kTouchReturning;
        break;
    case kReturning:
        if (isChanged && !kIsSwitch)
            mState = kTouched;
        else if (Return(inBlock.duration, inControl, inCurve))
            mState = kFollowing;
        break;
    case kTouchReturning:
        if (isChanged && !kIsSwitch) {
            mState = kTouchWriting;
        } else if (Return(inBlock.duration, inControl, inCurve)) {
            if (!kIsSwitch) Record(inBlock, inControl);
            if (!kIsSwitch && !mPasses.empty()) mPasses.back().isBackOnCurve = true;
            mState = kTouchFollowing;
        }
        break;
    case kWriteArmed: mState = kWriting; break;
    case kOff:
    case kStaticEdit:
    case kLatchWriting:
    case kWriting: break;
    }
    return inControl;
}

template <class T>
bool AutomationRecorder<T>::BeginReturn(T inControl)
{
    mReleaseValue = inControl;
    mReturnWeight = 1.0f;
    return std::exchange(mIsReleased, false);
}

// Answers whether the control is back. A fader glides there; a switch waits until the curve agrees with it.
template <class T>
bool AutomationRecorder<T>::Return(const Time& inDuration, T& ioControl, const std::optional<Curve>& inCurve)
{
    if (!inCurve) return false;
    if constexpr (std::is_same_v<T, bool>) {
        return ioControl == inCurve->value;
    } else {
        const float step = inDuration < mReturnDuration ? float(inDuration / mReturnDuration) : 1.0f;
        mReturnWeight = std::max(mReturnWeight - step, 0.0f);
        ioControl = (1.0f - mReturnWeight) * inCurve->value + mReturnWeight * mReleaseValue;
        return mState == kReturning ? mReturnWeight <= kLastWeight : mReturnWeight < kLastRecordedWeight;
    }
}

// After a seek, or when playback loops, a value begins a pass of its own.
template <class T>
void AutomationRecorder<T>::Record(const AutomationBlock& inBlock, T inValue)
{
    const Time length = inBlock.end - inBlock.start;
    if (length == kelmediatypes::kTime_Zero) return;
    const bool isBackwards = length < kelmediatypes::kTime_Zero;
    const auto continues = [&](const AutomationPass<T>& inPass) {
        const auto& last = inPass.stretches.back();
        return !inPass.isBackOnCurve && Adjoin(inBlock.start, last.GetEnd()) &&
               isBackwards == (last.block < kelmediatypes::kTime_Zero);
    };
    if (mPasses.empty() || !continues(mPasses.back())) mPasses.emplace_back();

    auto& stretches = mPasses.back().stretches;
    if (!stretches.empty() && stretches.back().value == inValue &&
        Adjoin(inBlock.end, stretches.back().GetEnd() + stretches.back().block))
        ++stretches.back().count;
    else
        stretches.push_back({inBlock.start, length, 1, inValue});
}

template <class T>
void AutomationRecorder<T>::NoteRelease(float inSecondsBackToCurve)
{
    mReturnDuration = Time(double(inSecondsBackToCurve)).AlignToFrame(mRate);
    mIsReleased = true;
}

template <class T>
void AutomationRecorder<T>::EndLatch(T inControl)
{
    switch (mState) {
    case kLatchWriting: mState = kLatchIdle; break;
    case kTouchReturning:
    case kTouchFollowing: mState = kTouchIdle; break;
    case kWriting: mState = kWriteArmed; break;
    default: return;
    }
    mLastValue = inControl;
}

template <class T>
bool AutomationRecorder<T>::IsFollowing() const
{
    return mState == kFollowing || mState == kLatchIdle || mState == kTouchIdle || mState == kTouchFollowing;
}

template <class T>
bool AutomationRecorder<T>::IsWriting() const
{
    return mState == kLatchWriting || mState == kTouchWriting || mState == kTouchReturning ||
           mState == kTouchFollowing || mState == kWriting;
}

template <class T>
bool AutomationRecorder<T>::IsMoving(T inControl) const
{
    return !mPasses.empty() || inControl != mLastValue || mState == kTouched || mState == kReturning;
}

template class AutomationRecorder<float>;
template class AutomationRecorder<bool>;

} // namespace BE
