#include "CuttingRoom.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponent.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Dissolve.h"
#include "Expect.h"
#include "Footage.h"
#include "LoadSupport.h"
#include "ORX/Files.h"
#include "ORX/Timecode.h"
#include "OrdinaryFilm.h"
#include "OwnScratchDisks.h"
#include "Player.h"
#include "RippleWithAll.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

ITrackItemGroup::Items ItemsOf(const ITrackItemSelectionRef& inSelection)
{
    ITrackItemGroup::Items items;
    ITrackItemGroupRef(inSelection)->GetItems(items);
    return items;
}

IClipRef ClipOf(const ITrackItemRef& inItem) { return IClipTrackItemRef(inItem)->GetChildClip()->GetClip(); }

// On the lowest track.
TickTime GetEndOfPictures(const ISequenceRef& inSequence)
{
    return ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
}

// How long nothing is to be seen between the pictures of the lowest track.
TickTime GetBlack(const ISequenceRef& inSequence)
{
    IClipTrack::ItemList items;
    inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0)->GetItems(kTrackItemType_Clip, items);
    TickTime black;
    for (const ITrackItemRef& item : items)
        if (item->GetType() == kTrackItemType_Empty && item->GetStart() < GetEndOfPictures(inSequence))
            black += item->GetDuration();
    return black;
}

// The tracks with music: sound that has no picture, and runs across one of the times. The selection uses none of them.
std::vector<ITrackRef> FindMusic(const ISequenceRef& inSequence, const ITrackItemGroupRef& inSelection,
                                 std::initializer_list<TickTime> inTimes)
{
    std::vector<ITrackRef> tracks;
    for (const IClipTrackRef& track : inSequence->GetTrackGroup(kMediaType_Audio)->CopyClipTracks()) {
        const auto hasMusicAt = [&](const TickTime& time) {
            const ITrackItemRef item = track->GetItemAt(kTrackItemType_Clip, time);
            const IClipTrackItemRef clip{item}; // empty for a gap
            return clip && !clip->IsLinked() && item->GetStart() < time;
        };
        const ITrackRef place(track);
        if (!place->IsLocked() && !inSelection->ContainsTrack(place->GetIndex(), kMediaType_Audio) &&
            std::ranges::any_of(inTimes, hasMusicAt))
            tracks.push_back(place);
    }
    return tracks;
}

// Where the pictures of a shot begin and end. Its sound can begin before them, and run on.
std::pair<TickTime, TickTime> GetExtent(const ITrackItemGroupRef& inShot)
{
    ITrackItemGroup::Items pictures;
    inShot->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, /*the lowest*/ 0, pictures);
    if (pictures.empty()) return {inShot->GetStart(), inShot->GetEnd()};
    return {pictures.front()->GetStart(), pictures.back()->GetEnd()};
}

// Sound that runs on into the next shot, or begins in the one before, leaves no room for an edit at the cut. So it goes
// back to the cut, and that shot gets its own sound back. What lies under a whole shot stays, as music does.
struct RollSoundBack {
    ISequenceRef mSequence;
    std::vector<TickTime> mCuts;

    void Commit(ITransaction& transaction) const
    {
        constexpr TickTime kTick = TickTime::TicksToTime(1);
        const ISequenceEditorRef editor(mSequence);
        for (const TickTime& cut : mCuts)
            for (const IClipTrackRef& track : mSequence->GetTrackGroup(kMediaType_Audio)->CopyClipTracks()) {
                const ITrackItemRef sound = track->GetItemAt(kTrackItemType_Clip, cut);
                if (!IClipTrackItemRef(sound) || sound->GetStart() >= cut) continue;
                const auto [start, end] = GetExtent(ITrackItemGroupRef(SelectShot(mSequence, sound)));
                if (start < cut && cut < end) continue; // music, or the picture runs across the cut, too
                const bool isTail = end <= cut;
                const TickTime edge = isTail ? sound->GetEnd() : sound->GetStart();
                const ITrackItemRef other = ClipAt(mSequence, kMediaType_Video, isTail ? cut : cut - kTick);
                if (isTail ? edge >= other->GetEnd() : edge <= other->GetStart()) continue;

                const ITrackItemRef next = track->GetItemAt(kTrackItemType_Clip, isTail ? edge : edge - kTick);
                const SequenceTrimType side = isTail ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
                const ITrackItemSelectionRef one = TrackItemSelectionFactory::CreateSelection();
                one->AddItem(sound);
                const bool isOwn = // or noise, or a gap
                    IClipTrackItemRef(next) && ITrackItemGroupRef(SelectShot(mSequence, next))->FindItem(other);
                transaction.AddAction(isOwn ? editor->CreateRollAction(one, side, cut - edge)
                                            : editor->CreateTrimAction(one, side, cut - edge, TrimOptions{}));
            }
    }
};

// The parts of the film move by different distances. So each marker follows the clip on the lowest track of pictures.
struct MoveWithMarkers {
    ISequenceRef mSequence;
    IActionRef mMove;
    TickTime mLength, mNewStart; // of what is moved; the start counts before the gap closes

    void Commit(ITransaction& transaction) const
    {
        const IMarkersRef markers = IMarkerOwnerRef(mSequence)->GetMarkers();
        std::vector<IMarkerRef> all;
        markers->GetMarkers(all);
        std::vector<std::pair<ITrackItemRef, TickTime>> places;
        for (const IMarkerRef& marker : all) {
            const ITrackItemRef clip = ClipAt(mSequence, kMediaType_Video, marker->GetTime());
            places.emplace_back(clip, marker->GetTime() - clip->GetStart());
        }
        const TickTime end = std::max(GetEndOfPictures(mSequence), mNewStart);
        transaction.AddAction(mMove);
        Expect(GetEndOfPictures(mSequence) <= end, "room on all tracks, or black would stay"); // takes the move back

        constexpr TickTime kFarAway = 1'000'000_s; // there they are in nobody's way
        for (const IMarkerRef& marker : all)
            transaction.AddAction(markers->CreateMoveMarkerAction(marker, marker->GetTime() + kFarAway));
        for (std::size_t i = 0; i < all.size(); ++i) {
            const auto& [clip, offset] = places[i];
            const bool isCutOff = offset >= clip->GetDuration(); // the drop has cut the clip before the marker
            const TickTime time = clip->GetStart() + offset + (isCutOff ? mLength : 0_s);
            transaction.AddAction(markers->CreateMoveMarkerAction(all[i], FindFreeTime(markers, time)));
        }
    }
};

