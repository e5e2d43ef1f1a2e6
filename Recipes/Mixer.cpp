#include "Mixer.h"

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

IAudioTrackGroupRef MixerOf(const ISequenceRef& inFilm)
{
    return IAudioTrackGroupRef(inFilm->GetTrackGroup(kMediaType_Audio));
}

IAudioRenderableRef MixOf(const ISequenceRef& inFilm) { return IAudioRenderableRef(MixerOf(inFilm)); }

// The range is the whole film, wherever the playhead is: moves outside it are lost. Where nobody has moved anything,
// the curve stays as it is.
IActionRef KeepRides(const ISequenceRef& inFilm)
{
    const ICompoundActionRef rides = CreateCompoundAction();
    for (const IAudioTrackRef& track : TracksOf(inFilm))
        for (const IComponentParamRef& control : ControlsOf(track))
            IComponentParamEditorRef(control)->WriteAutomation(rides, kTime_Zero, inFilm->GetEnd());
    return rides->IsEmpty() ? nullptr : IActionRef(rides);
}

ORX::UInt32 RenderPreviews(const ISequenceRef& inFilm, const IRenderProgressRef& inProgress, PreviewMode inMode)
{
    const IAudioRenderableRef mix = MixOf(inFilm);
    NestedSequences nested;
    CountedSequences counted;
    mix->GatherSequenceReferences(nested);
    const ORX::UInt32 count = mix->CountPendingPreviews(inMode, nested, counted);
    mix->RenderPendingPreviews(inMode, nested, inProgress);
    return count;
}

} // namespace Recipes
