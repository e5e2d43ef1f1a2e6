#include "RippleWithAll.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"
#include "Expect.h"
#include "Fades.h"
#include "Music.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// Answers how far the pictures have moved, or the sound of a film without any.
TickTime MoveFilm(ITransaction& transaction, const RippleWithAll& inEdit)
{
    const ISequenceRef& film = inEdit.mSequence;
    const ITrackRef pictures(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const auto getBlack = [&] {
        TickTime black = pictures->GetEnd();
        for (const ITrackItemRef& shot : ShotsOf(film)) black -= shot->GetDuration();
        return black;
    };
    const TickTime end = pictures->GetEnd(), endOfAll = film->GetEnd(), black = getBlack();
    transaction.AddAction(inEdit.mRipple); // what throws behind it takes it back
    const TickTime growth = pictures->GetEnd() - end;
    Expect(getBlack() <= black || inEdit.mIsBlackWanted,
           growth > kTime_Zero ? "pictures on the lowest track, or an overwrite" : "room for the speech that follows");
    return growth != kTime_Zero ? growth : film->GetEnd() - endOfAll;
}

} // namespace

IActionRef MakeRoom(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TrackTargets noMusic{{kMediaType_Audio, {}}};
    return ISequenceEditorRef(inSequence)->CreateInsertActionForTargets(inStart, inEnd, noMusic, kMediaType_Video);
}

void RippleWithAll::Commit(ITransaction& transaction) const
{
    Change change = mChange.value_or(Change{mFrom, mFrom, kTime_Zero});
    for (const ITrackItemRef& clip : ClipsOf(mSequence, change.start)) // a shot would be torn from its sound or title
        if (TrackOf(mSequence, clip)->IsLocked() && BelongsToShot(mSequence, clip)) ExpectUnlocked(mSequence, {clip});
    ExpectOwnSound(mSequence, mFrom);
    const Voices voices = FindVoices(mSequence, change.start, change.end);
    const TickTime frame(1, mSequence->GetVideoFrameRate()), beside(10.0); // a title can end there
    ITrackItemGroup::Items titles;
    std::vector<HeardWords> words;
    if (change.IsMove()) { // a long film has many between a part that moves and its new place
        const Change moved = change.WithShorterPart();
        titles = ClipsOf(mSequence, moved.GetPlace() - frame, moved.GetPlace() + beside);
        std::ranges::copy(ClipsOf(mSequence, moved.movedFrom - frame, moved.movedTo + beside),
                          std::back_inserter(titles));
    } else {
        titles = ClipsOf(mSequence, mChange ? change.start - frame : kTime_Zero, change.end + beside);
        words = FindWords(mSequence, ClipsOf(mSequence, change.start - beside, change.end + beside));
    }
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, titles);
    std::vector<Song> songs;
    if (mChange) songs = LiftMusic(transaction, mSequence, change);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    MoveNotes(transaction, mSequence, change);
    change = change.WithShorterPart();
    LandMusic(transaction, mSequence, songs, change, mAreSongsParted);
    KeepVoicesAlone(transaction, mSequence, voices, change);
    LandCompanions(transaction, mSequence, companions, change);
    if (!mIsBlackWanted) KeepVoicesOnPictures(mSequence, voices, change); // or a story goes on over what comes in
    const NewPictures next = !mIsBlackWanted   ? NewPictures::kOfShot
                             : mAreSongsParted ? NewPictures::kSpeak
                                               : NewPictures::kAreSilent;
    const TickTime now = mFrom + shift;
    MoveFades(transaction, mSequence, words, change.IsMove() ? change : Change{std::min(mFrom, now), mFrom, shift},
              next);
}

} // namespace Recipes
