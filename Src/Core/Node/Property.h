#pragma once
#include <variant>

#include "BE/Core/Serializeable.h"
#include "Core/PropertiesImpl.h"
#include "Core/ValueTree.h"
#include "MF/Types.h"

namespace BE {

using AtomicProperty = std::string; // the text of a value
using BinaryProperty = MF::BinaryData;
using CompositeProperty = ORX::ObjectPtr<const ValueTree>; // what an object has written; always persistent
using UnknownProperty = ORX::ORXUnknownRef;                // an object itself; never persistent

struct Property {
    std::variant<AtomicProperty, BinaryProperty, CompositeProperty, UnknownProperty> value;
    bool isPersistent;
};

template <class T>
PropertyPtr CreateProperty(T inValue, bool inPersistent)
{
    return std::make_shared<const Property>(Property{std::move(inValue), inPersistent});
}

// Holds the object as it is now.
PropertyPtr CreateCompositeProperty(const ISerializeableRef& inObject);

} // namespace BE
