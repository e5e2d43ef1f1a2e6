/*
 * Keeps the flushes of a recording, so that what is shown can be built again over other keyframes.
 * Begin saves the curve, and Add stores a flush and writes it. Lift brings back the keyframes
 * beneath, and Lay replays the flushes over whatever lies there by then. GetEdit tells the two
 * sets apart before Drop forgets them.
 */
#include "Component/Audio/UnwrittenAutomation.h"

#include <algorithm>

namespace BE {

// Shared by both instantiations. It is raised before use, so the first recording gets 1 and zero
// can mean none.
static std::atomic<ORX::UInt32> sLastNumber = 0;

template <class T>
void UnwrittenAutomation<T>::Begin(const Set& inBeneath, ORX::SInt64 inTimestamp)
{
    // Drop keeps the state, so the writer still knows where its last pass stopped.
    if (!mState) mState = std::make_unique<State>();
    mState->beneath = inBeneath;
    mState->timestamp = inTimestamp;
    mState->writerBefore = mState->writer;
    mState->number = ++sLastNumber;
    mIsThere = true; // should a curve throw, the end of the render takes out what is in by then
}

template <class T>
bool UnwrittenAutomation<T>::Add(const Passes& inPasses, const AutomationSettings& inSettings, const Curve& ioShown)
{
    mState->flushes.push_back({inPasses, inSettings});
    // While lifted, the flush is only stored; Lay writes it later.
    return IsShown() && Write(mState->flushes.back(), ioShown);
}

template <class T>
bool UnwrittenAutomation<T>::Write(const Flush& inFlush, const Curve& ioShown)
{
    bool hasWritten = false;
    AutomationSettings settings = inFlush.settings;
    for (const AutomationPass<T>& pass : inFlush.passes) {
        if (!mState->writer.Write(pass, ioShown, settings)) continue;
        settings.extendsToStart = false; // only the first one
        hasWritten = true;
    }
    return hasWritten;
}

template <class T>
void UnwrittenAutomation<T>::Lift(Set& ioShown)
{
    if (!IsShown()) return;
    ioShown.swap(mState->beneath);
    mState->isLifted = true;
}

template <class T>
void UnwrittenAutomation<T>::Lay(const Curve& ioShown)
{
    if (!mIsThere || !std::exchange(mState->isLifted, false)) return;
    mState->beneath = ioShown.keyframes;
    // The replay has to start from the same tail as the first flush did.
    mState->writer = mState->writerBefore;
    for (const Flush& flush : mState->flushes) Write(flush, ioShown);
}

template <class T>
auto UnwrittenAutomation<T>::GetEdit(const Set& inShown) const -> Edit
{
    const auto findOnlyIn = [](const Set& inKeyframes, const Set& inOthers) {
        const auto found = std::make_shared<MF::KeyframeVector<typename Writer::Keyframe>>();
        std::ranges::copy_if(inKeyframes, std::back_inserter(found->mKeyframes), [&](const auto& keyframe) {
            // The set finds by position alone. A keyframe whose value went from 0.5 to 0.8
            // therefore lands in both lists.
            const auto other = inOthers.find(keyframe);
            return other == inOthers.end() || !(*other == keyframe);
        });
        return found;
    };
    return {findOnlyIn(mState->beneath, inShown), findOnlyIn(inShown, mState->beneath)};
}

template <class T>
void UnwrittenAutomation<T>::Drop()
{
    mIsThere = false;
    mState->isLifted = false;
    mState->beneath.clear();
    mState->flushes.clear();
}

template class UnwrittenAutomation<float>;
template class UnwrittenAutomation<bool>;

} // namespace BE
