#pragma once
#include "Document.h"
#include "Gaps.h"

// Refuses a film with gaps that the user has not accepted. Then renders the sound that can only be played from a file.
void PrepareExport(const Document& inDocument, const BE::ISequenceRef& inFilm,
                   const BE::IRenderProgressRef& inProgress = nullptr, const std::vector<Gap>& inAccepted = {});

// A film leaves the house, and the user goes on editing.
void Export(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
