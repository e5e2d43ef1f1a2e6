#pragma once
#include "BE/Content/IContent.h"
#include "BE/Sequence/ISequence.h"
#include "Core/Node.h"

namespace BE {

// For what is to be played at a place of the document. A sequence must not hold that place, at whatever depth: it would
// play itself, and could be neither drawn nor saved.
void RequireNoRing(const ISequenceRef& inSequence, const Node& inPlace);
void RequireNoRing(const IContentRef& inContent, const Node& inPlace);

} // namespace BE
