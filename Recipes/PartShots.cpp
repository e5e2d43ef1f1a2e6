#include "PartShots.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"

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
    const ITrackItemGroupRef group = inSequence->GetGroup(inPicture);
    return !group || !group->ContainsMediaType(kMediaType_Audio);
}

// The next shot that has sound, or a gap.
static ITrackItemRef FindSpeaker(const ISequenceRef& inSequence, const TickTime& inTime, SequenceTrimType inSide)
{
    ITrackItemRef shot = PictureBeside(inSequence, inTime, inSide);
    while (IsSilent(inSequence, shot)) shot = PictureBeside(inSequence, EdgeOf(shot, inSide), inSide);
    return shot;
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
        if (!isBeyond(edge, cut)) continue;
        TrimOne(transaction, inSequence, item, inSide, cut - edge);
        const IClipTrackItemRef face(next); // or a photo with a voice, or with applause
        const bool isOverFace = face && face->IsLinked() && isBeyond(edge, EdgeOf(next, other));
        if (outWords)
            outWords->push_back({inPicture, item, edge - cut, (isOverFace ? EdgeOf(next, other) : edge) - cut});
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
    for (const auto& [picture, sound, way, alone] : inWords) {
        const bool isTail = way > kTime_Zero;
        const SequenceTrimType side = isTail ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const ITrackItemRef next = FindSpeaker(inSequence, EdgeOf(picture, side), side);
        const TickTime room = (next ? EdgeOf(next, OtherSide(side)) : kTime_Zero) - EdgeOf(sound, side);
        const TickTime wish = isTail ? std::min(way, room) : std::max(way, room);
        const TickTime lost = alone - TrimOne(transaction, inSequence, sound, side, wish);
        Expect((isTail ? lost : -lost) <= rounding,
               "silent pictures beside " + NameOf(sound) + " for all of its words, or a shorter sound");
    }
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot)
{
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        if (!AreOneShot(inSequence, inShot, FindSpeaker(inSequence, EdgeOf(inShot, side), side)))
            RollSoundBack(transaction, inSequence, inShot, side);
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime, Words* outWords,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    const ITrackItemRef before = FindSpeaker(inSequence, inTime, kSequenceTrimType_Head);
    const ITrackItemRef behind = FindSpeaker(inSequence, inTime, kSequenceTrimType_Tail);
    if (!AreOneShot(inSequence, before, behind))
        for (const auto& [shot, side] : {std::pair(before, kSequenceTrimType_Tail), {behind, kSequenceTrimType_Head}})
            if (outWords || !shot || !IsSilent(inSequence, PictureBeside(inSequence, EdgeOf(shot, side), side)))
                RollSoundBack(transaction, inSequence, shot, side, outWords);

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
