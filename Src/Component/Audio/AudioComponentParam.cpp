#include "Component/Audio/AudioComponentParam.h"

#include <algorithm>
#include <chrono>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/Action/ParamRefreshAction.h"
#include "Component/Audio/AutomationWriter.h"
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

// While a thread hands a value to a control, or tells of it, a release that this causes sends no second message.
class Announcement {
public:
    Announcement() { ++sNotifyDepth; }
    ~Announcement() { --sNotifyDepth; }
    static bool IsUnderWay() { return sNotifyDepth > 0; }

private:
    static inline thread_local int sNotifyDepth = 0;
};

AutomationThinning ReadThinningPreferences()
{
    AutomationThinning thinning;
    thinning.isLinear = ReadPreference(kPrefsAudioAutomationThinningUseLinear, false);
    if (ReadPreference(kPrefsAudioAutomationThinningUseInterval, false))
        thinning.interval =
            Time(0.001 * ReadPreference(kPrefsAudioAutomationThinningIntervalMSec, kDefaultThinningMilliseconds));
    return thinning;
}

// A whole recording. The ease is computed once at the end: for each span, that would be quadratic.
struct WriteAutomationAction {
    struct Span {
        Time from, to;
        IComponentParamPrivate::SharedKeyframeVector keyframes;
    };
    IComponentParamPrivateRef mParam;
    std::vector<Span> mSpans;

    void Commit(ITransaction& transaction) const
    {
        for (const Span& span : mSpans) {
            const auto before = mParam->GetKeyframeVector(span.from, span.to), after = span.keyframes;
            transaction.AddUndoable([=, param = mParam] { param->ExchangeKeyframes(*before, after); },
                                    [=, param = mParam] { param->ExchangeKeyframes(*after, before); });
        }
        constexpr ORX::SInt32 kAll = ComponentRefreshKeyframeDataAction::kAll;
        transaction.AddAction(ComponentRefreshKeyframeDataAction{mParam, kelmediatypes::kTime_Zero, kAll, kAll});
    }
};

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

template <class T>
struct AudioComponentParam<T>::RenderState {
    using Writer = AutomationWriter<T>;

    explicit RenderState(AutomationRecorder<T> inRecorder) : recorder(std::move(inRecorder)) {}
    bool IsWriting() const { return recorder.IsWriting() || hasFlushed; }

    // Keyframing that was switched off meanwhile took the recording with it.
    std::vector<typename Writer::Segment> TakeSegmentsOut(Data& ioData)
    {
        if (!ioData.isTimeVarying) segments.clear();
        for (auto each = segments.rbegin(); each != segments.rend(); ++each) Writer::TakeOut(*each, ioData.keyframes);
        return std::exchange(segments, {});
    }

    // Under the lock of the control.
    AutomationRecorder<T> recorder;
    KeyframeBounds<T> bounds; // as they were last seen
    ORX::UInt32 preparationCount = 0;
    bool isChangePending = false;

    std::atomic<bool> hasFlushed = false; // and not handed over yet; changes under the lock of the record

    // Under the lock of the record.
    std::vector<typename Writer::Segment> segments;
    std::optional<typename Writer::Tail> tail;
};

// An edit remembers the keyframes that it finds, flushed ones among them, though those belong to an undo step that
// comes later. So undo and redo of such an edit end with what lay beneath them.
template <class T>
struct AudioComponentParam<T>::EditAction {
    ORX::InterfaceRef<AudioComponentParam> mParam;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        const std::shared_ptr<RenderState> state = mParam->GetRenderState();
        if (!state || !state->hasFlushed) return transaction.AddAction(mEdit);

        const auto remember = [this] {
            return
                [param = mParam, keyframes = mParam->GetKeyframesBeneath()] { param->SetKeyframesBeneath(keyframes); };
        };
        transaction.AddUndoable([] {}, remember());
        transaction.AddAction(mEdit);
        transaction.AddUndoable(remember(), [] {});
    }
};

