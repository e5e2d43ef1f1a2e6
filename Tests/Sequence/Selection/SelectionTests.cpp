/*
 * Exercises the selection of a sequence and the factory that builds new selections. The tests of
 * the first part lay out linked clips, change the sequence's own selection and compare its printed
 * form; those of the second build selections from child clips, master clips or existing items.
 * Whole prints the items, the links and the groups in one string, so an expected text also shows
 * whether the three agree. In these texts plain numbers are seconds, "f" marks frames, and "va0"
 * stands for the same span on v0 and a0.
 */
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Sequence/SequenceTrimType.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Clip/Clip.h"
#include "Clip/MasterClip.h"
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

using namespace SequenceTestUtils;
using kelcore::config::Error;
using kelmediatypes::kFrameRate_Video30;
namespace Factory = TrackItemSelectionFactory;

struct Selections : SceneTest {
    TrackItemSelectionRef Own() const { return TrackItemSelectionRef(stage.GetSelection()); }

    // The items, then each link in (), then each group in [] with its links.
    std::string Whole(const ITrackItemSelectionRef& inSelection)
    {
        const TrackItemSelectionRef selection(inSelection);
        // Gives letters to items the painter has not met yet; without this, items from the factory
        // would print as "?".
        stage.GetPainter().NameNew(selection);
        const auto links = [&](const LinkContainer& inContainer) {
            std::string text;
            for (const LinkRef& link : inContainer.GetLinks()) text += " (" + Text(link) + ')';
            return text;
        };
        std::string text = Text(selection) + links(*selection);
        for (const PersistentGroupRef& group : selection->GetGroups()) text += " [" + Text(group) + links(*group) + ']';
        return text;
    }
};

TEST_F(Selections, AnItemLeavesItsLinksAndGroups)
{
    Pairs(1, 5);
    // Leaves B and E as the only linked pairs, so the first group below has no links and the
    // second has two.
    for (const char* name : {"v: A", "v: C", "v: D"}) Unlink(name);
    GroupItems("v: A C D");
    GroupItems("B E");
    for (const char* name : {"v: A", "v: B"}) Own()->AddGroup(sequence->GetGroup(Item(name)));

    // The first group now comes after the second.
    s.Deselect("v: A; a: B");
    // Without a: B the pair of B is broken, so the group keeps v: B but lists only the link of E.
    // The other group lost A and now starts at 2, behind the one that starts at 1.
    EXPECT_EQ(Whole(Own()),
              "v0: 1 B 2 C 3 D 4 E 5; a0: 4 E 5 [v0: 1 B 2 - 4 E 5; a0: 4 E 5 (va0: 4 E 5)] [v0: 2 C 3 D 4]");
    // Removing a group also takes its items out of the selection, here v: C and v: D.
    Own()->RemoveGroup(Own()->FindGroup(Item("v: D")));
    // A clone is enough to name the item to remove. Once v: E is gone, the link it shared with a:
    // E goes too, and a second removal throws.
    Own()->RemoveItem(Item("v: E")->Clone());
    EXPECT_EQ(Whole(Own()), "v0: 1 B 2; a0: 4 E 5 [v0: 1 B 2; a0: 4 E 5]");
    EXPECT_THROW(Own()->RemoveItem(Item("v: E")), Error);
    // The groups of a selection are separate from those of the sequence: B and E still have their
    // four items there.
    EXPECT_EQ(sequence->GetGroup(Item("v: B"))->GetItemCount(), 4u);
}

TEST_F(Selections, AGroupThatOvertakesAnotherHidesNone)
{
    Pairs(1, 7);
    for (const char* names : {"A B", "C F G", "D E"}) GroupItems(names);
    for (const char* name : {"v: A", "v: C", "v: D"}) Own()->AddGroup(sequence->GetGroup(Item(name)));
    // Without C the group of F and G starts at 5 and falls behind the one of D and E, which starts
    // at 3. Looking up D must still find its group after the two have changed places.
    s.Deselect("C");
    EXPECT_EQ(Text(Own()->FindGroup(Item("v: D"))), "va0: 3 D 4 E 5");
    // Groups that run empty are dropped along with their items.
    s.Deselect("A B D E F G");
    EXPECT_EQ(Whole(Own()), "-");
}

