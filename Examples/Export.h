#pragma once
#include "Document.h"

// A film leaves the house, and the user goes on editing.
void Export(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
