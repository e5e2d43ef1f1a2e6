#include "Component/Audio/AudioComponentParam.h"

#include <algorithm>
#include <chrono>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/Action/ParamRefreshAction.h"
#include "Core/DocumentThread.h"
#include "Core/PostProcessContext.h"
#include "Core/PreferenceAccess.h"

namespace BE {

namespace {

using Time = kelmediatypes::TickTime;

constexpr ORX::UInt32 kFirstVersionWithTimestamp = 5;
constexpr float kDefaultAutomatchSeconds = 1.0f, kDefaultThinningMilliseconds = 20.0f;

// Stamps are stored and name previews, so they have to differ from those of earlier runs as well.
ORX::SInt64 TakeTimestamp()
{
    static std::atomic<ORX::SInt64> sLast = 0;
    const ORX::SInt64 now = std::chrono::nanoseconds(std::chrono::system_clock::now().time_since_epoch()).count();
    ORX::SInt64 last = sLast;
    while (!sLast.compare_exchange_weak(last, std::max(now, last + 1))) {}
    return std::max(now, last + 1);
}

AutomationThinning ReadThinningPreferences()
{
    AutomationThinning thinning;
    thinning.isLinear = ReadPreference(kPrefsAudioAutomationThinningUseLinear, false);
    if (ReadPreference(kPrefsAudioAutomationThinningUseInterval, false))
        thinning.interval =
            Time(0.001 * ReadPreference(kPrefsAudioAutomationThinningIntervalMSec, kDefaultThinningMilliseconds));
    return thinning;
}

// Older projects may hold two values where only one is heard. While keyframes are off, the start keyframe has it.
template <class Data>
auto ReadStaticValue(Archive& ar, Data& ioData, typename Data::Value inCurrentValue)
{
    kelcore::UTF16String start;
    ar.Value("StartKeyframe", start);
    const bool isInStart = !ioData.isTimeVarying && !start.empty();
    const auto startValue = ioData.startKeyframe.GetValue();
    if (startValue != inCurrentValue) ioData.SetStaticValue(isInStart ? startValue : inCurrentValue);
    return ioData.startKeyframe.GetValue();
}

// Up to when the value stays as it is, by the keyframes around the last read.
template <class Keyframe>
Time GetEndOfLevel(MF::KeyframeCache<Keyframe>& inCache, const Time& inTime)
{
    if (!inCache.IsTimeInRange(inTime)) return inTime;
    const Keyframe &previous = inCache.GetKeyframes()[0], &next = inCache.GetKeyframes()[2];
    const ORX::UInt32 mode = previous.GetTemporalInterpolationMode();
    const bool isLevel = mode == MF::kInterpolation_Linear && previous.GetValue() == next.GetValue() &&
                         (next.GetPosition() == kelmediatypes::kTime_Max || !BezierSegment::Joins(previous, next));
    return isLevel || mode == MF::kInterpolation_Hold ? next.GetPosition() : inTime;
}

} // namespace

// Undo and redo know nothing of a recording that is shown and not written, so it is lifted meanwhile:
//
//     lift | steps of the edit | lay
template <class T>
void AudioComponentParam<T>::CommitBeneath(ITransaction& ioTransaction, const std::function<void()>& inCommit)
{
    const auto lift = [param = ORX::InterfaceRef<AudioComponentParam>(this)] { param->LiftRecording(); };
    const auto lay = [param = ORX::InterfaceRef<AudioComponentParam>(this)] { param->LayRecording(); };
    ioTransaction.AddUndoable(lift, lay);
    inCommit();
    ioTransaction.AddUndoable(lay, lift);
}

// An edit that is made of a recording remembers its keyframes, though those belong to an undo step that comes later. So
// undo and redo of such an edit end with what lay beneath them.
template <class T>
struct AudioComponentParam<T>::EditAction {
    ORX::InterfaceRef<AudioComponentParam> mParam;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        if (!mParam->mUnwritten.IsThere())
            return mParam->CommitBeneath(transaction, [&] { transaction.AddAction(mEdit); });

        const auto makeEnd = [this](const Beneath& inBeneath) {
            return [param = mParam, inBeneath] { param->EndEditOfRecording(inBeneath); };
        };
        const Beneath before = mParam->GetBeneath();
        const auto begin = [param = mParam, number = before.number] { param->LiftRecording(number); };
        transaction.AddUndoable(begin, makeEnd(before));
        transaction.AddAction(mEdit);
        transaction.AddUndoable(makeEnd(mParam->GetBeneath()), begin);
    }
};

