#include "Belonging.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

bool IsDing(const ITrackItemRef& inClip)
{
    const IClipTrackItemRef sound(inClip);
    return sound && inClip->GetMediaType() == kMediaType_Audio && !sound->IsLinked() &&
           inClip->GetDuration() <= TickTime(1.0);
}

bool IsOfShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const ITrackItemSelectionRef all = SelectShot(inSequence, inClip);
    if (ITrackItemGroupRef(all)->ContainsMediaType(kMediaType_Video)) return !ShotsOf(all).empty();
    const ITrackItemGroup::Items shots = ShotsOf(inSequence->GetGroup(inClip));
    const bool isOverPicture(IClipTrackItemRef(PictureAt(inSequence, inClip->GetStart())));
    const auto goesOn = [&](const ITrackItemRef& sound, SequenceTrimType side) {
        const ITrackItemRef piece = ItemBeside(inSequence, sound, side);
        return AreOneShot(inSequence, sound, piece) && IClipTrackItemRef(piece)->IsLinked();
    };
    return std::ranges::any_of(ItemsOf(all), [&](const ITrackItemRef& sound) { // the recorder comes with the camera
        return std::ranges::count(shots, FootageOf(sound), FootageOf) > 0 ||
               (shots.empty() && isOverPicture &&
                ((sound->GetTrackIndex() == 0 && FootageOf(sound)->ContainsMedia(kMediaType_Video)) ||
                 goesOn(sound, kSequenceTrimType_Head) || goesOn(sound, kSequenceTrimType_Tail)));
    });
}

bool BelongsToShot(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !ShotsOf(inSequence->GetGroup(inClip)).empty() || IsOfShot(inSequence, inClip);
}

bool IsCompanion(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return !ShotsOf(inSequence->GetGroup(inClip)).empty() && !IsOfShot(inSequence, inClip); // most are in no group
}

static ITrackItemRef FindWordsOf(const ISequenceRef& inSequence, const ITrackItemRef& inSubtitle)
{
    const TickTime start = inSubtitle->GetStart(), end = inSubtitle->GetEnd();
    ITrackItemRef words;
    TickTime most;
    for (const ITrackItemRef& sound : ClipsOf(inSequence, start, end)) {
        const TickTime shared = GetShared(sound, start, end);
        const TickTime worth = IsVoice(inSequence, sound)   ? shared * 2 // over the noise of its pictures
                               : IsHeard(inSequence, sound) ? shared
                                                            : shared / 100; // or the text of a song
        if (sound->GetMediaType() == kMediaType_Audio && worth > most) std::tie(words, most) = std::pair(sound, worth);
    }
    return words;
}

// Both ask a question.
static ITrackItemRef FindTitleOf(const ISequenceRef& inSequence, const ITrackItemRef& inDing)
{
    const TickTime start = inDing->GetStart(), few(0.1);
    for (const ITrackItemRef& title : ClipsOf(inSequence, start, start + few))
        if (title->GetStart() > start - few && title->GetMediaType() == kMediaType_Video && !Hides(title) &&
            IsCompanion(inSequence, title))
            return title;
    return nullptr;
}

ITrackItemRef FindPhoto(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    if (inClip->GetMediaType() != kMediaType_Video) return IsDing(inClip) ? FindTitleOf(inSequence, inClip) : nullptr;
    if (Hides(inClip)) return IsCompanion(inSequence, inClip) ? inClip : nullptr;
    if (IsSubtitle(inSequence, inClip)) return FindWordsOf(inSequence, inClip);
    const TickTime start = inClip->GetStart(), end = inClip->GetEnd(), half(0.5);
    const ITrackItemRef middle = PictureAt(inSequence, start + (end - start) / 2);
    TickTime shot; // how much of it lies on that one
    for (const ITrackItemRef& below : ClipsOf(inSequence, start, end)) {
        const bool isAll =
            below->GetStart() < start + half && below->GetEnd() > end - half; // it can stick out a little
        if (below->GetMediaType() == kMediaType_Video && below->GetTrackIndex() == 0) {
            if (AreOneShot(inSequence, middle, below)) shot += GetShared(below, start, end);
        } else if (isAll && Hides(below) && IsCompanion(inSequence, below))
            return below;
    }
    return shot * 2 <= end - start && IsCompanion(inSequence, inClip) ? inClip : nullptr;
}

bool IsSubtitle(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return inClip->GetMediaType() == kMediaType_Video && TrackOf(inSequence, inClip)->IsMuted() && !Hides(inClip) &&
           IsCompanion(inSequence, inClip);
}

