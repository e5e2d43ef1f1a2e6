/*
 * Declares a fixture without data members, so a case has to build the properties it works on; its
 * methods take no arguments, and the static function returns the suite that runs them as named
 * cases.
 */
#pragma once
#include "ORX/UnitTesting.h"

namespace BE {

// The properties that every object of a document carries.
struct CoreTests {
    static ORX::TestSuite* CreateSuite();

    void Test_SetATransientProperty();
    void Test_SetAPersistentProperty();
    void Test_SetATransientStringProperty();
    void Test_SetAPersistentStringProperty();
    void Test_SetAnORXFrameRateProperty();
    void Test_SetAnOpaqueTransientProperty();
    void Test_SetAnOpaquePersistentProperty();
    void Test_SetAnOpaquePropertyAcrossSave();
    void Test_SetANestedOpaquePropertyAcrossSave();
    void Test_SetAnOpaqueVectorAcrossSave();
    void Test_StoreBinary();
    void Test_CloneProperties();
    void Test_ClonedPropertiesAreDistinct();
};

} // namespace BE
