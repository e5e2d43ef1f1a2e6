#pragma once
#include "Document.h"

// Several people on one storage, such as a news desk: one of them cuts a recording that still runs, and another goes
// on.
void Teams(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
