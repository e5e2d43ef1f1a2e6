#include "TakeParts.h"

#include <algorithm>
#include <functional>
#include <map>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "Clipboard.h"
#include "Clips.h"
#include "Delete.h"
#include "Mixer.h"
#include "RippleWithAll.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

// The curve holds up to both ends of a part.
void CopyAutomation(const IComponentParamRef& inFrom, const IComponentParamRef& inTo, const std::vector<Part>& inParts,
                    const TickTime& inSample)
{
    if (inFrom->HasNoKeyframes()) return;
    const IComponentParamEditorRef editor(inTo);
    ExecuteActionWithoutUndoOrNotification(editor->CreateRemoveKeyframeRangeAction(kTime_Min, kTime_Max));
    for (const auto& [oldStart, newStart, length] : inParts) {
        const TickTime last = oldStart + length - inSample;
        std::vector<TickTime> times;
        inFrom->GetKeyframeTimes(oldStart, last, times);
        times.insert(times.end(), {oldStart, last});
        for (const TickTime& time : times) {
            const auto keyframe = inFrom->HasKeyframeAt(time) ? inFrom->GetKeyframeRefAtTime(time)->Clone()
                                                              : inFrom->GetStartKeyframe(); // it has the right type
            if (!inFrom->HasKeyframeAt(time)) inFrom->GetValueAtTime(time, nullptr, keyframe.get());
            keyframe->SetPosition(time + newStart - oldStart);
            ExecuteActionWithoutUndoOrNotification(editor->CreateAddKeyframeAction(keyframe));
        }
    }
}

// Sound that is added together with pictures would lose its place between two of them. So it comes alone, and is linked
// and grouped afterwards.
void Add(const ISequenceRef& inFilm, const ITrackItemSelectionRef& inPart, const TickTime& inOffset,
         const std::function<void(const IActionRef&)>& inExecute)
{
    std::map<kelcore::utility::Guid, ITrackItemSelectionRef> kinds;
    std::vector<ITrackItemSelectionRef> links, groups;
    for (const ITrackItemRef& item : ItemsOf(inPart)) {
        kinds.try_emplace(item->GetMediaType(), TrackItemSelectionFactory::CreateSelection());
        kinds[item->GetMediaType()]->AddItem(item);
        if (item->GetType() != kTrackItemType_Clip) continue; // a dissolve finds its clips by itself
        for (const auto& [partners, list] : {std::pair(inPart->FindLink(item, /*search groups*/ true), &links),
                                             std::pair(inPart->FindGroup(item), &groups)}) {
            ITrackItemGroup::Items items;
            if (partners) partners->GetItems(items);
            if (items.empty() || items.front() != item) continue; // once for all of them
            list->push_back(TrackItemSelectionFactory::CreateSelection());
            list->back()->AddItems(items);
        }
    }
    const ISequenceEditorRef editor(inFilm);
    for (const auto& [mediaType, items] : kinds)
        inExecute(editor->CreateAddItemsActionWithoutTargets(items, inOffset, 0, 0, /*insert*/ false, false, false,
                                                             mediaType));
    for (const ITrackItemSelectionRef& link : links) inExecute(editor->CreateLinkAction(link));
    for (const ITrackItemSelectionRef& group : groups) inExecute(editor->CreateGroupAction(group));
}

struct InsertScene {
    ISequenceRef mFilm;
    ITrackItemSelectionRef mClips;
    TickTime mStart, mLength;

    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(
            ISequenceEditorRef(mFilm)->CreateInsertAction(mStart, mStart + mLength, kMediaType_Video));
        Add(mFilm, mClips, mStart, [&](const IActionRef& action) { transaction.AddAction(action); });
    }
};

void CopyNotes(const IMarkersRef& inFrom, const IMarkersRef& inTo, const std::vector<Part>& inParts)
{
    constexpr TickTime kAway = TickTime(1'000'000.0); // no two may ever begin at the same time
    std::vector<IMarkerRef> notes;
    inFrom->GetMarkers(notes);
    ExecuteActionWithoutUndoOrNotification(inTo->CreateRemoveMarkersAction());
    for (const auto& [oldStart, newStart, length] : inParts)
        for (const IMarkerRef& note : notes) {
            if (note->GetTime() < oldStart || note->GetTime() >= oldStart + length) continue;
            const IMarkerRef copy = note->Clone();
            const TickTime time = note->GetTime() + newStart - oldStart;
            ExecuteActionWithoutUndoOrNotification(inTo->CreateAddMarkerAction(copy));
            ExecuteActionWithoutUndoOrNotification(inTo->CreateMoveMarkerAction(copy, time + kAway));
        }
    ExecuteActionWithoutUndoOrNotification(inTo->CreateOffsetMarkersWithNativeTimeAction(kTime_Zero - kAway));
}

