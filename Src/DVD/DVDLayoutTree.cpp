/*
 * Keeps a DVD's menus, template details and chapter points, and passes lifecycle and processing
 * calls on to the menus. A menu is found by an index that counts within a type, and the current
 * menu is remembered in the same way, as an index and a type instead of a reference.
 * Post-processing and post-loading reach the menus only when both template files exist.
 */
#include "DVD/DVDLayoutTree.h"

#include <algorithm>

#include "BE/Host/ProjectLoadSupport.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "DVD/DVDChapterPoints.h"
#include "DVD/TemplatePaths.h"

namespace BE {

namespace {

bool IsOfType(const IDVDMenuRef& inMenu, DVDMenuType inType)
{
    return inType == kDVDMenuType_Any || inMenu->GetInternalData()->GetMenuType() == inType;
}

void ConvertPaths(DVDTemplateInfo& ioInfo, kelcore::UTF16String (*inConvert)(const kelcore::UTF16String&))
{
    for (auto* path : {&ioInfo.directoryPath, &ioInfo.mainMenuPath, &ioInfo.subMenuPath}) *path = inConvert(*path);
}

} // namespace

void DVDLayoutTree::SetDVDTemplateInfo(const DVDTemplateInfoPtr& inDVDTemplateInfo)
{
    KEL_REQUIRE(inDVDTemplateInfo);
    mTemplateInfo = inDVDTemplateInfo;
}

IDVDMenuRef DVDLayoutTree::GetMenu(ORX::UInt32 inIndex, DVDMenuType inType) const
{
    // The index drops only at menus of the wanted type. With types A, B and A, index 1 of A passes
    // the first, skips B and ends at the third.
    for (const IDVDMenuRef& menu : mMenus)
        if (IsOfType(menu, inType) && inIndex-- == 0) return menu;
    return {};
}

ORX::UInt32 DVDLayoutTree::GetMenuCount(DVDMenuType inType) const
{
    return ORX::UInt32(std::ranges::count_if(mMenus, [=](const IDVDMenuRef& menu) { return IsOfType(menu, inType); }));
}

void DVDLayoutTree::AddMenu(const IDVDMenuRef& inMenu)
{
    KEL_REQUIRE(inMenu != NULL);
    mMenus.push_back(inMenu);
}

void DVDLayoutTree::RemoveMenu(const IDVDMenuRef& inMenu)
{
    KEL_REQUIRE(inMenu != NULL);
    if (const auto menu = std::find(mMenus.begin(), mMenus.end(), inMenu); menu != mMenus.end()) mMenus.erase(menu);
    // A current index that still finds a menu stays as it is. With three menus of the type and
    // index 2, a removal leaves two and the index becomes 1; an index of 0 that finds nothing goes
    // back to the default.
    if (GetCurrentMenu()) return;
    if (mCurrent.index > 0)
        --mCurrent.index;
    else
        mCurrent = {};
}

void DVDLayoutTree::ClearMenus()
{
    mMenus.clear();
    mCurrent = {};
}

void DVDLayoutTree::UpdateMenus()
{
    for (const IDVDMenuRef& menu : mMenus) menu->GetInternalData()->Update();
}

bool DVDLayoutTree::HasOverlappingButtons() const
{
    return std::ranges::any_of(mMenus, &IDVDMenu::HasOverlappingButtons);
}

bool DVDLayoutTree::SetCurrentMenu(ORX::UInt32 inIndex, DVDMenuType inType)
{
    if (!GetMenu(inIndex, inType)) return false;
    mCurrent = {inIndex, inType};
    return true;
}

bool DVDLayoutTree::GetCurrentMenuIndex(ORX::UInt32& outIndex, DVDMenuType& outType) const
{
    if (!GetCurrentMenu()) return false;
    outIndex = mCurrent.index;
    outType = mCurrent.type;
    return true;
}

template <class Interface, class... Parameters, class... Arguments>
void DVDLayoutTree::TellMenus(void (Interface::*inOperation)(Parameters...), Arguments&... inArguments) const
{
    // Menus without the interface are skipped. The arguments go on as lvalues, so all menus share
    // one context and none is moved from.
    for (const IDVDMenuRef& menu : mMenus)
        if (const ORX::InterfaceRef<Interface> face{menu}) std::invoke(inOperation, *face, inArguments...);
}

void DVDLayoutTree::Retire()
{
    TellMenus(&IRetireClass::Retire);
    mIsRetired = true;
}

void DVDLayoutTree::Unretire()
{
    // Menus are told only if the tree was retired, so a second call does nothing.
    if (mIsRetired) TellMenus(&IRetireClass::Unretire);
    mIsRetired = false;
}

bool DVDLayoutTree::AreTemplatesOnDisk() const
{
    return mTemplateInfo && ORX::PathUtils::ExistsOnDisk(mTemplateInfo->mainMenuPath) &&
           ORX::PathUtils::ExistsOnDisk(mTemplateInfo->subMenuPath);
}

void DVDLayoutTree::PreProcess(PreProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(GetSelfReference())) TellMenus(&IDVDPrivate::PreProcess, ioContext);
}

