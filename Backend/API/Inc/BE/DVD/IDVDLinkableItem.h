#pragma once
#include "ORX/Unknown.h"

namespace BE {

// What a button can lead to: a menu or a chapter point. It also answers ORX::IWeakReferenceCapable.
struct IDVDLinkableItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDLinkableItem, "c37e8f0b-174b-4703-a693-f59301a58e31")
    virtual ORX::ORXUnknownRef GetOwnerObject() = 0;
};
using IDVDLinkableItemRef = ORX::InterfaceRef<IDVDLinkableItem>;

} // namespace BE
