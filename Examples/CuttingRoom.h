#pragma once
#include "Document.h"

// Plays what an editor does at the time line, and checks what comes out. Hosting/CuttingRoom.md names the recipe for
// each wish.
void CuttingRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
