/*
 * Extends the properties proxy with the three calls that create actions, and forwards those as
 * well. Plain reads and writes run through the base class, the creation of actions through a
 * second reference held here.
 */
#pragma once
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Serializeable.h"
#include "Core/PropertiesProxy.h"

namespace BE {

// A proxy of properties whose actions are the other object's own: they change that object, and it tells of the change.
class PropertyActionsProxy : public IPropertyActions, public PropertiesProxy {
    ORX_PART(PropertyActionsProxy, IPropertyActions, PropertiesProxy)
public:
    // Hides the SetTarget of the base. Calling that one directly would move reads and writes to
    // another object while the actions still came from the old one.
    void SetTarget(const IPropertyActionsRef& inTarget)
    {
        KEL_REQUIRE(inTarget != NULL);
        PropertiesProxy::SetTarget(IPropertiesRef(inTarget));
        mTarget = inTarget;
    }

    IActionRef CreateSetPropertyAction(const ORX::ImmutableString& inKey,
                                       const SerializeableValueBase& inValue) override
    {
        return mTarget->CreateSetPropertyAction(inKey, inValue);
    }
    IActionRef CreateSetObjectPropertyAction(const ORX::ImmutableString& inKey,
                                             const ISerializeableRef& inValue) override
    {
        return mTarget->CreateSetObjectPropertyAction(inKey, inValue);
    }
    IActionRef CreateClearPropertyAction(const ORX::ImmutableString& inKey) override
    {
        return mTarget->CreateClearPropertyAction(inKey);
    }

private:
    // Names the same object as the base's private member of the same name, through the other
    // interface.
    IPropertyActionsRef mTarget;
};

} // namespace BE
