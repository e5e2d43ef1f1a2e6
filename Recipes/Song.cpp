#include "Song.h"

#include <algorithm>

#include "Clips.h"
#include "Crossfade.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

ITrackRef GetTrackOfSound(const ISequenceRef& inFilm, int inTrack)
{
    return ITrackRef(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(inTrack));
}

void ClearSongFrom(ITransaction& transaction, const ISequenceRef& inFilm, int inTrack, const TickTime& inTime)
{
    if (const TickTime end = GetTrackOfSound(inFilm, inTrack)->GetEnd(); end > inTime)
        transaction.AddAction(
            ISequenceEditorRef(inFilm)->CreateLiftTrackAction(kMediaType_Audio, inTrack, inTime, end));
}

void AddSong(ITransaction& transaction, const ISequenceRef& inFilm, int inTrack, const ITrackItemSelectionRef& inSong,
             const TickTime& inTime)
{
    const ITrackItemRef first = ItemsOf(inSong).front();
    transaction.AddAction(ISequenceEditorRef(inFilm)->CreateAddItemsActionWithoutTargets(
        inSong, inTime - first->GetStart(), 0, inTrack - int(first->GetTrackIndex()), /*insert*/ false, false, false,
        kMediaType_Audio));
}

// A copy of a clip that may have been cut off.
ITrackItemSelectionRef CopyWholeSong(const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef song = SelectOne(inClip)->DeepClone();
    const ITrackItemRef copy = ItemsOf(song).front();
    const IClipRef clip = ClipOf(copy);
    const TickTime end = clip->GetCurrentSourceDuration();
    ExecuteActionWithoutUndoOrNotification(clip->CreateSetOutPointAction(end));
    ExecuteActionWithoutUndoOrNotification(copy->CreateSetEndAction(copy->GetStart() + end - clip->GetInPoint()));
    return song;
}

// The last song on the track, and all its repetitions. What lies before them is other music.
ITrackItemGroup::Items FindLastSong(const ITrackRef& inTrack)
{
    IClipTrack::ItemList items;
    IClipTrackRef(inTrack)->GetItems(kTrackItemType_Clip, items);
    ITrackItemGroup::Items song;
    for (const ITrackItemRef& item : items) {
        if (!IClipTrackItemRef(item)) continue; // a gap
        const bool goesOn = !song.empty() && song.back()->GetEnd() == item->GetStart() &&
                            ClipOf(song.back())->GetContent() == ClipOf(item)->GetContent() &&
                            ClipOf(song.back())->GetInPoint() == ClipOf(item)->GetInPoint();
        if (!goesOn) song.clear();
        song.push_back(item);
    }
    return song;
}

// The last clip gets longer or shorter. So all music before it stays as it is, and so do its own effects.
void EndSongWithFilm(ITransaction& transaction, const ISequenceRef& inFilm, int inTrack)
{
    const TickTime end = GetEndOf(inFilm, kMediaType_Video);
    const ITrackRef track = GetTrackOfSound(inFilm, inTrack);
    const ITrackItemGroup::Items song = FindLastSong(track);
    if (song.empty() || song.front()->GetStart() >= end) return;

    const ISequenceEditorRef editor(inFilm);
    const bool isLocked = track->IsLocked();
    transaction.AddAction(track->CreateSetLockedAction(false));
    if (const TickTime oldEnd = track->GetEnd(); oldEnd < end) {
        const ITrackItemRef last = song.back(), fade = IClipTrackRef(track)->GetItemAt(
                                                    kTrackItemType_Transition, oldEnd - TickTime::TicksToTime(1));
        if (ITransitionTrackItemRef(fade))
            transaction.AddAction(editor->CreateRemoveItemsAction(SelectOne(fade), false));
        const ITrackItemSelectionRef whole = CopyWholeSong(last);
        const TickTime length = ItemsOf(whole).front()->GetDuration(), rest = length - last->GetDuration();
        if (rest > kTime_Zero)
            transaction.AddAction(
                editor->CreateTrimAction(SelectOne(last), kSequenceTrimType_Tail, rest, TrimOptions()));
        for (TickTime time = track->GetEnd(); time < end; time += length)
            AddSong(transaction, inFilm, inTrack, whole->DeepClone(), time);
    }
    ClearSongFrom(transaction, inFilm, inTrack, end);
    const auto fade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(100), TickTime(1.0), 1);
    transaction.AddAction(editor->CreateAddTransitionAction(fade, inTrack, end, /*one-sided*/ true, kMediaType_Audio));
    transaction.AddAction(track->CreateSetLockedAction(isLocked));
}

} // namespace

// The song is taken from the film, and not kept beside it. So it is the right one after an undo and a load, too.
void EditWithSong::Commit(ITransaction& transaction) const
{
    const ITrackRef track = GetTrackOfSound(mFilm, mTrack);
    const TickTime oldEnd = GetEndOf(mFilm, kMediaType_Video);
    const bool goesOn = track->GetEnd() >= oldEnd; // or the user wants it to end earlier
    transaction.AddAction(mEdit);
    const TickTime end = GetEndOf(mFilm, kMediaType_Video);
    if (track->GetEnd() > end || (goesOn && end > oldEnd && track->GetEnd() < end))
        EndSongWithFilm(transaction, mFilm, mTrack);
}

void ChooseSong::Commit(ITransaction& transaction) const
{
    const ITrackRef track = GetTrackOfSound(mFilm, kSongTrack);
    transaction.AddAction(track->CreateSetLockedAction(false));
    ClearSongFrom(transaction, mFilm, kSongTrack, kTime_Zero);
    AddSong(transaction, mFilm, kSongTrack, mSong, kTime_Zero);
    EndSongWithFilm(transaction, mFilm, kSongTrack);
    transaction.AddAction(track->CreateSetLockedAction(true)); // or the next edit cuts it
}
