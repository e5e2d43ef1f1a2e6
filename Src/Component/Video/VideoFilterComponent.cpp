/*
 * Wraps a video plug-in as an effect, and keeps the effect's settings when the plug-in is missing.
 * Match name, type, parameters and private data live in the component; mFilter, when there is one,
 * is given the same parameter list. Loading takes two steps: Serialize reads plain values and a
 * sequence ID, then PostLoad finds the sequence and the plug-in, and BindVideoFilter fits plug-in
 * and stored values together. mLightCopiesLock guards the cached light copies and the exchange of
 * the parameter list in SetParams.
 */
#include "Component/VideoFilterComponent.h"

#include <ranges>

#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/IProject.h"
#include "BE/Project/ProjectLog.h"
#include "BE/Utils/PluginDependencies.h"
#include "Component/ReadableParam.h"
#include "Component/Video/VideoFilterParams.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"

namespace BE {

namespace {

void SetSequenceAndTell(VideoFilterComponent& inComponent, const ISequenceRef& inSequence)
{
    inComponent.SetSequence(inSequence, true);
}

using SetVideoFilterComponentSequenceAction = SetAction<&VideoFilterComponent::GetSequence, &SetSequenceAndTell>;
using SetVideoFilterComponentClipTrackItemAction =
    SetAction<&VideoFilterComponent::GetClipTrackItem, &VideoFilterComponent::SetClipTrackItem>;

// Needs a graphics processor that not every computer has.
bool IsGraphicsFilter(const ORX::ImmutableString& inMatchName)
{
    return inMatchName == Key("QX.VRLK QXGPUPageCurl") || inMatchName == Key("QX.VRLK QXGPURefract") ||
           inMatchName == Key("QX.VRLK QXGPURipple");
}

} // namespace

VideoFilterComponentRef VideoFilterComponent::CreateFromFilter(const IVideoFilterRef& inFilter)
{
    KEL_REQUIRE(inFilter != NULL);
    const auto component = ORX::NewInstance<VideoFilterComponent>();
    component->AssignDisplayName(inFilter->GetDisplayName());
    component->mMatchName = inFilter->GetMatchName();
    component->mVideoFilterType = inFilter->GetVideoFilterType();
    // The base version, because the override hands the list to mFilter, which isn't set until
    // AttachFilter.
    component->Component::SetParams(VideoFilterParams::Create(*inFilter));
    component->AttachFilter(inFilter);
    return component;
}

// Makes an effect without its plug-in. The parameters are new ones of the listed types, and an
// unknown type throws from CreateParamForType. PostLoad can look for the plug-in later by its
// match name.
VideoFilterComponentRef VideoFilterComponent::CreateOffline(const ORX::ImmutableString& inMatchName,
                                                            ORX::SInt32 inVideoFilterType,
                                                            const std::vector<OfflineComponentParam>& inParams)
{
    KEL_REQUIRE(!inMatchName.empty());
    KEL_REQUIRE(inVideoFilterType != kVideoFilterType_Any);
    const auto component = ORX::NewInstance<VideoFilterComponent>();
    component->mMatchName = inMatchName;
    component->mVideoFilterType = inVideoFilterType;
    for (const OfflineComponentParam& param : inParams) component->AddParam(CreateParamForType(param.type));
    return component;
}

// The plug-in holds the parameters, and they may hold the plug-in. Those that another effect took over still need it.
VideoFilterComponent::~VideoFilterComponent()
{
    for (const IComponentParamRef& each : GetParamVector()) {
        const ORX::InterfaceRef<NodeWithNoChildren> node(each);
        // A parent count above one means that another effect holds the parameter too, so its owner
        // stays. For the rest, clearing the owner breaks the cycle of references.
        if (node && node->GetParentCount() > 1) continue;
        if (const IComponentParamPrivateRef param{each}) param->SetOwner(nullptr);
    }
}

kelcore::utility::Guid VideoFilterComponent::GetMediaType() const { return kMediaType_Video; }

void VideoFilterComponent::GetParamLightCopies(ParamList& ioParams)
{
    const ParamList& params = GetParamVector();
    const std::lock_guard lock(mLightCopiesLock);
    mLightCopies.resize(params.size());
    // Copies that are still current are used again, so calls without a change in between don't
    // copy the parameters anew.
    for (std::size_t i = 0; i < params.size(); ++i)
        if (!KeyframedParamBase::IsCurrent(mLightCopies[i], params[i])) mLightCopies[i] = params[i]->GetLightCopy();
    ioParams.insert(ioParams.end(), mLightCopies.begin(), mLightCopies.end());
}

void VideoFilterComponent::CollectTrackReferences(std::set<ORX::UInt64>& ioTracks) const
{
    for (const IComponentParamRef& param : GetParamVector())
        IComponentParamPrivateRef(param)->CollectTrackReference(ioTracks);
}

void VideoFilterComponent::SetSequence(const ISequenceRef& inSequence, bool inNotify)
{
    // Weak, so that an effect doesn't keep its sequence alive.
    mSequence = inSequence ? ORX::IWeakReferenceCapableRef(inSequence)->GetWeakReference() : nullptr;
    if (mFilter) mFilter->SetSequence(inSequence);
    if (inNotify) SendMessage(ComponentChangedMessage(this));
}

IActionRef VideoFilterComponent::CreateSetSequenceAction(const ISequenceRef& inSequence)
{
    return CreateAction(SetVideoFilterComponentSequenceAction{this, inSequence});
}

IClipTrackItemRef VideoFilterComponent::GetClipTrackItem() const
{
    return mFilter ? mFilter->GetClipTrackItem() : nullptr;
}

void VideoFilterComponent::SetClipTrackItem(const IClipTrackItemRef& inClipTrackItem)
{
    if (mFilter) mFilter->SetClipTrackItem(inClipTrackItem);
}

IActionRef VideoFilterComponent::CreateSetClipTrackItemAction(const IClipTrackItemRef& inClipTrackItem)
{
    return CreateAction(SetVideoFilterComponentClipTrackItemAction{this, inClipTrackItem});
}

void VideoFilterComponent::SetPrivateData(const MF::BinaryData& inData)
{
    // Empty data change nothing, so cloning an effect that has none leaves the state of the cloned
    // plug-in alone.
    if (inData.empty()) return;
    mPrivateData.Set(inData);
    if (mFilter) mPrivateData.HandTo(*mFilter);
}

MF::BinaryData VideoFilterComponent::GetPrivateData()
{
    return mFilter ? mPrivateData.Ask(*mFilter) : mPrivateData.Get();
}

IComponentRef VideoFilterComponent::Clone()
{
    const auto copy = ORX::NewInstance<VideoFilterComponent>();
    copy->CopyFrom(*this);
    copy->mMatchName = mMatchName;
    copy->mVideoFilterType = mVideoFilterType;
    copy->mSequence = mSequence;
    copy->mSequenceID = mSequenceID;
    copy->mDependencies = mDependencies;
    // The parameters are copied before this, as AttachFilter hands them to the cloned plug-in. The
    // private data come after it, as they reach the plug-in through mFilter.
    if (mFilter) copy->AttachFilter(mFilter->Clone());
    copy->SetPrivateData(GetPrivateData());
    return copy;
}

// Needs an attached plug-in. Code that runs before there is one calls Component::SetParams
// instead.
void VideoFilterComponent::SetParams(const ParamList& inParams)
{
    const ParamList oldParams = GetParamVector(); // released without the lock
    {
        const std::lock_guard lock(mLightCopiesLock); // renderers walk the list
        Component::SetParams(inParams);
    }
    mFilter->SetParams(inParams);
    SendMessage(ComponentChangedMessage(this));
}

// A light copy that is out of date would make the next change copy the keyframes again.
void VideoFilterComponent::NotifyParamChanged(const IComponentParamRef& inParam)
{
    Component::NotifyParamChanged(inParam);
    ParamList oldCopies; // released without the lock
    const std::lock_guard lock(mLightCopiesLock);
    // Drops the copies of all parameters, not just that of the changed one; GetParamLightCopies
    // makes them again on demand. As oldCopies is declared before the lock, it is destroyed after
    // it.
    oldCopies.swap(mLightCopies);
}

IActionRef VideoFilterComponent::CreateApplyPresetAction(const Time& inTime, ORX::UInt32, bool)
{
    return VideoFilterParams::CreateResetAction(*this, *mFilter, inTime);
}

void VideoFilterComponent::PostProcess(PostProcessContext& ioContext)
{
    // MarkVisited is true for an effect already seen, so each is processed once per context.
    if (!ioContext.MarkVisited(GetSelfReference())) Component::PostProcess(ioContext);
}

void VideoFilterComponent::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    // The ID serves once: the exchange clears it, and from then on mSequence counts. No message
    // goes out for this change.
    if (const ISequenceRef sequence = ioContext.FindSequence(std::exchange(mSequenceID, 0)))
        SetSequence(sequence, false);
    // An effect that already has its plug-in just passes the sequence on, and a failure there
    // doesn't stop the load.
    if (mFilter)
        TryToAsk([&] { mFilter->SetSequence(GetSequence()); });
    else
        FindVideoFilter(inLoadSupport, ioContext);
    // Comes last, because binding may have replaced the parameter list.
    Component::PostLoad(inLoadSupport, ioContext);
}

