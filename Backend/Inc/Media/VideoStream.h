#pragma once
#include "BE/Media/IVideoStream.h"
#include "BE/Video/IVideoSegments.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "MF/Cutlist.h"
#include "Media/MediaStreamOld.h"

namespace BE {

// The pictures of a media: what the file says of them, what the user says instead, and the host's source while the
// media is online.
class VideoStream final : public MediaStreamOld,
                          public Deprecated::IVideoStream,
                          public IVideoSegments,
                          public ORX::IWeakReferenceCapable,
                          public MF::IRenderableCutlistProvider,
                          public Stored<VideoStream> {
    ORX_BROKERED_OBJECT(VideoStream, Deprecated::IVideoStream, VideoStream, MediaStreamOld, IVideoSegments,
                        ORX::IWeakReferenceCapable, MF::IRenderableCutlistProvider, StoredObject)
    ORX_INTERFACE_ID(VideoStream, "85c81549-1a32-40a8-a047-cde3e9203947")
    static constexpr StoredClass kClass{kVideoStreamClassID, "VideoStream", 12, 4};

    using FieldType = kelmediatypes::FieldType;
    using FrameRate = kelmediatypes::FrameRate;
    using PixelAspectRatio = kelmediatypes::PixelAspectRatio;

    template <class T> struct Override {
        bool isSet = false;
        T value{};
    };
    template <class T> struct Overridable {
        T original{};
        Override<T> user{};
        const T& Get() const { return user.isSet ? user.value : original; }
    };
    enum Pulldown : ORX::SInt32 {
        kPulldown_OldFile = -2, // from before there was a choice
        kPulldown_Undecided = -1,
        kPulldown_Keep = 0,
        kPulldown_Remove = 1
    };
    struct State {
        Deprecated::IVideoSourceRef source;
        kelmediatypes::TickTime duration; // at the rate of the file
        Overridable<FrameRate> frameRate;
        Overridable<ORX::ParamRect> frameRect; // the override is not stored
        Overridable<PixelAspectRatio> ratio;
        Overridable<FieldType> fieldType{FieldType(3), {false, FieldType(3)}};
        Overridable<ORX::UInt32> alphaCode; // as files hold it
        Overridable<ORX::ParamColor> matteColor;
        Overridable<bool> ignoreAlpha, invertAlpha;
        Pulldown pulldown = kPulldown_Undecided;
        ORX::UInt32 codecType = 0;
        bool isStill = false, isContinuousTime = false, isNumberedStills = false;
        bool isRatioUncertain = false, isFieldTypeUncertain = false, isAlphaUncertain = false;
    };

    static ORX::InterfaceRef<VideoStream> CreateInstance();
    void Serialize(Archive& ar) override;

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Video; }
    MF::ISourceRef GetSourceRef() const override { return MF::ISourceRef(mState.source); }
    kelmediatypes::TickTime GetDuration() const override { return ToPlayedTime(mState.duration); }
    Deprecated::IMediaStreamRef Clone() const override;
    IActionRef CreateSetDurationAction(const kelmediatypes::TickTime& inDuration) override;
    kelmediatypes::TickTime ToPlayedTime(const kelmediatypes::TickTime& inTime) const override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    ORX::UInt32 GetCodecType() const override { return mState.codecType; }
    ORX::ParamRect GetFrameRect() const override { return mState.frameRect.Get(); }
    bool IsNumberedStills() const override { return mState.isNumberedStills; }
    bool IsStill() const override { return mState.isStill; }
    bool IsContinuousTime() const override { return mState.isContinuousTime; }
    void GetImporterPrefs(MF::BinaryData& outPrefs) const override { outPrefs = GetMedia()->GetImporterPrefs(); }

    FrameRate GetFrameRate() const override;
    bool IsFrameRateOverridden() const override { return mState.frameRate.user.isSet; }
    FrameRate GetOverriddenFrameRate() const override { return mState.frameRate.user.value; }
    FrameRate GetOriginalFrameRate() const override;
    IActionRef CreateOverrideFrameRateAction(bool inIsOverridden, const FrameRate& inRate) override;

    bool CarriesPulldown() const override { return mState.source->CarriesPulldown(); }
    bool GetRemovePulldown() const override { return mState.pulldown == kPulldown_Remove; }
    IActionRef CreateSetRemovePulldownAction(bool inRemove) override;

