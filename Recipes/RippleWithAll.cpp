#include "RippleWithAll.h"

#include <algorithm>
#include <ranges>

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
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom)) {
        if (sound->GetMediaType() != kMediaType_Audio) continue;
        for (const ITrackItemRef& shot : ShotsOf(inSequence))
            if (shot->GetEnd() > inFrom && shot->GetStart() < sound->GetEnd() && !IClipTrackItemRef(shot)->IsLinked())
                Expect(!AreOneShot(inSequence, sound, shot), "pictures that are linked with their sound");
    }
}

// On a track without a sync lock nothing moves, but the film closes up only as far as there is room on it.
void ExpectRoom(const ISequenceRef& inSequence, const Change& inChange)
{
    ITrackItemRef before;
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inChange.start, inChange.end - inChange.shift)) {
        const ITrackRef track = TrackOf(inSequence, clip);
        if (track->IsLocked() || track->IsSyncLocked()) continue;
        const TickTime busy = before && TrackOf(inSequence, before) == track ? before->GetEnd() : kTime_Zero;
        Expect(clip->GetStart() <= inChange.start || clip->GetStart() + inChange.shift >= busy,
               "room for " + NameOf(clip) + ", or a sync lock on its track");
        before = clip;
    }
}

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. Those that touch play
// on as one, and where the film gets shorter the next one waits for their end. But what begins with a shot still does
// so afterwards, and what lies over one shot alone stays there. For these there has to be room.
class Music {
public:
    Music(const ISequenceRef& inFilm, const Change& inChange)
        : mFilm(inFilm), mChange(inChange), mFrame(1, inFilm->GetVideoFrameRate()),
          mEndOfFilm(ITrackRef(inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd())
    {}

    // Before the film moves, it waits aside. What moves as all that follows stays with it.
    void Lift(ITransaction& transaction)
    {
        for (const kelcore::utility::Guid& mediaType : {kMediaType_Video, kMediaType_Audio})
            for (const IClipTrackRef& track : mFilm->GetTrackGroup(mediaType)->CopyClipTracks())
                if (MovesWithFilm(ITrackRef(track))) Collect(track);
        for (const Songs& songs : mSongs) MoveInTime(transaction, mFilm, songs.clips, kAway);
    }

    void Land(ITransaction& transaction) const
    {
        std::vector<std::pair<TickTime, const Songs*>> landing;
        for (const Songs& songs : mSongs)
            if (const std::optional<TickTime> start = FindStart(songs))
                landing.emplace_back(*start, &songs);
            else
                transaction.AddAction(
                    ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(songs.clips->Clone(), /*ripple*/ false));
        std::ranges::sort(landing, {}, [](const auto& each) { return each.first; });
        for (const auto& [start, songs] : landing | std::views::reverse) // the next title is there
            if (const ITrackItemRef clip = ItemsOf(songs->clips).front(); clip->GetMediaType() == kMediaType_Video)
                LandTitle(transaction, mFilm, clip, start, start + clip->GetDuration());
        for (const auto& [start, songs] : landing)
            if (!ITrackItemGroupRef(songs->clips)->ContainsMediaType(kMediaType_Video))
                Recipes::Land(transaction, mFilm, songs->clips, songs->canWait ? FindSilence(*songs, start) : start);
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && after && !after->GetHeadTransition() &&
                ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

private:
    struct Songs {
        ITrackItemSelectionRef clips;
        TickTime start;
        TickTime last;      // picture; they can go on behind the film
        ITrackItemRef shot; // the one with which they begin
        bool canWait;
    };

    static ITrackItemRef FindClip(const IClipTrackRef& inTrack, const TickTime& inTime)
    {
        const bool isThere = inTime >= kTime_Zero && inTime < ITrackRef(inTrack)->GetEnd();
        return isThere ? inTrack->GetItemAt(kTrackItemType_Clip, inTime) : nullptr;
    }

    // The songs of a track around the part that changes, up to the first clip that can move as all that follows.
    void Collect(const IClipTrackRef& inTrack)
    {
        ITrackItemRef before, clip = FindClip(inTrack, mChange.start);
        while (clip && (before = FindClip(inTrack, clip->GetStart() - mFrame)) && AreOne(before, clip)) clip = before;
        TickTime busy; // until then songs of the track wait aside
        for (before = nullptr; clip; clip = FindClip(inTrack, clip->GetEnd())) {
            if (clip->GetDuration() < mFrame && !IClipTrackItemRef(clip)) continue; // no pause
            const bool hasRoom = clip->GetStart() + std::min(mChange.shift, kTime_Zero) >= busy;
            const bool goesOn = before && AreOne(before, clip);
            if (clip->GetStart() >= mChange.end + mFrame && IClipTrackItemRef(clip) && hasRoom && !goesOn) return;
            before = clip;
            if (!IsSong(clip) || ITrackItemGroupRef(mLifted)->FindItem(clip)) continue; // with one of its group
            if (!goesOn) mSongs.push_back(Begin(clip));
            Add(clip, mSongs.back());
            busy = clip->GetEnd();
        }
    }

    void Add(const ITrackItemRef& inClip, Songs& ioSongs)
    {
        for (const ITrackItemRef& item : ItemsOf(SelectGroup(mFilm, inClip))) {
            ioSongs.clips->AddItem(item);
            mLifted->AddItem(item);
            NoteCrossfades(item);
        }
        ioSongs.last = PictureOf(inClip->GetEnd()) - mFrame;
        if (mEndOfFilm > inClip->GetStart()) ioSongs.last = std::min(ioSongs.last, mEndOfFilm - mFrame);
    }

    // With what does not wait aside. They are lost there, and come again if both clips still touch.
    void NoteCrossfades(const ITrackItemRef& inItem)
    {
        const IClipTrackItemRef clip(inItem);
        const IClipTrackRef track(TrackOf(mFilm, inItem));
        for (const ITransitionTrackItemRef& fade : {clip->GetHeadTransition(), clip->GetTailTransition()})
            if (fade)
                mCrossfades.emplace_back(fade, track->GetTransitionOutgoingItem(fade),
                                         track->GetTransitionIncomingItem(fade));
    }

    // Sound can begin or end between two pictures.
    TickTime PictureOf(const TickTime& inTime) const
    {
        return (inTime + TickTime(1, mFilm->GetAudioFrameRate())).AlignToFrame(mFilm->GetVideoFrameRate());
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
        const TickTime picture = PictureOf(inClip->GetStart());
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
        const TickTime picture = PictureOf(inClip->GetStart());
        const ITrackItemRef shot = PictureAt(mFilm, picture);
        if (IClipTrackItemRef(shot)) {
            const bool isSameShot = inBefore->GetStart() + mFrame > shot->GetStart() && shot->GetStart() < picture;
            return isSameShot || Begin(inClip).canWait;
        }
        const std::optional<TickTime> last = mChange(picture - mFrame);
        return last && mChange(picture) == *last + mFrame;
    }

    // On their shot or on their first picture. If that is gone, they begin with the shot that follows where they began
    // with one, or keep to the pictures that follow; or they are gone with all of them.
    std::optional<TickTime> FindStart(const Songs& inSongs) const
    {
        const auto& [clips, start, last, shot, canWait] = inSongs;
        const TickTime first = PictureOf(start);
        if (first >= mChange.moved && first < mChange.movedEnd && last >= mChange.movedEnd) return start;
        if (shot && PictureAt(mFilm, shot->GetStart()) == shot) return start + shot->GetStart() - first;
        if (const std::optional<TickTime> now = mChange(first)) return start + *now - first;
        if (last < mChange.end) return {};
        return shot ? mChange.start : std::max(start + mChange.shift, kTime_Zero);
    }

    // From the time on, where nothing plays on their track any more.
    TickTime FindSilence(const Songs& inSongs, const TickTime& inTime) const
    {
        const ITrackItemRef first = ItemsOf(inSongs.clips).front();
        for (const ITrackItemRef& other : ClipsOf(mFilm, inTime, inTime + TickTime::TicksToTime(1)))
            if (TrackOf(mFilm, other) == TrackOf(mFilm, first)) return FindSilence(inSongs, other->GetEnd());
        return inTime;
    }

    const ISequenceRef mFilm;
    const Change mChange;
    const TickTime mFrame, mEndOfFilm;
    std::vector<Songs> mSongs;
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection(); // all of them
    std::vector<std::tuple<ITransitionTrackItemRef, IClipTrackItemRef, IClipTrackItemRef>> mCrossfades;
};

// Answers how far the pictures have moved, or the sound of a film without any.
TickTime MoveFilm(ITransaction& transaction, const RippleWithAll& inEdit)
{
    const ISequenceRef& film = inEdit.mSequence;
    const ITrackRef pictures(film->GetTrackGroup(kMediaType_Video)->GetClipTrack(0));
    const TickTime end = pictures->GetEnd(), endOfAll = film->GetEnd(), black = GetBlack(film);
    transaction.AddAction(inEdit.mRipple); // what throws behind it takes it back
    const TickTime growth = pictures->GetEnd() - end;
    const bool closesUp = (!inEdit.mChange || growth <= inEdit.mChange->shift) && GetBlack(film) <= black;
    Expect(closesUp || inEdit.mIsBlackWanted || inEdit.mFrom > end, // behind the film a new clip may lie anywhere
           growth > kTime_Zero ? "pictures on the lowest track, or an overwrite" : "room for the speech that follows");
    return growth != kTime_Zero ? growth : film->GetEnd() - endOfAll;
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
    Music music(mSequence, change);
    if (mChange) music.Lift(transaction);
    if (change.shift < kTime_Zero) ExpectRoom(mSequence, change);

    const TickTime shift = MoveFilm(transaction, *this);
    if (!mChange) change = {std::min(mFrom, mFrom + shift), mFrom, shift};
    music.Land(transaction);
    MoveNotes(transaction, mSequence, change);
    LandCompanions(transaction, mSequence, companions, change);
    if (change.shift == kTime_Zero) return;
    for (const IAudioTrackRef& track : TracksOf(mSequence))
        if (MovesWithFilm(ITrackRef(track))) MoveAutomation(transaction, track, mFrom, change.shift);
}

} // namespace Recipes
