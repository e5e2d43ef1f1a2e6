#include "RippleWithAll.h"

#include <algorithm>

#include "Automation.h"
#include "Clips.h"
#include "Expect.h"
#include "Songs.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// How long there is nothing between the pictures.
TickTime GetBlack(const ISequenceRef& inSequence)
{
    TickTime black, end;
    for (const ITrackItemRef& shot : ShotsOf(inSequence)) {
        black += shot->GetStart() - end;
        end = shot->GetEnd();
    }
    return black;
}

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip. What is seen of the shot
// behind it has no link with that, and would move alone.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom)) {
        if (sound->GetMediaType() != kMediaType_Audio) continue;
        for (const ITrackItemRef& shot : ShotsOf(inSequence))
            if (shot->GetEnd() > inFrom && shot->GetStart() < sound->GetEnd() && !IClipTrackItemRef(shot)->IsLinked())
                Expect(!AreOneShot(inSequence, sound, shot), "pictures that are linked with their sound");
    }
}

} // namespace

IActionRef MakeRoom(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TrackTargets cutNoOtherTracks{{kMediaType_Audio, {}}};
    return ISequenceEditorRef(inSequence)
        ->CreateInsertActionForTargets(inStart, inEnd, cutNoOtherTracks, kMediaType_Video);
}

void RippleWithAll::Commit(ITransaction& transaction) const
{
    Change change = mChange.value_or(Change{mFrom, mFrom, kTime_Zero});
    ExpectUnlockedShots(mSequence, change.start);
    ExpectOwnSound(mSequence, mFrom);
    const std::vector<Companion> companions =
        LiftCompanions(transaction, mSequence, ClipsOf(mSequence, mChange ? change.start : kTime_Zero, change.end));
    std::vector<Songs> songs;
    if (mChange) songs = LiftSongs(transaction, mSequence, change);

    const ITrackRef pictures(mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const TickTime end = pictures->GetEnd(), endOfAll = mSequence->GetEnd(), black = GetBlack(mSequence);
    transaction.AddAction(mRipple); // what throws behind it takes it back
    const TickTime growth = pictures->GetEnd() - end;
    const bool closesUp = (!mChange || growth <= change.shift) && GetBlack(mSequence) <= black;
    Expect(closesUp || mIsBlackWanted || mFrom > end, // behind the film a new clip may lie anywhere
           growth > kTime_Zero ? "pictures on the lowest track, or an overwrite"
                               : "room for the speech that follows, and on tracks without a sync lock");

    if (!mChange) {
        change.shift = growth != kTime_Zero ? growth : mSequence->GetEnd() - endOfAll; // in a film of sound alone
        change.start = std::min(mFrom, mFrom + change.shift);
    }
    LandSongs(transaction, mSequence, songs, change);
    MoveNotes(transaction, mSequence, change);
    LandCompanions(transaction, mSequence, companions, change);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
