#include "Companions.h"

#include <algorithm>
#include <ranges>
#include <tuple>

#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// The pictures of its shot from a time on, up to a gap or to another shot. An edit may have left several pieces of it.
static std::pair<TickTime, TickTime> FindPictures(const ISequenceRef& inSequence, const ITrackItemRef& inCompanion,
                                                  const TickTime& inTime)
{
    TickTime first = kTime_Max, end = kTime_Max;
    for (const ITrackItemRef& shot : ShotsOf(inSequence->GetGroup(inCompanion))) {
        if (shot->GetEnd() <= inTime || shot->GetStart() > end) continue;
        first = std::min(first, std::max(shot->GetStart(), inTime));
        end = shot->GetEnd();
    }
    return {first, end};
}

// The first of its pictures, as the film goes now, with room for half of a title, or for the first word of a voice; and
// how long that room is.
static std::pair<TickTime, TickTime> FindRoom(const ISequenceRef& inSequence, const Companion& inCompanion,
                                              const FindPicture& inFind)
{
    const auto& [clip, start, first, end, speaksAlone] = inCompanion;
    const bool isTitle = clip->GetMediaType() == kMediaType_Video;
    const TickTime enough = std::min(clip->GetDuration() / 2, isTitle ? kTime_Max : TickTime(0.25));
    std::pair<TickTime, TickTime> found;
    for (TickTime old = first; old < end; old += TickTime(1, inSequence->GetVideoFrameRate())) {
        const std::optional<TickTime> now = inFind(old);
        if (!now || (*now > found.first && found.second >= enough)) continue;
        const auto [next, endOfRoom] = FindPictures(inSequence, clip, *now);
        const TickTime room = endOfRoom - next;
        if (next == *now && (room >= enough || room > found.second)) found = {next, room};
    }
    return found;
}

void GroupWithShot::Commit(ITransaction& transaction) const
{
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clip = SelectShot(mSequence, mClip);
    if (const ITrackItemGroupRef old = mSequence->GetGroup(mClip)) { // or both groups would become one
        const ITrackItemSelectionRef others = SelectGroup(mSequence, mClip);
        for (const ITrackItemRef& item : ItemsOf(clip)) others->RemoveItem(item);
        transaction.AddAction(editor->CreateUngroupAction(old));
        if (ItemsOf(others).size() > 1) transaction.AddAction(editor->CreateGroupAction(others));
    }
    const TickTime start = mClip->GetStart(), length = mClip->GetDuration();
    ITrackItemRef shot = PictureAt(mSequence, length > TickTime(1.0) ? start + length / 2 : start);
    if (!IClipTrackItemRef(shot)) shot = PictureAt(mSequence, start);
    if (!IClipTrackItemRef(shot) || shot == mClip) return; // over a gap it belongs to none, and a shot to itself
    const bool isStory = mClip->GetMediaType() == kMediaType_Audio && !IClipTrackItemRef(shot)->IsLinked();
    for (const ITrackItemRef& other : ClipsOf(mSequence, start, mClip->GetEnd()))
        if (other == PictureAt(mSequence, other->GetStart()) && // on the lowest track
            (FootageOf(other) == FootageOf(shot) || (isStory && !IClipTrackItemRef(other)->IsLinked())))
            clip->AddItems(ItemsOf(SelectShot(mSequence, other)));
    transaction.AddAction(editor->CreateGroupAction(clip));
}

// Speech that a photo has covered, or a cut has left under one: beside it on its track lies that of a shot, or another
// such piece. Music on that track has footage without pictures.
static bool IsBesideSpeech(const ISequenceRef& inSequence, const ITrackItemRef& inSound)
{
    const IClipTrackRef track(TrackOf(inSequence, inSound));
    for (const TickTime& tick : {TickTime::TicksToTime(1), kTime_Zero}) { // before it, and behind it
        const auto beyond = [&](const ITrackItemRef& item) {
            return tick > kTime_Zero ? item->GetStart() - tick : item->GetEnd();
        };
        TickTime time = beyond(inSound);
        while (time >= kTime_Zero && time < ITrackRef(track)->GetEnd()) {
            const ITrackItemRef item = track->GetItemAt(kTrackItemType_Clip, time);
            if (!ShotsOf(inSequence->GetLink(item, /*search groups*/ true)).empty())
                return FootageOf(inSound)->ContainsMedia(kMediaType_Video);
            if (IClipTrackItemRef(item) && FootageOf(item) != FootageOf(inSound)) break;
            time = beyond(item);
        }
    }
    return false;
}

