#include "Component/Audio/UnwrittenAutomation.h"

#include <algorithm>

namespace BE {

template <class T>
void UnwrittenAutomation<T>::Add(std::vector<AutomationPass<T>> inPasses, const Curve& ioShown,
                                 AutomationSettings& ioSettings)
{
    if (!mState) mState = std::make_unique<State>();
    if (!mIsThere) mState->beneath = ioShown.keyframes;
    mIsThere = true; // should a curve throw, the end of the render takes out what is in by then
    for (AutomationPass<T>& pass : inPasses)
        if (mState->writer.Write(std::move(pass), ioShown, ioSettings)) ioSettings.extendsToStart = false;
}

template <class T>
auto UnwrittenAutomation<T>::Take(Set& ioShown) -> Edit
{
    const auto findOnlyIn = [](const Set& inKeyframes, const Set& inOthers) {
        const auto found = std::make_shared<MF::KeyframeVector<typename Writer::Keyframe>>();
        std::ranges::copy_if(inKeyframes, std::back_inserter(found->mKeyframes), [&](const auto& keyframe) {
            const auto other = inOthers.find(keyframe);
            return other == inOthers.end() || !(*other == keyframe);
        });
        return found;
    };
    Edit edit{findOnlyIn(mState->beneath, ioShown), findOnlyIn(ioShown, mState->beneath)};
    Drop(ioShown);
    return edit;
}

template <class T>
void UnwrittenAutomation<T>::Drop(Set& ioShown)
{
    ioShown = std::exchange(mState->beneath, {});
    mIsThere = false;
}

template class UnwrittenAutomation<float>;
template class UnwrittenAutomation<bool>;

} // namespace BE
