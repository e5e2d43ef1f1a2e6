#pragma once
#include <array>

#include "BE/DVD/IDVDLinkableItem.h"
#include "BE/DVD/IDVDMenu.h"
#include "BE/DVD/IDVDPrivate.h"
#include "BE/DVD/IRetireClass.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "DVD/MenuBackground.h"
#include "ORX/Messaging.h"

namespace BE {

class DVDMenu final : public IDVDMenu,
                      public IRetireClass,
                      public IDVDLinkableItem,
                      public ORX::IWeakReferenceCapable,
                      public IDVDPrivate,
                      public ORX::Listener,
                      public Stored<DVDMenu> {
    ORX_BROKERED_OBJECT(DVDMenu, IDVDMenu, IRetireClass, StoredObject, IDVDLinkableItem, ORX::IWeakReferenceCapable,
                        IDVDPrivate)
public:
    static constexpr StoredClass kClass{kDVDMenuClassID, "DVDMenu", 5};
    DVDMenu();

    void SetInternalData(const IDVDMenuDataRef& inData) override;
    IDVDMenuDataRef GetInternalData() const override { return mData; }
    IDVDMenuRef Clone() const override;

    void SetItems(const std::vector<IDVDMenuItemRef>& inItems) override;
    void AddItem(const IDVDMenuItemRef& inDVDMenuBGItem) override;
    ORX::UInt32 GetItemCount() const override { return ORX::UInt32(mItems.size()); }
    ORX::UInt32 GetItemCountOfType(ORX::UInt32 inItemType) const override { return Count(inItemType, mItems.size()); }
    IDVDMenuItemRef GetItem(ORX::UInt32 inIndex) const override;
    IDVDMenuItemRef GetItemOfType(ORX::UInt32 inItemType, ORX::UInt32 inIndex) const override;
    ORX::UInt32 GetIndexWithinType(ORX::UInt32 inIndex) const override;
    IDVDMenuItemRef GetFirstItemOfType(ORX::UInt32 inItemType) const override { return GetItemOfType(inItemType, 0); }
    bool HasOverlappingButtons() const override;
    bool GetOverlappingButtons(std::vector<IDVDMenuItemRef>& ioButtons) const override;

    void SetBackgroundVideoClip(const IMasterClipRef& inClip) override;
    void SetBackgroundAudioClip(const IMasterClipRef& inClip) override;
    IMasterClipRef GetBackgroundVideoClip() const override { return mData->GetBackgroundVideoClip(); }
    IMasterClipRef GetBackgroundAudioClip() const override { return mData->GetBackgroundAudioClip(); }
    IMasterClipRef GetDefaultBackgroundClip() const override { return mData->GetDefaultBackgroundClip(); }
    bool HasBackgroundAudioClip() const override { return bool(GetBackgroundAudioClip()); }
    bool IsSynchedAudioVideo() const override { return mData->IsSynchedAudioVideo(); }
    void SetBackgroundVideoClipTiming(const TickTime& inInPoint, const TickTime& inDuration) override;
    void SetBackgroundAudioClipTiming(const TickTime& inInPoint, const TickTime& inDuration) override;
    void GetBackgroundVideoClipTiming(TickTime& outInPoint, TickTime& outDuration) const override;
    void GetBackgroundAudioClipTiming(TickTime& outInPoint, TickTime& outDuration) const override;
    TickTime GetMotionButtonDuration() const override { return mData->GetMotionButtonDuration(); }
    void SetMotionButtonDuration(const TickTime& inDuration) override;
    void SetBackgroundCrossDissolve(bool inDissolves, const Guid& inMediaType) override;
    bool HasBackgroundCrossDissolve(const Guid& inType) const override { return mData->HasCrossDissolve(inType); }
    void SetUseStillFrame(bool inUseStillFrame) override;
    bool GetUseStillFrame() const override { return mData->GetUseStillFrame(); }
    void CopyBackgroundFrom(const IDVDMenuRef& inOther) override;

    UTF16String MakeUniqueTempPath() const override;
    void SetMenuTexts(const UTF16String& inFirst, const UTF16String& inSecond, const UTF16String& inThird) override;
    void GetMenuTexts(UTF16String& outFirst, UTF16String& outSecond, UTF16String& outThird) const override;

    void PassThrough1(ORX::UInt32& ioValue) override { mData->PassThrough1(ioValue); }
    void PassThrough2(ORX::UInt32& outValue) override { mData->PassThrough2(outValue); }
    void PassThrough3(ORX::UInt32& outValue) override { mData->PassThrough3(outValue); }
    void PassThrough4(ORX::UInt32& outValue) override { mData->PassThrough4(outValue); }
    void PassThrough5(ORX::UInt32& outValue) override { mData->PassThrough5(outValue); }
    void PassThrough6(ORX::UInt32& ioValue) override { mData->PassThrough6(ioValue); }
    ORX::UInt32 PassThrough7(const ORX::ORXUnknownRef& inObject, const TickTime& inTime, ORX::UInt32 inValue,
                             bool inFlag) override
    {
        return mData->PassThrough7(inObject, inTime, inValue, inFlag);
    }
    void PassThrough8(ORX::UInt32& outValue) override { mData->PassThrough8(outValue); }
    void PassThrough9(ORX::UInt32& outValue) override { mData->PassThrough9(outValue); }
    bool PassThrough10() override { return mData->PassThrough10(); }

    void Retire() override { IRetireClassRef(mData)->Retire(); }
    void Unretire() override { IRetireClassRef(mData)->Unretire(); }
    ORX::ORXUnknownRef GetOwnerObject() override { return IDVDMenuRef(this); }

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport, PostProcessContext& ioContext) override;
    void OnMessage(const ORX::Message& inMessage) override;
    void Serialize(Archive& ar) override;

private:
    ORX::UInt32 Count(ORX::UInt32 inItemType, std::size_t inEnd) const;
    void RestoreBackground();
    void OnBackgroundClipChanged(const IMasterClipRef& inClip);

    std::vector<IDVDMenuItemRef> mItems;
    IDVDMenuDataRef mData;
    MenuBackground mBackground; // as it was read, or as the data had it last
    UTF16String mMenuInfo;      // the template document, and the type, likewise
    DVDMenuType mMenuType = kDVDMenuType_Main;
    std::array<UTF16String, 3> mTexts;
    bool mIsBackgroundMediaPending = false; // the file of the video is not ready yet
};

} // namespace BE
