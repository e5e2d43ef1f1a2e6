#pragma once
#include "BE/Core/Action.h"
#include "BE/Export.h"
#include "BE/Host/MediaInfo.h"
#include "BE/Host/ProjectLoadSupport.h"

namespace BE {

// The outside files that a plug-in needs, each under a tag of its own choosing.
struct IPluginDependencyRegistry : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPluginDependencyRegistry, "9fb0749c-ecaa-4b44-bec0-438eccae53e9")
    using UTF16String = kelcore::UTF16String;
    struct FileType {
        ORX::UInt32 value; // a bit for each kind of file
    };
    static constexpr FileType kAnyFileType{0x7FFFFFFF};

    virtual bool HasDependencies() const = 0;
    virtual void GetDependencies(PluginDependencyMap& outDependencies) const = 0;
    virtual void SetDependency(const UTF16String& inTag, const UTF16String& inPath) = 0;
    virtual IActionRef CreateSetDependencyAction(const UTF16String& inTag, const UTF16String& inPath) = 0;
    virtual UTF16String GetDependency(const UTF16String& inTag) const = 0; // empty for an unknown tag
    virtual FileType GetAllowableFileTypes(const UTF16String& inTag) const = 0;
    virtual void GetAllowableExtensions(const UTF16String& inTag, std::vector<UTF16String>& outExtensions) const = 0;
    virtual void DeleteDependency(const UTF16String& inTag) = 0;

    // The owner hears of the changes between the two once, at the end. They do not nest.
    virtual void StartChanges() = 0;
    virtual void EndChanges() = 0;

    // What is set while tracking is seen when the tracking ends, and is then all that is left.
    virtual bool GetTrackingFlag() const = 0;
    virtual void SetTrackingFlag(bool inIsTracking) = 0;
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
