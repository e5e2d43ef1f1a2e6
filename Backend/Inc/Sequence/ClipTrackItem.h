#pragma once
#include "BE/Clip/IChildClip.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "Component/ComponentOwner.h"
#include "Sequence/ItemHolders.h"
#include "Sequence/TransitionTrackItem.h"

namespace BE {

// The base of the clips on video and audio tracks. Its children are its child clip, its effects, and the transitions at
// its ends, which it shares with their track, its neighbours and its copies.
class ClipTrackItem : public IClipTrackItem, public TrackItem, public ComponentOwner {
    ORX_PART(ClipTrackItem, IClipTrackItem, ClipTrackItem, TrackItem, ComponentOwner)
    ORX_INTERFACE_ID(ClipTrackItem, "13b7b890-cb75-4a6d-aec5-43d237f0fb0a")
    using Time = kelmediatypes::TickTime;

    ClipTrackItem() : TrackItem(kTrackItemType_Clip) {}
    ~ClipTrackItem() override;

    IChildClipRef GetChildClip() const final { return mChildClip; }
    IClipRef GetClip() const; // of the child clip
    bool IsWhole() const;     // has its clip, one of its media
    Time GetMediaEndTime() const override;
    bool HasUnboundedMedia() const override;
    bool IsMuted() const final { return mIsMuted; }
    ITransitionTrackItemRef GetHeadTransition() const final { return mHeadTransition; }
    ITransitionTrackItemRef GetTailTransition() const final { return mTailTransition; }
    TransitionTrackItemRef GetHead() const { return mHeadTransition; } // the same as their class
    TransitionTrackItemRef GetTail() const { return mTailTransition; }
    bool HasTransitions() const { return mHeadTransition || mTailTransition; }

    bool IsGrouped() const final { return mHolders.GetGroupCount() != 0; }
    bool IsLinked() const final { return mHolders.GetLinkCount() != 0; }
    ItemHolders& GetHolders() { return mHolders; }
    const ItemHolders& GetHolders() const { return mHolders; }

    IActionRef CreateSetMutedAction(bool inIsMuted) override;
    IActionRef CreateSetChildClipAction(const IChildClipRef& inChildClip) override;
    IActionRef CreateSetPlaybackSpeedAction(double inSpeed) override;
    static IActionRef CreateTrimStartAction(const IClipTrackItemRef& inTrackItem, const Time& inStart);
    static IActionRef CreateTrimEndAction(const IClipTrackItemRef& inTrackItem, const Time& inEnd);
    static IActionRef CreateSetHeadTransitionAction(const IClipTrackItemRef& inTrackItem,
                                                    const ITransitionTrackItemRef& inTransition);
    static IActionRef CreateSetTailTransitionAction(const IClipTrackItemRef& inTrackItem,
                                                    const ITransitionTrackItemRef& inTransition);

    ORX::Result ReplaceMasterClip(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const Time& inOffset,
                                  const Time& inDuration, bool inApplyDuration, StreamMap& ioStreams) override;
    void SetChildClip(const IChildClipRef& inChildClip) override;
    void SetMuted(bool inIsMuted) override;
    void SetHeadTransition(const ITransitionTrackItemRef& inTransition) override;
    void SetTailTransition(const ITransitionTrackItemRef& inTransition) override;

    void NotifyChanged(const ORX::ORXUnknownRef& inSender) override;
    void NotifyInfoChanged(const ORX::ORXUnknownRef& inSender) override;
    void NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender) override;

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    // For an item that somebody holds already: these refer to it.
    void Initialize(const IChildClipRef& inChildClip, const Time& inStart, const Time& inEnd, const Guid& inMediaType,
                    ORX::UInt64 inTrackIndex, const IComponentChainRef& inComponents);
    // A copy is in no link and no group. Detached, it has no master clip. Without a chain it copies the effects.
    void CopyFrom(const ClipTrackItem& inSource, bool inDetach, const IComponentChainRef& inComponents = nullptr);

    virtual IComponentChainRef CreateChain() const = 0; // without effects, for its clip

    void OnPlaceChanged() final { mHolders.NotePlaceChanged(); }
    void OnAttachmentChanged() final { mHolders.NoteAttachmentChanged(); }

private:
    void ReplaceLostChain();
    void SetTransitionAt(TransitionTrackItemRef& ioEnd, const ITransitionTrackItemRef& inTransition);
    void AdoptChildren();
    bool Fits(const IChildClipRef& inChildClip) const; // has a clip of the item's media

    IChildClipRef mChildClip;
    TransitionTrackItemRef mHeadTransition, mTailTransition;
    ItemHolders mHolders;
    bool mIsMuted = false;
};
using ClipTrackItemRef = ORX::InterfaceRef<ClipTrackItem>;

} // namespace BE
