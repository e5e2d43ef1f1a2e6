#pragma once
#include "Document.h"

// Another version of a film, to be cut on its own. Its sound is rendered anew.
BE::ISequenceRef MakeVersion(Document& ioDocument, const BE::ISequenceRef& inSequence,
                             const kelcore::UTF16String& inName);

// Two versions of a film share their titles and nested scenes. From now on, this clip has its own. What lies in its
// scene is still shared.
void Separate(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
