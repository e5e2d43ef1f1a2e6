/*
 * Declares the test cases for creating, nesting, moving, renaming and deleting project items, for
 * undoing such edits, and for writing and loading a project. The cases take no arguments and
 * return nothing, so an outcome can only come from the checks made inside them.
 */
#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// Bins, items and selections as a host edits them, and a project on its way to a file and back.
struct ProjectTests {
    // Static, so no ProjectTests object is needed to get the suite; CreateRootTestSuite passes the
    // pointer straight to AddTest and keeps no copy.
    static ORX::TestSuite* CreateSuite();

    void Test_CreateProject();
    void Test_GetTheRoot();
    void Test_GetTheRootName();
    void Test_CreateABin();
    void Test_CreateAClipItem();
    void Test_CreateAnItemSelection();
    void Test_AddABinToAnItemSelection();
    void Test_AddAClipItemToAnItemSelection();
    void Test_CantAddAClipToAnItemSelectionTwice();
    void Test_AddFourClipsToAnItemSelection();
    void Test_AddAClipToTheRoot();
    void Test_AddABinToTheRoot();
    void Test_AddFourClipsToABin();
    void Test_CantAddABinToItself();
    void Test_CantAddABinToABinItContains();
    void Test_RenameAnItem();
    void Test_SetAnItemPropertyWithoutUndo();
    void Test_SetAnItemPropertyWithUndo();
    void Test_MoveAClipFromTheRootToASubBin();
    void Test_MoveThreeClipsFromOneBinToAnother();
    void Test_MoveTwoSeparateClipsIntoAThirdBin();
    void Test_CantMoveABinToABinItContains();
    void Test_CantMoveASelectionToABinItContains();
    void Test_ChangingASelectionAfterMovingDoesntAffectUndo();
    void Test_DeleteAnItemFromTheRoot();
    void Test_DeleteFourItemsFromTheRoot();
    void Test_DeleteNestedItems();
    void Test_CantDeleteTheSameItemTwice();
    void Test_WriteAProjectToDisk();
    void Test_LoadAProjectFromDisk();
    void Test_WriteAProjectToString();
};

} // namespace BE
