#pragma once
#include "Core/Archive.h"

namespace BE {

// How a class is known in files.
struct StoredClass {
    kelcore::utility::Guid id;
    Key name;               // the element name of its objects
    ORX::UInt32 version;    // the form that is written
    ORX::UInt32 oldest = 0; // the oldest form that is read
    bool isVital = false;   // holds the work of others: a document in which it is damaged stays shut
};

// Base of every stored class: answers BE::ISerializeable and BE::IObjectSerializeable.
class StoredObject : public ISerializeable, public IObjectSerializeable {
    ORX_PART(StoredObject, ISerializeable, IObjectSerializeable, StoredObject)
    ORX_INTERFACE_ID(StoredObject, "5d0e2f0c-3f4b-4a51-9a0e-7c1f5f0a6b21")
public:
    // Names every field, to write and to read it. A write changes nothing but what is remembered of a host's answers.
    virtual void Serialize(Archive& ar) = 0;
    virtual const StoredClass& GetStoredClass() const = 0;

    void SerializeIn(ORX::UInt32 inVersion, DataReader&) final;
    void SerializeOut(DataWriter&) const final;
    ORX::UInt32 GetVersion() const final { return GetStoredClass().version; }
    kelcore::utility::Guid GetClassID() const final { return GetStoredClass().id; }
    ORX::ImmutableString GetClassName() const final { return GetStoredClass().name; }

    void SerializeInFromObject(const Object&) final;
    void ResolveObjectReferences(ObjectTable&) final;
    void FillReferences(const ObjectTable&); // the loader fills those of all objects first

private:
    std::unique_ptr<char[]> mUnresolved; // packed; from SerializeInFromObject to ResolveObjectReferences
};
using StoredObjectRef = ORX::InterfaceRef<StoredObject>;

// Supplies the class's own kClass.
template <class Self> class Stored : public StoredObject {
public:
    const StoredClass& GetStoredClass() const final { return Self::kClass; }
};

} // namespace BE
