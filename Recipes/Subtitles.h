#pragma once
#include "Words.h"

// Words become captions. A new one begins after a pause or the end of a sentence, and before the line gets too long.
Speeches MakeCaptions(const Speeches& inWords);

// Subtitle files count in milliseconds. The first picture that shows a subtitle is the nearest one.
ORX::SInt64 ToMilliseconds(const kelmediatypes::TickTime& inTime);
kelmediatypes::TickTime ToPicture(ORX::SInt64 inMilliseconds, const kelmediatypes::FrameRate& inRate);
std::string WriteSubtitles(const Speeches& inCaptions); // the text of an SRT file

// Subtitles that the user moves, trims and cuts by hand are clips on a track of their own. The text is a value of the
// clip: see SetTitle.
Speeches ListSubtitles(const BE::ITrackRef& inTrack);
bool HoldsOnlySubtitles(const BE::ITrackRef& inTrack); // so nothing is lost when the track is muted

// Those that are seen in a clip of another sequence, which plays the film of the track, with the times of that
// sequence. A clip that plays backwards has none.
Speeches ListSubtitles(const BE::ITrackRef& inTrack, const BE::ITrackItemRef& inClip);

// A subtitle that an edit has halved still shows all of its text, also the words that are gone. These are the subtitles
// that have another length or text than before the edit, so that the user can correct them.
Speeches ListChangedSubtitles(Speeches inBefore, const BE::ITrackRef& inTrack);

bool HasNoFile(const BE::ITrackItemRef& inClip); // as a title or a subtitle
