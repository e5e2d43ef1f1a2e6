#pragma once
#include <vector>

#include "BE/Core/ChangeMessages.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

class SerializeableValueBase;

// Named values of an object beside its own state. Persistent ones are stored with the object. An atomic value is kept
// as text, so it can be read as any type that understands the text.
struct IProperties : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProperties, "814dda28-5b41-4f12-b67a-7450bfa3191e")

    // The getters answer false and change nothing when there is no such property of this kind.
    virtual bool GetValue(const ORX::ImmutableString& inKey, SerializeableValueBase& outValue) = 0;
    virtual bool GetBinary(const ORX::ImmutableString& inKey, std::vector<ORX::UInt8>& outData) = 0;
    virtual void BeforeRead() = 0; // preference readers call it before GetValue

    // A persistent object is read into the one given; a transient one is handed out itself.
    virtual bool GetObject(const ORX::ImmutableString& inKey, ORX::ORXUnknownRef& ioObject) = 0;

    virtual void SetValue(const ORX::ImmutableString& inKey, const SerializeableValueBase& inValue,
                          bool inPersistent) = 0;
    virtual void SetBinary(const ORX::ImmutableString& inKey, const std::vector<ORX::UInt8>& inData,
                           bool inPersistent) = 0;
    virtual void AfterWrite(bool inSave) = 0; // preference writers call it after SetValue
    virtual void SetObject(const ORX::ImmutableString& inKey, const ORX::ORXUnknownRef& inValue, bool inPersistent) = 0;

    virtual void RemoveProperty(const ORX::ImmutableString& inKey) = 0;
    virtual ORX::InterfaceRef<IProperties> CloneProperties() = 0;
    virtual bool CopyProperty(const ORX::InterfaceRef<IProperties>& inSource, const ORX::ImmutableString& inKey) = 0;
};
using IPropertiesRef = ORX::InterfaceRef<IProperties>;

// An action has set or cleared a property.
struct PropertyChangedParam {
    IPropertiesRef properties;
    ORX::ImmutableString key;
};
struct PropertyChangedMessage : ChangeMessage<PropertyChangedMessage, PropertyChangedParam> {
    using Base::Base;
};
struct PropertiesChangedMessage : PluralChangeMessage<PropertiesChangedMessage, PropertyChangedMessage> {
    using Base::Base;
};

} // namespace BE
