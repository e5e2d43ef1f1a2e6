#pragma once
#include "Document.h"

// Scenes, footage or whole bins of another project, by their names, with edits that it has not saved. Where the project
// has the same files already, the scenes play its own footage, with its proxies and corrections. A scene within them,
// such as that of the cameras, comes a second time, and does not follow the one that you have. Objects belong to one
// project, so this takes them from a copy of the file, which is then let go. Open the other project by
// `Document::Open`, which plays no other file in place of its footage.
//
// Returns the scenes in the order of the names, with those of the bins. Go on with these: if your project has an older
// state of a scene, both have one name, and `Document::FindSequence` can find the old one.
std::vector<BE::IMasterClipRef> ImportScenes(Document& ioDocument, const BE::IProjectItemRef& inBin,
                                             const BE::IProjectRef& inFrom,
                                             const std::vector<kelcore::UTF16String>& inNames,
                                             const kelcore::UTF16String& inTemporaryPath,
                                             const Document::SourceFactory& inPreviews);
