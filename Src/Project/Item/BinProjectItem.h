#pragma once
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Project/Item/Bin.h"
#include "Project/Item/ProjectItemActions.h"

namespace BE {

class BinProjectItem final : public Bin, public ProjectItemActions, public Stored<BinProjectItem> {
    ORX_BROKERED_OBJECT(BinProjectItem, Bin, ProjectItemActions, StoredObject)
public:
    static constexpr StoredClass kClass{kBinProjectItemClassID, "BinProjectItem", 1, 0, true};

    explicit BinProjectItem(kelcore::UTF16String inName = {}) : Bin(std::move(inName)), ProjectItemActions(AsItem()) {}

    ProjectItemType GetType() const override { return kProjectItemType_Bin; }
    IProjectItemRef Clone() override { return CloneAs<BinProjectItem>(); }
    void Serialize(Archive& ar) override { SerializeBin(ar); }
};

} // namespace BE
