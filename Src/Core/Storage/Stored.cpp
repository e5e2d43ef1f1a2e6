#include "Core/Stored.h"

#include <utility>

#include "BE/Core/ObjectTable.h"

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
    if (!unresolved.references.empty() || !unresolved.steps.empty())
        mUnresolved = std::make_unique<Unresolved>(std::move(unresolved));
}

void StoredObject::FillReferences(const ObjectTable& inTable)
{
    if (!mUnresolved) return;
    for (const auto& [id, field, fill, isItem] : std::exchange(mUnresolved->references, {})) {
        ORX::ORXUnknownRef object;
        inTable.Find(id, object);
        if (object || isItem) fill(field, object);
    }
}

void StoredObject::ResolveObjectReferences(ObjectTable& inTable)
{
    FillReferences(inTable); // nothing is left to fill when the loader calls
    if (const auto unresolved = std::move(mUnresolved))
        for (const auto& step : unresolved->steps) step();
}

} // namespace BE
