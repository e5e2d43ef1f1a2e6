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
    const ITrackItemGroupRef own(selection->Clone()); // a title keeps to the clip, or a subtitle to its words
    for (const ITrackItemRef& title : ClipsOf(inSequence, inClip->GetStart(), inClip->GetEnd()))
        if (const ITrackItemRef photo = FindPhoto(inSequence, title); photo && own->FindItem(photo))
            selection->AddItem(title);
    if (IsCompanion(inSequence, inClip)) return selection;
    const ITrackItemGroup::Items pieces = ShotsOf(inSequence->GetGroup(inClip));
    for (const ITrackItemRef& item : ItemsOf(SelectGroup(inSequence, inClip))) {
        if (!IsCompanion(inSequence, item) || IsSubtitle(inSequence, item)) continue;
        const auto shared = [&](const ITrackItemRef& shot) {
            return GetShared(shot, item->GetStart(), item->GetEnd());
        };
        const ITrackItemRef piece = std::ranges::max(pieces, {}, shared);
        const bool isStory = IsVoice(inSequence, item) && shared(piece) * 3 <= item->GetDuration() * 2;
        if (!isStory && ITrackItemGroupRef(selection)->FindItem(piece)) selection->AddItem(item);
    }
    return selection;
}

} // namespace Recipes
