#include "Crossfade.h"

#include "BE/Editing.h"

using namespace BE;
using namespace kelmediatypes;

IActionRef AddCrossfade(const ISequenceRef& inFilm, const TickTime& inCut, const TickTime& inLength,
                        ORX::UInt64 inTrack, int inShape)
{
    const auto crossfade = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Crossfade>(inShape), inLength,
                                                                       /*the cut in its middle*/ 0.5f);
    return ISequenceEditorRef(inFilm)->CreateAddTransitionAction(crossfade, inTrack, inCut, /*one-sided*/ false,
                                                                 kMediaType_Audio);
}
