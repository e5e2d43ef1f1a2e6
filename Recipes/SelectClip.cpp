#include "SelectClip.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

ITrackItemSelectionRef SelectClip(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef selection = SelectShot(inSequence, inClip);
    if (IsCompanion(inSequence, inClip)) return selection;
    const ITrackItemGroup::Items pieces = ShotsOf(inSequence->GetGroup(inClip));
    for (const ITrackItemRef& item : ItemsOf(SelectGroup(inSequence, inClip))) {
        if (!IsCompanion(inSequence, item)) continue;
        const ITrackItemRef piece = std::ranges::max(pieces, {}, [&](const ITrackItemRef& shot) {
            return std::min(shot->GetEnd(), item->GetEnd()) - std::max(shot->GetStart(), item->GetStart());
        });
        if (ITrackItemGroupRef(selection)->FindItem(piece)) selection->AddItem(item);
    }
    return selection;
}

} // namespace Recipes
