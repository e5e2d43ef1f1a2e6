#include "DVD/DVDMenu.h"

#include <algorithm>

#include "BE/Clip/ClipMessages.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/INotification.h"
#include "BE/DVD/DVDMessages.h"
#include "BE/Media/IMedia.h"
#include "Clip/IMasterClipPrivate.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Core/Preferences.h"
#include "Core/StorageResults.h"
#include "DVD/StoredValues.h"
#include "DVD/TemplatePaths.h"

namespace BE {

using kelcore::UTF16String;
using kelmediatypes::TickTime;

namespace {

bool Overlap(const ORX::ParamRect& a, const ORX::ParamRect& b)
{
    return b.right >= a.left && b.left <= a.right && b.top <= a.bottom && b.bottom >= a.top;
}

// A button without data does not even know its type.
bool IsActiveButton(const IDVDMenuItemRef& inItem)
{
    const IInternalDataRef data = inItem->GetInternalData();
    return data && data->IsActive() && inItem->GetItemType() >= kDVDItemType_FirstButton;
}

bool IsBackgroundMediaPending(const IMasterClipRef& inClip)
{
    const IClipRef clip = inClip ? inClip->GetClip(kMediaType_Any, 0) : nullptr;
    const IMediaContentRef content(clip ? clip->GetContent() : nullptr);
    const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
    if (!media || media->GetFilePath().empty()) return false;
    if (!ORX::PathUtils::ExistsOnDisk(media->GetFilePath())) return true;
    const Deprecated::IMediaInfoRef info = media->GetMediaInfo();
    return info && info->IsFilePending();
}

ORX::ImmutableString GetStation(const IMasterClipRef& inClip) { return INotificationRef(inClip)->GetStationName(); }

void PostProcessClip(const IMasterClipRef& inClip, PostProcessContext& ioContext)
{
    if (inClip) IMasterClipPrivateRef(inClip)->PostProcess(ioContext);
}

void PostLoadClip(const IMasterClipRef& inClip, const IProjectLoadSupportRef& inLoadSupport,
                  PostProcessContext& ioContext)
{
    if (inClip) IMasterClipPrivateRef(inClip)->PostLoad(inLoadSupport, ioContext);
}

} // namespace

DVDMenu::DVDMenu() { ORX::StationUtils::AddListener(kPreferencesChangedStation, this); }

void DVDMenu::SetInternalData(const IDVDMenuDataRef& inData)
{
    mData = inData;
    mBackground = MenuBackground::Of(*mData);
}

IDVDMenuRef DVDMenu::Clone() const
{
    const IDVDMenuDataRef data = mData->Clone();
    std::vector<IDVDMenuItemRef> items;
    for (const IDVDMenuItemRef& item : mItems) items.push_back(item->Clone());
    const auto clone = ORX::NewInstance<DVDMenu>();
    clone->SetInternalData(data);
    clone->SetItems(items);
    return clone;
}

void DVDMenu::SetItems(const std::vector<IDVDMenuItemRef>& inItems)
{
    mItems = inItems;
    for (const IDVDMenuItemRef& item : mItems) item->SetParentMenu(this);
    mData->SetItems(mItems);
}

void DVDMenu::AddItem(const IDVDMenuItemRef& inDVDMenuBGItem)
{
    KEL_REQUIRE(inDVDMenuBGItem != NULL);
    mItems.push_back(inDVDMenuBGItem);
}

IDVDMenuItemRef DVDMenu::GetItem(ORX::UInt32 inIndex) const
{
    return inIndex < mItems.size() ? mItems[inIndex] : nullptr;
}

IDVDMenuItemRef DVDMenu::GetItemOfType(ORX::UInt32 inItemType, ORX::UInt32 inIndex) const
{
    for (const IDVDMenuItemRef& item : mItems)
        if (item->GetItemType() == inItemType && inIndex-- == 0) return item;
    return {};
}

ORX::UInt32 DVDMenu::Count(ORX::UInt32 inItemType, std::size_t inEnd) const
{
    return ORX::UInt32(std::count_if(mItems.begin(), mItems.begin() + inEnd,
                                     [=](const IDVDMenuItemRef& item) { return item->GetItemType() == inItemType; }));
}

ORX::UInt32 DVDMenu::GetIndexWithinType(ORX::UInt32 inIndex) const
{
    KEL_REQUIRE(inIndex < mItems.size());
    return Count(mItems[inIndex]->GetItemType(), inIndex);
}

bool DVDMenu::HasOverlappingButtons() const
{
    std::vector<IDVDMenuItemRef> buttons;
    return GetOverlappingButtons(buttons);
}

bool DVDMenu::GetOverlappingButtons(std::vector<IDVDMenuItemRef>& ioButtons) const
{
    struct Button {
        IDVDMenuItemRef item;
        ORX::ParamRect bounds;
    };
    std::vector<Button> buttons;
    for (const IDVDMenuItemRef& item : mItems)
        if (IsActiveButton(item)) buttons.push_back({item, item->GetBounds()});

    for (auto button = buttons.begin(); button != buttons.end(); ++button) {
        const std::size_t countBefore = ioButtons.size();
        for (auto later = std::next(button); later != buttons.end(); ++later)
            if (Overlap(button->bounds, later->bounds)) ioButtons.push_back(later->item);
        if (ioButtons.size() > countBefore) ioButtons.push_back(button->item);
    }
    return !ioButtons.empty();
}

void DVDMenu::SetBackgroundVideoClip(const IMasterClipRef& inClip)
{
    if (inClip != mBackground.videoClip) {
        if (mBackground.videoClip) ORX::StationUtils::RemoveListener(GetStation(mBackground.videoClip), this);
        if (inClip) ORX::StationUtils::AddListener(GetStation(inClip), this);
    }
    mBackground.videoClip = inClip;
    mData->SetBackgroundVideoClip(inClip);
    mIsBackgroundMediaPending = IsBackgroundMediaPending(inClip);

    mBackground.audioClip = mData->GetBackgroundAudioClip();
    mBackground.video = MenuBackground::GetVideoTiming(*mData);
    mBackground.audio = MenuBackground::GetAudioTiming(*mData);
    mBackground.motionButtonDuration = mData->GetMotionButtonDuration();
    mBackground.videoDissolves = mData->HasCrossDissolve(kMediaType_Video);
    mBackground.usesStillFrame = mData->GetUseStillFrame();
}

void DVDMenu::SetBackgroundAudioClip(const IMasterClipRef& inClip)
{
    mData->SetBackgroundAudioClip(inClip);
    mBackground.audioClip = mData->GetBackgroundAudioClip();
    mBackground.audio = MenuBackground::GetAudioTiming(*mData);
    mBackground.motionButtonDuration = mData->GetMotionButtonDuration();
    mBackground.audioDissolves = mData->HasCrossDissolve(kMediaType_Audio);
}

void DVDMenu::SetBackgroundVideoClipTiming(const TickTime& inInPoint, const TickTime& inDuration)
{
    const MenuBackground::Timing timing{inInPoint, inDuration};
    if (std::exchange(mBackground.video, timing) == timing) return;
    if (mData->IsSynchedAudioVideo()) mBackground.audio = timing;
    mBackground.PushTiming(*mData);
}

void DVDMenu::SetBackgroundAudioClipTiming(const TickTime& inInPoint, const TickTime& inDuration)
{
    const MenuBackground::Timing timing{inInPoint, inDuration};
    if (std::exchange(mBackground.audio, timing) != timing) mBackground.PushTiming(*mData);
}

void DVDMenu::GetBackgroundVideoClipTiming(TickTime& outInPoint, TickTime& outDuration) const
{
    mData->GetBackgroundVideoClipTiming(outInPoint, outDuration);
}

void DVDMenu::GetBackgroundAudioClipTiming(TickTime& outInPoint, TickTime& outDuration) const
{
    mData->GetBackgroundAudioClipTiming(outInPoint, outDuration);
}

void DVDMenu::SetMotionButtonDuration(const TickTime& inDuration)
{
    if (std::exchange(mBackground.motionButtonDuration, inDuration) != inDuration) mBackground.PushTiming(*mData);
}

void DVDMenu::SetBackgroundCrossDissolve(bool inDissolves, const Guid& inMediaType)
{
    if (inMediaType == kMediaType_Video) mBackground.videoDissolves = inDissolves;
    if (inMediaType == kMediaType_Audio) mBackground.audioDissolves = inDissolves;
    mBackground.PushTiming(*mData);
}

void DVDMenu::SetUseStillFrame(bool inUseStillFrame)
{
    mBackground.usesStillFrame = inUseStillFrame;
    mData->SetUseStillFrame(inUseStillFrame);
}

void DVDMenu::CopyBackgroundFrom(const IDVDMenuRef& inOther)
{
    const MenuBackground other = MenuBackground::Of(*inOther->GetInternalData());
    if (other.videoClip && other.videoClip != other.defaultClip) {
        SetBackgroundVideoClip(other.videoClip);
        SetBackgroundVideoClipTiming(other.video.inPoint, other.video.duration);
        SetBackgroundCrossDissolve(other.videoDissolves, kMediaType_Video);
        SetBackgroundCrossDissolve(other.audioDissolves, kMediaType_Audio);
    }
    if (other.audioClip && other.audioClip != other.defaultAudioClip && other.audioClip != other.defaultClip) {
        SetBackgroundAudioClip(other.audioClip);
        SetBackgroundAudioClipTiming(other.audio.inPoint, other.audio.duration);
    }
    if (inOther->PassThrough10()) SetMotionButtonDuration(other.motionButtonDuration);
}

UTF16String DVDMenu::MakeUniqueTempPath() const { return ORX::File::MakeUniqueTempPath(u"Menu"); }

void DVDMenu::SetMenuTexts(const UTF16String& inFirst, const UTF16String& inSecond, const UTF16String& inThird)
{
    mTexts = {inFirst, inSecond, inThird};
}

void DVDMenu::GetMenuTexts(UTF16String& outFirst, UTF16String& outSecond, UTF16String& outThird) const
{
    outFirst = mTexts[0];
    outSecond = mTexts[1];
    outThird = mTexts[2];
}

void DVDMenu::OnMessage(const ORX::Message& inMessage)
{
    if (!mData) return;
    if (const auto* changed = ORX::MessageAs<MasterClipClipChangedMessage>(inMessage))
        OnBackgroundClipChanged(changed->subject);
    else if (ORX::MessageAs<PreferencesDefaultVideoTransitionChangedMessage>(inMessage))
        mData->Refresh();
}

void DVDMenu::OnBackgroundClipChanged(const IMasterClipRef& inClip)
{
    if (!mIsBackgroundMediaPending || inClip != mData->GetBackgroundVideoClip() || IsBackgroundMediaPending(inClip))
        return;
    mIsBackgroundMediaPending = false;
    mData->Refresh();
    ORX::StationUtils::BroadcastMessage(kDVDLayoutStation, DVDLayoutTreeChangedMessage(this));
}

void DVDMenu::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetOwnerObject())) return;
    for (const IMasterClipRef& clip :
         {mBackground.defaultClip, mBackground.defaultAudioClip, mBackground.videoClip, mBackground.audioClip})
        if (clip) IMasterClipPrivateRef(clip)->PreProcess(ioContext);
    for (const IDVDMenuItemRef& item : mItems)
        if (const IDVDPrivateRef part{item}) part->PreProcess(ioContext);
}