bool IsOfShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef all = SelectShot(inSequence, inClip);
    if (ITrackItemGroupRef(all)->ContainsMediaType(kMediaType_Video)) return !ShotsOf(all).empty();
    const ITrackItemGroup::Items shots = ShotsOf(inSequence->GetGroup(inClip));
    return std::ranges::any_of(ItemsOf(all), [&](const ITrackItemRef& sound) { // the recorder comes with the camera
        return std::ranges::count(shots, FootageOf(sound), FootageOf) > 0 ||
               (shots.empty() && IsBesideSpeech(inSequence, sound));
    });
}

bool BelongsToShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return IsOfShot(inSequence, inClip) || !ShotsOf(inSequence->GetGroup(inClip)).empty();
}

bool IsCompanion(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !IsOfShot(inSequence, inClip) && BelongsToShot(inSequence, inClip);
}

bool IsVoice(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return IsCompanion(inSequence, inClip) && inClip->GetDuration() > TickTime(1.0) &&
           !ITrackItemGroupRef(SelectShot(inSequence, inClip))->ContainsMediaType(kMediaType_Video);
}

bool SpeaksAlone(const ISequenceRef& inSequence, const ITrackItemRef& inVoice)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inVoice->GetStart() + rounding, inVoice->GetEnd() - rounding))
        if (clip->GetMediaType() == kMediaType_Audio && clip != inVoice &&
            (IsOfShot(inSequence, clip) || IsVoice(inSequence, clip)))
            return false;
    return true;
}

void ExpectAlone(const ISequenceRef& inSequence, const ITrackItemRef& inVoice)
{
    Expect(SpeaksAlone(inSequence, inVoice), "room for " + NameOf(inVoice) + ", where nobody else speaks");
}

bool MovesWithFilm(const ITrackRef& inTrack) { return !inTrack->IsLocked() && inTrack->IsSyncLocked(); }

ITrackItemGroup::Items MusicOf(const ISequenceRef& inSequence)
{
    ITrackItemGroup::Items music;
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (MovesWithFilm(TrackOf(inSequence, clip)) && !BelongsToShot(inSequence, clip)) music.push_back(clip);
    return music;
}

void ExpectUnlockedShots(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inFrom))
        if (TrackOf(inSequence, clip)->IsLocked() &&
            (IClipTrackItemRef(clip)->IsLinked() || BelongsToShot(inSequence, clip)))
            ExpectUnlocked(inSequence, {clip});
}

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip. What is seen of the shot
// behind it has no link with that, and would move alone.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom))
        for (const ITrackItemRef& clip : ClipsOf(inSequence, inFrom, sound->GetEnd()))
            if (sound->GetMediaType() == kMediaType_Audio && clip == PictureAt(inSequence, clip->GetStart()))
                Expect(IClipTrackItemRef(clip)->IsLinked() || !AreOneShot(inSequence, sound, clip),
                       "pictures that are linked with their sound");
}

// A note goes with its picture. A chapter that loses its first one begins with the next, if it has any left.
void MoveNotes(ITransaction& transaction, const ISequenceRef& inSequence, const FindPicture& inFind)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const TickTime end = ITrackRef(inSequence->GetTrackGroup(kMediaType_Video)->GetClipTrack(0))->GetEnd();
    const IMarkersRef markers = IMarkerOwnerRef(inSequence)->GetMarkers();
    std::vector<IMarkerRef> notes;
    markers->GetMarkers(notes);
    const auto move = [&](const IMarkerRef& note, TickTime time) {
        while (markers->GetMarkerAtTime(time)) time += frame; // no two may ever begin at the same time
        transaction.AddAction(markers->CreateMoveMarkerAction(note, time));
    };
    TickTime nextChapter = kAway;
    for (const IMarkerRef& note : notes | std::views::reverse) {
        const TickTime time = note->GetTime();
        const ILumoCueMarkerDataRef cue = ILumoCueMarkerRef(note)->GetCueMarkerData();
        const bool isChapter = cue && cue->IsNavigationType();
        const TickTime next = isChapter ? std::exchange(nextChapter, time) : time + frame;
        std::optional<TickTime> now;
        for (TickTime picture = time; picture < next && !now; picture += frame) now = inFind(picture);
        if (!now || (isChapter && *now >= end)) // its last picture was that of the film
            transaction.AddAction(markers->CreateRemoveMarkerAction(note));
        else if (*now != time)
            move(note, *now + kAway);
    }
    for (const IMarkerRef& note : notes | std::views::reverse)
        if (note->GetTime() >= kAway) move(note, note->GetTime() - kAway);
}

