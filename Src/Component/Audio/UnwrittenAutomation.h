#pragma once
#include <atomic>

#include "Component/Audio/AutomationWriter.h"
#include "MF/KeyframeContainers.h"

namespace BE {

// What was recorded and is shown in the keyframes of a parameter, while no edit has written it yet. The undo history
// knows only the keyframes beneath. Changes go to both, so that each is what it would be without the other:
//
//     shown      o--o\_x---x-x----x_/o--o
//     beneath    o--o-----o------o------o
//
// All but IsThere belongs under the lock of the keyframes.
template <class T>
class UnwrittenAutomation {
public:
    using Writer = AutomationWriter<T>;
    using Curve = typename Writer::Curve;
    using Set = typename Writer::Set;

    bool IsThere() const { return mIsThere; }

    void Add(std::vector<AutomationPass<T>> inPasses, const Curve& ioShown, AutomationSettings& ioSettings);

    // A change that finds its keyframes in the set that is shown.
    template <class Change> void ChangeBoth(Set& ioShown, const Change& inChange);

    const Set& GetBeneath(const Set& inShown) const { return mIsThere ? mState->beneath : inShown; }
    void SetBeneath(const Set& inKeyframes) { mState->beneath = inKeyframes; }

    // Hands over what is not beneath, and what it replaces. From then on only that is shown.
    using SharedVector = std::shared_ptr<MF::KeyframeVector<typename Writer::Keyframe>>;
    struct Edit {
        SharedVector before, after;
    };
    Edit Take(Set& ioShown);
    void Drop(Set& ioShown);
    void End() { mState = nullptr; } // of the render; what goes on after it is another recording

private:
    struct State {
        Set beneath;
        Writer writer;
    };
    std::unique_ptr<State> mState; // few parameters are ever recorded
    std::atomic<bool> mIsThere = false;
};

template <class T>
template <class Change>
void UnwrittenAutomation<T>::ChangeBoth(Set& ioShown, const Change& inChange)
{
    inChange();
    if (!mIsThere) return;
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
