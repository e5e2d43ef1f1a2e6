#pragma once
#include <functional>
#include <optional>

#include "BE/Editing.h"

// Titles and sounds that the user has grouped with a shot: a ding, a beep over a word, a name. They go where the shot
// goes. Each stays on the picture on which it begins, also if it rings on over the cut. A sound is deleted with this
// picture, and a title when it has lost all of its shot. One that begins before its shot stays at the start of that,
// and is deleted with the whole shot. One that lies within its shot is trimmed with it. After a slip or a roll they
// stay as they are. What is in no group, and runs across a cut, stays whole, like music.
//
// Execute this when the user has placed such a clip, or has dragged it to another shot. Its shot is the one on which it
// begins. If it begins before its shot, as a sentence can, execute ISequenceEditor::CreateGroupAction in place of this.
struct GroupWithShot {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mClip;

    void Commit(BE::ITransaction& transaction) const;
};

// All recipes that move the film keep to this. In an edit of your own, first lift these clips, then move the film, and
// at last land them. The function tells where a time of the film lies now, or nothing if its picture is deleted.
struct Companion {
    BE::ITrackItemRef mClip;
    kelmediatypes::TickTime mStart;
    kelmediatypes::TickTime mFirst, mLast; // on these pictures it can begin
    bool mIsWithinShot;                    // a title that ends with its shot at the latest
};
std::vector<Companion> LiftCompanions(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence);
void LandCompanions(
    BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const std::vector<Companion>& inCompanions,
    const std::function<std::optional<kelmediatypes::TickTime>(const kelmediatypes::TickTime&)>& inFind);

// Whether it is a clip of a shot, or a companion. Music belongs to none, and neither does narration in no group.
bool BelongsToShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
bool IsCompanion(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