// The user drops a shot in another place, and the gap that it leaves closes. The offset counts before that. The other
// shots take their titles and their sound along, also on other tracks. Only music has to stay as it is: an insert would
// cut it. A title over the moved shot is a clip of its own, so group the two.
//
// Refuses a move that would leave black, such as that of a picture under which the sound of another shot plays on.
void MoveAndCloseUp(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inShot,
                    const TickTime& inOffset)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemGroupRef shot(inShot);
    const auto [start, end] = GetExtent(shot);
    const TickTime newStart = start + inOffset;
    const ICompoundActionRef move = CreateCompoundAction();
    move->AddAction(CreateAction(RollSoundBack{inSequence, {start, end, newStart}}));
    const std::vector<ITrackRef> music = FindMusic(inSequence, shot, {start, end, newStart});
    for (const ITrackRef& track : music) move->AddAction(track->CreateSetLockedAction(true));
    move->AddAction(editor->CreateMoveItemsAction(editor->CopyExpandedSelection(inShot), inOffset, 0, 0,
                                                  /*insert*/ true, /*at first item*/ false,
                                                  /*close the gap*/ true, /*lock unselected tracks*/ false,
                                                  kMediaType_Video));
    for (const ITrackRef& track : music) move->AddAction(track->CreateSetLockedAction(false));
    ioDocument.Do(CreateAction(MoveWithMarkers{inSequence, IActionRef(move), end - start, newStart}));
}

// Whether a dissolve shows frozen frames, because neither clip goes on beyond the cut.
bool IsFrozen(const IClipTrackRef& inTrack, const ITransitionTrackItemRef& inDissolve)
{
    const ITrackItemRef item(inDissolve);
    return item->GetEnd() > inTrack->GetOutgoingMediaLimit(inDissolve) ||
           item->GetStart() < inTrack->GetIncomingMediaLimit(inDissolve);
}

// The markers of a shot stay on their pictures when it lasts longer or shorter.
IActionRef StretchMarkers(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, double inRatio)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> all;
    markers->GetMarkers(all);
    if (inRatio > 1) std::ranges::reverse(all); // no two may ever begin at the same time
    const ICompoundActionRef moves = CreateCompoundAction();
    for (const IMarkerRef& marker : all) {
        const TickTime offset = marker->GetTime() - inPicture->GetStart();
        if (offset >= 0_s && offset < inPicture->GetDuration())
            moves->AddAction(markers->CreateMoveMarkerAction(marker, inPicture->GetStart() + offset * inRatio));
    }
    return IActionRef(moves);
}

// The shot plays faster or slower, shows the same as before, and the rest moves up or away. A clip gets no faster than
// its footage allows at its length, so it gets its new length first. What is on a locked track stays as it is.
void ChangeSpeed(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inPicture, double inSpeed)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef shot = editor->CopyEditableSelection(SelectShot(inSequence, inPicture));
    const double ratio = ClipOf(inPicture)->GetPlaybackSpeed() / inSpeed;
    TickTime length = inPicture->GetDuration() * ratio;
    length.AlignToFrame(inSequence->GetVideoFrameRate());

    const ICompoundActionRef change = CreateCompoundAction();
    change->AddAction(editor->CreateTrimAction(shot, kSequenceTrimType_Tail, length - inPicture->GetDuration(),
                                               TrimOptions{.ripple = true}));
    for (const ITrackItemRef& item : ItemsOf(shot)) {
        change->AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(inSpeed));
        const TickTime lead = inPicture->GetStart() - item->GetStart();
        if (lead == 0_s) continue;
        const ITrackItemSelectionRef sound = TrackItemSelectionFactory::CreateSelection();
        sound->AddItem(item);
        change->AddAction(editor->CreateSlipAction(sound, lead * (1 - ratio))); // back in step with the picture
    }

    // The ripple takes along the markers after the shot, and removes those in the piece by which it gets shorter. So
    // the markers of the shot leave that piece before, or enter the new one afterwards.
    const IActionRef ripple = CreateAction(RippleWithAll{inSequence, IActionRef(change), inPicture->GetEnd()});
    const IActionRef markers = StretchMarkers(inSequence, inPicture, ratio);
    const ICompoundActionRef edit = CreateCompoundAction();
    edit->AddAction(ratio < 1 ? markers : ripple);
    edit->AddAction(ratio < 1 ? ripple : markers);
    ioDocument.Do(IActionRef(edit));
}

// What lies on the clipboard are copies, so later edits do not reach them. They can be pasted even when their footage
// has been deleted from its bin, which does not bring it back there. What is locked can be copied, too: so this does
// not take CopyExpandedSelection, which is for a move.
ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone();
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    return all->DeepClone();
}

// A paste puts the items themselves on the tracks, so each needs copies of its own.
void Paste(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClipboard,
           const TickTime& inTime)
{
    Place(ioDocument, inSequence, Edit::kOverwrite, inClipboard->DeepClone(), inTime);
}

// The selection in pieces between which something stays, the last one first.
std::vector<ITrackItemSelectionRef> SplitAtGaps(const ITrackItemSelectionRef& inSelection)
{
    std::vector<ITrackItemSelectionRef> pieces;
    for (const ITrackItemRef& item : ItemsOf(inSelection)) { // by their starts
        if (pieces.empty() || item->GetStart() > ITrackItemGroupRef(pieces.front())->GetEnd())
            pieces.insert(pieces.begin(), TrackItemSelectionFactory::CreateSelection());
        pieces.front()->AddItem(item);
    }
    return pieces;
}

// Where the rest of the film begins. Sound of the shot may run on under the next picture, and a title over it.
TickTime FindRest(const ISequenceRef& inSequence, const ITrackItemGroupRef& inShot)
{
    const TickTime end = GetExtent(inShot).second;
    return end < GetEndOfPictures(inSequence) ? end : inShot->GetEnd();
}

// The rest of the film moves up, with its markers and automation. It does so only as far as all tracks have room.
// Answers how much black stays: tell the user.
TickTime DeleteAndCloseUp(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inShots)
{
    const ISequenceEditorRef editor(inSequence);
    Expect(editor->QueryRippleDelete(inShots, /*check the ripple*/ true) == kSequenceResult_Ok, "a shot to delete");
    const ICompoundActionRef edit = CreateCompoundAction();
    for (const ITrackItemSelectionRef& piece : SplitAtGaps(inShots)) {
        const auto [start, end] = GetExtent(ITrackItemGroupRef(piece));
        edit->AddAction(CreateAction(RollSoundBack{inSequence, {start, end}}));
        edit->AddAction(CreateAction(RippleWithAll{inSequence, editor->CreateRemoveItemsAction(piece, /*ripple*/ true),
                                                   FindRest(inSequence, ITrackItemGroupRef(piece))}));
    }
    const TickTime black = GetBlack(inSequence);
    ioDocument.Do(IActionRef(edit));
    return GetBlack(inSequence) - black;
}

// The channels of a file as mono clips, or as stereo pairs: 1 and 2, 3 and 4, and so on.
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

IActionRef OverwriteSound(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSound, const TickTime& inTime,
                          ORX::SInt64 inTrack)
{
    return ISequenceEditorRef(inSequence)
        ->CreateAddItemsActionWithoutTargets(inSound, inTime - ITrackItemGroupRef(inSound)->GetStart(), 0, inTrack,
                                             /*insert*/ false, false, false, kMediaType_Audio);
}

// The clips on the track have their sound as two mono clips, and should have one stereo clip. That comes from a clone
// of the master clip, because the old one cannot take a channel group away from its clips. A mono track takes no stereo
// clip, so new tracks stand in for the old ones. On a track that is there, the new sound could cover other sound.
class StereoRepair {
public:
    StereoRepair(Document& ioDocument, const ISequenceRef& inSequence, const IMasterClipRef& inFootage,
                 const Document::SourceFactory& inPreviews)
        : mDocument(ioDocument), mSequence(inSequence), mStereo(inFootage->Clone()), mPreviews(inPreviews)
    {
        // The clone is in no project yet, so this needs no undo.
        ExecuteActionWithoutUndoOrNotification(
            mStereo->CreateSetAudioClipChannelGroupsAction(MakeGroups(2, MF::kAudioChannelType_Stereo)));
    }

