#include "Effects.h"

#include "BE/Component/IComponentOwner.h"

using namespace BE;

IComponentChainRef ChainOf(const ORX::ORXUnknownRef& inClipOrTrack)
{
    return IComponentOwnerRef(inClipOrTrack)->GetComponentChain();
}

std::vector<IComponentRef> EffectsOf(const ORX::ORXUnknownRef& inClipOrTrack)
{
    std::vector<IComponentRef> effects;
    ChainOf(inClipOrTrack)->GetComponents(effects);
    return effects;
}
