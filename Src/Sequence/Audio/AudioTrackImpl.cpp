#include "Sequence/AudioTrackImpl.h"

#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/BackendLock.h"
#include "BE/Sequence/AudioTrackMessages.h"
#include "BE/Sequence/TrackMessages.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/DefaultPanProcessor.h"
#include "Core/CompoundAction.h"
#include "Core/OwnNode.h"
#include "Core/StorageResults.h"
#include "ORX/ClassFactory.h"
#include "Sequence/Audio/AudioChains.h"
#include "Sequence/AudioTrackGroup.h"

using kelmediatypes::kTime_Max;
using kelmediatypes::kTime_Min;
using kelmediatypes::kTime_Zero;
using ORX::SInt32;
using ORX::UInt32;

namespace BE {

namespace {

constexpr float kMasterGainLimit = 1.0f, kTrackGainLimit = 2.0f;
constexpr UInt32 kVersion = 11, kOldestVersion = 5;

using SetAutomationModeAction = SetAction<&IAudioTrack::GetAutomationMode, &IAudioTrack::SetAutomationMode>;

std::vector<IComponentRef> GetComponents(const IComponentChainRef& inChain)
{
    std::vector<IComponentRef> components;
    inChain->GetComponents(components);
    return components;
}

//  | fader | meter | C |  ->  | C | fader | meter |
IActionRef CreatePlaceAction(const IComponentChainRef& inChain, const ChainSlot& inSlot, bool inPreFader)
{
    std::vector<IComponentRef> components = GetComponents(inChain);
    const auto found = std::ranges::find_if(components, [&](const auto& each) { return inSlot.Holds(each); });
    if (found == components.end()) return {};

    const IComponentRef component = *found;
    const auto from = std::size_t(found - components.begin());
    if (!inPreFader) components.erase(found);
    const std::size_t to = inSlot.FindPlace(components, inPreFader);
    if (to == from) return {};
    const IComponentChainEditorRef editor(inChain);
    return ComposeActions({editor->CreateRemoveAction(from), editor->CreateInsertAction(component, to)});
}

} // namespace

// The Track is a base that comes earlier, so it is still there.
AudioTrackImpl::~AudioTrackImpl()
{
    mTrack.RemoveChild(INodePrivateRef(mPanner));
    mTrack.RemoveChild(INodePrivateRef(GetComponentChain()));
}

void AudioTrackImpl::Initialize(AudioTrackType inSubType, MF::AudioChannelType inChannelType,
                                const FrameRate& inFrameRate)
{
    mSubType = inSubType;
    mChannelType = inChannelType;
    mFrameRate = inFrameRate;
    CompleteChain();
}

// With what every track has. That of a damaged file may lack some of it.
void AudioTrackImpl::CompleteChain()
{
    if (!IAudioComponentChainRef(GetComponentChain()))
        SetComponentChain(AudioComponentChain::Create(mChannelType, mFrameRate));
    const IComponentChainRef chain = GetComponentChain();
    const float gainLimit = mSubType == kAudioTrackType_Master ? kMasterGainLimit : kTrackGainLimit;
    if (!GetFader()) chain->AppendComponentPrimitive(AudioFader::Create(gainLimit), false);
    if (!GetMeter())
        chain->AppendComponentPrimitive(IComponentRef(ORX::CreateClassInstanceRef(kAudioMeterClassID)), false);
}

void AudioTrackImpl::CopyFrom(const AudioTrackImpl& inSource)
{
    ComponentOwner::CopyFrom(inSource);
    mSubType = inSource.mSubType;
    mChannelType = inSource.mChannelType;
    mFrameRate = inSource.mFrameRate;
    mNextPannerID = inSource.mNextPannerID;
    mAutomationMode = inSource.mAutomationMode;
    if (inSource.mPanner) SetPanner(IAudioPanProcessorRef(IComponentRef(inSource.mPanner)->Clone()));
}

AudioTrackGroup* AudioTrackImpl::GetGroup() const
{
    for (Node* const parent : mTrack.GetParents())
        if (auto* const group = dynamic_cast<AudioTrackGroup*>(parent)) return group;
    return nullptr;
}

MF::AudioChannelType AudioTrackImpl::GetChannelType() const
{
    if (!mIsPreviewInProgress || !mPanner) return mChannelType;
    const MF::AudioChannelType output = mPanner->GetOutputChannelType();
    const bool isAllMono = output == MF::kAudioChannelType_Mono && mPanner->GetInputChannelType() == output;
    return isAllMono ? mChannelType : output;
}

IComponentRef AudioTrackImpl::GetFader() const
{
    IComponentRef fader;
    GetAudioChain()->GetFader(fader);
    return fader;
}

IAudioMeterRef AudioTrackImpl::GetMeter() const
{
    IAudioMeterRef meter;
    GetAudioChain()->GetMeter(meter);
    return meter;
}

std::vector<AudioSendRef> AudioTrackImpl::GetSends() const
{
    std::vector<AudioSendRef> sends;
    for (const IComponentRef& component : GetComponents(GetComponentChain()))
        if (AudioSendRef send{component}) sends.push_back(std::move(send));
    return sends;
}

void AudioTrackImpl::SetFaderUpperBound(float inGain)
{
    IComponentParamPrivateRef(GetFader()->GetParam(0))->SetUpperBound(MF::ParamValue<float>(inGain));
}

IActionRef AudioTrackImpl::CreateSetIntrinsicFilterAction(SInt32 inSlot, const AR::IAudioFilterRef& inFilter,
                                                          bool inPreFader)
{
    IActionRef action;
    GetAudioChain()->CreateSetIntrinsicFilterAction(action, inSlot, inFilter, inPreFader);
    return action;
}

IActionRef AudioTrackImpl::CreateRemoveIntrinsicFilterAction(SInt32 inSlot)
{
    IActionRef action;
    GetAudioChain()->CreateRemoveIntrinsicFilterAction(action, inSlot);
    return action;
}

IActionRef AudioTrackImpl::CreatePlaceFilterAction(SInt32 inSlot, bool inPreFader)
{
    return CreatePlaceAction(GetComponentChain(), {ChainSlot::kFilter, inSlot}, inPreFader);
}

IActionRef AudioTrackImpl::CreatePlaceSendAction(UInt32 inSendIndex, bool inPreFader)
{
    return CreatePlaceAction(GetComponentChain(), {ChainSlot::kSend, SInt32(inSendIndex)}, inPreFader);
}

void AudioTrackImpl::SetAutomationMode(UInt32 inMode)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    mAutomationMode = inMode;
    HandOnAutomationMode();
    NoteSoundChanged();
}

