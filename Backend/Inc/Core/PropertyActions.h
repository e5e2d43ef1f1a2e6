#pragma once
#include "Core/ClassIDs.h"
#include "Core/PropertyActionsImpl.h"
#include "Core/Stored.h"

namespace BE {

// Properties without an owner that are changed by actions. Nobody hears of the changes.
class PropertyActions final : public PropertyActionsImpl, public Stored<PropertyActions> {
    ORX_OBJECT(PropertyActions, PropertiesImpl, PropertyActionsImpl, StoredObject, PropertyActions)
    ORX_INTERFACE_ID(PropertyActions, "09216ebc-02d4-4160-9f05-92699e9c4696")
    static constexpr StoredClass kClass{kPropertyActionsClassID, "PropertyActions", 1};
    void Serialize(Archive& ar) override { SerializeProperties(ar); }
    ORX::ORXUnknownRef GetSelfReference() override { return IPropertiesRef(this); }
};

} // namespace BE
