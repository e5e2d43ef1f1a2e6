#pragma once
#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

// Who counts times from the end of a content, such as a clip that runs backwards.
struct IEndFollower : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IEndFollower, "eddc2c14-1fdb-496b-8ae1-4b250b413236")

    // Called at once, also in an undo or a redo: the next step may set a time that counts from the new end.
    virtual void OnEndMoved(const kelmediatypes::TickTime& inOffset) = 0;
};
using IEndFollowerRef = ORX::InterfaceRef<IEndFollower>;

} // namespace BE
