#include "Media/MediaStreamOld.h"

#include <set>

#include "BE/Media/MediaMessages.h"
#include "Media/IRateFollower.h"

namespace BE {

Deprecated::IMediaRef MediaStreamOld::GetMedia() const
{
    return Deprecated::IMediaRef(ORX::LockedWeakReference(mOwner));
}

void MediaStreamOld::SetOwnerMedia(const Deprecated::IMediaRef& inMedia)
{
    mOwner = inMedia ? ORX::IWeakReferenceCapableRef(inMedia)->GetWeakReference() : nullptr;
}

void MediaStreamOld::CopyFrom(const MediaStreamOld& inSource)
{
    CopyPersistentProperties(inSource);
    mOwner = inSource.mOwner;
}

void MediaStreamOld::StretchClips(ITransaction& transaction, double inStretch)
{
    if (inStretch == 1.0) return;
    std::set<IRateFollowerRef> followers;
    for (const Node* const content : GetParents())
        for (const Node* const clip : content->GetParents())
            for (Node* const owner : clip->GetParents())
                if (const IRateFollowerRef follower{INodeRef(owner)}) followers.insert(follower);
    for (const IRateFollowerRef& follower : followers) follower->FollowRate(transaction, this, inStretch);
}

void MediaStreamOld::SendChanged() { SendMessage(Deprecated::MediaStreamChangedMessage(this)); }

} // namespace BE
