#include "Component/ComponentOwner.h"

#include "Core/Archive.h"
#include "Core/OwnNode.h"

namespace BE {

void ComponentOwner::SetComponentChain(const IComponentChainRef& inComponents)
{
    const ComponentChainRef components(inComponents);
    KEL_REQUIRE_AS(components != NULL, "inComponents != NULL");
    ReplaceChildOfOwnNode(*this, mComponentChain, components);
}

void ComponentOwner::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("ComponentOwner", 1);
    if (ar.IsReading()) ReplaceChildOfOwnNode(*this, mComponentChain, nullptr);
    ar.Ref("Components", mComponentChain);
    ar.AfterRead([this] { LinkToOwnNode(*this, mComponentChain); });
}

} // namespace BE
