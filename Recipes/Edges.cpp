#include "Edges.h"

#include <algorithm>

#include "Belonging.h"
#include "Clips.h"
#include "PartShots.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Its picture, or the sound under that. So does a noise within the shot, but no recorder that ends with the camera.
static bool IsAngle(const ITrackItemRef& inItem, const ITrackItemGroup::Items& inShot)
{
    const bool isRecorder = std::ranges::count(inShot, inItem->GetStart(), &ITrackItem::GetStart) > 1 &&
                            std::ranges::count(inShot, inItem->GetEnd(), &ITrackItem::GetEnd) > 1;
    return inItem->GetTrackIndex() > 0 && std::ranges::any_of(inShot, [&](const ITrackItemRef& picture) {
               const TickTime head = inItem->GetStart() - picture->GetStart(),
                              tail = picture->GetEnd() - inItem->GetEnd(), some(0.5);
               if (picture->GetMediaType() != kMediaType_Video) return false;
               if (picture->GetTrackIndex() > 0) return std::max({head, -head, tail, -tail}) < TickTime(0.1);
               return !isRecorder && !HaveOneSource(inItem, picture) && std::min(head, tail) >= kTime_Zero &&
                      std::max(head, tail) > some;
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
    const bool isVideo = inItem->GetMediaType() == kMediaType_Video; // another angle, or sound that ends before
    const bool isAway = (isVideo ? std::max(gap, -gap) : isTail ? gap : -gap) > TickTime(1.0);
    if (isTail == (inWay > kTime_Zero)) return isAway ? kTime_Zero : inWay;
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

} // namespace Recipes