void DVDMenu::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(GetOwnerObject())) return;
    PostProcessClip(mBackground.defaultClip, ioContext);
    PostProcessClip(mBackground.defaultAudioClip, ioContext);
    for (const IDVDMenuItemRef& item : mItems)
        if (const IDVDPrivateRef part{item}) part->PostProcess(ioContext);
    PostProcessClip(mBackground.videoClip, ioContext);
    PostProcessClip(mBackground.audioClip, ioContext);
}

void DVDMenu::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetOwnerObject())) return;
    // Data that fail are as good as none.
    const auto tryWithData = [&](auto inStep) {
        if (!TryToAsk(inStep)) mData = nullptr;
        return mData != NULL;
    };
    if (!tryWithData([&] { mData = inLoadSupport->CreateMenuData(mMenuInfo); })) return;

    const MenuBackground& stored = mBackground;
    for (const IMasterClipRef& clip : {stored.defaultClip, stored.defaultAudioClip, stored.videoClip, stored.audioClip})
        PostLoadClip(clip, inLoadSupport, ioContext);
    const auto initialize = [&] {
        mData->Initialize(mMenuType, stored.defaultClip, stored.defaultAudioClip, inLoadSupport->GetMenuSupport());
    };
    if (!tryWithData(initialize)) return;
    for (const IDVDMenuItemRef& item : mItems) {
        item->AttachToMenu(this);
        if (const IDVDPrivateRef part{item}) part->PostLoad(inLoadSupport, ioContext);
    }
    tryWithData([&] {
        mData->SetItems(mItems);
        RestoreBackground();
    });
}

