#pragma once
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Project/IProjectItem.h"
#include "Core/Node.h"
#include "Core/UniqueSerializeableMixin.h"

namespace BE {

class PostProcessContext;
class PreProcessContext;

// The passes over a project, which each item hands on to what it holds.
struct IProjectItemPrivate : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectItemPrivate, "14439671-33BC-41F3-BC6D-81DF19093B22")
    virtual void PreProcess(PreProcessContext& ioContext) = 0;
    virtual void PostProcess(PostProcessContext& ioContext) = 0;
    virtual void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) = 0;
};
using IProjectItemPrivateRef = ORX::InterfaceRef<IProjectItemPrivate>;

// The base of all that can lie in a bin, and of the root bin.
class ProjectItem : public IProjectItem, public IProjectItemPrivate, public Node, public UniqueSerializeableMixin {
    ORX_PART(ProjectItem, IProjectItem, IProjectItemPrivate, Node, UniqueSerializeableMixin, ProjectItem)
    ORX_INTERFACE_ID(ProjectItem, "93F22D82-4665-48AF-BFCD-F27CC3487E6A")
    explicit ProjectItem(kelcore::UTF16String inName = {});

    kelcore::UTF16String GetName() const override { return mName; }
    kelcore::UTF16String GetPath() const override;
    IProjectItemRef GetParent() const override { return mParent; }
    bool Contains(const IProjectItemRef& inItem) const override;

    void PreProcess(PreProcessContext&) override {}
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void SetName(const kelcore::UTF16String& inName);

    // For whoever holds the item. The parent is null when the holder is no item; it is not counted.
    void Attach(Node& ioHolder, IProjectItem* inParent);
    void Detach(Node& ioHolder, const IProjectItem* inParent);

    void GetChildren(bool, NodeList&) const override {}
    void SerializePart(Archive& outer) override;

protected:
    ProjectItem& AsItem() { return *this; }
    void CopyProjectItemPart(const ProjectItem& inSource);

    // What a pass does when it meets the item for the first time.
    virtual void PostProcessContents(PostProcessContext&) {}
    virtual void PostLoadContents(const IProjectLoadSupportRef&, PostProcessContext&) {}

private:
    kelcore::UTF16String mName;
    IProjectItem* mParent = nullptr;
};
using ProjectItemRef = ORX::InterfaceRef<ProjectItem>;

} // namespace BE
