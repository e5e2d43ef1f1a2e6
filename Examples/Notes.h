#pragma once
#include "Document.h"

// A reviewer writes a note at a picture. Two at one picture: the second note goes to the next one.
void AddNote(Document& ioDocument, const BE::ISequenceRef& inSequence, const Document::Time& inTime,
             const kelcore::UTF16String& inText, const kelcore::UTF16String& inReviewer);