// A plug-in that fails counts as missing.
void VideoFilterComponent::FindVideoFilter(const IProjectLoadSupportRef& inLoadSupport,
                                           const PostProcessContext& inContext)
{
    const auto find = [&] { FindVideoFilterByName(inLoadSupport) || FindVideoFilterByAlias(inLoadSupport); };
    // Binding can fail after AttachFilter has set mFilter, for example while the private data are
    // handed over, so it is cleared here.
    if (!TryToAsk(find)) mFilter = nullptr;
    if (mFilter) return;
    const ORX::SInt32 result =
        IsGraphicsFilter(mMatchName) ? kLoadLog_GraphicsFilterMissing : kLoadLog_VideoFilterMissing;
    // The loss is logged and the load goes on; the effect stays, with its parameters and private
    // data.
    const IProjectRef project(inContext.GetProject());
    inLoadSupport->GetProjectLoadStatus()->AddLogEntry(project->GetName(), {result, mMatchName});
}

bool VideoFilterComponent::FindVideoFilterByName(const IProjectLoadSupportRef& inLoadSupport)
{
    const IVideoFilterRef filter = inLoadSupport->CreateVideoFilter(mMatchName);
    if (!filter) return false;
    BindVideoFilter(filter, {});
    if (const Deprecated::IPluginDependencyRef plugin{filter}) plugin->SetPluginDependencies(mDependencies.map);
    Utils::AppendMissingDependencies(inLoadSupport->GetProjectLoadStatus(), IPluginDependencyRegistryRef(filter),
                                     ORX::MakeString(mMatchName.View()));
    return true;
}

