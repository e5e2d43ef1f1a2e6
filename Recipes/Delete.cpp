#include "Delete.h"

#include <algorithm>
#include <tuple>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "CutWithWords.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "Music.h"
#include "PartShots.h"
#include "RippleWithAll.h"
#include "SelectPart.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// | A | B | C |  ->  | A | C |
void DeleteAndCloseUp::Commit(ITransaction& transaction) const
{
    const FrameRate rate = mSequence->GetVideoFrameRate(); // marks that were set by ear lie between two pictures
    const TickTime start = TickTime(mStart).AlignToFrame(rate),
                   mark = std::min({FindEndOfPart(mSequence, mEnd), LimitOfFilm(mSequence), mSequence->GetEnd()});
    const ITrackItemRef gone = PictureAt(mSequence, mark - TickTime::TicksToTime(1)), next = PictureAt(mSequence, mark);
    const auto isCut = [&](const ITrackItemRef& sound) { return sound->GetStart() < start; };
    const bool areWordsMarked = // the next one can be heard there
        IClipTrackItemRef(next) && std::ranges::any_of(ItemsOf(SelectShot(mSequence, next)), isCut);
    const TickTime end = areWordsMarked ? mark : CutWithWords(transaction, mSequence, mark, {true, true}, gone);
    Expect(start < end, "a picture of the film between the marks");
    for (const TickTime& time : {start, end}) {
        for (const ITrackItemRef& shot : ShotsOf(SelectPart(mSequence, start, end)))
            TakeWordsBack(transaction, mSequence, shot);
        PartShots(transaction, mSequence, time, /*words*/ nullptr, mAlong);
    }
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef part = SelectPart(mSequence, start, end);
    const ICompoundActionRef remove = CreateCompoundAction();
    if (ITrackItemGroupRef(part)->GetItemCount() > 0) // or it is a gap
        remove->AddAction(editor->CreateRemoveItemsAction(part, /*ripple*/ false));
    remove->AddAction(editor->CreateExtractTrackAction(kMediaType_Video, 0, start, end));
    transaction.AddAction(
        RippleWithAll{mSequence, IActionRef(remove), end, /*black is wanted*/ false, Change{start, end, start - end}});
}

// How far the picture on a side of a photo goes on in its place: a face as far as it speaks on there, and another
// silent one over all of it, if both lie under the same words.
static TickTime ReachOver(const ISequenceRef& inSequence, const ITrackItemRef& inPhoto, SequenceTrimType inSide,
                          const std::vector<ITrackRef>& inAlong)
{
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd();
    const ITrackItemRef beside = ItemBeside(inSequence, inPhoto, inSide);
    TickTime reach = EdgeOf(inPhoto, inSide);
    if (!IClipTrackItemRef(beside) || HaveOneSource(beside, inPhoto)) return reach; // it would come back
    const ITrackItemGroupRef own(SelectShot(inSequence, beside));
    const TickTime way = EdgeOf(inPhoto, inSide) - EdgeOf(inPhoto, OtherSide(inSide));
    const bool isLong =
        ISequenceEditorRef(inSequence)->QuerySlip(SelectOne(beside), way, kMediaType_Video, /*feedback*/ nullptr) ==
        way;
    for (const ITrackItemRef& words : ClipsOf(inSequence, start, end)) {
        if (!IsHeard(inSequence, words) || std::ranges::count(inAlong, TrackOf(inSequence, words)) > 0) continue;
        const auto isUnder = [&](const ITrackItemRef& picture) {
            return GetShared(words, picture->GetStart(), picture->GetEnd()) >=
                   std::max(TickTime(1.0), picture->GetDuration() / 4);
        };
        if (isLong && !Speaks(inSequence, beside) && isUnder(inPhoto) && isUnder(beside)) return reach - way;
        if (own->FindItem(words)) reach = std::clamp(EdgeOf(words, OtherSide(inSide)), start, end);
    }
    return reach.AlignToFrame(inSequence->GetVideoFrameRate());
}

// | A | Photo | B |  ->  |  A  |  B  |        Where somebody speaks on under it.
static bool FillPlace(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPhoto,
                      const std::vector<ITrackRef>& inAlong)
{
    const TickTime start = inPhoto->GetStart(), end = inPhoto->GetEnd(), frame(1, inSequence->GetVideoFrameRate());
    const ITrackItemRef before = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Head);
    const ITrackItemRef after = ItemBeside(inSequence, inPhoto, kSequenceTrimType_Tail);
    const TickTime reach = ReachOver(inSequence, inPhoto, kSequenceTrimType_Head, inAlong);
    const TickTime next = ReachOver(inSequence, inPhoto, kSequenceTrimType_Tail, inAlong);
    if (next > reach) return false;
    const TickTime cut = reach > start && Speaks(inSequence, before) ? reach : next; // rather a face than a photo
    const std::vector<Companion> titles =                                            // one can fill the shot beside it
        LiftCompanions(transaction, inSequence, ClipsOf(inSequence, start - frame, end + frame));
    const ITrackItemSelectionRef gone = SelectShot(inSequence, inPhoto);
    for (const ITrackItemRef& noise : ClipsOf(inSequence, start, end)) // that the user has laid under it
        if (noise->GetStart() > start - frame && noise->GetEnd() < end + frame && !BelongsToShot(inSequence, noise) &&
            !FindChapterOf(inSequence, noise) && MovesWithFilm(TrackOf(inSequence, noise)))
            gone->AddItem(noise);
    transaction.AddAction(ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(gone, /*ripple*/ false));
    for (const auto& [picture, side, edge] :
         {std::tuple(before, kSequenceTrimType_Tail, start), {after, kSequenceTrimType_Head, end}})
        Expect(cut == edge || TrimOne(transaction, inSequence, picture, side, cut - edge) == cut - edge,
               "more footage beside " + NameOf(inPhoto));
    LandCompanions(transaction, inSequence, titles, Change{start, end, kTime_Zero});
    return true;
}

void DeleteShot::Commit(ITransaction& transaction) const
{
    Expect(mPicture->GetMediaType() == kMediaType_Video && mPicture->GetTrackIndex() == 0,
           "a picture on the lowest track");
    Expect(PictureAt(mSequence, mPicture->GetStart()) == mPicture, "a shot of the film that is still there");
    const auto sides = {kSequenceTrimType_Head, kSequenceTrimType_Tail};
    for (const SequenceTrimType side : sides)
        CutWithWords(transaction, mSequence, EdgeOf(mPicture, side), {true, true}, mPicture);
    const TickTime start = mPicture->GetStart(), end = mPicture->GetEnd();
    if (!Speaks(mSequence, mPicture) && FillPlace(transaction, mSequence, mPicture, mAlong)) return;
    for (const SequenceTrimType side : sides)
        if (!AreOneShot(mSequence, FindSpeaker(mSequence, EdgeOf(mPicture, side), side), mPicture)) // who speaks on
            RollSoundBack(transaction, mSequence, mPicture, side);
    ExpectNoWords(mSequence, start, end);
    transaction.AddAction(DeleteAndCloseUp{mSequence, start, end, mAlong});
}

} // namespace Recipes