    void Add(const ITrackItemRef& inPicture)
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
        mEdits->AddAction(OverwriteSound(mSequence, newSound, oldSound.front()->GetStart(), track));
        const IClipRef old = ClipOf(oldSound.front());
        for (const ITrackItemRef& item : ItemsOf(newSound)) {
            mEdits->AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(old->GetPlaybackSpeed()));
            mEdits->AddAction(ClipOf(item)->CreateSetPlayBackwardsAction(old->GetPlayBackwards()));
        }
        mEdits->AddAction(editor->CreateLinkAction(partners));
    }

    // One step of undo for all cuts. The clone gets an item in the bin, for the next cuts.
    void Do()
    {
        mEdits->AddAction(mDocument.CreateAddItemAction(ProjectItemFactory::CreateClipProjectItem(mStereo),
                                                        mDocument.GetProject()->GetRootItem()));
        mDocument.Do(IActionRef(mEdits));
    }

private:
    ORX::SInt64 FindNewTrack(ORX::UInt64 inOldTrack)
    {
        const ORX::UInt64 next = mSequence->GetTrackGroup(kMediaType_Audio)->GetClipTrackCount() + mNewTracks.size();
        const auto [track, isNew] = mNewTracks.emplace(inOldTrack, next);
        if (isNew)
            mEdits->AddAction(ISequenceEditorRef(mSequence)->CreateAppendClipTrackAction(
                TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, mPreviews)));
        return ORX::SInt64(track->second);
    }

    // As long as the old one, and from the same time of the source on. A clip that runs backwards ends there.
    ITrackItemSelectionRef TakeSoundOf(const ITrackItemRef& inOld)
    {
        const MF::ITimeTransformRef toSource = ClipOf(inOld)->GetTimeTransform();
        const TickTime start = std::min(toSource->MapTime(0_s, false), toSource->MapTime(inOld->GetDuration(), false));
        return mDocument.TakeSound(mStereo, start, start + inOld->GetDuration());
    }

    Document& mDocument;
    const ISequenceRef mSequence;
    const IMasterClipRef mStereo;
    const Document::SourceFactory mPreviews;
    std::map<ORX::UInt64, ORX::UInt64> mNewTracks; // by the old ones
    const ICompoundActionRef mEdits = CreateCompoundAction();
};

// Footage leaves its bin, and the cuts that play it stay.
void DeleteFromBin(Document& ioDocument, const IMasterClipRef& inFootage)
{
    const IProjectItemRef item(inFootage->GetOwner());
    if (!item || !item->GetParent()) return;
    const IProjectItemSelectionRef items(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    items->AddItem(item);
    ioDocument.Do(ioDocument.GetProject()->CreateDeleteProjectItemsAction(items, /*delete the cuts*/ false));
}

// ... and a cut brings it back.
void BringBack(Document& ioDocument, const ITrackItemRef& inCut)
{
    const IMasterClipRef footage = IClipTrackItemRef(inCut)->GetChildClip()->GetMasterClip();
    if (!footage) return;
    const IProjectItemRef root = ioDocument.GetProject()->GetRootItem();
    for (IProjectItemRef item(footage->GetOwner()); item; item = item->GetParent())
        if (item == root) return; // its bin can be deleted, too
    ioDocument.AddItem(ProjectItemFactory::CreateClipProjectItem(footage), root);
}

// The clip plays another take, and the same microphone. For a take can have the sounds of a camera and of a recorder,
// and the user can have chosen one for a clip. If the new take has other channels, the clip gets those of a new cut.
void RetargetSound(const IChildClipRef& ioSound, const IMasterClipRef& inTake)
{
    const IMasterClipRef oldTake = ioSound->GetMasterClip();
    const IAudioClipRef clip(ioSound->GetClip());
    ClipChannelGroups oldGroups, groups; // such as two mono files that are one stereo clip
    oldTake->GetAudioClipChannelGroups(oldGroups);
    inTake->GetAudioClipChannelGroups(groups);
    const ORX::UInt64 group = clip->GetSecondaryIndex();
    Expect(group < groups.size(), "a take with as many sounds");
    const std::vector<ClipChannel>& channels = groups[group].mChannels;
    const bool isAlike = groups[group] == oldGroups.at(group);

    const auto first = ORX::UInt32(channels.front().mSourceClipIndex);
    ContentIndexMap sounds{{ioSound->GetClip()->GetContent(), first}}; // each clip of a nested scene has its own
    for (ORX::UInt32 i = 0; i < oldTake->GetClipCount(kMediaType_Audio); ++i)
        if (!isAlike || i < inTake->GetClipCount(kMediaType_Audio))
            sounds.emplace(oldTake->GetClip(kMediaType_Audio, i)->GetContent(), isAlike ? i : first);
    ExpectSuccess(ioSound->Retarget(inTake, sounds), "a take with the same microphone");

    for (ORX::UInt32 i = 0; !isAlike && i < AR::ChannelCountOf(clip->GetChannelType()); ++i) {
        const auto& [source, channel] = channels[std::min<std::size_t>(i, channels.size() - 1)];
        const IContentRef sound = inTake->GetClip(kMediaType_Audio, ORX::UInt32(source))->GetContent();
        ExecuteActionWithoutUndoOrNotification(clip->CreateAssignSecondaryContentAction(sound, channel, i));
    }
}

// Another master clip plays in place of the old one. Points, speed, gain, effects and name of the clip stay. Its
// picture and sound change together, unless one is locked, and the rest of a group of the user does not.
//
// An action of the host's own, which looks at the clip when it is executed. So a trim can come before it in one step.
struct Replace {
    ISequenceRef mSequence;
    ITrackItemRef mClip;
    IMasterClipRef mMasterClip;

    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        for (const ITrackItemRef& item : ItemsOf(editor->CopyEditableSelection(SelectShot(mSequence, mClip)))) {
            const IChildClipRef clip = IClipTrackItemRef(item)->GetChildClip()->Clone();
            if (item->GetMediaType() == kMediaType_Audio)
                RetargetSound(clip, mMasterClip);
            else
                ExpectSuccess(clip->Retarget(mMasterClip, {}), "a master clip with pictures");
            transaction.AddAction(IClipTrackItemRef(item)->CreateSetChildClipAction(clip));
        }
    }
};

// An export of the whole scene plays in place of the scene.
void PlayExport(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
                const IMasterClipRef& inExport)
{
    ioDocument.Do(CreateAction(Replace{inSequence, inClip, inExport}));
}

// Two versions of a film share their titles and nested scenes. From now on, this clip has its own. What lies in its
// scene is still shared.
void Separate(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const IMasterClipRef own = IClipTrackItemRef(inClip)->GetChildClip()->GetMasterClip()->Clone();
    const ICompoundActionRef separate = CreateCompoundAction();
    separate->AddAction(CreateAction(Replace{inSequence, inClip, own}));
    separate->AddAction(ioDocument.CreateAddItemAction(ProjectItemFactory::CreateClipProjectItem(own),
                                                       ioDocument.GetProject()->GetRootItem()));
    ioDocument.Do(IActionRef(separate));
}

