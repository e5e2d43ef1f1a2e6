#include "Media/MediaStreamOld.h"

#include "BE/Media/MediaMessages.h"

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

void MediaStreamOld::SendChanged() { SendMessage(Deprecated::MediaStreamChangedMessage(this)); }

} // namespace BE
