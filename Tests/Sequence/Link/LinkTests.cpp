/*
 * Checks the links and groups that tie the clips of a sequence together while clips are linked,
 * grouped, moved and removed and tracks come and go. Pairs lays clips on video and audio tracks
 * with each picture linked to its sound; actions then change them, and the result is compared as
 * text. There "va0: 0 A 1" is clip A from 0 to 1 on video and audio track 0, a "-" is a gap, and
 * Gives lists just the tracks that changed. In a sequence a link or group needs two distinct
 * clips, and one that falls below that is dissolved.
 */
#include <future>
#include <random>

#include "BE/Core/BackendLock.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

using kelcore::config::Error;

// In the names "v: A" is the picture of clip A and "a: A" its sound. Where a list of items is
// wanted, a bare "A" stands for both.
struct Ties : SceneTest {
    bool IsLinked(std::string_view inName) { return IClipTrackItemRef(Item(inName))->IsLinked(); }
    bool IsGrouped(std::string_view inName) { return IClipTrackItemRef(Item(inName))->IsGrouped(); }
};

TEST_F(Ties, ALinkCountsWhileItLives)
{
    Pairs(1, 1, 2);
    LayTransition(sequence, nullptr, Item("v: A"));
    // Clones do not take over the ties of their originals: the picture counts as unlinked below
    // once the links made here are gone, though its original is still linked in the sequence.
    const ITrackItemRef picture = Item("v: A")->Clone(), sound = Item("a: A")->Clone();
    LinkRef link = Link::Create({picture, sound}), copy = Link::CreateCopy(*link);
    // A transition cannot be a member of a link.
    EXPECT_THROW(link->AddItem(Item("v: A.head")), Error);
    link->RemoveItem(picture);
    // The copy of the link still holds the picture. An item counts the links that hold it, so it
    // is free when the last of them lets go or is destroyed.
    EXPECT_TRUE(IClipTrackItemRef(picture)->IsLinked());
    copy = nullptr;
    EXPECT_FALSE(IClipTrackItemRef(picture)->IsLinked());
    EXPECT_TRUE(IClipTrackItemRef(sound)->IsLinked());
    EXPECT_THROW(sequence->AddLink(link), Error);
}

TEST_F(Ties, ACopyOfAnItemFindsItsLinkAndItsGroup)
{
    Run([&] {
        Pairs(1, 3);
        GroupItems("B C");
        const auto scratch = ORX::NewInstance<PersistentGroupContainer>();
        scratch->CopyFrom(*sequence);
        // The selection gets the link of A and the group of B and C, so that it can answer the
        // same questions as the sequence and its copy.
        s.SelectLinks("A").GetStage().GetSelection()->AddGroup(sequence->GetGroup(Item("B")));
        for (const PersistentGroupContainerRef& container :
             {PersistentGroupContainerRef(sequence), scratch, PersistentGroupContainerRef(stage.GetSelection())}) {
            // The clone is another object than the member, so the search has to go by the item's
            // place and not by its address.
            EXPECT_EQ(Text(container->FindLink(Item("a: A")->Clone())), "va0: 0 A 1");
            EXPECT_EQ(Text(container->FindGroup(Item("a: C")->Clone())), "va0: 1 B 2 C 3");
            // The link of C lies within a group. The second argument says whether such links
            // count: with true it is found, with false it is not.
            EXPECT_EQ(Text(container->FindLink(Item("a: C")->Clone(), true)), "va0: 2 C 3");
            EXPECT_FALSE(container->FindLink(Item("a: C"), false));
            EXPECT_FALSE(container->FindGroup(Item("a: A")));
        }
    });
}

TEST_F(Ties, OfTwoLinksWithTheSameFirstItemTheRightOneGoes)
{
    Run([&] {
        Pairs(1, 2);
        LinkItems("A; a: B").Links({"0 A 1", "v0: 0 A 1; a0: 0 A 1 B 2", "1 B 2"});
        // Two links start with the picture of A. Asked by item, the sequence gives the one with
        // three members, and unlinking the picture removes that one and leaves the plain pair.
        EXPECT_EQ(sequence->GetLink(Item("v: A"), false)->GetItemCount(), 3u);
        Unlink("v: A").Links({"0 A 1", "1 B 2"});
        EXPECT_EQ(Text(sequence->GetLink(Item("a: A"), false)), "va0: 0 A 1");

        s.Undo();
        // Here the link itself is handed over instead of items, so exactly this one goes and the
        // larger link with the same first item stays.
        Do(SequenceUnlinkItemsAction{sequence, sequence->GetLinks().front()})
            .Gives("")
            .Links({"v0: 0 A 1; a0: 0 A 1 B 2", "1 B 2"});

        // A link of another owner stands for the first that starts like it.
        const auto scratch = ORX::NewInstance<LinkContainer>();
        scratch->CopyLinksFrom(*sequence);
        scratch->RemoveLink(Link::Create(stage.FindItems("B")));
        // The link of B went with the call before, so nothing starts like this one any more, and
        // that is an error rather than a call without effect.
        EXPECT_THROW(scratch->RemoveLink(Link::Create(stage.FindItems("B"))), Error);
        EXPECT_EQ(scratch->GetLinkCount(), 1u);
    });
}

