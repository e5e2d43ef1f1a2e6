#pragma once
#include "BE/Component/IFilterPreset.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"

namespace BE {

class FilterPreset final : public IFilterPreset,
                           public IFilterPresetEditor,
                           public NodeWithNoChildren,
                           public Stored<FilterPreset> {
    ORX_OBJECT(FilterPreset, IFilterPreset, IFilterPresetEditor, StoredObject, NodeWithNoChildren, FilterPreset)
    ORX_INTERFACE_ID(FilterPreset, "974ab020-4fcc-4c14-bd1d-3d1f22082632")
    static constexpr StoredClass kClass{kFilterPresetClassID, "FilterPreset", 2, 1};

    FilterPreset() : NodeWithNoChildren("FilterPreset") {}

    struct Content {
        ORX::UInt32 type = kFilterPresetType_Scale;
        kelcore::utility::Guid mediaType;
        kelcore::UTF16String description, filterMatchName;
        Time anchorInPoint, anchorOutPoint;
        double speed = 1.0;
        IComponentRef component; // nobody else has it
    };
    void SetContent(const Content& inContent) { mContent = inContent; }

    ORX::UInt32 GetPresetType() const override { return mContent.type; }
    void SetPresetType(ORX::UInt32 inType) { mContent.type = inType; }
    IActionRef CreateSetTypeAction(ORX::UInt32 inType) override;
    kelcore::UTF16String GetDescription() const override { return mContent.description; }
    void SetDescription(const kelcore::UTF16String& inDescription) { mContent.description = inDescription; }
    IActionRef CreateSetDescriptionAction(const kelcore::UTF16String& inDescription) override;

    kelcore::utility::Guid GetMediaType() const override { return mContent.mediaType; }
    kelcore::UTF16String GetFilterMatchName() const override { return mContent.filterMatchName; }
    IComponentRef GetComponent() const override { return mContent.component; }
    Time GetFirstKeyframeTime() const override;
    Time GetLastKeyframeTime() const override;
    Time GetAnchorInPoint() const override { return mContent.anchorInPoint; }
    Time GetAnchorOutPoint() const override { return mContent.anchorOutPoint; }
    double GetSpeed() const override { return mContent.speed; }

    IFilterPresetRef Clone() override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport) override;
    void Serialize(Archive& ar) override;

private:
    Content mContent;
};

} // namespace BE
