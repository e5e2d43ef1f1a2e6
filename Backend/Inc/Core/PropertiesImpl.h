#pragma once
#include <atomic>

#include "BE/Core/IProperties.h"

namespace BE {

class Archive;
class DataReader;
class DataWriter;
class Object;

// Never changes, so maps and undo steps share it.
struct Property;
using PropertyPtr = ORX::ObjectPtr<const Property>;

// May be used from several threads. An empty map takes no memory of its own.
class PropertiesImpl : public IProperties {
    ORX_PART(PropertiesImpl, IProperties, PropertiesImpl)
    ORX_INTERFACE_ID(PropertiesImpl, "1c0f562a-12bb-429c-ad41-19fc3cafb231")
    PropertiesImpl() = default;
    ~PropertiesImpl() override;

    bool GetValue(const ORX::ImmutableString& inKey, SerializeableValueBase& outValue) override;
    bool GetBinary(const ORX::ImmutableString& inKey, std::vector<ORX::UInt8>& outData) override;
    void BeforeRead() override {}
    bool GetObject(const ORX::ImmutableString& inKey, ORX::ORXUnknownRef& ioObject) override;
    void SetValue(const ORX::ImmutableString& inKey, const SerializeableValueBase& inValue, bool inPersistent) override;
    void SetBinary(const ORX::ImmutableString& inKey, const std::vector<ORX::UInt8>& inData,
                   bool inPersistent) override;
    void AfterWrite(bool /*inSave*/) override {}
    void SetObject(const ORX::ImmutableString& inKey, const ORX::ORXUnknownRef& inValue, bool inPersistent) override;
    void RemoveProperty(const ORX::ImmutableString& inKey) override { PutProperty(inKey, nullptr); }
    IPropertiesRef CloneProperties() override;
    bool CopyProperty(const IPropertiesRef& inSource, const ORX::ImmutableString& inKey) override;

    void CopyAllProperties(const PropertiesImpl& inSource);        // in place of those under the same keys
    void CopyPersistentProperties(const PropertiesImpl& inSource); // keeps those under the same keys

    bool HasPersistentProperties() const;

    // The stored form of the persistent properties. Reading adds to what is there.
    void SerializeProperties(Archive& ar);
    void WriteProperties(DataWriter& inWriter) const;
    void ReadProperties(DataReader& inReader);
    void ReadPropertiesFromObject(const Object& inElement);

    // A null pointer stands for no property.
    PropertyPtr FindProperty(ORX::ImmutableString inKey) const;
    void PutProperty(ORX::ImmutableString inKey, PropertyPtr inProperty);

private:
    struct PrivateImpl;
    using PropertyList = std::vector<std::pair<ORX::ImmutableString, PropertyPtr>>;

    PrivateImpl& GetImpl();
    PropertyList GetProperties() const;

    std::atomic<PrivateImpl*> mImpl{nullptr}; // made by the first write
};
using PropertiesImplRef = ORX::InterfaceRef<PropertiesImpl>;

} // namespace BE
