#pragma once
#include "Document.h"

// Plays what the room does that looks after the footage, and checks that nothing changes in a film: see Relinking.h.
void MediaRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
