#include "Sequence/Action/SequenceStateActions.h"

#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/TrackGroup.h"

namespace BE {

void SetSequenceIDAction::Commit(ITransaction& transaction) const
{
    transaction.AddAction(SetAction<&Sequence::GetID, &Sequence::SetID>{mSequence, mSequenceID});

    std::vector<ITrackItemRef> items;
    if (const TrackGroupRef video{mSequence->GetTrackGroup(kMediaType_Video)}) video->CollectItems(items);
    for (const ITrackItemRef& item : items) {
        if (const IVideoTransitionTrackItemRef transition{item})
            transaction.AddAction(transition->CreateSetTransitionSequenceAction(mSequence));
        std::vector<IComponentRef> effects;
        if (const IComponentOwnerRef clip{item}) clip->GetComponentChain()->GetComponents(effects);
        for (const IComponentRef& effect : effects)
            if (const IVideoFilterComponentRef filter{effect})
                transaction.AddAction(filter->CreateSetSequenceAction(mSequence));
    }
}

void SetChildClipsInUseAction::Commit(ITransaction& transaction) const
{
    for (const auto& [mediaType, trackGroup] : mSequence->GetTrackGroups())
        transaction.AddAction(ITrackGroupPrivateRef(trackGroup)->CreateSetInUseAction(mInUse));
}

} // namespace BE
