/*
 * Builds sequences for tests without an editor in between. MakeEmptyTimeline gives the tracks,
 * LayClips puts linked clips on them, and LayTransition ties a transition to clips that lie there
 * already. LayPairs joins the first two and begins the scene's stage only when the last clip is
 * down. Tracks must exist before clips are laid, since no helper here but MakeEmptyTimeline adds
 * any.
 */
#pragma once
#include "BE/Core/ICompoundAction.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Sequence/Action/SequenceTrackActions.h"
#include "Sequence/ClipTrack.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/Stage.h"

// Time lines that are laid by hand, for the tests of what the editor stands on.
namespace BE::Test {

// The count is for each track group, so 2 gives two video and two audio tracks, each at the frame
// rate of its group.
inline SequenceRef MakeEmptyTimeline(int inTrackCount)
{
    using namespace SequenceTestUtils;
    const SequenceRef sequence(CreateSequence(kelmediatypes::kFrameRate_Video30));
    for (const auto& [mediaType, group] : sequence->GetTrackGroups())
        for (int i = 0; i < inTrackCount; ++i)
            Execute(CreateAction(
                SequenceAppendClipTrackAction(sequence, CreateClipTrack(mediaType, group->GetFrameRate()))));
    return sequence;
}

// Into free room of a video and an audio track, with their links.
inline void LayClips(const SequenceRef& inSequence, const ITrackItemSelectionRef& inClips, double inStart,
                     ORX::UInt64 inTrack)
{
    const TrackItemSelectionRef clips(inClips);
    const ICompoundActionRef action = CreateCompoundAction();
    for (const ITrackItemRef& item : clips->GetTrackItems()) {
        // The items themselves are moved, not copies. All go by the same amount, so they keep
        // their distances.
        TrackItemRef(item)->Shift(kelmediatypes::TickTime(inStart));
        TrackItemRef(item)->SetTrackIndex(inTrack);
        action->AddAction(ClipTrack::CreateAddItemAction(inSequence->GetTrackOf(TrackItemInfo(item)), item));
    }
    // Links come after the items in the compound action, so both ends are on their tracks when
    // they are linked.
    for (const LinkRef& link : clips->GetLinks()) action->AddAction(inSequence->CreateLinkItemsAction(link));
    SequenceTestUtils::Execute(IActionRef(action));
}

// Of half a second on either side that has a clip.
inline void LayTransition(const SequenceRef& inSequence, const ITrackItemRef& inOutgoing,
                          const ITrackItemRef& inIncoming)
{
    using kelmediatypes::TickTime;
    // One of the two clips may be null, but not both, since the cut is read from the one that is
    // there.
    const ITrackItemRef clip = inOutgoing ? inOutgoing : inIncoming;
    const TickTime cut = inOutgoing ? inOutgoing->GetEnd() : inIncoming->GetStart();
    const TickTime before(inOutgoing ? 0.5 : 0.0), after(inIncoming ? 0.5 : 0.0);
    // With both clips and a cut at 3, it runs from 2.5 to 3.5 and its last argument is 0.5. With
    // only an incoming clip it starts at the cut with 0, with only an outgoing one it ends there
    // with 1.
    const TransitionTrackItemRef transition(TrackItemFactory::CreateTransitionTrackItem(
        SequenceTestUtils::CreateTestTransition(clip->GetMediaType(), u"Dissolve"), before + after,
        float(before / (before + after))));
    transition->Shift(cut - before);
    transition->SetTrackIndex(clip->GetTrackIndex());
    transition->SetHasOutgoingClip(bool(inOutgoing));
    transition->SetHasIncomingClip(bool(inIncoming));
    inSequence->GetTrackOf(TrackItemInfo(clip))->AddItem(transition);
    if (inOutgoing) ClipTrackItemRef(inOutgoing)->SetTailTransition(transition);
    if (inIncoming) ClipTrackItemRef(inIncoming)->SetHeadTransition(transition);
}

// Linked pairs from zero on, track after track.
inline SequenceRef LayPairs(Scene& inScene, int inTrackCount, int inClipCount, double inDuration = 1)
{
    const SequenceRef sequence = MakeEmptyTimeline(inTrackCount);
    for (int i = 0; i < inTrackCount; ++i)
        LayClips(sequence, inScene.GetStage().MakeFixture(NewClips(inClipCount, inDuration)), 0, i);
    inScene.GetStage().Begin(sequence);
    return sequence;
}

} // namespace BE::Test
