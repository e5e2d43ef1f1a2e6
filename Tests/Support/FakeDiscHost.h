/*
 * Plays the host's side of disc menus for tests: one class stands behind a menu item, another
 * behind a menu, and a load support makes both while a project opens. The engine's objects hold
 * them as internal data, and the helpers at the end wire up the two sides or hand a test the
 * concrete object behind an engine reference. What belongs to the disc sits in a nested State,
 * which cloning copies, apart from the counters and failure countdowns beside it. Some getters
 * also throw while a HostFailure lives, so reading the data can be made to fail.
 */
#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/DVDActions.h"
#include "BE/DVD/DVDFactory.h"
#include "BE/DVD/IRetireClass.h"
#include "Support/HostFailure.h"
#include "Support/LoadSupport.h"

// A host that keeps real state: a format for each character, a selection, and timings that it resets with a new clip.
namespace BE::Test {

using kelcore::UTF16String;
using kelmediatypes::TickTime;
using ORX::UInt32;

// The data of any kind of item.
struct FakeItem final : IInternalData, IDVDTextData, IDVDButtonData, IRetireClass {
    // Naming the class among its own interfaces lets an InterfaceRef<FakeItem> be made from
    // another interface of the object, which RestoreFrom and DataOf rely on.
    ORX_OBJECT(FakeItem, IInternalData, IDVDTextData, IDVDButtonData, IRetireClass, FakeItem)
    ORX_INTERFACE_ID(FakeItem, "0d1c7a52-3e55-4b0e-8d0c-5b7a3e8c9d01")

    struct State {
        UInt32 info = 0;
        ORX::ParamRect bounds;
        DVDTextRecord text;
        // The getters for font, size, color and underline answer for the character at
        // firstSelected alone. It must lie within the text, or their at() throws.
        UInt32 firstSelected = 0, selectedCount = 0;
        ButtonLink link;
        ButtonZFInfo layers;
        ButtonOrderInfo order;
        bool isActive = true, hasText = true;
    } state;
    // Both stay out of State, so a clone starts at 0 and a restore leaves them alone. retiredCount
    // is a balance: 0 means as many calls of Unretire as of Retire.
    int formatCalls = 0, retiredCount = 0;
    bool clonesLink = true; // a host may leave it to the engine
    // Format and Distort share this countdown and test it before they subtract: at 2, two calls
    // pass and the third throws. The throw leaves -1, so later calls pass again, as they do with
    // the default.
    int formatsUntilFailure = -1;

    void Initialize(UInt32 inInfo, const IDVDMenuRef&) override
    {
        state.info = inInfo;
        // The chained assignment sets both the default and the current text. Going through SetText
        // also gives each of the five characters its entry in the format maps, without which the
        // getters would throw.
        SetText(state.text.defaultText = u"Title");
    }
    void SetParentMenu(const IDVDMenuRef&) override {}
    ORX::ParamRect GetBounds() override
    {
        // Fails on every call while a HostFailure lives, whereas a countdown fails once.
        HostFailure::Strike();
        return state.bounds;
    }
    void SetBounds(const ORX::ParamRect& inBounds) override { state.bounds = inBounds; }
    bool CanCopyText() override { return true; }
    IInternalDataRef Clone() override
    {
        // The clone takes over the state but has fresh counters, and its own clonesLink is true
        // even where it is false here.
        const auto clone = ORX::NewInstance<FakeItem>();
        clone->state = state;
        if (!clonesLink) clone->state.link = {};
        return clone;
    }
    void Distort(const DistortParams& inDistortion) override
    {
        // The edge moves before the countdown is tested, so a failing call leaves its change
        // behind: with right at 100 and mSmall[0] at 8, it stays at 108 after the throw, until
        // RestoreFrom brings back an earlier state.
        state.bounds.right += inDistortion.mSmall[0];
        if (formatsUntilFailure-- == 0) throw std::runtime_error("The host fails.");
    }
    // inState must be a FakeItem, such as one from Clone. If that clone was made with clonesLink
    // off, restoring from it empties the link here, too.
    void RestoreFrom(const IInternalDataRef& inState) override { state = ORX::InterfaceRef<FakeItem>(inState)->state; }
    UInt32 GetMenuItemInfo() override { return state.info; }
    bool IsActive() override { return state.isActive; }
    void Retire() override { ++retiredCount; }
    void Unretire() override { --retiredCount; }

