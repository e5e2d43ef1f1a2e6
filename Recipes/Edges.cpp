#include "Edges.h"

#include <algorithm>

#include "Clips.h"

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
                                  const TickTime& inEdge)
{
    const ITrackItemSelectionRef clips = inClips->Clone();
    for (const ITrackItemRef& item : ItemsOf(inClips))
        if (const TickTime gap = inEdge - EdgeOf(item, inSide);
            IsAngle(item, ItemsOf(inClips)) && std::max(gap, -gap) > TickTime(0.5))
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
    if (isTail == (inWay > kTime_Zero)) return inWay;
    const TickTime rest = inEdge + inWay - EdgeOf(inItem, inSide);
    return isTail ? std::clamp(rest, inWay, kTime_Zero) : std::clamp(rest, kTime_Zero, inWay);
}

} // namespace Recipes
