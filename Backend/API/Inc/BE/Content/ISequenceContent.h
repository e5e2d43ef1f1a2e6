#pragma once
#include "BE/Content/IContent.h"
#include "ORX/Sharing.h"

namespace BE {

struct ISequence;
using ISequenceRef = ORX::InterfaceRef<ISequence>;
struct SequenceChangedMessage;

// A content that plays a nested sequence. In a multicam source the tracks are cameras, and the selected one plays.
//
// A clip keeps its length, and its times in the sequence, when that is edited. So after an insert in there, a clip that
// plays a later part shows other pictures.
struct ISequenceContent : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISequenceContent, "a19e89fe-582b-4511-ac43-1086f5c3141e")
    virtual ISequenceRef GetSequence() const = 0;

    virtual bool IsMulticam() const = 0;
    virtual IActionRef CreateSetIsMulticamAction(bool inIsMulticam) = 0;
    virtual ORX::SInt32 GetSelectedTrackIndex() const = 0;
    virtual IActionRef CreateSelectTrackIndexAction(ORX::SInt32 inIndex) = 0;

    // For renderers: follows the selection on any thread, and may outlive the content.
    virtual ORX::ObjectPtr<ORX::AtomicValue> GetSelectedTrackIndexHandle() const = 0;

    // What the content does by itself when it hears of its sequence.
    virtual void HandleSequenceChanged(const SequenceChangedMessage& inChange) = 0;
    virtual void HandleSequenceInfoChanged() = 0;
};
using ISequenceContentRef = ORX::InterfaceRef<ISequenceContent>;

} // namespace BE
