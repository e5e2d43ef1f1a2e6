#pragma once
#include "BE/Component/IComponent.h"
#include "BE/Editing.h"

namespace Recipes {

std::vector<BE::IAudioTrackRef> TracksOf(const BE::ISequenceRef& inFilm); // submixes and the master track, too

// All that a hand can move on a track. Automation are the moves that have been recorded.
std::vector<BE::IComponentParamRef> ControlsOf(const BE::IAudioTrackRef& inTrack);

} // namespace Recipes
