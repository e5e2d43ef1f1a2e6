/*
 * Wraps an audio plug-in as a component whose parameters can outlive it. Component parameter 0 is
 * the bypass switch, and plug-in parameter i sits at i + 1. Create starts from a live plug-in,
 * while CreateOffline leaves mFilter null until BindFilter or PostLoad supplies one. Binding
 * checks the types, hands over the opaque data, adds parameters that the plug-in has gained and
 * finally gives it the controls.
 */
#include "Component/Audio/AudioFilterComponent.h"

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Component/ControlTypes.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Project/IProject.h"
#include "BE/Project/ProjectLog.h"
#include "Component/Audio/AudioParamClasses.h"
#include "Component/Audio/ParamSpec.h"
#include "Component/Param/StaticParams.h"
#include "Core/PostProcessContext.h"
#include "Core/Steps.h"
#include "Core/StorageResults.h"
#include "kelcore/Text.h"

namespace BE {

namespace {

// Used twice: AddMissingParams creates the switch with it, and BindFilter names a loaded switch
// with it again.
constexpr char kBypassName[] = "$$$/Velmora/Backend/AudioFilterComponent/Bypass=Bypass";
constexpr float kNeutralVolume = 0.5f;
constexpr ORX::UInt32 kBool = MF::ParamType<bool>::kCode, kFloat = MF::ParamType<float>::kCode;

// Some plug-ins were spelt otherwise once.
ORX::ImmutableString TranslateLegacyMatchName(const ORX::ImmutableString& inName)
{
    // Names are compared whole, leading number included, and two old spellings can lead to one
    // name: "1095582513 MultibandCompressor1" and "1095582513 Multiband1" both become "1095582513
    // MultiBand1".
    constexpr std::pair<std::string_view, std::string_view> kRenamed[] = {
        {"1095582513 MultibandCompressor1", "1095582513 MultiBand1"},
        {"1095582514 MultibandCompressor2", "1095582514 MultiBand2"},
        {"1095582518 MultibandCompressor6", "1095582518 MultiBand6"},
        {"1095582513 Multiband1", "1095582513 MultiBand1"},
        {"1095582514 Multiband2", "1095582514 MultiBand2"},
        {"1095582518 Multiband6", "1095582518 MultiBand6"},
        {"1095781937 Denoiser1", "1095781937 DeNoiser1"},
        {"1095781938 Denoiser2", "1095781938 DeNoiser2"},
        {"1095781942 Denoiser6", "1095781942 DeNoiser6"}};
    for (const auto& [oldName, name] : kRenamed)
        if (inName.View() == oldName) return ORX::ImmutableString::CreateDynamic(name);
    return inName;
}

ORX::ImmutableString Intern(const kelcore::UTF16String& inText) { return ORX::ImmutableString::CreateDynamic(inText); }

// Works on a parameter that exists already, so that BindFilter can refresh loaded parameters
// instead of replacing them. Bounds and inversion are left to the caller.
void Describe(const IComponentParamRef& inParam, const ORX::ImmutableString& inName,
              const ORX::ImmutableString& inUnits, ORX::UInt32 inControlType,
              const ORX::ObjectPtr<MF::ParamValueBase>& inBox)
{
    const IComponentParamPrivateRef param(inParam);
    inParam->SetName(inName);
    param->SetUnitsString(inUnits);
    param->SetParameterControlType(inControlType);
    param->SetCurrentValueObject(inBox, true);
}

void LimitToUnitRange(const IComponentParamRef& inParam)
{
    const MF::ParamValue<float> lower(0.0f), upper(1.0f);
    const IComponentParamPrivateRef param(inParam);
    param->SetLowerBound(lower);
    param->SetUpperBound(upper);
    const IComponentParamEditorRef editor(inParam);
    editor->SetRangeLowerBound(lower);
    editor->SetRangeUpperBound(upper);
}

// Picks the edit that fits the parameter's state. A time-varying parameter without keyframes gets
// a plain value if inAlwaysAddKeyframe is false, and its first keyframe if it is true. Where a
// keyframe stands at the very position already, it is updated, so that no second one is added
// there.
IActionRef CreateSetAction(const IComponentParamRef& inParam, const MF::Keyframe<float>& inKeyframe,
                           bool inAlwaysAddKeyframe)
{
    const IComponentParamEditorRef editor(inParam);
    if (!inParam->IsTimeVarying() || (!inAlwaysAddKeyframe && inParam->HasNoKeyframes()))
        return editor->CreateSetValueAction(inKeyframe, false);
    if (inParam->HasKeyframeAt(inKeyframe.GetPosition())) return editor->CreateUpdateKeyframeAction(inKeyframe, false);
    return editor->CreateAddKeyframeAction(inKeyframe);
}

} // namespace

// Starts from CreateOffline without parameters, so AddMissingParams makes the whole list: a
// plug-in with 3 parameters gives 4, the switch first. The controls can be handed over only after
// that.
AudioFilterComponent::Ref AudioFilterComponent::Create(const AR::IAudioFilterRef& inFilter, ORX::SInt32 inFilterIndex,
                                                       MF::AudioChannelType inChannelType,
                                                       const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inFilter != NULL);
    // AppendToRenderHash asks the plug-in through this interface later.
    KEL_REQUIRE(IAudioProcessorRef(inFilter) != NULL);
    const Ref component = CreateOffline(inFilter->GetMatchName(), inFilterIndex, inChannelType, inFrameRate, {});
    component->mFilter = inFilter;
    component->AddMissingParams();
    inFilter->SetOpaqueData({});
    component->HandControlsToFilter();
    return component;
}

