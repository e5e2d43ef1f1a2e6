#include "SoundPreviews.h"

#include "Mixer.h"

using namespace BE;

ORX::UInt32 RenderPreviews(const ISequenceRef& inSequence, const IRenderProgressRef& inProgress, PreviewMode inMode)
{
    const IAudioRenderableRef mix = MixOf(inSequence);
    NestedSequences nested;
    CountedSequences counted;
    mix->GatherSequenceReferences(nested);
    const ORX::UInt32 count = mix->CountPendingPreviews(inMode, nested, counted);
    mix->RenderPendingPreviews(inMode, nested, inProgress);
    return count;
}