// Match names had no family once.
bool VideoFilterComponent::FindVideoFilterByAlias(const IProjectLoadSupportRef& inLoadSupport)
{
    constexpr struct {
        const char* prefix;
        ORX::SInt32 type;
    } kFamilies[] = {{"QX.", kVideoFilterType_QX}, {"KT.", kVideoFilterType_KT}, {"ZF.", kVideoFilterType_ZF}};
    for (const auto& [prefix, type] : kFamilies) {
        // A stored "VRLK Lens Flare" is tried as "QX.VRLK Lens Flare", then with "KT." and "ZF.";
        // the first plug-in found wins, and its full name replaces the stored one.
        const auto alias = ORX::ImmutableString::CreateDynamic(std::string(prefix).append(mMatchName.View()));
        const IVideoFilterRef filter = inLoadSupport->CreateVideoFilter(alias);
        if (!filter) continue;
        BindVideoFilter(filter, alias);
        mVideoFilterType = type;
        return true;
    }
    return false;
}

// Joins a plug-in just found with the parameters and data read from the project. The component
// must not have one yet, and the names must agree, which is why an alias is stored before the
// check.
void VideoFilterComponent::BindVideoFilter(const IVideoFilterRef& inFilter, const ORX::ImmutableString& inNewMatchName)
{
    KEL_REQUIRE(inFilter != NULL);
    KEL_REQUIRE(mFilter == NULL);
    if (!inNewMatchName.empty()) mMatchName = inNewMatchName;
    KEL_REQUIRE(inFilter->GetMatchName() == mMatchName);

    // Stored parameters that fit the plug-in are kept as they are; otherwise a new list is built
    // from them and the plug-in.
    if (!VideoFilterParams::Match(GetParamVector(), *inFilter))
        Component::SetParams(VideoFilterParams::Rebuild(GetParamVector(), *inFilter));
    LayDormantBehind(inFilter->GetParamCount());
    inFilter->SetSequence(GetSequence());
    for (ORX::UInt32 i = 0; i < inFilter->GetParamCount(); ++i) VideoFilterParams::Refresh(GetParam(i), *inFilter, i);
    AssignDisplayName(inFilter->GetDisplayName());
    AttachFilter(inFilter);
    // The data were read before there was a plug-in, so they are handed over now that mFilter is
    // set.
    SetPrivateData(mPrivateData.Get());
}

