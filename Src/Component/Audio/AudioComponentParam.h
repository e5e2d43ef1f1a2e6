#pragma once
#include "AR/AudioProcessor.h"
#include "BE/Component/IAudioComponentParamEditor.h"
#include "BE/Component/IAudioComponentParamPrivate.h"
#include "Component/Audio/AutomatedControl.h"
#include "Component/Audio/UnwrittenAutomation.h"
#include "Component/ControlledParam.h"
#include "Component/KeyframeBounds.h"
#include "Component/KeyframeSerializer.h"
#include "Component/ScalarInterpolation.h"

namespace BE {

template <class T>
struct AudioParamFamily : ParamFamily<MF::Keyframe<T>> {
    using Keyframe = MF::Keyframe<T>;
    using Bounds = KeyframeBounds<T>;
    using Interpolator = KeyframeInterpolator<T>;

    // Each form of the text came one version later here than to video parameters.
    struct Serializer : KeyframeSerializer<T> {
        using Base = KeyframeSerializer<T>;
        static Keyframe ParseKeyframe(std::u16string_view inText, ORX::UInt32 inVersion)
        {
            return Base::ParseKeyframe(inText, inVersion - 1);
        }
        static void ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion, typename Base::Set& ioKeyframes)
        {
            Base::ParseKeyframes(inText, inVersion - 1, ioKeyframes);
        }
    };

    static constexpr bool kIsControl = true;
    static constexpr bool kIsSwitch = std::is_same_v<T, bool>;
    static constexpr const char kClassName[] = "AudioComponentParam";
    static constexpr kelcore::utility::Guid kFloatID{"A714635E-A628-4b27-9D59-77EBA47DBC1A"},
        kBoolID{"32657501-3AA4-445f-A49B-D09ECB9FA1AE"};
    static constexpr StoredClass kClass{kIsSwitch ? kBoolID : kFloatID, kClassName, 9, 3};

    // Until its first keyframe a switch has its static value.
    static void MakeLeadingKeyframe(Keyframe& ioKeyframe, const Keyframe& inStart)
    {
        ioKeyframe.SetPosition(kelmediatypes::kTime_Min);
        if (kIsSwitch) ioKeyframe.SetValue(inStart.GetValue());
    }
};