    UTF16String GetText() override { return state.text.currentText; }
    void SetText(const UTF16String& inText) override
    {
        state.text.currentText = inText;
        // Keeps the keys of each format map at 0 to size - 1. Going from "Title" to "Tea" erases
        // keys 3 and 4 and keeps the formats of 0 to 2. Going back adds 3 and 4 with default
        // values, as try_emplace leaves existing keys alone.
        const auto fit = [size = UInt32(inText.size())](auto& values) {
            values.erase(values.lower_bound(size), values.end());
            for (UInt32 at = 0; at < size; ++at) values.try_emplace(values.end(), at);
        };
        fit(state.text.fonts), fit(state.text.sizes), fit(state.text.colors), fit(state.text.underlines);
    }
    void GetTextRange(UInt32& outFirst, UInt32& outCount) override
    {
        outFirst = state.firstSelected;
        outCount = state.selectedCount;
    }
    template <class Values, class Value> void Format(Values& ioValues, UInt32 inFirst, UInt32 inCount, const Value& in)
    {
        // Counts the attempt before it can fail, so a failed call is included.
        ++formatCalls;
        if (formatsUntilFailure-- == 0) throw std::runtime_error("The host fails.");
        // at() throws for a character past the text rather than adding an entry, but those before
        // it are changed by then. With "Title", 3 and a count of 2 set characters 3 and 4; a count
        // of 3 sets the same two and throws at 5.
        for (UInt32 at = inFirst; at < inFirst + inCount; ++at) ioValues.at(at) = in;
    }
    bool GetUnderline() override { return state.text.underlines.at(state.firstSelected); }
    void SetUnderline(UInt32 at, UInt32 count, bool isOn) override { Format(state.text.underlines, at, count, isOn); }
    void GetFont(UTF16String& outFamily, UTF16String& outStyleName, FontStyle& outStyle) override
    {
        const DVDFont& font = state.text.fonts.at(state.firstSelected);
        std::tie(outFamily, outStyleName, outStyle) = std::tie(font.familyName, font.styleName, font.style);
    }
    void SetFont(UInt32 at, UInt32 count, const UTF16String& family, const UTF16String& name, FontStyle style) override
    {
        Format(state.text.fonts, at, count, DVDFont{family, name, style});
    }
    TextJustification GetJustification() override { return state.text.justification; }
    void SetJustification(TextJustification inJustification) override { state.text.justification = inJustification; }
    ORX::ParamColor GetColor() override { return state.text.colors.at(state.firstSelected); }
    void SetColor(UInt32 at, UInt32 count, const ORX::ParamColor& in) override
    {
        Format(state.text.colors, at, count, in);
    }
    double GetSize() override { return state.text.sizes.at(state.firstSelected); }
    void SetSize(UInt32 at, UInt32 count, double inSize) override { Format(state.text.sizes, at, count, inSize); }
    DVDTextRecordPtr GetTextRecord() override // shared, not copied
    {
        HostFailure::Strike();
        // Aliasing an empty pointer gives one that owns nothing, so it is valid only while this
        // item lives. Later edits of the item show through it.
        return {DVDTextRecordPtr(), &state.text};
    }

    ButtonLink GetLink() override
    {
        HostFailure::Strike();
        return state.link;
    }
    void SetLink(const ButtonLink& inLink) override { state.link = inLink; }
    ButtonZFInfo GetLayerInfo() override { return state.layers; }
    void SetLayerInfo(const ButtonZFInfo& inInfo) override { state.layers = inInfo; }
    ButtonOrderInfo GetOrderInfo() override { return state.order; }
    void SetOrderInfo(const ButtonOrderInfo& inInfo) override { state.order = inInfo; }
    bool HasText() override { return state.hasText; }
    void CompleteLoad() override {}
    UInt32 GetTextValue() override { return 0; }
    UInt32 GetButtonValue1() override { return 0; }
    UInt32 GetButtonValue2() override { return 0; }
    UInt32 GetButtonValue3() override { return 0; }
};

// Restoring a background takes an order: video clip, audio clip, then timing, synch and still
// frame. The video clip replaces the audio track as well, and each clip setter resets values that
// the later calls set.
struct FakeMenu final : IDVDMenuData, IRetireClass {
    ORX_OBJECT(FakeMenu, IDVDMenuData, IRetireClass, FakeMenu)
    ORX_INTERFACE_ID(FakeMenu, "0d1c7a52-3e55-4b0e-8d0c-5b7a3e8c9d02")

