#pragma once
#include "BE/Component/IComponentParam.h"

namespace BE {

// A new parameter of a value type (MF::ParamType). Throws the integer -1 when there is none for it.
IComponentParamRef CreateParamForType(ORX::UInt32 inType);

void RegisterVideoComponentParamClasses();

} // namespace BE
