#include "RippleWithAll.h"

#include <algorithm>
#include <utility>

#include "Automation.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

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
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    for (const ITrackItemRef& sound : ClipsOf(inSequence)) {
        if (sound->GetMediaType() != kMediaType_Audio || sound->GetStart() >= inFrom || sound->GetEnd() <= inFrom)
            continue;
        for (const ITrackItemRef& shot : ShotsOf(inSequence)) {
            const TickTime start = shot->GetStart();
            if (shot->GetEnd() <= inFrom || start >= sound->GetEnd() || FootageOf(shot) != FootageOf(sound) ||
                inSequence->GetLink(shot, true))
                continue;
            const TickTime lag =
                GetSourceTime(IClipTrackItemRef(shot), start) - GetSourceTime(IClipTrackItemRef(sound), start);
            Expect(std::max(lag, -lag) > frame, "pictures that are linked with their sound");
        }
    }
}

// Where the film cannot close up, mostly the next piece of music lacks the room behind the one that stays.
std::string FindObstacle(const ISequenceRef& inSequence, const TickTime& inCut, const TickTime& inWay)
{
    ITrackItemRef before;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetStart() >= inCut && clip->GetEnd() <= inCut + inWay) continue;
        const ITrackItemRef last = std::exchange(before, clip);
        const bool isFirst = !last || TrackOf(inSequence, last) != TrackOf(inSequence, clip);
        const TickTime room = clip->GetStart() - (isFirst ? kTime_Zero : last->GetEnd());
        const bool isNext = clip->GetStart() > inCut && (isFirst || last->GetStart() <= inCut);
        if (isNext && room < inWay && !BelongsToShot(inSequence, clip))
            return NameOf(clip) + (isFirst ? "" : " behind " + NameOf(last));
    }
    return "the speech that follows";
}

// Music that begins in a part that goes, and runs on, keeps to the pictures that follow, or begins with them. What
// begins on a shot with new speeds stays on its picture.
Landing FindLanding(const RippleWithAll& inEdit, const TickTime& inCut)
{
    const ISequenceRef& film = inEdit.mSequence;
    const TickTime& from = inEdit.mFrom;
    const TickTime frame(1, film->GetVideoFrameRate()); // sound can begin or end between two pictures
    Landing music;
    for (const ITrackItemRef& clip : inEdit.mStaying) music.emplace_back(clip, clip->GetStart());
    for (const ITrackItemRef& clip : MusicOf(film)) {
        const TickTime start = ITrackItemGroupRef(SelectGroup(film, clip))->GetStart();
        TickTime now = start;
        if (inEdit.mFind && start < PictureAt(film, from - TickTime::TicksToTime(1))->GetEnd())
            now = inEdit.mFind(start).value_or(std::min(start, inCut));
        else if (start >= inCut + frame && start < from && clip->GetEnd() >= from + frame)
            now = start + inEdit.mShift < kTime_Zero ? inCut : start + inEdit.mShift;
        if (now != start) music.emplace_back(clip, clip->GetStart() + now - start);
    }
    return music;
}

} // namespace

void RippleWithAll::Commit(ITransaction& transaction) const
{
    const TickTime cut = std::min(mFrom, mFrom + mShift);
    ExpectUnlockedShots(mSequence, cut);
    ExpectOwnSound(mSequence, mFrom);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, ClipsOf(mSequence));

    const ITrackRef pictures(mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const TickTime end = pictures->GetEnd(), endOfAll = mSequence->GetEnd(), black = GetBlack(mSequence);
    const std::string obstacle = FindObstacle(mSequence, cut, mFrom - cut);
    const Landing music = FindLanding(*this, cut);
    for (const auto& [clip, start] : music) MoveInTime(transaction, mSequence, SelectOne(clip), kAway);
    transaction.AddAction(mRipple); // what throws behind it takes it back
    Land(transaction, mSequence, music);
    const TickTime growth = pictures->GetEnd() - end;
    const bool closesUp = (mShift == kTime_Zero || growth <= mShift) && GetBlack(mSequence) <= black;
    Expect(closesUp || mIsBlackWanted || mFrom > end, // behind the film a new clip may lie anywhere
           growth > kTime_Zero ? "pictures on the lowest track, or an overwrite" : "room for " + obstacle);

    TickTime shift = mShift != kTime_Zero ? mShift : growth;
    if (shift == kTime_Zero) shift = mSequence->GetEnd() - endOfAll; // in a film of sound alone
    const auto findBesideCut = [&](const TickTime& time) -> std::optional<TickTime> {
        if (time >= mFrom) return time + shift;
        if (time >= mFrom + shift) return {};
        return time;
    };
    const FindPicture find = mFind ? mFind : findBesideCut;
    MoveNotes(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
    if (shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, shift);
}

} // namespace Recipes
