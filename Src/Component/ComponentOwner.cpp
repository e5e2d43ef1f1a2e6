#include "Component/ComponentOwner.h"

#include "Core/Archive.h"

namespace BE {

void ComponentOwner::SetComponentChain(const IComponentChainRef& inComponents)
{
    const ComponentChainRef components(inComponents);
    KEL_REQUIRE_AS(components != NULL, "inComponents != NULL");
    UnlinkChain();
    mComponentChain = components;
    LinkChain();
}

void ComponentOwner::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("ComponentOwner", 1);
    if (ar.IsReading()) UnlinkChain();
    ar.Ref("Components", mComponentChain);
    ar.AfterRead([this] { LinkChain(); });
}

// A reference to the own object would destroy it in its constructor, which may set the chain.
void ComponentOwner::LinkChain()
{
    if (auto* const node = dynamic_cast<INode*>(this)) node->AddChild(INodePrivateRef(mComponentChain), false);
}

void ComponentOwner::UnlinkChain()
{
    if (auto* const node = dynamic_cast<INode*>(this)) node->RemoveChild(INodePrivateRef(mComponentChain));
}

} // namespace BE
