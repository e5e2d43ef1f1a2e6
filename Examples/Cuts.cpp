#include "Cuts.h"

#include <algorithm>
#include <cmath>

#include "BE/Core/ICompoundAction.h"
#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "Footage.h"
#include "MoveInTime.h"
#include "RippleWithAll.h"
#include "Steps.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kTick = TickTime::TicksToTime(1);

// A picture that was placed without its sound still calls itself linked.
bool IsLinked(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return bool(inSequence->GetLink(inClip, /*search groups*/ true));
}

// What begins and ends in the part, and is not locked. Pictures bring their sound. Music on a track without a sync lock
// stays out.
ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetStart() >= inStart && clip->GetEnd() <= inEnd && !IsCompanion(inSequence, clip)) {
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
    const auto moveMarkers = [&]<class Markers>(Markers& markers, auto createMove) {
        std::vector<typename Markers::MarkerRef> all;
        markers.GetMarkers(all);
        for (const auto& marker : all)
            if (marker->GetTime() >= inStart && marker->GetTime() < inEnd)
                transaction.AddAction((markers.*createMove)(marker, marker->GetTime() + inOffset));
    };
    moveMarkers(*IMarkerOwnerRef(inSequence)->GetMarkers(), &IMarkers::CreateMoveMarkerAction);
    moveMarkers(*IDVDMarkerOwnerRef(inSequence)->GetDVDMarkers(), &IDVDMarkers::CreateMoveDVDMarkerAction);
}

// The buttons of a disc lead to them. They have to stand in the order of their times.
void MoveChapterPoints(ITransaction& transaction, const ISequenceRef& inSequence,
                       const std::function<TickTime(const TickTime&)>& inFind)
{
    const IDVDLayoutTreeRef disc = inSequence->GetDVDLayoutTree();
    const IDVDChapterPointsRef points = disc ? disc->GetChapterPoints() : nullptr;
    if (!points) return;
    std::vector<IDVDChapterPointRef> before;
    constexpr ORX::UInt32 kAll = DVDMarkerTypes::kDVDMarkerType_Any;
    for (ORX::UInt32 i = 0; i < points->GetChapterPointCount(kAll); ++i)
        before.push_back(points->GetChapterPoint(i, kAll));
    for (const IDVDChapterPointRef& point : before)
        transaction.AddAction(
            SetAction<&IDVDChapterPoint::GetTime, &IDVDChapterPoint::SetTime>{point, inFind(point->GetTime())});
    std::vector<IDVDChapterPointRef> after = before;
    std::ranges::stable_sort(after, {}, &IDVDChapterPoint::GetTime);
    const auto arrange = [points](const std::vector<IDVDChapterPointRef>& order) {
        for (const IDVDChapterPointRef& point : order) points->RemoveChapterPoint(point);
        for (const IDVDChapterPointRef& point : order) points->AddChapterPoint(point);
    };
    transaction.AddUndoable([=] { arrange(after); }, [=] { arrange(before); });
}

