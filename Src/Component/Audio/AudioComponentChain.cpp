#include "Component/AudioComponentChain.h"

#include "BE/Core/ICompoundAction.h"
#include "Component/Audio/AudioFilterComponent.h"
#include "Component/AudioSend.h"
#include "Component/IntrinsicFilterFactories.h"
#include "Core/Steps.h"
#include "Core/StorageResults.h"

namespace BE {

namespace {

// The number of components when none from the start on matches.
template <class Matches>
std::size_t Find(const IComponentChain& inChain, const Matches& inMatches, std::size_t inStart = 0)
{
    const std::size_t count = inChain.GetComponentCount();
    for (std::size_t i = inStart; i < count; ++i)
        if (inMatches(inChain.GetComponent(i))) return i;
    return count;
}

bool HasType(const IComponentRef& inComponent, ORX::UInt32 inType)
{
    return IAudioComponentConfigRef(inComponent)->GetAudioComponentType() & inType;
}

IComponentRef FindOfType(const IComponentChain& inChain, ORX::UInt32 inType)
{
    const std::size_t index = Find(inChain, [&](const IComponentRef& each) { return HasType(each, inType); });
    return index < inChain.GetComponentCount() ? inChain.GetComponent(index) : nullptr;
}

ORX::SInt32 GetSlot(const IComponentRef& inComponent)
{
    const IAudioFilterComponentRef filter(inComponent);
    return filter ? filter->GetFilterIndex() : kNoFilterIndex;
}

std::size_t FindSlot(const IComponentChain& inChain, ORX::SInt32 inSlot)
{
    return Find(inChain, [&](const IComponentRef& each) { return GetSlot(each) == inSlot; });
}

std::size_t FindPlaceForSlot(const IComponentChain& inChain, ORX::SInt32 inSlot, bool inIsPreFader)
{
    const auto comesLater = [&](const IComponentRef& each) {
        return GetSlot(each) >= inSlot || (inIsPreFader && HasType(each, kAudioComponentType_Fader)) ||
               IAudioSendComponentRef(each);
    };
    if (inIsPreFader) {
        const std::size_t index = Find(inChain, comesLater);
        return index < inChain.GetComponentCount() ? index : 0;
    }
    const std::size_t meter = Find(inChain, [](const IComponentRef& each) { return bool(IAudioMeterRef(each)); });
    return Find(inChain, comesLater, meter + 1);
}

} // namespace

AudioComponentChainRef AudioComponentChain::Create(MF::AudioChannelType inChannelType,
                                                   const kelmediatypes::FrameRate& inFrameRate)
{
    const auto chain = ORX::NewInstance<AudioComponentChain>();
    chain->mChannelType = inChannelType;
    chain->mFrameRate = inFrameRate;
    return chain;
}

void AudioComponentChain::SetAutomationMode(ORX::UInt32 inMode)
{
    mAutomationMode = inMode;
    for (std::size_t i = 0; i < GetComponentCount(); ++i)
        IAudioComponentConfigRef(GetComponent(i))->SetAutomationMode(inMode);
}

void AudioComponentChain::GetAudioProcessors(std::vector<IAudioProcessorRef>& ioProcessors) const
{
    for (std::size_t i = 0; i < GetComponentCount(); ++i)
        if (const IComponentRef component = GetComponent(i); !component->IsBypassed())
            ioProcessors.emplace_back(component);
}

ORX::UInt32 AudioComponentChain::GetTotalDelay() const
{
    ORX::UInt32 delay = 0;
    for (std::size_t i = 0; i < GetComponentCount(); ++i) delay += IAudioProcessorRef(GetComponent(i))->GetDelay();
    return delay;
}

void AudioComponentChain::GetSendDelays(std::vector<AR::DelayDependency>& ioDelays) const
{
    ORX::UInt32 delay = GetTotalDelay();
    for (std::size_t i = 0; i < GetComponentCount(); ++i) {
        const IAudioProcessorRef processor(GetComponent(i));
        if (const AudioSendRef send{processor})
            ioDelays.push_back({ORX::SInt32(send->GetTargetID()), ORX::SInt32(delay), 0});
        delay -= processor->GetDelay();
    }
}

void AudioComponentChain::GetFader(IComponentRef& outFader) const
{
    outFader = FindOfType(*this, kAudioComponentType_Fader);
}

void AudioComponentChain::GetMeter(IAudioMeterRef& outMeter) const
{
    outMeter = IAudioMeterRef(FindOfType(*this, kAudioComponentType_Meter));
}

void AudioComponentChain::CreateSetIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex,
                                                         const AR::IAudioFilterRef& inFilter, bool inIsPreFader)
{
    KEL_REQUIRE((inIndex >= 0) && (inIndex <= 4));
    const IComponentRef filter = AudioFilterComponent::Create(inFilter, inIndex, mChannelType, mFrameRate);
    const ICompoundActionRef action = CreateCompoundAction();
    if (const std::size_t old = FindSlot(*this, inIndex); old < GetComponentCount())
        action->AddAction(CreateRemoveAction(old));
    action->AddAction(CreateInsertAction(filter, FindPlaceForSlot(*this, inIndex, inIsPreFader)));
    outAction = IActionRef(action);
}