// Expects the parameter list to be complete, as the plug-in receives it here and the owners are
// assigned after that.
void VideoFilterComponent::AttachFilter(const IVideoFilterRef& inFilter)
{
    mFilter = inFilter;
    mFilter->SetParams(GetParamVector());
    VideoFilterParams::AssignOwners(*this, *mFilter, mVideoFilterType);
}

void VideoFilterComponent::Serialize(Archive& ar)
{
    Component::SerializePart(ar);
    ar.Value("MatchName", mMatchName);
    ar.Value("VideoFilterType", mVideoFilterType);

    const ISequenceRef sequence = GetSequence();
    ORX::UInt32 sequenceID = sequence ? sequence->GetID() : 0;
    ar.Value("SequenceID", sequenceID);
    // Kept for PostLoad, which looks the sequence up in its context. On writing, 0 stands for no
    // sequence.
    if (ar.IsReading()) mSequenceID = sequenceID;

    const bool isRenamed = ar.IsReading() && mMatchName == Key("ZF.VRLKKT Lens Flare");
    if (isRenamed) {
        mMatchName = Key("QX.VRLK Lens Flare");
        mVideoFilterType = kVideoFilterType_QX;
    }
    // The data in an old document are those of another plug-in.
    if (ar.Version() >= 5 && !(isRenamed && ar.Reader())) SerializePrivateData(ar);
    // The version checks overlap: a version 5 document can have private data, gets its points
    // converted and has no dependencies.
    if (ar.Version() < 6) ConvertLegacyPoints();
    if (ar.Version() >= 7) mDependencies.Serialize(ar, mFilter);
}

void VideoFilterComponent::SerializePrivateData(Archive& ar)
{
    MF::BinaryData data = GetPrivateData();
    if (ar.IsReading() || !data.empty()) ar.Value("KestraneFilterPrivateData", data);
    // Goes straight into the store, without a call to the plug-in; BindVideoFilter hands the data
    // over later.
    if (ar.IsReading()) mPrivateData.Set(std::move(data));
}

void VideoFilterComponent::ConvertLegacyPoints()
{
    // A null result leaves the parameter alone; a converted point takes the same position, so the
    // indexes of the others hold.
    for (std::size_t i = 0; i < GetParamCount(); ++i)
        if (const IComponentParamRef point = VideoFilterParams::ConvertLegacyPoint(GetParam(i))) ReplaceParam(i, point);
}

} // namespace BE
