#include "Media/VideoStream.h"

#include <algorithm>

#include "BE/Core/BackendLock.h"
#include "Core/PostProcessContext.h"
#include "MF/PixelAspect.h"
#include "Media/Media.h"

namespace BE {

using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace {

// Files keep the alpha codes of an older day, of which there were more.
ORX::UInt32 ToAlphaCode(ORX::UInt32 inAlphaType)
{
    constexpr ORX::UInt32 kCodes[] = {0, 1, 5, 2};
    return inAlphaType < std::size(kCodes) ? kCodes[inAlphaType] : 0;
}

ORX::UInt32 ToAlphaType(ORX::UInt32 inAlphaCode)
{
    constexpr ORX::UInt32 kTypes[] = {0, 1, 3, 2, 2, 2};
    return inAlphaCode < std::size(kTypes) ? kTypes[inAlphaCode] : 0;
}

// How long the same frames last at another rate. In whole ticks, because one tick too few would cost the last frame.
TickTime AtOtherRate(const TickTime& inDuration, const FrameRate& inFrom, const FrameRate& inTo)
{
    if (inFrom.GetTicksPerFrame() <= 0 || inTo.GetTicksPerFrame() <= 0 || inDuration < kelmediatypes::kTime_Zero)
        return inDuration * inFrom.GetValue() / inTo.GetValue();
    const __int128 ticks = __int128(inDuration.GetTicks()) * inTo.GetTicksPerFrame() / inFrom.GetTicksPerFrame();
    return TickTime::TicksToTime(ORX::SInt64(std::min<__int128>(ticks, kelmediatypes::kTime_Max.GetTicks())));
}

using SetPulldownAction = SetAction<&VideoStream::GetPulldown, &VideoStream::ChangePulldown>;
using SetDurationAction = SetAction<&VideoStream::GetStoredDuration, &VideoStream::ChangeDuration>;

} // namespace

VideoStreamRef VideoStream::CreateInstance() { return ORX::NewInstance<VideoStream>(); }

void VideoStream::Initialize(const Deprecated::VideoStreamDescription& inDescription)
{
    mState.isStill = inDescription.mIsStill && !inDescription.mIsNumberedStills;
    mState.isContinuousTime = false;
    mState.isNumberedStills = inDescription.mIsNumberedStills;
    mState.frameRate.original = inDescription.mFrameRate;
    mState.codecType = inDescription.mCodecType;
    mState.frameRect.original = inDescription.mFrameRect;
    mState.ratio.original = inDescription.mPixelAspectRatio;
    mState.alphaCode.original = inDescription.mAlphaType;
    mState.invertAlpha.original = inDescription.mInvertAlpha;
    mState.fieldType.original = kelmediatypes::kFieldType_Invalid;
    mState.duration = inDescription.mDuration;
}

void VideoStream::SetVideoSource(const Deprecated::IVideoSourceRef& inVideoSource)
{
    KEL_REQUIRE(inVideoSource != NULL);
    KEL_REQUIRE(MF::ISourceRef(inVideoSource) != NULL);
    mState.source = inVideoSource;
    mState.isStill = GetSourceRef()->GetKind() == MF::kSourceKind_StillImage;
    mState.isContinuousTime = inVideoSource->IsContinuousTime();
    mState.isNumberedStills = inVideoSource->IsNumberedStills();
    mState.frameRate.original = inVideoSource->GetFrameRate();
    mState.codecType = inVideoSource->GetCodecType();
    mState.frameRect.original = inVideoSource->GetFrameRect();
    mState.ratio.original = inVideoSource->GetPixelAspectRatio();
    mState.isRatioUncertain = inVideoSource->IsPixelAspectRatioUncertain();
    mState.alphaCode.original = ToAlphaCode(inVideoSource->GetAlphaType());
    mState.ignoreAlpha.original = false;
    mState.isAlphaUncertain = inVideoSource->IsAlphaUncertain(mState.alphaCode.original);
    mState.invertAlpha.original = inVideoSource->IsAlphaInverted();
    mState.matteColor.original = inVideoSource->GetAlphaMatteColor();
    mState.fieldType.original = inVideoSource->GetFieldType();
    mState.isFieldTypeUncertain = inVideoSource->IsFieldTypeUncertain();
    mState.duration = KnownDuration(GetSourceRef()->GetDuration(), mState.duration);
    if (mState.isStill) mState.duration = std::max(mState.duration, kMaxStoredMediaDuration); // its cuts lie deep in it
}

void VideoStream::CopyFrom(const VideoStream& inSource)
{
    MediaStreamOld::CopyFrom(inSource);
    mState = inSource.mState;
    mLoadedVersion = inSource.mLoadedVersion;
}

Deprecated::IMediaStreamRef VideoStream::Clone() const
{
    const VideoStreamRef copy = CreateInstance();
    copy->CopyFrom(*this);
    return copy;
}

// What is in force

FrameRate VideoStream::GetOriginalFrameRate() const
{
    const FrameRate rate = mState.frameRate.original;
    return GetRemovePulldown() ? FrameRate(rate.GetValue() * 4.0 / 5.0) : rate;
}

FrameRate VideoStream::GetFrameRate() const
{
    return IsFrameRateOverridden() ? GetOverriddenFrameRate() : GetOriginalFrameRate();
}

TickTime VideoStream::ToPlayedTime(const TickTime& inTime) const
{
    if (!IsFrameRateOverridden()) return inTime;
    const TickTime time = AtOtherRate(inTime, mState.frameRate.original, GetOverriddenFrameRate());
    return GetRemovePulldown() ? time * 4 / 5 : time;
}

ORX::UInt32 VideoStream::GetAlphaType() const { return ToAlphaType(mState.alphaCode.Get()); }
ORX::UInt32 VideoStream::GetOverriddenAlphaType() const { return ToAlphaType(mState.alphaCode.user.value); }
ORX::UInt32 VideoStream::GetOriginalAlphaType() const { return ToAlphaType(mState.alphaCode.original); }

MF::IRenderableCutlistRef VideoStream::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    MF::IRenderableCutlistRef cutlist;
    if (const MF::IRenderableCutlistFactoryRef factory = MF::GetCutlistFactory())
        factory->CreateVideoStreamCutlist(VideoStreamRef(this), cutlist);
    return cutlist;
}

