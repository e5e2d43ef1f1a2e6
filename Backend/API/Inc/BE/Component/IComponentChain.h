#pragma once
#include "BE/Component/IComponent.h"

namespace BE {

// The effects of a clip, a track or a media. Sound goes through them in this order. Pictures are drawn by the host,
// which decides on the order itself. The chain of a clip begins with its Opacity and its Motion: a load puts those
// there that nobody has changed.
struct IComponentChain : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentChain, "919ced7e-2f33-460d-9fff-bbe0ae3630ea")

    virtual std::size_t GetComponentCount() const = 0;
    virtual void GetComponents(std::vector<IComponentRef>& outComponents) const = 0;
    virtual IComponentRef GetComponent(std::size_t inComponentIndex) const = 0;
    virtual std::size_t GetComponentIndex(const IComponentRef& inComponent) const = 0; // all ones when it is not there
    virtual IComponentRef GetComponentByID(ORX::UInt32 inID) const = 0;                // or an empty reference
    virtual bool HasNonIntrinsicComponents() const = 0;

    // A copy of the chain with a copy of every component, under the same IDs.
    virtual ORX::InterfaceRef<IComponentChain> Clone() = 0;

    virtual IActionRef CreateOffsetKeyframesAction(const kelmediatypes::TickTime& inOffset) = 0;

    // Change the chain at once, without undo. IComponentChainEditor has the edits that a user makes.
    virtual void AppendComponentPrimitive(const IComponentRef& inComponent, bool inNotify) = 0;
    virtual void RemoveLastComponentPrimitive() = 0;
    virtual void RemoveComponentPrimitive(std::size_t inIndex, bool inNotify) = 0;
    virtual void InsertComponentPrimitive(const IComponentRef& inComponent, std::size_t inIndex, bool inNotify) = 0;
    // Places the component directly behind the target, or first when that is empty.
    virtual void MoveComponentPrimitive(const IComponentRef& inComponent, const IComponentRef& inTarget) = 0;
};
using IComponentChainRef = ORX::InterfaceRef<IComponentChain>;

struct exInvalidComponentIndex : ORX::Exception {
    exInvalidComponentIndex() noexcept : Exception("BE: No component exists with that index.") {}
};

// One of the components changed.
struct ComponentChainChangedMessage : ChangeMessage<ComponentChainChangedMessage, IComponentChainRef> {
    using Base::Base;
};

// Components came, went or changed places.
struct ComponentChainStructureChangedMessage
    : ChangeMessage<ComponentChainStructureChangedMessage, IComponentChainRef> {
    using Base::Base;
};

} // namespace BE
