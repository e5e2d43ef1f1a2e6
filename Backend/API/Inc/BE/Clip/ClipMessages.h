#pragma once
#include "BE/Clip/IChildClip.h"
#include "BE/Clip/IClip.h"
#include "BE/Clip/IMasterClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Core/ChangeMessages.h"

namespace BE {

struct ClipChangedMessage : RangeChangeMessage<ClipChangedMessage, IClipRef> {
    using Base::Base;
};
struct ClipInfoChangedMessage : ChangeMessage<ClipInfoChangedMessage, IClipRef> {
    using Base::Base;
};
struct AudioClipChannelsChangedMessage : ChangeMessage<AudioClipChannelsChangedMessage, IClipRef> {
    using Base::Base;
};
struct VideoClipPosterFrameChangedMessage : ChangeMessage<VideoClipPosterFrameChangedMessage, IVideoClipRef> {
    using Base::Base;
};

struct ChildClipChangedMessage : RangeChangeMessage<ChildClipChangedMessage, IChildClipRef> {
    using Base::Base;
};
struct ChildClipInfoChangedMessage : ChangeMessage<ChildClipInfoChangedMessage, IChildClipRef> {
    using Base::Base;
};

struct MasterClipNameChangedMessage : ChangeMessage<MasterClipNameChangedMessage, IMasterClipRef> {
    using Base::Base;
};
struct MasterClipClipChangedMessage : ChangeMessage<MasterClipClipChangedMessage, IMasterClipRef> {
    using Base::Base;
};
struct MasterClipLoggingInfoChangedMessage : ChangeMessage<MasterClipLoggingInfoChangedMessage, IMasterClipRef> {
    using Base::Base;
};
struct MasterClipCaptureSettingsChangedMessage
    : ChangeMessage<MasterClipCaptureSettingsChangedMessage, IMasterClipRef> {
    using Base::Base;
};

} // namespace BE
