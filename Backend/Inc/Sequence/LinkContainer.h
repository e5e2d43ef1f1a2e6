#pragma once
#include "Sequence/Link.h"

namespace BE {

// The links of a sequence, of a selection or of a group. Each has two items or more, and is in no other container.
class LinkContainer : public ORX::ORXUnknown {
    ORX_OBJECT(LinkContainer, LinkContainer, ORX::ORXUnknown)
    ORX_INTERFACE_ID(LinkContainer, "6d9037b5-f94c-451a-974e-990edc5bdc08")

    explicit LinkContainer(ItemHolder* inOwner = nullptr) : mLinks(inOwner) {}

    static bool CompareByFirstItem(const TrackItemGroupRef& a, const TrackItemGroupRef& b);

    ORX::ORXUnknownRef GetSelfReference() { return ORX::InterfaceRef<LinkContainer>(this); } // the owner as a whole

    std::size_t GetLinkCount() const { return mLinks.GetCount(); }
    void GetLinks(std::vector<LinkRef>& outLinks) const { outLinks = GetLinks(); }
    std::vector<LinkRef> GetLinks() const { return mLinks.GetSorted<Link>(); } // sorts: not for every edit

    // The link of a clip item, or of the one that is held at its place; the last of several; or an empty reference.
    LinkRef FindLink(const ITrackItemRef& inItem) const;

    void AddLink(const LinkRef& inLink);
    void RemoveLink(const LinkRef& inLink);          // that very object, or else the first that starts like it
    void MergeLink(const TrackItemGroupRef& inLink); // into the link of its first item, or into a new one
    void ClearLinks() { mLinks.Clear(); }
    void SortLinks() { mLinks.SortUnsorted(); }
    void RemoveFromLinks(const ITrackItemRef& inItem); // here and below, a link goes with its last but one item
    void RemoveFromLinksIf(const TrackItemFilter& inFilter);
    void RemoveFromLinksOf(const ITrackItemRef& inItem,
                           const TrackItemFilter& inFilter); // it, and all others that pass
    void RemoveUnattachedLinks();
    void CopyLinksFrom(const LinkContainer& inSource);
    void RemapItems(const TrackItemGroup& inCounterparts);

    IActionRef CreateAddLinkAction(const LinkRef& inLink);
    IActionRef CreateRemoveLinkAction(const LinkRef& inLink);
    IActionRef CreateRemoveUnattachedLinksAction();
    HolderList& GetLinkList() { return mLinks; }

    void SerializePart(Archive& outer);

protected:
    // The item that a copy stands for, or an empty reference. An owner that knows its items does better than a search.
    virtual ITrackItemRef FindOriginal(const ITrackItemRef& inItem) const { return mLinks.FindItem(inItem); }

    ItemHolder* FindHolder(const HolderList& inList, const ITrackItemRef& inItem) const;

private:
    HolderList mLinks;
    std::vector<LinkRef> mLinksRead;
};
using LinkContainerRef = ORX::InterfaceRef<LinkContainer>;

} // namespace BE
