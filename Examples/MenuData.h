#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/DVDTextRecord.h"
#include "BE/DVD/IDVDButton.h"
#include "BE/DVD/IDVDMenu.h"
#include "BE/DVD/IRetireClass.h"

// The host's side of a disc menu, which a real one lays out and draws. Here is what it keeps.
class MenuData final : public BE::IDVDMenuData, public BE::IRetireClass {
    ORX_OBJECT(MenuData, BE::IDVDMenuData, BE::IRetireClass)
public:
    using Clip = BE::IMasterClipRef;
    using Time = kelmediatypes::TickTime;

    explicit MenuData(const kelcore::UTF16String& inTemplatePath) { mState.templatePath = inTemplatePath; }

    void Initialize(BE::DVDMenuType inType, const Clip& inVideo, const Clip& inAudio,
                    const ORX::ORXUnknownRef&) override
    {
        mState.type = inType;
        mState.video.defaultClip = inVideo;
        mState.audio.defaultClip = inAudio;
    }
    BE::IDVDMenuDataRef Clone() override
    {
        const auto copy = ORX::NewInstance<MenuData>(mState.templatePath);
        copy->mState = mState;
        return copy;
    }
    kelcore::UTF16String GetMenuInfo() override { return mState.templatePath; }
    BE::DVDMenuType GetMenuType() override { return mState.type; }

    // The background. The engine stores what these answer, and gives it back after a load.
    Clip GetDefaultBackgroundClip() override { return mState.video.defaultClip; }
    Clip GetDefaultBackgroundAudioClip() override { return mState.audio.defaultClip; }
    Clip GetBackgroundVideoClip() override { return mState.video.clip; }
    void SetBackgroundVideoClip(const Clip& inClip) override { mState.video.clip = inClip; }
    Clip GetBackgroundAudioClip() override { return mState.audio.clip; }
    void SetBackgroundAudioClip(const Clip& inClip) override { mState.audio.clip = inClip; }
    bool IsSynchedAudioVideo() override { return mState.isSynched; }
    void SetSynchedAudioVideo(bool inIsSynched) override { mState.isSynched = inIsSynched; }
    bool GetUseStillFrame() override { return mState.usesStillFrame; }
    void SetUseStillFrame(bool inUseStillFrame) override { mState.usesStillFrame = inUseStillFrame; }

    void GetBackgroundVideoClipTiming(Time& outIn, Time& outDuration) override { mState.video.Get(outIn, outDuration); }
    void GetBackgroundAudioClipTiming(Time& outIn, Time& outDuration) override { mState.audio.Get(outIn, outDuration); }
    Time GetMotionButtonDuration() override { return mState.motionButtonDuration; }
    bool HasCrossDissolve(const kelcore::utility::Guid& inMediaType) override
    {
        return (inMediaType == BE::kMediaType_Video ? mState.video : mState.audio).dissolves;
    }
    void SetBackgroundTiming(const Time& inVideoIn, const Time& inVideoDuration, const Time& inAudioIn,
                             const Time& inAudioDuration, const Time& inMotionButtonDuration, bool inVideoDissolves,
                             bool inAudioDissolves) override
    {
        mState.video.Set(inVideoIn, inVideoDuration, inVideoDissolves);
        mState.audio.Set(inAudioIn, inAudioDuration, inAudioDissolves);
        mState.motionButtonDuration = inMotionButtonDuration;
    }

    // What follows serves a window in which the user selects items and drags them.
    void SetItems(const std::vector<BE::IDVDMenuItemRef>&) override {}
    void SelectItem(const BE::IDVDMenuItemRef&) override {}
    void DeselectItem(const BE::IDVDMenuItemRef&) override {}
    BE::IDVDMenuItemRef GetSelectedItem() override { return nullptr; }
    void BeginItemMove() override {}
    void MoveSelectedItem(ORX::SInt32, ORX::SInt32) override {}
    void EndItemMove() override {}
    void Update() override {}
    void Refresh() override {}
    void Retire() override {}
    void Unretire() override {}
    void PassThrough1(ORX::UInt32&) override {}
    void PassThrough2(ORX::UInt32&) override {}
    void PassThrough3(ORX::UInt32&) override {}
    void PassThrough4(ORX::UInt32&) override {}
    void PassThrough5(ORX::UInt32&) override {}
    void PassThrough6(ORX::UInt32&) override {}
    ORX::UInt32 PassThrough7(const ORX::ORXUnknownRef&, const Time&, ORX::UInt32, bool) override { return 0; }
    void PassThrough8(ORX::UInt32&) override {}
    void PassThrough9(ORX::UInt32&) override {}
    bool PassThrough10() override { return false; }

private:
    static constexpr Time kLoop{30.0};

    struct Background {
        void Get(Time& outIn, Time& outDuration) const { std::tie(outIn, outDuration) = std::tie(in, duration); }
        void Set(Time inIn, Time inDuration, bool inDissolves)
        {
            std::tie(in, duration, dissolves) = std::tie(inIn, inDuration, inDissolves);
        }

        Clip defaultClip, clip;
        Time in, duration = kLoop;
        bool dissolves = false;
    };

