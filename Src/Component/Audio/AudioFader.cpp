/*
 * Builds a volume and mute stage: a volume shown in decibels, whose upper bound the caller picks,
 * followed by a mute switch. The component computes no sound itself; CreateRenderer passes its
 * frame rate and render parameters to the renderer factory.
 */
#include "Component/AudioFader.h"

#include "AR/AudioRendererFactory.h"
#include "BE/Audio/AudioHashAccumulator.h"
#include "Component/Audio/ParamSpec.h"

namespace BE {

namespace {

constexpr ParamSpec kVolume[] = {{"$$$/Velmora/Backend/AudioFader/Volume=Volume",
                                  "$$$/Velmora/Backend/AudioFader/dB=dB", 1.0f, false, DisplayValue::Decibels}};

} // namespace

ORX::InterfaceRef<AudioFader> AudioFader::Create(float inUpperBound)
{
    const auto fader = ORX::NewInstance<AudioFader>();
    fader->AddParams(kVolume, inUpperBound, false);
    fader->AddSwitch("$$$/Velmora/Backend/AudioFader/Mute=Mute");
    return fader;
}

kelcore::UTF16String AudioFader::GetDisplayName() const
{
    return Localize("$$$/Velmora/Backend/AudioFader/Track=Track");
}

IComponentRef AudioFader::Clone()
{
    // The copy is made bare, without the parameters that Create adds; its state comes from
    // CopyFrom.
    const auto copy = ORX::NewInstance<AudioFader>();
    copy->CopyFrom(*this);
    return copy;
}

ORX::Result AudioFader::CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                                       AR::IAudioProcessorRef& outProcessor)
{
    return AR::AudioRendererFactory::CreateAudioFaderRenderer(inContext, GetFrameRate(), GetRenderParams(),
                                                              outProcessor);
}

void AudioFader::AppendToRenderHash(AudioHashAccumulator& ioHash, bool /*inForce*/)
{
    // The parameters are hashed apart first and only their digest joins ioHash, so the fader
    // counts there as one unit.
    AudioHashAccumulator own;
    AppendParamsToRenderHash(own);
    ioHash.AddDigestOf(own);
}

void AudioFader::Serialize(Archive& ar)
{
    SerializePart(ar);
    // Runs once reading is done, when the parameters are there to receive their texts.
    ar.AfterRead([this] { RestoreTexts(kVolume, true); });
}

} // namespace BE
