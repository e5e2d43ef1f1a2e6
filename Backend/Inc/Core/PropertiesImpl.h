#pragma once
#include "BE/Core/IProperties.h"

namespace BE {

class DataReader;
class DataWriter;
class Object;

class PropertiesImpl : public IProperties {
    ORX_PART(PropertiesImpl, IProperties, PropertiesImpl)
    ORX_INTERFACE_ID(PropertiesImpl, "1c0f562a-12bb-429c-ad41-19fc3cafb231")

    bool GetValue(const ORX::ImmutableString& inKey, SerializeableValueBase& outValue) override;
    bool GetBinary(const ORX::ImmutableString& inKey, std::vector<ORX::UInt8>& outData) override;
    void BeforeRead() override {}
    bool GetObject(const ORX::ImmutableString& inKey, ORX::ORXUnknownRef& ioObject) override;
    void SetValue(const ORX::ImmutableString& inKey, const SerializeableValueBase& inValue, bool inPersistent) override;
    void SetBinary(const ORX::ImmutableString& inKey, const std::vector<ORX::UInt8>& inData, bool inPersistent) override;
    void AfterWrite(bool /*inSave*/) override {}
    void SetObject(const ORX::ImmutableString& inKey, const ORX::ORXUnknownRef& inValue, bool inPersistent) override;
    void RemoveProperty(const ORX::ImmutableString& inKey) override;
    IPropertiesRef CloneProperties() override;
    bool CopyProperty(const IPropertiesRef& inSource, const ORX::ImmutableString& inKey) override;

    // The stored form of the persistent properties.
    void WriteProperties(DataWriter& inWriter) const;
    void ReadProperties(DataReader& inReader);
    void ReadPropertiesFromObject(const Object& inElement);
};
using PropertiesImplRef = ORX::InterfaceRef<PropertiesImpl>;

} // namespace BE
