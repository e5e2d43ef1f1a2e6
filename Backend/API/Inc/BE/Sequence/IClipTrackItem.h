#pragma once
#include <map>

#include "BE/Core/Action.h"
#include "kelmediatypes/TickTime.h"

namespace BE {

struct IChildClip;
struct IContent;
struct IMasterClip;
struct IProjectLoadSupport;
struct ITransitionTrackItem;
class PostProcessContext;
using IChildClipRef = ORX::InterfaceRef<IChildClip>;
using ITransitionTrackItemRef = ORX::InterfaceRef<ITransitionTrackItem>;

// A clip on a track. It also answers ITrackItem, for its place, and IComponentOwner, for its effects.
struct IClipTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IClipTrackItem, "21c08393-2973-49e4-bd61-9ce2828d34f9")
    using Time = kelmediatypes::TickTime;
    using StreamMap = std::map<ORX::InterfaceRef<IContent>, ORX::UInt32>; // to audio clips of the new master clip

    virtual IChildClipRef GetChildClip() const = 0;
    virtual Time GetMediaEndTime() const = 0;   // where on the time line the source runs out, if it plays forwards
    virtual bool HasUnboundedMedia() const = 0; // one of its effects makes pictures without end
    virtual bool IsMuted() const = 0;
    virtual bool IsGrouped() const = 0;
    virtual bool IsLinked() const = 0;
    virtual ITransitionTrackItemRef GetHeadTransition() const = 0; // or an empty reference
    virtual ITransitionTrackItemRef GetTailTransition() const = 0;

    // These edits change a clip on a locked track, too. ISequenceEditor::CopyEditableSelection leaves it out.
    virtual IActionRef CreateSetMutedAction(bool inIsMuted) = 0;
    // The new clip gets a copy of the markers of the old one at once. A clone of the old one knows no later edit: if it
    // was made before a trim, the trim is lost.
    virtual IActionRef CreateSetChildClipAction(const IChildClipRef& inChildClip) = 0;
    // The item keeps its length, and gets no faster than its source allows. Sound that begins before its picture is out
    // of step afterwards: slip it by its lead * (1 - old speed / new speed).
    virtual IActionRef CreateSetPlaybackSpeedAction(double inSpeed) = 0;

    // A copy without master clip and without effects.
    virtual ORX::InterfaceRef<IClipTrackItem> CloneDetachedWithNewChain() = 0;

    // All that follows happens at once, without undo.

    // Plays another master clip, in which everything lies later by the offset, or earlier by a negative one. Keyframes
    // and markers go along. Empties the map.
    virtual ORX::Result ReplaceMasterClip(const ORX::InterfaceRef<IMasterClip>& inMasterClip, const Time& inOffset,
                                          const Time& inDuration, bool inApplyDuration, StreamMap& ioStreams) = 0;
    virtual void PostLoad(const ORX::InterfaceRef<IProjectLoadSupport>& inLoadSupport,
                          PostProcessContext& ioContext) = 0;
    virtual void SetChildClip(const IChildClipRef& inChildClip) = 0;
    virtual void SetMuted(bool inIsMuted) = 0;
    virtual void SetHeadTransition(const ITransitionTrackItemRef& inTransition) = 0;
    virtual void SetTailTransition(const ITransitionTrackItemRef& inTransition) = 0;

    // Tell the listeners of the item that its child clip or its chain of effects has changed.
    virtual void NotifyChanged(const ORX::ORXUnknownRef& inSender) = 0;
    virtual void NotifyInfoChanged(const ORX::ORXUnknownRef& inSender) = 0;
    virtual void NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender) = 0;
};
using IClipTrackItemRef = ORX::InterfaceRef<IClipTrackItem>;

} // namespace BE
