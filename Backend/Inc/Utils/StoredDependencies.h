#pragma once
#include "BE/Host/MediaInfo.h"
#include "Core/Stored.h"

namespace BE {

inline constexpr kelcore::utility::Guid kDependencyClassID{"38999b93-d0a4-4bac-9f6d-7ca53546b263"};

// One dependency of a plug-in, as files hold it.
class Dependency final : public Stored<Dependency> {
    ORX_OBJECT(Dependency, StoredObject, Dependency)
    ORX_INTERFACE_ID(Dependency, "15321c21-d135-4ecc-a156-a81d477e4820")
    static constexpr StoredClass kClass{kDependencyClassID, "Dependency", 1, 1};
    void Serialize(Archive& ar) override;

    kelcore::UTF16String tag, path;
};
using DependencyRef = ORX::InterfaceRef<Dependency>;

// The dependencies that an object keeps for its plug-in, as a member of the object.
class StoredDependencies {
public:
    void Serialize(Archive& ar); // under "PluginDependencyMap"; nothing when it is empty
    void Serialize(Archive& ar, const ORX::ORXUnknownRef& inPlugin); // writes those of the plug-in, if it has its own

    PluginDependencyMap map;

private:
    void TakeItems();

    std::vector<DependencyRef> mItems; // while a file is read
};

void RegisterDependencyClass();

} // namespace BE
