#pragma once
#include "Document.h"

// Scenes of another project, by their names, with edits that it has not saved. They bring their footage and the scenes
// in them along, also what the project has already. Objects belong to one project, so this takes them from a copy.
std::vector<BE::IMasterClipRef> ImportScenes(Document& ioDocument, const BE::IProjectItemRef& inBin,
                                             const BE::IProjectRef& inFrom,
                                             const std::vector<kelcore::UTF16String>& inNames,
                                             const Document::SourceFactory& inPreviews);
