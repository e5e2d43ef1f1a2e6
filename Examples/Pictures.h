#pragma once
#include "Document.h"

BE::IMasterClipRef AddTitle(Document& ioDocument, const std::string& inText);

// Rendered pictures and proxies: how they are made, and when they play.
void Pictures(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
