#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/IDVDMenu.h"
#include "BE/DVD/IRetireClass.h"

// The host's side of a disc menu, which a real one lays out and draws. This one has a background and no buttons.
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

    // What follows serves menus that have items, and are drawn.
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
