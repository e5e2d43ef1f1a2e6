#pragma once
#include "ORX/Types.h"

namespace BE {

// One end of a clip.
enum SequenceTrimType : ORX::UInt32 {
    kSequenceTrimType_Head = 0,
    kSequenceTrimType_Tail = 1,
};

} // namespace BE