// For an empty slot the action fails, whatever the chain holds by then.
void AudioComponentChain::CreateRemoveIntrinsicFilterAction(IActionRef& outAction, ORX::SInt32 inIndex)
{
    KEL_REQUIRE((inIndex >= 0) && (inIndex <= 4));
    const std::size_t index = FindSlot(*this, inIndex);
    outAction = CreateRemoveAction(index < GetComponentCount() ? index : static_cast<std::size_t>(-1));
}

void AudioComponentChain::AppendComponentPrimitive(const IComponentRef& inComponent, bool inNotify)
{
    Prepare(inComponent);
    ComponentChain::AppendComponentPrimitive(inComponent, false);
    FinishChange(inNotify);
}

void AudioComponentChain::InsertComponentPrimitive(const IComponentRef& inComponent, std::size_t inIndex, bool inNotify)
{
    Prepare(inComponent);
    ComponentChain::InsertComponentPrimitive(inComponent, inIndex, false);
    FinishChange(inNotify);
}

void AudioComponentChain::RemoveComponentPrimitive(std::size_t inIndex, bool inNotify)
{
    ComponentChain::RemoveComponentPrimitive(inIndex, false);
    FinishChange(inNotify);
}

bool AudioComponentChain::Accepts(const IComponentRef& inComponent) const
{
    return IAudioProcessorRef(inComponent) && IAudioComponentConfigRef(inComponent);
}

// Before the component comes in, because a step that throws is not taken back.
void AudioComponentChain::Prepare(const IComponentRef& inComponent) const
{
    if (!Accepts(inComponent)) ORX::ThrowNullInterface();
    const IAudioComponentConfigRef config(inComponent);
    config->SetFrameRate(mFrameRate);
    config->SetChannelType(mChannelType);
    config->SetAutomationMode(mAutomationMode);
}

void AudioComponentChain::FinishChange(bool inNotify)
{
    UpdatePrerolls();
    if (inNotify) SendMessage(ComponentChainStructureChangedMessage(this));
}

void AudioComponentChain::UpdatePrerolls()
{
    ORX::UInt32 delay = 0;
    for (std::size_t i = 0; i < GetComponentCount(); ++i) {
        const IAudioProcessorRef processor(GetComponent(i));
        if (const AudioSendRef send{processor}) send->SetPreroll(delay);
        // A plug-in that fails can still be removed. A render asks it again, and fails.
        TryStep([&] { delay += processor->GetDelay(); });
    }
}

IComponentChainRef AudioComponentChain::Clone()
{
    const AudioComponentChainRef copy = Create(mChannelType, mFrameRate);
    copy->mAutomationMode = mAutomationMode;
    copy->mIsVolumeLeftOut = mIsVolumeLeftOut;
    copy->CopyFrom(*this);
    return copy;
}

// A damaged file may have lost the rate of the chain, or of an effect.
void AudioComponentChain::AgreeOnFrameRate()
{
    for (std::size_t i = 0; i < GetComponentCount() && mFrameRate <= kelmediatypes::kFrameRate_Zero; ++i)
        mFrameRate = IAudioComponentConfigRef(GetComponent(i))->GetFrameRate();
    if (mFrameRate <= kelmediatypes::kFrameRate_Zero) return;
    for (std::size_t i = 0; i < GetComponentCount(); ++i)
        IAudioComponentConfigRef(GetComponent(i))->SetFrameRate(mFrameRate);
}

// Only now do the effects have the plug-ins that know their delay. Parameters do not store their mode.
void AudioComponentChain::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    AgreeOnFrameRate();
    ComponentChain::PostLoad(inLoadSupport, ioContext);
    for (std::size_t i = 0; i < GetComponentCount(); ++i)
        IAudioComponentConfigRef(GetComponent(i))->SetAutomationMode(mAutomationMode);
    UpdatePrerolls();
}

void AudioComponentChain::Serialize(Archive& ar)
{
    const IComponentRef first = ar.IsWriting() && GetComponentCount() > 0 ? GetComponent(0) : nullptr;
    const bool hasVolume = first && first->IsIntrinsic();
    const bool isDefaultVolume =
        hasVolume && ComponentRef(first)->HasOnlyValues() && AudioFilterComponent::IsNeutralVolume(first) &&
        std::ranges::all_of(ComponentRef(first)->GetParamVector(), &IComponentParam::IsTimeVarying);
    bool isLeftOut = isDefaultVolume || (mIsVolumeLeftOut && !hasVolume);
    ar.ValueOr("DefaultVol", isLeftOut, false);
    SerializePart(ar, isDefaultVolume ? ComponentList{first} : ComponentList());
    ar.Value("ChannelType", mChannelType);
    ar.Value("FrameRate", mFrameRate);
    ar.Value("AutomationMode", mAutomationMode);
    if (ar.IsReading()) mIsVolumeLeftOut = isLeftOut;
    ar.AfterRead([this] { RestoreDefaultVolume(); });
}

void AudioComponentChain::RestoreDefaultVolume()
{
    IComponentRef volume;
    const auto ask = [&] {
        const IIntrinsicAudioFilterFactoryRef host = ComponentFactory::GetIntrinsicAudioFilterFactory();
        host->CreateDefaultVolumeComponent(volume, mChannelType, mFrameRate);
        IComponentPrivateRef(volume)->SetID(TakeNextComponentID());
    };
    if (!mIsVolumeLeftOut || !TryToAsk(ask)) return;
    InsertComponentPrimitive(volume, 0, true);
    mIsVolumeLeftOut = false;
}

} // namespace BE
