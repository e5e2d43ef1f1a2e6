/*
 * Creates the DVD objects and hands them out by interface, so that callers need none of the
 * concrete classes. Each call makes a new instance without arguments; a button's data, menu and
 * link, for example, are given to it afterwards through Initialize.
 */
#include "BE/DVD/DVDFactory.h"

#include "DVD/DVDButton.h"
#include "DVD/DVDChapterPoint.h"
#include "DVD/DVDChapterPoints.h"
#include "DVD/DVDImageItem.h"
#include "DVD/DVDLayoutTree.h"
#include "DVD/DVDMenu.h"
#include "DVD/DVDTextItem.h"

namespace BE {

IDVDLayoutTreeRef DVDFactory::CreateDVDLayoutTree() { return ORX::NewInstance<DVDLayoutTree>(); }
IDVDMenuRef DVDFactory::CreateDVDMenu() { return ORX::NewInstance<DVDMenu>(); }
IDVDChapterPointsRef DVDFactory::CreateDVDChapterPoints() { return ORX::NewInstance<DVDChapterPoints>(); }
IDVDChapterPointRef DVDFactory::CreateDVDChapterPoint() { return ORX::NewInstance<DVDChapterPoint>(); }
IDVDTextItemRef DVDFactory::CreateDVDTextItem() { return ORX::NewInstance<DVDTextItem>(); }
IDVDImageItemRef DVDFactory::CreateDVDImageItem() { return ORX::NewInstance<DVDImageItem>(); }
IDVDButtonRef DVDFactory::CreateDVDButton() { return ORX::NewInstance<DVDButton>(); }

} // namespace BE
