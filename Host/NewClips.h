#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItemSelection.h"

// New clips for a film, with the effects that every clip has. They lie on no track yet: Recipes/Place.h puts them
// there.

// Picture and sound, linked: the pictures of the film that begin between the marks. These lie within the footage. The
// picture alone is for a film whose sound is finished.
BE::ITrackItemSelectionRef TakePiece(const BE::ISequenceRef& inFilm, const BE::IMasterClipRef& inFootage,
                                     const kelmediatypes::TickTime& inIn, const kelmediatypes::TickTime& inOut,
                                     bool inIncludeSound = true);

// The sound alone, and exact to the sample: a piece, or what the user has marked.
BE::ITrackItemSelectionRef TakeSound(const BE::ISequenceRef& inFilm, const BE::IMasterClipRef& inFootage,
                                     const kelmediatypes::TickTime& inIn, const kelmediatypes::TickTime& inOut);
BE::ITrackItemSelectionRef TakeSound(const BE::ISequenceRef& inFilm, const BE::IMasterClipRef& inFootage);

// A photo or a title, as long as you want, and to the end of its last picture: no voice of this length outlasts it. Its
// source also goes on before its head, so the user can pull that out.
BE::ITrackItemSelectionRef TakeStill(const BE::ISequenceRef& inFilm, const BE::IMasterClipRef& inStill,
                                     const kelmediatypes::TickTime& inLength);
