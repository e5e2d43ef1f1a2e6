#pragma once
#include "BE/Sequence/ISequence.h"

// Brings times onto the frames of a sequence. For kMediaType_Any a time stays as it is.
namespace BE {

// That of the audio for every type but video.
kelmediatypes::FrameRate GetTrackGroupFrameRate(const ISequenceRef& inSequence,
                                                const kelcore::utility::Guid& inMediaType);

// Toward zero, away from zero, and to the nearest frame.
kelmediatypes::TickTime AlignTimeToMediaFrame(const ISequenceRef& inSequence, kelmediatypes::TickTime inTime,
                                              const kelcore::utility::Guid& inMediaType);
kelmediatypes::TickTime AlignTimeToMediaFrameOutward(const ISequenceRef& inSequence, kelmediatypes::TickTime inTime,
                                                     const kelcore::utility::Guid& inMediaType);
kelmediatypes::TickTime RoundTimeToMediaFrame(const ISequenceRef& inSequence, kelmediatypes::TickTime inTime,
                                              const kelcore::utility::Guid& inMediaType);

// The offset that takes the anchor to the nearest frame of where it was to go, but not before zero.
kelmediatypes::TickTime AlignOffset(const ISequenceRef& inSequence, const kelmediatypes::TickTime& inAnchor,
                                    const kelmediatypes::TickTime& inOffset, const kelcore::utility::Guid& inMediaType);

// Half a frame goes away from zero. An invalid time stays; any other ends within the limits of time.
kelmediatypes::TickTime RoundTimeToNearestFrame(kelmediatypes::TickTime inTime, const kelmediatypes::FrameRate& inRate);

} // namespace BE
