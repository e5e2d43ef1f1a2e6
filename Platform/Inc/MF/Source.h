#pragma once
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace MF {

inline constexpr std::uint32_t kSourceKind_StillImage = 1;

// The picture or sound of a media file, as the host opened it.
struct ISource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISource, "ae9c4047-8a9c-479e-a8b7-dfcc8e97538c")
    virtual kelmediatypes::TickTime GetDuration() = 0;
    virtual std::uint32_t GetKind() = 0;
};
using ISourceRef = ORX::InterfaceRef<ISource>;

} // namespace MF
