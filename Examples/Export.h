#pragma once
#include <set>

#include "Document.h"

// What an export leaves out without an error, in a film and in its nested scenes.
struct Gaps {
    std::set<kelcore::UTF16String> missing;  // footage, sound beside its pictures, and plug-ins
    std::set<kelcore::UTF16String> silenced; // by a mute or a solo: ask whether somebody wants that
};
Gaps FindGaps(const BE::ISequenceRef& inFilm);

// Looks for gaps, and renders the sound that can only be played from a file.
void PrepareExport(const Document& inDocument, const BE::ISequenceRef& inFilm,
                   const BE::IRenderProgressRef& inProgress = nullptr);

// A film leaves the house, and the user goes on editing.
void Export(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
