#include "Songs.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// Sound can begin or end between two pictures.
TickTime PictureOf(const ISequenceRef& inFilm, const TickTime& inTime)
{
    return (inTime + TickTime(1, inFilm->GetAudioFrameRate())).AlignToFrame(inFilm->GetVideoFrameRate());
}

// The songs of one track around the part that changes.
class Track {
public:
    Track(const ISequenceRef& inFilm, const IClipTrackRef& inTrack, const Change& inChange)
        : mFilm(inFilm), mTrack(inTrack), mChange(inChange), mFrame(1, inFilm->GetVideoFrameRate())
    {}

    void Collect(std::vector<Songs>& ioSongs) const
    {
        TickTime busy; // until then songs of the track wait aside
        ITrackItemRef before, clip = FindClip(mChange.start);
        while (clip && (before = FindClip(clip->GetStart() - mFrame)) && AreOne(before, clip)) clip = before;
        for (before = nullptr; clip; clip = FindClip(clip->GetEnd())) {
            if (clip->GetDuration() < mFrame && !IClipTrackItemRef(clip)) continue; // no pause
            const bool hasRoom = clip->GetStart() + std::min(mChange.shift, kTime_Zero) >= busy;
            const bool isOne = before && AreOne(before, clip);
            if (clip->GetStart() >= mChange.end + mFrame && IClipTrackItemRef(clip) && hasRoom && !isOne) return;
            before = clip;
            const auto isIn = [&](const Songs& each) { return bool(ITrackItemGroupRef(each.mClips)->FindItem(clip)); };
            if (!IsSong(clip) || std::ranges::any_of(ioSongs, isIn)) continue; // with another track of its group
            if (!isOne) ioSongs.push_back(Begin(clip));
            ioSongs.back().mClips->AddItems(ItemsOf(SelectGroup(mFilm, clip)));
            busy = clip->GetEnd();
            ioSongs.back().mLast = FindLastPicture(clip);
        }
    }

private:
    ITrackItemRef FindClip(const TickTime& inTime) const
    {
        const bool isThere = inTime >= kTime_Zero && inTime < ITrackRef(mTrack)->GetEnd();
        return isThere ? mTrack->GetItemAt(kTrackItemType_Clip, inTime) : nullptr;
    }

