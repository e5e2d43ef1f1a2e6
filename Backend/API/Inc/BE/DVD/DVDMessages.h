#pragma once
#include <set>

#include "BE/DVD/IDVDMenu.h"
#include "ORX/Messaging.h"

namespace BE {

// Menus of a disc changed. Listeners hear of all menus of an edit at once.
struct DVDLayoutTreeChangedMessage : ORX::MessageImpl<DVDLayoutTreeChangedMessage> {
    explicit DVDLayoutTreeChangedMessage(IDVDMenuRef inMenu) : menus{std::move(inMenu)} {}
    std::set<IDVDMenuRef> menus;
};

} // namespace BE
