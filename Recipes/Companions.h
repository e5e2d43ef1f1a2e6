#pragma once
#include "Belonging.h"
#include "Chapters.h"
#include "MoveInTime.h"

namespace Recipes {

// What belongs to the pictures of a film goes where these go: its notes and chapters, and what the user has grouped
// with a shot. The rest is like music.
//
// - Each end keeps to its picture. It goes when at most a quarter of these is left, and at most a second.
// - A title lasts as long as before, if its scene or its freeze does. One of up to six seconds that begins in the first
//   two of a speaker is his name. If his recording has no other title on that track, it goes on where he is seen next.
// - A subtitle stays on its words. It is a title on a muted track, which the host draws.
// - Photos and titles lie on both sides of what comes in, unless little is left on one.
// - A ding that begins or ends its shot still does. Any of its first two seconds stays with the rest of it.
// - A voice begins on the first of its pictures that is left, or as early before it as it did. It stays where only its
//   own pictures change places. If they get too short, it begins earlier, and the next voice waits for it. Where it
//   would come to tell of other pictures, an edit throws. It goes when none is left.
//
// Execute this when the user has placed such a clip over its pictures. It belongs to the shot under its middle, with
// the other pieces of that which it covers. Move does this itself.
struct GroupWithShot {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;

    void Commit(BE::ITransaction& transaction) const;
};

struct View { // one of several cameras can show somebody else
    BE::IMasterClipRef footage;
    int camera;
    bool operator==(const View&) const = default;
};

// All recipes that move the film keep to this. In an edit of your own, first lift these clips, then move the film, and
// at last land them, with the notes.
struct Companion {
    BE::ITrackItemRef mClip; // the picture of a title or a cutaway, or a sound
    kelmediatypes::TickTime mStart;
    std::vector<Fade> mFades = {};                      // such as dissolves between photos
    BE::ITrackItemRef mPhoto = {};                      // see FindPhoto
    BE::ITrackItemRef mHead = {}, mTail = {};           // the pictures with which it begins and ends
    View mShot = {};                                    // to which it belongs
    bool mIsName = false;                               // it can go on where he is seen next
    bool mHasOther = false;                             // in his recording, where somebody else speaks, too
    std::vector<View> mPictures = {};                   // seen below it, one by one
    kelmediatypes::TickTime mFrom = {}, mTo = {};       // its part of the photo, in times of its footage
    kelmediatypes::TickTime mBefore = {}, mBehind = {}; // how far it sticks out
};

constexpr kelmediatypes::TickTime kWithinDay(72'072.0); // farther, the film would have no room for what comes in
std::vector<Companion> LiftCompanions(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                      const BE::ITrackItemGroup::Items& inClips,
                                      const kelmediatypes::TickTime& inAway = kAway * 2); // others can wait nearer
void LandCompanions(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                    std::vector<Companion> inCompanions, const Change& inChange = {});
std::vector<Companion> LiftSubtitles(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
                                     const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);
void LandClip(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip,
              const BE::ITrackItemSelectionRef& inAll, const kelmediatypes::TickTime& inStart,
              const kelmediatypes::TickTime& inEnd);

// Its old shot can be gone.
void GroupAnew(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

// Throws, and tells by how much a sound is too long, and what it meets. Where an edit parts its pictures, a cut helps.
void ExpectRoom(const kelmediatypes::TickTime& inLength, const BE::ITrackItemRef& inSound, const std::string& inReason,
                const kelmediatypes::TickTime& inStart, const Change& inParting = {});
std::string TellTime(const kelmediatypes::TickTime& inTime); // 1:11

} // namespace Recipes
