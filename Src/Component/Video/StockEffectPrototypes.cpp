/*
 * Makes Motion and Opacity effects and, while a StockEffectPrototypes object lives, clones them
 * from one prototype each instead of asking the host again. The current object is kept per thread.
 * Objects may nest: the constructor remembers the outer one and the destructor brings it back, so
 * they must end in reverse order, on the thread that made them.
 */
#include "Component/StockEffectPrototypes.h"

#include <utility>

#include "BE/Component/IComponentParamPrivate.h"
#include "Component/IntrinsicFilterFactories.h"

namespace BE {

namespace {

thread_local StockEffectPrototypes* tCurrent = nullptr;

IComponentRef AskForMotion() { return ComponentFactory::GetIntrinsicVideoFilterFactory()->CreateMotionComponent(); }

IComponentRef AskForOpacity()
{
    const IComponentRef opacity = ComponentFactory::GetIntrinsicVideoFilterFactory()->CreateOpacityComponent();
    IComponentParamPrivateRef(opacity->GetParam(0))->SetTimeVarying(true, true);
    return opacity;
}

} // namespace

StockEffectPrototypes::StockEffectPrototypes() : mOuter(std::exchange(tCurrent, this)) {}
StockEffectPrototypes::~StockEffectPrototypes() { tCurrent = mOuter; }

IComponentRef StockEffectPrototypes::CreateMotion() { return Create(&StockEffectPrototypes::mMotion, AskForMotion); }
IComponentRef StockEffectPrototypes::CreateOpacity() { return Create(&StockEffectPrototypes::mOpacity, AskForOpacity); }

IComponentRef StockEffectPrototypes::Create(IComponentRef StockEffectPrototypes::* inPrototype,
                                            IComponentRef (*inAskHost)())
{
    if (!tCurrent) return inAskHost();
    IComponentRef& prototype = tCurrent->*inPrototype;
    if (!prototype) prototype = inAskHost();
    // Even the first caller gets a clone, so the prototype itself isn't handed out.
    return prototype->Clone();
}

} // namespace BE
