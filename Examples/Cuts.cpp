#include "Cuts.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "Expect.h"
#include "Footage.h"
#include "RippleWithAll.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kTick = TickTime::TicksToTime(1);

TickTime GetLengthOfClips(const ISequenceRef& inSequence)
{
    TickTime length;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) length += clip->GetDuration();
    return length;
}

// What begins and ends in the part, and is not locked. Pictures bring their sound. Music on a track without a sync lock
// stays out.
ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetStart() >= inStart && clip->GetEnd() <= inEnd) {
            if (const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true))
                part->AddLink(link);
            else if (clip->GetMediaType() == kMediaType_Video || TrackOf(inSequence, clip)->IsSyncLocked())
                part->AddItem(clip);
        }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

// With its notes.
void MovePart(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd,
              const TickTime& inOffset)
{
    const ITrackItemSelectionRef part = SelectPart(inSequence, inStart, inEnd);
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        transaction.AddAction(
            ISequenceEditorRef(inSequence)
                ->CreateMoveItemsAction(part, inOffset, 0, 0, /*insert*/ false, false, false, false, kMediaType_Video));
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> all;
    markers->GetMarkers(all);
    for (const IMarkerRef& marker : all)
        if (marker->GetTime() >= inStart && marker->GetTime() < inEnd)
            transaction.AddAction(markers->CreateMoveMarkerAction(marker, marker->GetTime() + inOffset));
}

// Sound that begins before its picture, or runs on after it, goes back to the edge of that. The neighbour gets its own
// sound back.
void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide)
{
    const ISequenceEditorRef editor(inSequence);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const auto getEdge = [&](const ITrackItemRef& item) { return isTail ? item->GetEnd() : item->GetStart(); };
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime way = getEdge(inPicture) - getEdge(item);
        if (isTail ? way >= 0_s : way <= 0_s) continue;
        const IClipTrackItemRef neighbour( // or a gap
            PictureAt(inSequence, isTail ? getEdge(inPicture) : getEdge(inPicture) - kTick));
        Expect(!neighbour || neighbour->IsLinked(), "sound of its own with each picture");
        transaction.AddAction(neighbour ? editor->CreateRollAction(SelectOne(item), inSide, way)
                                        : editor->CreateTrimAction(SelectOne(item), inSide, way, {}));
    }
}

// Speech of another shot runs across the time, under a picture that is cut there. So it is cut, too, and the piece that
// lies under its own picture stays linked with that.
void CutSound(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
              const TickTime& inTime)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef shot = SelectOne(inPicture);
    bool isNewLink = false;
    for (ITrackItemRef item : ItemsOf(SelectShot(inSequence, inPicture))) {
        if (item == inPicture) continue;
        if (item->GetStart() < inTime && item->GetEnd() > inTime) {
            transaction.AddAction(editor->CreateRazorTrackAction(kMediaType_Audio, item->GetTrackIndex(), inTime,
                                                                 /*linked items*/ false, kMediaType_Video));
            isNewLink = inPicture->GetStart() >= inTime; // or the first piece has kept it
            if (isNewLink) item = IClipTrackRef(TrackOf(inSequence, item))->GetItemAt(kTrackItemType_Clip, inTime);
        }
        shot->AddItem(item);
    }
    if (!isNewLink) return;
    transaction.AddAction(editor->CreateUnlinkAction(inSequence->GetLink(inPicture, /*search groups*/ true)));
    transaction.AddAction(editor->CreateLinkAction(shot));
}

// Such a cut leaves a piece of speech without a picture. It lies among the sounds of the shots, and is cut with them.
void CutRest(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
             const TickTime& inTime)
{
    for (const ITrackItemRef& own : ItemsOf(SelectShot(inSequence, inPicture))) {
        if (own->GetMediaType() != kMediaType_Audio) continue;
        const IClipTrackItemRef rest(IClipTrackRef(TrackOf(inSequence, own))->GetItemAt(kTrackItemType_Clip, inTime));
        if (rest && !rest->IsLinked())
            transaction.AddAction(ISequenceEditorRef(inSequence)
                                      ->CreateRazorTrackAction(kMediaType_Audio, own->GetTrackIndex(), inTime,
                                                               /*linked items*/ false, kMediaType_Video));
    }
}

