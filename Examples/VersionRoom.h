#pragma once
#include "Document.h"

// What people do with the versions of a film. Hosting/Versions.md names each function.
void VersionRoom(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