// Sound that begins before its picture, or runs on after it, goes back to the edge of that. The neighbour gets its own
// sound back, unless its recorder was started late.
void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide)
{
    const ISequenceEditorRef editor(inSequence);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const auto getEdge = [&](const ITrackItemRef& item) { return isTail ? item->GetEnd() : item->GetStart(); };
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime way = getEdge(inPicture) - getEdge(item);
        if (isTail ? way >= 0_s : way <= 0_s) continue;
        const ITrackItemRef neighbour = PictureAt(inSequence, isTail ? getEdge(inPicture) : getEdge(inPicture) - kTick);
        const bool isGap = !IClipTrackItemRef(neighbour);
        if (!isGap && !IsLinked(inSequence, neighbour)) continue; // it has no sound that could come back
        const TickTime possible = editor->QueryRoll(SelectOne(item), inSide, way, false, kMediaType_Audio, nullptr);
        const bool hasSound = !isGap && std::abs((way - possible).ToSeconds()) < 0.001;
        transaction.AddAction(hasSound ? editor->CreateRollAction(SelectOne(item), inSide, way)
                                       : editor->CreateTrimAction(SelectOne(item), inSide, way, {}));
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

// The shots are cut at the time, on the lowest track of pictures and on those where their sounds lie. Music can lie
// there, too. It stays whole, and is known by its footage, which has no pictures.
std::vector<ITrackRef> CutShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    std::vector<ITrackRef> tracks;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetMediaType() != kMediaType_Video || clip->GetTrackIndex() > 0) continue;
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, clip)))
            if (const ITrackRef track = TrackOf(inSequence, item); std::ranges::find(tracks, track) == tracks.end())
                tracks.push_back(track);
    }
    std::erase_if(tracks, [&](const ITrackRef& track) {
        const IClipTrackItemRef clip(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime));
        return clip && !clip->GetChildClip()->GetMasterClip()->ContainsMedia(kMediaType_Video);
    });
    CutAlong(transaction, inSequence, tracks, inTime);
    return tracks;
}

// Sound that does not begin with its picture, which has got another speed: what it plays is now due at another time.
// Behind other sound it keeps its start, if it has the footage. Behind a gap it moves: its recorder was started late.
void KeepInStep(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inSound,
                const TickTime& inOffset)
{
    const ISequenceEditorRef editor(inSequence);
    const ITrackItemSelectionRef sound = SelectOne(inSound);
    const IClipTrackRef track(TrackOf(inSequence, inSound));
    TickTime move = inOffset;
    move.AlignToFrame(inSequence->GetVideoFrameRate());
    if (move < inOffset) move += TickTime(1, inSequence->GetVideoFrameRate());
    if (IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, inSound->GetStart() - kTick)))
        move -= editor->QuerySlip(sound, move, kMediaType_Video, /*feedback*/ nullptr);

    if (move > 0_s) transaction.AddAction(editor->CreateTrimAction(sound, kSequenceTrimType_Head, move, {}));
    transaction.AddAction(editor->CreateSlipAction(sound, inOffset));
    if (move >= 0_s) return;
    move = editor->QueryTrim(sound, kSequenceTrimType_Head, move, {}, kMediaType_Video, /*feedback*/ nullptr);
    transaction.AddAction(editor->CreateTrimAction(sound, kSequenceTrimType_Head, move, {}));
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
    TickTime from = mStart, to = mEnd, place = mPlace; // marks and a mouse lie between two pictures
    for (TickTime* time : {&from, &to, &place}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    const ITrackItemRef target = PictureAt(mSequence, place);
    if (target->GetEnd() == kTrackTime_Max) place = target->GetStart(); // not behind the film
    Expect(from < to, "a picture of the film between the marks");
    Expect(place < from || place > to, "another place");
    const TickTime start = std::min(from, place), end = std::max(to, place), cut = place < from ? from : to;
    ExpectUnlockedShots(mSequence, start);
    for (const TickTime& time : {start, cut, end}) CutAlong(transaction, mSequence, mAlong, time);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence);
    for (const TickTime& time : {start, cut, end}) PartShots(transaction, mSequence, time);

    const TickTime length = GetLengthOfClips(mSequence);
    constexpr TickTime kAway = 1'001'000_s; // in nobody's way, and whole pictures at each frame rate
    MovePart(transaction, mSequence, start, cut, kAway);
    MovePart(transaction, mSequence, cut, end, start - cut);
    MovePart(transaction, mSequence, start + kAway, cut + kAway, end - cut - kAway);
    ExpectAllOfClips(mSequence, length);
    const auto find = [&](const TickTime& time) {
        if (time < start || time >= end) return time;
        return time < cut ? time + end - cut : time + start - cut;
    };
    MoveChapterPoints(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
}

