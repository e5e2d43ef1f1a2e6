/*
 * Places a child clip on a track, together with a chain of effects and a transition at either end.
 * These parts are child nodes of the item, and their messages arrive in OnChildMessage, which
 * sends them on as changes of the item itself. The setters swap a part and announce the change,
 * while copying and reading fill the fields directly and need AdoptChildren afterwards. After a
 * load, PostLoad has to run to replace an unusable chain and to prepare the speed curve.
 */
#include "Sequence/ClipTrackItem.h"

#include "BE/Clip/ClipMessages.h"
#include "BE/Component/IAudioComponentChain.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/TrackMessages.h"
#include "Clip/Clip.h"
#include "Clip/IChildClipPrivate.h"
#include "Core/CannotBeSaved.h"
#include "Core/StorageResults.h"
#include "Sequence/Action/ClipItemActions.h"

namespace BE {

ClipTrackItem::~ClipTrackItem()
{
    NodeList children;
    // Named with its class because no override of a derived class can run in a destructor.
    ClipTrackItem::GetChildren(false, children);
    RemoveChildNodes(*this, children.begin(), children.end());
}

void ClipTrackItem::Initialize(const IChildClipRef& inChildClip, const Time& inStart, const Time& inEnd,
                               const Guid& inMediaType, ORX::UInt64 inTrackIndex,
                               const IComponentChainRef& inComponents)
{
    KEL_REQUIRE(inChildClip != NULL);
    KEL_REQUIRE(inComponents != NULL);
    // The base class comes first, since SetChildClip compares the media type of the clip with that
    // of the item.
    TrackItem::Initialize(inStart, inEnd, inMediaType, inTrackIndex);
    SetComponentChain(inComponents);
    SetChildClip(inChildClip);
}

void ClipTrackItem::CopyFrom(const ClipTrackItem& inSource, bool inDetach, const IComponentChainRef& inComponents)
{
    TrackItem::CopyFrom(inSource);
    mIsMuted = inSource.mIsMuted;
    // A detached copy gets a child clip without its master clip.
    mChildClip = inDetach ? inSource.mChildClip->CloneWithoutMasterClip() : inSource.mChildClip->Clone();
    // The transitions are shared, not cloned: the copy refers to the same objects as the source.
    mHeadTransition = inSource.mHeadTransition;
    mTailTransition = inSource.mTailTransition;
    AdoptChildren();
    // A chain passed in takes the place of the source's chain, which is then not copied.
    if (inComponents) return SetComponentChain(inComponents);
    ComponentOwner::CopyFrom(inSource);
    SetFilterHost(this);
}

// For the paths that assign the fields without the setters, which are CopyFrom and reading from an
// archive. Unlike the setters it sends no message of its own.
void ClipTrackItem::AdoptChildren()
{
    AddChild(INodePrivateRef(mChildClip), false);
    AddChild(mHeadTransition, false);
    AddChild(mTailTransition, false);
}

IClipRef ClipTrackItem::GetClip() const { return mChildClip->GetClip(); }

ClipTrackItem::Time ClipTrackItem::GetMediaEndTime() const
{
    const IClipRef clip = GetClip();
    // Played backwards, the clip is measured against the whole source duration instead of the
    // current one.
    const Time sourceEnd = clip->GetPlayBackwards() ? clip->GetSourceDuration() : clip->GetCurrentSourceDuration();
    // The start less the in point is where the beginning of the media would lie on the track. With
    // a start of 100, an in point of 20 and a source end of 50, the media ends at 130.
    return GetStart() - clip->GetInPoint() + sourceEnd;
}

bool ClipTrackItem::HasUnboundedMedia() const
{
    const IComponentChainRef chain = GetComponentChain();
    // One component with the flag is enough. An item without a chain skips the loop and counts as
    // bounded.
    for (std::size_t i = 0; chain && i < chain->GetComponentCount(); ++i)
        if (chain->GetComponent(i)->QueryFilterFlag(kFilterFlag_UnboundedMedia)) return true;
    return false;
}

IActionRef ClipTrackItem::CreateSetMutedAction(bool inIsMuted)
{
    return CreateAction(TrackItemSetMutedAction{this, inIsMuted});
}

IActionRef ClipTrackItem::CreateSetChildClipAction(const IChildClipRef& inChildClip)
{
    return CreateAction(TrackItemSetChildClipAction{this, inChildClip});
}

IActionRef ClipTrackItem::CreateSetPlaybackSpeedAction(double inSpeed)
{
    return CreateAction(TrackItemSetPlaybackSpeedAction{this, inSpeed});
}

// The action works on the item passed in, not on the one it is called on. The same holds for the
// three functions that follow.
IActionRef ClipTrackItem::CreateTrimStartAction(const IClipTrackItemRef& inTrackItem, const Time& inStart)
{
    return CreateAction(TrackItemTrimStartAction{ClipTrackItemRef(inTrackItem), inStart});
}

IActionRef ClipTrackItem::CreateTrimEndAction(const IClipTrackItemRef& inTrackItem, const Time& inEnd)
{
    return CreateAction(TrackItemTrimEndAction{ClipTrackItemRef(inTrackItem), inEnd});
}

IActionRef ClipTrackItem::CreateSetHeadTransitionAction(const IClipTrackItemRef& inTrackItem,
                                                        const ITransitionTrackItemRef& inTransition)
{
    KEL_REQUIRE(inTrackItem != NULL);
    return CreateAction(TrackItemSetHeadTransitionAction{ClipTrackItemRef(inTrackItem), inTransition});
}

IActionRef ClipTrackItem::CreateSetTailTransitionAction(const IClipTrackItemRef& inTrackItem,
                                                        const ITransitionTrackItemRef& inTransition)
{
    KEL_REQUIRE(inTrackItem != NULL);
    return CreateAction(TrackItemSetTailTransitionAction{ClipTrackItemRef(inTrackItem), inTransition});
}

ORX::Result ClipTrackItem::ReplaceMasterClip(const IMasterClipRef& inMasterClip, const Time& inOffset,
                                             const Time& inDuration, bool inApplyDuration, StreamMap& ioStreams)
{
    KEL_REQUIRE(inMasterClip != NULL);
    KEL_REQUIRE(mChildClip != NULL);
    // The content of ioStreams moves into the call, so the caller's map is empty afterwards
    // whatever the result. kTime_Invalid tells the child clip that there is no duration to apply.
    return IChildClipPrivateRef(mChildClip)
        ->MoveToMasterClip(inMasterClip, std::exchange(ioStreams, {}), inOffset,
                           inApplyDuration ? inDuration : kelmediatypes::kTime_Invalid);
}

bool ClipTrackItem::Fits(const IChildClipRef& inChildClip) const
{
    // A missing child clip, or one without a clip, leads to false here, so IsWhole can be asked of
    // an item that has lost its clip.
    const IClipRef clip = inChildClip ? inChildClip->GetClip() : nullptr;
    return clip && clip->GetMediaType() == GetMediaType();
}

bool ClipTrackItem::IsWhole() const { return Fits(mChildClip); }

void ClipTrackItem::SetChildClip(const IChildClipRef& inChildClip)
{
    KEL_REQUIRE(inChildClip != NULL);
    // Both checks stand before the first change, so a clip of another media type is turned down
    // while the old one is still in place.
    KEL_REQUIRE(Fits(inChildClip));
    // The old child has to be removed while the field still refers to it.
    RemoveChild(INodePrivateRef(mChildClip));
    mChildClip = inChildClip;
    AddChild(INodePrivateRef(mChildClip), false);
    SendChangedMessage();
}

void ClipTrackItem::SetMuted(bool inIsMuted)
{
    mIsMuted = inIsMuted;
    // Sent even if the flag already had this value.
    SendChangedMessage();
}

void ClipTrackItem::SetHeadTransition(const ITransitionTrackItemRef& inTransition)
{
    SetTransitionAt(mHeadTransition, inTransition);
}

void ClipTrackItem::SetTailTransition(const ITransitionTrackItemRef& inTransition)
{
    SetTransitionAt(mTailTransition, inTransition);
}

// Serves both ends: ioEnd is one of the two transition fields, so the exchange also changes what
// the comparison after it sees. When a transition moves from tail to head, the head is set first;
// clearing the tail then finds it at the head and leaves it as a child.
void ClipTrackItem::SetTransitionAt(TransitionTrackItemRef& ioEnd, const ITransitionTrackItemRef& inTransition)
{
    const TransitionTrackItemRef old = std::exchange(ioEnd, TransitionTrackItemRef(inTransition));
    // On its way from one end to the other a transition may be at both, but it is a child only once.
    if (old != mHeadTransition && old != mTailTransition) RemoveChild(old);
    AddChild(ioEnd, false);
    SendChangedMessage();
}

void ClipTrackItem::NotifyChanged(const ORX::ORXUnknownRef&) { SendChangedMessage(); }
void ClipTrackItem::NotifyInfoChanged(const ORX::ORXUnknownRef&) { SendMessage(TrackItemInfoChangedMessage(this)); }
void ClipTrackItem::NotifyComponentsChanged(const ORX::ORXUnknownRef&) { SendChangedMessage(); }

// Changes of the clip or of the chain, its structure included, become a change of the item, while
// changed info keeps a message of its own. A message of another kind has no effect here.
void ClipTrackItem::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* clip = ORX::MessageAs<ChildClipChangedMessage>(inMessage))
        NotifyChanged(clip->subject);
    else if (const auto* info = ORX::MessageAs<ChildClipInfoChangedMessage>(inMessage))
        NotifyInfoChanged(info->subject);
    else if (const auto* chain = ORX::MessageAs<ComponentChainChangedMessage>(inMessage))
        NotifyComponentsChanged(chain->subject);
    else if (const auto* structure = ORX::MessageAs<ComponentChainStructureChangedMessage>(inMessage))
        NotifyComponentsChanged(structure->subject);
}

