/*
 * Adds to a property map the making of actions that set or clear a property under a key. The map
 * itself comes from PropertiesImpl.
 */
#pragma once
#include "BE/Core/IPropertyActions.h"
#include "Core/PropertiesImpl.h"

namespace BE {

class PropertyActionsImpl : public IPropertyActions, public PropertiesImpl {
    ORX_PART(PropertyActionsImpl, IPropertyActions, PropertiesImpl)
public:
    IActionRef CreateSetPropertyAction(const ORX::ImmutableString& inKey,
                                       const SerializeableValueBase& inValue) override;
    IActionRef CreateSetObjectPropertyAction(const ORX::ImmutableString& inKey,
                                             const ISerializeableRef& inValue) override;
    IActionRef CreateClearPropertyAction(const ORX::ImmutableString& inKey) override;
    // Left to the complete class, which knows its own identity; PropertyActions, for one, answers
    // with an IPropertiesRef to itself.
    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};

} // namespace BE
