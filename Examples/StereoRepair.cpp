#include "StereoRepair.h"

#include <algorithm>

#include "Sound.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

ClipChannelGroups MakeGroups(ORX::UInt64 inChannelCount, MF::AudioChannelType inLayout)
{
    const ORX::UInt64 width = inLayout == MF::kAudioChannelType_Mono ? 1 : 2;
    ClipChannelGroups groups;
    for (ORX::UInt64 channel = 0; channel < inChannelCount; ++channel) {
        if (channel % width == 0) groups.push_back({{}, inLayout});
        groups.back().mChannels.push_back({/*the first sound of the master clip*/ 0, channel});
    }
    return groups;
}

StereoRepair::StereoRepair(Document& ioDocument, const ISequenceRef& inSequence, const IMasterClipRef& inFootage,
                           const Document::SourceFactory& inPreviews)
    : mDocument(ioDocument), mSequence(inSequence), mStereo(inFootage->Clone()), mPreviews(inPreviews)
{
    // The clone is in no project yet, so this needs no undo.
    ExecuteActionWithoutUndoOrNotification(
        mStereo->CreateSetAudioClipChannelGroupsAction(MakeGroups(2, MF::kAudioChannelType_Stereo)));
}

void StereoRepair::Add(const ITrackItemRef& inPicture)
{
    ITrackItemGroup::Items oldSound;
    ITrackItemGroupRef(SelectShot(mSequence, inPicture))->GetItemsOfMediaType(kMediaType_Audio, oldSound);
    if (oldSound.empty()) return;
    const ITrackItemSelectionRef gone = TrackItemSelectionFactory::CreateSelection();
    gone->AddItems(oldSound);
    const ITrackItemSelectionRef newSound = TakeSoundOf(oldSound.front());
    const ITrackItemSelectionRef partners = newSound->Clone();
    partners->AddItem(inPicture);

    const ISequenceEditorRef editor(mSequence);
    mEdits->AddAction(editor->CreateRemoveItemsAction(gone, /*ripple*/ false));
    const ORX::SInt64 track = FindNewTrack(oldSound.front()->GetTrackIndex());
    mEdits->AddAction(editor->CreateAddItemsActionWithoutTargets(newSound, oldSound.front()->GetStart(), 0, track,
                                                                 /*insert*/ false, false, false, kMediaType_Audio));
    const IClipRef old = ClipOf(oldSound.front());
    for (const ITrackItemRef& item : ItemsOf(newSound)) {
        mEdits->AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(old->GetPlaybackSpeed()));
        mEdits->AddAction(ClipOf(item)->CreateSetPlayBackwardsAction(old->GetPlayBackwards()));
    }
    mEdits->AddAction(editor->CreateLinkAction(partners));
}

void StereoRepair::Do()
{
    mEdits->AddAction(mDocument.CreateAddItemAction(ProjectItemFactory::CreateClipProjectItem(mStereo),
                                                    mDocument.GetProject()->GetRootItem()));
    mDocument.Do(IActionRef(mEdits));
}

ORX::SInt64 StereoRepair::FindNewTrack(ORX::UInt64 inOldTrack)
{
    const ORX::UInt64 next = mSequence->GetTrackGroup(kMediaType_Audio)->GetClipTrackCount() + mNewTracks.size();
    const auto [track, isNew] = mNewTracks.emplace(inOldTrack, next);
    if (isNew)
        mEdits->AddAction(ISequenceEditorRef(mSequence)->CreateAppendClipTrackAction(
            TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, mPreviews)));
    return ORX::SInt64(track->second);
}

// As long as the old one, and from the same time of the source on. A clip that runs backwards ends there.
ITrackItemSelectionRef StereoRepair::TakeSoundOf(const ITrackItemRef& inOld)
{
    const MF::ITimeTransformRef toSource = ClipOf(inOld)->GetTimeTransform();
    const TickTime start = std::min(toSource->MapTime(0_s, false), toSource->MapTime(inOld->GetDuration(), false));
    return mDocument.TakeSound(mStereo, start, start + inOld->GetDuration());
}
