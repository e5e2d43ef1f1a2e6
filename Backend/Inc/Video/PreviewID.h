#pragma once
#include "ORX/Hash.h"
#include "kelcore/Guid.h"

namespace BE {

// Its text is that of the three words and the count, one after the other.
kelcore::utility::Guid HashValueToGuid(const ORX::MixHash& inHash);

// What the preview of a cut list or of a segment is filed under. Sequences with one preview format share their
// previews; without a format they are the sequence's own. Files hold these IDs, so the recipe never changes.
kelcore::utility::Guid MakeVideoPreviewID(const kelcore::utility::Guid& inContentID,
                                          const kelcore::utility::Guid& inSequenceID,
                                          const kelcore::utility::Guid& inPreviewFormat);

} // namespace BE