// Another version of a scene, to be cut on its own. Its sound is rendered anew.
ISequenceRef MakeVersion(Document& ioDocument, const ISequenceRef& inSequence, const UTF16String& inName)
{
    const ISequenceRef version = inSequence->CreateCopy();
    ExecuteActionWithoutUndoOrNotification(version->CreateSetNameAction(inName));
    ioDocument.AddSequence(version);
    RenderPreviews(version);
    return version;
}

// A reviewer writes a note at a picture. Two at one picture: the second note goes to the next one.
constexpr Key kReviewer{"Room.Reviewer"};

void AddNote(Document& ioDocument, const ISequenceRef& inSequence, const TickTime& inTime, const UTF16String& inText,
             const UTF16String& inReviewer)
{
    const IMarkersRef notes = IMarkerOwnerRef(inSequence)->GetMarkers();
    const IMarkerRef note =
        MarkerFactory::CreateMarker(u"Note", FindFreeTime(notes, inTime), 0_s, 1.0, inSequence->GetEnd(), inText);
    IPropertiesRef(note)->SetValue(kReviewer, SerializeableValue(inReviewer), /*persistent*/ true);
    ioDocument.Do(notes->CreateAddMarkerAction(note));
}

// The engine counts from zero. Where a film begins at 10:00:00:00, that is a value of the room's own. With 29.97
// pictures a second, pass kTimeDisplay_2997DropTimecode if the room counts with drop-frame numbers.
constexpr Key kFirstTimecode{"Room.FirstTimecode"};

TickTime ReadTimecode(const ISequenceRef& inSequence, const UTF16String& inText)
{
    return ORX::Timecode::StringToTime(inText, inSequence->GetVideoFrameRate(), kTimeDisplay_25Timecode, false);
}

TickTime GetFirstTimecode(const ISequenceRef& inSequence)
{
    SerializeableValue<UTF16String> first;
    IPropertiesRef(inSequence)->GetValue(kFirstTimecode, first);
    return ReadTimecode(inSequence, first.GetValue());
}

UTF16String ShowTimecode(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const TickTime time = GetFirstTimecode(inSequence) + inTime;
    return ORX::Timecode(time, inSequence->GetVideoFrameRate(), kTimeDisplay_25Timecode).GetString();
}

// Saves a copy for the day when the computer goes down. Call it when the user pauses, since nothing else can be done
// meanwhile. The project keeps its path and its unsaved edits. Delete the copy when the project has been saved, and
// also when the user closes it without: at the next start it would bring back what he has thrown away.
class Autosave {
public:
    explicit Autosave(const UTF16String& inPath) : mPath(inPath) {}

    void SaveIfChanged(const Document& inDocument)
    {
        const IProjectRef& project = inDocument.GetProject();
        const ORX::UInt32 state = IExecutorRef(project)->GetChangeIndex();
        const bool hasCopy = Document::GetSaveTime(mPath).has_value(); // none once the project has been saved
        if (!project->IsDirty()) ORX::File::Delete(mPath);             // the user has undone what it holds
        if (!project->IsDirty() || (hasCopy && state == mSavedState)) return;
        const SerializeableValue saveTime(ToNumber(inDocument.GetKnownSaveTime()));
        IPropertiesRef(project)->SetValue(kProjectSaveTime, saveTime, /*persistent*/ true);
        ExpectSuccess(project->Save(mPath, /*as the project's path*/ false, /*progress*/ nullptr), "a copy");
        mSavedState = state;
    }

    // After a crash. The copy replaces the project only if the file of that is still the one from which the copy comes.
    // The user may have saved it just before the crash, or a colleague meanwhile.
    static bool MayReplace(const Document& inCopy, const UTF16String& inProjectPath)
    {
        SerializeableValue<ORX::SInt64> saveTime;
        return IPropertiesRef(inCopy.GetProject())->GetValue(kProjectSaveTime, saveTime) &&
               saveTime.GetValue() == ToNumber(Document::GetSaveTime(inProjectPath));
    }

private:
    static constexpr Key kProjectSaveTime{"Room.ProjectSaveTime"};
    static ORX::SInt64 ToNumber(const Document::SaveTime& inTime)
    {
        return inTime ? inTime->time_since_epoch().count() : 0;
    }

    const UTF16String mPath;
    std::optional<ORX::UInt32> mSavedState;
};

// The item of a sequence, in the bin or in one of its bins.
IProjectItemRef FindSequenceItem(const IProjectItemRef& inBin, const UTF16String& inName)
{
    std::vector<IProjectItemRef> items;
    if (const IProjectItemContainerRef bin{inBin}) bin->GetItems(items);
    for (const IProjectItemRef& item : items) {
        if (const IClipProjectItemRef clip{item};
            clip && item->GetName() == inName && MasterClipUtils::GetSequence(clip->GetMasterClip()))
            return item;
        if (const IProjectItemRef found = FindSequenceItem(item, inName)) return found;
    }
    return nullptr;
}

// The rendered pictures of a scene stay with it only if it has a preview format, and is asked for them before its old
// project ends. So do those of the scenes in it.
void KeepRenders(const ISequenceRef& inScene, std::set<const ISequence*>& ioAsked)
{
    if (!ioAsked.insert(inScene.Get()).second) return;
    const ITrackGroupRef pictures = inScene->GetTrackGroup(kMediaType_Video);
    IVideoTrackGroup::MediaList renders;
    IVideoTrackGroupRef(pictures)->GetPreviewMedia(renders);
    for (const IClipTrackRef& track : pictures->CopyClipTracks()) {
        IClipTrack::ItemList items;
        track->GetItems(kTrackItemType_Clip, items);
        for (const ITrackItemRef& item : items)
            if (item->GetType() == kTrackItemType_Clip)
                if (const ISequenceContentRef nested{ClipOf(item)->GetContent()})
                    KeepRenders(nested->GetSequence(), ioAsked);
    }
}

