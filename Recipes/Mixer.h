#pragma once
#include "Automation.h"
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Sequence/IAudioTrackGroup.h"

namespace Recipes {

// The mixer of a film.

BE::IAudioTrackGroupRef MixerOf(const BE::ISequenceRef& inFilm);
BE::IAudioRenderableRef MixOf(const BE::ISequenceRef& inFilm); // what is heard of it

// What hands have moved becomes automation, as one step of undo: when the playback stops, and before if you like. The
// player still has to be there. Empty if nobody has moved anything.
BE::IActionRef KeepRides(const BE::ISequenceRef& inFilm);

// Some sound can only be played from a file. This renders what has none yet, for an export or for playback, and answers
// how many files those were. Only a save keeps them, so call IProject::SetDirty afterwards. The progress may be empty.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inFilm, const BE::IRenderProgressRef& inProgress = nullptr,
                           BE::PreviewMode inMode = BE::kPreviewMode_All);

} // namespace Recipes