void ClipTrackItem::GetChildren(bool, NodeList& ioChildren) const
{
    // Four entries are appended whatever the item has, so an end without a transition adds a null
    // one. What the list already held stays.
    ioChildren.insert(ioChildren.end(), {INodePrivateRef(GetComponentChain()), INodePrivateRef(mChildClip),
                                         mHeadTransition, mTailTransition});
}

void ClipTrackItem::PreProcess(PreProcessContext& ioContext)
{
    exCannotBeSaved::AddPlace([&] { IChildClipPrivateRef(mChildClip)->PreProcess(ioContext); },
                              [&] {
                                  // Describes where the item is, for the report that a clip cannot
                                  // be saved. The index counts from zero but is shown from one: an
                                  // item at 12.5 s on the track with index 0 gives ", 12.500000 s
                                  // on track 1".
                                  return ", " + std::to_string(GetStart().ToSeconds()) + " s on track " +
                                         std::to_string(GetTrackIndex() + 1);
                              });
}

void ClipTrackItem::PostProcess(PostProcessContext& ioContext)
{
    IChildClipPrivateRef(mChildClip)->PostProcess(ioContext);
    PostProcessChain(ioContext);
}

void ClipTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    IChildClipPrivateRef(mChildClip)->PostLoad(inLoadSupport, ioContext);
    // Comes before the fix-up, which then works on a chain of the right kind, and before
    // SetFilterHost, so that a new chain gets this item as its host too.
    ReplaceLostChain();
    FixUpChainAfterLoad(inLoadSupport, ioContext);
    SetFilterHost(this);

    const ClipRef clip(GetClip());
    // What follows needs both a speed curve and the duration of the content, so an item that lacks
    // either is done here.
    if (!clip->GetTimeRemapping() || !clip->GetContent()) return;
    clip->BoundSpeedCurve();
    clip->GetTimeRemapping()->InitDefaultKeyframes(clip->GetContent()->GetDuration());
}