TEST_F(Ties, OfTwoGroupsWithTheSameFirstItemTheRightOneGoes)
{
    Pairs(1, 3);
    // Both groups start with the picture of A. A search by first item alone would meet the older
    // one and remove the wrong group.
    const PersistentGroupRef older = PersistentGroup::Create(), newer = PersistentGroup::Create();
    older->AddItems(stage.FindItems("v: A B"));
    newer->AddItems(stage.FindItems("v: A C"));
    sequence->AddGroup(older);
    sequence->AddGroup(newer);
    sequence->RemoveGroup(newer);
    EXPECT_EQ(sequence->GetGroups(), std::vector{older});
}

TEST_F(Ties, AnItemThatIsNamedTwiceIsLinkedOnce)
{
    Run([&] {
        Pairs(1, 2);
        LinkItems("v: A A B").Links({"0 A 1", "v0: 0 A 1 B 2", "1 B 2"});
        // Two names for one clip leave one distinct item, which is too few for a link.
        Do(sequence->CreateLinkItemsAction(Items("v: A A"))).IsRefused();
    });
}

TEST_F(Ties, WhatIsDissolvedTiesNothingWhileUndoKeepsIt)
{
    Run([&] {
        Pairs(1, 4);
        // With its picture gone the link of A has one member left and is dissolved. Undo still
        // keeps the link object, so the sound must be told that it is free and cannot wait for the
        // object to die.
        TakeOff("v: A").Gives("v0: 1 B 2 C 3 D 4").Links({"1 B 2", "2 C 3", "3 D 4"});
        EXPECT_FALSE(IsLinked("a: A"));

        GroupItems("B C D");
        // The group lives on with the sound of C and both halves of D, while the link of C falls
        // with its picture.
        TakeOff("B; v: C")
            .Gives("v0: 3 D 4; a0: 0 A 1 - 2 C 3 D 4")
            .Groups({"v0: 3 D 4; a0: 2 C 3 D 4"})
            .Links({"3 D 4"});
        EXPECT_FALSE(IsLinked("a: C"));
        // Now the picture of D is all that remains of the group and of its link, so both go.
        TakeOff("a: C D").Gives("a0: 0 A 1").Groups({}).Links({});
        EXPECT_FALSE(IsLinked("D") || IsGrouped("D"));
    });
}

TEST_F(Ties, ALinkIsFoundWhateverBecomesOfItsFirstItem)
{
    Run([&] {
        Pairs(2, 3);
        Unlink("v: A");
        Unlink("v: C");
        LinkItems("v: A; C");
        // The links are listed by their first items. Without the picture of A this link starts
        // with C at 2 and belongs behind those of B and E; left in its old place, it would upset
        // the search for itself and for others.
        TakeOff("v: A").Gives("v0: 1 B 2 C 3").Links({"va1: 0 D 1", "1 B 2", "va1: 1 E 2", "2 C 3", "va1: 2 F 3"});
        EXPECT_EQ(Text(sequence->GetLink(Item("v: B"), false)), "va0: 1 B 2");
        Unlink("a: C").Links({"va1: 0 D 1", "1 B 2", "va1: 1 E 2", "va1: 2 F 3"});
    });
}

