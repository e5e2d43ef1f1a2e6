/*
 * Checks when a registry of plug-in dependencies tells its owner of changes, and what is in it at
 * that moment. Plugin keeps a copy of the whole map at each telling, so the tests compare both the
 * number of tellings and the state seen in each.
 */
#include "BE/Utils/PluginDependencyRegistry.h"

#include "Support/DocumentTest.h"

namespace BE {
namespace {

// Reads itself when it is told, as owners do.
struct Plugin final : Utils::PluginDependencyRegistry {
    ORX_OBJECT(Plugin, PluginDependencyRegistry)
public:
    void NotifyDependenciesChanged() override { GetDependencies(told.emplace_back()); }
    std::vector<PluginDependencyMap> told;
};

struct PluginDependencyRegistryTests : DocumentTest {
    const ORX::InterfaceRef<Plugin> mPlugin = ORX::NewInstance<Plugin>();
};
using Told = std::vector<PluginDependencyMap>;

TEST_F(PluginDependencyRegistryTests, ABlockOfChangesIsToldOnce)
{
    // With false nothing is told, and neither does the empty block that follows.
    mPlugin->SetDependencies({{u"a", u"0"}}, false);
    mPlugin->StartChanges();
    mPlugin->EndChanges();
    EXPECT_EQ(mPlugin->told, Told{});

    mPlugin->StartChanges();
    mPlugin->StartChanges();
    mPlugin->SetDependency(u"b", u"1");
    mPlugin->DeleteDependency(u"a");
    // The inner end tells without waiting for the outer one, since b is seen before it is deleted.
    // The state with both a and b is not told.
    mPlugin->EndChanges();
    mPlugin->DeleteDependency(u"b");
    mPlugin->EndChanges();
    EXPECT_EQ(mPlugin->told, (Told{{{u"b", u"1"}}, {}}));
}

TEST_F(PluginDependencyRegistryTests, TrackingLeavesWhatWasSetMeanwhile)
{
    mPlugin->SetDependencies({{u"a", u"old"}, {u"b", u"old"}}, false);
    mPlugin->SetTrackingFlag(false);
    mPlugin->SetTrackingFlag(true);
    mPlugin->SetDependency(u"a", u"new");
    // While tracking, reads still give the old value. The end of tracking keeps a, which was set
    // meanwhile, and drops b.
    EXPECT_EQ(mPlugin->GetDependency(u"a"), u"old");
    mPlugin->SetTrackingFlag(false);
    EXPECT_EQ(mPlugin->AccessDependencies(), (PluginDependencyMap{{u"a", u"new"}}));

    mPlugin->SetTrackingFlag(true);
    mPlugin->SetTrackingFlag(false);
    EXPECT_FALSE(mPlugin->HasDependencies());
}

TEST_F(PluginDependencyRegistryTests, UndoBringsBackThePath)
{
    for (const char16_t* path : {u"1", u"2"}) mDocument->ExecuteAction(mPlugin->CreateSetDependencyAction(u"a", path));
    mDocument->Undo(2);
    // Two changes and two undos make four tellings. The last still has the key a.
    EXPECT_EQ(mPlugin->told, (Told{{{u"a", u"1"}}, {{u"a", u"2"}}, {{u"a", u"1"}}, {{u"a", u""}}}));
}

} // namespace
} // namespace BE
