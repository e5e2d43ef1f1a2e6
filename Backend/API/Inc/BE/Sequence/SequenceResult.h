#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Whether an edit of a sequence can be made, or what stands in its way.
enum SequenceResult : ORX::UInt32 {
    kSequenceResult_Ok = 0,
    kSequenceResult_NoRoom = 1,
    kSequenceResult_TracksMissing = 2,
    kSequenceResult_InvalidTime = 3,
    kSequenceResult_RecursiveNesting = 4,
    kSequenceResult_MediaTypeMismatch = 5,
    kSequenceResult_ClipMissing = 7,
    kSequenceResult_EdgeMissing = 8,
    kSequenceResult_LockedObject = 9,
    kSequenceResult_InvalidSelection = 10,
    kSequenceResult_NoRipple = 11,
    kSequenceResult_TooLong = 12,
};

} // namespace BE
