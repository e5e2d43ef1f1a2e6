#pragma once
#include "Document.h"

// Plays a time lapse, of which some photos come late.
void BuildingSite(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
