#pragma once
#include "Document.h"

// A host without a user. Films come from the machines of customers; it renders them and sends them back, several at
// once. Leaves their mixes in the folder.
void RenderService(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
