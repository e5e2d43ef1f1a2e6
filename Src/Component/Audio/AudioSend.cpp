#include "Component/AudioSend.h"

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "Component/Audio/PannerKinds.h"
#include "Component/AudioPanProcessor.h"
#include "kelcore/Text.h"

namespace BE {

namespace {

constexpr float kHighestGain = 2.0f;
constexpr ParamSpec kVolume[] = {{"$$$/Velmora/Backend/AudioSend/Volume=Volume", "$$$/Velmora/Backend/AudioSend/dB=dB",
                                  0.0f, false, DisplayValue::Decibels}};

} // namespace

AudioSendRef AudioSend::Create(ORX::SInt32 inSendIndex, ORX::UInt32 inTargetID)
{
    const auto send = ORX::NewInstance<AudioSend>();
    send->mSendIndex = inSendIndex;
    send->mTargetID = inTargetID;
    send->AddParams(kVolume, kHighestGain);
    send->AddSwitch("$$$/Velmora/Backend/AudioSend/Mute=Mute");
    return send;
}

AudioSend::~AudioSend() { SetPanner(nullptr); }

void AudioSend::SetChannelType(MF::AudioChannelType inType)
{
    if (inType == GetChannelType()) return;
    AudioComponentImpl::SetChannelType(inType);
    RemakePanner();
}

void AudioSend::SetTargetChannelType(MF::AudioChannelType inType)
{
    if (std::exchange(mTargetChannelType, inType) != inType) RemakePanner();
}

// Between equal layouts only stereo has something to set: its balance.
void AudioSend::RemakePanner()
{
    const bool hadPanner = bool(mPanner);
    SetPanner(nullptr);
    const MF::AudioChannelType type = GetChannelType();
    if (hadPanner && type == mTargetChannelType && type != MF::kAudioChannelType_Stereo) return;

    const IAudioPanProcessorRef panner = CreatePanProcessor(type, mTargetChannelType);
    const IAudioComponentConfigRef config(panner);
    config->SetChannelType(type);
    config->SetFrameRate(GetFrameRate());
    SetPanner(panner);
}

void AudioSend::SetPanner(const IAudioPanProcessorRef& inPanner)
{
    RemoveChild(INodePrivateRef(mPanner));
    mPanner = inPanner;
    AddChild(INodePrivateRef(mPanner), false);
}

kelcore::UTF16String AudioSend::GetDisplayName() const
{
    return Localize("$$$/Velmora/Backend/AudioSend/Send=Send ") +
           kelcore::utility::NumberToString(ORX::SInt64(mSendIndex) + 1);
}

std::size_t AudioSend::GetParamCount() const
{
    return Component::GetParamCount() + (mPanner ? IComponentRef(mPanner)->GetParamCount() : 0);
}

void AudioSend::GetParams(ParamList& outParams) const
{
    outParams.clear();
    if (mPanner) IComponentRef(mPanner)->GetParams(outParams);
    outParams.insert(outParams.begin(), GetParamVector().begin(), GetParamVector().end());
}

IComponentParamRef AudioSend::GetParam(std::size_t inIndex) const
{
    KEL_REQUIRE(inIndex < GetParamCount());
    return GetAllParams()[inIndex];
}

IComponentRef AudioSend::Clone()
{
    const auto copy = ORX::NewInstance<AudioSend>();
    copy->CopyFrom(*this);
    copy->mSendIndex = mSendIndex;
    copy->mTargetID = mTargetID;
    copy->mTargetChannelType = mTargetChannelType;
    copy->mPreroll = mPreroll;
    if (mPanner) copy->SetPanner(IAudioPanProcessorRef(IComponentRef(mPanner)->Clone()));
    return copy;
}

ORX::Result AudioSend::CreateRenderer(const AR::IAudioRenderContextRef& inContext, AR::IAudioProcessorRef& outProcessor)
{
    using Factory = AR::AudioRendererFactory;
    AR::IAudioPanProcessorRef panner;
    const ORX::Result result =
        mPanner ? mPanner->CreateRenderer(inContext, panner)
                : Factory::CreateAudioPanProcessorRenderer(inContext, GetFrameRate(),
                                                           GetPassThroughType(GetChannelType()), {}, panner);
    if (result < 0) return result;
    return Factory::CreateAudioSendRenderer(inContext, GetFrameRate(), GetSelfReference(), GetRenderParams(), panner,
                                            outProcessor);
}

void AudioSend::AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce)
{
    AudioHashAccumulator own;
    own.AddValue(mSendIndex);
    own.AddValue(mTargetID);
    AppendParamsToRenderHash(own);
    if (mPanner) mPanner->AppendToRenderHash(own, inForce);
    ioHash.AddDigestOf(own);
}

void AudioSend::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    Component::GetChildren(inOwnedOnly, ioChildren);
    if (mPanner) ioChildren.emplace_back(mPanner);
}

void AudioSend::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ComponentChangedMessage>(inMessage) || ORX::MessageAs<ComponentParamsChangedMessage>(inMessage))
        SendMessage(ComponentChangedMessage(this));
    else
        Component::OnChildMessage(inMessage);
}

void AudioSend::Serialize(Archive& ar)
{
    SerializePart(ar);
    ar.Value("SendIndex", mSendIndex);
    ar.Value("TargetID", mTargetID);
    ar.Value("TargetChannelType", mTargetChannelType);
    ar.Value("Preroll", mPreroll);
    ar.Ref("Panner", mPanner);
    ar.AfterRead([this] {
        AddChild(INodePrivateRef(mPanner), false);
        RestoreTexts(kVolume, true);
    });
}

} // namespace BE
