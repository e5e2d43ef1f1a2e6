#include "Edges.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "PartShots.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Its picture, or the sound under that.
static bool IsAngle(const ITrackItemRef& inItem, const ITrackItemGroup::Items& inShot)
{
    const auto isSame = [](const TickTime& time, const TickTime& other) {
        return std::max(time - other, other - time) < TickTime(0.1);
    };
    return inItem->GetTrackIndex() > 0 && std::ranges::any_of(inShot, [&](const ITrackItemRef& picture) {
               return picture->GetMediaType() == kMediaType_Video && picture->GetTrackIndex() > 0 &&
                      isSame(picture->GetStart(), inItem->GetStart()) && isSame(picture->GetEnd(), inItem->GetEnd());
           });
}

ITrackItemSelectionRef SelectEdge(const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                                  const TickTime& inEdge, const TickTime& inWay)
{
    const ITrackItemSelectionRef clips = inClips->Clone();
    const bool isLonger = (inSide == kSequenceTrimType_Tail) == (inWay > kTime_Zero);
    for (const ITrackItemRef& item : ItemsOf(inClips))
        if (const TickTime gap = inEdge - EdgeOf(item, inSide);
            IsAngle(item, ItemsOf(inClips)) && (!isLonger || std::max(gap, -gap) > TickTime(0.5)))
            clips->RemoveItem(item);
    return clips;
}

void LiftAngles(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                const TickTime& inStart, const TickTime& inEnd)
{
    ITrackItemGroup::Items angles = ItemsOf(SelectShot(inSequence, inShot));
    std::erase_if(angles, [all = angles](const ITrackItemRef& item) { return !IsAngle(item, all); });
    for (const ITrackItemRef& item : angles)
        if (const TickTime start = std::max(inStart, item->GetStart()), end = std::min(inEnd, item->GetEnd());
            start < end)
            transaction.AddAction(ISequenceEditorRef(inSequence)
                                      ->CreateLiftTrackAction(item->GetMediaType(), item->GetTrackIndex(), start, end));
}

TickTime WayOf(const ITrackItemRef& inItem, SequenceTrimType inSide, const TickTime& inEdge, const TickTime& inWay)
{
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime gap = inEdge - EdgeOf(inItem, inSide);
    const bool isOtherAngle = inItem->GetMediaType() == kMediaType_Video && std::max(gap, -gap) > TickTime(0.5);
    if (isTail == (inWay > kTime_Zero)) return isOtherAngle ? kTime_Zero : inWay;
    const TickTime rest = inEdge + inWay - EdgeOf(inItem, inSide);
    return isTail ? std::clamp(rest, inWay, kTime_Zero) : std::clamp(rest, kTime_Zero, inWay);
}

bool MeetsWords(const ISequenceRef& inSequence, const ITrackItemRef& inItem, SequenceTrimType inSide)
{
    if (inItem->GetMediaType() != kMediaType_Audio) return false;
    const TickTime edge = EdgeOf(inItem, inSide), tick = TickTime::TicksToTime(1);
    return std::ranges::any_of(ClipsOf(inSequence, edge - tick, edge + tick), [&](const ITrackItemRef& clip) {
        return clip->GetMediaType() == kMediaType_Audio && EdgeOf(clip, OtherSide(inSide)) == edge &&
               IsOfShot(inSequence, clip);
    });
}

ITrackItemGroup::Items FindWordsBeside(const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                                       SequenceTrimType inSide)
{
    const TickTime edge = EdgeOf(inShot, inSide);
    const ITrackItemRef next = ItemBeside(inSequence, inShot, inSide);
    if (!IClipTrackItemRef(next) || Speaks(inSequence, next)) return {};
    ITrackItemGroup::Items words = ItemsOf(SelectShot(inSequence, inShot));
    const TickTime soft(0.9); // so a cut can be softer
    std::erase_if(words, [&](const ITrackItemRef& item) {
        return item->GetStart() + soft >= edge || item->GetEnd() - soft <= edge;
    });
    return words;
}

// He runs on under a silent picture, but is cut with his own. The rest stays linked with that, his recorder too.
void LiftWords(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
               const ITrackItemGroup::Items& inWords, const TickTime& inStart, const TickTime& inEnd)
{
    for (const ITrackItemRef& sound : inWords)
        transaction.AddAction(ISequenceEditorRef(inSequence)
                                  ->CreateLiftTrackAction(kMediaType_Audio, sound->GetTrackIndex(), inStart, inEnd));
    if (inWords.size() < 2 || PictureAt(inSequence, inEnd) != inShot) return;
    const ITrackItemSelectionRef shot = SelectShot(inSequence, inShot);
    for (const ITrackItemRef& sound : inWords)
        shot->AddItem(IClipTrackRef(TrackOf(inSequence, sound))->GetItemAt(kTrackItemType_Clip, inEnd));
    transaction.AddAction(ISequenceEditorRef(inSequence)->CreateLinkAction(shot));
}

void LiftWordsOfOthers(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                       const TickTime& inEnd, const ITrackItemRef& inShot)
{
    const TickTime rounding(1, inSequence->GetAudioFrameRate());
    const ITrackItemGroupRef own(SelectShot(inSequence, inShot));
    ITrackItemGroup::Items words = ClipsOf(inSequence, inStart + rounding, inEnd - rounding);
    std::erase_if(words, [&](const ITrackItemRef& clip) {
        return clip->GetMediaType() != kMediaType_Audio || own->FindItem(clip) || !IsOfShot(inSequence, clip);
    });
    LiftWords(transaction, inSequence, /*shot*/ nullptr, words, inStart, inEnd);
}

} // namespace Recipes
