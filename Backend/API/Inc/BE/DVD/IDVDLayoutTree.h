#pragma once
#include "BE/DVD/IDVDChapterPoints.h"
#include "BE/DVD/IDVDMenu.h"

namespace BE {

// The template that the menus of a disc were built from, if any. Files in the folder of the program are found there on
// any machine. When others have moved, set their new paths between LoadProject and PostLoad; CreateMenuData still gets
// the old one.
struct DVDTemplateInfo {
    kelcore::UTF16String directoryPath, mainMenuPath, subMenuPath; // absolute, or empty
    kelcore::UTF16String mainMenuBGPath, subMenuBGPath;            // relative to the folder of the program
    kelcore::UTF16String firstHostText, secondHostText;            // not stored
    kelcore::UTF16String templateName, themeName;
    bool autoPlay = false;
    bool operator==(const DVDTemplateInfo&) const = default;
};
using DVDTemplateInfoPtr = ORX::ObjectPtr<DVDTemplateInfo>;

// The menus of the disc that is made of a sequence; it answers IRetireClass. An index counts the menus of one type. To
// take a disc away, give its sequence an empty layout.
//
// After a load the menus have no data when the file at mainMenuPath or subMenuPath is missing. Then their types are not
// known: ask only for kDVDMenuType_Any, and look at IDVDMenu::GetInternalData before you use a menu.
struct IDVDLayoutTree : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IDVDLayoutTree, "6c0f6d52-93b7-4a7e-8f1c-52d0b4e7a913")
    virtual void SetDVDTemplateInfo(const DVDTemplateInfoPtr& inDVDTemplateInfo) = 0; // shared, not copied
    virtual DVDTemplateInfoPtr GetDVDTemplateInfo() const = 0;                        // may be empty

    virtual IDVDMenuRef GetMenu(ORX::UInt32 inIndex, DVDMenuType inType) const = 0; // or empty
    virtual ORX::UInt32 GetMenuCount(DVDMenuType inType) const = 0;
    virtual bool HasMenus() const = 0;
    virtual void AddMenu(const IDVDMenuRef& inMenu) = 0;
    virtual void RemoveMenu(const IDVDMenuRef& inMenu) = 0;
    virtual void ClearMenus() = 0;
    virtual void UpdateMenus() = 0;
    virtual bool HasOverlappingButtons() const = 0;

    // Empty or false when there is no such menu.
    virtual IDVDMenuRef GetCurrentMenu() const = 0;
    virtual bool SetCurrentMenu(ORX::UInt32 inIndex, DVDMenuType inType) = 0;
    virtual bool GetCurrentMenuIndex(ORX::UInt32& outIndex, DVDMenuType& outType) const = 0;

    virtual void SetChapterPoints(const IDVDChapterPointsRef& inChapterPoints) = 0;
    virtual IDVDChapterPointsRef GetChapterPoints() const = 0; // may be empty

    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IDVDLayoutTreeRef = ORX::InterfaceRef<IDVDLayoutTree>;

} // namespace BE
