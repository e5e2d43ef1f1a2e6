#pragma once
#include "BE/Core/Serializeable.h"

namespace BE {

// The identity of media, clips, project items and sequences. It has none until the class asks for one or a file gives
// it.
class UniqueSerializeableMixin : public IUniqueSerializeable, public ORX::IWeakReferenceCapable {
    ORX_PART(UniqueSerializeableMixin, IUniqueSerializeable, ORX::IWeakReferenceCapable)
public:
    kelcore::utility::Guid GetUniqueID() const override { return mUniqueID; }
    void SetUniqueID(const kelcore::utility::Guid& inID) override { mUniqueID = inID; }
    ORX::ORXUnknownRef GetSerializeableObject() override { return IUniqueSerializeableRef(this); }
    void RegenerateUniqueID() { mUniqueID = kelcore::utility::Guid::CreateUnique(); }

private:
    kelcore::utility::Guid mUniqueID;
};

} // namespace BE
