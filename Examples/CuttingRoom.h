#pragma once
#include "Document.h"

// What an editor does at the time line. Each wish is a function of its own, which Hosting/CuttingRoom.md names.
void CuttingRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