    struct Track {
        IMasterClipRef clip = {};
        TickTime inPoint = {}, duration = TickTime(30.0);
        bool dissolves = false;
    };
    struct State {
        UTF16String document = {};
        DVDMenuType type = kDVDMenuType_Main;
        IMasterClipRef defaultClip = {}, defaultAudioClip = {};
        Track video = {}, audio = {};
        TickTime motionDuration = TickTime(30.0);
        bool isSynched = false, usesStillFrame = false;
    } state;
    IDVDMenuItemRef selected;
    int refreshCount = 0, retiredCount = 0;
    // Counts calls of SetBackgroundTiming: 0 makes the next one throw, 1 the one after it.
    int timingsUntilFailure = -1;
    explicit FakeMenu(const State& inState) : state(inState) {}

    void Initialize(DVDMenuType inType, const IMasterClipRef& inClip, const IMasterClipRef& inAudioClip,
                    const ORX::ORXUnknownRef&) override
    {
        // The default clips are only remembered, not put on the background tracks, which keep what
        // they had.
        state.type = inType;
        state.defaultClip = inClip;
        state.defaultAudioClip = inAudioClip;
    }
    void SetItems(const std::vector<IDVDMenuItemRef>&) override {}
    // Made from the state alone, so the copy has no selection and its counters start afresh.
    IDVDMenuDataRef Clone() override { return ORX::NewInstance<FakeMenu>(state); }
    DVDMenuType GetMenuType() override { return state.type; }
    UTF16String GetMenuInfo() override
    {
        HostFailure::Strike();
        return state.document;
    }
    void Update() override {}
    void Refresh() override { ++refreshCount; }
    void Retire() override { ++retiredCount; }
    void Unretire() override { --retiredCount; }

    // Deselecting an item other than the selected one changes nothing.
    void DeselectItem(const IDVDMenuItemRef& inItem) override { selected = selected == inItem ? nullptr : selected; }
    void SelectItem(const IDVDMenuItemRef& inItem) override { selected = inItem; }
    IDVDMenuItemRef GetSelectedItem() override { return selected; }
    void BeginItemMove() override {}
    void EndItemMove() override {}
    void MoveSelectedItem(ORX::SInt32 inX, ORX::SInt32 inY) override
    {
        // An item must be selected. Opposite edges move alike, so the size stays: 10, 20, 50, 40
        // moved by 5 and -3 becomes 15, 17, 55, 37.
        const auto [left, top, right, bottom] = selected->GetBounds();
        selected->GetInternalData()->SetBounds({left + inX, top + inY, right + inX, bottom + inY});
    }

    void SetBackgroundVideoClip(const IMasterClipRef& inClip) override
    {
        state.video = {inClip};
        // Has to follow the line above, whose fresh duration it takes: tracks that were cut to 10
        // seconds are both back at 30. Of the old audio track, only the dissolve survives.
        state.audio = {inClip, {}, state.video.duration, state.audio.dissolves};
        state.isSynched = true;
        state.usesStillFrame = false;
        // A null clip leaves the duration as it was. The audio setter uses 4 seconds, so the value
        // tells which of the two last got a clip, until a timing is set.
        if (inClip) state.motionDuration = TickTime(3.0);
    }
    void SetBackgroundAudioClip(const IMasterClipRef& inClip) override
    {
        // Drops the audio dissolve, which the video setter keeps, and leaves the video track
        // untouched.
        state.audio = {inClip};
        state.isSynched = false;
        if (inClip) state.motionDuration = TickTime(4.0);
    }
    void SetBackgroundTiming(const TickTime& inVideoIn, const TickTime& inVideoDuration, const TickTime& inAudioIn,
                             const TickTime& inAudioDuration, const TickTime& inMotionDuration, bool inVideoDissolves,
                             bool inAudioDissolves) override
    {
        // Throws before anything is assigned, so a failed call leaves the old timing whole, unlike
        // FakeItem::Distort.
        if (timingsUntilFailure-- == 0) throw std::runtime_error("The host fails.");
        state.video = {state.video.clip, inVideoIn, inVideoDuration, inVideoDissolves};
        state.audio = {state.audio.clip, inAudioIn, inAudioDuration, inAudioDissolves};
        state.motionDuration = inMotionDuration;
    }
    void GetBackgroundVideoClipTiming(TickTime& outInPoint, TickTime& outDuration) override
    {
        std::tie(outInPoint, outDuration) = std::tie(state.video.inPoint, state.video.duration);
    }
    void GetBackgroundAudioClipTiming(TickTime& outInPoint, TickTime& outDuration) override
    {
        std::tie(outInPoint, outDuration) = std::tie(state.audio.inPoint, state.audio.duration);
    }
    TickTime GetMotionButtonDuration() override { return state.motionDuration; }
    bool HasCrossDissolve(const kelcore::utility::Guid& inType) override
    {
        // Every type but video is answered from the audio track.
        return (inType == kMediaType_Video ? state.video : state.audio).dissolves;
    }
    bool IsSynchedAudioVideo() override { return state.isSynched; }
    void SetSynchedAudioVideo(bool inIsSynched) override { state.isSynched = inIsSynched; }
    IMasterClipRef GetBackgroundVideoClip() override { return state.video.clip; }
    IMasterClipRef GetBackgroundAudioClip() override { return state.audio.clip; }
    IMasterClipRef GetDefaultBackgroundClip() override { return state.defaultClip; }
    IMasterClipRef GetDefaultBackgroundAudioClip() override { return state.defaultAudioClip; }
    void SetUseStillFrame(bool inUseStillFrame) override { state.usesStillFrame = inUseStillFrame; }
    bool GetUseStillFrame() override { return state.usesStillFrame; }

