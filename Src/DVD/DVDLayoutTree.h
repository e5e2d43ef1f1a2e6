#pragma once
#include "BE/DVD/IDVDLayoutTree.h"
#include "BE/DVD/IDVDPrivate.h"
#include "BE/DVD/IRetireClass.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class DVDLayoutTree final : public IDVDLayoutTree,
                            public IRetireClass,
                            public IDVDPrivate,
                            public Stored<DVDLayoutTree> {
    ORX_OBJECT(DVDLayoutTree, IDVDLayoutTree, StoredObject, IRetireClass, IDVDPrivate)
public:
    static constexpr StoredClass kClass{kDVDLayoutTreeClassID, "DVDLayoutTree", 4};

    void SetDVDTemplateInfo(const DVDTemplateInfoPtr& inDVDTemplateInfo) override;
    DVDTemplateInfoPtr GetDVDTemplateInfo() const override { return mTemplateInfo; }

    IDVDMenuRef GetMenu(ORX::UInt32 inIndex, DVDMenuType inType) const override;
    ORX::UInt32 GetMenuCount(DVDMenuType inType) const override;
    bool HasMenus() const override { return !mMenus.empty(); }
    void AddMenu(const IDVDMenuRef& inMenu) override;
    void RemoveMenu(const IDVDMenuRef& inMenu) override;
    void ClearMenus() override;
    void UpdateMenus() override;
    bool HasOverlappingButtons() const override;

    IDVDMenuRef GetCurrentMenu() const override { return GetMenu(mCurrent.index, mCurrent.type); }
    bool SetCurrentMenu(ORX::UInt32 inIndex, DVDMenuType inType) override;
    bool GetCurrentMenuIndex(ORX::UInt32& outIndex, DVDMenuType& outType) const override;

    void SetChapterPoints(const IDVDChapterPointsRef& inChapterPoints) override { mChapterPoints = inChapterPoints; }
    IDVDChapterPointsRef GetChapterPoints() const override { return mChapterPoints; }
    ORX::ORXUnknownRef GetSelfReference() override { return IDVDLayoutTreeRef(this); }

    void Retire() override;
    void Unretire() override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    template <class Interface, class... Parameters, class... Arguments>
    void TellMenus(void (Interface::*inOperation)(Parameters...), Arguments&... inArguments) const;
    bool AreTemplatesOnDisk() const;
    void SerializeTemplateInfo(Archive& ar);

    std::vector<IDVDMenuRef> mMenus;
    struct {
        ORX::UInt32 index = 0;
        DVDMenuType type = kDVDMenuType_Main;
    } mCurrent;
    IDVDChapterPointsRef mChapterPoints;
    DVDTemplateInfoPtr mTemplateInfo;
    bool mIsRetired = false;
};

} // namespace BE
