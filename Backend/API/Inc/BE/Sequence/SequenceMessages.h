#pragma once
#include "BE/Core/ChangeMessages.h"
#include "BE/Sequence/ISequence.h"

namespace BE {

struct ChangedRange {
    kelmediatypes::TickTime start = kelmediatypes::kTime_Max, end = kelmediatypes::kTime_Min; // nothing changed
    bool operator==(const ChangedRange&) const = default;
};

// What changed on the audio tracks, and what on the video tracks.
template <class Self>
struct SequenceRangesMessage : ChangeMessage<Self, ISequenceRef> {
    using Base = SequenceRangesMessage;
    SequenceRangesMessage(ISequenceRef inSequence, const ChangedRange& inAudio, const ChangedRange& inVideo)
        : ChangeMessage<Self, ISequenceRef>(std::move(inSequence)), audio(inAudio), video(inVideo)
    {}
    ChangedRange audio, video;
};

// A window listens to both. A marker sends only the first, a link only the second, and most edits send both.
struct SequenceChangedMessage : SequenceRangesMessage<SequenceChangedMessage> {
    using Base::Base;
};
struct SequenceInfoChangedMessage : SequenceRangesMessage<SequenceInfoChangedMessage> {
    using Base::Base;
};

// A track was added or removed.
struct SequenceStructureChangedMessage : ChangeMessage<SequenceStructureChangedMessage, ISequenceRef> {
    using Base::Base;
};
struct SequenceNameChangedMessage : ChangeMessage<SequenceNameChangedMessage, ISequenceRef> {
    using Base::Base;
};

} // namespace BE
