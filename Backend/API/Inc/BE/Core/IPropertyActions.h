#pragma once
#include "BE/Core/Action.h"
#include "BE/Core/IProperties.h"

namespace BE {

struct ISerializeable;
using ISerializeableRef = ORX::InterfaceRef<ISerializeable>;

// Undoable changes of an object's persistent properties. Only the station of the object tells of them
// (PropertiesChangedMessage), and rendered pictures play on. So what is seen in a film belongs into a parameter of an
// effect.
struct IPropertyActions : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPropertyActions, "7abf75e5-d955-4e02-a3c2-b6c6d24d7a91")
    virtual IActionRef CreateSetPropertyAction(const ORX::ImmutableString& inKey,
                                               const SerializeableValueBase& inValue) = 0;

    // Stores the object as it is now; later changes to it do not reach the action.
    virtual IActionRef CreateSetObjectPropertyAction(const ORX::ImmutableString& inKey,
                                                     const ISerializeableRef& inValue) = 0;
    virtual IActionRef CreateClearPropertyAction(const ORX::ImmutableString& inKey) = 0;
};
using IPropertyActionsRef = ORX::InterfaceRef<IPropertyActions>;

} // namespace BE