// A whole recording. The ease is computed once at the end: for each pass, that would be quadratic.
template <class T>
struct AudioComponentParam<T>::WriteAutomationAction {
    ORX::InterfaceRef<AudioComponentParam> mParam;
    typename UnwrittenAutomation<T>::SharedVector mBefore, mAfter;

    void Commit(ITransaction& transaction) const
    {
        mParam->CommitBeneath(transaction, [&] {
            transaction.AddUndoable([*this] { mParam->ExchangeKeyframes(*mBefore, mAfter); },
                                    [*this] { mParam->ExchangeKeyframes(*mAfter, mBefore); });
            constexpr ORX::SInt32 kAll = ComponentRefreshKeyframeDataAction::kAll;
            transaction.AddAction(ComponentRefreshKeyframeDataAction{mParam, kelmediatypes::kTime_Zero, kAll, kAll});
        });
    }
};

template <class T>
AudioComponentParam<T>::AudioComponentParam() : mControl(std::make_shared<Box>()), mTimestamp(TakeTimestamp())
{}

template <class T>
AudioComponentParam<T>::AudioComponentParam(const AudioComponentParam& inSource, bool inIsRenderCopy)
    : Param(inSource), mControl(inSource.mControl.GetBox()->Clone()), mTimestamp(inSource.mTimestamp.load()),
      mAutomationMode(inSource.mAutomationMode.load()), mIsInverted(inSource.mIsInverted.load()),
      mWriteLeadIn(inSource.mWriteLeadIn.load()), mWriteLeadOut(inSource.mWriteLeadOut.load()),
      mExtendToRangeStart(inSource.mExtendToRangeStart.load()), mIsRenderCopy(inIsRenderCopy)
{
    RestControl();
}

template <class T>
AudioComponentParam<T>::~AudioComponentParam() = default;

template <class T>
void AudioComponentParam<T>::Initialize(const ORX::ImmutableString& inName, const ORX::ImmutableString& inUnits,
                                        const ORX::ObjectPtr<MF::ParamValueBase>& inBox)
{
    SetCurrentValueObject(inBox, false);
    const ChangeLock data(mData);
    data->name = inName;
    data->units = inUnits;
    data->startKeyframe.SetValue(mControl.GetValue());
}

template <class T>
void AudioComponentParam<T>::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    T control = GetRestingControl();
    bool isInverted = mIsInverted;
    ORX::SInt64 timestamp = mTimestamp;
    this->SerializeData(ar, [&](Data& data) {
        auto controlType = ORX::SInt32(data.controlType);
        ar.Value("Name", data.name);
        ar.Value("UnitsString", data.units);
        ar.ValueOr("IsTimeVarying", data.isTimeVarying, true);
        ar.ValueOr("IsLocked", data.isLocked, false);
        ar.Value("ParameterControlType", controlType);
        ar.Value("RangeLocked", data.isRangeLocked);
        ar.ValueOr("CurrentValue", control, Family::kIsSwitch ? T(0) : T(1));
        ar.ValueOr("LowerBound", data.bounds.lower, T(0));
        ar.ValueOr("UpperBound", data.bounds.upper, T(1));
        ar.Value("IsInverted", isInverted);
        if (ar.Version() >= kFirstVersionWithTimestamp) ar.Value("Timestamp", timestamp);
        Family::SerializeKeyframes(ar, data);
        if (ar.IsWriting()) return;
        data.controlType = ORX::UInt32(controlType);
        if (data.IsStatic()) control = ReadStaticValue(ar, data, control);
    });
    if (ar.IsWriting()) return;
    mIsInverted = isInverted;
    mTimestamp = timestamp;
    SetCurrentValueObject(std::make_shared<Box>(control), false);
}

template <class T>
void AudioComponentParam<T>::ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo& inInfo)
{
    mBinaryKeyframeInfo = std::make_unique<BinaryKeyframeInfo>(inInfo);
}

template <class T>
void AudioComponentParam<T>::NotifyComponent(PostProcessContext& ioContext)
{
    ioContext.MarkVisited(Node::GetSelfReference());
}

