#include "Delete.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "CutWithWords.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A | B | C |  ->  | A | C |
void DeleteAndCloseUp::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate();   // marks that were set by ear lie between two pictures
    const ITrackItemGroup::Items shots = ShotsOf(mSequence); // none in a film of sound alone
    const TickTime last = shots.empty() ? mSequence->GetEnd() : shots.back()->GetEnd();
    const TickTime start = TickTime(mStart).AlignToFrame(rate),
                   mark = std::min(FindEndOfPart(mSequence, std::min(mEnd, last + TickTime(1.0))), last);
    const ITrackItemRef gone = PictureAt(mSequence, mark - TickTime::TicksToTime(1)), next = PictureAt(mSequence, mark);
    const auto isCut = [&](const ITrackItemRef& sound) { return sound->GetStart() < start; };
    const bool areWordsMarked = // the next one can be heard there
        IClipTrackItemRef(next) && std::ranges::any_of(ItemsOf(SelectShot(mSequence, next)), isCut);
    const TickTime end = areWordsMarked ? mark : CutWithWords(transaction, mSequence, mark, {true, true}, gone);
    Expect(start < end, "a picture of the film between the marks");
    for (const ITrackItemRef& shot : ShotsOf(SelectPart(mSequence, start, end)))
        TakeWordsBack(transaction, mSequence, shot);
    const ITrackItemRef shot = PictureAt(mSequence, end - TickTime::TicksToTime(1));
    const auto isSoft = [&](const ITrackItemRef& sound) {
        return sound->GetEnd() > end && sound->GetEnd() <= end + TickTime(0.5);
    };
    Words syllables; // of what goes
    if (IClipTrackItemRef(shot) && shot->GetEnd() == end &&
        std::ranges::any_of(ItemsOf(SelectShot(mSequence, shot)), isSoft))
        TakeWordsBack(transaction, mSequence, end, &syllables);
    for (const TickTime& time : {start, end}) PartShots(transaction, mSequence, time, /*words*/ nullptr, mAlong);
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef part = SelectPart(mSequence, start, end);
    const ICompoundActionRef remove = CreateCompoundAction();
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        remove->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    remove->AddAction(editor->CreateExtractTrackAction(kMediaType_Video, 0, start, end));
    transaction.AddAction(
        RippleWithAll{mSequence, IActionRef(remove), end, /*black is wanted*/ false, Change{start, end, start - end}});
    JoinWords(transaction, mSequence, start, start + TickTime(1, rate)); // they can belong to what follows
}

// How far the picture on a side of a photo can go on in its place: a face as far as it speaks on there, and another
// silent one over all of it, if both lie over the same words.
static TickTime ReachOver(const ISequenceRef& inSequence, const ITrackItemRef& inPhoto, SequenceTrimType inSide,
                          const std::vector<ITrackRef>& inAlong)
{
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd(), frame(1, inSequence->GetVideoFrameRate());
    const ITrackItemRef beside = ItemBeside(inSequence, inPhoto, inSide);
    TickTime reach = EdgeOf(inPhoto, inSide);
    for (const ITrackItemRef& words : ClipsOf(inSequence, start, end)) {
        if (!IClipTrackItemRef(beside) || !IsHeard(inSequence, words)) continue;
        if (std::ranges::count(inAlong, TrackOf(inSequence, words)) > 0) continue; // these are to go
        const auto isOver = [&](const ITrackItemRef& picture) {
            return GetShared(words, picture->GetStart(), picture->GetEnd()) >=
                   std::max(TickTime(1.0), picture->GetDuration() / 4);
        };
        const bool areStills = IsStill(FootageOf(beside)) && IsStill(FootageOf(inPhoto));
        const bool goesOn = inSide == kSequenceTrimType_Head && Hides(beside) && !Speaks(inSequence, beside) &&
                            IsOfShot(inSequence, words) && FindRest(beside) >= end - start;
        if (isOver(inPhoto) && isOver(beside) && (areStills || goesOn)) return EdgeOf(inPhoto, OtherSide(inSide));
        const bool isHis = AreOneShot(inSequence, beside, words) || // or he speaks into a recorder
                           ITrackItemGroupRef(SelectShot(inSequence, beside))->FindItem(words);
        if (isHis && words->GetStart() < reach + frame && words->GetEnd() > reach - frame)
            reach = std::clamp(EdgeOf(words, OtherSide(inSide)), start, end);
    }
    return reach;
}