// The clips go first, because the data chooses new timings with them.
void DVDMenu::RestoreBackground()
{
    const MenuBackground& stored = mBackground;
    if (stored.videoClip) {
        mIsBackgroundMediaPending = IsBackgroundMediaPending(stored.videoClip);
        ORX::StationUtils::AddListener(GetStation(stored.videoClip), this);
        mData->SetBackgroundVideoClip(stored.videoClip);
    }
    mData->SetBackgroundAudioClip(stored.audioClip);

    const bool hasClips = stored.defaultClip || stored.defaultAudioClip || stored.videoClip || stored.audioClip;
    if (hasClips || stored.motionButtonDuration != MenuBackground::kDefaultDuration) stored.PushTiming(*mData);
    mData->SetSynchedAudioVideo(stored.isSynched);
    mData->SetUseStillFrame(stored.usesStillFrame);
}

void DVDMenu::Serialize(Archive& ar)
{
    if (ar.Version() > kClass.version) return;
    MenuBackground written = mBackground;
    if (ar.IsWriting() && mData)
        TryToAsk([&] {
            written = MenuBackground::Of(*mData);
            mMenuInfo = mData->GetMenuInfo();
            mMenuType = mData->GetMenuType();
        });

    UTF16String document = TemplatePaths::ToStored(mMenuInfo);
    ar.Value("MenuInfo", document);
    if (ar.IsReading())
        mMenuInfo = ar.Version() >= 5 ? TemplatePaths::FromStored(document)
                                      : TemplatePaths::FindOldMenuDocument(document, ar.Version());
    SerializeUnsignedCode(ar, "MenuType", mMenuType);

    MenuBackground& background = ar.IsWriting() ? written : mBackground;
    background.SerializeTimingAndClips(ar);
    ar.Items("DVDMenuItems", "DVDMenuItem", mItems);
    background.SerializeFlags(ar);
    ar.AfterRead([this] { std::erase(mItems, nullptr); });
}

} // namespace BE