void DeleteAndCloseUp::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, end = mEnd; // marks that were set by ear lie between two pictures
    for (TickTime* time : {&start, &end}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    Expect(start < end, "a picture of the film between the marks");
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
    transaction.AddAction(RippleWithAll{mSequence, IActionRef(remove), end, /*black is wanted*/ false, start - end});
}

void DeleteBars::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, length = mLength + TickTime(1, mSequence->GetVideoFrameRate()) / 2; // the nearest picture
    for (TickTime* time : {&start, &length}) time->AlignToFrame(mSequence->GetVideoFrameRate());
    const IClipTrackRef track(TrackOf(mSequence, mSong));
    const IMasterClipRef song = FootageOf(mSong);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, start + length});
    const ISequenceEditorRef editor(mSequence);
    const TickTime offset = length - mLength;
    IClipTrackItemRef piece(track->GetItemAt(kTrackItemType_Clip, start));
    while (piece && piece->GetChildClip()->GetMasterClip() == song) {
        const ITrackItemSelectionRef alone = SelectOne(ITrackItemRef(piece));
        const TickTime end = ITrackItemRef(piece)->GetEnd();
        const TickTime missing = editor->QuerySlip(alone, offset, kMediaType_Any, /*feedback*/ nullptr) - offset;
        if (missing > 0_s) transaction.AddAction(editor->CreateTrimAction(alone, kSequenceTrimType_Tail, -missing, {}));
        transaction.AddAction(editor->CreateSlipAction(alone, offset));
        piece = IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, end));
    }
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    const TickTime start = mPicture->GetStart();
    Expect(PictureAt(mSequence, start) == mPicture, "a shot of the film that is still there");
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, mPicture->GetEnd(), mAlong});
}

void ChangeSpeed::Commit(ITransaction& transaction) const
{
    ExpectUnlockedShots(mSequence, mPicture->GetStart());
    for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mPicture)))
        Expect(item->GetStart() < mPicture->GetEnd() && item->GetEnd() > mPicture->GetStart(),
               "sound that meets its picture");
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        RollSoundBack(transaction, mSequence, mPicture, side);
    PartSpeech(transaction, mSequence, mPicture->GetEnd());
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef shot = SelectShot(mSequence, mPicture);
    const double ratio = ClipOf(mPicture)->GetPlaybackSpeed() / mSpeed;
    const TickTime start = mPicture->GetStart(), oldLength = mPicture->GetDuration();
    TickTime length = oldLength * ratio;
    length.AlignToFrame(mSequence->GetVideoFrameRate());

    // A clip gets no faster than its footage allows at its length, so it gets its new length first. That removes the
    // notes in the piece by which the shot gets shorter. So they leave it before, or enter the new piece afterwards.
    if (ratio < 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);
    const ITrackItemSelectionRef all = ratio < 1 ? SelectWithSpeech(transaction, mSequence, mPicture) : shot;
    for (const ITrackItemRef& item : ItemsOf(all)) Expect(item->GetDuration() > oldLength - length, "enough footage");
    const IActionRef trim = editor->CreateTrimAction(all, kSequenceTrimType_Tail, length - oldLength, {.ripple = true});
    transaction.AddAction(RippleWithAll{mSequence, trim, start + oldLength});
    if (ratio > 1) StretchNotes(transaction, mSequence, start, oldLength, ratio);

    for (const ITrackItemRef& item : ItemsOf(shot)) {
        transaction.AddAction(IClipTrackItemRef(item)->CreateSetPlaybackSpeedAction(mSpeed));
        const TickTime delay = item->GetStart() - start;
        if (delay != 0_s) KeepInStep(transaction, mSequence, item, delay * (ratio - 1));
    }
    LandCompanions(transaction, mSequence, companions, [&](const TickTime& time) {
        if (time < start) return time;
        if (time >= start + oldLength) return time + length - oldLength;
        return start + std::min((time - start) * ratio, length - TickTime(1, mSequence->GetVideoFrameRate()));
    });
}