MF::IRenderableCutlistRef VideoStream::GetRenderableCutlistWithPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

MF::IRenderableCutlistRef VideoStream::GetRenderableCutlistWithMatchingPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

// Edits

template <class T>
struct VideoStream::OverrideAction {
    VideoStreamRef mStream;
    Overridable<T> State::* mProperty;
    Override<T> mOverride;

    void Commit(ITransaction& transaction) const
    {
        const Override<T> old = (mStream->mState.*mProperty).user;
        transaction.AddUndoable([*this] { Apply(mOverride); }, [=, *this] { Apply(old); });
    }

    void Apply(const Override<T>& inOverride) const
    {
        (mStream->mState.*mProperty).user = inOverride;
        mStream->FinishChange();
    }
};

template <class T>
IActionRef VideoStream::CreateOverrideAction(Overridable<T> State::* inProperty, bool inIsSet, const T& inValue)
{
    return CreateAction(OverrideAction<T>{this, inProperty, {inIsSet, inValue}});
}

// The clips of the sound go along if that does.
struct VideoStream::OverrideRateAction {
    VideoStreamRef mStream;
    Override<FrameRate> mOverride;

    void Commit(ITransaction& transaction) const
    {
        const auto oldTicks = double(mStream->GetFrameRate().GetTicksPerFrame());
        transaction.AddAction(OverrideAction<FrameRate>{mStream, &State::frameRate, mOverride});
        const auto ticks = double(mStream->GetFrameRate().GetTicksPerFrame());
        if (oldTicks == 0 || ticks == 0) return;
        mStream->StretchClips(transaction, ticks / oldTicks);
        const Deprecated::IMediaRef media = mStream->GetMedia();
        const AudioStreamRef sound(media ? media->GetStream(kMediaType_Audio) : nullptr);
        if (sound && !sound->GetSpeedOfUser()) sound->StretchClips(transaction, ticks / oldTicks);
    }
};

IActionRef VideoStream::CreateOverrideFrameRateAction(bool inIsOverridden, const FrameRate& inRate)
{
    KEL_REQUIRE(!inIsOverridden || inRate != kelmediatypes::kFrameRate_Zero);
    return CreateAction(OverrideRateAction{this, {inIsOverridden, inRate}});
}

IActionRef VideoStream::CreateOverridePixelAspectRatioAction(bool inIsOverridden, const PixelAspectRatio& inRatio)
{
    return CreateOverrideAction(&State::ratio, inIsOverridden, inRatio);
}

IActionRef VideoStream::CreateOverrideFieldTypeAction(bool inIsOverridden, FieldType inFieldType)
{
    return CreateOverrideAction(&State::fieldType, inIsOverridden, inFieldType);
}

IActionRef VideoStream::CreateOverrideAlphaTypeAction(bool inIsOverridden, ORX::UInt32 inAlphaType)
{
    return CreateOverrideAction(&State::alphaCode, inIsOverridden, ToAlphaCode(inAlphaType));
}

IActionRef VideoStream::CreateOverrideAlphaMatteColorAction(bool inIsOverridden, const ORX::ParamColor& inColor)
{
    return CreateOverrideAction(&State::matteColor, inIsOverridden, inColor);
}

IActionRef VideoStream::CreateSetIgnoreAlphaAction(bool inIgnore)
{
    return CreateOverrideAction(&State::ignoreAlpha, true, inIgnore);
}

IActionRef VideoStream::CreateSetInvertAlphaAction(bool inInvert)
{
    return CreateOverrideAction(&State::invertAlpha, true, inInvert);
}

IActionRef VideoStream::CreateSetRemovePulldownAction(bool inRemove)
{
    return CreateAction(SetPulldownAction{this, inRemove ? kPulldown_Remove : kPulldown_Keep});
}

IActionRef VideoStream::CreateSetDurationAction(const TickTime& inDuration)
{
    return CreateAction(SetDurationAction{this, inDuration});
}