void AudioTrackImpl::HandOnAutomationMode()
{
    GetAudioChain()->SetAutomationMode(mAutomationMode);
    if (mPanner) GetPanner()->SetAutomationMode(mAutomationMode);
    OnComponentsChanged();
}

IActionRef AudioTrackImpl::CreateSetAutomationModeAction(UInt32 inMode)
{
    return CreateAction(SetAutomationModeAction{this, inMode});
}

void AudioTrackImpl::SetPanner(const IAudioPanProcessorRef& inPanner)
{
    ReplaceChildOfOwnNode(*this, mPanner, inPanner);
    if (const IAudioComponentConfigRef panner = GetPanner()) {
        panner->SetFrameRate(mFrameRate);
        panner->SetChannelType(mChannelType);
        panner->SetAutomationMode(mAutomationMode);
        if (IComponentRef(mPanner)->GetID() == 0) IComponentPrivateRef(mPanner)->SetID(mNextPannerID--);
    }
    OnComponentsChanged();
}

PanKind AudioTrackImpl::GetPanKind(UInt32& outDimensions) const
{
    using enum MF::AudioChannelType;
    const MF::AudioChannelType in = mPanner->GetInputChannelType(), out = mPanner->GetOutputChannelType();
    const auto answer = [&](PanKind inKind, UInt32 inDimensions) {
        outDimensions = inDimensions;
        return inKind;
    };
    if (in == kAudioChannelType_Stereo && out == in) return answer(kPanKind_Stereo, 1);
    if (SInt32(in) >= SInt32(out)) return answer(kPanKind_None, 0); // a layout that is not set is the lowest
    switch (out) {
    case kAudioChannelType_Stereo: return answer(kPanKind_Stereo, 1);
    case kAudioChannelType_51:
        return in <= kAudioChannelType_Stereo ? answer(kPanKind_Surround, 2) : answer(kPanKind_None, 0);
    case kAudioChannelType_16: return answer(kPanKind_Direct, 2);
    default: throw eUnknownChannelType();
    }
}

