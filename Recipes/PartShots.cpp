#include "PartShots.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

TickTime EdgeOf(const ITrackItemRef& inItem, SequenceTrimType inSide)
{
    return inSide == kSequenceTrimType_Tail ? inItem->GetEnd() : inItem->GetStart();
}

SequenceTrimType OtherSide(SequenceTrimType inSide)
{
    return inSide == kSequenceTrimType_Tail ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
}

ITrackItemRef PictureBeside(const ISequenceRef& inSequence, const TickTime& inTime, SequenceTrimType inSide)
{
    return PictureAt(inSequence, inSide == kSequenceTrimType_Tail ? inTime : inTime - TickTime::TicksToTime(1));
}

TickTime TrimOne(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inItem,
                 SequenceTrimType inSide, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime way = editor->QueryTrim(SelectOne(inItem), inSide, inWish, {}, kMediaType_Any, nullptr);
    if (way != kTime_Zero) transaction.AddAction(editor->CreateTrimAction(SelectOne(inItem), inSide, way, {}));
    return way;
}

bool IsSilent(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    if (!IClipTrackItemRef(inPicture) || inSequence->GetLink(inPicture, /*search groups*/ true)) return false;
    return std::ranges::none_of(ItemsOf(inSequence->GetGroup(inPicture)), [&](const ITrackItemRef& item) {
        return item->GetMediaType() == kMediaType_Audio && item->GetStart() < inPicture->GetEnd() &&
               item->GetEnd() > inPicture->GetStart(); // a story can have several photos, and one can have moved away
    });
}

// The next shot that has sound, or a gap.
static ITrackItemRef FindSpeaker(const ISequenceRef& inSequence, const TickTime& inTime, SequenceTrimType inSide)
{
    ITrackItemRef shot = PictureBeside(inSequence, inTime, inSide);
    while (IsSilent(inSequence, shot)) shot = PictureBeside(inSequence, EdgeOf(shot, inSide), inSide);
    return shot;
}

// A photo that was laid over a speaker has cut his words where it ends, and another one lies over the rest.
static ITrackItemGroup::Items LiftNextPieces(ITransaction& transaction, const ISequenceRef& inSequence,
                                             const ITrackItemRef& inSound, SequenceTrimType inSide)
{
    ITrackItemGroup::Items pieces;
    const TickTime tick = TickTime::TicksToTime(inSide == kSequenceTrimType_Tail ? 0 : 1);
    for (ITrackItemRef last = inSound; EdgeOf(last, inSide) >= tick; pieces.push_back(last)) {
        last = IClipTrackRef(TrackOf(inSequence, last))->GetItemAt(kTrackItemType_Clip, EdgeOf(last, inSide) - tick);
        if (!AreOneShot(inSequence, inSound, last) || !ShotsOf(SelectShot(inSequence, last)).empty()) break;
    }
    for (const ITrackItemRef& piece : pieces) MoveInTime(transaction, inSequence, SelectOne(piece), kAway);
    return pieces;
}

//     V | A | B |          V | A | B |
//     A |  A  |B|    ->    A | A | B |
static void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                          SequenceTrimType inSide, Words* outWords = nullptr)
{
    if (!IClipTrackItemRef(inPicture)) return; // a gap
    const TickTime cut = EdgeOf(inPicture, inSide);
    const ITrackItemRef next = FindSpeaker(inSequence, cut, inSide);
    const SequenceTrimType other = OtherSide(inSide);
    const auto isBeyond = [&](const TickTime& time, const TickTime& edge) {
        return inSide == kSequenceTrimType_Tail ? time > edge : time < edge;
    };
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime edge = EdgeOf(item, inSide);
        if (item == inPicture || isBeyond(cut, edge)) continue;
        const ITrackItemGroup::Items pieces =
            outWords ? LiftNextPieces(transaction, inSequence, item, inSide) : ITrackItemGroup::Items();
        if (edge == cut && pieces.empty()) continue;
        Expect(isBeyond(cut, EdgeOf(item, other)), "sound that meets its picture");
        TrimOne(transaction, inSequence, item, inSide, cut - edge);
        const IClipTrackItemRef face(next); // or a photo with a voice, or with applause
        const bool isOverFace = face && face->IsLinked() && isBeyond(edge, EdgeOf(next, other));
        if (outWords)
            outWords->push_back(
                {inPicture, item, inSide, edge - cut, (isOverFace ? EdgeOf(next, other) : edge) - cut, pieces});
        if (!isOverFace) continue;
        for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, next))) // if it was cut off there
            if (EdgeOf(sound, other) == edge)
                TrimOne(transaction, inSequence, sound, other, EdgeOf(next, other) - edge);
    }
}

