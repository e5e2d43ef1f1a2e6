#pragma once
#include "BE/Host/Plugins.h"
#include "BE/Sequence/ITransitionTrackItem.h"
#include "Sequence/TrackItem.h"
#include "Utils/StoredDependencies.h"

namespace BE {

// The base of video and audio transitions. The track finds the clips of one by its place and its two flags.
//
//   |    outgoing    |    incoming    |
//           |--------+----|
//           alignment
class TransitionTrackItem : public ITransitionTrackItem, public TrackItem {
    ORX_PART(TransitionTrackItem, ITransitionTrackItem, TransitionTrackItem, TrackItem)
    ORX_INTERFACE_ID(TransitionTrackItem, "3576bbbd-b7b2-4f89-8184-443dd0dc19d9")

    TransitionTrackItem() : TrackItem(kTrackItemType_Transition) {}

    ITransitionRef GetTransition() const final { return mTransition; }
    void SetTransition(const ITransitionRef& inTransition) override;
    kelcore::UTF16String GetDisplayName() const final { return mDisplayName; }
    ORX::ImmutableString GetMatchName() const final { return mMatchName; }
    void SetMatchName(const ORX::ImmutableString& inMatchName);
    kelmediatypes::FrameRate GetFrameRate() const override { return {}; }
    ORX::UInt32 GetChannelMask() const override { return ~ORX::UInt32(0); }

    // These setters send no message.
    float GetAlignmentFraction() const final;
    Time GetAlignment() const { return mAlignment; }
    void SetAlignment(const Time& inAlignment);
    bool HasOutgoingClip() const { return mHasOutgoingClip; }
    void SetHasOutgoingClip(bool inHasClip) { mHasOutgoingClip = inHasClip; }
    bool HasIncomingClip() const { return mHasIncomingClip; }
    void SetHasIncomingClip(bool inHasClip) { mHasIncomingClip = inHasClip; }

    static IActionRef CreateSetAlignmentAction(const ITransitionTrackItemRef& inTrackItem, const Time& inAlignment);
    static IActionRef CreateSetHasOutgoingClipAction(const ITransitionTrackItemRef& inTrackItem, bool inHasClip);
    static IActionRef CreateSetHasIncomingClipAction(const ITransitionTrackItemRef& inTrackItem, bool inHasClip);

    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void SerializePart(Archive& outer) override;

protected:
    void CopyFrom(const TransitionTrackItem& inSource);

private:
    void FindTransition(IProjectLoadSupport& inLoadSupport);

    Time mAlignment;
    bool mHasOutgoingClip = false, mHasIncomingClip = false;
    kelcore::UTF16String mDisplayName;
    ORX::ImmutableString mMatchName;
    ITransitionRef mTransition;       // empty while the plug-in is missing
    StoredDependencies mDependencies; // as the file gave them; a live plug-in has its own
};
using TransitionTrackItemRef = ORX::InterfaceRef<TransitionTrackItem>;

} // namespace BE
