#pragma once
#include <atomic>

#include "Component/Audio/AutomationWriter.h"
#include "MF/KeyframeContainers.h"

namespace BE {

// What was recorded and is shown in the keyframes of a parameter, while no edit has written it yet. The undo history
// knows only the keyframes beneath:
//
//     shown      o--o\_x---x-x----x_/o--o
//     beneath    o--o-----o------o------o
//
// All but IsThere belongs under the lock of the keyframes.
template <class T>
class UnwrittenAutomation {
public:
    using Writer = AutomationWriter<T>;
    using Passes = std::vector<AutomationPass<T>>;
    using Curve = typename Writer::Curve;
    using Set = typename Writer::Set;

    bool IsThere() const { return mIsThere; }

    void Begin(const Set& inBeneath, ORX::SInt64 inTimestamp);

    // Answers whether anything of the passes lies in the range.
    bool Add(const Passes& inPasses, const AutomationSettings& inSettings, const Curve& ioShown);

    // A change gets its keyframes by the set that is shown. One of the user's goes to both, so that each is what it
    // would be without the other. One that was made before the recording goes beneath it.
    template <class Change> void ChangeBoth(const Change& inChange, const Curve& ioShown);
    template <class Change> void ChangeBeneath(const Change& inChange, const Curve& ioShown);

    struct Beneath {
        ORX::UInt32 number; // of the recording; zero for none
        Set keyframes;
    };
    Beneath GetBeneath(const Set& inShown) const
    {
        return mIsThere ? Beneath{mState->number, mState->beneath} : Beneath{0, inShown};
    }
    void SetBeneath(const Set& inKeyframes) { mState->beneath = inKeyframes; }

    ORX::SInt64 GetTimestampBeneath() const { return mState->timestamp; }
    void SetTimestampBeneath(ORX::SInt64 inTimestamp) { mState->timestamp = inTimestamp; }

    // While an edit is done, undone or redone that was made of the recording with this number.
    void BeginEdit(ORX::UInt32 inNumber)
    {
        if (mIsThere) mState->isEdited = inNumber == mState->number;
    }
    void EndEdit()
    {
        if (mIsThere) mState->isEdited = false;
    }
    bool IsEdited() const { return mIsThere && mState->isEdited; }

    // Hands over what is not beneath, and what it replaces. From then on only that is shown.
    using SharedVector = std::shared_ptr<MF::KeyframeVector<typename Writer::Keyframe>>;
    struct Edit {
        SharedVector before, after;
    };
    Edit Take(Set& ioShown);
    void Drop(Set& ioShown);
    void End() { mState = nullptr; } // of the render; what goes on after it is another recording

private:
    struct Flush {
        Passes passes;
        AutomationSettings settings;
    };
    struct State {
        Set beneath;
        std::vector<Flush> flushes;
        Writer writer, writerBefore; // the first flush
        ORX::SInt64 timestamp = 0;
        ORX::UInt32 number = 0;
        bool isEdited = false;
    };
    bool Write(const Flush& inFlush, const Curve& ioShown);
    template <class Change> void ChangeInPlace(const Change& inChange, Set& ioShown);

    std::unique_ptr<State> mState; // few parameters are ever recorded
    std::atomic<bool> mIsThere = false;
};

template <class T>
template <class Change>
void UnwrittenAutomation<T>::ChangeBoth(const Change& inChange, const Curve& ioShown)
{
    inChange();
    ChangeInPlace(inChange, ioShown.keyframes);
}

template <class T>
template <class Change>
void UnwrittenAutomation<T>::ChangeBeneath(const Change& inChange, const Curve& ioShown)
{
    ChangeInPlace(inChange, ioShown.keyframes);
    ioShown.keyframes = mState->beneath;
    mState->writer = mState->writerBefore;
    for (const Flush& flush : mState->flushes) Write(flush, ioShown);
}

template <class T>
template <class Change>
void UnwrittenAutomation<T>::ChangeInPlace(const Change& inChange, Set& ioShown)
{
    struct Exchange {
        Exchange(Set& ioA, Set& ioB) : a(ioA), b(ioB) { a.swap(b); }
        ~Exchange() { a.swap(b); }
        Set &a, &b;
    };
    const Exchange exchange(ioShown, mState->beneath);
    inChange();
}

extern template class UnwrittenAutomation<float>;
extern template class UnwrittenAutomation<bool>;

} // namespace BE
