#pragma once
#include "BE/Component/IComponentParam.h"
#include "BE/Core/Action.h"
#include "BE/Export.h"

namespace BE {

// The selected keyframes of one parameter, by their times. It belongs to the user interface: it is not stored, sends no
// messages, and doesn't follow when keyframes move or go.
struct IKeyframeSelection : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IKeyframeSelection, "b823b0ac-5557-46b4-9c08-75102ddc3012")
    using Time = kelmediatypes::TickTime;
    using Item = std::pair<Time, Time>; // the keyframe's time, and one that is always zero

    virtual void Select(const Time& inTime) = 0; // the keyframe within 0.0001 s, if there is one
    virtual void SelectAll() = 0;
    virtual void Deselect(const Time& inTime) = 0; // exactly
    virtual void Clear() = 0;
    virtual bool IsSelected(const Time& inTime) const = 0; // the keyframe at the time
    virtual bool IsEmpty() const = 0;
    virtual ORX::InterfaceRef<IKeyframeSelection> Clone() const = 0;
    virtual void GetItems(std::vector<Item>& outItems) const = 0; // ascending
    virtual IComponentParamRef GetParam() const = 0;

    // Empties the selection; the keyframes stay. Undo selects again what still has its keyframe.
    virtual IActionRef CreateDeleteAllAction() = 0;
    // For a keyframe that moves. Does nothing when the old time is not selected.
    virtual IActionRef CreateSetItemTimeAction(const Time& inOldTime, const Time& inNewTime) = 0;
    virtual ORX::ORXUnknownRef GetSelf() = 0;
};
using IKeyframeSelectionRef = ORX::InterfaceRef<IKeyframeSelection>;

namespace KeyframeSelectionFactory {

BE_EXPORT IKeyframeSelectionRef CreateSelection(const IComponentParamRef& inParam);

} // namespace KeyframeSelectionFactory

} // namespace BE
