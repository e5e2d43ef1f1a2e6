#pragma once
#include "Document.h"

// Plays what an editor does at the time line, and checks what comes out. Hosting/CuttingRoom.md names the function for
// each wish. Each has a file of its own subject, to be taken over: Cuts.h, Speed.h, Replace.h, and so on.
void CuttingRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