TEST_F(Selections, LinksAreMergedAndNeverKept)
{
    Pairs(1, 2);
    // Adding the same link twice leaves one.
    s.Select("v: A").SelectLinks("A A");
    EXPECT_EQ(Whole(Own()), "va0: 0 A 1 (va0: 0 A 1)");
    // The new link shares a: A with the existing one, so the two are merged into a single link of
    // three items.
    Own()->AddLink(Link::Create(stage.FindItems("a: A B")));
    EXPECT_EQ(Whole(Own()), "v0: 0 A 1; a0: 0 A 1 B 2 (v0: 0 A 1; a0: 0 A 1 B 2)");
    // Takes v: A and a: A out of the selection. Of the merged link a: B alone is left, and one
    // item is no link, so it stays as a plain item.
    Own()->RemoveLink(sequence->GetLink(Item("A"), false));
    EXPECT_EQ(Whole(Own()), "a0: 1 B 2");
    // The links of the sequence are unaffected by what was done to those of the selection.
    s.Links({"0 A 1", "1 B 2"});
    // A plain set of items is not taken as a link, nor is a link taken as a group.
    EXPECT_THROW(Own()->AddLink(Items("A")), Error);
    EXPECT_THROW(Own()->AddGroup(sequence->GetLink(Item("A"), false)), Error);
    // Both clips end by 2, so no clip lies at 9 seconds and what the track returns there cannot be
    // added.
    EXPECT_THROW(
        Own()->AddItem(sequence->GetTrackOf(TrackItemInfo(Item("A")))->GetItemAt(kTrackItemType_Clip, TickTime(9.0))),
        Error);
}

TEST_F(Selections, ADeepCloneRefersToNewItemsOnly)
{
    Pairs(1, 3);
    GroupItems("B C");
    s.SelectLinks("A");
    Own()->AddGroup(sequence->GetGroup(Item("B")));
    // The shallow clone holds the very same item objects, while the deep one has copies that print
    // alike.
    const TrackItemSelectionRef shallow(Own()->Clone()), deep(Own()->DeepClone());
    EXPECT_EQ(shallow->GetTrackItems(), Own()->GetTrackItems());
    EXPECT_EQ(Whole(shallow), Whole(Own()));
    EXPECT_EQ(Whole(deep), Whole(Own()));
    const PersistentGroupRef group = deep->GetGroups().front();
    // The links and groups of the deep clone are checked as well as the clone itself: a single
    // attached item would mean that one of them still refers to a clip on a track.
    for (const TrackItemGroupRef& each :
         std::vector<TrackItemGroupRef>{deep, deep->GetLinks().front(), group, group->GetLinks().back()})
        EXPECT_EQ(each->GetAttachedItemCount(), 0u);
}

TEST_F(Selections, WhatLeavesTheTracksIsDroppedForGood)
{
    Run([&] {
        Pairs(1, 3);
        GroupItems("B C");
        s.SelectLinks("A");
        Own()->AddGroup(sequence->GetGroup(Item("B")));
        // The undo puts the clips back on the tracks but not into the selection. With v: A and v:
        // B missing, the links of A and B are gone, while the group keeps a: B and both items of
        // C.
        TakeOff("v: A B").Gives("v0: 2 C 3").Undo();
        EXPECT_EQ(Whole(Own()), "v0: 2 C 3; a0: 0 A 1 B 2 C 3 [v0: 2 C 3; a0: 1 B 2 C 3 (va0: 2 C 3)]");
        // A selection refuses to make an undoable action of this removal.
        EXPECT_THROW(Own()->CreateRemoveUnattachedItemsAction(false, false), Error);
    });
}

TEST_F(Selections, LockedItemsAreDroppedFromACopy)
{
    Pairs(2, 2);
    GroupItems("B D");
    s.SelectLinks("A C").Lock("v0");
    Own()->AddGroup(sequence->GetGroup(Item("B")));
    // Prints on v0, which is locked, but lies on no track there. It therefore survives the copy
    // that leaves out locked items.
    Own()->AddItem(
        TrackItemGroupRef(stage.Make({.duration = 5, .hasAudio = false}))->GetFirstTrackItem()); // on no track
    const std::string before = Whole(Own());
    EXPECT_EQ(Whole(sequence->CopySelection(Own(), true)), before);
    // The lock costs v: A and v: B. The link of A goes with them, and the group is left with a: B
    // and the pair of D.
    EXPECT_EQ(Whole(sequence->CopySelection(Own(), false)),
              "v0: 0 X 5; a0: 0 A 1 B 2; va1: 0 C 1 D 2 (va1: 0 C 1) [a0: 1 B 2; va1: 1 D 2 (va1: 1 D 2)]");
    EXPECT_EQ(Whole(Own()), before);
}

