#pragma once
#include "BE/Editing.h"

namespace Recipes {

// The clip on the lowest track, or a gap. Before the film there is neither.
BE::ITrackItemRef PictureAt(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime);

// On all tracks; or only those that are seen or heard between two times, or run across one.
BE::ITrackItemGroup::Items ClipsOf(const BE::ISequenceRef& inSequence,
                                   const kelmediatypes::TickTime& inStart = kelmediatypes::kTime_Zero,
                                   const kelmediatypes::TickTime& inEnd = kelmediatypes::kTime_Max);
BE::ITrackItemGroup::Items ItemsOf(const ORX::ORXUnknownRef& inSelection); // or of a link or a group, if there is one
BE::ITrackItemGroup::Items ShotsOf(const ORX::ORXUnknownRef& inFilmOrSelection); // their pictures on the lowest track

BE::IClipRef ClipOf(const BE::ITrackItemRef& inItem); // its points and its speed
BE::IMasterClipRef FootageOf(const BE::ITrackItemRef& inItem);
bool IsStill(const BE::IMasterClipRef& inFootage); // a photo or a title
bool Hides(const BE::ITrackItemRef& inClip);       // a picture, and no title
std::string NameOf(const BE::ITrackItemRef& inItem);
BE::ITrackRef TrackOf(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inItem);
bool IsThere(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inItem); // or an edit has deleted it
kelmediatypes::TickTime GetShared(const BE::ITrackItemRef& inItem, const kelmediatypes::TickTime& inStart,
                                  const kelmediatypes::TickTime& inEnd); // how much of it lies between both
kelmediatypes::TickTime EdgeOf(const BE::ITrackItemRef& inItem, BE::SequenceTrimType inSide);
kelmediatypes::TickTime FindRest(const BE::ITrackItemRef& inItem); // how much longer it could be
BE::ITrackItemRef ItemBeside(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inItem,
                             BE::SequenceTrimType inSide); // the next one on its track, or the one before

// Whether they play the same footage, and do so in step: two pieces of a shot that was cut, or a picture and its sound.
bool HaveOneSource(const BE::ITrackItemRef& inClip, const BE::ITrackItemRef& inOther); // a gap has none
bool AreOneShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip, const BE::ITrackItemRef& inOther);

// With what is linked.
void CutTracks(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence,
               const std::vector<BE::ITrackRef>& inTracks, const kelmediatypes::TickTime& inTime);

void ExpectUnlocked(const BE::ISequenceRef& inSequence, const BE::ITrackItemGroup::Items& inClips);

// A clip alone, a picture with its sound, or all that is grouped with them. For a drag take SelectClip.
BE::ITrackItemSelectionRef SelectOne(const BE::ITrackItemRef& inItem);
BE::ITrackItemSelectionRef SelectShot(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip); // linked
BE::ITrackItemSelectionRef SelectGroup(const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);
void LeaveGroup(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const BE::ITrackItemRef& inClip);

} // namespace Recipes
