#pragma once
#include "Document.h"

// Films with other frame rates than the footage, and than the other films of this room.
void FrameRates(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
