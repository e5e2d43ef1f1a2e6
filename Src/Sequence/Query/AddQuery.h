#pragma once
#include "Sequence/Sequence.h"

// Where items land that are added or moved. The queries and the actions both ask here.
namespace BE {

// No edit that a query approves makes a sequence longer than a day.
inline constexpr auto kMaxSequenceTime = kelmediatypes::TickTime::TicksToTime(86400 * kelmediatypes::kTicksPerSecond);

// Brings the first item onto a frame, and not before zero. Sound that leads pictures moves by whole frames instead.
kelmediatypes::TickTime AlignStartOffset(const SequenceRef& inSequence, const TrackItemGroup& inSelection,
                                         const kelmediatypes::TickTime& inOffset,
                                         const kelcore::utility::Guid& inMediaType);

// The same for items that are fitted to the frames when they land. Of pictures that do not lie on those of the sequence
// the first item is brought onto a frame in any case: the others are fitted from there.
kelmediatypes::TickTime AlignAddOffset(const SequenceRef& inSequence, const TrackItemGroup& inSelection,
                                       const kelmediatypes::TickTime& inOffset,
                                       const kelcore::utility::Guid& inMediaType);

// For the items of one media type, if there are any. The lowest goes no lower than the first track.
TrackIndexMap MapTracks(const SequenceRef& inSequence, const TrackItemSelectionRef& inSelection,
                        const kelcore::utility::Guid& inMediaType, ORX::SInt64 inTrackOffset);

} // namespace BE
