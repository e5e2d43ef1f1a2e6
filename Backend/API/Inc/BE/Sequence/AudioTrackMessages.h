#pragma once
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Core/ChangeMessages.h"
#include "BE/Sequence/IAudioTrack.h"
#include "BE/Sequence/IAudioTrackGroup.h"

namespace BE {

// The track plays into another one.
struct AudioTrackAssignedMessage : ChangeMessage<AudioTrackAssignedMessage, IAudioTrackRef> {
    using Base::Base;
};
// Submixes came or went.
struct AudioTrackGroupStructureChangedMessage
    : ChangeMessage<AudioTrackGroupStructureChangedMessage, IAudioTrackGroupRef> {
    using Base::Base;
};
// The sound of a track has been rendered.
struct AudioClipTrackSourceCompleteMessage : ChangeMessage<AudioClipTrackSourceCompleteMessage, IAudioRenderableRef> {
    using Base::Base;
};

} // namespace BE
