#pragma once
#include "ORX/Unknown.h"

namespace BE {

// Media information answers this when its pictures are made from sequences, so that none of them ends up in itself.
struct ISequenceReference : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequenceReference, "c41f7a26-0b5d-4e93-8a7c-52d9e6b3f108")
    virtual bool RefersToSequence(const kelcore::utility::Guid& inUniqueID) = 0;
};
using ISequenceReferenceRef = ORX::InterfaceRef<ISequenceReference>;

} // namespace BE