TEST_F(Ties, UpkeepVisitsOnlyWhatWasTouched)
{
    Run([&] {
        Pairs(1, 4);
        GroupItems("A B");
        Do(sequence->CreateRemoveUnattachedAction()).Gives("");
        // The links and groups that are marked as touched and still wait for upkeep. Both lists
        // have to be empty after an edit, or the next one would go over them again.
        const auto unchecked = [&] {
            return std::pair(sequence->GetLinkList().GetUnchecked<Link>().size(),
                             sequence->GetGroupList().GetUnchecked<PersistentGroup>().size());
        };
        EXPECT_EQ(unchecked(), std::pair(0ul, 0ul));

        // The offset moves items inside the links and groups that hold them, and these are kept in
        // order of their items. So a sort stands on either side of it, with its two flags swapped.
        const auto delay = [&](const char* inName) {
            return ComposeActions({sequence->CreateSortGroupsAction(false, true),
                                   CreateAction(GroupApplyOffsetAction{Items(inName), TickTime(0.5)}),
                                   sequence->CreateSortGroupsAction(true, false)});
        };
        Do(delay("v: D")).Gives("v0: 0 A 1 B 2 C 3 - 3.5 D 4.5");
        EXPECT_EQ(unchecked(), std::pair(0ul, 0ul));
        // D was moved to 3.5 first, which makes room for C to end there.
        Do(delay("v: B C"))
            .Gives("v0: 0 A 1 - 1.5 B 2.5 C 3.5 D 4.5")
            .Links({"0 A 1", "v0: 1.5 B 2.5; a0: 1 B 2", "v0: 2.5 C 3.5; a0: 2 C 3", "v0: 3.5 D 4.5; a0: 3 D 4"})
            .Groups({"v0: 0 A 1 - 1.5 B 2.5; a0: 0 A 1 B 2"});
    });
}

TEST_F(Ties, GroupingTakesInPartnersLinksAndGroups)
{
    Run([&] {
        Pairs(1, 5);
        // The sounds come in with their pictures through the links. The text lists links inside
        // groups too, while GetLinkCount counts those outside: of five, the links of C, D and E.
        GroupItems("v: A B").Groups({"0 A 1 B 2"}).Links({"0 A 1", "1 B 2", "2 C 3", "3 D 4", "4 E 5"});
        EXPECT_EQ(sequence->GetLinkCount(), 3u);
        // B is in a group already, so C joins that group instead of B getting a second one.
        GroupItems("a: B C").Groups({"0 A 1 B 2 C 3"});
        EXPECT_EQ(sequence->GetLinkCount(), 2u);

        // Through a link into another group, and no link is lost on the way.
        LinkItems("a: C D");
        // D is linked to its sound, that sound to the sound of C, and C is in the group of A. So
        // naming D and E ties all five clips together.
        GroupItems("v: D E")
            .Groups({"0 A 1 B 2 C 3 D 4 E 5"})
            .Links({"0 A 1", "1 B 2", "2 C 3", "a0: 2 C 3 D 4", "3 D 4", "4 E 5"});
        EXPECT_EQ(sequence->GetLinkCount(), 0u);

        // The same items linked twice are linked once in their group.
        LinkItems("A");
        GroupItems("A").Links({"0 A 1", "1 B 2", "2 C 3", "a0: 2 C 3 D 4", "3 D 4", "4 E 5"});
    });
}

TEST_F(Ties, OneClipIsNoGroup)
{
    Run([&] {
        Pairs(1, 1, 2);
        LayTransition(sequence, nullptr, Item("v: A"));
        stage.Begin(sequence);
        // Without its sound the clip has no partner that could come into the group with it. A
        // transition does not count as a second clip.
        Unlink("v: A");
        Do(sequence->CreateGroupItemsAction(Items("v: A A.head"))).IsRefused();
        EXPECT_FALSE(IsGrouped("v: A"));
    });
}

TEST_F(Ties, UngroupingGivesTheLinksBack)
{
    Run([&] {
        Pairs(1, 3);
        Unlink("v: C");
        GroupItems("A B C");
        // The sound of A takes its picture along, and their link goes back to the sequence. C was
        // unlinked before, so its sound stays behind with B.
        Ungroup("a: A; v: C").Groups({"v0: 1 B 2; a0: 1 B 2 C 3"}).Links({"0 A 1", "1 B 2"});
        // The link of A alone, since that of B is still inside the group.
        EXPECT_EQ(sequence->GetLinkCount(), 1u);
        // A has left already and is passed over. When B goes, the sound of C is left alone, so the
        // group is dissolved.
        Ungroup("v: A B").Groups({}).Links({"0 A 1", "1 B 2"});
        EXPECT_FALSE(IsGrouped("a: C"));
        Unlink("v: B");
        EXPECT_FALSE(IsLinked("v: B"));
    });
}