AudioFilterComponent::Ref AudioFilterComponent::CreateOffline(const ORX::ImmutableString& inMatchName,
                                                              ORX::SInt32 inFilterIndex,
                                                              MF::AudioChannelType inChannelType,
                                                              const kelmediatypes::FrameRate& inFrameRate,
                                                              const std::vector<OfflineComponentParam>& inParams)
{
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    const Ref component = ORX::NewInstance<AudioFilterComponent>();
    component->mFilterMatchName = inMatchName;
    component->mFilterIndex = inFilterIndex;
    component->SetChannelType(inChannelType);
    component->SetFrameRate(inFrameRate);
    // Only the type is taken from an entry, and whatever is not a bool becomes a float. Names,
    // units and bounds come with the binding.
    for (const OfflineComponentParam& param : inParams)
        component->AddParam(CreateDefaultAudioComponentParam(param.type == kBool ? kBool : kFloat));
    return component;
}

AudioFilterComponent::~AudioFilterComponent() { DetachFilter(); }

// mFilter is emptied before Detach runs, so the component is offline from then on and a second
// call finds nothing to detach.
void AudioFilterComponent::DetachFilter()
{
    if (const AR::IAudioFilterRef filter = std::exchange(mFilter, nullptr)) TryStep([&] { filter->Detach(); });
}

// Only the three host volumes named here qualify, and only with bypass off and the volume fixed at
// kNeutralVolume, the middle of the 0 to 1 range.
bool AudioFilterComponent::IsNeutralVolume(const IComponentRef& inComponent)
{
    const IAudioFilterComponentRef filter(inComponent);
    const std::string_view name = filter ? filter->GetMatchName().View() : "";
    if (name != "Internal Volume Mono" && name != "Internal Volume Stereo" && name != "Internal Volume 5.1")
        return false;
    return AreStatic(*ComponentRef(inComponent), false, kNeutralVolume);
}

// The index counts the plug-in's parameters, without the switch. AddMissingParams and BindFilter
// both ask here, so new and loaded parameters agree.
bool AudioFilterComponent::IsInverted(ORX::UInt32 inPluginParam) const
{
    return inPluginParam == 0 && mFilterMatchName.View() == "Internal Balance";
}

// Compares just the parameters that both sides have: with 3 here and 5 in the plug-in it checks 3,
// the switch and two floats; with 6 here and 2 in the plug-in it checks 3 as well. An empty list
// passes, as AddMissingParams then creates everything.
bool AudioFilterComponent::CanBind(AR::IAudioFilter& inFilter) const
{
    const ParamList& params = GetParamVector();
    const std::size_t count = std::min(params.size(), std::size_t(inFilter.GetParamCount()) + 1);
    for (std::size_t i = 0; i < count; ++i)
        if (!AR::IRenderableAudioComponentParamRef(params[i]) || params[i]->GetType() != (i == 0 ? kBool : kFloat))
            return false;
    return true;
}

