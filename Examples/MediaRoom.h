#pragma once
#include "Document.h"

// Plays what the room does that looks after the footage, and checks that nothing changes in a film. Hosting/Footage.md
// names the function for each wish. They are in Relinking.h, EffectsShot.h and UsedPieces.h.
void MediaRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