// The bytes mean nothing here; their times become keyframes.
template <class T>
void AudioComponentParam<T>::AttachToComponent(const ORX::InterfaceRef<IProjectLoadSupport>&,
                                               PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(Node::GetSelfReference()) || !mBinaryKeyframeInfo) return;
    const auto info = std::move(mBinaryKeyframeInfo);
    const ChangeLock data(mData);
    data->startKeyframe.SetPosition(info->startTime);
    for (const auto& [time, bytes] : info->keyframes) {
        Keyframe keyframe;
        keyframe.SetPosition(time);
        data->keyframes.insert(keyframe);
    }
}

// Reading

template <class T>
bool AudioComponentParam<T>::HasNoKeyframes() const
{
    return Param::HasNoKeyframes() && !mControl.IsPlayed();
}

template <class T>
T AudioComponentParam<T>::GetCurveValue(const Time& inTime, MF::KeyframeCacheBase* ioCache) const
{
    Keyframe keyframe;
    Param::GetValueAtTime(inTime, ioCache, &keyframe);
    return keyframe.GetValue();
}

template <class T>
void AudioComponentParam<T>::GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                                            MF::KeyframeBase* outKeyframe) const
{
    KEL_REQUIRE(outKeyframe);
    KEL_REQUIRE(outKeyframe->GetType() == GetType());
    static_cast<Keyframe&>(*outKeyframe).SetValue(GetCurveValue(inTime, ioCache));
    outKeyframe->SetPosition(inTime);
}

template <class T>
double AudioComponentParam<T>::GetSpeedAtTime(const Time& inTime) const
{
    return this->IsTimeVarying() ? Param::GetSpeedAtTime(inTime) : 0.0;
}

template <class T>
void AudioComponentParam<T>::AppendToRenderHash(AudioHashAccumulator& ioHash) const
{
    const T control = mControl.GetValue();
    const ReadLock data(mData);
    if (mAutomationMode == kAutomationMode_Off && !data->IsStatic()) ioHash.AddValue(control); // heard for the curve
    if (!data->keyframes.empty()) ioHash.AddValue(mTimestamp.load());
    ioHash.AddValue(data->startKeyframe.GetValue());
    ioHash.AddValue(data->isTimeVarying);
    ioHash.AddValue(data->isLocked);
    ioHash.AddValue(data->controlType);
    ioHash.AddValue(data->isRangeLocked);
    ioHash.AddValue(mIsInverted.load());
}

// Changes

template <class T>
IActionRef AudioComponentParam<T>::Enclose(const IActionRef& inEdit)
{
    return CreateAction(EditAction{this, inEdit}, inEdit->GetDataLockFlag());
}

// Playback plays the control and an export the static value, so the two must not part while there is no curve.
template <class T>
void AudioComponentParam<T>::MakeChange(const std::function<void(Data&)>& inChange)
{
    const ChangeLock data(mData);
    const T oldValue = data->startKeyframe.GetValue();
    const bool wasStatic = data->IsStatic();
    const auto change = [&] { inChange(*data); };
    if (mUnwritten.IsShown())
        mUnwritten.ChangeBoth(change, data->keyframes);
    else
        change();
    mTimestamp = TakeTimestamp();
    if (mUnwritten.IsShown()) mUnwritten.SetTimestampBeneath(TakeTimestamp());
    const T value = data->startKeyframe.GetValue();
    if (value != oldValue || (data->IsStatic() && !wasStatic)) mControl.SetValue(value, Cause::kEdit);
}

template <class T>
void AudioComponentParam<T>::SetValue(const MF::KeyframeBase& inValue)
{
    SetStaticValue(Clamp(Own(inValue).GetValue()), Cause::kEdit);
}

template <class T>
void AudioComponentParam<T>::RestoreValue(const MF::KeyframeBase& inValue)
{
    SetStaticValue(Own(inValue).GetValue(), Cause::kEdit);
}

template <class T>
void AudioComponentParam<T>::SetCurrentValue(const MF::ParamValueBase& inValue)
{
    SetStaticValue(Clamp(Own(inValue)), Cause::kUser);
}

template <class T>
void AudioComponentParam<T>::SetStaticValue(T inValue, Cause inCause)
{
    if (this->IsLocked()) return;
    {
        const ChangeLock data(mData);
        data->startKeyframe.SetValue(inValue);
        mControl.SetValue(inValue, inCause);
    }
    const ControlAnnouncement announcement;
    this->SendChange();
}

