#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Media/IMedia.h"
#include "BE/Media/IMediaStream.h"
#include "BE/Stream/IMediaStream.h"

namespace BE {

namespace Deprecated {
struct MediaChangedMessage : ChangeMessage<MediaChangedMessage, IMediaRef> {
    using Base::Base;
};
struct MediaOfflineMessage : ChangeMessage<MediaOfflineMessage, IMediaRef> {
    using Base::Base;
};
struct MediaOnlineMessage : ChangeMessage<MediaOnlineMessage, IMediaRef> {
    using Base::Base;
};
struct MediaPropertiesChangedMessage : ChangeMessage<MediaPropertiesChangedMessage, IMediaRef> {
    using Base::Base;
};
struct MediaStreamChangedMessage : ChangeMessage<MediaStreamChangedMessage, IMediaStreamRef> {
    using Base::Base;
};
} // namespace Deprecated

struct MediaStreamChangedMessage : ChangeMessage<MediaStreamChangedMessage, IMediaStreamRef> {
    using Base::Base;
};

// Rendered sound is gone from the disk.
struct AllPreviewFilesDeletedMessage : ORX::MessageImpl<AllPreviewFilesDeletedMessage> {};

} // namespace BE
