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
    : mState(GetFirstState(inMode, inIsReadOnly)), mBlockFrames(inBlockFrames), mRate(inRate),
      mBlock(inBlockFrames, inRate), mLastValue(inControl)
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
auto AutomationRecorder<T>::Step(const Time& inTime, T inControl, const std::optional<Curve>& inCurve) -> Outcome
{
    if (mState == kStaticEdit) {
        if (!inCurve) return {inControl, false};
        if (!inCurve->hasKeyframes) return {inControl, std::exchange(mLastValue, inControl) != inControl};
        mState = kFollowing;
    }
    mLastValue = Advance(inTime, inControl, inCurve);
    if (IsWriting() && mState != kTouchFollowing) Record(inTime, mLastValue);
    return {mLastValue, false};
}

template <class T>
T AutomationRecorder<T>::Advance(const Time& inTime, T inControl, const std::optional<Curve>& inCurve)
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
        else if (Return(inControl, inCurve))
            mState = kFollowing;
        break;
    case kTouchReturning:
        if (isChanged && !kIsSwitch) {
            mState = kTouchWriting;
        } else if (Return(inControl, inCurve)) {
            if (!kIsSwitch) RecordLast(inTime, inControl);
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
    mRampWeight = 1.0f;
    return std::exchange(mIsReleased, false);
}

// Answers whether the control is back. A fader glides there; a switch waits until the curve agrees with it.
template <class T>
bool AutomationRecorder<T>::Return(T& ioControl, const std::optional<Curve>& inCurve)
{
    if (!inCurve) return false;
    if constexpr (std::is_same_v<T, bool>) {
        return ioControl == inCurve->value;
    } else {
        mRampWeight = std::max(mRampWeight - mRampStep, 0.0f);
        ioControl = (1.0f - mRampWeight) * inCurve->value + mRampWeight * mReleaseValue;
        return mState == kReturning ? mRampWeight <= kLastWeight : mRampWeight < kLastRecordedWeight;
    }
}

// After a seek, or when playback loops, a value begins a pass of its own.
template <class T>
void AutomationRecorder<T>::Record(const Time& inTime, T inValue)
{
    if (mBlock <= kelmediatypes::kTime_Zero) return;
    const auto continues = [&](const AutomationPass<T>& inPass) {
        return !inPass.end && inTime == inPass.start + mBlock * inPass.values.size();
    };
    if (mPasses.empty() || !continues(mPasses.back())) mPasses.push_back({inTime, {}, {}});
    mPasses.back().values.push_back(inValue);
}

template <class T>
void AutomationRecorder<T>::RecordLast(const Time& inTime, T inValue)
{
    Record(inTime, inValue);
    if (!mPasses.empty()) mPasses.back().end = inTime;
}

template <class T>
void AutomationRecorder<T>::NoteRelease(float inSecondsBackToCurve)
{
    const ORX::SInt32 frames = std::max(Time(double(inSecondsBackToCurve)).ToFrame32(mRate), 1);
    mRampStep = mBlockFrames > 0 ? float(mBlockFrames) / float(frames) : 1.0f;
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