void CutAlong(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
              const TickTime& inTime)
{
    for (const ITrackRef& track : inTracks)
        transaction.AddAction(ISequenceEditorRef(inSequence)
                                  ->CreateRazorTrackAction(track->GetMediaType(), track->GetIndex(), inTime,
                                                           /*linked items*/ true, kMediaType_Video));
}

// Where a picture was laid over a shot on the same track, the speech of the shot runs on below. It would stay behind.
void ExpectPartedSpeech(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate()); // a cut falls on the nearest one
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetMediaType() != kMediaType_Audio || !IClipTrackItemRef(clip)->IsLinked()) continue;
        if (clip->GetStart() > inTime - frame || clip->GetEnd() < inTime + frame) continue;
        for (const ITrackItemRef& partner : ItemsOf(SelectShot(inSequence, clip)))
            Expect(partner->GetMediaType() != kMediaType_Video || partner->GetTrackIndex() > 0,
                   "sound of its own with each picture");
    }
}

// The notes of a shot stay on their pictures when it lasts longer or shorter.
void StretchNotes(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                  const TickTime& inLength, double inRatio)
{
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> all;
    markers->GetMarkers(all);
    if (inRatio > 1) std::ranges::reverse(all); // no two may ever begin at the same time
    for (const IMarkerRef& marker : all)
        if (const TickTime offset = marker->GetTime() - inStart; offset >= 0_s && offset < inLength)
            transaction.AddAction(markers->CreateMoveMarkerAction(marker, inStart + offset * inRatio));
}

} // namespace

// The part changes places with what lies between it and the new place. Nothing else moves.
void MoveAndCloseUp::Commit(ITransaction& transaction) const
{
    const ITrackItemRef target = PictureAt(mSequence, mPlace);
    const TickTime place = target->GetEnd() == kTrackTime_Max ? target->GetStart() : mPlace; // not behind the film
    Expect(place < mStart || place > mEnd, "another place");
    const TickTime start = std::min(mStart, place), end = std::max(mEnd, place), cut = place < mStart ? mStart : mEnd;
    ExpectUnlockedShots(mSequence, start);
    for (const TickTime& time : {start, cut, end}) {
        PartShots(transaction, mSequence, time);
        CutAlong(transaction, mSequence, mAlong, time);
    }

    const TickTime length = GetLengthOfClips(mSequence);
    constexpr TickTime kAway = 1'001'000_s; // in nobody's way, and whole pictures at each frame rate
    MovePart(transaction, mSequence, start, cut, kAway);
    MovePart(transaction, mSequence, cut, end, start - cut);
    MovePart(transaction, mSequence, start + kAway, cut + kAway, end - cut - kAway);
    Expect(GetLengthOfClips(mSequence) == length, "room on all tracks"); // or a clip would be covered
}

void DeleteAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, end = mEnd; // marks that were set by ear lie between two pictures
    for (TickTime* time : {&start, &end}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    ExpectUnlockedShots(mSequence, start);
    for (const TickTime& time : {start, end}) {
        PartShots(transaction, mSequence, time);
        CutAlong(transaction, mSequence, mAlong, time);
    }
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef part = SelectPart(mSequence, start, end);
    const ICompoundActionRef remove = CreateCompoundAction();
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        remove->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    remove->AddAction(editor->CreateExtractTrackAction(kMediaType_Video, 0, start, end));
    transaction.AddAction(RippleWithAll{mSequence, IActionRef(remove), end});
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart();
    Expect(PictureAt(mSequence, start) == mPicture, "a shot of the film that is still there");
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, mPicture->GetEnd()});
}