// The control

template <class T>
void AudioComponentParam<T>::SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>& inParamValue,
                                                   bool inKeepValue)
{
    KEL_REQUIRE_AS(inParamValue && inParamValue->GetType() == GetType(), "inParamValue->GetType() == GetType()");
    mControl.SetBox(std::static_pointer_cast<Box>(inParamValue), inKeepValue);
}

template <class T>
bool AudioComponentParam<T>::TakeStaticValueFromControl()
{
    const ReadLock data(mData);
    const T value = mControl.GetValue();
    if (value == data->startKeyframe.GetValue()) return false;
    ChangeLock(mData)->startKeyframe.SetValue(value);
    mHasNewSetting = true;
    return true;
}

// Where the control will stand when nothing is recorded any more. A copy and a file know no recording.
template <class T>
T AudioComponentParam<T>::GetRestingControl() const
{
    const ReadLock data(mData);
    return data->IsStatic() ? data->startKeyframe.GetValue() : mControl.GetValue();
}

template <class T>
void AudioComponentParam<T>::RestControl()
{
    const ReadLock data(mData);
    if (const T value = GetRestingControl(); value != mControl.GetValue()) mControl.SetValue(value, Cause::kEdit);
}

template <class T>
void AudioComponentParam<T>::GetControlValue(MF::ParamValueBase& outValue)
{
    this->Show(outValue, Clamp(mControl.GetValue()));
}

template <class T>
void AudioComponentParam<T>::SetControlValue(const MF::ParamValueBase& inValue)
{
    const T value = Own(inValue);
    const ReadLock data(mData);
    mControl.SetValue(data->bounds.Clamp(value), Cause::kUser);
    if (!data->isTimeVarying) TakeStaticValueFromControl();
}

template <class T>
void AudioComponentParam<T>::CommitControlValue()
{
    // A preference may come from the disk, so no render thread asks for it.
    const bool startsRamp = !Family::kIsSwitch && mControl.IsPlayed();
    mControl.Release(startsRamp ? ReadPreference(kPrefsAudioMixerAutomatchTimeRate, kDefaultAutomatchSeconds) : 0.0f);
    bool isPostponed = false;
    {
        const ReadLock data(mData);
        if (data->keyframes.empty()) {
            if (mControl.SetsStaticValue()) TakeStaticValueFromControl();
        } else if (mAutomationMode == kAutomationMode_Off) {
            mHasNewSetting = true; // the control alone is heard
        } else {
            return; // the keyframes are heard, so no preview has gone out of date
        }
        isPostponed = mControl.PostponeMessage();
    }
    if (ControlAnnouncement::IsUnderWay()) return;
    if (mHasNewSetting.exchange(false)) { // a guest leaves the project to the thread that owns it
        const auto tell = [param = ORX::InterfaceRef<AudioComponentParam>(this)] { param->SetDirty(); };
        IsDocumentThread() ? tell() : ORX::AsyncCallFromMainThread(tell);
    }
    if (isPostponed) return;
    const ControlAnnouncement announcement;
    this->SendChange();
}

// Rendering

template <class T>
void AudioComponentParam<T>::CloneForRender(AR::IRenderableAudioComponentParamRef& outParam, bool inIsRenderCopy)
{
    outParam = ORX::NewInstance<AudioComponentParam>(*this, inIsRenderCopy);
}

template <class T>
void AudioComponentParam<T>::PrepareRender(ORX::UInt32 inBlockFrames, const kelmediatypes::FrameRate& inRate,
                                           bool inReadOnly)
{
    if (mIsRenderCopy) return;
    mControl.Prepare(mAutomationMode, inReadOnly, inBlockFrames, inRate);
}

template <class T>
T AudioComponentParam<T>::PlayBlock(const AutomationBlock& inBlock, MF::KeyframeCacheBase* ioCache)
{
    const TryReadLock data(mData);
    std::optional<typename AutomationRecorder<T>::Curve> curve;
    // A control that is off needs no curve, but only among keyframes does it pay to ask.
    if (data && (data->IsStatic() || !mControl.IsOff()))
        curve = {data->IsStatic() ? data->startKeyframe.GetValue() : GetCurveValue(inBlock.start, ioCache),
                 !data->keyframes.empty()};
    const auto [value, isNewStaticValue] = mControl.Play(inBlock, curve, data ? &data->bounds : nullptr);
    if (isNewStaticValue) TakeStaticValueFromControl();
    return value;
}

