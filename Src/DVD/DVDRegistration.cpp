#include "DVD/DVDRegistration.h"

#include "BE/DVD/DVDMessages.h"
#include "Core/MessagePoolers.h"
#include "DVD/DVDButton.h"
#include "DVD/DVDChapterPoint.h"
#include "DVD/DVDChapterPoints.h"
#include "DVD/DVDImageItem.h"
#include "DVD/DVDLayoutTree.h"
#include "DVD/DVDMenu.h"
#include "DVD/DVDTextItem.h"
#include "ORX/ClassFactory.h"

namespace BE {

namespace {

class DVDLayoutTreeChangedMessagePooler final : public SimpleMessagePooler<DVDLayoutTreeChangedMessage> {
    void Merge(DVDLayoutTreeChangedMessage& ioKept, const DVDLayoutTreeChangedMessage& inSent) const override
    {
        ioKept.menus.insert(inSent.menus.begin(), inSent.menus.end());
    }
};

} // namespace

void RegisterDVDClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kDVDButtonClassID, "kDVDButtonClassID", "DVDButton", CreateObject<DVDButton>);
    RegisterORXClass(kDVDChapterPointClassID, "kDVDChapterPointClassID", "DVDChapterPoint",
                     CreateObject<DVDChapterPoint>);
    RegisterORXClass(kDVDChapterPointsClassID, "kDVDChapterPointsClassID", "DVDChapterPoints",
                     CreateObject<DVDChapterPoints>);
    RegisterORXClass(kDVDImageItemClassID, "kDVDImageItemClassID", "DVDImageItem", CreateObject<DVDImageItem>);
    RegisterORXClass(kDVDLayoutTreeClassID, "kDVDLayoutTreeClassID", "DVDLayoutTree", CreateObject<DVDLayoutTree>);
    RegisterORXClass(kDVDMenuClassID, "kDVDMenuClassID", "DVDMenu", CreateObject<DVDMenu>);
    RegisterORXClass(kDVDMenuItemClassID, "kDVDMenuItemClassID", "DVDMenuItem", CreateObject<PlainDVDMenuItem>);
    RegisterORXClass(kDVDTextItemClassID, "kDVDTextItemClassID", "DVDTextItem", CreateObject<DVDTextItem>);
}

void RegisterDVDPoolers() { AddPooler<DVDLayoutTreeChangedMessagePooler>(); }

} // namespace BE