// Scenes of another project, with edits that it has not saved. Objects belong to one project, so this takes them from a
// copy of the file, which is then let go. Without such edits, load the saved file. That can be damaged, which is a
// success here: tell the user. Its footage can have moved: look for it before PostLoad, as `FilmFolder` does.
void ImportScenes(Document& ioDocument, const IProjectItemRef& inBin, const IProjectRef& inFrom,
                  const std::vector<UTF16String>& inNames, const UTF16String& inTemporaryPath,
                  const Document::SourceFactory& inPreviews)
{
    const OwnScratchDisks ours; // the load replaces them
    ExpectSuccess(inFrom->Save(inTemporaryPath, /*as the project's path*/ false, nullptr), "a copy");
    IProjectRef copy;
    ExpectSuccess(GetBackend()->LoadProject(inTemporaryPath, nullptr, copy), "the copy");
    ORX::File::Delete(inTemporaryPath);
    const auto support = ORX::NewInstance<LoadSupport>(copy, inPreviews);
    support->loadMode = kLoadMode_NewAudioIDs; // the media are there at once, and no status handler hears of them
    copy->PostLoad(support, /*progress*/ nullptr);

    std::vector<ISequenceRef> scenes;
    const IProjectItemSelectionRef items(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    for (const UTF16String& name : inNames) {
        const IClipProjectItemRef item(FindSequenceItem(copy->GetRootItem(), name));
        Expect(bool(item), "the scene");
        items->AddItem(IProjectItemRef(item));
        scenes.push_back(MasterClipUtils::GetSequence(item->GetMasterClip()));
    }
    const IActionRef takeOut = copy->CreateDeleteProjectItemsAction(items, /*delete the cuts*/ false);
    ExpectSuccess(IExecutorRef(copy)->ExecuteAction(takeOut), "the scenes in no bin");
    IExecutorRef(copy)->ClearUndoStack(); // or the history of the copy would go on holding it

    ioDocument.Do(ioDocument.GetProject()->CreateAddProjectItemsAction(items, inBin)); // BringBack adds their footage
    std::set<const ISequence*> asked;
    for (const ISequenceRef& scene : scenes) KeepRenders(scene, asked);
}

// From here on the wishes follow each other, with checks.

struct Shots {
    IMasterClipRef interview, street, harbour;
};

// Three shots of four seconds each.
ISequenceRef CutThreeShots(Document& ioDocument, const Shots& inShots, const UTF16String& inName)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(inName));
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.interview, 2_s, 6_s), 0_s);
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.street, 3_s, 7_s), 4_s);
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.harbour, 4_s, 8_s), 8_s);
    return scene;
}

ITrackItemRef PictureAt(const ISequenceRef& inSequence, const TickTime& inTime)
{
    return ClipAt(inSequence, kMediaType_Video, inTime);
}

void ExpectPictures(const ISequenceRef& inSequence, const std::string& inExpected)
{
    const std::string timeLine = DrawTimeLine(inSequence);
    Expect(timeLine.starts_with("V | " + inExpected + '\n'), inExpected + ", not\n" + timeLine);
}

void ExpectMarkers(const ISequenceRef& inSequence, const std::vector<TickTime>& inTimes)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    Expect(markers->GetMarkerCount() == inTimes.size(), "no other markers");
    for (const TickTime& time : inTimes)
        Expect(bool(markers->GetMarkerAtTime(time)), "a marker at " + std::to_string(time.ToSeconds()) + " s");
}

// While the user drags, he sees the picture with which the clip would begin: here forwards, and then backwards.
void SeePreviews(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Previews");
    const ISequenceEditorRef editor(scene);
    const ITrackItemRef street = PictureAt(scene, 5_s);
    const ITrackItemSelectionRef shot = SelectClip(scene, street);
    ITrackItemGroupRef feedback;
    const auto expectFirstPicture = [&](const IActionRef& inEdit, const TickTime& inSlip) {
        ITrackItemGroup::Items items;
        feedback->GetItemsOfMediaType(kMediaType_Video, items);
        const TickTime expected = GetSourceTime(IClipTrackItemRef(street), items.back()->GetStart() - inSlip);
        ioDocument.Do(inEdit);
        Expect(GetSourceTime(IClipTrackItemRef(street), street->GetStart()) == expected, "the picture as it was drawn");
        ioDocument.Undo(1);
    };
    for (const bool isBackwards : {false, true}) {
        ioDocument.Do(ClipOf(street)->CreateSetPlayBackwardsAction(isBackwards));
        editor->QueryTrim(shot, kSequenceTrimType_Head, 1_s, {}, kMediaType_Video, &feedback);
        expectFirstPicture(editor->CreateTrimAction(shot, kSequenceTrimType_Head, 1_s, {}), 0_s);
        editor->QueryRoll(shot, kSequenceTrimType_Head, -1_s, /*check transitions*/ true, kMediaType_Video, &feedback);
        expectFirstPicture(editor->CreateRollAction(shot, kSequenceTrimType_Head, -1_s), 0_s);
        editor->QuerySlip(shot, 1_s, kMediaType_Video, &feedback);
        expectFirstPicture(editor->CreateSlipAction(shot, 1_s), 1_s);
    }
}

void MoveAndPaste(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Order");
    const ITrackItemSelectionRef interview = SelectClip(scene, PictureAt(scene, 0_s));
    const ITrackItemSelectionRef clipboard = Copy(scene, interview);
    for (const TickTime& time : {1_s, 5_s, 9_s, 9_s}) AddNote(ioDocument, scene, time, u"Too loud", u"Ada");
    MoveAndCloseUp(ioDocument, scene, interview, 8_s);
    ExpectPictures(scene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 |");
    ExpectMarkers(scene, {5_s, 1_s, 9_s, 9_s + TickTime(1, kVideoRate)});
    Paste(ioDocument, scene, clipboard, 12_s);
    Paste(ioDocument, scene, clipboard, 16_s);
    ExpectPictures(scene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 | 12 Interview 16 | 16 Interview 20 |");
}

// A head is trimmed: the clip keeps its start, and the notes stay on their pictures.
void TrimHeads(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Heads");
    for (const TickTime& time : {4_s, 6_s, 9_s}) AddNote(ioDocument, scene, time, u"Too early", u"Ada");
    const ITrackItemRef street = PictureAt(scene, 4_s);
    RippleTrim(ioDocument, scene, street, kSequenceTrimType_Head, -1_s);
    ExpectPictures(scene, "0 Interview 4 | 4 Street 9 | 9 Harbour 13 |");
    ExpectMarkers(scene, {5_s, 7_s, 10_s});
    RippleTrim(ioDocument, scene, street, kSequenceTrimType_Head, 2_s);
    ExpectPictures(scene, "0 Interview 4 | 4 Street 7 | 7 Harbour 11 |");
    ExpectMarkers(scene, {5_s, 8_s});
    Expect(WhatIsSeen(scene, 4_s) == "Street 4", "the first picture that stays");
}

void DropIntoShot(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Drop");
    for (const TickTime& time : {5_s, 7_s}) AddNote(ioDocument, scene, time, u"Gulls?", u"Ada");
    MoveAndCloseUp(ioDocument, scene, SelectClip(scene, PictureAt(scene, 0_s)), 6_s);
    ExpectPictures(scene, "0 Street 2 | 2 Interview 6 | 6 Street 8 | 8 Harbour 12 |");
    ExpectMarkers(scene, {1_s, 7_s});
}

void DissolveWithoutHandles(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Dissolve"));
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.interview, 0_s, 10_s), 0_s);
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.street, 0_s, 10_s), 10_s);
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(ISequenceEditorRef(scene)->CreateAddTransitionAction(dissolve, 0, 10_s, false, kMediaType_Video));
    Expect(IsFrozen(scene->GetTrackGroup(kMediaType_Video)->GetClipTrack(0), dissolve), "frozen frames");
}

