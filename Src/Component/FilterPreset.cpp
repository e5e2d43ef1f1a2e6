#include "Component/FilterPreset.h"

#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/IProject.h"
#include "Component/IComponentPrivate.h"
#include "Core/PostProcessContext.h"

namespace BE {

namespace {

using SetTypeAction = SetAction<&FilterPreset::GetPresetType, &FilterPreset::SetPresetType>;
using SetDescriptionAction = SetAction<&FilterPreset::GetDescription, &FilterPreset::SetDescription>;

void CheckType(ORX::UInt32 inType)
{
    KEL_REQUIRE(inType == kFilterPresetType_Scale || inType == kFilterPresetType_AnchorToInPoint ||
                inType == kFilterPresetType_AnchorToOutPoint);
}

ORX::ImmutableString GetMatchName(const IComponentRef& inComponent)
{
    if (inComponent->GetMediaType() == kMediaType_Video) return IVideoFilterComponentRef(inComponent)->GetMatchName();
    return IAudioFilterComponentRef(inComponent)->GetMatchName();
}

std::vector<IComponentParamRef> GetParams(const IComponentRef& inComponent)
{
    std::vector<IComponentParamRef> params;
    inComponent->GetParams(params);
    return params;
}

} // namespace

IFilterPresetRef FilterPresetFactory::CreatePreset(const IClipRef& inClip, const IComponentRef& inComponent,
                                                   ORX::UInt32 inType, const kelcore::UTF16String& inDescription)
{
    KEL_REQUIRE(inClip != NULL);
    KEL_REQUIRE(inComponent != NULL);
    KEL_REQUIRE(inComponent->GetMediaType() == kMediaType_Video || inComponent->GetMediaType() == kMediaType_Audio);
    CheckType(inType);
    const ORX::ImmutableString matchName = GetMatchName(inComponent);
    KEL_REQUIRE(!matchName.empty());

    const auto preset = ORX::NewInstance<FilterPreset>();
    preset->SetContent({.type = inType,
                        .mediaType = inComponent->GetMediaType(),
                        .description = inDescription,
                        .filterMatchName = ORX::MakeString(matchName.View()),
                        .anchorInPoint = inClip->GetNativeInPoint(),
                        .anchorOutPoint = inClip->GetNativeOutPoint(),
                        .speed = inClip->GetPlaybackSpeed(),
                        .component = inComponent->Clone()});
    return preset;
}

IActionRef FilterPreset::CreateSetTypeAction(ORX::UInt32 inType)
{
    CheckType(inType);
    return CreateAction(SetTypeAction{this, inType});
}

IActionRef FilterPreset::CreateSetDescriptionAction(const kelcore::UTF16String& inDescription)
{
    return CreateAction(SetDescriptionAction{this, inDescription});
}

FilterPreset::Time FilterPreset::GetFirstKeyframeTime() const
{
    Time first = kelmediatypes::kTime_Max;
    for (const IComponentParamRef& param : GetParams(mContent.component)) {
        Time time = kelmediatypes::kTime_Min;
        param->GetNextKeyframeTime(time);
        if (time != kelmediatypes::kTime_Invalid) first = std::min(first, time);
    }
    return first == kelmediatypes::kTime_Max ? kelmediatypes::kTime_Min : first;
}

FilterPreset::Time FilterPreset::GetLastKeyframeTime() const
{
    Time last = kelmediatypes::kTime_Min;
    for (const IComponentParamRef& param : GetParams(mContent.component)) {
        Time time = kelmediatypes::kTime_Max;
        param->GetPreviousKeyframeTime(time);
        if (time != kelmediatypes::kTime_Invalid) last = std::max(last, time);
    }
    return last == kelmediatypes::kTime_Min ? kelmediatypes::kTime_Max : last;
}

IFilterPresetRef FilterPreset::Clone()
{
    const auto copy = ORX::NewInstance<FilterPreset>();
    copy->CopyPersistentProperties(*this);
    copy->mContent = mContent;
    copy->mContent.component = mContent.component->Clone();
    return copy;
}

void FilterPreset::PostLoad(const IProjectLoadSupportRef& inLoadSupport)
{
    PostProcessContext context(nullptr, inLoadSupport->GetProject());
    IComponentPrivateRef(mContent.component)->PostLoad(inLoadSupport, context);
}

void FilterPreset::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    ar.Value("Type", mContent.type);
    ar.Value("MediaType", mContent.mediaType);
    ar.Value("Description", mContent.description);
    ar.Value("FilterMatchName", mContent.filterMatchName);
    ar.Value("AnchorInPoint", mContent.anchorInPoint);
    ar.Value("AnchorOutPoint", mContent.anchorOutPoint);
    if (ar.Version() >= 2) ar.Value("Speed", mContent.speed);
    ar.Ref("Component", mContent.component);
}

} // namespace BE
