/*
 * Keeps what project items share: a stored name, a parent and a link in the node tree. Attach and
 * Detach look after the parent and the link together, and GetPath and Contains follow the parents
 * upwards. PostProcess and PostLoad let an item through once for a given context and then call the
 * hook that derived classes fill.
 */
#include "Project/Item/ProjectItem.h"

#include "BE/Project/ProjectMessages.h"
#include "Core/Archive.h"
#include "Core/PostProcessContext.h"

namespace BE {

ProjectItem::ProjectItem(kelcore::UTF16String inName) : Node("ProjectItem"), mName(std::move(inName))
{
    RegenerateUniqueID();
}

kelcore::UTF16String ProjectItem::GetPath() const
{
    // Climbs until an item has no parent or answers for itself, as the root bin does: clip C in
    // bin B under root P gives \P\B\C.
    return mParent ? mParent->GetPath() + u"\\" + GetName() : GetName();
}

bool ProjectItem::Contains(const IProjectItemRef& inItem) const
{
    // Begins with the item itself, so an item contains itself. A null item gives false.
    for (IProjectItemRef item = inItem; item; item = item->GetParent())
        if (item.Get() == this) return true;
    return false;
}

void ProjectItem::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(IProjectItemRef(this))) PostProcessContents(ioContext);
}

void ProjectItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    // Marked before the ID is touched, so an item that is reached twice does not get a second new
    // ID.
    if (ioContext.MarkVisitedAndStep(IProjectItemRef(this))) return;
    // The root keeps its ID in every load mode.
    if (GetType() != kProjectItemType_Root && inLoadSupport->GetLoadMode() != kLoadMode_KeepIDs) RegenerateUniqueID();
    PostLoadContents(inLoadSupport, ioContext);
}

void ProjectItem::SetName(const kelcore::UTF16String& inName)
{
    mName = inName;
    SendMessage(ProjectItemRenamedMessage(this));
}

void ProjectItem::Attach(Node& ioHolder, IProjectItem* inParent)
{
    ioHolder.AddChild(this, false);
    mParent = inParent;
}

void ProjectItem::Detach(Node& ioHolder, const IProjectItem* inParent)
{
    // If the item has meanwhile gone to another parent, that one stays.
    if (mParent == inParent) mParent = nullptr;
    ioHolder.RemoveChild(this);
}

void ProjectItem::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("ProjectItem", 1);
    ar.Value("Name", mName);
    Node::SerializePart(ar);
}

void ProjectItem::CopyProjectItemPart(const ProjectItem& inSource)
{
    CopyPersistentProperties(inSource);
    mName = inSource.mName;
}

} // namespace BE