void SpeedUp(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Speed");
    const ITrackItemSelectionRef sound = TrackItemSelectionFactory::CreateSelection();
    sound->AddItem(ClipAt(scene, kMediaType_Audio, 4_s));
    ioDocument.Do(ISequenceEditorRef(scene)->CreateRollAction(sound, kSequenceTrimType_Head, -1_s)); // heard, then seen

    for (const TickTime& time : {3_s, 5_s, 7_s, 9_s}) AddNote(ioDocument, scene, time, u"Too slow", u"Ada");
    ChangeSpeed(ioDocument, scene, PictureAt(scene, 4_s), 2);
    ExpectPictures(scene, "0 Interview 4 | 4 Street 6 | 6 Harbour 10 |");
    ExpectMarkers(scene, {3_s, TickTime(4.5), TickTime(5.5), 7_s});
    const ITrackItemRef street = ClipAt(scene, kMediaType_Audio, 5_s);
    Expect(ClipOf(street)->GetTimeTransform()->MapTime(4_s - street->GetStart(), false) == 3_s, "sound in step");
    ChangeSpeed(ioDocument, scene, PictureAt(scene, 4_s), 0.5);
    ExpectPictures(scene, "0 Interview 4 | 4 Street 12 | 12 Harbour 16 |");
    ExpectMarkers(scene, {3_s, 6_s, 10_s, 13_s});
    ioDocument.Undo(2);
    ExpectPictures(scene, "0 Interview 4 | 4 Street 8 | 8 Harbour 12 |");
}

// The marker and the fade stand on the harbour, and stay there. On the second track there is room for three seconds
// only.
void CloseUpWithMarker(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Ripple");
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.interview, 0_s, 6_s), 0_s, 1);
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inShots.interview, 6_s, 9_s), 9_s, 1);
    const IMarkersRef markers = IMarkerOwnerRef(scene)->GetMarkers();
    const IComponentParamRef fader =
        IAudioTrackRef(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->GetFader()->GetParam(0);
    const ICompoundActionRef prepare = CreateCompoundAction();
    for (const TickTime& time : {6_s, 9_s})
        prepare->AddAction(
            markers->CreateAddMarkerAction(MarkerFactory::CreateMarker(u"Gulls", time, 0_s, 1.0, scene->GetEnd(), {})));
    for (const auto& [time, level] : {std::pair(0_s, 1.0f), std::pair(8_s, 0.25f), std::pair(10_s, 0.75f)}) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(level);
        prepare->AddAction(IComponentParamEditorRef(fader)->CreateAddKeyframeAction(keyframe));
    }
    ioDocument.Do(IActionRef(prepare));

    DeleteAndCloseUp(ioDocument, scene, SelectClip(scene, PictureAt(scene, 4_s)));
    ExpectPictures(scene, "0 Interview 4 | 5 Harbour 9 |");
    Expect(markers->GetMarkerCount() == 1 && markers->GetMarkerAtTime(6_s), "the marker on the harbour");
    MF::Keyframe<float> level;
    fader->GetValueAtTime(6_s, nullptr, &level);
    Expect(level.GetValue() == 0.5f, "the middle of the fade");

    // An insert into the last shot takes along what is behind it.
    Place(ioDocument, scene, Edit::kInsert, ioDocument.TakePiece(inShots.street, 0_s, 2_s), TickTime(5.5));
    Expect(bool(markers->GetMarkerAtTime(8_s)), "the marker on the harbour after an insert");
    fader->GetValueAtTime(8_s, nullptr, &level);
    Expect(level.GetValue() == 0.5f, "the middle of the fade after an insert");
}

// Music lies under the cut, and more of it follows after a pause of a second. A ripple looks for room on its track,
// too, unless that is locked.
void CloseUpBesideMusic(Document& ioDocument, const Shots& inShots)
{
    const std::string closed = "0 Interview 4 | 4 Harbour 8 |", open = "0 Interview 4 | 7 Harbour 11 |";
    struct Case {
        bool isSyncLocked, isLocked, extracts;
        std::string pictures, music;
    };
    for (const Case& test : {Case{true, false, false, open, "1 Interview 9 | 9 Street 11 |"},
                             Case{false, false, false, open, "1 Interview 9 | 10 Street 12 |"},
                             Case{true, true, false, closed, "1 Interview 9 | 10 Street 12 |"},
                             Case{true, false, true, closed, "1 Interview 4 | 4 Interview 5 | 6 Street 8 |"},
                             Case{false, false, true, closed, "1 Interview 4 | 4 Interview 5 | 6 Street 8 |"},
                             Case{true, true, true, closed, "1 Interview 9 | 10 Street 12 |"}}) {
        const ISequenceRef scene = CutThreeShots(ioDocument, inShots, u"Music");
        const ISequenceEditorRef editor(scene);
        for (const auto& [piece, length, time] :
             {std::tuple(inShots.interview, 8_s, 1_s), std::tuple(inShots.street, 2_s, 10_s)})
            ioDocument.Do(OverwriteSound(scene, ioDocument.TakeSound(piece, 0_s, length), time, /*track*/ 1));
        const ITrackRef music(scene->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
        if (!test.isSyncLocked) ioDocument.Do(music->CreateSetSyncLockedAction(false));
        if (test.isLocked) ioDocument.Do(music->CreateSetLockedAction(true));

        if (test.extracts)
            ioDocument.Do(CreateAction(RippleWithAll{scene, editor->CreateExtractAction(4_s, 8_s), 8_s}));
        else
            DeleteAndCloseUp(ioDocument, scene, SelectClip(scene, PictureAt(scene, 4_s)));
        ExpectPictures(scene, test.pictures);
        Expect(DrawTimeLine(scene).ends_with("\nA | " + test.music + '\n'), "this music: " + test.music);
    }
}

// A piece of a single long clip goes, with one of its notes.
void ExtractFromOneShot(Document& ioDocument, const IMasterClipRef& inFootage)
{
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"One shot"));
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inFootage, 0_s, 10_s), 0_s);
    for (const TickTime& time : {1_s, 3_s, 8_s}) AddNote(ioDocument, scene, time, u"Too dark", u"Ada");
    ioDocument.Do(CreateAction(RippleWithAll{scene, ISequenceEditorRef(scene)->CreateExtractAction(2_s, 4_s), 4_s}));
    ExpectMarkers(scene, {1_s, 6_s});
}

ITrackItemGroup::Items ClipsOn(const ISequenceRef& inSequence, const Guid& inMediaType, ORX::UInt64 inTrack)
{
    IClipTrack::ItemList items;
    inSequence->GetTrackGroup(inMediaType)->GetClipTrack(inTrack)->GetItems(kTrackItemType_Clip, items);
    std::erase_if(items, [](const ITrackItemRef& item) { return item->GetType() == kTrackItemType_Empty; });
    return {items.begin(), items.end()};
}

