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

TrackItemSelectionRef SelectUsesOfMasterClip(const Sequence& inSequence, const IMasterClipRef& inMasterClip,
                                             const kelcore::utility::Guid& inMediaType)
{
    KEL_REQUIRE(inMasterClip != NULL);
    const auto selection = ORX::NewInstance<TrackItemSelection>();
    // Most master clips of a bin are in no sequence. One that is not in use itself does not count, though.
    if (inSequence.IsInUse() && !inMasterClip->HasChildClipsInUse(inMediaType)) return selection;

    std::vector<ITrackItemRef> uses;
    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups()) {
        if (inMediaType != kMediaType_Any && inMediaType != mediaType) continue;
        for (const ClipTrackItemRef& clip : GetClipItems(trackGroup))
            if (clip->GetChildClip()->GetMasterClip().Get() == inMasterClip.Get()) uses.push_back(clip);
    }
    selection->AddItems(uses);
    return selection;
}

} // namespace BE
