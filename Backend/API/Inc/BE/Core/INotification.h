#pragma once
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

struct INotification : ORX::ORXUnknown {
    ORX_INTERFACE_ID(INotification, "66e4c8b0-23f6-4471-aecc-fc567d40ff1d")

    // The station on which listeners hear of changes. It exists from the first call on.
    virtual ORX::ImmutableString GetStationName() = 0;
};
using INotificationRef = ORX::InterfaceRef<INotification>;

} // namespace BE
