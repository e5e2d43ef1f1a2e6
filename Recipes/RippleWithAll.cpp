#include "RippleWithAll.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Automation.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// How long there is nothing between the pictures.
TickTime GetBlack(const IClipTrackRef& inPictures)
{
    IClipTrack::ItemList items;
    inPictures->GetItems(kTrackItemType_Clip, items);
    TickTime black;
    for (const ITrackItemRef& item : items)
        if (item->GetType() == kTrackItemType_Empty && item->GetEnd() < kTrackTime_Max) black += item->GetDuration();
    return black;
}

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip. What is seen of the shot
// behind it has no link with that, and would move alone.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    const ITrackItemGroup::Items clips = ClipsOf(inSequence);
    const double picture = TickTime(1, inSequence->GetVideoFrameRate()).ToSeconds();
    for (const ITrackItemRef& sound : clips) {
        if (sound->GetMediaType() != kMediaType_Audio || sound->GetStart() >= inFrom || sound->GetEnd() <= inFrom)
            continue;
        for (const ITrackItemRef& clip : clips) {
            const TickTime start = clip->GetStart();
            if (clip->GetMediaType() != kMediaType_Video || clip->GetTrackIndex() > 0 || clip->GetEnd() <= inFrom ||
                start >= sound->GetEnd() || FootageOf(clip) != FootageOf(sound) || inSequence->GetLink(clip, true))
                continue;
            const TickTime lag =
                GetSourceTime(IClipTrackItemRef(clip), start) - GetSourceTime(IClipTrackItemRef(sound), start);
            Expect(std::abs(lag.ToSeconds()) > picture, "pictures that are linked with their sound");
        }
    }
}

// The first shot behind the cut, or the gap behind the film.
ITrackItemRef FindNext(const IClipTrackRef& inPictures, const TickTime& inCut)
{
    ITrackItemRef item = inPictures->GetItemAt(kTrackItemType_Clip, inCut);
    while (item->GetEnd() < kTrackTime_Max && (item->GetType() == kTrackItemType_Empty || item->GetStart() < inCut))
        item = inPictures->GetItemAt(kTrackItemType_Clip, item->GetEnd());
    return item;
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
        const bool isBehindCut = isFirst ? clip->GetStart() > inCut : clip->GetStart() >= inCut;
        if (isBehindCut && room < inWay && (isFirst || last->GetStart() <= inCut) && !BelongsToShot(inSequence, clip))
            return NameOf(clip) + (isFirst ? "" : " behind " + NameOf(last));
    }
    return "the speech that follows";
}

} // namespace

void ExpectUnlockedShots(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetEnd() <= inFrom || !TrackOf(inSequence, clip)->IsLocked()) continue;
        if (IClipTrackItemRef(clip)->IsLinked() || BelongsToShot(inSequence, clip)) ExpectUnlocked(inSequence, {clip});
    }
}

void RippleWithAll::Commit(ITransaction& transaction) const
{
    const TickTime cut = std::min(mFrom, mFrom + mShift);
    ExpectUnlockedShots(mSequence, cut);
    ExpectOwnSound(mSequence, mFrom);
    const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, ClipsOf(mSequence));

    // How far a track moves shows at its end: a clip whose head is trimmed keeps its start.
    std::vector<std::pair<ITrackRef, TickTime>> ends;
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& clips : mSequence->GetTrackGroup(mediaType)->CopyClipTracks())
            if (const ITrackRef track(clips); track->GetEnd() >= mFrom) ends.emplace_back(track, track->GetEnd());

    const IClipTrackRef pictures = mSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
    const bool isBehindFilm = mFrom > ITrackRef(pictures)->GetEnd(); // a new clip may lie anywhere there
    const TickTime black = GetBlack(pictures);
    const ITrackItemRef next = FindNext(pictures, mFrom);
    const TickTime nextStart = next->GetStart();
    const std::string obstacle = FindObstacle(mSequence, cut, mFrom - cut);
    // Music that begins in a part that goes, and runs on, keeps to the pictures that follow, or begins with them. What
    // begins on a shot with new speeds stays on its picture.
    constexpr TickTime kAway(3'003'000.0); // in nobody's way, and whole pictures at each frame rate
    const TickTime frame(1, mSequence->GetVideoFrameRate());
    std::vector<std::pair<ITrackItemRef, TickTime>> music; // and when it begins then
    for (const ITrackItemRef& clip : MusicOf(mSequence)) {
        const TickTime start = ITrackItemGroupRef(SelectGroup(mSequence, clip))->GetStart();
        TickTime now = start;
        if (mFind && start < nextStart)
            now = mFind(start).value_or(std::min(start, cut));
        else if (start > cut && start < mFrom && clip->GetEnd() >= mFrom + frame)
            now = start + mShift < kTime_Zero ? cut : start + mShift;
        if (now == start) continue;
        music.emplace_back(clip, clip->GetStart() + now - start);
        MoveInTime(transaction, mSequence, SelectOne(clip), kAway);
    }
    transaction.AddAction(mRipple); // what throws behind it takes it back
    const Lengths lengths = GetLengths(mSequence);
    for (const auto& [clip, start] : music)
        MoveInTime(transaction, mSequence, SelectOne(clip), start - clip->GetStart());
    ExpectWholeClips(mSequence, lengths);
    const TickTime shiftOfNext = next->GetStart() - nextStart;
    const bool closesUp = !IClipTrackItemRef(next) || mShift == kTime_Zero || shiftOfNext <= mShift; // also a gap
    Expect(mIsBlackWanted || isBehindFilm || (closesUp && GetBlack(pictures) <= black),
           shiftOfNext > kTime_Zero ? "pictures on the lowest track, or an overwrite" : "room for " + obstacle);

    // Locked tracks and those without sync lock stay where they are.
    std::erase_if(ends, [](const auto& end) { return end.first->GetEnd() == end.second; });
    const bool isKnown = mShift != kTime_Zero || ends.empty();
    const TickTime shift = isKnown ? mShift : ends.front().first->GetEnd() - ends.front().second;

    const auto findBesideCut = [&](const TickTime& time) -> std::optional<TickTime> {
        if (time >= mFrom) return time + shift;
        if (time >= mFrom + shift) return {};
        return time;
    };
    const FindPicture find = mFind ? mFind : findBesideCut;
    MoveNotes(transaction, mSequence, find);
    LandCompanions(transaction, mSequence, companions, find);
    if (ends.empty()) return;
    for (const auto& [follower, end] : ends)
        if (const IAudioTrackRef track{follower}) MoveAutomation(transaction, track, mFrom, shift);
    const IAudioTrackGroupRef mixer(mSequence->GetTrackGroup(kMediaType_Audio));
    for (const IAudioTrackRef& submix : mixer->CopySubMixTracks()) MoveAutomation(transaction, submix, mFrom, shift);
    MoveAutomation(transaction, mixer->GetMasterTrack(), mFrom, shift);
}

} // namespace Recipes
