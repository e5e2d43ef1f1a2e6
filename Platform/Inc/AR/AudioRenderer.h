#pragma once
#include "ORX/Types.h"

namespace AR {

// Brackets every use of the renderer, any number of times in one process.
void Initialize();
void Shutdown();

// The weight from which on a nested sequence is rendered to a preview file before it is played.
constexpr ORX::UInt32 GetMaxNestableSequenceInstances() { return 100; }

} // namespace AR
