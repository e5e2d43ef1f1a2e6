#include "Cuts.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Expect.h"
#include "RippleWithAll.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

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

} // namespace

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

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone();
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    return all->DeepClone();
}

void Paste(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClipboard,
           const TickTime& inTime)
{
    Place(ioDocument, inSequence, Edit::kOverwrite, inClipboard->DeepClone(), inTime);
}

bool IsFrozen(const IClipTrackRef& inTrack, const ITransitionTrackItemRef& inDissolve)
{
    const ITrackItemRef item(inDissolve);
    return item->GetEnd() > inTrack->GetOutgoingMediaLimit(inDissolve) ||
           item->GetStart() < inTrack->GetIncomingMediaLimit(inDissolve);
}
