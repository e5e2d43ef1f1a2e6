// The creators for keyframes that are dragged on the time line.
#include <algorithm>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IKeyframeSelection.h"
#include "BE/Core/ICompoundAction.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Sequence.h"

namespace BE {

namespace {

// Pairs two actions for each keyframe, one for the parameter and one for the selection. With
// keyframes at 10 and 20 and an offset of 10, the list is reversed: 20 goes to 30, then 10 goes to
// the free 20. A negative offset keeps the given order. Both cases rely on GetItems listing the
// earliest first.
IActionRef CreateMoveKeyframesAction(IKeyframeSelection& inSelection, const kelmediatypes::TickTime& inOffset)
{
    std::vector<IKeyframeSelection::Item> selected;
    inSelection.GetItems(selected);
    // The foremost goes first, so that none lands on one that has yet to move.
    if (inOffset >= kelmediatypes::kTime_Zero) std::ranges::reverse(selected);

    const IComponentParamRef param = inSelection.GetParam();
    const IComponentParamEditorRef editor(param);
    const ICompoundActionRef moves = CreateCompoundAction();
    for (const auto& [time, unused] : selected) {
        if (!param->HasKeyframeAt(time)) continue; // a selection doesn't notice when its keyframes go
        moves->AddAction(editor->CreateMoveKeyframeAction(*param->GetKeyframeRefAtTime(time), time + inOffset, 0));
        // The selection knows its keyframes by time, so its entry has to follow the move.
        // Otherwise the next drag would find no keyframe at the old time and skip it.
        moves->AddAction(inSelection.CreateSetItemTimeAction(time, time + inOffset));
    }
    return IActionRef(moves);
}

} // namespace

IActionRef SequenceEditor::CreateMoveSegmentAction(const ITrackItemRef&,
                                                   const ORX::InterfaceRef<IComponentParam>& inParam,
                                                   const Time& inTime, double inValueChange)
{
    KEL_REQUIRE(inParam != NULL);
    return IComponentParamEditorRef(inParam)->CreateMoveSegmentAction(inTime, inValueChange);
}

// Moves the keyframes and, unless inKeepItem is set, also slips the clip by inShift and trims its
// tail by inTailOffset, all in one compound action. The keyframe range isn't used.
IActionRef SequenceEditor::CreateMoveTimeRemapKeyframesAction(const ITrackItemRef& inTrackItem,
                                                              const IKeyframeSelectionRef& inKeyframeSelection,
                                                              const Time& inOffset, const Time& inShift,
                                                              const Time& inTailOffset, const MF::KeyframeRangeBase&,
                                                              bool inKeepItem)
{
    KEL_REQUIRE(inTrackItem != NULL);
    KEL_REQUIRE(inKeyframeSelection != NULL);
    // Tested up front, even when inKeepItem means that the clip won't be touched.
    if (!ClipTrackItemRef(inTrackItem)->GetClip()) throw ORX::NullInterfaceException();

    const ICompoundActionRef action = CreateCompoundAction();
    action->AddAction(CreateMoveKeyframesAction(*inKeyframeSelection, inOffset));
    if (!inKeepItem) action->AddAction(CreateSlipAndTrimItemAction(inTrackItem, inShift, inTailOffset));
    return IActionRef(action);
}

} // namespace BE
