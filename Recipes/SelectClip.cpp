#include "SelectClip.h"

#include <algorithm>

#include "Belonging.h"
#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

ITrackItemSelectionRef SelectClip(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef selection = SelectShot(inSequence, inClip);
    ITrackItemGroup::Items pieces;
    if (!IsCompanion(inSequence, inClip)) pieces = ShotsOf(inSequence->GetGroup(inClip));
    for (const ITrackItemRef& item : ItemsOf(SelectGroup(inSequence, inClip))) {
        if (pieces.empty() || !IsCompanion(inSequence, item) || IsSubtitle(inSequence, item)) continue;
        const auto shared = [&](const ITrackItemRef& shot) {
            return GetShared(shot, item->GetStart(), item->GetEnd());
        };
        const ITrackItemRef piece = std::ranges::max(pieces, {}, shared);
        const bool isStory = IsVoice(inSequence, item) && shared(piece) * 3 <= item->GetDuration() * 2;
        if (!isStory && ITrackItemGroupRef(selection)->FindItem(piece)) selection->AddItem(item);
    }
    const ITrackItemGroupRef own(selection->Clone()); // a title keeps to its photo, or a subtitle to its words
    for (const ITrackItemRef& title : ClipsOf(inSequence, own->GetStart(), own->GetEnd()))
        if (const ITrackItemRef photo = FindPhoto(inSequence, title); photo && own->FindItem(photo))
            selection->AddItem(title);
    return selection;
}

} // namespace Recipes
