/*
 * Turns descriptions of sound mixes into real sequences and plays them. Build makes the sequence
 * and its tracks, SetUp fills a track or submix with clips, transitions, routing and levels, and a
 * nested plan leads back to Build for a sequence of its own. Hear then renders pending previews
 * and returns samples. Edits go through the document as checked actions, with a few values set
 * directly on new objects. Positions are frames at the studio's rate throughout.
 */
#include "Support/Studio.h"

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Video/IVideoPreviewCompileSettings.h"
#include "Sequence/AudioTrackGroup.h"
#include "Support/AudioEffects.h"

namespace BE::Test {

// The body runs before the members are destroyed, so the document, the cache and the media host
// are still there for both steps.
Studio::~Studio()
{
    // The cache comes from PreviewCache::Get and was not made for this studio alone, so files left
    // in it could turn up in the next one.
    previews->DeleteAllPreviewFiles();
    document->ClearUndoStack();
}

// Runs an action on the document and checks its result, so a failed edit stops at its cause.
void Studio::Do(const IActionRef& inAction) const
{
    KEL_ENSURE(ORX::ResultSucceeded(document->ExecuteAction(inAction)));
}

// Makes the submixes before the tracks, because outputs and sends name submixes by index. Of the
// master plan only the layout and the volume are used.
ISequenceRef Studio::Build(const MixPlan& inPlan)
{
    const ISequenceRef sequence = SequenceFactory::CreateSequence(
        u"Mix", kelmediatypes::kFrameRate_VideoNTSC, {0, 0, 720, 480}, kelmediatypes::kPixelAspectRatio_Square, {},
        kStudioRate, inPlan.master.layout, sourceFactory, nullptr, false);
    document->Add(INodePrivateRef(sequence));
    const IAudioTrackGroupRef group = MixOf(sequence);

    for (const TrackPlan& submix : inPlan.submixes)
        Do(group->CreateAppendSubMixTrackAction(
            TrackFactory::CreateAudioMixTrack(submix.layout, kStudioRate, sourceFactory)));
    // A second pass, since a submix may send to one that comes after it: submix 0 can name submix
    // 1 only once both have been appended.
    for (std::size_t index = 0; index < inPlan.submixes.size(); ++index)
        SetUp(group, group->GetSubMixTrack(index), inPlan.submixes[index]);
    for (const TrackPlan& plan : inPlan.tracks) {
        const IClipTrackRef track = TrackFactory::CreateAudioClipTrack(plan.layout, kStudioRate, sourceFactory);
        Do(ITrackGroupRef(group)->CreateAppendClipTrackAction(track));
        SetUp(group, IAudioTrackRef(track), plan);
    }
    Set(group->GetMasterTrack()->GetFader()->GetParam(0), inPlan.master.volume);
    return sequence;
}

// Brings a new track or submix into the state its plan describes. The targets that the plan names
// have to be in the group already.
void Studio::SetUp(const IAudioTrackGroupRef& inGroup, const IAudioTrackRef& inTrack, const TrackPlan& inPlan)
{
    // kToMaster is -1 and is caught before the cast, which would make a huge index of it.
    const auto idOf = [&](int inTarget) {
        return (inTarget == kToMaster ? inGroup->GetMasterTrack() : inGroup->GetSubMixTrack(ORX::UInt64(inTarget)))
            ->GetID();
    };
    // A track without a panner is left alone. Controls beyond the given curves take the plain
    // values by index: with one curve and three controls, the second gets 0.5 and the third 0.25.
    // There are four plain values, so a panner with more controls needs curves for the rest.
    const auto setPan = [&](const ORX::ORXUnknownRef& inPanner, const std::vector<Curve>& inCurves) {
        const IComponentRef panner(inPanner);
        for (std::size_t index = 0; panner && index < panner->GetParamCount(); ++index)
            Set(panner->GetParam(index), index < inCurves.size() ? inCurves[index] : TrackPlan::kPlainPan[index]);
    };

    for (const ClipPlan& clip : inPlan.clips)
        AddClip(inTrack,
                clip.nested ? GetNested(*clip.nested)
                            : MakeFootage({.channelType = inPlan.layout, .sound = clip.sound}),
                clip);
    // Has to follow the clips, as a transition looks up its sides on the track.
    for (const TransitionPlan& transition : inPlan.transitions) AddTransition(inTrack, transition);

    Do(inGroup->CreateAssignAudioTrackAction(inTrack, idOf(inPlan.output)));
    Set(inTrack->GetFader()->GetParam(0), inPlan.volume);
    setPan(inTrack->GetPanner(), inPlan.pan);
    for (ORX::UInt32 index = 0; index < inPlan.sends.size(); ++index)
        Do(inGroup->CreateAssignSendAction(inTrack, index, idOf(inPlan.sends[index].target),
                                           inPlan.sends[index].isPreFader));
    // The plan is matched by the index that a send carries, not by its place in this list, so the
    // order of the list does not matter.
    for (const AudioSendRef& send : AudioTrackImplRef(inTrack)->GetSends()) {
        Set(send->GetParam(0), inPlan.sends[std::size_t(send->GetSendIndex())].volume);
        setPan(send->GetPanner(), {});
    }
    if (inPlan.isMuted) Do(ITrackRef(inTrack)->CreateSetMutedAction(true));
    if (inPlan.isSolo) inGroup->SetTrackSolo(inTrack, true);
}

// Makes footage with sound and no picture, 48000 frames or one second long.
IMasterClipRef Studio::MakeFootage(const AudioFormat& inFormat)
{
    const auto media = MakeMedia({.duration = AtFrame(kMediaFrames), .video = kNone, .audio = inFormat});
    return MasterClipFactory::CreateMasterClip(std::vector{media}, kelmediatypes::kTimeDisplay_Frames);
}

// Plans are told apart by address, not by content: the same plan nested twice gives one sequence,
// an equal copy gives another. A plan therefore has to stay where it is while the studio is in
// use.
IMasterClipRef Studio::GetNested(const MixPlan& inPlan)
{
    // Build may come back here for plans nested deeper and add to the map. The reference survives
    // that, since inserting into a std::map moves no elements.
    IMasterClipRef& footage = mNested[&inPlan];
    if (!footage) footage = MasterClipFactory::CreateMasterClip(Build(inPlan), sourceFactory);
    return footage;
}

// Cuts a piece from the footage, places it on the track and returns its item.
ITrackItemRef Studio::AddClip(const ORX::ORXUnknownRef& inTrack, const IMasterClipRef& inFootage,
                              const ClipPlan& inPlan)
{
    const IChildClipRef child = inFootage->CreateAudioChildClip(0, kStudioRate);
    const IClipRef clip = child->GetClip();
    if (inPlan.isBackwards) Do(clip->CreateSetPlayBackwardsAction(true));
    Do(clip->CreateSetInPointAction(AtFrame(inPlan.in)));
    // The length on the track sets the out point: from 100 to 400 with an in point of 50 gives
    // 350, which is 300 frames of media.
    Do(clip->CreateSetOutPointAction(AtFrame(inPlan.in + inPlan.end - inPlan.start)));
    Do(IAudioClipRef(clip)->CreateSetGainAction(inPlan.gain));

    const ClipTrackItemRef item(
        TrackItemFactory::CreateClipTrackItem(child, kStudioRate, sourceFactory, ITrackRef(inTrack)->GetIndex()));
    // The start is given as a shift, which counts on a new item beginning at zero.
    item->Shift(AtFrame(inPlan.start));
    item->SetMuted(inPlan.isMuted);
    Do(ClipTrack::CreateAddItemAction(IClipTrackRef(inTrack), item));
    if (inPlan.volume) Set(AddEffect(item, ORX::NewInstance<VolumeFilter>("Volume"))->GetParam(1), *inPlan.volume);
    return item;
}

// Lays a transition over a cut and ties it to the clips on both sides; a side without a clip is
// allowed.
void Studio::AddTransition(const ORX::ORXUnknownRef& inTrack, const TransitionPlan& inPlan)
{
    const ClipTrackRef track(inTrack);
    const ClipTrackItemRef outgoing = track->FindClipEndingAt(AtFrame(inPlan.cut));
    ClipTrackItemRef incoming = track->FindClipAt(AtFrame(inPlan.cut));
    // A clip that runs through the cut is no side of it: one from 0 to 1000 is found at 500, but
    // it starts at 0 and is dropped.
    if (incoming && incoming->GetStart() != AtFrame(inPlan.cut)) incoming = nullptr;

    const TransitionTrackItemRef transition(
        TrackItemFactory::CreateDummyTransitionTrackItem(MF::kMediaType_Audio, AtFrame(inPlan.end - inPlan.start), 0));
    transition->Shift(AtFrame(inPlan.start));
    transition->SetTrackIndex(track->GetIndex());
    // The alignment is the distance from the start to the cut: 400, 500 and 700 give a length of
    // 300 and an alignment of 100.
    transition->SetAlignment(AtFrame(inPlan.cut - inPlan.start));
    transition->SetHasOutgoingClip(bool(outgoing));
    transition->SetHasIncomingClip(bool(incoming));
    Do(ClipTrack::CreateAddItemAction(track, transition));
    if (outgoing) Do(ClipTrackItem::CreateSetTailTransitionAction(outgoing, transition));
    if (incoming) Do(ClipTrackItem::CreateSetHeadTransitionAction(incoming, transition));
}

// Works on clip items and on tracks alike. The filter takes its channels from the target, and
// place 0 puts it ahead of the effects already there.
IComponentRef Studio::AddEffect(const ORX::ORXUnknownRef& inItemOrTrack, const ORX::ORXUnknownRef& inFilter,
                                std::size_t inPlace)
{
    const IComponentRef effect = ComponentFactory::CreateAudioFilterComponent(
        AR::IAudioFilterRef(inFilter), IAudioRenderableRef(inItemOrTrack)->GetChannelType(), kStudioRate);
    Do(IComponentChainEditorRef(IComponentOwnerRef(inItemOrTrack)->GetComponentChain())
           ->CreateInsertAction(effect, inPlace));
    return effect;
}

// One point sets a constant and its frame is ignored; more points become keyframes. The curve
// needs at least one point, as the first is read unasked.
void Studio::Set(const IComponentParamRef& inParam, const Curve& inCurve)
{
    const IComponentParamEditorRef editor(inParam);
    MF::Keyframe<float> keyframe;
    keyframe.SetValue(inCurve.points.front().second);
    if (inCurve.points.size() == 1) return Do(editor->CreateSetValueAction(keyframe, false));

    Do(editor->CreateSetTimeVaryingAction(true));
    for (const auto& [frame, value] : inCurve.points) {
        keyframe.SetPosition(AtFrame(frame));
        keyframe.SetValue(value);
        Do(editor->CreateAddKeyframeAction(keyframe));
    }
}

// The end is not included, so 0 and 1 give a single frame. Nested sequences are gathered first
// because the preview rendering needs them.
Samples Studio::Hear(const ISequenceRef& inSequence, ORX::SInt64 inFirst, ORX::SInt64 inEnd, const Playback& inPlayback)
{
    const IAudioRenderableRef mix(MixOf(inSequence));
    NestedSequences nested;
    mix->GatherSequenceReferences(nested);
    mix->RenderPendingPreviews(kPreviewMode_WithinCostly, nested, nullptr);
    return Listen(mix, AtFrame(inFirst), ORX::UInt64(inEnd - inFirst), inPlayback);
}

} // namespace BE::Test