template <class T>
void AudioComponentParam<T>::GetRenderKeyframe(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                                               MF::KeyframeBase* outKeyframe)
{
    KEL_REQUIRE(outKeyframe);
    KEL_REQUIRE(outKeyframe->GetType() == GetType());
    auto& keyframe = static_cast<Keyframe&>(*outKeyframe);
    keyframe.SetPosition(inTime);
    if (!mIsRenderCopy)
        keyframe.SetValue(PlayBlock({inTime, kelmediatypes::kTime_Invalid, {}}, ioCache));
    else if (mAutomationMode == kAutomationMode_Off)
        keyframe.SetValue(mControl.GetValue());
    else
        keyframe.SetValue(GetCurveValue(inTime, ioCache));
}

template <class T>
void AudioComponentParam<T>::GetBlockKeyframe(const Time& inStart, const Time& inEnd, const Time& inDuration,
                                              MF::KeyframeCacheBase* ioCache, MF::KeyframeBase* outKeyframe)
{
    KEL_REQUIRE(outKeyframe);
    KEL_REQUIRE(outKeyframe->GetType() == GetType());
    outKeyframe->SetPosition(inStart);
    static_cast<Keyframe&>(*outKeyframe).SetValue(PlayBlock({inStart, inEnd, inDuration}, ioCache));
}

template <class T>
void AudioComponentParam<T>::FollowKeyframes(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                                             MF::KeyframeBase* ioKeyframe)
{
    const TryReadLock data(mData);
    if (!data || data->IsStatic() || !mControl.IsFollowing()) return;
    static_cast<Keyframe&>(*ioKeyframe).SetValue(data->bounds.Clamp(GetCurveValue(inTime, ioCache)));
}

template <class T>
void AudioComponentParam<T>::GetNextChangeTime(Time& outTime, const Time& inTime,
                                               MF::KeyframeCacheBase* inKeyframeCacheBase)
{
    KEL_REQUIRE(inKeyframeCacheBase);
    const auto byCurve = [&](const Data& inData) {
        if (inData.IsStatic()) return kelmediatypes::kTime_Max;
        auto* const cache = dynamic_cast<MF::KeyframeCache<Keyframe>*>(inKeyframeCacheBase);
        return cache ? GetEndOfLevel(*cache, inTime) : inTime;
    };
    if (mIsRenderCopy) {
        outTime = byCurve(*ReadLock(mData));
        return;
    }
    const TryReadLock data(mData);
    outTime = data && !mControl.IsMoving() ? byCurve(*data) : inTime;
}

// What was recorded and not written goes at once with the recording: an edit that met it alone would take it for the
// user's, and playback would go on with a control that no curve tells of.
template <class T>
void AudioComponentParam<T>::EndRender()
{
    bool isChanged = false;
    {
        const ReadLock data(mData);
        const bool setsStaticValue = mControl.SetsStaticValue();
        const std::optional<bool> hasMessage = mControl.Finish();
        if (!hasMessage) return;
        isChanged = *hasMessage;
        if (mUnwritten.IsThere()) {
            LiftRecording();
            mUnwritten.Drop();
            isChanged = true;
        }
        mUnwritten.End();
        if (setsStaticValue && data->IsStatic()) isChanged |= TakeStaticValueFromControl();
        RestControl();
    }
    if (!isChanged) return;

    // The parents' hooks belong to the thread that edits.
    ORX::AsyncCallFromMainThread([param = ORX::InterfaceRef<AudioComponentParam>(this)] { param->SendChange(); });
}

// Automation

template <class T>
void AudioComponentParam<T>::SetAutomationAnchors(bool inLeadIn, bool inLeadOut)
{
    mWriteLeadIn = inLeadIn;
    mWriteLeadOut = inLeadOut;
}

template <class T>
AutomationSettings AudioComponentParam<T>::GetAutomationSettings(const Time& inStart, const Time& inEnd) const
{
    AutomationSettings settings;
    settings.start = inStart;
    settings.end = inEnd;
    settings.hasLeadIn = mWriteLeadIn;
    settings.hasLeadOut = mWriteLeadOut;
    if (!Family::kIsSwitch) settings.thinning = ReadThinningPreferences();
    return settings;
}