// What no edit of a shot may disturb. Each shot has a note, which says on what picture it stands.
void ExpectInOrder(const ISequenceRef& inFilm)
{
    std::vector<IMarkerRef> notes;
    IMarkerOwnerRef(inFilm)->GetMarkers()->GetMarkers(notes);
    for (const IMarkerRef& note : notes)
        Expect(note->GetComments() == ORX::MakeString(WhatIsSeen(inFilm, note->GetTime())), "each note on its picture");
    const ITrackItemGroup::Items pictures = ClipsOn(inFilm, kMediaType_Video, 0);
    Expect(notes.size() == pictures.size(), "the notes of all shots");
    for (const ITrackItemRef& title : ClipsOn(inFilm, kMediaType_Video, 1))
        Expect(WhatIsSeen(inFilm, title->GetStart()) == "Street 1" && title->GetDuration() == 2_s, "the whole title");
    for (const ITrackItemRef& picture : pictures)
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inFilm, picture))) {
            const TickTime time = picture->GetStart() + 1_s;
            const TickTime lag =
                GetSourceTime(IClipTrackItemRef(item), time) - GetSourceTime(IClipTrackItemRef(picture), time);
            Expect(std::abs(lag.ToSeconds()) < 0.02, "sound in step with its picture"); // half a picture
        }
    const auto music = ClipsOn(inFilm, kMediaType_Audio, 1), voice = ClipsOn(inFilm, kMediaType_Audio, 2);
    Expect(music.size() == 1 && music.front()->GetDuration() == 9_s, "the music in one piece");
    Expect(voice.size() == 1 && voice.front()->GetEnd() == 10_s, "the locked voice in its place");
}

// The first shot has the sounds of two files.
void SwapTake(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inFolder)
{
    const IMasterClipRef take =
        ImportWithRecorder(ioDocument, inFolder + kStreet.fileName, inFolder + kInterview.fileName);
    ioDocument.Do(CreateAction(Replace{inFilm, PictureAt(inFilm, 0_s), take}));
    const IAudioClipRef sound(ClipOf(ClipAt(inFilm, kMediaType_Audio, 0_s)));
    for (const ORX::UInt32 channel : {0, 1}) {
        IContentRef file;
        ORX::UInt64 channelOfFile = 0;
        sound->GetSecondaryContent(file, channel, channelOfFile);
        Expect(file == take->GetClip(kMediaType_Audio, channel)->GetContent(), "both files of the other take");
    }
    ioDocument.Undo(1);
}

// The edits above, on a film as editors have it.
void EditOrdinaryFilm(Document& ioDocument, const UTF16String& inFolder)
{
    const ISequenceRef film = CutOrdinaryFilm(ioDocument, inFolder);
    for (const double time : {1.5, 5.5, 9.5, 12.5, 17.5, 21.5, 25.5})
        AddNote(ioDocument, film, TickTime(time), ORX::MakeString(WhatIsSeen(film, TickTime(time))), u"Ada");
    const std::string before = DrawTimeLine(film);
    const auto shotAt = [&](const TickTime& time) { return SelectClip(film, PictureAt(film, time)); };
    const auto play = [&](const std::string& pictures, const std::function<void()>& edit) {
        edit();
        ExpectPictures(film, pictures);
        ExpectInOrder(film);
        ioDocument.Undo(1);
        Expect(DrawTimeLine(film) == before, "the film before the edit");
    };

    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 19 | 19 Harbour 23 | 23 Street 27 |",
         [&] { RippleTrim(ioDocument, film, PictureAt(film, 16_s), kSequenceTrimType_Tail, -1_s); });
    play("0 Interview 4 | 4 Street 6 | 6 Harbour 10 | 10 Old scene 14 | 14 Street 18 | 18 Harbour 22 | 22 Street 26 |",
         [&] { ChangeSpeed(ioDocument, film, PictureAt(film, 4_s), 2); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Harbour 20 | 20 Street 24 | 24 Street 28 |",
         [&] { MoveAndCloseUp(ioDocument, film, shotAt(20_s), -4_s); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Harbour 20 | 20 Street 24 |",
         [&] { Expect(DeleteAndCloseUp(ioDocument, film, shotAt(16_s)) == 0_s, "a film without black"); });
    play("0 Interview 4 | 4 Street 8 | 8 Old scene 12 | 12 Street 16 | 16 Harbour 20 | 20 Street 24 |",
         [&] { Expect(DeleteAndCloseUp(ioDocument, film, shotAt(8_s)) == 0_s, "a film without black"); });
    play("0 Street 4 | 4 Harbour 8 | 8 Old scene 12 | 12 Street 16 | 16 Harbour 20 | 20 Street 24 |",
         [&] { Expect(DeleteAndCloseUp(ioDocument, film, shotAt(0_s)) == 0_s, "a film without black"); });
    play("0 Street 4 | 4 Interview 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 20 | 20 Harbour 24 | 24 Street 28 |",
         [&] { MoveAndCloseUp(ioDocument, film, shotAt(0_s), 8_s); });
    play("0 Interview 4 | 4 Street 8 | 8 Harbour 12 | 12 Old scene 16 | 16 Street 20 | 20 Harbour 24 | 24 Street 28 |",
         [&] { Separate(ioDocument, film, PictureAt(film, 12_s)); });
    SwapTake(ioDocument, film, inFolder);

    Expect(GetSourceTime(IClipTrackItemRef(PictureAt(film, 24_s)), 24_s) >= TickTime(7, kFrameRate_Film24),
           "no picture before the mark");
    Expect(ItemsOf(Copy(film, SelectClip(film, ClipsOn(film, kMediaType_Audio, 2).front()))).size() == 1,
           "a copy of the locked voice");
}

void Export(const ISequenceRef& inSequence, const UTF16String& inPath)
{
    RenderPreviews(inSequence);
    Player player(MixOf(inSequence), 0_s, inSequence->GetEnd(), Player::Mode::kExport);
    ExpectSuccess(player.WriteWave(inPath), "an export");
}

void RepairSound(Document& ioDocument, const IMasterClipRef& inFootage, const IMasterClipRef& inMusic,
                 const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    ioDocument.Do(inFootage->CreateSetAudioClipChannelGroupsAction(MakeGroups(2, MF::kAudioChannelType_Mono)));
    const ISequenceRef scene = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Mono"));
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inFootage, 2_s, 6_s), 0_s);
    Place(ioDocument, scene, Edit::kOverwrite, ioDocument.TakePiece(inFootage, 7_s, 9_s), 4_s);
    const ITrackItemRef first = PictureAt(scene, 0_s), second = PictureAt(scene, 4_s);
    Expect(scene->GetLink(first, true)->GetItemCount() == 3, "a picture with two mono sounds");
    for (const ITrackItemRef& item : ItemsOf(SelectShot(scene, first)))
        ioDocument.Do(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(1.5));

    ioDocument.Do(OverwriteSound(scene, ioDocument.TakeSound(inMusic, 0_s, 4_s), 0_s, 0));
    const ITrackItemRef music = ClipAt(scene, kMediaType_Audio, 0_s);

    StereoRepair repair(ioDocument, scene, inFootage, inPreviews);
    for (const ITrackItemRef& picture : {first, second}) repair.Add(picture);
    repair.Do();
    Expect(scene->GetLink(first, true)->GetItemCount() == 2, "a picture with one sound");
    ITrackItemGroup::Items sound;
    scene->GetLink(first, true)->GetItemsOfMediaType(kMediaType_Audio, sound);
    Expect(ClipOf(sound.front())->GetTimeTransform()->MapTime(4_s, false) == 8_s, "the speed of the picture");
    Expect(ClipAt(scene, kMediaType_Audio, 0_s) == music, "the music on another track");
    const UTF16String path = inFolder + u"Stereo.wav";
    Export(scene, path);
    ExpectToHear(ReadWave(path), {4, 6, &kStreet, 7});
}

