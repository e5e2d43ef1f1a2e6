#pragma once
#include <stdexcept>
#include <string>

#include "ORX/Types.h"

namespace Recipes {

// An edit that cannot be right throws, and the film stays as it is. Tell the user what it expects:
//
// "room on all tracks": black would stay, or a clip would be covered. Mostly this is music. Lay the next piece of it on
// another track. Or lock its track for this edit: then the pictures move, but no music on this track. If people dance
// to it, link it with their shot instead (LinkRecording): all edits then cut both. If shots lie on the same track, cut
// the music where they are parted. If it is slides, name their track in mAlong. If it is cutaways that touch, group
// each with its shot.
//
// "shots that are not locked": their pictures or their sound would stay behind, and be out of step.
//
// "pictures that are linked with their sound": a plain overwrite has laid a picture over the middle of a shot. Cut the
// sound of the shot where its pictures go on, and link both.
inline void Expect(bool inIsSo, const std::string& inWhat)
{
    if (!inIsSo) throw std::runtime_error("Expected: " + inWhat);
}

inline void ExpectSuccess(ORX::Result inResult, const std::string& inWhat)
{
    Expect(ORX::ResultSucceeded(inResult), inWhat + ", but the result is " + std::to_string(inResult));
}

} // namespace Recipes