// That of a damaged file may be lost, or that of another media.
void ClipTrackItem::ReplaceLostChain()
{
    const IComponentChainRef chain = GetComponentChain();
    // The chain may stay if it is an audio chain on an audio item, or another chain on an item of
    // another type. The cast gives null for a chain that is not for audio, and the comparison
    // catches a mismatch in either direction.
    if (chain && bool(IAudioComponentChainRef(chain)) == (GetMediaType() == kMediaType_Audio)) return;
    LogFault("A clip lacks its chain of effects, and gets an empty one.");
    // Effects in a chain of the wrong kind are given up with it.
    SetComponentChain(CreateChain());
}

void ClipTrackItem::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("ClipTrackItem", 4, 1);
    ar.Ref("SubClip", mChildClip);
    ar.Value("IsMuted", mIsMuted);
    mHolders.SerializeCounts(ar);
    ar.Ref("HeadTransition", mHeadTransition);
    ar.Ref("TailTransition", mTailTransition);
    ComponentOwner::SerializePart(ar);
    TrackItem::SerializePart(ar);
    // Reading puts the references straight into the fields, past the setters, so the parts still
    // have to become child nodes. That has to wait until the fields are filled.
    ar.AfterRead([this] { AdoptChildren(); });
}

} // namespace BE