    struct {
        kelcore::UTF16String templatePath;
        BE::DVDMenuType type = BE::kDVDMenuType_Main;
        Background video, audio;
        Time motionButtonDuration = kLoop;
        bool isSynched = false, usesStillFrame = false;
    } mState;
};

// The host's side of a text or a button on a menu.
class ItemData final : public BE::IInternalData, public BE::IDVDTextData, public BE::IDVDButtonData {
    ORX_OBJECT(ItemData, BE::IInternalData, BE::IDVDTextData, BE::IDVDButtonData, ItemData)
    ORX_INTERFACE_ID(ItemData, "5b0c6a3e-47d2-4e0b-9c1f-2f6f0c8d7a15")
public:
    using Text = kelcore::UTF16String;
    using Number = ORX::UInt32;

    void Initialize(Number inMenuItemInfo, const BE::IDVDMenuRef&) override { mState.info = inMenuItemInfo; }
    void SetParentMenu(const BE::IDVDMenuRef&) override {}
    BE::IInternalDataRef Clone() override
    {
        const auto copy = ORX::NewInstance<ItemData>();
        copy->mState = mState;
        return copy;
    }
    void RestoreFrom(const BE::IInternalDataRef& inState) override
    {
        mState = ORX::InterfaceRef<ItemData>(inState)->mState;
    }
    Number GetMenuItemInfo() override { return mState.info; }
    ORX::ParamRect GetBounds() override { return mState.bounds; }
    void SetBounds(const ORX::ParamRect& inBounds) override { mState.bounds = inBounds; }
    void Distort(const BE::DistortParams&) override {}
    bool IsActive() override { return true; }

    // A new item has no default text, or a load would not give back a text that equals it.
    bool HasText() override { return true; }
    bool CanCopyText() override { return true; }
    Text GetText() override { return mState.text.currentText; }
    void SetText(const Text& inText) override { mState.text.currentText = inText; }
    BE::DVDTextRecordPtr GetTextRecord() override { return std::make_shared<BE::DVDTextRecord>(mState.text); }

    // The user formats the whole text. Another host answers what he has selected.
    void GetTextRange(Number& outFirst, Number& outCount) override
    {
        outFirst = 0, outCount = Number(GetText().size());
    }
    BE::TextJustification GetJustification() override { return mState.text.justification; }
    void SetJustification(BE::TextJustification inJustification) override
    {
        mState.text.justification = inJustification;
    }
    bool GetUnderline() override { return First(mState.text.underlines); }
    void SetUnderline(Number inFirst, Number inCount, bool inUnderline) override
    {
        Format(mState.text.underlines, inFirst, inCount, inUnderline);
    }
    void GetFont(Text& outFamily, Text& outStyleName, BE::FontStyle& outStyle) override
    {
        const BE::DVDFont font = First(mState.text.fonts);
        std::tie(outFamily, outStyleName, outStyle) = std::tie(font.familyName, font.styleName, font.style);
    }
    void SetFont(Number inFirst, Number inCount, const Text& inFamily, const Text& inStyleName,
                 BE::FontStyle inStyle) override
    {
        Format(mState.text.fonts, inFirst, inCount, BE::DVDFont{inFamily, inStyleName, inStyle});
    }
    ORX::ParamColor GetColor() override { return First(mState.text.colors); }
    void SetColor(Number inFirst, Number inCount, const ORX::ParamColor& inColor) override
    {
        Format(mState.text.colors, inFirst, inCount, inColor);
    }
    double GetSize() override { return First(mState.text.sizes); }
    void SetSize(Number inFirst, Number inCount, double inSize) override
    {
        Format(mState.text.sizes, inFirst, inCount, inSize);
    }

    BE::ButtonLink GetLink() override { return mState.link; }
    void SetLink(const BE::ButtonLink& inLink) override { mState.link = inLink; }
    BE::ButtonZFInfo GetLayerInfo() override { return mState.layers; }
    void SetLayerInfo(const BE::ButtonZFInfo& inInfo) override { mState.layers = inInfo; }
    BE::ButtonOrderInfo GetOrderInfo() override { return mState.order; }
    void SetOrderInfo(const BE::ButtonOrderInfo& inInfo) override { mState.order = inInfo; }
    void CompleteLoad() override {}

    Number GetTextValue() override { return 0; }
    Number GetButtonValue1() override { return 0; }
    Number GetButtonValue2() override { return 0; }
    Number GetButtonValue3() override { return 0; }

private:
    template <class Values> static typename Values::mapped_type First(const Values& inValues)
    {
        return inValues.empty() ? typename Values::mapped_type() : inValues.begin()->second;
    }
    template <class Values>
    static void Format(Values& ioValues, Number inFirst, Number inCount, const typename Values::mapped_type& inValue)
    {
        for (Number i = 0; i < inCount; ++i) ioValues[inFirst + i] = inValue;
    }

    struct {
        Number info = 0;
        ORX::ParamRect bounds;
        BE::DVDTextRecord text;
        BE::ButtonLink link;
        BE::ButtonZFInfo layers;
        BE::ButtonOrderInfo order;
    } mState;
};