std::vector<Companion> LiftCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                                      const ITrackItemGroup::Items& inClips)
{
    std::vector<Companion> companions;
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& item : inClips) {
        if (!MovesWithFilm(TrackOf(inSequence, item)) || !IsCompanion(inSequence, item)) continue;
        const ITrackItemGroup::Items all = ItemsOf(SelectShot(inSequence, item));
        const auto picture = std::ranges::find(all, kMediaType_Video, &ITrackItem::GetMediaType);
        const ITrackItemRef clip = picture != all.end() ? *picture : item; // the sound of a cutaway comes with it
        if (ITrackItemGroupRef(clips)->FindItem(clip)) continue;           // two pieces of a shot have the same title
        if (FindPictures(inSequence, clip, clip->GetStart()).first >= clip->GetEnd()) // since a trim or a roll
            transaction.AddAction(GroupWithShot{inSequence, clip});
        const auto [first, end] = FindPictures(inSequence, clip, clip->GetStart());
        if (first >= clip->GetEnd()) continue; // there is a gap
        companions.push_back({clip, clip->GetStart(), first, std::min(end, clip->GetEnd()),
                              IsVoice(inSequence, clip) && SpeaksAlone(inSequence, clip)});
        clips->AddItems(all);
    }
    MoveInTime(transaction, inSequence, clips, kAway * 2); // other clips can wait nearer
    return companions;
}

void TrimTitle(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inTitle,
               const TickTime& inHead, const TickTime& inTail)
{
    const ITrackItemSelectionRef title = SelectShot(inSequence, inTitle); // or a cutaway, with its sound
    for (const auto& [side, way] : {std::pair(kSequenceTrimType_Head, inHead), {kSequenceTrimType_Tail, inTail}})
        if (way != kTime_Zero)
            transaction.AddAction(ISequenceEditorRef(inSequence)->CreateTrimAction(title, side, way, {}));
}

// Another title can leave less room. A voice would lose words.
void LandTitle(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inTitle,
               const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime first = std::max(inStart, kTime_Zero);
    TickTime start = first, end = inEnd;
    for (const ITrackItemRef& other : ClipsOf(inSequence, first, inEnd))
        if (TrackOf(inSequence, other) == TrackOf(inSequence, inTitle))
            other->GetStart() < first ? start = std::max(start, other->GetEnd())
                                      : end = std::min(end, other->GetStart());
    Expect(end - start >= (inEnd - first) / 2, "room for " + NameOf(inTitle));
    TrimTitle(transaction, inSequence, inTitle, start - inStart, end - inStart - inTitle->GetDuration());
    Land(transaction, inSequence, SelectShot(inSequence, inTitle), start);
}

void LandCompanions(ITransaction& transaction, const ISequenceRef& inSequence,
                    const std::vector<Companion>& inCompanions, const FindPicture& inFind)
{
    std::vector<std::tuple<TickTime, TickTime, ITrackItemRef>> landing;
    for (const Companion& companion : inCompanions) {
        const auto& [clip, start, first, end, speaksAlone] = companion;
        const auto [picture, room] = FindRoom(inSequence, companion, inFind);
        const TickTime time = picture + start - first; // below zero if its shot is the first one now
        if (room > kTime_Zero)
            landing.emplace_back(time, time + clip->GetDuration() + std::min(room - (end - first), kTime_Zero), clip);
        else
            transaction.AddAction(ISequenceEditorRef(inSequence)
                                      ->CreateRemoveItemsAction(SelectShot(inSequence, clip), /*ripple*/ false));
    }
    std::ranges::sort(landing, std::greater(), [](const auto& each) { return std::get<0>(each); });
    for (const auto& [start, end, clip] : landing) // the next one is there
        if (clip->GetMediaType() == kMediaType_Video)
            LandTitle(transaction, inSequence, clip, start, end);
        else
            Land(transaction, inSequence, SelectOne(clip), std::max(start, kTime_Zero));
    // A photo can get shorter than its sentence, or a shot can come into it.
    for (const Companion& companion : inCompanions)
        if (companion.mSpeaksAlone) ExpectAlone(inSequence, companion.mClip);
}

} // namespace Recipes
