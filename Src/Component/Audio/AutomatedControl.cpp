#include "Component/Audio/AutomatedControl.h"

namespace BE {

template <class T>
auto AutomatedControl<T>::GetBox() const -> ORX::ObjectPtr<Box>
{
    const ORX::CriticalSectionLock lock(mLock);
    return mBox;
}

template <class T>
void AutomatedControl<T>::SetBox(const ORX::ObjectPtr<Box>& inBox, bool inKeepsValue)
{
    const ControlAnnouncement announcement;
    const ORX::CriticalSectionLock lock(mLock);
    if (inKeepsValue) inBox->SetValue(mBox->GetValue());
    mBox = inBox;
}

template <class T>
void AutomatedControl<T>::SetValue(T inValue, Cause inCause)
{
    const ControlAnnouncement announcement;
    const ORX::CriticalSectionLock lock(mLock);
    mBox->SetValue(inValue);
    if (mRender && inCause == Cause::kEdit) mRender->recorder.NoteControl(mBox->GetValue());
}

template <class T>
void AutomatedControl<T>::Release(float inSecondsBackToCurve)
{
    const ORX::CriticalSectionLock lock(mLock);
    if (mRender) mRender->recorder.NoteRelease(inSecondsBackToCurve);
}

template <class T>
void AutomatedControl<T>::Prepare(ORX::UInt32 inMode, bool inIsReadOnly, ORX::UInt32 inBlockFrames,
                                  const kelmediatypes::FrameRate& inRate)
{
    const ORX::CriticalSectionLock lock(mLock);
    if (!mRender) mRender.reset(new Render{Recorder(inMode, inIsReadOnly, inBlockFrames, inRate, mBox->GetValue())});
    ++mRender->users;
}

template <class T>
std::optional<bool> AutomatedControl<T>::Finish()
{
    const ORX::CriticalSectionLock lock(mLock);
    if (!mRender || --mRender->users > 0) return {};
    const bool hasMessage = mRender->hasPostponedMessage;
    mRender.reset();
    return hasMessage;
}

template <class T>
bool AutomatedControl<T>::PostponeMessage()
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender && (mRender->hasPostponedMessage = true);
}

template <class T>
bool AutomatedControl<T>::IsPlayed() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return bool(mRender);
}

template <class T>
auto AutomatedControl<T>::Play(AutomationBlock inBlock, const std::optional<typename Recorder::Curve>& inCurve,
                               const Bounds* inBounds) -> typename Recorder::Outcome
{
    const ORX::CriticalSectionLock lock(mLock); // to the end, or following would overwrite the user's move
    const T value = mBox->GetValue();
    if (!mRender) return {inBounds ? inBounds->Clamp(value) : value, false};

    Recorder& recorder = mRender->recorder;
    if (inBounds) mRender->bounds = *inBounds;
    if (inBlock.end == kelmediatypes::kTime_Invalid) inBlock = recorder.GetBlockAt(inBlock.start);
    auto outcome = recorder.Step(inBlock, value, inCurve);
    if (outcome.control != value) {
        const ControlAnnouncement announcement;
        mBox->SetValue(outcome.control);
        outcome.control = mBox->GetValue(); // a box may round
        recorder.NoteControl(outcome.control);
    }
    outcome.control = mRender->bounds.Clamp(outcome.control);
    return outcome;
}

template <class T>
bool AutomatedControl<T>::IsOff() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender && mRender->recorder.IsOff();
}

template <class T>
bool AutomatedControl<T>::IsFollowing() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender && mRender->recorder.IsFollowing();
}

template <class T>
bool AutomatedControl<T>::IsMoving() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender && mRender->recorder.IsMoving(mBox->GetValue());
}

template <class T>
bool AutomatedControl<T>::SetsStaticValue() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return !mRender || mRender->recorder.LeavesControlAlone();
}

template <class T>
bool AutomatedControl<T>::IsWriting() const
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender && mRender->recorder.IsWriting();
}

template <class T>
auto AutomatedControl<T>::TakePasses() -> Passes
{
    const ORX::CriticalSectionLock lock(mLock);
    return mRender ? mRender->recorder.TakePasses() : Passes();
}

template <class T>
auto AutomatedControl<T>::FlushPasses() -> Passes
{
    const ORX::CriticalSectionLock lock(mLock);
    Passes passes = TakePasses();
    if (mRender) mRender->recorder.EndLatch(mBox->GetValue());
    return passes;
}

template class AutomatedControl<float>;
template class AutomatedControl<bool>;

} // namespace BE
