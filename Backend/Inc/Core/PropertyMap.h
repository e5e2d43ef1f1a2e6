/*
 * Makes a property map storable as an object in its own right; content and stored form both come
 * from PropertiesImpl.
 */
#pragma once
#include "BE/Core/ClassIDs.h"
#include "Core/PropertiesImpl.h"
#include "Core/Stored.h"

namespace BE {

// A property map without an owner.
class PropertyMap final : public PropertiesImpl, public Stored<PropertyMap> {
    ORX_OBJECT(PropertyMap, PropertiesImpl, StoredObject)
public:
    static constexpr StoredClass kClass{kPropertyMapClassID, "PropertyMap", 1};
    void Serialize(Archive& ar) override { SerializeProperties(ar); }
};

} // namespace BE
