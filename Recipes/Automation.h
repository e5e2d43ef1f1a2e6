#pragma once
#include "BE/Component/IComponent.h"
#include "BE/Editing.h"

namespace Recipes {

std::vector<BE::IAudioTrackRef> TracksOf(const BE::ISequenceRef& inFilm); // submixes and the master track, too

// All that a hand can move on a track. Automation are the moves that have been recorded.
std::vector<BE::IComponentParamRef> ControlsOf(const BE::IAudioTrackRef& inTrack);

// From a time on, it goes with the film. What stands inside a removed piece is removed, too.
void MoveAutomation(BE::ITransaction& transaction, const BE::IAudioTrackRef& inTrack,
                    const kelmediatypes::TickTime& inFrom, const kelmediatypes::TickTime& inShift);

// Two parts of a film change places, which meet at the cut.
void SwapAutomation(BE::ITransaction& transaction, const BE::IAudioTrackRef& inTrack,
                    const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inCut,
                    const kelmediatypes::TickTime& inEnd);

} // namespace Recipes