TEST_F(Ties, PlacesWithoutAClipAreSkipped)
{
    Run([&] {
        Pairs(1, 3);
        Unlink("v: A");
        Unlink("v: B");
        const auto at = [](double inStart) {
            return TrackItemInfo(kTrackItemType_Clip, kMediaType_Video, 0, TickTime(inStart));
        };
        // A time inside a clip finds it as well as its start does: 0.5 is A and 1 is B, and
        // nothing lies at 7. So the first list names A alone, the second C at most, and the third
        // gives A and B.
        const TrackItemInfoList lists{{at(0), at(7)}, {at(2), at(2.5)}, {at(0.5), at(7), at(1)}};
        Do(SequenceLinkItemInfosAction{sequence, lists}).Gives("").Links({"v0: 0 A 1 B 2", "2 C 3"});
        Do(SequenceGroupItemInfosAction{sequence, lists}).Gives("").Groups({"v0: 0 A 1 B 2"});
    });
}

// A host may remove clips between two looks at its selection. With one of them in a link no copy of the film succeeds.
TEST_F(Ties, WhatWasRemovedIsNotTiedAgain)
{
    Run([&] {
        Pairs(1, 3);
        // All four actions are made while A is still in the track and done after it has gone, so
        // they must look again at what is there when they are done.
        const IActionRef link = sequence->CreateLinkItemsAction(Items("v: A B C")),
                         group = sequence->CreateGroupItemsAction(Items("v: A B C")),
                         linkOfOne = sequence->CreateLinkItemsAction(Items("v: A B")),
                         groupOfOne = sequence->CreateGroupItemsAction(Items("v: A B"));
        TakeOff("v: A").Gives("v0: 1 B 2 C 3");
        // B loses its sound so that no partner can make up the number when A is missing.
        Unlink("v: B");
        Do(linkOfOne).IsRefused();
        Do(groupOfOne).IsRefused();
        // Two of the three clips are left, which is enough. The group also takes in the sound of C
        // by its link.
        Do(link).Gives("").Links({"v0: 1 B 2 C 3", "2 C 3"});
        Do(group).Gives("").Groups({"v0: 1 B 2 C 3; a0: 2 C 3"});
        EXPECT_EQ(sequence->CreateCopy()->GetEnd(), sequence->GetEnd());
    });
}

TEST_F(Ties, TracksComeAndGo)
{
    Run([&] {
        Pairs(2, 2);
        GroupItems("B D");
        s.SelectLinks("A C");
        const IClipTrackRef track = SequenceTestUtils::CreateClipTrack(kMediaType_Video, sequence->GetVideoFrameRate());
        // The new track pushes the video clips up by one and leaves the sound where it was. Links
        // and selection have to follow, or they would name places where other clips lie.
        Do(SequenceInsertClipTrackAction(sequence, track, 0))
            .Gives("v0: -; v1: 0 A 1 B 2; v2: 0 C 1 D 2")
            .Links({"v1: 0 A 1; a0: 0 A 1", "v2: 0 C 1; a1: 0 C 1", "v1: 1 B 2; a0: 1 B 2", "v2: 1 D 2; a1: 1 D 2"})
            .Selected("v1: 0 A 1; a0: 0 A 1; v2: 0 C 1; a1: 0 C 1");

        // The clips of the next track take the places of those that go.
        Do(SequenceRemoveClipTrackAction{sequence, kMediaType_Video, 1})
            .Gives("v1: 0 C 1 D 2; v2: -")
            .Links({"va1: 0 C 1", "va1: 1 D 2"})
            .Groups({"a0: 1 B 2; va1: 1 D 2"})
            .Selected("a0: 0 A 1; va1: 0 C 1");
        // After the removal the video tracks are 0 and 1, so there is no track 2.
        Do(SequenceRemoveClipTrackAction{sequence, kMediaType_Video, 2}).IsRefused();
        // There are two audio tracks, so 2 is the last place where one can be inserted.
        Do(SequenceInsertClipTrackAction(
               sequence, SequenceTestUtils::CreateClipTrack(kMediaType_Audio, sequence->GetAudioFrameRate()), 3))
            .IsRefused();
    });
}

// A selection is no edit and takes no backend lock, yet its links are known to the items that other threads read.
TEST_F(Ties, AnotherThreadReadsThemWhileTheUserSelects)
{
    Pairs(1, 1);
    const ClipTrackItemRef clip(Item("v: A"));
    const ITrackItemGroupRef link = sequence->GetLink(clip, true);
    // The reader takes the backend lock for each look, while the selecting thread takes none. The
    // sequence holds the link all along, so the clip has to count as linked and ungrouped at every
    // look.
    const auto reader = std::async(std::launch::async, [&] {
        for (int i = 0; i < 50000; ++i) {
            const ORX::CriticalSectionLock lock(GetBackendLock());
            ASSERT_TRUE(sequence->GetLink(clip, true) == link && clip->IsLinked() && !clip->IsGrouped());
        }
    });
    // Each round makes and drops a selection and its clone, so the ties known to the clip come and
    // go until the reader is done.
    while (reader.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        selection->AddLink(link);
        selection->Clone();
    }
}

