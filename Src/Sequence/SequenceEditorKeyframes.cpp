// The creators for keyframes that are dragged on the time line.
#include "BE/Component/IComponentParamEditor.h"
#include "Sequence/Sequence.h"

namespace BE {

IActionRef SequenceEditor::CreateMoveSegmentAction(const ITrackItemRef&,
                                                   const ORX::InterfaceRef<IComponentParam>& inParam,
                                                   const Time& inTime, double inValueChange)
{
    KEL_REQUIRE(inParam != NULL);
    return IComponentParamEditorRef(inParam)->CreateMoveSegmentAction(inTime, inValueChange);
}

} // namespace BE
