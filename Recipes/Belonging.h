#pragma once
#include "BE/Editing.h"

namespace Recipes {

// A picture on the lowest track, with what is linked to it. So is speech that has lost its picture: it is in the group
// of its shot, on the lowest track of sound, or beside more of it. Music there has footage without pictures.
bool IsOfShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// Or a companion. Music belongs to no shot, and neither does narration in no group.
bool BelongsToShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
bool IsCompanion(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
bool IsDing(const BE::ITrackItemRef& inClip);                                      // a sound alone, of a second or less
bool IsVoice(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // a companion, and no ding
bool IsSubtitle(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // on a muted track
bool IsHeard(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // a voice or speech, and not muted

// What a title keeps to: the photo or the close-up below it, or the words whose subtitle it is. A photo keeps to
// itself, and so does a title over many shots.
BE::ITrackItemRef FindPhoto(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// A photo without a voice, for one. A gap is none. A shot speaks if it has sound of its own.
bool IsSilent(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture);
bool Speaks(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inPicture);

// The first picture beside a cut that has sound, or a gap. One speaker can go on across silent pictures: an edit that
// makes these longer would make him pause.
BE::ITrackItemRef FindSpeaker(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inCut,
                              BE::SequenceTrimType inSide);
bool SpeaksOn(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime);

// Throws if pictures go on at the time without a link to their sound. What moves the film would tear them apart.
void ExpectOwnSound(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inFrom);

bool MovesWithFilm(const BE::ITrackRef& inTrack); // if it is not locked, and has a sync lock

} // namespace Recipes