// A float or bool parameter of an audio component. Playback plays its control, which follows the keyframes or is
// recorded; a render copy plays the keyframes themselves.
//
// The lock of the record comes first, then that of the control. A save can hold the former for long, so playback only
// tries it.
template <class T>
class AudioComponentParam final : public ControlledParam<AudioParamFamily<T>>,
                                  public AR::IRenderableAudioComponentParam,
                                  public IAudioComponentParamEditor,
                                  public IAudioComponentParamPrivate {
    using Family = AudioParamFamily<T>;
    using Param = ControlledParam<Family>;
    ORX_OBJECT(AudioComponentParam, Param, AR::IRenderableAudioComponentParam, IAudioComponentParamEditor,
               IAudioComponentParamPrivate)
public:
    using Time = kelmediatypes::TickTime;
    using Keyframe = MF::Keyframe<T>;
    using Data = KeyframeData<Family>;
    using Box = MF::ParamValue<T>;
    using Param::GetType;

    AudioComponentParam();
    AudioComponentParam(const AudioComponentParam& inSource, bool inIsRenderCopy);
    ~AudioComponentParam() override;

    // For a new one, without a message. The value in the box becomes the static value.
    void Initialize(const ORX::ImmutableString& inName, const ORX::ImmutableString& inUnits,
                    const ORX::ObjectPtr<MF::ParamValueBase>& inBox);

    IComponentParamRef Clone() override { return ORX::NewInstance<AudioComponentParam>(*this, false); }
    IComponentParamRef GetLightCopy() override { return Clone(); }
    void Serialize(Archive& ar) override;

    bool HasNoKeyframes() const override; // false during a render, which may be recording some
    void GetValueAtTime(const Time& inTime, MF::KeyframeCacheBase* ioCache,
                        MF::KeyframeBase* outKeyframe) const override; // value and position alone
    double GetSpeedAtTime(const Time& inTime) const override;
    bool IsInterpolationModeSupported(ORX::UInt32) const override { return !Family::kIsSwitch; }
    bool IsInverted() const override { return mIsInverted; }
    void SetInverted(bool inIsInverted) override { mIsInverted = inIsInverted; }

    // What only video parameters have.
    std::string GetDebugString() const override { return {}; }
    void SetDiscontinuousInterpolate(bool) override {}
    void SetControlSubType(ORX::UInt32) override {}
    void SetParameterID(ORX::SInt32) override {}

    void SetValue(const MF::KeyframeBase& inValue) override;
    void RestoreValue(const MF::KeyframeBase& inValue) override;
    void SetCurrentValue(const MF::ParamValueBase& inValue) override;

    void GetControlValue(MF::ParamValueBase& outValue) override;
    void SetControlValue(const MF::ParamValueBase& inValue) override;
    void CommitControlValue() override;
    kelcore::UTF16String GetControlValueText() override { return mControl.GetBox()->ToString(); }
    void SetCurrentValueObject(const ORX::ObjectPtr<MF::ParamValueBase>& inParamValue, bool inKeepValue) override;
    ORX::ObjectPtr<MF::ParamValueBase> GetCurrentValue() const override { return mControl.GetBox(); }

    void ApplyBinaryKeyframeInfo(const BinaryKeyframeInfo& inInfo) override;
    void NotifyComponent(PostProcessContext& ioContext) override;
    void AttachToComponent(const ORX::InterfaceRef<IProjectLoadSupport>&, PostProcessContext& ioContext) override;

    void AppendToRenderHash(AudioHashAccumulator& ioHash) const override;
    void CloneForRender(AR::IRenderableAudioComponentParamRef& outParam, bool inIsRenderCopy) override;
    void PrepareRender(ORX::UInt32 inBlockFrames, const kelmediatypes::FrameRate& inRate, bool inReadOnly) override;
    void GetRenderKeyframe(const Time& inTime, MF::KeyframeCacheBase* ioCache, MF::KeyframeBase* outKeyframe) override;
    void GetBlockKeyframe(const Time& inStart, const Time& inEnd, const Time& inDuration,
                          MF::KeyframeCacheBase* ioCache, MF::KeyframeBase* outKeyframe) override;
    void FollowKeyframes(const Time& inTime, MF::KeyframeCacheBase* ioCache, MF::KeyframeBase* ioKeyframe) override;
    void GetNextChangeTime(Time& outTime, const Time& inTime, MF::KeyframeCacheBase* inKeyframeCacheBase) override;
    void EndRender() override;

    void SetAutomationMode(ORX::UInt32 inMode) override { mAutomationMode = inMode; }
    ORX::UInt32 GetAutomationMode() const override { return mAutomationMode; }
    void SetAutomationAnchors(bool inLeadIn, bool inLeadOut) override;
    void SetExtendToRangeStart(bool inExtends) override { mExtendToRangeStart = inExtends; }
    void RecordAutomation(const Time& inTime, MF::KeyframeCacheBase* ioCache) override
    {
        PlayBlock({inTime, kelmediatypes::kTime_Invalid, {}}, ioCache);
    }
    bool IsWritingAutomation() override { return mControl.IsWriting() || mUnwritten.IsThere(); }

    // A flush shows the recording in the keyframes at once, without undo. A write takes all that out again, and hands
    // it over as one edit. What the end of the render finds flushed and not written is lost.
    void FlushAutomation(const Time& inStart, const Time& inEnd) override;
    void WriteAutomation(const ORX::InterfaceRef<ICompoundAction>& ioAction, const Time& inStart,
                         const Time& inEnd) override;

private:
    using typename Param::ReadLock;
    using typename Param::ChangeLock;
    using TryReadLock = typename Param::Holder::TryReadLock;
    using Param::mData;
    using Param::Own;
    using Control = AutomatedControl<T>;
    using Cause = typename Control::Cause;
    using Beneath = typename UnwrittenAutomation<T>::Beneath;
    struct EditAction;
    struct WriteAutomationAction;

    bool KeepsDataLock() const override { return true; }
    IActionRef Enclose(const IActionRef& inEdit) override;
    void MakeChange(const std::function<void(Data&)>& inChange) override;

    void SetStaticValue(T inValue, Cause inCause);
    bool TakeStaticValueFromControl(); // answers whether it is another one
    T GetRestingControl() const;
    void RestControl();
    T Clamp(T inValue) const { return ReadLock(mData)->bounds.Clamp(inValue); }

    T GetCurveValue(const Time& inTime, MF::KeyframeCacheBase* ioCache) const;
    T PlayBlock(const AutomationBlock& inBlock, MF::KeyframeCacheBase* ioCache);
    typename AutomationWriter<T>::Curve GetCurve(Data& ioData) const;
    AutomationSettings GetAutomationSettings(const Time& inStart, const Time& inEnd) const;
    void ShowRecording(Data& ioData, typename Control::Passes inPasses, AutomationSettings inSettings);
    IActionRef TakeRecording(const AutomationSettings& inSettings);

    void CommitBeneath(ITransaction& ioTransaction, const std::function<void()>& inCommit);
    void LiftRecording(ORX::UInt32 inExcept = 0);
    void LayRecording();
    Beneath GetBeneath() const;
    void EndEditOfRecording(const Beneath& inBeneath);

    Control mControl;
    UnwrittenAutomation<T> mUnwritten; // under the lock of the record
    std::unique_ptr<BinaryKeyframeInfo> mBinaryKeyframeInfo;
    std::atomic<ORX::SInt64> mTimestamp; // all that the render hash knows of the keyframes
    std::atomic<ORX::UInt32> mAutomationMode = kAutomationMode_Read;
    std::atomic<bool> mIsInverted = false, mWriteLeadIn = true, mWriteLeadOut = true, mExtendToRangeStart = false;
    std::atomic<bool> mHasNewSetting = false; // made by the control, and not yet known to the project
    const bool mIsRenderCopy = false;
};

extern template class AudioComponentParam<float>;
extern template class AudioComponentParam<bool>;

} // namespace BE
