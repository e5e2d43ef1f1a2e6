#include "SelectPart.h"

#include "Clips.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inStart, inEnd))
        if (clip->GetMediaType() == kMediaType_Video && clip->GetTrackIndex() == 0 && clip->GetStart() >= inStart &&
            clip->GetEnd() <= inEnd)
            part->AddItems(ItemsOf(SelectShot(inSequence, clip)));
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

} // namespace Recipes
