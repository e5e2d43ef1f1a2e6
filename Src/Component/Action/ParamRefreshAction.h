#pragma once
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/Action.h"

namespace BE {

// Computes anew what keyframes draw from their neighbours: the ease of linear, hold and automatic ones, and the
// automatic tangents of points.
struct ComponentRefreshKeyframeDataAction {
    static constexpr ORX::SInt32 kAll = -1;

    IComponentParamPrivateRef mParam;
    kelmediatypes::TickTime mTime;
    ORX::SInt32 mCountBefore, mCountAfter; // how many keyframes to go from the time, or kAll
    void Commit(ITransaction& transaction) const;
};

} // namespace BE