void AudioFilterComponent::AddMissingParams()
{
    // The switch has to come first: it brings the count to 1, without which the subtraction below
    // would wrap around.
    if (GetParamCount() == 0) AddSwitch(kBypassName);
    // The count less the switch is the first plug-in parameter still missing. With 3 parameters
    // here and 5 in the plug-in, i runs over 2, 3 and 4, which makes 6 in all.
    for (auto i = ORX::UInt32(GetParamCount() - 1); i < mFilter->GetParamCount(); ++i)
        AddParam(CreateFloatAudioParam(Intern(mFilter->GetParamName(i)), Intern(mFilter->GetParamUnits(i)),
                                       std::make_shared<AR::AudioFilterControl>(mFilter, i), 0.0f, 1.0f, true,
                                       IsInverted(i)));
}

// Requires an offline component and a plug-in of the same match name. The types are checked before
// any member changes, so a mismatch leaves the component as it was.
void AudioFilterComponent::BindFilter(const AR::IAudioFilterRef& inAudioFilter)
{
    KEL_REQUIRE(inAudioFilter != NULL);
    KEL_REQUIRE(mFilter == NULL);
    KEL_REQUIRE(inAudioFilter->GetMatchName() == mFilterMatchName);
    if (!CanBind(*inAudioFilter)) ORX::ThrowNullInterface();

    mFilter = inAudioFilter;
    AssignDisplayName(mFilter->GetDisplayName());
    mOpaqueData.HandTo(*mFilter);
    AddMissingParams();
    // Bypass belongs to the component and not to the plug-in, so it gets a plain value object
    // instead of an AudioFilterControl.
    Describe(GetParam(0), LocalizeName(kBypassName), {}, kControlType_Switch, std::make_shared<MF::ParamValue<bool>>());
    for (ORX::UInt32 i = 0; i < mFilter->GetParamCount(); ++i) {
        const IComponentParamRef param = GetParam(i + 1);
        Describe(param, Intern(mFilter->GetParamName(i)), Intern(mFilter->GetParamUnits(i)), kControlType_Slider,
                 std::make_shared<AR::AudioFilterControl>(mFilter, i));
        LimitToUnitRange(param);
        if (IsInverted(i)) IComponentParamPrivateRef(param)->SetInverted(true);
    }
    HandControlsToFilter();
}

// Gives the plug-in one control for each of its parameters, in its order. The switch is skipped,
// and so are parameters beyond the plug-in's count: with 6 here and 2 in the plug-in, it gets
// those at 1 and 2. The list must hold at least that count plus 1, which AddMissingParams ensures.
void AudioFilterComponent::HandControlsToFilter() const
{
    const auto first = GetParamVector().begin() + 1;
    mFilter->SetParamControls(std::vector<MF::IControlRef>(first, first + mFilter->GetParamCount()));
}

// A bound plug-in is asked for its present data; offline the kept data is returned, so saving
// without the plug-in still writes it.
MF::BinaryData AudioFilterComponent::GetOpaqueData() { return mFilter ? mOpaqueData.Ask(*mFilter) : mOpaqueData.Get(); }

kelcore::UTF16String AudioFilterComponent::GetDisplayName() const
{
    if (!mFilter) return {};
    if (mFilterIndex < 0) return mFilter->GetDisplayName();
    // Index 0 shows as 1. Widening before the addition keeps the largest 32-bit index from
    // overflowing.
    return Localize("$$$/Velmora/Backend/AudioFilterComponent/Effect=Effect") +
           kelcore::utility::NumberToString(ORX::SInt64(mFilterIndex) + 1) + u": " + mFilter->GetDisplayName();
}

kelcore::UTF16String AudioFilterComponent::GetPresetName(ORX::UInt32 inPreset) const
{
    kelcore::UTF16String name;
    mFilter->GetPresetName(name, inPreset);
    return name;
}

std::vector<kelcore::UTF16String> AudioFilterComponent::GetPresetNames() const
{
    std::vector<kelcore::UTF16String> names;
    for (ORX::UInt32 i = 0; i < mFilter->GetPresetCount(); ++i) names.push_back(GetPresetName(i));
    return names;
}