void AudioTrackImpl::SetOutputAssignment(UInt32 inTrackID)
{
    mOutputAssignment = inTrackID;
    NoteSoundChanged();
    SendMessage(AudioTrackAssignedMessage(this));
    mTrack.SendInfoChangedMessage(kTime_Zero, kTime_Max);
}

void AudioTrackImpl::SetSolo(bool inIsSolo, bool inNotify)
{
    mSolo = inIsSolo;
    if (inNotify) NotifyChanged();
}

void AudioTrackImpl::SetMutedBySolo(bool inIsMuted, bool inNotify)
{
    *mMutedBySolo = inIsMuted;
    if (inNotify) NotifyChanged();
}

void AudioTrackImpl::NotifyChanged() { SendMessage(TrackChangedMessage(&mTrack, kTime_Min, kTime_Max)); }

// For the setters that send no TrackChangedMessage, by which the group would hear of it. The group passes it on:
// a sequence that nests this one has previews too.
void AudioTrackImpl::NoteSoundChanged() const
{
    if (AudioTrackGroup* const group = GetGroup()) group->NotifyChanged(&mTrack, kTime_Zero, kTime_Max);
}

void AudioTrackImpl::GetAudioChildren(NodeList& ioChildren) const
{
    for (const INodePrivateRef& child : {INodePrivateRef(mPanner), INodePrivateRef(GetComponentChain())})
        if (child) ioChildren.push_back(child);
}

bool AudioTrackImpl::HandleComponentMessage(const ORX::Message& inMessage)
{
    const UInt32 id = inMessage.GetMessageID();
    if (id != ComponentChainChangedMessage::GetID() && id != ComponentChainStructureChangedMessage::GetID() &&
        id != ComponentChangedMessage::GetID() && id != ComponentParamsChangedMessage::GetID())
        return false;
    OnComponentsChanged();
    mTrack.SendChangedMessages(kTime_Zero, kTime_Max);
    return true;
}

UInt32 AudioTrackImpl::GetDelayDependencies(std::vector<AR::DelayDependency>& ioPaths) const
{
    GetAudioChain()->GetSendDelays(ioPaths);
    ioPaths.push_back({SInt32(mOutputAssignment), 0, 0});
    return GetTotalDelay();
}

void AudioTrackImpl::GetName(kelcore::UTF16String& outName)
{
    AudioHashAccumulator hash;
    AppendToName(hash, mForceRehash.exchange(false));
    outName = MakeRenderIdentity(mGuid, hash);
}

void AudioTrackImpl::AppendOutputToHash(AudioHashAccumulator& ioHash) const
{
    const bool ignoresKeyframes = mAutomationMode == kAutomationMode_Off || mAutomationMode == kAutomationMode_Write;
    ioHash.AddValue(mOutputAssignment);
    ioHash.AddValue(ignoresKeyframes);
}

void AudioTrackImpl::AppendSilenceToHash(AudioHashAccumulator& ioHash) const
{
    if (IsSolo()) ioHash.AddValue(mSubType);
}

void AudioTrackImpl::AppendComponentsToHash(AudioHashAccumulator& ioHash, bool inForce) const
{
    AppendProcessorsToHash(*GetAudioChain(), ioHash, inForce);
    if (mPanner) mPanner->AppendToRenderHash(ioHash, inForce);
}

