#pragma once
#include "BE/DVD/IDVDButton.h"
#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/Export.h"

namespace BE {

// Makes the parts of a disc, empty and without data.
class BE_EXPORT DVDFactory {
public:
    static IDVDLayoutTreeRef CreateDVDLayoutTree();
    static IDVDMenuRef CreateDVDMenu();
    static IDVDChapterPointsRef CreateDVDChapterPoints();
    static IDVDChapterPointRef CreateDVDChapterPoint();
    static IDVDTextItemRef CreateDVDTextItem();
    static IDVDImageItemRef CreateDVDImageItem();
    static IDVDButtonRef CreateDVDButton();
};

} // namespace BE
