#pragma once
#include "Document.h"

// What people do who animate, make titles and finish films. Hosting/Animation.md names each function.
void Animation(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