ORX::Result AudioTrackImpl::CreateStrip(const AR::IAudioRenderContextRef& inContext, Strip& outStrip) const
{
    outStrip.mutedBySolo = mMutedBySolo;
    const ORX::Result result = CreateProcessorRenderers(*GetAudioChain(), inContext, outStrip.processors);
    return ORX::ResultSucceeded(result) ? mPanner->CreateRenderer(inContext, outStrip.panner) : result;
}

void AudioTrackImpl::ReadOldPanner(Archive& ar)
{
    ar.Ref("Panner", mPanner);
    if (mPanner) CompletePanner(true);
}

// Old files may leave out the ID and the layouts of a panner.
void AudioTrackImpl::CompletePanner(bool inGiveID)
{
    if (inGiveID) IComponentPrivateRef(mPanner)->SetID(mNextPannerID--);
    if (mPanner->GetInputChannelType() == MF::kAudioChannelType_None ||
        mPanner->GetOutputChannelType() == MF::kAudioChannelType_None)
        mPanner->SetChannelTypes(mChannelType, mChannelType);
}

// A damaged file had none, or one for another layout.
void AudioTrackImpl::ReplaceLostPanner()
{
    LogFault("A track lacks its panner, and gets a new one.");
    const AudioTrackGroup* const group = GetGroup();
    const AudioMixTrackRef target = group ? group->FindMixTrackByID(mOutputAssignment) : nullptr;
    const IAudioPanProcessorRef panner = target ? CreatePanProcessor(mChannelType, target->GetChannelType()) : nullptr;
    SetPanner(panner ? panner : DefaultPanProcessor::Create(mChannelType));
}

void AudioTrackImpl::SerializeAudioPart(Archive& outer)
{
    Archive ar = outer.Part("AudioTrack", kVersion);
    if (ar.Version() < kOldestVersion) throw exIncomingObjectVersionTooOld("AudioTrackImpl", ar.Version());

    ComponentOwner::SerializePart(ar);
    ar.Value("SubType", mSubType);
    ar.Value("AutomationMode", mAutomationMode);
    ar.Value("Assign", mOutputAssignment);
    ar.Value("ChannelType", mChannelType);
    ar.Value("FrameRate", mFrameRate);
    const IAudioPanProcessorRef oldPanner = mPanner;
    ar.Ref("Panner", mPanner);
    if (ar.IsReading() && !mPanner) mPanner = oldPanner;
    ar.Value("NextPannerID", mNextPannerID);
    SInt32 solo = mSolo, mutedBySolo = *mMutedBySolo;
    ar.Value("Solo", solo);
    ar.Value("MutedBySolo", mutedBySolo);
    if (ar.IsReading()) {
        mSolo = solo;
        *mMutedBySolo = mutedBySolo;
    }
    ar.Value("ID", mGuid);
    ar.AfterRead([this] { AdoptReadPanner(); });
}

void AudioTrackImpl::AdoptReadPanner()
{
    const MF::AudioChannelType input = mPanner ? mPanner->GetInputChannelType() : MF::kAudioChannelType_None;
    if (input != MF::kAudioChannelType_None && input != mChannelType) mPanner = {};
    LinkToOwnNode(*this, mPanner);
}

void AudioTrackImpl::PostLoadAudioPart(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (const AudioTrackGroup* const group = GetGroup(); group && mFrameRate <= kelmediatypes::kFrameRate_Zero)
        mFrameRate = group->GetFrameRate();
    CompleteChain();
    HandOnAutomationMode();
    if (mPanner)
        CompletePanner(IComponentPrivateRef(mPanner)->GetID() == 0);
    else
        ReplaceLostPanner();
    FixUpChainAfterLoad(inLoadSupport, ioContext);
    if (inLoadSupport->GetLoadMode() == kLoadMode_NewAudioIDs) mGuid = kelcore::utility::Guid::CreateUnique();
    OnComponentsChanged();
}

} // namespace BE
