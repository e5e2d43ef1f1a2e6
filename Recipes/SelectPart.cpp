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
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetStart() >= inStart && clip->GetStart() < inEnd && clip->GetEnd() < inEnd + frame &&
            !IsCompanion(inSequence, clip)) {
            if (const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true))
                part->AddLink(link);
            else if (clip->GetMediaType() == kMediaType_Video || TrackOf(inSequence, clip)->IsSyncLocked())
                part->AddItem(clip);
        }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

} // namespace Recipes