void VideoStream::ChangeDuration(const TickTime& inDuration)
{
    mState.duration = inDuration;
    SendChanged();
}

void VideoStream::ChangePulldown(Pulldown inPulldown)
{
    mState.pulldown = inPulldown;
    FinishChange();
}

// The sound takes over the rate at once, as it would when the project is opened again.
void VideoStream::FinishChange()
{
    if (const Deprecated::IMediaRef media = GetMedia())
        if (const AudioStreamRef sound{media->GetStream(kMediaType_Audio)}) sound->FollowPictures();
    SendChanged();
}

void VideoStream::DecidePulldownRemoval()
{
    if (mState.pulldown < kPulldown_Keep && CarriesPulldown()) mState.pulldown = kPulldown_Remove;
}

// In files

void VideoStream::Serialize(Archive& ar)
{
    const bool hasAllOverrides = ar.Version() >= 11;
    if (ar.IsReading()) mLoadedVersion = ar.StoredVersion();

    ar.ValueOr("IsStill", mState.isStill, false);
    ar.ValueOr("IsContinuousTime", mState.isContinuousTime, false);
    ar.ValueOr(ar.Version() >= 7 ? Key("IsNumberedStills") : Key("IsFrameStore"), mState.isNumberedStills, false);
    ar.Value("FrameRate", mState.frameRate.original);
    ar.ValueOr("IsFrameRateOverridden", mState.frameRate.user.isSet, false);
    ar.Value("OveriddenFrameRate", mState.frameRate.user.value);
    ar.ValueOr("CodecType", mState.codecType, 0);
    ar.Value("FrameRect", mState.frameRect.original);

    ar.Value("OriginalPAR", mState.ratio.original);
    ar.Value("IsPAROverridden", mState.ratio.user.isSet);
    ar.Value("OverriddenPAR", mState.ratio.user.value);
    if (hasAllOverrides) ar.Value("PARIsUncertain", mState.isRatioUncertain);

    const auto overrideOf = [&](auto& ioProperty, Key inIsSet, Key inValue) {
        if (!hasAllOverrides) return;
        ar.Value(inIsSet, ioProperty.user.isSet);
        ar.Value(inValue, ioProperty.user.value);
    };
    ar.Value("AlphaType", mState.alphaCode.original);
    overrideOf(mState.alphaCode, "IsAlphaTypeOverridden", "OverriddenAlphaType");
    if (hasAllOverrides) ar.Value("AlphaInfoIsUncertain", mState.isAlphaUncertain);
    ar.ValueOr("IgnoreAlpha", mState.ignoreAlpha.original, false);
    overrideOf(mState.ignoreAlpha, "IsIgnoreAlphaOverridden", "OverriddenIgnoreAlpha");
    ar.ValueOr("InvertAlpha", mState.invertAlpha.original, false);
    overrideOf(mState.invertAlpha, "IsInvertAlphaOverridden", "OverriddenInvertAlpha");
    if (hasAllOverrides) ar.Value("OriginalAlphaMatteColor", mState.matteColor.original);
    overrideOf(mState.matteColor, "IsAlphaMatteColorOverridden", "OverriddenAlphaMatterColor");

    ar.Value("Duration", mState.duration);
    if (ar.IsReading()) mState.duration = std::min(mState.duration, kMaxStoredMediaDuration);

    if (ar.Version() >= 9)
        ar.ValueOr("RemovePulldown", mState.pulldown, kPulldown_Undecided);
    else
        mState.pulldown = kPulldown_OldFile;

    if (ar.Version() >= 10) {
        ar.Value("OriginalFieldType", mState.fieldType.original);
        ar.Value("IsFieldTypeOverridden", mState.fieldType.user.isSet);
        ar.Value("OverriddenFieldType", mState.fieldType.user.value);
    } else {
        mState.fieldType.original = kelmediatypes::kFieldType_Invalid;
    }
    if (hasAllOverrides) ar.Value("FieldTypeIsUncertain", mState.isFieldTypeUncertain);
}

void VideoStream::PostProcess(PostProcessContext& ioContext) { ioContext.MarkVisited(VideoStreamRef(this)); }

void VideoStream::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(VideoStreamRef(this))) return;
    if (std::exchange(mLoadedVersion, kClass.version) < 12 && inLoadSupport->CorrectsPixelAspectRatios())
        CorrectPixelAspectRatiosAfterLoad(inLoadSupport);
}

void VideoStream::CorrectPixelAspectRatiosAfterLoad(const IProjectLoadSupportRef& inLoadSupport)
{
    bool hasChanged = false;
    for (PixelAspectRatio* const ratio : {&mState.ratio.original, &mState.ratio.user.value}) {
        const PixelAspectRatio old = std::exchange(*ratio, MF::CorrectedPixelAspectRatio(*ratio));
        hasChanged |= old != *ratio;
    }
    if (!hasChanged) return;
    if (const IProjectLoadStatusRef status = inLoadSupport->GetProjectLoadStatus()) status->NotePixelAspectCorrected();
}

} // namespace BE
