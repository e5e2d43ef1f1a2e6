#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// The executor, its undo stack and compound actions, with edits that count.
struct UndoTests {
    static ORX::TestSuite* CreateSuite();

    void Test_AddAnAction();
    void Test_UndoAnAction();
    void Test_RedoAnAction();
    void Test_AddMultipleActions();
    void Test_AddACompoundAction();
    void Test_UndoACompoundAction();
    void Test_RedoACompoundAction();
    void Test_AddAThrowingCompoundAction();
    void Test_MultipleUndosAndRedos();
    void Test_ExceedTheMaxUndoDepth();
    void Test_CantCreateACircularCompoundAction();
    void Test_SetMaxUndoDepthToZero();
};

} // namespace BE
