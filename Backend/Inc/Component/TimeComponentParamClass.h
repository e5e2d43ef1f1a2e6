#pragma once
#include "BE/Component/IComponentParam.h"

namespace BE {

// A new curve for a time remapping. It answers ITimeComponentParam, too.
IComponentParamRef CreateTimeComponentParam();

void RegisterTimeComponentParamClass();

} // namespace BE