void FollowNarration::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate();
    TickTime change = mChange > 0_s ? mChange + TickTime(1, rate) - kTick : mChange; // room for the whole sentence
    change.AlignToFrame(rate);
    // Speech ends between two pictures. If it ends with a shot, that one gets longer, and not the next one.
    TickTime end = mEnd;
    end.AlignToFrame(rate);
    const ITrackItemRef shot = PictureAt(mSequence, end - kTick);
    const TickTime cut = shot->GetEnd();

    // A next sentence can be grouped with the shot. It moves, too, but a ding on another track stays on its picture.
    const TickTime newEnd = mEnd + std::min(mChange, 0_s); // a shorter sentence has been trimmed already
    const ITrackItemGroup::Items clips = ClipsOf(mSequence);
    const auto isNextSentence = [&](const ITrackItemRef& clip) {
        return IsCompanion(mSequence, clip) && clip->GetMediaType() == kMediaType_Audio &&
               std::ranges::any_of(clips, [&](const ITrackItemRef& sentence) {
                   return TrackOf(mSequence, sentence) == TrackOf(mSequence, clip) &&
                          sentence->GetEnd() > newEnd - TickTime(1, rate) && sentence->GetEnd() <= mEnd;
               });
    };
    const ITrackItemSelectionRef later = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : clips)
        if (clip->GetStart() >= mEnd && clip->GetStart() < cut &&
            (!BelongsToShot(mSequence, clip) || isNextSentence(clip)))
            later->AddItem(clip);
    const auto moveLater = [&] {
        const ITrackItemSelectionRef clips = ISequenceEditorRef(mSequence)->CopyExpandedSelection(later);
        if (ItemsOf(clips).empty()) return;
        const TickTime length = GetLengthOfClips(mSequence);
        MoveInTime(transaction, mSequence, clips, change);
        ExpectAllOfClips(mSequence, length);
    };
    if (change < 0_s) moveLater();
    transaction.AddAction(CreateRippleTrim(mSequence, shot, kSequenceTrimType_Tail, change));
    Expect(shot->GetEnd() == cut + change, "enough footage");
    if (change > 0_s) moveLater();
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    if (const ITrackItemRef next = PictureAt(inSequence, inTime); next->GetStart() == inTime) {
        if (IClipTrackItemRef(next)) RollSoundBack(transaction, inSequence, next, kSequenceTrimType_Head);
        const ITrackItemRef previous = inTime > 0_s ? PictureAt(inSequence, inTime - kTick) : nullptr;
        if (IClipTrackItemRef(previous)) RollSoundBack(transaction, inSequence, previous, kSequenceTrimType_Tail);
    }
    CutShots(transaction, inSequence, inTime);
}

ITrackItemSelectionRef SelectWithSpeech(ITransaction& transaction, const ISequenceRef& inSequence,
                                        const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef shot = SelectShot(inSequence, inClip);
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd();
    if (PictureAt(inSequence, start) != inClip || IsLinked(inSequence, inClip)) return shot;
    CutShots(transaction, inSequence, end);
    for (const ITrackRef& track : CutShots(transaction, inSequence, start)) {
        IClipTrack::ItemList sounds;
        if (track->GetMediaType() == kMediaType_Audio)
            IClipTrackRef(track)->GetItemsInRange(kTrackItemType_Clip, start, end, sounds);
        for (const ITrackItemRef& sound : sounds)
            if (sound->GetType() == kTrackItemType_Clip && !IsLinked(inSequence, sound)) shot->AddItem(sound);
    }
    return shot;
}

void PartSpeech(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    const ITrackItemRef next = PictureAt(inSequence, inTime); // or a gap
    if (IClipTrackItemRef(next) && !IsLinked(inSequence, next)) CutShots(transaction, inSequence, inTime);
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