    TickTime FindLastPicture(const ITrackItemRef& inClip) const
    {
        const TickTime endOfFilm = ITrackRef(mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
        const TickTime last = PictureOf(mFilm, inClip->GetEnd()) - mFrame;
        return endOfFilm > inClip->GetStart() ? std::min(last, endOfFilm - mFrame) : last;
    }

    // The sound of a cutaway comes with its picture.
    bool IsSong(const ITrackItemRef& inClip) const
    {
        if (!IClipTrackItemRef(inClip) || BelongsToShot(mFilm, inClip)) return false;
        const ITrackItemGroupRef link = mFilm->GetLink(inClip, /*search groups*/ true);
        return inClip->GetMediaType() == kMediaType_Video || !link || !link->ContainsMediaType(kMediaType_Video);
    }

    Songs Begin(const ITrackItemRef& inClip) const
    {
        const TickTime picture = PictureOf(mFilm, inClip->GetStart());
        const ITrackItemRef shot = PictureAt(mFilm, picture);
        const bool begins = IClipTrackItemRef(shot) && shot->GetStart() == picture;
        const bool isOver = IClipTrackItemRef(shot) && inClip->GetEnd() < shot->GetEnd() + mFrame;
        const bool canWait = inClip->GetMediaType() == kMediaType_Audio && !begins && !isOver;
        return {TrackItemSelectionFactory::CreateSelection(), inClip->GetStart(), {}, begins ? shot : nullptr, canWait};
    }

    // They touch, and the film is not cut right between them. Each title has pictures of its own.
    bool AreOne(const ITrackItemRef& inBefore, const ITrackItemRef& inClip) const
    {
        if (inClip->GetMediaType() == kMediaType_Video) return false;
        if (!IsSong(inBefore) || !IsSong(inClip) || inClip->GetStart() >= inBefore->GetEnd() + mFrame) return false;
        const TickTime picture = PictureOf(mFilm, inClip->GetStart());
        const ITrackItemRef shot = PictureAt(mFilm, picture);
        if (IClipTrackItemRef(shot)) {
            const bool isSameShot = inBefore->GetStart() + mFrame > shot->GetStart() && shot->GetStart() < picture;
            return isSameShot || Begin(inClip).mCanWait;
        }
        const std::optional<TickTime> last = mChange(picture - mFrame);
        return last && mChange(picture) == *last + mFrame;
    }

    const ISequenceRef mFilm;
    const IClipTrackRef mTrack;
    const Change& mChange;
    const TickTime mFrame;
};

// Where their first picture is now, unless the last one stays, or comes before it. If the first one is gone, they keep
// to the pictures that follow, or are gone with all of them.
std::optional<TickTime> FindStart(const ISequenceRef& inFilm, const Songs& inSongs, const Change& inChange)
{
    const ITrackItemRef& shot = inSongs.mShot;
    const TickTime first = PictureOf(inFilm, inSongs.mStart);
    const std::optional<TickTime> now = inChange(first), last = inChange(inSongs.mLast);
    if (last == inSongs.mLast || (now && last && *last < *now)) return inSongs.mStart;
    if (shot && PictureAt(inFilm, shot->GetStart()) == shot) return inSongs.mStart + shot->GetStart() - first;
    if (now) return inSongs.mStart + *now - first;
    if (inSongs.mLast < inChange.end) return {};
    return std::max(inSongs.mStart + inChange.shift, kTime_Zero);
}

// With what does not wait aside. They are lost there, and come again if both clips still touch.
void NoteCrossfades(const ISequenceRef& inFilm, Songs& ioSongs)
{
    for (const ITrackItemRef& item : ItemsOf(ioSongs.mClips)) {
        const IClipTrackItemRef clip(item);
        const IClipTrackRef track(TrackOf(inFilm, item));
        for (const ITransitionTrackItemRef& fade : {clip->GetHeadTransition(), clip->GetTailTransition()})
            if (fade)
                ioSongs.mCrossfades.emplace_back(fade, track->GetTransitionOutgoingItem(fade),
                                                 track->GetTransitionIncomingItem(fade));
    }
}

void AddCrossfades(ITransaction& transaction, const ISequenceRef& inFilm, const Songs& inSongs)
{
    for (const auto& [fade, before, after] : inSongs.mCrossfades)
        if (before && after && !after->GetHeadTransition() &&
            ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
            transaction.AddAction(inFilm->CreateAddTransitionAction(fade, before, after));
}

// From the time on, where nothing plays on their track any more.
TickTime FindSilence(const ISequenceRef& inFilm, const Songs& inSongs, const TickTime& inTime)
{
    const ITrackItemRef first = ItemsOf(inSongs.mClips).front();
    for (const ITrackItemRef& other : ClipsOf(inFilm, inTime, inTime + TickTime::TicksToTime(1)))
        if (TrackOf(inFilm, other) == TrackOf(inFilm, first)) return FindSilence(inFilm, inSongs, other->GetEnd());
    return inTime;
}

} // namespace

std::vector<Songs> LiftSongs(ITransaction& transaction, const ISequenceRef& inFilm, const Change& inChange)
{
    std::vector<Songs> all;
    for (const kelcore::utility::Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : inFilm->GetTrackGroup(mediaType)->CopyClipTracks())
            if (MovesWithFilm(ITrackRef(track))) Track(inFilm, track, inChange).Collect(all);
    for (Songs& songs : all) NoteCrossfades(inFilm, songs);
    for (const Songs& songs : all) MoveInTime(transaction, inFilm, songs.mClips, kAway);
    return all;
}

void LandSongs(ITransaction& transaction, const ISequenceRef& inFilm, const std::vector<Songs>& inSongs,
               const Change& inChange)
{
    std::vector<std::pair<TickTime, const Songs*>> landing;
    for (const Songs& songs : inSongs)
        if (const std::optional<TickTime> start = FindStart(inFilm, songs, inChange))
            landing.emplace_back(*start, &songs);
        else
            transaction.AddAction(
                ISequenceEditorRef(inFilm)->CreateRemoveItemsAction(songs.mClips->Clone(), /*ripple*/ false));
    std::ranges::sort(landing, {}, [](const auto& each) { return each.first; });
    for (const auto& [start, songs] : landing | std::views::reverse) // the next title is there
        if (const ITrackItemRef clip = ItemsOf(songs->mClips).front(); clip->GetMediaType() == kMediaType_Video)
            LandTitle(transaction, inFilm, clip, start, start + clip->GetDuration());
    for (const auto& [start, songs] : landing)
        if (!ITrackItemGroupRef(songs->mClips)->ContainsMediaType(kMediaType_Video))
            Land(transaction, inFilm, songs->mClips, songs->mCanWait ? FindSilence(inFilm, *songs, start) : start);
    for (const Songs& songs : inSongs) AddCrossfades(transaction, inFilm, songs);
}

} // namespace Recipes