template <class T>
AudioComponentParam<T>::AudioComponentParam() : mBox(std::make_shared<Box>()), mTimestamp(TakeTimestamp())
{}

template <class T>
AudioComponentParam<T>::AudioComponentParam(const AudioComponentParam& inSource, bool inIsRenderCopy)
    : Param(inSource), mBox(inSource.GetBox()->Clone()), mTimestamp(inSource.mTimestamp.load()),
      mAutomationMode(inSource.mAutomationMode.load()), mIsInverted(inSource.mIsInverted.load()),
      mWriteLeadIn(inSource.mWriteLeadIn.load()), mWriteLeadOut(inSource.mWriteLeadOut.load()),
      mExtendToRangeStart(inSource.mExtendToRangeStart.load()), mIsRenderCopy(inIsRenderCopy)
{}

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
    TakeStaticValueFromControl();
}

template <class T>
void AudioComponentParam<T>::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    T control = GetBox()->GetValue();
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
        if (ar.IsReading()) data.controlType = ORX::UInt32(controlType);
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
    return Param::HasNoKeyframes() && !GetRenderState();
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
    const T control = GetBox()->GetValue();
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
    inChange(*data);
    mTimestamp = TakeTimestamp();
    const T value = data->startKeyframe.GetValue();
    if (value != oldValue || (data->IsStatic() && !wasStatic)) SetControl(value, Cause::kEdit);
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
        SetControl(inValue, inCause);
    }
    const Announcement announcement;
    this->SendChange();
}

// The control

template <class T>
auto AudioComponentParam<T>::GetBox() const -> ORX::ObjectPtr<Box>
{
    const ORX::CriticalSectionLock lock(mControlLock);
    return mBox;
}

template <class T>
void AudioComponentParam<T>::SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>& inParamValue,
                                                   bool inKeepValue)
{
    KEL_REQUIRE_AS(inParamValue && inParamValue->GetType() == GetType(), "inParamValue->GetType() == GetType()");
    const auto box = std::static_pointer_cast<Box>(inParamValue);
    const Announcement announcement;
    const ORX::CriticalSectionLock lock(mControlLock);
    if (inKeepValue) box->SetValue(mBox->GetValue());
    mBox = box;
}

template <class T>
void AudioComponentParam<T>::SetControl(T inValue, Cause inCause)
{
    const Announcement announcement;
    const ORX::CriticalSectionLock lock(mControlLock);
    mBox->SetValue(inValue);
    if (mRenderState && inCause == Cause::kEdit) mRenderState->recorder.NoteControl(mBox->GetValue());
}

template <class T>
void AudioComponentParam<T>::TakeStaticValueFromControl()
{
    const ReadLock data(mData);
    const T value = GetBox()->GetValue();
    if (value != data->startKeyframe.GetValue()) ChangeLock(mData)->startKeyframe.SetValue(value);
}

template <class T>
void AudioComponentParam<T>::GetControlValue(MF::ParamValueBase& outValue)
{
    this->Show(outValue, Clamp(GetBox()->GetValue()));
}

template <class T>
void AudioComponentParam<T>::SetControlValue(const MF::ParamValueBase& inValue)
{
    const T value = Own(inValue);
    const ReadLock data(mData);
    SetControl(data->bounds.Clamp(value), Cause::kUser);
    if (!data->isTimeVarying) TakeStaticValueFromControl();
}

