#pragma once
#include "Core/Archive.h"

namespace BE {

// For a part that settings have from the start. They keep their own where a damaged file has none that fits.
template <class T>
void SerializeOwnPart(Archive& ar, Key inKey, ORX::InterfaceRef<T>& ioPart)
{
    if (ar.IsWriting()) return ar.Ref(inKey, ioPart);
    ar.ReadRef(inKey, &ioPart, [](void* field, const ORX::ORXUnknownRef& object) {
        if (const ORX::InterfaceRef<T> part{object}) *static_cast<ORX::InterfaceRef<T>*>(field) = part;
    });
}

} // namespace BE