// He speaks on in the next piece. Later edits would part picture and sound, if these were cut at different times.
static void CutSoundThere(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                          const TickTime& inCut)
{
    const ISequenceEditorRef editor(inSequence);
    for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inShot))) {
        if (sound->GetMediaType() != kMediaType_Audio ||
            !AreOneShot(inSequence, sound, ItemBeside(inSequence, sound, kSequenceTrimType_Tail)))
            continue;
        const TickTime way = editor->QueryRoll(SelectOne(sound), kSequenceTrimType_Tail, inCut - sound->GetEnd(),
                                               /*transitions*/ true, kMediaType_Audio, nullptr);
        if (way != kTime_Zero)
            transaction.AddAction(editor->CreateRollAction(SelectOne(sound), kSequenceTrimType_Tail, way));
    }
}

// | A | Photo | B |  ->  |  A  |  B  |        Where somebody speaks on under it.
static bool FillPlace(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPhoto,
                      const std::vector<ITrackRef>& inAlong)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd();
    const ITrackItemRef before = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Head);
    const ITrackItemRef after = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Tail);
    TickTime cut = ReachOver(inSequence, inPhoto, kSequenceTrimType_Head, inAlong).AlignToFrame(rate);
    const TickTime next = ReachOver(inSequence, inPhoto, kSequenceTrimType_Tail, inAlong).AlignToFrame(rate);
    if (next > cut || (cut == start && next == end)) return false;
    if (next == start && cut > start && !Speaks(inSequence, before)) cut = start; // rather a face than a photo
    const TickTime frame(1, rate); // a name beside it fills its shot, and that gets longer
    ITrackItemGroup::Items clips = ClipsOf(inSequence, start - frame, end + frame);
    const auto voices =
        std::ranges::stable_partition(clips, [&](const ITrackItemRef& clip) { return !IsVoice(inSequence, clip); });
    const std::vector<Companion> titles = LiftCompanions(transaction, inSequence, {clips.begin(), voices.begin()});
    transaction.AddAction(
        ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectShot(inSequence, inPhoto), /*ripple*/ false));
    const auto pull = [&](const ITrackItemRef& picture, SequenceTrimType side, const TickTime& way) {
        const TickTime edge = EdgeOf(picture, side);
        for (const ITrackItemRef& angle : ItemsOf(SelectShot(inSequence, picture))) // such as his face in a corner
            if (angle->GetMediaType() == kMediaType_Video && angle != picture && EdgeOf(angle, side) == edge)
                TrimOne(transaction, inSequence, angle, side, way);
        return TrimOne(transaction, inSequence, picture, side, way);
    };
    if (cut > start) cut = start + pull(before, kSequenceTrimType_Tail, cut - start);
    const TickTime rest = cut - end;
    Expect(rest == kTime_Zero || (IClipTrackItemRef(after) && pull(after, kSequenceTrimType_Head, rest) == rest),
           "more footage beside " + NameOf(inPhoto));
    if (IClipTrackItemRef(before)) CutSoundThere(transaction, inSequence, before, cut);
    JoinWords(transaction, inSequence, start, end);
    LandCompanions(transaction, inSequence, titles, Change{start, end, kTime_Zero});
    for (const ITrackItemRef& voice : voices) transaction.AddAction(GroupWithShot{inSequence, voice});
    return true;
}

// The same footage follows, at once or behind silent pictures.
static bool GoesOn(const ISequenceRef& inSequence, const ITrackItemRef& inShot, SequenceTrimType inSide)
{
    const ITrackItemRef next = FindSpeaker(inSequence, EdgeOf(inShot, inSide), inSide);
    return HaveOneSource(next, inShot);
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    Expect(mPicture->GetMediaType() == kMediaType_Video && mPicture->GetTrackIndex() == 0,
           "a picture on the lowest track");
    Expect(PictureAt(mSequence, mPicture->GetStart()) == mPicture, "a shot of the film that is still there");
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        CutWithWords(transaction, mSequence, EdgeOf(mPicture, side), {true, true}, mPicture);
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    if (!IClipTrackItemRef(mPicture)->IsLinked() && FillPlace(transaction, mSequence, mPicture, mAlong)) return;
    Words words; // of others
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        if (!GoesOn(mSequence, mPicture, side)) TakeWordsBack(transaction, mSequence, EdgeOf(mPicture, side), &words);
    ExpectNoWords(mSequence, start, end);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, end, mAlong});
    RunOn(transaction, mSequence, words);
}

} // namespace Recipes
