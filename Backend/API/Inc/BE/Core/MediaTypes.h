#pragma once
#include "MF/Types.h"

namespace BE {

using MF::kMediaType_Audio;
using MF::kMediaType_Video;
inline constexpr kelcore::utility::Guid kMediaType_Any{"ffffffff-ffff-ffff-ffff-ffffffffffff"};

} // namespace BE
