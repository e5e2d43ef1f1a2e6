#include "StereoRepair.h"

#include <algorithm>
#include <set>

#include "BE/Core/ICompoundAction.h"
#include "Bins.h"
#include "Clips.h"
#include "Expect.h"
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

void RepairStereo(Document& ioDocument, const ISequenceRef& inSequence, const std::vector<ITrackItemRef>& inPictures,
                  const Document::SourceFactory& inPreviews)
{
    const IMasterClipRef mono = FootageOf(inPictures.at(0)), stereo = mono->Clone();
    ExecuteActionWithoutUndoOrNotification( // the copy is in no project yet
        stereo->CreateSetAudioClipChannelGroupsAction(MakeGroups(2, kStereo)));

    // A mono track takes no stereo clip, and on a track that is there the new sound could cover other sound.
    const ISequenceEditorRef editor(inSequence);
    const std::size_t newTrack = inSequence->GetTrackGroup(kMediaType_Audio)->GetClipTrackCount();
    const ICompoundActionRef repair = CreateCompoundAction();
    repair->AddAction(
        editor->CreateAppendClipTrackAction(TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, inPreviews)));
    repair->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(stereo),
                               ioDocument.GetProject()->GetRootItem()));
    std::set<ORX::UInt64> oldTracks;
    for (const ITrackItemRef& picture : inPictures) {
        Expect(FootageOf(picture) == mono, "shots of the same footage");
        const ITrackItemSelectionRef oldSound = SelectShot(inSequence, picture);
        oldSound->RemoveItem(picture);
        for (const ITrackItemRef& item : ItemsOf(oldSound)) oldTracks.insert(item->GetTrackIndex());
        const ITrackItemRef old = ItemsOf(oldSound).at(0);
        const MF::ITimeTransformRef toSource = ClipOf(old)->GetTimeTransform();
        const TickTime start = std::min(toSource->MapTime(0_s, false), toSource->MapTime(old->GetDuration(), false));

        const ITrackItemSelectionRef sound = ioDocument.TakeSound(stereo, start, start + old->GetDuration());
        const ITrackItemRef item = ItemsOf(sound).at(0);
        const ITrackItemSelectionRef shot = SelectOne(picture);
        shot->AddItem(item);
        for (const IActionRef& action :
             {editor->CreateRemoveItemsAction(oldSound, /*ripple*/ false),
              editor->CreateAddItemsActionWithoutTargets(sound, old->GetStart(), 0, newTrack, /*insert*/ false, false,
                                                         false, kMediaType_Audio),
              IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(ClipOf(old)->GetPlaybackSpeed()),
              ClipOf(item)->CreateSetPlayBackwardsAction(ClipOf(old)->GetPlayBackwards()),
              editor->CreateLinkAction(shot)})
            repair->AddAction(action);
    }
    Expect(oldTracks.size() == 2, "sound on one pair of tracks"); // or two shots could cover each other
    ioDocument.Do(IActionRef(repair));
}