    void PassThrough1(UInt32&) override {}
    void PassThrough2(UInt32&) override {}
    void PassThrough3(UInt32&) override {}
    void PassThrough4(UInt32&) override {}
    void PassThrough5(UInt32&) override {}
    void PassThrough6(UInt32&) override {}
    UInt32 PassThrough7(const ORX::ORXUnknownRef&, const TickTime&, UInt32, bool) override { return 0; }
    void PassThrough8(UInt32&) override {}
    void PassThrough9(UInt32&) override {}
    bool PassThrough10() override { return true; }
};

struct DiscLoadSupport final : HostLoadSupport {
    ORX::ORXUnknownRef GetMenuSupport() override { return {}; }
    IDVDMenuDataRef CreateMenuData(const UTF16String& inDocument) override
    {
        return makesMenus ? ORX::NewInstance<FakeMenu>(FakeMenu::State{inDocument}) : nullptr;
    }
    IInternalDataRef CreateItemData(const UInt32&, const UInt32&) override
    {
        // Initialize is not called here, so this item lacks the "Title" that AddItem gives. With
        // makesItems off, the load gets null.
        return makesItems ? ORX::NewInstance<FakeItem>() : nullptr;
    }
    bool makesMenus = true, makesItems = true;
};

// The menu's data must be a FakeMenu. The result is a plain reference that keeps nothing alive, so
// it must not be used once that data is gone.
inline FakeMenu& DataOf(const IDVDMenuRef& inMenu) { return *ORX::InterfaceRef<FakeMenu>(inMenu->GetInternalData()); }
inline FakeItem& DataOf(const IDVDMenuItemRef& inItem)
{
    return *ORX::InterfaceRef<FakeItem>(inItem->GetInternalData());
}

inline IDVDMenuRef AddMenu(const IDVDLayoutTreeRef& inTree, const FakeMenu::State& inState = {})
{
    const IDVDMenuRef menu = DVDFactory::CreateDVDMenu();
    // The data is in place before the tree gets the menu, so nothing in the tree meets a menu
    // without it.
    menu->SetInternalData(ORX::NewInstance<FakeMenu>(inState));
    inTree->AddMenu(menu);
    return menu;
}

// Its text is "Title".
inline IDVDMenuItemRef AddItem(const IDVDMenuRef& inMenu, const ORX::ORXUnknownRef& inItem,
                               ORX::ParamRect inBounds = {})
{
    const IDVDMenuItemRef item(inItem);
    const auto data = ORX::NewInstance<FakeItem>();
    // Numbers the items from 1. The count is read before this item joins, so the third item of a
    // menu gets 3.
    data->Initialize(inMenu->GetItemCount() + 1, inMenu);
    data->SetBounds(inBounds);
    item->Initialize(data, inMenu);
    inMenu->AddItem(item);
    return item;
}

// The action with which a host commits an edit.
struct HostAction final : ActionImpl {
    // Keeps a reference, not a copy: the edit must outlive the action and any later Commit.
    explicit HostAction(const DVDEdit& inEdit) : edit(inEdit) {}
    void Commit(const ITransactionRef& inTransaction) override { edit.Commit(inTransaction); }
    const DVDEdit& edit;
};

} // namespace BE::Test
