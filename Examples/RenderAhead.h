#pragma once
#include "Document.h"

// Renders what has no file yet, segment by segment (see CutlistFactory.h), and answers how many segments those were.
int RenderPictures(const Document& inDocument, const BE::ISequenceRef& inSequence);