// Past the locked flag, since nothing of it stays unless an edit brings it back.
template <class T>
void AudioComponentParam<T>::ShowRecording(Data& ioData, typename Control::Passes inPasses,
                                           AutomationSettings inSettings)
{
    if (!ioData.isTimeVarying) inPasses.clear();
    inSettings.extendsToStart = mExtendToRangeStart;
    if (!mUnwritten.IsThere()) mUnwritten.Begin(ioData.keyframes, mTimestamp);
    mTimestamp = TakeTimestamp();
    if (mUnwritten.Add(inPasses, inSettings, GetCurve(ioData))) mExtendToRangeStart = false;
}

template <class T>
auto AudioComponentParam<T>::GetCurve(Data& ioData) const -> typename AutomationWriter<T>::Curve
{
    return {ioData.keyframes, ioData.startKeyframe.GetPosition(),
            [this](const Time& inTime) { return GetCurveValue(inTime, nullptr); }};
}

template <class T>
void AudioComponentParam<T>::FlushAutomation(const Time& inStart, const Time& inEnd)
{
    if (!IsWritingAutomation()) return;
    const AutomationSettings settings = GetAutomationSettings(inStart, inEnd);
    {
        const ChangeLock data(mData);
        if (!mControl.IsWriting()) return; // the render ends under the same lock
        ShowRecording(*data, mControl.FlushPasses(), settings);
    }
    this->SendChange();
}

template <class T>
void AudioComponentParam<T>::WriteAutomation(const ORX::InterfaceRef<ICompoundAction>& ioAction, const Time& inStart,
                                             const Time& inEnd)
{
    if (!IsWritingAutomation()) return;
    ICompoundAction& compound = *ioAction;
    const AutomationSettings settings = GetAutomationSettings(inStart, inEnd);
    if (const IActionRef action = TakeRecording(settings)) compound.AddAction(action);
}

template <class T>
IActionRef AudioComponentParam<T>::TakeRecording(const AutomationSettings& inSettings)
{
    const ChangeLock data(mData);
    if (!mControl.IsPlayed()) return {};
    Keyframe control;
    control.SetValue(mControl.GetValue());
    ShowRecording(*data, mControl.TakePasses(), inSettings);
    const auto recorded = mUnwritten.GetEdit(data->keyframes);
    LiftRecording();
    mUnwritten.Drop();
    if (!data->isTimeVarying) return this->CreateSetValueAction(control, false);
    if (recorded.before->mKeyframes.empty() && recorded.after->mKeyframes.empty()) return {};
    return CreateAction(WriteAutomationAction{this, recorded.before, recorded.after}, kKeepDataLock);
}

template <class T>
auto AudioComponentParam<T>::GetBeneath() const -> Beneath
{
    const ReadLock data(mData);
    return mUnwritten.GetBeneath(data->keyframes);
}

template <class T>
void AudioComponentParam<T>::LiftRecording(ORX::UInt32 inExcept)
{
    if (!mUnwritten.IsThere()) return;
    const ChangeLock data(mData);
    if (!mUnwritten.IsShown() || mUnwritten.GetNumber() == inExcept) return;
    mUnwritten.Lift(data->keyframes);
    mTimestamp = mUnwritten.GetTimestampBeneath();
}

template <class T>
void AudioComponentParam<T>::LayRecording()
{
    if (!mUnwritten.IsThere()) return;
    const ChangeLock data(mData);
    if (!mUnwritten.IsThere() || mUnwritten.IsShown()) return;
    mUnwritten.SetTimestampBeneath(mTimestamp);
    mTimestamp = TakeTimestamp();
    mUnwritten.Lay(GetCurve(*data));
}

template <class T>
void AudioComponentParam<T>::EndEditOfRecording(const Beneath& inBeneath)
{
    {
        const ReadLock data(mData);
        if (mUnwritten.IsShown() && mUnwritten.GetNumber() == inBeneath.number) {
            mUnwritten.SetBeneath(inBeneath.keyframes);
            mUnwritten.SetTimestampBeneath(TakeTimestamp());
        } else {
            MakeChange([&](Data& ioData) { ioData.keyframes = inBeneath.keyframes; });
            LayRecording();
        }
    }
    this->SendChange();
}

template class AudioComponentParam<float>;
template class AudioComponentParam<bool>;

} // namespace BE
