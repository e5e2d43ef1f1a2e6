#pragma once
#include <set>

#include "BE/Core/Keys.h"
#include "BE/DVD/IDVDMenu.h"
#include "ORX/Messaging.h"

namespace BE {

// Where a menu tells that the file of its background has become ready. Edits are told by the video track group.
inline constexpr Key kDVDLayoutStation{"be.dvdlayout"};

// Menus of a disc changed. Listeners hear of all menus of an edit at once.
struct DVDLayoutTreeChangedMessage : ORX::MessageImpl<DVDLayoutTreeChangedMessage> {
    explicit DVDLayoutTreeChangedMessage(IDVDMenuRef inMenu) : menus{std::move(inMenu)} {}
    std::set<IDVDMenuRef> menus;
};

} // namespace BE
