#pragma once
#include "BE/Component/IComponent.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "Document.h"

// The mixer of a film.

BE::IAudioTrackGroupRef MixerOf(const BE::ISequenceRef& inFilm);
std::vector<BE::IAudioTrackRef> TracksOf(const BE::ISequenceRef& inFilm); // submixes and the master track, too
std::vector<BE::IComponentRef> EffectsOf(const ORX::ORXUnknownRef& inTrackOrClip);
std::vector<BE::IComponentParamRef> ControlsOf(const BE::IAudioTrackRef& inTrack); // all that a hand can move

bool IsMutedByFader(const BE::IAudioTrackRef& inTrack);

BE::IActionRef SetLevel(const BE::IComponentParamRef& inControl, float inLevel);

// What hands have moved becomes automation, as one step of undo: when the playback stops, and before if you like. The
// player still has to be there.
void KeepRides(Document& ioDocument, const BE::ISequenceRef& inFilm);