//     V | A | Photo | B |          V | A | Photo | B |
//     A | A |       | B |    ->    A |  A  |     | B |
void RunOn(ITransaction& transaction, const ISequenceRef& inSequence, const Words& inWords)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    for (const auto& [picture, sound, side, way, alone, pieces] : inWords) {
        const bool isTail = side == kSequenceTrimType_Tail;
        const ITrackItemRef next = FindSpeaker(inSequence, EdgeOf(picture, side), side);
        const TickTime limit = next ? EdgeOf(next, OtherSide(side)) : kTime_Zero, room = limit - EdgeOf(sound, side);
        const TickTime wish = isTail ? std::min(way, room) : std::max(way, room);
        const TickTime lost = alone - TrimOne(transaction, inSequence, sound, side, wish);
        bool hasRoom = (isTail ? lost : -lost) <= rounding;
        for (TickTime edge = EdgeOf(sound, side); const ITrackItemRef& piece : pieces) {
            const TickTime start = isTail ? edge : edge - piece->GetDuration();
            edge = isTail ? edge + piece->GetDuration() : start;
            hasRoom = hasRoom && (isTail ? edge - limit : limit - edge) <= rounding;
            if (hasRoom) Land(transaction, inSequence, SelectOne(piece), start);
        }
        Expect(hasRoom, "silent pictures beside " + NameOf(sound) + " for all of its words, or a shorter sound");
    }
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot)
{
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        if (!AreOneShot(inSequence, inShot, FindSpeaker(inSequence, EdgeOf(inShot, side), side)))
            RollSoundBack(transaction, inSequence, inShot, side);
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inCut, Words* outWords)
{
    const ITrackItemRef before = FindSpeaker(inSequence, inCut, kSequenceTrimType_Head);
    const ITrackItemRef behind = FindSpeaker(inSequence, inCut, kSequenceTrimType_Tail);
    if (AreOneShot(inSequence, before, behind)) return;
    ExpectOwnSound(inSequence, inCut);
    for (const auto& [shot, side] : {std::pair(before, kSequenceTrimType_Tail), {behind, kSequenceTrimType_Head}})
        if (outWords || !shot || !IsSilent(inSequence, PictureBeside(inSequence, EdgeOf(shot, side), side)))
            RollSoundBack(transaction, inSequence, shot, side, outWords);
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime, Words* outWords,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    TakeWordsBack(transaction, inSequence, inTime, outWords);
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inTime, inTime))
        if (IsOfShot(inSequence, clip)) CutTracks(transaction, inSequence, {TrackOf(inSequence, clip)}, inTime);
    if (!ShotsOf(inSequence).empty()) return;
    for (const ITrackItemRef& sound : MusicOf(inSequence)) // or speech, in a film of sound alone
        Expect(sound->GetStart() >= inTime || sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

void CutTracks(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
               const TickTime& inTime)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackRef& track : inTracks) {
        const ITrackItemRef clip = IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime);
        if (clip->GetStart() + rounding < inTime && clip->GetEnd() - rounding > inTime)
            transaction.AddAction(ISequenceEditorRef(inSequence)
                                      ->CreateRazorTrackAction(track->GetMediaType(), track->GetIndex(), inTime,
                                                               /*linked items*/ true, kMediaType_Video));
    }
}

} // namespace Recipes
