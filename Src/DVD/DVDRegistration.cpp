#include "DVD/DVDRegistration.h"

#include "BE/DVD/DVDMessages.h"
#include "Core/MessagePoolers.h"

namespace BE {

namespace {

class DVDLayoutTreeChangedMessagePooler final : public SimpleMessagePooler<DVDLayoutTreeChangedMessage> {
    void Merge(DVDLayoutTreeChangedMessage& ioKept, const DVDLayoutTreeChangedMessage& inSent) const override
    {
        ioKept.menus.insert(inSent.menus.begin(), inSent.menus.end());
    }
};

} // namespace

void RegisterDVDPoolers() { AddPooler<DVDLayoutTreeChangedMessagePooler>(); }

} // namespace BE
