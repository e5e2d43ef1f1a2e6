#pragma once
#include "Document.h"

// Plays what several cameras have filmed at once, and a talk with its slides and its screen.
void Cameras(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