void DVDLayoutTree::PostProcess(PostProcessContext& ioContext)
{
    // The mark comes before the disk test, so the visit is recorded even when a template file is
    // absent.
    if (!ioContext.MarkVisited(GetSelfReference()) && AreTemplatesOnDisk())
        TellMenus(&IDVDPrivate::PostProcess, ioContext);
}

void DVDLayoutTree::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisitedAndStep(GetSelfReference()) && AreTemplatesOnDisk())
        TellMenus(&IDVDPrivate::PostLoad, inLoadSupport, ioContext);
}

void DVDLayoutTree::SerializeTemplateInfo(Archive& ar)
{
    // A copy, so that the converted paths reach the file but not the live info, which is shared.
    DVDTemplateInfo info = ar.IsWriting() ? *mTemplateInfo : DVDTemplateInfo();
    if (ar.IsWriting()) ConvertPaths(info, TemplatePaths::ToStored);
    ar.Value("DVDThemeName", info.themeName);
    ar.Value("DVDTemplateName", info.templateName);
    ar.Value("DVDDirectoryPath", info.directoryPath);
    ar.Value("DVDMainMenuPath", info.mainMenuPath);
    ar.Value("DVDSubMenuPath", info.subMenuPath);
    ar.Value("DVDMainMenuBGPath", info.mainMenuBGPath);
    ar.Value("DVDSubMenuBGPath", info.subMenuBGPath);
    ar.Value("AutoPlay", info.autoPlay);
    if (ar.IsWriting()) return;

    // Forms from version 4 on have their three template paths converted back; for older ones the
    // template is looked up by version.
    if (ar.Version() >= 4)
        ConvertPaths(info, TemplatePaths::FromStored);
    else
        TemplatePaths::FindOldTemplate(info, ar.Version());
    mTemplateInfo = std::make_shared<DVDTemplateInfo>(std::move(info));
}

void DVDLayoutTree::Serialize(Archive& ar)
{
    // Older versions are read, newer ones are not.
    if (ar.Version() > kClass.version) return;
    // When writing, SerializeTemplateInfo reads through the pointer, so a tree without template
    // info leaves that part out.
    if (ar.IsReading() || mTemplateInfo) SerializeTemplateInfo(ar);
    if (ar.IsReading()) {
        mChapterPoints = ORX::NewInstance<DVDChapterPoints>();
        StoredObjectRef(mChapterPoints)->Serialize(ar);
    } else if (mChapterPoints) {
        ISerializeableRef(mChapterPoints)->SerializeOut(*ar.Writer()); // it may be the host's
    }
    ar.Items("DVDMenuList", "DVDMenu", mMenus);
    // The other methods read through each menu without a test, so null entries must not stay in
    // the list.
    ar.AfterRead([this] { std::erase(mMenus, nullptr); });
}

} // namespace BE