    ORX::UInt32 GetAlphaType() const override;
    bool IsAlphaTypeOverridden() const override { return mState.alphaCode.user.isSet; }
    ORX::UInt32 GetOverriddenAlphaType() const override;
    ORX::UInt32 GetOriginalAlphaType() const override;
    IActionRef CreateOverrideAlphaTypeAction(bool inIsOverridden, ORX::UInt32 inAlphaType) override;
    bool IsAlphaInfoUncertain() const override { return mState.isAlphaUncertain; }

    bool GetIgnoreAlpha() const override { return mState.ignoreAlpha.Get(); }
    bool IsIgnoreAlphaOverridden() const override { return mState.ignoreAlpha.user.isSet; }
    bool GetOverriddenIgnoreAlpha() const override { return mState.ignoreAlpha.user.value; }
    bool GetOriginalIgnoreAlpha() const override { return mState.ignoreAlpha.original; }
    IActionRef CreateSetIgnoreAlphaAction(bool inIgnore) override;

    bool GetInvertAlpha() const override { return mState.invertAlpha.Get(); }
    bool IsInvertAlphaOverridden() const override { return mState.invertAlpha.user.isSet; }
    bool GetOverriddenInvertAlpha() const override { return mState.invertAlpha.user.value; }
    bool GetOriginalInvertAlpha() const override { return mState.invertAlpha.original; }
    IActionRef CreateSetInvertAlphaAction(bool inInvert) override;

    ORX::ParamColor GetAlphaMatteColor() const override { return mState.matteColor.Get(); }
    bool IsAlphaMatteColorOverridden() const override { return mState.matteColor.user.isSet; }
    ORX::ParamColor GetOverriddenAlphaMatteColor() const override { return mState.matteColor.user.value; }
    ORX::ParamColor GetOriginalAlphaMatteColor() const override { return mState.matteColor.original; }
    IActionRef CreateOverrideAlphaMatteColorAction(bool inIsOverridden, const ORX::ParamColor& inColor) override;

    PixelAspectRatio GetPixelAspectRatio() const override { return mState.ratio.Get(); }
    bool IsPixelAspectRatioOverridden() const override { return mState.ratio.user.isSet; }
    PixelAspectRatio GetOverriddenPixelAspectRatio() const override { return mState.ratio.user.value; }
    PixelAspectRatio GetOriginalPixelAspectRatio() const override { return mState.ratio.original; }
    IActionRef CreateOverridePixelAspectRatioAction(bool inIsOverridden, const PixelAspectRatio& inRatio) override;
    bool IsPixelAspectRatioUncertain() const override { return mState.isRatioUncertain; }

    FieldType GetFieldType() const override { return mState.fieldType.Get(); }
    bool IsFieldTypeOverridden() const override { return mState.fieldType.user.isSet; }
    FieldType GetOverriddenFieldType() const override { return mState.fieldType.user.value; }
    FieldType GetOriginalFieldType() const override { return mState.fieldType.original; }
    bool IsFieldTypeUncertain() const override { return mState.isFieldTypeUncertain; }
    IActionRef CreateOverrideFieldTypeAction(bool inIsOverridden, FieldType inFieldType) override;

    MF::IRenderableCutlistRef GetRenderableCutlist(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) override;

    // For the media, the contents and the edits. Only those that change something send a message untold.
    void Initialize(const Deprecated::VideoStreamDescription& inDescription);
    void CopyFrom(const VideoStream& inSource);
    void SetVideoSource(const Deprecated::IVideoSourceRef& inVideoSource);
    void ReleaseVideoSource() { mState.source = nullptr; }
    void SetFrameRectOverride(const ORX::ParamRect& inRect) { mState.frameRect.user = {true, inRect}; }
    void SetFrameRateOverride(const FrameRate& inRate) { mState.frameRate.user = {true, inRate}; }
    Pulldown GetPulldown() const { return mState.pulldown; }
    void ChangePulldown(Pulldown inPulldown);
    void DecidePulldownRemoval(); // where nobody has yet
    kelmediatypes::TickTime GetStoredDuration() const { return mState.duration; }
    void ChangeDuration(const kelmediatypes::TickTime& inDuration);
    const State& GetState() const { return mState; }
    void SetState(const State& inState) { mState = inState; }

private:
    template <class T> struct OverrideAction;
    struct OverrideRateAction;
    template <class T>
    IActionRef CreateOverrideAction(Overridable<T> State::* inProperty, bool inIsSet, const T& inValue);
    void FinishChange();
    void CorrectPixelAspectRatiosAfterLoad(const IProjectLoadSupportRef& inLoadSupport);

    State mState;
    ORX::UInt32 mLoadedVersion = 0xFFFFFFFF; // of a stream that no file held
};
using VideoStreamRef = ORX::InterfaceRef<VideoStream>;

} // namespace BE
