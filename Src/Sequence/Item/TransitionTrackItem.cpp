#include "Sequence/TransitionTrackItem.h"

#include "BE/Project/IProject.h"
#include "BE/Project/ProjectLog.h"
#include "BE/Utils/PluginDependencies.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"
#include "Sequence/Action/TransitionItemActions.h"

namespace BE {

void TransitionTrackItem::CopyFrom(const TransitionTrackItem& inSource)
{
    TrackItem::CopyFrom(inSource);
    mAlignment = inSource.mAlignment;
    if (inSource.mTransition) mTransition = inSource.mTransition->Clone();
    mHasOutgoingClip = inSource.mHasOutgoingClip;
    mHasIncomingClip = inSource.mHasIncomingClip;
    mMatchName = inSource.mMatchName;
    mDisplayName = inSource.mDisplayName;
    mDependencies = inSource.mDependencies;
}

void TransitionTrackItem::SetTransition(const ITransitionRef& inTransition)
{
    KEL_REQUIRE(inTransition != NULL);
    KEL_REQUIRE(mTransition == NULL);
    mTransition = inTransition;
    mDisplayName = mTransition->GetDisplayName();
    mMatchName = mTransition->GetMatchName();
    SendChangedMessage();
}

void TransitionTrackItem::SetMatchName(const ORX::ImmutableString& inMatchName)
{
    KEL_REQUIRE(!inMatchName.empty());
    mMatchName = inMatchName;
}

float TransitionTrackItem::GetAlignmentFraction() const
{
    return GetDuration() == kelmediatypes::kTime_Zero ? 0.0f : float(mAlignment / GetDuration());
}

void TransitionTrackItem::SetAlignment(const Time& inAlignment)
{
    KEL_REQUIRE(inAlignment >= kelmediatypes::kTime_Zero);
    mAlignment = inAlignment;
}

IActionRef TransitionTrackItem::CreateSetAlignmentAction(const ITransitionTrackItemRef& inTrackItem,
                                                         const Time& inAlignment)
{
    return CreateAction(TransitionSetAlignmentAction{TransitionTrackItemRef(inTrackItem), inAlignment});
}

IActionRef TransitionTrackItem::CreateSetHasOutgoingClipAction(const ITransitionTrackItemRef& inTrackItem,
                                                               bool inHasClip)
{
    KEL_REQUIRE(inTrackItem != NULL);
    return CreateAction(TransitionSetHasOutgoingClipAction{TransitionTrackItemRef(inTrackItem), inHasClip});
}

IActionRef TransitionTrackItem::CreateSetHasIncomingClipAction(const ITransitionTrackItemRef& inTrackItem,
                                                               bool inHasClip)
{
    KEL_REQUIRE(inTrackItem != NULL);
    return CreateAction(TransitionSetHasIncomingClipAction{TransitionTrackItemRef(inTrackItem), inHasClip});
}

void TransitionTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (!TryToAsk([&] { FindTransition(*inLoadSupport); })) mTransition = nullptr;
    if (mTransition) return;
    const kelcore::UTF16String projectName = IProjectRef(ioContext.GetProject())->GetName();
    inLoadSupport->GetProjectLoadStatus()->AddLogEntry(projectName, {kLoadLog_TransitionMissing, mMatchName});
}

void TransitionTrackItem::FindTransition(IProjectLoadSupport& inLoadSupport)
{
    mTransition = inLoadSupport.CreateTransition(mMatchName);
    if (!mTransition) return;
    mDisplayName = mTransition->GetDisplayName();
    const Deprecated::IPluginDependencyRef plugin(mTransition);
    if (!plugin) return;
    plugin->SetPluginDependencies(mDependencies.map);
    Utils::AppendMissingDependencies(inLoadSupport.GetProjectLoadStatus(), IPluginDependencyRegistryRef(mTransition),
                                     mDisplayName);
}

void TransitionTrackItem::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("TransitionTrackItem", 3, 2);
    TrackItem::SerializePart(ar);
    ar.Value("Alignment", mAlignment);
    ar.Value("DisplayName", mDisplayName);
    ar.Value("MatchName", mMatchName);
    ar.Value("HasOutgoingClip", mHasOutgoingClip);
    ar.Value("HasIncomingClip", mHasIncomingClip);
    if (ar.Version() >= 3) mDependencies.Serialize(ar, mTransition);
}

} // namespace BE