bool IsVoice(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return IsCompanion(inSequence, inClip) && !IsDing(inClip) &&
           !ITrackItemGroupRef(SelectShot(inSequence, inClip))->ContainsMediaType(kMediaType_Video);
}

// Somebody speaks on over its picture, on a lower track.
static bool IsNoise(const ISequenceRef& inSequence, const ITrackItemRef& inSound)
{
    const ITrackItemGroup::Items pictures = ShotsOf(SelectShot(inSequence, inSound));
    if (pictures.empty()) return false;
    const TickTime start = pictures.front()->GetStart(), end = pictures.front()->GetEnd(), some(1.5);
    return std::ranges::any_of(ClipsOf(inSequence, start, end), [&](const ITrackItemRef& words) {
        return words->GetMediaType() == kMediaType_Audio && words->GetTrackIndex() < inSound->GetTrackIndex() &&
               !IClipTrackItemRef(words)->IsMuted() && IsOfShot(inSequence, words) &&
               GetShared(words, start, end) >= some;
    });
}

bool IsHeard(const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    return inClip->GetMediaType() == kMediaType_Audio && !IClipTrackItemRef(inClip)->IsMuted() &&
           ((IsOfShot(inSequence, inClip) && !IsNoise(inSequence, inClip)) ||
            (IsCompanion(inSequence, inClip) && !IsDing(inClip)));
}

bool IsSilent(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    if (!IClipTrackItemRef(inPicture) || inPicture->GetMediaType() != kMediaType_Video) return false;
    const ITrackItemGroupRef own(SelectGroup(inSequence, inPicture));
    const TickTime edge = inPicture->GetDuration() / 4; // a sentence can begin before its picture
    return std::ranges::none_of(
        ClipsOf(inSequence, inPicture->GetStart() + edge, inPicture->GetEnd() - edge), [&](const ITrackItemRef& item) {
            return IsHeard(inSequence, item) && (own->FindItem(item) || IsVoice(inSequence, item)); // of several photos
        });
}

bool Speaks(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    return std::ranges::any_of(ItemsOf(SelectShot(inSequence, inPicture)),
                               [&](const ITrackItemRef& item) { return IsHeard(inSequence, item); });
}

ITrackItemRef FindSpeaker(const ISequenceRef& inSequence, const TickTime& inCut, SequenceTrimType inSide)
{
    const TickTime time = inCut - TickTime::TicksToTime(inSide == kSequenceTrimType_Tail ? 0 : 1);
    ITrackItemRef picture = PictureAt(inSequence, time);
    while (IsSilent(inSequence, picture)) picture = ItemBeside(inSequence, picture, inSide);
    return picture;
}

bool SpeaksOn(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const ITrackItemRef before = FindSpeaker(inSequence, inTime, kSequenceTrimType_Head),
                        after = FindSpeaker(inSequence, inTime, kSequenceTrimType_Tail),
                        picture = PictureAt(inSequence, inTime);
    const bool isWithin = IsSilent(inSequence, picture) && picture->GetStart() < inTime; // a sentence can be cut out
    const bool isHe = isWithin ? HaveOneSource(before, after) : AreOneShot(inSequence, before, after);
    return std::ranges::any_of(ClipsOf(inSequence, inTime, inTime + TickTime(0.01)), [&](const ITrackItemRef& words) {
        if (!IsHeard(inSequence, words) || !IsOfShot(inSequence, words)) return false;
        const ITrackItemRef piece =
            words->GetStart() < inTime ? words : ItemBeside(inSequence, words, kSequenceTrimType_Head);
        return AreOneShot(inSequence, words, piece) && (isHe || !IClipTrackItemRef(piece)->IsLinked());
    });
}

bool MovesWithFilm(const ITrackRef& inTrack) { return !inTrack->IsLocked() && inTrack->IsSyncLocked(); }

// A picture without sound can lie over the middle of a shot, whose sound runs on as one clip.
void ExpectOwnSound(const ISequenceRef& inSequence, const TickTime& inFrom)
{
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inFrom, inFrom))
        for (const ITrackItemRef& clip : ClipsOf(inSequence, inFrom, sound->GetEnd()))
            if (sound->GetMediaType() == kMediaType_Audio && clip == PictureAt(inSequence, clip->GetStart()))
                Expect(IClipTrackItemRef(clip)->IsLinked() || !AreOneShot(inSequence, sound, clip),
                       "pictures that are linked with their sound");
}

} // namespace Recipes