TEST_F(Selections, TracksThatAreSelectedInTurnInterleave)
{
    Pairs(3, 2);
    s.SelectLinks("D C F B E A");
    TrackItemGroup::Items expected = stage.Capture().items;
    // The order of the selection is that of TrackItemCompare, whatever the order in which the
    // links were selected.
    std::ranges::sort(expected, TrackItemCompare());
    EXPECT_EQ(Own()->GetTrackItems(), expected);

    // A sequence that lacks the last tracks gives up halfway, and leaves no hole.
    const SequenceRef other = MakeEmptyTimeline(2);
    other->GetTrackOf(TrackItemInfo(Item("v: A")))->SetLocked(true);
    EXPECT_ANY_THROW(other->RemoveLockedItems(Own()));
    // v: B lies on the locked track too, but it is still selected: the walk comes to a clip of the
    // third track first, and looking up that track throws.
    std::erase(expected, Item("v: A"));
    EXPECT_EQ(Own()->GetTrackItems(), expected);
}

TEST_F(Selections, TransitionsTravelWithAllTheirClips)
{
    Pairs(1, 3, 2);
    LayTransition(sequence, nullptr, Item("v: A"));
    LayTransition(sequence, Item("v: A"), Item("v: B"));
    LayTransition(sequence, Item("v: B"), Item("v: C"));
    LayTransition(sequence, Item("v: C"), nullptr);
    // A transition joins the selection when the clips it touches are selected. A alone brings its
    // opening transition but not the one at 2, which also needs B; B alone brings none, since both
    // of its transitions have a second clip. B picked twice is printed twice, yet the transition
    // at 4 comes in once, and one that is already selected is not added again.
    for (const auto& [names, expected] : {std::pair{"v: A", "v0: 0>0.5 A 2"},
                                          {"v: B", "v0: 2 B 4"},
                                          {"v: B B C", "v0: 2 B 3.5<4>4.5 - 2 B 4 C 5.5<6"},
                                          {"v: A A.tail B", "v0: 0>0.5 A 1.5<2>2.5 B 4"}}) {
        s.Deselect().Select(names);
        sequence->AddTransitionsToSelection(Own());
        EXPECT_EQ(Text(Own()), expected);
    }
}

TEST_F(Selections, LinksAndGroupsFollowThoseOfTheSequence)
{
    Pairs(1, 4);
    GroupItems("B C D");
    // A link returns when both its items are selected. A group returns when the selection holds at
    // least two of its items that are not just one linked pair: v: B and v: C are enough in the
    // second case, while the pair of B alone in the last case is a link and no group.
    const std::pair<const char*, const char*> kCases[] = {
        {"A; v: B", "v0: 0 A 1 B 2; a0: 0 A 1 (va0: 0 A 1)"},
        {"v: A B C", "v0: 0 A 1 B 2 C 3 [v0: 1 B 2 C 3]"},
        {"B; a: C", "v0: 1 B 2; a0: 1 B 2 C 3 [v0: 1 B 2; a0: 1 B 2 C 3 (va0: 1 B 2)]"},
        {"v: A; B", "v0: 0 A 1 B 2; a0: 1 B 2 (va0: 1 B 2)"},
    };
    for (const auto& [names, expected] : kCases) {
        s.Deselect().Select(names);
        Own()->AddLink(Link::Create(Own()->GetTrackItems())); // which the sequence does not have
        sequence->SyncSelectionLinksAndGroups(Own());
        EXPECT_EQ(Whole(Own()), expected);
    }
}

