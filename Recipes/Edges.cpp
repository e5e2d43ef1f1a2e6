#include "Edges.h"

#include <algorithm>

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Such as a close-up, or a noise within the shot.
static bool IsAngle(const ITrackItemRef& inItem, const ITrackItemRef& inShot)
{
    const TickTime head = inItem->GetStart() - inShot->GetStart(), tail = inShot->GetEnd() - inItem->GetEnd(),
                   some(0.5);
    return inItem->GetTrackIndex() > 0 && !HaveOneSource(inItem, inShot) && std::min(head, tail) >= kTime_Zero &&
           std::max(head, tail) > some;
}

ITrackItemSelectionRef SelectEdge(const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                                  const TickTime& inEdge)
{
    const ITrackItemSelectionRef clips = inClips->Clone();
    for (const ITrackItemRef& shot : ShotsOf(inClips))
        for (const ITrackItemRef& item : ItemsOf(inClips))
            if (const TickTime gap = inEdge - EdgeOf(item, inSide);
                IsAngle(item, shot) && std::max(gap, -gap) > TickTime(0.5))
                clips->RemoveItem(item);
    return clips;
}

void LiftAngles(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                const TickTime& inStart, const TickTime& inEnd)
{
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inShot)))
        if (const TickTime start = std::max(inStart, item->GetStart()), end = std::min(inEnd, item->GetEnd());
            start < end && IsAngle(item, inShot))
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
