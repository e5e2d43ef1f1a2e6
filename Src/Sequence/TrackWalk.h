#pragma once
#include <functional>

#include "BE/Sequence/TrackTargets.h"
#include "Core/TimeSpan.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Sequence.h"

// The ways in which edits choose their tracks. Tracks come by media type in the order of the sequence, then by index,
// and each comes once.
namespace BE {

using ClipTracks = std::vector<ClipTrackRef>;
using ClipItems = std::vector<ClipTrackItemRef>;

bool HasTrackItems(const Sequence& inSequence, const kelcore::utility::Guid& inMediaType);
// Whose frames an edit of all tracks keeps to: those of the video while there is any, else those of the given type.
kelcore::utility::Guid GetEditGrid(const Sequence& inSequence,
                                   const kelcore::utility::Guid& inOtherwise = kMediaType_Any);

ClipTrackRef GetTrack(const Sequence& inSequence, const kelcore::utility::Guid& inMediaType, ORX::UInt64 inIndex);
ClipTracks GetUnlockedTracks(const Sequence& inSequence);
ClipTracks GetUnlockedTracks(const Sequence& inSequence, const TrackTargets& inTargets);
TrackTargets TargetUnlockedTracks(const Sequence& inSequence);

// The tracks that the clips of a group name, whether they lie on them or not.
ClipTracks GetTracksOf(const Sequence& inSequence, const TrackItemGroup& inGroup);

// Hands each of those tracks its clips in the order of the group, each once. It sorts them out before the first call.
void ForEachTrack(const Sequence& inSequence, const TrackItemGroup& inGroup,
                  const std::function<void(ClipTrack&, const ClipItems&)>& inFunction);

// For video the range grows to whole frames.
TimeSpan RangeOn(const Sequence& inSequence, const kelcore::utility::Guid& inMediaType,
                 const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);

} // namespace BE