struct NewSelections : Selections {
    static IChildClipRef Child(const IMasterClipRef& inMasterClip, const Guid& inMediaType, TickTime inIn,
                               TickTime inOut)
    {
        const IChildClipRef child = CreateTestChildClip(inMasterClip, inMediaType);
        // The points belong to the child, so several children of one master clip can cover
        // different ranges.
        ClipRef(child->GetClip())->SetInPoint(inIn);
        ClipRef(child->GetClip())->SetOutPoint(inOut);
        return child;
    }
    IChildClipRef Video(double inIn, double inOut) const
    {
        return Child(master, kMediaType_Video, TickTime(inIn), TickTime(inOut));
    }
    IChildClipRef Audio(double inIn, double inOut) const
    {
        return Child(master, kMediaType_Audio, TickTime(inIn), TickTime(inOut));
    }
    static IClipRef ClipOf(const ITrackItemRef& inItem) { return ClipTrackItemRef(inItem)->GetClip(); }
    static const TrackItemGroup::Items& ItemsOf(const ITrackItemSelectionRef& inSelection)
    {
        return TrackItemGroupRef(inSelection)->GetTrackItems();
    }

    // Its two channels are a group each, behind one that has no source.
    void SplitChannels() const
    {
        // Because the first group has no source, channels 0 and 1 sit at positions 1 and 2, and a
        // position cannot be mistaken for a channel number.
        MasterClipRef(master)->SetAudioClipChannelGroups({{{{}}, MF::kAudioChannelType_Mono},
                                                          {{{0, 0}}, MF::kAudioChannelType_Mono},
                                                          {{{0, 1}}, MF::kAudioChannelType_Mono}});
    }
    const IMasterClipRef master = CreateTestAVMasterClip(TickTime(10.0));
};

TEST_F(NewSelections, OfChildClips)
{
    const TickTime five(5, kFrameRate_Video30), none;
    // A positive offset delays the sound and a negative one the picture, so nothing moves to
    // before its in-point. With only one of the two present the offset has no effect. Points are
    // brought down to a frame: 1.01 is 30.3 frames and becomes 1. A range shorter than a frame,
    // such as 1 to 1.01, is left out.
    const struct {
        IChildClipRef video;
        std::vector<IChildClipRef> audio;
        TickTime offset;
        const char* expected;
    } kCases[] = {
        {Video(1, 2), {Audio(1, 2)}, five, "v0: 1 X 2; a0: 1+5f X 2+5f (v0: 1 X 2; a0: 1+5f X 2+5f)"},
        {Video(1, 2), {Audio(1, 2)}, -five, "v0: 1+5f X 2+5f; a0: 1 X 2 (v0: 1+5f X 2+5f; a0: 1 X 2)"},
        {Video(1.01, 2.02), {}, -five, "v0: 1 X 2"},
        {nullptr, {Audio(1, 2), Audio(1, 3)}, five, "a0: 1 X 2; a1: 1 X 3"},
        {Video(1, 1.01), {Audio(1, 2), Audio(1, 3)}, none, "a0: 1 X 2; a1: 1 X 3"},
        {Video(1, 2), {Audio(1, 2), Audio(1, 1.01)}, none, "va0: 1 X 2 (va0: 1 X 2)"},
    };
    for (const auto& each : kCases)
        EXPECT_EQ(Whole(Factory::CreateSelection(each.video, each.audio, nullptr, each.offset, kFrameRate_Video30)),
                  each.expected);
    EXPECT_EQ(Whole(Factory::CreateSelection(CreateTestChildClip(master, kMediaType_Video), nullptr)), "v0: 0 X@0 10");
    // Sound in the place of the picture, and the reverse, is refused.
    EXPECT_THROW(Factory::CreateSelection(Audio(1, 2), Video(1, 2), nullptr, none, kFrameRate_Video30), Error);
}

