#include "Component/Audio/UnwrittenAutomation.h"

#include <algorithm>

namespace BE {

static std::atomic<ORX::UInt32> sLastNumber = 0;

template <class T>
void UnwrittenAutomation<T>::Begin(const Set& inBeneath, ORX::SInt64 inTimestamp)
{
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
    return Write(mState->flushes.back(), ioShown);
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
    mState->flushes.clear();
    mIsThere = false;
}

template class UnwrittenAutomation<float>;
template class UnwrittenAutomation<bool>;

} // namespace BE
