#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Sequence/ISequence.h"

// Some sound can only be played from a file, which is rendered before.

// The folder for previews of sound of the project at the path.
kelcore::UTF16String GetPreviewFolder(const kelcore::UTF16String& inProjectPath);

// Renders the sound that has no preview yet, for an export or for playback, and answers how many previews those were.
// Only a save keeps them, so call IProject::SetDirty afterwards. The progress may be empty.
ORX::UInt32 RenderPreviews(const BE::ISequenceRef& inSequence, const BE::IRenderProgressRef& inProgress = nullptr,
                           BE::PreviewMode inMode = BE::kPreviewMode_All);
