#include "CutWithWords.h"

#include <algorithm>

#include "Belonging.h"
#include "Clips.h"
#include "Expect.h"
#include "PartShots.h"
#include "RippleWithAll.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

static TickTime FindWordsBeyond(const ISequenceRef& inSequence, const ITrackItemRef& inPicture, SequenceTrimType inSide)
{
    TickTime most;
    for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inPicture)))
        if (IsHeard(inSequence, sound)) most = std::max(most, WayBeyond(EdgeOf(sound, inSide), inPicture, inSide));
    return most.AlignToFrame(inSequence->GetVideoFrameRate());
}

//     V | A | B |          V |  A  | B |
//     A |  A  |B|    ->    A |  A  | B |
static void ShowSpeaker(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inSpeaker,
                        SequenceTrimType inSide, const TickTime& inWay)
{
    const TickTime cut = EdgeOf(inSpeaker, inSide);
    Words words;
    RollSoundBack(transaction, inSequence, inSpeaker, inSide, &words);
    const ITrackItemSelectionRef shot = SelectShot(inSequence, inSpeaker);
    for (const ITrackItemRef& item : ItemsOf(shot))
        if (EdgeOf(item, inSide) != cut) shot->RemoveItem(item); // another angle
    const IActionRef trim = ISequenceEditorRef(inSequence)->CreateTrimAction(shot, inSide, inWay, {.ripple = true});
    transaction.AddAction(
        RippleWithAll{inSequence, trim, cut, /*black is wanted*/ false, Change{cut, cut, std::max(inWay, -inWay)}});
    for (const LateWords& each : words) LandCompanions(transaction, inSequence, each.mSubtitles);
}

TickTime CutWithWords(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inCut,
                      const Beside& inThen, const ITrackItemRef& inGone)
{
    const ITrackItemRef after = PictureAt(inSequence, inCut);
    if (!IClipTrackItemRef(after) || after->GetStart() != inCut) return inCut;
    const ITrackItemRef before = ItemBeside(inSequence, after, kSequenceTrimType_Head);
    if (!IClipTrackItemRef(before)) return inCut;
    const auto beyond = [&](const ITrackItemRef& picture, SequenceTrimType side) {
        return picture == inGone ? kTime_Zero : FindWordsBeyond(inSequence, picture, side);
    };
    const TickTime late = beyond(before, kSequenceTrimType_Tail), early = beyond(after, kSequenceTrimType_Head);
    if ((late > kTime_Zero) == (early > kTime_Zero)) return inCut; // nobody, or both
    const bool isLate = late > kTime_Zero;
    const auto& [speaker, other] = isLate ? std::pair(before, after) : std::pair(after, before);
    const SequenceTrimType side = isLate ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
    const TickTime wish = late - early;
    if (!Speaks(inSequence, other) && (!(isLate ? inThen.behind : inThen.before) || SpeaksOn(inSequence, inCut)))
        return inCut;
    const bool canBeSeen = std::max(late, early) <= other->GetDuration() &&
                           ISequenceEditorRef(inSequence)
                                   ->QueryTrim(SelectOne(speaker), side, wish, {.ripple = true}, kMediaType_Video,
                                               /*feedback*/ nullptr) == wish;
    if (!canBeSeen) return inCut; // such as one song for two dances, or a recorder that runs on
    ShowSpeaker(transaction, inSequence, speaker, side, wish);
    return isLate ? inCut + wish : inCut;
}

} // namespace Recipes