// Whatever is done, each item knows just the links and groups that the sequence has, and undo brings them back.
TEST_F(Ties, RandomEditsKeepThemWhole)
{
    // Counts for each item the links and groups that hold it, as the sequence tells it, and
    // compares this with what the item itself knows. Items that nothing ties are checked too,
    // since the map gives them zeros.
    const auto checkWhole = [&] {
        const Stage::State state = stage.Capture();
        std::map<const ITrackItem*, std::pair<ORX::UInt32, ORX::UInt32>> counts;
        std::vector<LinkRef> links = sequence->GetLinks();
        for (const PersistentGroupRef& group : sequence->GetGroups()) {
            ASSERT_GE(group->GetItemCount(), 2u);
            ASSERT_EQ(group->GetAttachedItemCount(), group->GetItemCount());
            // An item may be in several links but in one group at most.
            for (const ITrackItemRef& item : group->GetTrackItems()) ASSERT_EQ(++counts[item.Get()].second, 1u);
            for (const LinkRef& link : group->GetLinks()) {
                // Each member of a link inside a group must be the very object that the group
                // holds, not an equal copy.
                for (const ITrackItemRef& item : link->GetTrackItems()) ASSERT_EQ(group->FindItem(item), item);
                links.push_back(link);
            }
        }
        for (const LinkRef& link : links) {
            ASSERT_GE(link->GetItemCount(), 2u);
            ASSERT_EQ(link->GetAttachedItemCount(), link->GetItemCount());
            ASSERT_TRUE(std::ranges::is_sorted(link->GetTrackItems(), TrackItemCompare()));
            for (const ITrackItemRef& item : link->GetTrackItems()) ++counts[item.Get()].first;
        }
        for (const ITrackItemRef& item : state.items) {
            const ItemHolders& holders = ClipTrackItemRef(item)->GetHolders();
            // A number too high here means a dissolved link or group that never let go of the
            // item, one too low a tie that was not reported.
            ASSERT_EQ(std::pair(holders.GetLinkCount(), holders.GetGroupCount()), counts[item.Get()]);
        }
    };
    for (unsigned seed = 0; seed < 12 && !HasFailure(); ++seed)
        Run([&] {
            SCOPED_TRACE(seed);
            // The numbers of mt19937 are the same on every platform, and a plain remainder is
            // taken instead of a library distribution, whose results may differ. So a seed that
            // fails can be run again.
            std::mt19937 random(seed);
            Pairs(2, 4);
            for (int edit = 0; edit < 25; ++edit) {
                const std::vector<ITrackItemRef> all = stage.Capture().items;
                // Removals thin out the clips. The loop below needs two distinct ones to pick
                // from, or it would never end.
                if (all.size() < 3) break;
                const auto some = ORX::NewInstance<TrackItemGroup>();
                while (GetDistinctItems(some->GetTrackItems()).size() < 2) some->AddItem(all[random() % all.size()]);
                const ITrackItemRef one = some->GetFirstTrackItem();
                const IClipTrackRef track =
                    SequenceTestUtils::CreateClipTrack(kMediaType_Video, sequence->GetVideoFrameRate());
                // Each round builds all six actions and does one, so making an action must not
                // change anything. Unlinking is offered where the first item has a link; otherwise
                // an empty action takes its place, because the edit has to succeed.
                const IActionRef actions[] = {
                    sequence->CreateLinkItemsAction(some),
                    sequence->CreateGroupItemsAction(some),
                    CreateAction(SequenceUngroupItemsAction{sequence, some}),
                    sequence->FindLink(one) ? CreateAction(SequenceUnlinkItemsAction{sequence, some})
                                            : ComposeActions({}),
                    ComposeActions({ClipTrack::CreateRemoveItemAction(sequence->GetTrackOf(TrackItemInfo(one)), one),
                                    sequence->CreateRemoveUnattachedAction()}),
                    CreateAction(SequenceInsertClipTrackAction(sequence, track, 0))};
                Do(actions[random() % std::size(actions)]).Succeeds();
                // About one edit in four is undone at once, so that the check and the next edits
                // also start from states that undo restored.
                if (random() % 4 == 0) s.Undo();
                // A fatal assertion in the lambda ends just the lambda. This carries the failure
                // out to the loop, which then stops.
                ASSERT_NO_FATAL_FAILURE(checkWhole());
            }
        });
}

} // namespace
} // namespace BE::Test