TEST_F(NewSelections, OfAMasterClipStartAtItsEarliestInPoint)
{
    SetPoints(master, kMediaType_Video, TickTime(2.0), TickTime(5.0));
    SetPoints(master, kMediaType_Audio, TickTime(3.0), TickTime(5.0));
    const IMarkersRef markers = IMarkerOwnerRef(master->GetClip(kMediaType_Audio, 0))->GetMarkers();
    Execute(markers->CreateAddMarkerAction(MarkerFactory::CreateMarker(u"Clap", TickTime(4.0), {}, 1.0, {}, {})));
    const ITrackItemSelectionRef both = Factory::CreateSelection(master, kFrameRate_Video30, nullptr, false);
    // Time 0 is the earlier in-point, that of the picture at 2, so the sound with its in-point at
    // 3 starts at 1.
    EXPECT_EQ(Whole(both), "v0: 0 X 3; a0: 1 X 3 (v0: 0 X 3; a0: 1 X 3)");
    const IMarkersRef copied = IMarkerOwnerRef(ClipOf(ItemsOf(both).back()))->GetMarkers();
    // The markers are copied with the clip and keep their time in the clip, 4, not the time on the
    // track.
    EXPECT_TRUE(copied != markers && copied->GetMarkerAtTime(TickTime(4.0)));
    // Sound alone still keeps its distance from the picture's in-point: 7 plus the one second
    // between 2 and 3 gives 8.
    EXPECT_EQ(Whole(Factory::CreateSelection(master, kFrameRate_Video30, nullptr, TickTime(7.0), false, true, false)),
              "a0: 8 X 10");
}

TEST_F(NewSelections, EachGroupOfChannelsHasItsTrackAndKnowsItsPosition)
{
    SplitChannels();
    const ISequenceRef target = CreateSequence(kFrameRate_Video30, kelmediatypes::kFrameRate_Audio96000);
    // Each list gives the track for the picture or channel group at the same place, and kNoTrack
    // leaves that one out. So {2} and {kNoTrack, 0} put the picture on v2 and the second channel
    // on a0.
    const auto create = [&](const std::vector<int>& inVideo, const std::vector<int>& inAudio,
                            bool inUseNativeRate = false) {
        return Factory::CreateSelection(master, kFrameRate_Video30, nullptr, inVideo, inAudio, target, inUseNativeRate);
    };
    const ITrackItemSelectionRef sound = create({Factory::kNoTrack}, {0, 1});
    EXPECT_EQ(Whole(sound), "a0: 0 X 10; a1: 0 X 10 (a0: 0 X 10; a1: 0 X 10)");
    for (const ORX::UInt64 i : {0, 1}) {
        const IAudioClipRef clip(ClipOf(ItemsOf(sound)[i]));
        IContentRef content;
        // A start value that is neither of the expected channels, so a call that sets nothing
        // would be noticed.
        ORX::UInt64 channel = 9;
        clip->GetSecondaryContent(content, 0, channel);
        EXPECT_EQ(channel, i);
        EXPECT_EQ(clip->GetSecondaryIndex(), i + 1);
        EXPECT_EQ(clip->GetChannelType(), MF::kAudioChannelType_Mono);
        EXPECT_EQ(clip->GetFrameRate(), kelmediatypes::kFrameRate_Audio96000);
    }
    EXPECT_EQ(Whole(create({2}, {Factory::kNoTrack, 0})), "a0: 0 X 10; v2: 0 X 10 (a0: 0 X 10; v2: 0 X 10)");
    // With the native rate the sound keeps its own 48000 samples per second instead of taking the
    // 96000 of the target.
    EXPECT_EQ(ClipOf(ItemsOf(create({}, {}, true)).back())->GetFrameRate(), kelmediatypes::kFrameRate_Audio48000);
}

TEST_F(NewSelections, MasterClipsFollowEachOtherAndNoSequenceEntersItself)
{
    Pairs(1, 1, 2);
    const IMasterClipRef nested = MasterClipFactory::CreateMasterClip(ISequenceRef(sequence), nullptr);
    const auto row = [&](const std::vector<IMasterClipRef>& inClips, const ISequenceRef& inTarget) {
        return Text(Factory::CreateSelection(inClips, kFrameRate_Video30, nullptr, true, false, inTarget, false));
    };
    // The clips last 10, 2 and 10 seconds and are laid end to end. With the nested sequence as the
    // target, its own clip is left out and the next one closes up, so the row ends at 20. Given
    // alone, that clip is kept.
    EXPECT_EQ(row({master, nested, master}, nullptr), "v0: 0 ? 10 ? 12 ? 22");
    EXPECT_EQ(row({master, nested, master}, sequence), "v0: 0 ? 10 ? 20");
    EXPECT_EQ(row({nested}, sequence), "v0: 0 ? 2");

    // A faster clip ends between two frames.
    ClipRef(master->GetClip(kMediaType_Video, 0))->SetPlaybackSpeed(7.0);
    const ITrackItemSelectionRef fast =
        Factory::CreateSelection({master, master, master}, kFrameRate_Video30, nullptr, true, false, nullptr, false);
    // Ten seconds at speed 7 last about 42.86 frames, so starting the next clip exactly where the
    // last one ends would put it between two frames.
    for (const ITrackItemRef& item : ItemsOf(fast))
        EXPECT_EQ(TickTime(item->GetStart()).AlignToFrame(kFrameRate_Video30), item->GetStart());
}

