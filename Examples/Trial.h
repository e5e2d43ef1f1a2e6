#pragma once
#include "Document.h"

// Plays a film with a witness whose name nobody may hear.
void Trial(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