// Needs a bound plug-in. The values are read back from it after the selection and become one edit
// for each parameter, grouped in a single action that is returned without being performed.
IActionRef AudioFilterComponent::CreateApplyPresetAction(const Time& inTime, ORX::UInt32 inPreset,
                                                         bool inAlwaysAddKeyframes)
{
    mFilter->SelectPreset(inPreset, false);
    const ICompoundActionRef action = CreateCompoundAction();
    for (ORX::UInt32 i = 0; i < mFilter->GetParamCount(); ++i) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(inTime);
        keyframe.SetValue(mFilter->GetParamValue(i));
        action->AddAction(CreateSetAction(GetParam(i + 1), keyframe, inAlwaysAddKeyframes));
    }
    return IActionRef(action);
}

// Offline the effect takes no part in the render. In an isolated context a neutral host volume is
// left out too; elsewhere it stays in, because its control may still move.
ORX::Result AudioFilterComponent::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                                 AR::IAudioProcessorRef& outProcessor)
{
    if (!mFilter) return AR::kResult_TakesNoPart;
    Ref source = this;
    if (inContext->IsIsolated()) { // no control can move there
        // The copy brings its own clone of the plug-in, and through source the call below takes
        // plug-in and parameters from the same component.
        if (mFilter->NeedsIsolatedInstance())
            source = CreateCopy();
        else if (IsNeutralVolume(this))
            return AR::kResult_TakesNoPart;
    }
    return AR::AudioRendererFactory::CreateAudioFilterRenderer(inContext, GetFrameRate(), source->mFilter,
                                                               source->GetRenderParams(), outProcessor);
}

void AudioFilterComponent::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    AudioHashAccumulator own;
    own.AddValue(mFilterIndex);
    AppendParamsToRenderHash(own);
    // If asking the plug-in fails, its opaque data stands in. Offline the digest covers just the
    // index and the parameters.
    if (mFilter && !TryToAsk([&] { IAudioProcessorRef(mFilter)->AppendToRenderHash(own, inForce); }))
        own.AddRange(GetOpaqueData());
    ioHash.AddDigestOf(own);
}

AudioFilterComponent::Ref AudioFilterComponent::CreateCopy()
{
    const Ref copy = ORX::NewInstance<AudioFilterComponent>();
    copy->CopyFrom(*this);
    // Name and data must be set before BindFilter, which compares the name with the clone's and
    // hands the data to it. An offline original gives an offline copy.
    copy->mFilterMatchName = mFilterMatchName;
    copy->mFilterIndex = mFilterIndex;
    copy->mOpaqueData.Set(GetOpaqueData());
    if (mFilter) copy->BindFilter(mFilter->Clone());
    return copy;
}

// A plug-in that fails, or whose parameters are of other types by now, counts as missing: the effect keeps what it has,
// and the load goes on.
void AudioFilterComponent::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    // BindFilter would refuse a second plug-in, so a component that is bound already stops here.
    if (ioContext.MarkVisitedAndStep(GetSelfReference()) || mFilter) return;
    const auto find = [&] {
        const AR::IAudioFilterRef filter =
            inLoadSupport->CreateAudioFilter(mFilterMatchName, GetChannelType(), GetFrameRate());
        if (filter && CanBind(*filter)) BindFilter(filter);
    };
    // BindFilter sets mFilter early, so a failure in a later step leaves it set. Detaching puts
    // the component offline again and lets the entry below be logged.
    if (!TryToAsk(find)) DetachFilter();
    if (mFilter) return;

    const IProjectRef project(ioContext.GetProject());
    inLoadSupport->GetProjectLoadStatus()->AddLogEntry(project ? project->GetName() : kelcore::UTF16String(),
                                                       {kLoadLog_AudioFilterMissing, mFilterMatchName});
}

void AudioFilterComponent::Serialize(Archive& ar)
{
    // On writing this is the plug-in's present data. On reading the archive fills the local, which
    // goes to mOpaqueData at the end, where BindFilter takes it from.
    MF::BinaryData data = GetOpaqueData();
    ar.Value("FilterMatchName", mFilterMatchName);
    ar.Value("FilterIndex", mFilterIndex);
    ar.Value("OpaqueData", data);
    ar.Value("FilterPreset", mPreset);
    SerializePart(ar);
    if (ar.IsWriting()) return;
    // Must be done before PostLoad, which looks the plug-in up by this name.
    mFilterMatchName = TranslateLegacyMatchName(mFilterMatchName);
    mOpaqueData.Set(std::move(data));
}

} // namespace BE