template <class T>
void AudioComponentParam<T>::CommitControlValue()
{
    // A preference may come from the disk, so no render thread asks for it.
    const bool startsRamp = !Family::kIsSwitch && GetRenderState();
    const float seconds =
        startsRamp ? ReadPreference(kPrefsAudioMixerAutomatchTimeRate, kDefaultAutomatchSeconds) : 0.0f;
    {
        const ReadLock data(mData);
        const ORX::CriticalSectionLock lock(mControlLock);
        if (mRenderState) mRenderState->recorder.NoteRelease(seconds);
        if (data->keyframes.empty()) {
            // Else the static value is the curve to which the control goes back.
            if (!mRenderState || mRenderState->recorder.LeavesControlAlone()) TakeStaticValueFromControl();
        } else if (mAutomationMode != kAutomationMode_Off) {
            return; // the keyframes are heard, so no preview has gone out of date
        }
        if (mRenderState) {
            mRenderState->isChangePending = true;
            return;
        }
    }
    if (Announcement::IsUnderWay()) return;
    const Announcement announcement;
    this->SendChange();
}

// Rendering

template <class T>
auto AudioComponentParam<T>::GetRenderState() const -> std::shared_ptr<RenderState>
{
    const ORX::CriticalSectionLock lock(mControlLock);
    return mRenderState;
}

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
    const ORX::CriticalSectionLock lock(mControlLock);
    if (!mRenderState)
        mRenderState = std::make_shared<RenderState>(
            AutomationRecorder<T>(mAutomationMode, inReadOnly, inBlockFrames, inRate, mBox->GetValue()));
    ++mRenderState->preparationCount;
}

template <class T>
T AudioComponentParam<T>::PlayBlock(const Time& inTime, MF::KeyframeCacheBase* ioCache)
{
    const TryReadLock data(mData);
    const ORX::CriticalSectionLock lock(mControlLock); // to the end, or following would overwrite the user's move
    const T control = mBox->GetValue();
    if (!mRenderState) return data ? data->bounds.Clamp(control) : control;

    RenderState& state = *mRenderState;
    std::optional<typename AutomationRecorder<T>::Curve> curve;
    if (data) state.bounds = data->bounds;
    if (data && !state.recorder.IsOff())
        curve = {data->IsStatic() ? data->startKeyframe.GetValue() : GetCurveValue(inTime, ioCache),
                 !data->keyframes.empty()};

    const auto outcome = state.recorder.Step(inTime, control, curve);
    if (outcome.isNewStaticValue) TakeStaticValueFromControl();
    if (outcome.control == control) return state.bounds.Clamp(control);

    const Announcement announcement;
    mBox->SetValue(outcome.control);
    const T shown = mBox->GetValue(); // a box may round
    state.recorder.NoteControl(shown);
    return state.bounds.Clamp(shown);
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
        keyframe.SetValue(PlayBlock(inTime, ioCache));
    else if (mAutomationMode == kAutomationMode_Off)
        keyframe.SetValue(GetBox()->GetValue());
    else
        keyframe.SetValue(GetCurveValue(inTime, ioCache));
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
    const ORX::CriticalSectionLock lock(mControlLock);
    const bool isMoving = mRenderState && mRenderState->recorder.IsMoving(mBox->GetValue());
    outTime = data && !isMoving ? byCurve(*data) : inTime;
}

