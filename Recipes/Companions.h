#pragma once
#include <functional>
#include <optional>

#include "BE/Marker/IMarker.h"
#include "MoveInTime.h"

namespace Recipes {

// What belongs to the pictures of a film goes where these go: its notes and chapters, and what the user has grouped
// with a shot. The rest is like music.
//
// - A title lasts as long as before, if its shot does. It goes when less than a quarter of its pictures is left.
// - A photo or a close-up over a shot hides no more than it hid. A title on it goes along. Several are subtitles, and
//   keep to their words, and so do arrows on a photo.
// - These, and a title of more than eight seconds, lie on both sides of what comes in.
// - A ding that begins or ends its shot still does.
// - A voice begins on the first of its pictures that is left, or as early before it as it did. It stays where they only
//   change places. If they get too short, it begins earlier, and the next voice waits for it. Where it would come to
//   tell of other pictures, an edit throws. It goes when none is left.
//
// Execute this when the user has placed such a clip over its pictures. A ding belongs to the shot on which it begins.
// What lasts longer than a second belongs to the one under its middle, with the other pieces of that, and a voice to
// all pictures that carry a quarter of it. Move does this itself.
struct GroupWithShot {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;

    void Commit(BE::ITransaction& transaction) const;
};

// Where the pictures of a film lie after an edit. Those before the start have not moved, and all from the end on have
// moved as far. Those between both are gone, unless the function tells their place.
struct Change {
    kelmediatypes::TickTime start, end, shift;
    std::function<std::optional<kelmediatypes::TickTime>(const kelmediatypes::TickTime&)> find = {};
    kelmediatypes::TickTime movedFrom = {}, movedTo = {}; // the part that goes to another place

    std::optional<kelmediatypes::TickTime> operator()(const kelmediatypes::TickTime& inTime) const
    {
        if (inTime < start) return inTime;
        if (inTime >= end) return inTime + shift;
        return find ? find(inTime) : std::nullopt;
    }
};

// All recipes that move the film keep to this. In an edit of your own, first lift these clips, then move the film, and
// at last land them, with the notes.
struct Companion {
    BE::ITrackItemRef mClip;                      // the picture of a title or a cutaway, or a sound
    kelmediatypes::TickTime mStart, mFirst, mEnd; // where it begins, and where its pictures begin and end
    std::vector<Fade> mFades = {};                // such as dissolves between photos
    struct Below {
        BE::ITrackItemRef clip;
        kelmediatypes::TickTime start, end;
        BE::ITrackItemRef rest;            // of the same shot, where it was cut
    } mShot = {}, mLast = {}, mPhoto = {}; // under its beginning, its end, and all of a title; or the photo itself
};

std::vector<Companion> LiftCompanions(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                      const BE::ITrackItemGroup::Items& inClips);
void LandCompanions(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                    std::vector<Companion> inCompanions, const Change& inChange);
void LandClip(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip,
              const BE::ITrackItemSelectionRef& inAll, const kelmediatypes::TickTime& inStart,
              const kelmediatypes::TickTime& inEnd);
void TrimTitle(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inTitle,
               const kelmediatypes::TickTime& inHead, const kelmediatypes::TickTime& inTail);
bool IsChapter(const BE::IMarkerRef& inNote);
kelmediatypes::TickTime FindChapter(const BE::ISequenceRef& inSequence,
                                    const kelmediatypes::TickTime& inTime); // that begins there, or next
void MoveNote(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::IMarkerRef& inNote,
              const kelmediatypes::TickTime& inWish); // or the next picture that has none
void MoveNotes(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Change& inChange);

// A picture on the lowest track, with what is linked to it. So is speech that has lost its picture: it is in the group
// of its shot, on the lowest track of sound, or beside more of it. Music there has footage without pictures.
bool IsOfShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// Or a companion. Music belongs to no shot, and neither does narration in no group.
bool BelongsToShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
bool IsCompanion(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
bool IsDing(const BE::ITrackItemRef& inClip);                                      // a sound of a second, or less
bool IsVoice(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // a companion, and no ding
bool IsHeard(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // a voice or speech, and not muted

// What a title keeps to: the photo or the close-up below it, or the voice whose subtitle it is. A photo keeps to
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

// Throws, and tells by how much a sound is too long, and what it meets where.
void ExpectRoom(const kelmediatypes::TickTime& inLength, const BE::ITrackItemRef& inSound, const std::string& inReason,
                const kelmediatypes::TickTime& inPlace);

bool MovesWithFilm(const BE::ITrackRef& inTrack); // if it is not locked, and has a sync lock

} // namespace Recipes
