#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Sequence/ISequence.h"

// Some sound can only be played from a file. This renders what has none yet, for an export or for playback, and answers
// how many files those were. Only a save keeps them, so call IProject::SetDirty afterwards. The progress may be empty.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inSequence, const BE::IRenderProgressRef& inProgress = nullptr,
                           BE::PreviewMode inMode = BE::kPreviewMode_All);