template <class T>
void AudioComponentParam<T>::EndRender()
{
    // Flushed keyframes go together with the state: an edit that met them alone would take them for the user's.
    std::optional<ReadLock> keyframesLock;
    std::unique_lock lock(mControlLock);
    if (mRenderState && mRenderState->hasFlushed) {
        lock.unlock();
        keyframesLock.emplace(mData);
        lock.lock();
    }
    if (!mRenderState || --mRenderState->preparationCount > 0) return;
    const std::shared_ptr<RenderState> state = std::exchange(mRenderState, nullptr);
    lock.unlock();

    const bool dropsRecording = state->hasFlushed;
    if (dropsRecording) MakeChange([&](Data& data) { state->TakeSegmentsOut(data); });
    keyframesLock.reset();
    if (!dropsRecording && !state->isChangePending) return;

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
bool AudioComponentParam<T>::IsWritingAutomation()
{
    const ORX::CriticalSectionLock lock(mControlLock);
    return mRenderState && mRenderState->IsWriting();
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

// Past the locked flag and without a stamp: nothing of it stays unless an edit brings it back.
template <class T>
void AudioComponentParam<T>::WritePasses(Data& ioData, RenderState& ioState, Passes inPasses,
                                         AutomationSettings inSettings)
{
    using Writer = AutomationWriter<T>;
    if (!ioData.isTimeVarying) return;
    const typename Writer::Curve curve{ioData.keyframes, ioData.startKeyframe.GetPosition(),
                                       [this](const Time& inTime) { return GetCurveValue(inTime, nullptr); }};
    inSettings.block = ioState.recorder.GetBlockDuration();
    for (AutomationPass<T>& pass : inPasses) {
        inSettings.extendsToStart = mExtendToRangeStart;
        auto segment = Writer::MakeSegment(std::move(pass), curve, ioState.tail, inSettings);
        if (!segment) continue;
        mExtendToRangeStart = false;
        ioState.tail = segment->tail;
        Writer::PutIn(ioState.segments.emplace_back(std::move(*segment)), ioData.keyframes);
    }
}

template <class T>
void AudioComponentParam<T>::FlushAutomation(const Time& inStart, const Time& inEnd)
{
    if (!IsWritingAutomation()) return;
    const AutomationSettings settings = GetAutomationSettings(inStart, inEnd);
    {
        const ChangeLock data(mData); // the end of the render waits for it before it takes the segments out
        std::unique_lock lock(mControlLock);
        const std::shared_ptr<RenderState> state = mRenderState;
        if (!state || !state->recorder.IsWriting()) return;
        Passes passes = state->recorder.TakePasses();
        state->recorder.EndLatch(mBox->GetValue());
        state->hasFlushed = true;
        lock.unlock();
        WritePasses(*data, *state, std::move(passes), settings);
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
    std::unique_lock lock(mControlLock);
    const std::shared_ptr<RenderState> state = mRenderState;
    if (!state) return {};
    Passes passes = state->recorder.TakePasses();
    Keyframe control;
    control.SetValue(mBox->GetValue());
    state->hasFlushed = true; // should a curve throw, the end of the render takes out what is in by then
    lock.unlock();

    WritePasses(*data, *state, std::move(passes), inSettings);
    WriteAutomationAction action{this, {}};
    for (auto& segment : state->TakeSegmentsOut(*data)) {
        const auto keyframes = std::make_shared<MF::KeyframeVector<Keyframe>>();
        keyframes->mKeyframes = std::move(segment.written);
        action.mSpans.push_back({segment.from, segment.to, keyframes});
    }
    state->hasFlushed = false;
    if (!data->isTimeVarying) return this->CreateSetValueAction(control, false);
    return action.mSpans.empty() ? nullptr : CreateAction(action, kKeepDataLock);
}

template <class T>
auto AudioComponentParam<T>::GetKeyframesBeneath() const -> typename Data::Set
{
    const ReadLock data(mData);
    typename Data::Set keyframes = data->keyframes;
    if (const std::shared_ptr<RenderState> state = GetRenderState(); state && data->isTimeVarying)
        std::for_each(state->segments.rbegin(), state->segments.rend(),
                      [&](auto inCopy) { AutomationWriter<T>::TakeOut(inCopy, keyframes); });
    return keyframes;
}

template <class T>
void AudioComponentParam<T>::SetKeyframesBeneath(const typename Data::Set& inKeyframes)
{
    MakeChange([&](Data& data) {
        const std::shared_ptr<RenderState> state = GetRenderState();
        if (state) state->segments = state->TakeSegmentsOut(data);
        data.keyframes = inKeyframes;
        if (!state) return;
        for (auto& segment : state->segments) AutomationWriter<T>::PutIn(segment, data.keyframes);
    });
    this->SendChange();
}

template class AudioComponentParam<float>;
template class AudioComponentParam<bool>;

} // namespace BE
