#include <algorithm>
#include <functional>
#include <set>

#include "BE/Content/IMediaContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/IMedia.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Sequence/ISequencePrivate.h"
#include "Media/IMediaPrivate.h"
#include "Project/Item/BinEdits.h"
#include "Project/Project.h"
#include "Sequence/Sequence.h"

namespace BE {

namespace {

using Sequences = std::vector<ISequenceRef>;
using MasterClips = std::vector<IMasterClipRef>;

MasterClips GetMasterClipsBelow(const ProjectItems& inItems)
{
    MasterClips masterClips;
    ForEachItemBelow(inItems, [&](const IProjectItemRef& item) {
        if (const IClipProjectItemRef clipItem{item}) masterClips.push_back(clipItem->GetMasterClip());
    });
    return masterClips;
}

// Also those that only play within others.
Sequences GetSequencesBelow(const ProjectItems& inItems)
{
    Sequences sequences;
    CollectSequences(inItems, sequences);
    std::set<ISequenceRef> known(sequences.begin(), sequences.end());
    for (std::size_t i = 0; i < sequences.size(); ++i)
        for (const ISequenceRef& nested : SequenceRef(sequences[i])->GetNestedSequences())
            if (known.insert(nested).second) sequences.push_back(nested);
    return sequences;
}

std::vector<IMediaPrivateRef> GetMediaOf(const MasterClips& inMasterClips)
{
    std::vector<IMediaPrivateRef> all;
    std::set<IMediaPrivateRef> known;
    for (const IMasterClipRef& masterClip : inMasterClips)
        for (ORX::UInt32 i = 0, count = masterClip->GetClipCount(kMediaType_Any); i < count; ++i) {
            const IMediaContentRef content(masterClip->GetClip(kMediaType_Any, i)->GetContent());
            const IMediaPrivateRef media(content ? content->GetMedia() : nullptr);
            if (media && known.insert(media).second) all.push_back(media);
        }
    return all;
}

// Media hear that they have come into the project or left it behind the change, and so behind its undo.
using Notice = void (IMediaPrivate::*)();

template <class Change>
void ChangeAndTellMedia(ITransaction& transaction, const MasterClips& inMasterClips, Notice inWhenDone,
                        Notice inWhenUndone, Change inChange)
{
    const auto tell = [media = GetMediaOf(inMasterClips)](Notice inNotice) {
        for (const IMediaPrivateRef& each : media) std::invoke(inNotice, *each);
    };
    transaction.AddUndoable([] {}, [=] { tell(inWhenUndone); });
    inChange();
    transaction.AddUndoable([=] { tell(inWhenDone); }, [] {});
}

constexpr Notice kHasCome = &IMediaPrivate::StartAudioConform, kHasLeft = &IMediaPrivate::RestartAudioConform;

// The IDs that nodes bring along are those of another project.
struct ClearNodeIDsAction {
    std::vector<std::pair<INodePrivateRef, ORX::SInt64>> mOldIDs;

    explicit ClearNodeIDsAction(const ProjectItems& inItems)
    {
        NodeSet nodes;
        for (const IProjectItemRef& item : inItems) INodePrivateRef(item)->CollectSubtree(false, nodes);
        mOldIDs.reserve(nodes.size());
        for (const INodePrivateRef& node : nodes) mOldIDs.emplace_back(node, node->PeekID());
    }
    void Do() const
    {
        for (const auto& [node, id] : mOldIDs) node->SetNodeID(0);
    }
    void Undo() const
    {
        Do(); // what is shared with the rest of the project may have got a new ID there
        for (const auto& [node, id] : mOldIDs) node->SetNodeID(id);
    }
};

// Two items may stand for one sequence: it comes with the first and leaves with the last.
struct AddSequenceAction {
    ProjectRef mProject;
    ISequenceRef mSequence;

    void Commit(ITransaction& transaction) const
    {
        const ISequencePrivateRef sequence(mSequence);
        if (!mProject->HoldsSequence(mSequence)) {
            transaction.AddAction(sequence->CreateSetSequenceIDAction(mProject->TakeNextSequenceID()));
            transaction.AddUndoable([*this] { mProject->AddSequence(mSequence, false); },
                                    [*this] { mProject->RemoveSequence(mSequence); });
        }
        transaction.AddAction(sequence->CreateSetInUseAction(true));
    }
};

struct RemoveSequenceAction {
    ProjectRef mProject;
    ISequenceRef mSequence;

    void Commit(ITransaction& transaction) const
    {
        if (!mProject->HoldsSequence(mSequence)) return;
        const ISequencePrivateRef sequence(mSequence);
        transaction.AddAction(sequence->CreateSetInUseAction(false));
        transaction.AddUndoable([*this] { mProject->RemoveSequence(mSequence); },
                                [*this] { mProject->AddSequence(mSequence, false); });
        transaction.AddAction(sequence->CreateSetSequenceIDAction(0));
    }
};

// ( a b )  ->  ( a b x y ), and the project takes over their nodes, sequences and media.
struct AddProjectItemsAction {
    ProjectRef mProject;
    IProjectItemSelectionRef mItems;
    IProjectItemRef mTargetBin;

    void Commit(ITransaction& transaction) const
    {
        const ProjectItems items = GetItemsOf(mItems);
        transaction.AddUndoable(ClearNodeIDsAction(items));
        ChangeAndTellMedia(transaction, GetMasterClipsBelow(items), kHasCome, kHasLeft, [&] {
            for (const ISequenceRef& sequence : GetSequencesBelow(items))
                transaction.AddAction(AddSequenceAction{mProject, sequence});
            transaction.AddAction(IProjectItemContainerActionsRef(mTargetBin)->CreateAddItemsAction(mItems));
        });
    }
};

// ( a x b )  ->  ( a b ), and if asked:  | A | X | B |  ->  | A |   | B |
struct DeleteProjectItemsAction {
    ProjectRef mProject;
    IProjectItemSelectionRef mItems;
    Sequences mSequences; // in which child clips are deleted
    bool mDeleteChildClips;

