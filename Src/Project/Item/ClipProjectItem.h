/*
 * Puts a master clip into the project tree as an item. The clip gives the item its name and is its
 * one child node, so GetName and GetChildren both go to mMasterClip. Renaming, cloning and the
 * passes over the project are overridden here, too, since they concern the clip as well as the
 * item.
 */
#pragma once
#include "BE/Project/IClipProjectItem.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Project/Item/ProjectItemActions.h"

namespace BE {

// Owns a master clip, and tells of its changes as of its own.
class ClipProjectItem final : public IClipProjectItem,
                              public ProjectItem,
                              public ProjectItemActions,
                              public Stored<ClipProjectItem> {
    ORX_BROKERED_OBJECT(ClipProjectItem, ProjectItem, IClipProjectItem, ProjectItemActions, StoredObject)
public:
    static constexpr StoredClass kClass{kClipProjectItemClassID, "ClipProjectItem", 1};

    static IProjectItemRef Create(const IMasterClipRef& inMasterClip);
    // Sets no clip: mMasterClip starts out empty and must be filled before GetName is called.
    // ProjectItem stands before ProjectItemActions among the bases, so it is already built when
    // AsItem hands it on.
    explicit ClipProjectItem(kelcore::UTF16String inName = {})
        : ProjectItem(std::move(inName)), ProjectItemActions(AsItem())
    {}
    ~ClipProjectItem() override;

    IMasterClipRef GetMasterClip() const override { return mMasterClip; }
    ProjectItemType GetType() const override { return kProjectItemType_Clip; }
    // Passes over the name that ProjectItem stores, so ProjectItem::SetName alone does not change
    // what is answered here.
    kelcore::UTF16String GetName() const override { return mMasterClip->GetName(); }
    IProjectItemRef Clone() override;
    IActionRef CreateRenameItemAction(const kelcore::UTF16String& inNewName) override;

    void PreProcess(PreProcessContext& ioContext) override;
    // The flag makes no difference, as the clip is owned and belongs in either answer.
    void GetChildren(bool, NodeList& ioChildren) const override { ioChildren.emplace_back(mMasterClip); }
    void Serialize(Archive& ar) override;

private:
    void Own(const IMasterClipRef& inMasterClip);
    void ReleaseDisc() const;
    void PostProcessContents(PostProcessContext& ioContext) override;
    void PostLoadContents(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    IMasterClipRef mMasterClip;
};

} // namespace BE
