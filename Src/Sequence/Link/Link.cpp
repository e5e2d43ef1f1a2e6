/*
 * Makes new Link instances, filled from a list of items or copied from another group's content.
 */
#include "Sequence/Link.h"

namespace BE {

LinkRef Link::Create(const Items& inItems)
{
    const auto link = ORX::NewInstance<Link>();
    link->AddItems(inItems);
    return link;
}

LinkRef Link::CreateCopy(const TrackItemGroup& inSource)
{
    const auto link = ORX::NewInstance<Link>();
    link->CopyFrom(inSource);
    return link;
}

} // namespace BE
