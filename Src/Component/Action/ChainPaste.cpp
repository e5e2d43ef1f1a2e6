#include <algorithm>

#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Core/MediaTypes.h"
#include "Component/ComponentChain.h"

namespace BE {

namespace {

// Where copies of effects go, and the two time lines between which their keyframes move.
struct PasteTarget {
    ComponentChainRef mComponentChain;
    MF::ITimeTransformRef mFromTimeTransform, mToTimeTransform;
    ISequenceRef mSequence;
    ITrackItemRef mTrackItem;

    // A copy that knows where it will be used.
    IComponentRef Copy(ITransaction& transaction, const IComponentRef& inComponent) const
    {
        const IComponentRef copy = inComponent->Clone();
        if (const IVideoFilterComponentRef filter{copy}) {
            transaction.AddAction(filter->CreateSetSequenceAction(mSequence));
            transaction.AddAction(filter->CreateSetClipTrackItemAction(IClipTrackItemRef(mTrackItem)));
        }
        transaction.AddAction(copy->TransformKeyframes(mFromTimeTransform, mToTimeTransform));
        return copy;
    }

    // Behind Motion and Opacity, or behind the volume. The chain may be shorter.
    std::size_t GetIndexBehindFixedEffects(std::size_t inComponentCount) const
    {
        const std::size_t index = mTrackItem->GetMediaType() == kMediaType_Video ? 2 : 1;
        return std::min(index, inComponentCount);
    }
};

struct PasteAttributesAction {
    PasteTarget mTarget;
    IComponentChainRef mSourceChain;

    void Commit(ITransaction& transaction) const
    {
        ComponentChain& chain = *mTarget.mComponentChain;
        ComponentChain::ComponentList sources;
        mSourceChain->GetComponents(sources); // first: it may be the same chain
        for (std::size_t index = chain.GetComponentCount(); index-- > 0;)
            if (chain.GetComponent(index)->IsIntrinsic()) transaction.AddAction(chain.CreateRemoveAction(index));

        std::size_t fixedCount = 0; // they stand in front
        for (const IComponentRef& source : sources)
            if (source->IsIntrinsic())
                transaction.AddAction(chain.CreateInsertAction(mTarget.Copy(transaction, source), fixedCount++));

        // The others all go to the same place, so the last one goes first.
        const std::size_t count = chain.GetComponentCount();
        std::reverse(sources.begin(), sources.end());
        for (const IComponentRef& source : sources) {
            if (source->IsIntrinsic()) continue;
            const std::size_t index = mTarget.GetIndexBehindFixedEffects(count);
            transaction.AddAction(chain.CreateInsertAction(mTarget.Copy(transaction, source), index));
        }
    }
};

// Empty for an effect without a plug-in.
ORX::ImmutableString GetMatchName(const IComponentRef& inComponent)
{
    if (const IVideoFilterComponentRef filter{inComponent}) return filter->GetMatchName();
    if (const IAudioFilterComponentRef filter{inComponent}) return filter->GetMatchName();
    return {};
}

// The index of the last effect of the same kind; all ones when there is none. The volume, which stands in front, has
// another name for each layout of sound.
std::size_t FindCounterpart(const ComponentChain& inChain, const IComponentRef& inIntrinsic)
{
    const ORX::ImmutableString matchName = GetMatchName(inIntrinsic);
    std::size_t index = inChain.GetComponentCount();
    while (index-- > 0)
        if (!matchName.empty() && GetMatchName(inChain.GetComponent(index)) == matchName) return index;
    const IComponentRef first = inChain.GetComponentCount() > 0 ? inChain.GetComponent(0) : nullptr;
    const bool areSound = IAudioFilterComponentRef(inIntrinsic) && IAudioFilterComponentRef(first);
    return areSound && first->IsIntrinsic() ? 0 : index;
}

struct PasteFiltersAction {
    PasteTarget mTarget;
    ComponentChain::ComponentList mComponents;

    void Commit(ITransaction& transaction) const
    {
        ComponentChain& chain = *mTarget.mComponentChain;
        const std::size_t count = chain.GetComponentCount();
        for (const IComponentRef& component : mComponents) {
            const bool replaces = component->IsIntrinsic();
            const std::size_t index =
                replaces ? FindCounterpart(chain, component) : mTarget.GetIndexBehindFixedEffects(count);
            if (replaces) transaction.AddAction(chain.CreateRemoveAction(index));
            transaction.AddAction(chain.CreateInsertAction(mTarget.Copy(transaction, component), index));
        }
    }
};

} // namespace

IActionRef ComponentChain::CreatePasteAttributesAction(const IComponentChainRef& inSourceChain,
                                                       const MF::ITimeTransformRef& inFromTimeTransform,
                                                       const MF::ITimeTransformRef& inToTimeTransform,
                                                       const ISequenceRef& inSequence, const ITrackItemRef& inTrackItem)
{
    const PasteTarget target{this, inFromTimeTransform, inToTimeTransform, inSequence, inTrackItem};
    return CreateAction(PasteAttributesAction{target, inSourceChain});
}

IActionRef ComponentChain::CreatePasteFiltersAction(const ComponentList& inComponents,
                                                    const MF::ITimeTransformRef& inFromTimeTransform,
                                                    const MF::ITimeTransformRef& inToTimeTransform,
                                                    const ISequenceRef& inSequence, const ITrackItemRef& inTrackItem)
{
    const PasteTarget target{this, inFromTimeTransform, inToTimeTransform, inSequence, inTrackItem};
    return CreateAction(PasteFiltersAction{target, inComponents});
}

} // namespace BE
