#pragma once
#include "Document.h"

// A day of those who work on the sound of a film. Hosting/SoundStudio.md tells about each step.
void SoundStudio(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