    void Commit(ITransaction& transaction) const
    {
        const ProjectItems items = GetTopLevelItemsOf(mItems);
        const MasterClips masterClips = GetMasterClipsBelow(items);
        ChangeAndTellMedia(transaction, masterClips, kHasLeft, kHasCome, [&] {
            ReleaseSequences(transaction, items);
            if (mDeleteChildClips) {
                DeleteChildClips(transaction, masterClips);
                ReleaseSequences(transaction, items); // that only those clips have played
            }
            transaction.AddAction(DeleteItemsFromBinsAction{items});
        });
    }

    // A sequence stays for as long as another item stands for it or a film plays it.
    void ReleaseSequences(ITransaction& transaction, const ProjectItems& inItems) const
    {
        const Sequences leaving = GetSequencesBelow(inItems);
        if (leaving.empty()) return;
        Sequences staying;
        ProjectItemSet deleted;
        for (const IProjectItemRef& item : inItems) deleted.insert(item.Get());
        CollectSequences({mProject->GetRootItem()}, staying, deleted);
        ISequence::Visited played;
        for (const ISequenceRef& sequence : staying) sequence->ContainsSequence(nullptr, played); // visits them all
        for (const ISequenceRef& sequence : leaving)
            if (!played.contains(sequence.Get())) transaction.AddAction(RemoveSequenceAction{mProject, sequence});
    }

    void DeleteChildClips(ITransaction& transaction, MasterClips inMasterClips) const
    {
        std::erase_if(inMasterClips, [](const auto& each) { return !each->HasChildClipsInUse(kMediaType_Any); });
        if (inMasterClips.empty()) return;
        std::ranges::sort(inMasterClips, std::less<>()); // once for all sequences
        for (const ISequenceRef& sequence : mSequences)
            transaction.AddAction(ISequencePrivateRef(sequence)->CreateDeleteChildClipsAction(inMasterClips));
    }
};

IProjectItemRef GetTopOf(IProjectItemRef inItem)
{
    while (IProjectItemRef parent = inItem->GetParent()) inItem = std::move(parent);
    return inItem;
}

// Only adding and deleting tell a project of the sequences that come and go. The bin refuses loose items.
bool CrossesTrees(const IProjectItemSelectionRef& inItems, const IProjectItemRef& inTarget)
{
    return std::ranges::any_of(GetItemsOf(inItems), [top = GetTopOf(inTarget)](const IProjectItemRef& item) {
        return item->GetParent() && GetTopOf(item) != top;
    });
}

// ( a x b ) ( c )  ->  ( a b ) ( c x )
struct MoveProjectItemsAction {
    IProjectItemSelectionRef mItems;
    IProjectItemRef mTargetBin;
    IActionRef mMove = IProjectItemContainerActionsRef(mTargetBin)->CreateMoveItemsAction(mItems);

    void Commit(ITransaction& transaction) const
    {
        if (CrossesTrees(mItems, mTargetBin)) throw exProjectItemNotInThisContainer();
        transaction.AddAction(mMove);
    }
};

bool IsEmpty(const IProjectItemSelectionRef& inSelection)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(IProjectItemContainerRef(inSelection) != NULL);
    return IProjectItemContainerRef(inSelection)->IsEmpty();
}

} // namespace

bool Project::CanAddProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                                 ORX::UInt32& outWhyNot) const
{
    KEL_REQUIRE(inTarget != NULL);
    return !IsEmpty(inSelection) && IProjectItemContainerActionsRef(inTarget)->QueryAddItems(inSelection, outWhyNot);
}

IActionRef Project::CreateAddProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(inTarget != NULL);
    return CreateAction(AddProjectItemsAction{this, inSelection, inTarget});
}

bool Project::CanMoveProjectItems(const SelectionRef& inSelection, const IProjectItemRef& inTarget,
                                  ORX::UInt32& outWhyNot) const
{
    KEL_REQUIRE(inTarget != NULL);
    if (IsEmpty(inSelection) || !IProjectItemContainerActionsRef(inTarget)->QueryMoveItems(inSelection, outWhyNot))
        return false;
    if (!CrossesTrees(inSelection, inTarget)) return true;
    outWhyNot = kCannotMoveAProjectItemNotInAContainer;
    return false;
}

IActionRef Project::CreateMoveProjectItemsAction(const SelectionRef& inSelection, const IProjectItemRef& inTarget)
{
    KEL_REQUIRE(inSelection != NULL);
    KEL_REQUIRE(inTarget != NULL);
    return CreateAction(MoveProjectItemsAction{inSelection, inTarget});
}

bool Project::CanDeleteProjectItems(const SelectionRef& inSelection, ORX::UInt32& outWhyNot) const
{
    const auto canBeDeleted = [&](const auto& item) {
        return IProjectItemActionsRef(item)->QueryDeleteItem(outWhyNot);
    };
    return !IsEmpty(inSelection) && std::ranges::all_of(GetTopLevelItemsOf(inSelection), canBeDeleted);
}

IActionRef Project::CreateDeleteProjectItemsAction(const SelectionRef& inSelection, bool inDeleteChildClips)
{
    KEL_REQUIRE(inSelection != NULL);
    Sequences sequences;
    if (inDeleteChildClips) GetSequences(sequences);
    return CreateAction(DeleteProjectItemsAction{this, inSelection, std::move(sequences), inDeleteChildClips});
}

} // namespace BE
