#pragma once
#include "Document.h"

// For an archive: of all footage only the used pieces are kept, as short files in the folder. On each side they have
// something to spare, so that cuts can still be moved; with zero it is one picture. Do this in a copy of the project,
// since it has no undo. Photos and titles stay whole. A recorder with a lead (see Lead.h) is refused.
void KeepUsedPieces(Document& ioCopy, const kelcore::UTF16String& inFolder, const Document::Time& inSpare);

// Your own code writes the short files. These have their timecode in their names. Do not turn or convert the pictures:
// the short file gets the importer preferences of the old one.
kelcore::UTF16String WritePiece(const kelcore::UTF16String& inPath, Document::Time inStart, Document::Time inEnd,
                                const kelcore::UTF16String& inFolder);
