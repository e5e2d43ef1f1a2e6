#pragma once
#include <cstdlib>
#include <gtest/gtest.h>

#include "Support/TemporaryFolder.h"

// Keeps the tests independent of the settings of whoever runs them, and the other way round. Undo stacks read them,
// too.
class OwnRegistry : public testing::Environment {
    void SetUp() override { setenv("XDG_CONFIG_HOME", ORX::NativePath(mFolder.GetPath()).c_str(), 1); }
    const TemporaryFolder mFolder;
};
inline const auto* const sOwnRegistry = testing::AddGlobalTestEnvironment(new OwnRegistry);