void TidyUp(Document& ioDocument, const IMasterClipRef& inFootage, const ISequenceRef& inScene)
{
    DeleteFromBin(ioDocument, inFootage);
    ExpectPictures(inScene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 | 12 Interview 16 | 16 Interview 20 |");
    BringBack(ioDocument, PictureAt(inScene, 4_s));
    Expect(bool(IProjectItemRef(inFootage->GetOwner())->GetParent()), "the footage in a bin");
}

void ExpectTimecode(Document& ioDocument, const ISequenceRef& inScene)
{
    Expect(ShowTimecode(inScene, 4_s) == u"00:00:04:00", "a film that begins at zero");
    const SerializeableValue first(UTF16String(u"10:00:00:00"));
    ioDocument.Do(IPropertyActionsRef(inScene)->CreateSetPropertyAction(kFirstTimecode, first));
    Expect(ShowTimecode(inScene, 4_s) == u"10:00:04:00", "the timecode of the room");
    Expect(ReadTimecode(inScene, u"10:00:04:00") - GetFirstTimecode(inScene) == 4_s, "the time of the engine");
}

void ReplaceByExport(Document& ioDocument, const ISequenceRef& inScene, const UTF16String& inPath)
{
    const IProjectItemRef root = ioDocument.GetProject()->GetRootItem();
    const IClipProjectItemRef sceneItem(FindSequenceItem(root, inScene->GetName()));
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Film"));
    Place(ioDocument, film, Edit::kOverwrite, ioDocument.TakePiece(sceneItem->GetMasterClip(), 1_s, 5_s), 0_s);
    Expect(WhatIsSeen(film, 2_s) == "Street 6", "the scene in the film");

    const ISequenceRef version = MakeVersion(ioDocument, film, u"Film 2");
    Separate(ioDocument, version, PictureAt(version, 0_s));
    const ISequenceRef ownScene = ISequenceContentRef(ClipOf(PictureAt(version, 0_s))->GetContent())->GetSequence();
    ioDocument.Do(ISequenceEditorRef(ownScene)->CreateLiftAction(0_s, 5_s));
    Expect(WhatIsSeen(film, 2_s) == "Street 6" && WhatIsSeen(version, 2_s) == "Nothing", "a scene for each version");

    Export(inScene, inPath);
    PlayExport(ioDocument, film, PictureAt(film, 0_s), ioDocument.Import(inPath, root));
    Expect(ClipOf(PictureAt(film, 0_s))->GetContent()->GetContentType() == kContentType_Media, "the export");
    Expect(ClipOf(PictureAt(film, 0_s))->GetInPoint() == 1_s, "the same piece of it");
}

// A disk is unplugged. The project opens all the same, and tells what the user has to look for.
void OpenWithoutFootage(const UTF16String& inProjectPath, const UTF16String& inFootage,
                        const Document::SourceFactory& inPreviews)
{
    const std::string disk = ORX::NativePath(inFootage), away = disk + ".away";
    std::filesystem::rename(disk, away);
    const std::vector<std::string> missing = Document::Open(inProjectPath, inPreviews).GetMissing();
    std::filesystem::rename(away, disk);
    Expect(missing == std::vector{disk}, "word of the missing footage");
}

// The computer goes down, and the copy takes the place of the project, unless that has been saved since.
void SurviveCrash(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const UTF16String path = inFolder + u"Room.ktproj", copyPath = inFolder + u"Room (autosave).ktproj";
    {
        Document document = Document::Create(u"Room", inPreviews);
        document.Import(inFolder + kStreet.fileName, document.GetProject()->GetRootItem());
        document.Save(path);
        document.AddBin(u"Not saved yet");
        Autosave autosave(copyPath);
        autosave.SaveIfChanged(document);
        document.AddBin(u"A mistake");
        document.Save(path);
        ORX::File::Delete(copyPath);
        document.Undo(1); // as it was at the first copy, and changed again
        autosave.SaveIfChanged(document);
        Expect(document.GetProject()->IsDirty() && document.GetProject()->GetPath() == path, "a project as before");
    }
    Document document = Document::Open(copyPath, inPreviews);
    Expect(document.GetMissing().empty(), "all of the project");
    Expect(document.GetText().find("Not saved yet") != std::string::npos, "the last edit");
    Expect(Autosave::MayReplace(document, path), "the project as it was before the copy");
    document.Save(path); // at once, or the next save would go into the copy
    Expect(!Autosave::MayReplace(document, path), "a project that is newer than the copy");
    ORX::File::Delete(copyPath);
}

} // namespace

void CuttingRoom(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Cutting room", inPreviews);
    const IProjectItemRef bin = document.AddBin(u"Footage");
    const Shots shots{document.Import(inFolder + kInterview.fileName, bin),
                      document.Import(inFolder + kStreet.fileName, bin),
                      document.Import(inFolder + kHarbour.fileName, bin)};
    SeePreviews(document, shots);
    MoveAndPaste(document, shots);
    TrimHeads(document, shots);
    DropIntoShot(document, shots);
    DissolveWithoutHandles(document, shots);
    SpeedUp(document, shots);
    CloseUpWithMarker(document, shots);
    CloseUpBesideMusic(document, shots);
    ExtractFromOneShot(document, shots.interview);
    EditOrdinaryFilm(document, inFolder);
    RepairSound(document, document.Import(inFolder + kStreet.fileName, bin), shots.interview, inFolder, inPreviews);

    const ISequenceRef order = document.FindSequence(u"Order");
    TidyUp(document, shots.interview, order);
    ExpectTimecode(document, order);
    const ISequenceRef version = MakeVersion(document, order, u"Order 2");
    document.Do(ISequenceEditorRef(version)->CreateLiftAction(4_s, 20_s));
    ExpectPictures(version, "0 Street 4 |");
    ReplaceByExport(document, order, inFolder + u"Order.wav");

    Document other = Document::Create(u"Another film", inPreviews);
    ImportScenes(other, other.AddBin(u"Scenes"), document.GetProject(), {u"Order", u"Speed"},
                 inFolder + u"Import.ktproj", inPreviews);
    const ISequenceRef scene = other.FindSequence(u"Order");
    ExpectPictures(scene, "0 Street 4 | 4 Interview 8 | 8 Harbour 12 | 12 Interview 16 | 16 Interview 20 |");
    const auto footageAt = [](const ISequenceRef& inSequence, const TickTime& inTime) {
        return IClipTrackItemRef(PictureAt(inSequence, inTime))->GetChildClip()->GetMasterClip();
    };
    Expect(footageAt(scene, 0_s) == footageAt(other.FindSequence(u"Speed"), 4_s), "footage that both scenes share");
    const IMasterClipRef own = other.Import(inFolder + kStreet.fileName, other.GetProject()->GetRootItem());
    other.Do(CreateAction(Replace{scene, PictureAt(scene, 0_s), own}));
    Expect(footageAt(scene, 0_s) == own && WhatIsSeen(scene, 1_s) == "Street 4", "footage that the project has");

    SurviveCrash(inFolder, inPreviews);
    OpenWithoutFootage(inFolder + u"Room.ktproj", inFolder + kStreet.fileName, inPreviews);
}
