#pragma once
#include "ORX/Strings.h"
#include "ORX/Unknown.h"

namespace BE {

class DataReader;
class DataWriter;
class Object;
class ObjectTable;

// An object that can be stored in a document and made again from it.
struct ISerializeable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISerializeable, "EE7A11B2-FC5F-4E22-BA2E-6C5D9340CDBD")
    virtual void SerializeIn(ORX::UInt32 inVersion, DataReader& inReader) = 0; // the version that was written
    virtual void SerializeOut(DataWriter& inWriter) const = 0;
    virtual ORX::UInt32 GetVersion() const = 0;
    virtual kelcore::utility::Guid GetClassID() const = 0; // known to the class factory
    virtual ORX::ImmutableString GetClassName() const = 0; // the name of its element
};
using ISerializeableRef = ORX::InterfaceRef<ISerializeable>;

// The same for the loader of recent project files, which reads a file as a stream.
struct IObjectSerializeable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IObjectSerializeable, "359785B8-9A35-49A4-266B-F7C104658582")
    virtual void SerializeInFromObject(const Object& inElement) = 0; // other objects may not exist yet
    virtual void ResolveObjectReferences(ObjectTable& inTable) = 0;  // now all of them do
};
using IObjectSerializeableRef = ORX::InterfaceRef<IObjectSerializeable>;

// An object with an identity of its own, the same in every document.
struct IUniqueSerializeable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IUniqueSerializeable, "9F9AA5C7-3DCC-4A38-9300-4B93A21F3703")
    virtual kelcore::utility::Guid GetUniqueID() const = 0;
    virtual void SetUniqueID(const kelcore::utility::Guid& inID) = 0;
    virtual ORX::ORXUnknownRef GetSerializeableObject() = 0;
};
using IUniqueSerializeableRef = ORX::InterfaceRef<IUniqueSerializeable>;

// An object that keeps the objects it refers to within its own stored form.
struct IScopedSerializeable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IScopedSerializeable, "D158E9D7-2098-4C1D-BF15-559278C4B834")
    virtual bool UsesOwnScope(ORX::UInt32 inVersion) const = 0; // whether that version did
};
using IScopedSerializeableRef = ORX::InterfaceRef<IScopedSerializeable>;

} // namespace BE
