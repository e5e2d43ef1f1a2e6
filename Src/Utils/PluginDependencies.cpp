/*
 * Reports plug-in dependencies that are absent from disk, and stores dependency maps in archives
 * as lists of tag and path items. Writing turns the map into items, after asking a live plug-in
 * for its current map if there is one; reading collects items and turns them back into the map.
 */
#include "BE/Utils/PluginDependencies.h"

#include "Core/StorageResults.h"
#include "ORX/ClassFactory.h"
#include "ORX/Files.h"
#include "Utils/StoredDependencies.h"

namespace BE {

void Utils::AppendMissingDependencies(const IProjectLoadStatusRef& inStatus,
                                      const IPluginDependencyRegistryRef& inRegistry,
                                      const kelcore::UTF16String& inOwnerName)
{
    if (!inStatus || !inRegistry) return;
    PluginDependencyMap dependencies;
    inRegistry->GetDependencies(dependencies);
    // A tag with an empty path names no file, so it is not reported as missing.
    for (const auto& [tag, path] : dependencies)
        if (!path.empty() && !ORX::PathUtils::ExistsOnDisk(path))
            inStatus->AddMissingPluginDependency(ORX::NewInstance<PluginDependencyEntry>(inRegistry, tag, inOwnerName));
}

void Dependency::Serialize(Archive& ar)
{
    ar.Value("Tag", tag);
    ar.Value("Path", path);
}

void StoredDependencies::Serialize(Archive& ar)
{
    std::vector<DependencyRef> items;
    if (ar.IsWriting())
        for (const auto& [tag, path] : map) {
            const DependencyRef& item = items.emplace_back(ORX::NewInstance<Dependency>());
            item->tag = tag;
            item->path = path;
        }
    // Writing uses the local list and leaves mItems alone. Reading fills the member, because the
    // callback given to AfterRead takes the items from there.
    ar.Items("PluginDependencyMap", "Dependency", ar.IsWriting() ? items : mItems);
    ar.AfterRead([this] { TakeItems(); });
}

void StoredDependencies::Serialize(Archive& ar, const ORX::ORXUnknownRef& inPlugin)
{
    if (const Deprecated::IPluginDependencyRef plugin{ar.IsWriting() ? inPlugin : nullptr})
        TryToAsk([&] {
            // Filled apart from map, so that a plug-in that throws halfway leaves the stored map
            // as it was.
            PluginDependencyMap live;
            plugin->GetPluginDependencies(live);
            map = std::move(live);
        });
    Serialize(ar);
}

// Of several with the same tag the first one counts.
void StoredDependencies::TakeItems()
{
    map.clear();
    // The exchange empties mItems, so a later read does not meet old items again.
    for (const DependencyRef& item : std::exchange(mItems, {})) map.emplace(item->tag, item->path);
}

void RegisterDependencyClass()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kDependencyClassID, "kDependencyClassID", "Dependency", CreateObject<Dependency>);
}

} // namespace BE
