#pragma once
#include "Sequence/TrackWalk.h"

// What holds for the length of an edit, or has to be put right after it.
namespace BE {

using EditBody = std::function<void()>;

// Links, groups and the own selection are in order again after the body, and after its undo.
void Sorted(ITransaction& transaction, const SequenceRef& inSequence, const EditBody& inBody);

// Those of the tracks that are not locked ripple along during the body, even if they otherwise don't.
void WithSyncLock(ITransaction& transaction, const SequenceRef& inSequence, const ClipTracks& inTracks,
                  const EditBody& inBody);

// Locks the tracks on which the selection has no clip until the body returns or throws. That is no step of the edit.
void WithUnselectedTracksLocked(const SequenceRef& inSequence, const ITrackItemGroupRef& inSelection,
                                const EditBody& inBody);

} // namespace BE
