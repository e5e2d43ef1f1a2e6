#pragma once
#include "Core/INodePrivate.h"

namespace BE {

// For a mix-in that holds a child of the node that it is part of. It must not take a reference to that node, which
// would destroy it in its constructor.
template <class MixIn>
void LinkToOwnNode(MixIn& inMixIn, const ORX::ORXUnknownRef& inChild)
{
    if (auto* const node = dynamic_cast<INode*>(&inMixIn)) node->AddChild(INodePrivateRef(inChild), false);
}

template <class MixIn, class Child>
void ReplaceChildOfOwnNode(MixIn& inMixIn, ORX::InterfaceRef<Child>& ioChild,
                           std::type_identity_t<ORX::InterfaceRef<Child>> inNewChild)
{
    if (auto* const node = ioChild ? dynamic_cast<INode*>(&inMixIn) : nullptr)
        node->RemoveChild(INodePrivateRef(ioChild));
    ioChild = std::move(inNewChild);
    if (ioChild) LinkToOwnNode(inMixIn, ioChild);
}

} // namespace BE
