#include "Core/Stored.h"

#include "BE/Core/ObjectTable.h"
#include "Core/StorageResults.h"
#include "Core/Unresolved.h"

namespace BE {

void StoredObject::SerializeOut(DataWriter& inWriter) const
{
    Archive ar(inWriter, GetVersion());
    const_cast<StoredObject*>(this)->Serialize(ar);
}

void StoredObject::SerializeIn(ORX::UInt32 inVersion, DataReader& inReader)
{
    if (inVersion < GetStoredClass().oldest) throw exIncomingObjectVersionTooOld(GetClassName().c_str(), inVersion);
    Archive ar(inReader, inVersion);
    Serialize(ar);
}

void StoredObject::SerializeInFromObject(const Object& inElement)
{
    Unresolved unresolved;
    Archive ar(inElement, GetVersion(), unresolved);
    Serialize(ar);
    mUnresolved = unresolved.Pack();
}

void StoredObject::FillReferences(const ObjectTable& inTable)
{
    using enum Unresolved::Kind;
    Unresolved::ForEach(mUnresolved, [&](Unresolved::Entry& entry, std::string_view id) {
        if (entry.kind != Reference && entry.kind != Item) return;
        ORX::ORXUnknownRef object;
        inTable.Find(id, object);
        if (!object) LogFault("An object refers to one that is lost.");
        if (object || entry.kind == Item) entry.fill(entry.field, object);
        entry.kind = Done;
    });
}

void StoredObject::ResolveObjectReferences(ObjectTable& inTable)
{
    FillReferences(inTable); // nothing is left to fill when the loader calls
    const Unresolved::Block unresolved = std::move(mUnresolved);
    Unresolved::ForEach(unresolved, [](const Unresolved::Entry& entry, std::string_view) {
        if (entry.kind == Unresolved::Kind::Step) entry.fill(entry.field, nullptr);
    });
}

} // namespace BE
