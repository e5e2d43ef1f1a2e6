#include "Component/AudioComponentImpl.h"

#include "BE/Component/IAudioComponentParamPrivate.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Core/SerializationErrors.h"
#include "Component/Audio/AudioParamClasses.h"
#include "Component/Audio/ParamSpec.h"
#include "Core/Archive.h"
#include "Core/PostProcessContext.h"

namespace BE {

kelcore::utility::Guid AudioComponentImpl::GetMediaType() const { return kMediaType_Audio; }

// The sound goes by the places of the parameters, and no file could be opened with an effect that lacks one.
void AudioComponentImpl::SetParams(const ParamList& inParams)
{
    KEL_REQUIRE(inParams.size() >= GetParamCount());
    for (std::size_t i = 0; i < inParams.size(); ++i) {
        KEL_REQUIRE(IAudioComponentParamPrivateRef(inParams[i]) != NULL);
        KEL_REQUIRE(i >= GetParamCount() || inParams[i]->GetType() == GetParam(i)->GetType());
    }
    Component::SetParams(inParams);
    SendMessage(ComponentChangedMessage(this));
}

void AudioComponentImpl::SetFrameRate(const kelmediatypes::FrameRate& inRate)
{
    KEL_REQUIRE(inRate != kelmediatypes::kFrameRate_Zero);
    mFrameRate = inRate;
}

void AudioComponentImpl::SetAutomationMode(ORX::UInt32 inMode)
{
    for (const IComponentParamRef& param : GetAllParams())
        IAudioComponentParamPrivateRef(param)->SetAutomationMode(inMode);
}

void AudioComponentImpl::PostProcess(PostProcessContext& ioContext) { ioContext.MarkVisited(GetSelfReference()); }

void AudioComponentImpl::PostLoad(const IProjectLoadSupportRef&, PostProcessContext& ioContext)
{
    ioContext.MarkVisitedAndStep(GetSelfReference());
}

void AudioComponentImpl::SerializePart(Archive& outer)
{
    Archive ar = OpenPart(outer, "AudioComponent", 2, "AudioComponentImpl");
    auto type = ORX::SInt32(mAudioComponentType);
    ar.Value("AudioComponentType", type);
    if (ar.IsReading()) mAudioComponentType = ORX::UInt32(type);
    ar.Value("FrameRate", mFrameRate);
    ar.Value("ChannelType", mChannelType);
    Component::SerializePart(ar);
    ar.AfterRead([this] {
        for (const IComponentParamRef& param : GetParamVector())
            if (!IAudioComponentParamPrivateRef(param))
                throw exIllegalData(u"An audio effect has another's parameter.");
    });
}

Archive AudioComponentImpl::OpenPart(Archive& outer, Key inKey, ORX::UInt32 inVersion, const char* inClassName)
{
    Archive ar = outer.Part(inKey, inVersion);
    if (ar.Version() == 0) throw exIncomingObjectVersionTooOld(inClassName, 0);
    return ar;
}

void AudioComponentImpl::CopyFrom(const AudioComponentImpl& inSource)
{
    Component::CopyFrom(inSource);
    mAudioComponentType = inSource.mAudioComponentType;
    mFrameRate = inSource.mFrameRate;
    mChannelType = inSource.mChannelType;
}

AudioComponentImpl::RenderParamList AudioComponentImpl::GetRenderParams() const
{
    const ParamList params = GetAllParams();
    return RenderParamList(params.begin(), params.end());
}

void AudioComponentImpl::AppendParamsToRenderHash(AudioHashAccumulator& ioHash) const
{
    for (const IComponentParamRef& param : GetAllParams())
        IAudioComponentParamPrivateRef(param)->AppendToRenderHash(ioHash);
}

void AudioComponentImpl::AddParams(std::span<const ParamSpec> inSpecs, float inUpperBound, bool inIsRangeLocked)
{
    for (const ParamSpec& spec : inSpecs)
        AddParam(CreateFloatAudioParam(LocalizeName(spec.name), LocalizeName(spec.units),
                                       std::make_shared<DisplayValue>(spec.text, spec.start), 0.0f, inUpperBound,
                                       inIsRangeLocked, spec.isInverted));
}

void AudioComponentImpl::AddSwitch(const char* inName)
{
    AddParam(CreateBoolAudioParam(LocalizeName(inName), std::make_shared<MF::ParamValue<bool>>(false)));
}

void AudioComponentImpl::RestoreTexts(std::span<const ParamSpec> inSpecs, bool inHasSwitchBehind)
{
    const ParamList& params = GetParamVector();
    if (params.size() < inSpecs.size() + inHasSwitchBehind) ORX::ThrowNullInterface();
    auto param = params.begin();
    for (const ParamSpec& spec : inSpecs)
        IComponentParamPrivateRef(*param++)->SetCurrentValueObject(std::make_shared<DisplayValue>(spec.text), true);
    if (inHasSwitchBehind)
        IComponentParamPrivateRef(*param)->SetCurrentValueObject(std::make_shared<MF::ParamValue<bool>>(), true);
}

} // namespace BE
