#pragma once
#include "BE/Component/IComponentChain.h"

// The effects of a clip, Opacity and Motion first, or those of an audio track, with its fader and its sends.
BE::IComponentChainRef ChainOf(const ORX::ORXUnknownRef& inClipOrTrack);
std::vector<BE::IComponentRef> EffectsOf(const ORX::ORXUnknownRef& inClipOrTrack);
