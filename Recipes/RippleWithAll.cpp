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
    TickTime black = ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
    for (const ITrackItemRef& shot : ShotsOf(inSequence)) black -= shot->GetDuration();
    return black;
}

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip. What is seen of the shot
// behind it has no link with that, and would move alone.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom))
        for (const ITrackItemRef& shot : ShotsOf(inSequence))
            Expect(sound->GetMediaType() != kMediaType_Audio || shot->GetEnd() <= inFrom ||
                       shot->GetStart() >= sound->GetEnd() || IClipTrackItemRef(shot)->IsLinked() ||
                       !AreOneShot(inSequence, sound, shot),
                   "pictures that are linked with their sound");
}

// What is in no group plays on whole while the film is cut: songs, or a voice over several shots. The next song goes on
// at its end, or waits for it where the film gets shorter. But what begins with a shot still does so afterwards, and
// what lies over one shot alone stays there. For these there has to be room.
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
        MoveInTime(transaction, mFilm, mLifted, kAway);
    }

    void Land(ITransaction& transaction) const
    {
        const Song* before = nullptr;
        for (const Song& song : mSongs) {
            const ITrackItemSelectionRef clips = SelectGroup(mFilm, song.clip);
            const std::optional<TickTime> start = FindStart(song);
            if (!start)
                transaction.AddAction(ISequenceEditorRef(mFilm)->CreateRemoveItemsAction(clips, /*ripple*/ false));
            else if (song.clip->GetMediaType() == kMediaType_Video)
                LandTitle(transaction, mFilm, song.clip, *start, *start + song.clip->GetDuration());
            else {
                TickTime time = song.goesOn && before ? before->clip->GetStart() + song.start - before->start : *start;
                while (const ITrackItemRef other = song.canWait ? FindInWay(mFilm, song.clip, time) : nullptr)
                    time = other->GetEnd();
                Recipes::Land(transaction, mFilm, clips, time);
            }
            before = start ? &song : nullptr;
        }
        for (const auto& [fade, before, after] : mCrossfades)
            if (before && after && !after->GetHeadTransition() &&
                ITrackItemRef(before)->GetEnd() == ITrackItemRef(after)->GetStart())
                transaction.AddAction(mFilm->CreateAddTransitionAction(fade, before, after));
    }

private:
    struct Song {
        ITrackItemRef clip;
        TickTime start;
        ITrackItemRef shot; // the one with which it begins
        bool canWait;
        bool goesOn; // at the end of the one before
    };

    // The songs of a track from the change on, up to the first clip that can move as all that follows.
    void Collect(const IClipTrackRef& inTrack)
    {
        IClipTrack::ItemList items;
        inTrack->GetItemsInRange(kTrackItemType_Clip, mChange.start, kTime_Max, items);
        ITrackItemRef before; // the last song that waits aside
        for (const ITrackItemRef& item : items) {
            const IClipTrackItemRef clip(item);
            if (!clip) continue; // a gap
            const TickTime start = item->GetStart(), busy = before ? before->GetEnd() : kTime_Zero;
            const bool touches = before && start < busy + mFrame;
            if (start >= mChange.end + mFrame && start + std::min(mChange.shift, kTime_Zero) >= busy && !touches)
                return;
            if (BelongsToShot(mFilm, item) || ITrackItemGroupRef(mLifted)->FindItem(item))
                continue; // or to another song
            for (const ITransitionTrackItemRef& fade : {clip->GetHeadTransition(), clip->GetTailTransition()})
                if (fade)
                    mCrossfades.emplace_back(fade, inTrack->GetTransitionOutgoingItem(fade),
                                             inTrack->GetTransitionIncomingItem(fade));
            const bool isTitle = item->GetMediaType() == kMediaType_Video; // the next one is there when it lands
            mSongs.insert(isTitle ? mSongs.begin() : mSongs.end(), Begin(item, touches));
            mLifted->AddItems(ItemsOf(SelectGroup(mFilm, item)));
            before = item;
        }
    }

    // Sound can begin or end between two pictures.
    TickTime PictureOf(const TickTime& inTime) const
    {
        return (inTime + TickTime(1, mFilm->GetAudioFrameRate())).AlignToFrame(mFilm->GetVideoFrameRate());
    }

    Song Begin(const ITrackItemRef& inClip, bool inTouches) const
    {
        const TickTime picture = PictureOf(inClip->GetStart());
        const ITrackItemRef shot = PictureAt(mFilm, picture);
        const bool begins = IClipTrackItemRef(shot) && shot->GetStart() == picture;
        const bool isOver = IClipTrackItemRef(shot) && inClip->GetEnd() < shot->GetEnd() + mFrame;
        const bool canWait = inClip->GetMediaType() == kMediaType_Audio && !begins && !isOver;
        return {inClip, inClip->GetStart(), begins ? shot : nullptr, canWait,
                canWait && inTouches && IClipTrackItemRef(shot)};
    }

    // On its shot or on its first picture. If that is gone, it begins with the shot that follows where it began with
    // one, or keeps to the pictures that follow; or it is gone with all of them.
    std::optional<TickTime> FindStart(const Song& inSong) const
    {
        const TickTime start = inSong.start, first = PictureOf(start),
                       end = PictureOf(start + inSong.clip->GetDuration());
        const TickTime last = (start < mEndOfFilm ? std::min(end, mEndOfFilm) : end) - mFrame; // it can go on behind
        if (first >= mChange.moved && first < mChange.movedEnd && last >= mChange.movedEnd) return start;
        if (inSong.shot && PictureAt(mFilm, inSong.shot->GetStart()) == inSong.shot)
            return start + inSong.shot->GetStart() - first;
        if (const std::optional<TickTime> now = mChange(first)) return start + *now - first;
        if (last < mChange.end) return {};
        return inSong.shot ? mChange.start : std::max(start + mChange.shift, kTime_Zero);
    }

    const ISequenceRef mFilm;
    const Change mChange;
    const TickTime mFrame, mEndOfFilm;
    std::vector<Song> mSongs;
    const ITrackItemSelectionRef mLifted = TrackItemSelectionFactory::CreateSelection(); // with their groups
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