TEST_F(NewSelections, OfItemsThatExist)
{
    const ITrackItemSelectionRef pair = stage.Make(NewClips(1, 4));
    const ITrackItemRef video = ItemsOf(pair)[0], audio = ItemsOf(pair)[1];
    // The first point, 1.01, comes down to the frame at 1. The new items start at 0 with the
    // in-point 1 and last the two seconds up to 3.
    EXPECT_EQ(Whole(Factory::CreateSelectionFromSrcInAndOutPoint(video, audio, kFrameRate_Video30, nullptr,
                                                                 TickTime(1.01), TickTime(3.0))),
              "va0: 0 X@1 2 (va0: 0 X@1 2)");
    // The list of tracks moves the picture to v3; the empty list leaves the sound on a0. Made
    // again without lists, the selection returns to the first tracks.
    const ITrackItemSelectionRef moved = Factory::CreateLinkedSelection({video}, {audio}, {3}, {});
    EXPECT_EQ(Whole(moved), "a0: 0 X 4; v3: 0 X 4 (a0: 0 X 4; v3: 0 X 4)");
    EXPECT_EQ(Whole(Factory::CreateLinkedSelection(moved)), "va0: 0 X 4 (va0: 0 X 4)");
    EXPECT_EQ(Whole(Factory::CreateLinkedSelection({video}, {}, {}, {})), "v0: 0 X 4");
}

TEST_F(NewSelections, FourPointsTrimOrChangeTheSpeed)
{
    // Ten seconds of picture, and sound on two tracks that begins at a time of its own.
    const struct {
        double soundStart, target;
        bool fitToFill;
        SequenceTrimType side;
        const char* expected;
        double speed = 1;
    } kCases[] = {
        {0, 8, false, kSequenceTrimType_Head, "va0: 2 X@2 10; a1: 2 X@2 10"},
        {3, 8, false, kSequenceTrimType_Head, "v0: 2 X@2 10; a0: 3 X@3 10; a1: 3 X@3 10"},
        {0, 8.01, false, kSequenceTrimType_Tail, "va0: 0 X 8; a1: 0 X 8"},
        {9, 8, false, kSequenceTrimType_Tail, "v0: 0 X 8"},
        {0, 12, false, kSequenceTrimType_Tail, "va0: 0 X 10; a1: 0 X 10"},
        {2, 5, true, kSequenceTrimType_Head, "v0: 0 X 5; a0: 1 X@1 5; a1: 1 X@1 5", 2},
    };
    for (const auto& each : kCases) {
        const ITrackItemSelectionRef source = Factory::CreateSelection(
            Video(0, 10), {Audio(each.soundStart, 10), Audio(each.soundStart, 10)}, nullptr, {}, kFrameRate_Video30);
        // Names the source items beforehand, so the fitted ones print as X.
        stage.GetPainter().NameNew(ITrackItemGroupRef(source));
        const ITrackItemSelectionRef further = Factory::CreateSelection();
        further->AddItem(ItemsOf(source)[2]);
        const TrackItemSelectionRef fitted(
            Factory::Create4PointSelection(ItemsOf(source)[0], ItemsOf(source)[1], further, TickTime(10.0),
                                           TickTime(each.target), each.fitToFill, each.side, kFrameRate_Video30));
        EXPECT_EQ(Text(fitted), each.expected);
        // A single item that is left over gets no link.
        EXPECT_EQ(fitted->GetLinkCount(), fitted->GetItemCount() > 1 ? 1u : 0u);
        for (const ITrackItemRef& item : fitted->GetTrackItems())
            EXPECT_EQ(ClipOf(item)->GetPlaybackSpeed(), each.speed);
    }
}

} // namespace
} // namespace BE::Test