void ChangeSpeed::Commit(ITransaction& transaction) const
{
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        RollSoundBack(transaction, mSequence, mPicture, side);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mPicture);
    const double ratio = ClipOf(mPicture)->GetPlaybackSpeed() / mSpeed;
    const TickTime start = mPicture->GetStart(), oldLength = mPicture->GetDuration();
    TickTime length = oldLength * ratio;
    length.AlignToFrame(mSequence->GetVideoFrameRate());

    // A clip gets no faster than its footage allows at its length, so it gets its new length first. That removes the
    // notes in the piece by which the shot gets shorter. So they leave it before, or enter the new piece afterwards.
    if (ratio < 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);
    for (const ITrackItemRef& item : ItemsOf(shot))
        Expect(item->GetDuration() > oldLength - length, "sound that is long enough");
    const IActionRef trim =
        editor->CreateTrimAction(shot, kSequenceTrimType_Tail, length - oldLength, {.ripple = true});
    transaction.AddAction(RippleWithAll{mSequence, trim, start + oldLength});
    if (ratio > 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);

    for (const ITrackItemRef& item : ItemsOf(shot)) {
        transaction.AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(mSpeed));
        const TickTime delay = item->GetStart() - start; // of sound that begins after its picture
        if (delay != 0_s)
            transaction.AddAction(editor->CreateSlipAction(SelectOne(item), delay * (ratio - 1))); // back in step
    }
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    const ITrackItemRef shot = PictureAt(inSequence, inTime); // or a gap
    const bool isCut = shot->GetStart() < inTime;
    const ITrackItemRef next = isCut ? PictureAt(inSequence, shot->GetEnd()) : shot;
    const ITrackItemRef previous = shot->GetStart() > 0_s ? PictureAt(inSequence, shot->GetStart() - kTick) : nullptr;
    if (isCut) {
        if (IClipTrackItemRef(shot)) CutRest(transaction, inSequence, shot, inTime);
        if (IClipTrackItemRef(shot) && IClipTrackItemRef(shot)->IsLinked()) // or speech runs on below a picture
            for (const ITrackItemRef& neighbour : {previous, next})
                if (IClipTrackItemRef(neighbour)) CutSound(transaction, inSequence, neighbour, inTime);
        transaction.AddAction(
            ISequenceEditorRef(inSequence)
                ->CreateRazorTrackAction(kMediaType_Video, 0, inTime, /*its sound, too*/ true, kMediaType_Video));
    } else {
        if (IClipTrackItemRef(next)) RollSoundBack(transaction, inSequence, next, kSequenceTrimType_Head);
        if (IClipTrackItemRef(previous)) RollSoundBack(transaction, inSequence, previous, kSequenceTrimType_Tail);
    }
    ExpectPartedSpeech(inSequence, inTime);
}

ITrackItemSelectionRef Copy(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inSelection)
{
    const ITrackItemSelectionRef all = inSelection->Clone(); // CopyExpandedSelection would leave out what is locked
    inSequence->AddTransitionsToSelection(all);
    inSequence->SyncSelectionLinksAndGroups(all);
    return all->DeepClone();
}

void Paste(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClipboard,
           const TickTime& inTime)
{
    const ITrackItemSelectionRef copies = inClipboard->DeepClone(); // the items themselves go on the tracks
    ITrackItemGroup::Items pictures;
    ITrackItemGroupRef(copies)->GetItemsOfMediaType(kMediaType_Video, pictures);
    const TickTime start = ITrackItemGroupRef(copies)->GetStart();
    const TickTime lead = pictures.empty() ? 0_s : pictures.front()->GetStart() - start; // of sound that begins earlier
    Place(ioDocument, inSequence, Edit::kOverwrite, copies, std::max(inTime - lead, 0_s));
}

bool IsFrozen(const IClipTrackRef& inTrack, const ITransitionTrackItemRef& inDissolve)
{
    const ITrackItemRef item(inDissolve);
    return item->GetEnd() > inTrack->GetOutgoingMediaLimit(inDissolve) ||
           item->GetStart() < inTrack->GetIncomingMediaLimit(inDissolve);
}
