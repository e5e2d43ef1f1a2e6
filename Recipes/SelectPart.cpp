#include "SelectPart.h"

#include "Clips.h"
#include "Companions.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    const TickTime frame(1, inSequence->GetVideoFrameRate()); // sound can end a little behind its last picture
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inStart, inEnd)) {
        if (clip->GetStart() + frame / 2 < inStart || clip->GetEnd() >= inEnd + frame) continue;
        const ITrackItemSelectionRef shot = SelectShot(inSequence, clip);
        const bool isPicture = clip->GetMediaType() == kMediaType_Video && clip->GetTrackIndex() == 0;
        const bool isCutOff = !ITrackItemGroupRef(shot)->ContainsMediaType(kMediaType_Video);
        if (isPicture || (isCutOff && IsOfShot(inSequence, clip))) part->AddItems(ItemsOf(shot));
    }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

} // namespace Recipes