ISequenceRef CopyUnlocked(const ISequenceRef& inSequence)
{
    const ISequenceRef copy = inSequence->CreateCopy();
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : copy->GetTrackGroup(mediaType)->CopyClipTracks())
            ExecuteActionWithoutUndoOrNotification(ITrackRef(track)->CreateSetLockedAction(false));
    return copy;
}

// It is in no project yet.
ISequenceRef JoinParts(const ISequenceRef& inFilm, const std::vector<Part>& inParts)
{
    std::vector<Part> parts = inParts; // marks that were set by ear lie between two pictures
    for (Part& part : parts)
        for (TickTime* time : {&part.oldStart, &part.newStart, &part.length})
            time->AlignToFrame(inFilm->GetVideoFrameRate());
    const ISequenceRef pieces = CopyUnlocked(inFilm), film = CopyUnlocked(inFilm);
    const ISequenceEditorRef knife(pieces), editor(film);
    ExecuteActionWithoutUndoOrNotification(editor->CreateLiftAction(kTime_Zero, film->GetEnd()));
    ExecuteActionWithoutUndoOrNotification(IDVDMarkerOwnerRef(film)->GetDVDMarkers()->CreateRemoveDVDMarkersAction());
    for (const auto& [oldStart, newStart, length] : parts) {
        const TickTime oldEnd = oldStart + length;
        for (const TickTime& time : {oldStart, oldEnd})
            ExecuteActionWithoutUndoOrNotification(knife->CreateRazorAction(time, kMediaType_Video));
        const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& clip : ClipsOf(pieces))
            if (clip->GetStart() >= oldStart && clip->GetEnd() <= oldEnd) part->AddItem(clip);
        Add(film, Copy(pieces, part), newStart - oldStart, ExecuteActionWithoutUndoOrNotification);
    }
    CopyNotes(IMarkerOwnerRef(inFilm)->GetMarkers(), IMarkerOwnerRef(film)->GetMarkers(), parts);
    const std::vector<IAudioTrackRef> from = TracksOf(inFilm), to = TracksOf(film);
    for (std::size_t track = 0; track < from.size(); ++track) {
        const std::vector<IComponentParamRef> old = ControlsOf(from[track]), copies = ControlsOf(to[track]);
        for (std::size_t i = 0; i < old.size(); ++i)
            CopyAutomation(old[i], copies[i], parts, TickTime(1, from[track]->GetFrameRate()));
    }
    return film;
}

} // namespace

ISequenceRef TakeParts(const ISequenceRef& inFilm, const std::vector<Part>& inParts, const UTF16String& inName)
{
    const ISequenceRef film = JoinParts(inFilm, inParts);
    ExecuteActionWithoutUndoOrNotification(film->CreateSetNameAction(inName));
    return film;
}

void RestoreScene::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, end = mEnd, oldStart = mOldStart, oldEnd = mOldEnd; // marks lie between two pictures
    for (TickTime* time : {&start, &end, &oldStart, &oldEnd}) time->AlignToFrame(mFilm->GetVideoFrameRate());
    const TickTime length = oldEnd - oldStart;
    const ISequenceRef scene = JoinParts(mOldFilm, {{oldStart, kTime_Zero, length}});
    std::vector<ITrackRef> tracks; // what runs across the scene is cut on all of them, or it would be heard twice
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : mFilm->GetTrackGroup(mediaType)->CopyClipTracks()) tracks.emplace_back(track);
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(scene))
        if (std::ranges::none_of(tracks, [&](const ITrackRef& track) {
                return track->IsLocked() && track->GetMediaType() == clip->GetMediaType() &&
                       track->GetIndex() == clip->GetTrackIndex();
            }))
            clips->AddItem(clip);

    transaction.AddAction(DeleteAndCloseUp{mFilm, start, end, tracks});
    const InsertScene insert{mFilm, Copy(scene, clips), start, length};
    transaction.AddAction(RippleWithAll{mFilm, CreateAction(insert), start});
}
