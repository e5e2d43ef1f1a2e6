#pragma once
#include "BE/Component/IComponentChain.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItem.h"

namespace BE {

// The edits of a chain. A creator changes nothing; the action that it returns does, with undo.
struct IComponentChainEditor : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IComponentChainEditor, "45cf7e60-85e3-4bfa-afea-513a7b14a3b4")
    using Time = kelmediatypes::TickTime;

    // What comes into the chain gets a new ID, what leaves it loses its own. An effect belongs to one chain; clone it
    // for another.
    virtual IActionRef CreateAppendAction(const IComponentRef& inComponent) = 0;
    virtual IActionRef CreateInsertAction(const IComponentRef& inComponent, std::size_t inIndex) = 0;
    virtual IActionRef CreateRemoveAction(std::size_t inIndex) = 0;
    virtual IActionRef CreateClearAction() = 0;

    // Places the component directly behind the target, or first when that is empty.
    virtual IActionRef CreateMoveAction(const IComponentRef& inComponent, const IComponentRef& inTarget) = 0;

    // Shifts the keyframes of all effects that lie at the position or later. A negative shift deletes those that it
    // passes over, and the one at the position. The panner of a track is in no chain, and stays.
    virtual IActionRef CreateRippleAction(const Time& inPosition, const Time& inShift) = 0;

    // Both paste copies onto a clip; for a track, insert clones. With IClip::GetTimeTransform of the old clip and of
    // the new one, each keyframe keeps its time since the start of the clip. With that of the new clip twice, it stays
    // on its picture. The sequence and the track item are those that the chain belongs to.
    //
    // Attributes replace the intrinsic effects; the others go before those of the chain:
    //   | Opacity | Motion | Glow |  +  | Opacity' | Motion' | Blur' |  ->  | Opacity' | Motion' | Blur' | Glow |
    virtual IActionRef CreatePasteAttributesAction(const IComponentChainRef& inSourceChain,
                                                   const MF::ITimeTransformRef& inFromTimeTransform,
                                                   const MF::ITimeTransformRef& inToTimeTransform,
                                                   const ISequenceRef& inSequence,
                                                   const ITrackItemRef& inTrackItem) = 0;

    // Each filter goes directly behind the intrinsic effects, so they end in reverse order. An intrinsic filter
    // replaces its like:
    //   | Opacity | Motion |  +  | Blur' | Glow' | Opacity' |  ->  | Opacity' | Motion | Glow' | Blur' |
    virtual IActionRef CreatePasteFiltersAction(const std::vector<IComponentRef>& inComponents,
                                                const MF::ITimeTransformRef& inFromTimeTransform,
                                                const MF::ITimeTransformRef& inToTimeTransform,
                                                const ISequenceRef& inSequence, const ITrackItemRef& inTrackItem) = 0;
};
using IComponentChainEditorRef = ORX::InterfaceRef<IComponentChainEditor>;

} // namespace BE
