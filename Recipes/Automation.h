#pragma once
#include "BE/Component/IComponent.h"
#include "Chapters.h"

namespace Recipes {

std::vector<BE::IAudioTrackRef> TracksOf(const BE::ISequenceRef& inFilm); // submixes and the master track, too

// All that a hand can move on a track. Automation are the moves that have been recorded.
std::vector<BE::IComponentParamRef> ControlsOf(const BE::IAudioTrackRef& inTrack);

// Goes with the film. What stands inside a removed piece is removed, too.
void MoveAutomation(BE::ITransaction& transaction, const BE::IAudioTrackRef& inTrack, const Change& inChange,
                    bool inComesIn); // something, with the level at its cut

} // namespace Recipes
