#pragma once
#include "BE/Component/IComponent.h"

namespace BE {

// While one lives, the host makes each stock effect once for this thread, and all that is read gets clones. The
// parameters of thousands of clips then share nine records until they are changed.
class StockEffectPrototypes {
public:
    StockEffectPrototypes();
    ~StockEffectPrototypes();
    StockEffectPrototypes(const StockEffectPrototypes&) = delete;
    StockEffectPrototypes& operator=(const StockEffectPrototypes&) = delete;

    // Without one, these come from the host every time.
    static IComponentRef CreateMotion();
    static IComponentRef CreateOpacity();

private:
    static IComponentRef Create(IComponentRef StockEffectPrototypes::* inPrototype, IComponentRef (*inAskHost)());

    StockEffectPrototypes* const mOuter;
    IComponentRef mMotion, mOpacity;
};

} // namespace BE
