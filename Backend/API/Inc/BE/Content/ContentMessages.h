#pragma once
#include "BE/Content/IContent.h"
#include "BE/Core/ChangeMessages.h"
#include "BE/Media/IMedia.h"

namespace BE {

// What is seen or heard changed; info is everything else.
struct ContentChangedMessage : RangeChangeMessage<ContentChangedMessage, IContentRef> {
    using Base::Base;
};
struct ContentInfoChangedMessage : ChangeMessage<ContentInfoChangedMessage, IContentRef> {
    using Base::Base;
};

// The sound of a sequence has been rendered.
struct SequenceSourceCompleteMessage : ChangeMessage<SequenceSourceCompleteMessage, IContentRef> {
    using Base::Base;
};

// Proxies stand in for media that are slow to play.
struct ProxyAddedToPoolMessage : ORX::MessageImpl<ProxyAddedToPoolMessage> {
    // What it stands in for. Every content hears the message, and nearly all can tell by this that they are not meant.
    kelcore::UTF16String filePath;
    ORX::UInt64 streamNumber = 0;
    kelcore::utility::Guid mediaType;
};
struct ProxyDeletedFromPoolMessage : ChangeMessage<ProxyDeletedFromPoolMessage, Deprecated::IMediaRef> {
    using Base::Base;
};

} // namespace BE
