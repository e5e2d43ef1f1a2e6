#pragma once
#include "BE/Export.h"
#include "BE/Host/MediaInfo.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

// The outside files that a plug-in needs.
struct IPluginDependencyRegistry : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPluginDependencyRegistry, "9fb0749c-ecaa-4b44-bec0-438eccae53e9")
    virtual void GetDependencies(PluginDependencyMap& outDependencies) const = 0;
};
using IPluginDependencyRegistryRef = ORX::InterfaceRef<IPluginDependencyRegistry>;

namespace Deprecated {

// A plug-in answers it when a project is to keep its dependencies.
struct IPluginDependency : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPluginDependency, "92f4f8a5-7706-4782-8316-9cc93eccd106")
    virtual void GetPluginDependencies(PluginDependencyMap& outDependencies) = 0;
    virtual void SetPluginDependencies(const PluginDependencyMap& inDependencies) = 0;
};
using IPluginDependencyRef = ORX::InterfaceRef<IPluginDependency>;

} // namespace Deprecated

// What the load status hears of: a file that is not there.
class PluginDependencyEntry final : public ORX::ORXUnknown {
    ORX_OBJECT(PluginDependencyEntry, ORX::ORXUnknown, PluginDependencyEntry)
    ORX_INTERFACE_ID(PluginDependencyEntry, "7ad0bea2-c22a-4696-bc69-b1e0d14564ba")
    PluginDependencyEntry(const IPluginDependencyRegistryRef& inRegistry, const kelcore::UTF16String& inTag,
                          const kelcore::UTF16String& inOwnerName)
        : registry(inRegistry), tag(inTag), ownerName(inOwnerName)
    {}

    const IPluginDependencyRegistryRef registry;
    const kelcore::UTF16String tag, ownerName;
};
using PluginDependencyEntryRef = ORX::InterfaceRef<PluginDependencyEntry>;

namespace Utils {

// Tells the status of each file that is not there. One of the two may be missing; then there is nothing to tell.
BE_EXPORT void AppendMissingDependencies(const IProjectLoadStatusRef& inStatus,
                                         const IPluginDependencyRegistryRef& inRegistry,
                                         const kelcore::UTF16String& inOwnerName);

} // namespace Utils

} // namespace BE
