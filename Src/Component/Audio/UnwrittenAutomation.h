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

    // Around undo and redo of what came before it, and of another recording. They find only what lies beneath.
    void Lift(Set& ioShown);
    void Lay(const Curve& ioShown);
    bool IsShown() const { return mIsThere && !mState->isLifted; }

    // A change of the user's goes to both, so that each is what it would be without the other. It gets its keyframes by
    // the set that is shown.
    template <class Change> void ChangeBoth(const Change& inChange, Set& ioShown);

    struct Beneath {
        ORX::UInt32 number; // of the recording; zero for none
        Set keyframes;
    };
    Beneath GetBeneath(const Set& inShown) const { return {GetNumber(), IsShown() ? mState->beneath : inShown}; }
    ORX::UInt32 GetNumber() const { return mIsThere ? mState->number : 0; }
    void SetBeneath(const Set& inKeyframes) { mState->beneath = inKeyframes; }
    ORX::SInt64 GetTimestampBeneath() const { return mState->timestamp; }
    void SetTimestampBeneath(ORX::SInt64 inTimestamp) { mState->timestamp = inTimestamp; }

    // What is not beneath, and what it replaces.
    using SharedVector = std::shared_ptr<MF::KeyframeVector<typename Writer::Keyframe>>;
    struct Edit {
        SharedVector before, after;
    };
    Edit GetEdit(const Set& inShown) const;

    void Drop();                     // once it is lifted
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
        bool isLifted = false;
    };
    bool Write(const Flush& inFlush, const Curve& ioShown);

    std::unique_ptr<State> mState; // few parameters are ever recorded
    std::atomic<bool> mIsThere = false;
};

template <class T>
template <class Change>
void UnwrittenAutomation<T>::ChangeBoth(const Change& inChange, Set& ioShown)
{
    struct Exchange {
        Exchange(Set& ioA, Set& ioB) : a(ioA), b(ioB) { a.swap(b); }
        ~Exchange() { a.swap(b); }
        Set &a, &b;
    };
    inChange();
    const Exchange exchange(ioShown, mState->beneath);
    inChange();
}

extern template class UnwrittenAutomation<float>;
extern template class UnwrittenAutomation<bool>;

} // namespace BE
