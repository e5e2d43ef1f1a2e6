#include "PartShots.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IAudioProcessor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kSentence(1.5); // or there are a few words

SequenceTrimType OtherSide(SequenceTrimType inSide)
{
    return inSide == kSequenceTrimType_Tail ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
}

int CountNext(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    return (FindChapter(inSequence, inStart) < inEnd) +
           std::ranges::count_if(ClipsOf(inSequence, inStart, std::max(inStart, inEnd - kSentence)),
                                 [&](const auto& clip) {
                                     return clip->GetMediaType() == kMediaType_Audio && clip->GetStart() >= inStart &&
                                            !BelongsToShot(inSequence, clip);
                                 });
}

void FollowCut(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inCut, const TickTime& inWay)
{
    const IMarkerRef note = IMarkerOwnerRef(inSequence)->GetMarkers()->GetMarkerAtTime(inCut);
    if (note && IsChapter(note)) MoveNote(transaction, inSequence, note, inCut + inWay);
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2, length = std::max(inWay, -inWay);
    const bool isLater = inWay > kTime_Zero;
    for (const auto& type : {kMediaType_Audio, kMediaType_Video}) { // songs, or the labels of two rows
        ITrackItemRef ends, begins;
        for (const ITrackItemRef& song : ClipsOf(inSequence, inCut - rounding, inCut + rounding)) {
            if (song->GetMediaType() != type || BelongsToShot(inSequence, song) ||
                !MovesWithFilm(TrackOf(inSequence, song)))
                continue;
            if (song->GetStart() > inCut - rounding) begins = song;
            if (song->GetEnd() < inCut + rounding) ends = song;
        }
        if (ends && begins && FindRest(isLater ? ends : begins) < length) continue; // one of both cannot ring on
        const auto trim = [&](const ITrackItemRef& song, const TickTime& way) {
            if (song) TrimOne(transaction, inSequence, song, kSequenceTrimType_Tail, way);
        };
        trim(isLater ? begins : ends, -length);
        if (!begins || (!ends && !isLater)) continue;
        const std::vector<Fade> fades = FindFades(inSequence, begins);
        MoveInTime(transaction, inSequence, SelectOne(begins), inWay);
        trim(isLater ? ends : begins, length);
        AddFades(transaction, inSequence, fades);
    }
}

static TickTime WayBeyond(const TickTime& inEdge, const ITrackItemRef& inPicture, SequenceTrimType inSide)
{
    const TickTime way = inEdge - EdgeOf(inPicture, inSide);
    return inSide == kSequenceTrimType_Tail ? way : -way;
}

// Where a pause was cut out, the early words of a speaker are a piece of their own.
static ITrackItemRef FindOuterPiece(const ISequenceRef& inSequence, const ITrackItemRef& inSound,
                                    const ITrackItemRef& inPicture, SequenceTrimType inSide)
{
    const ITrackItemRef piece = ItemBeside(inSequence, inSound, inSide);
    const bool isCut = inSound != inPicture && WayBeyond(EdgeOf(inSound, inSide), inPicture, inSide) >= kTime_Zero &&
                       HaveOneSource(piece, inSound) && !IClipTrackItemRef(piece)->IsLinked();
    return isCut ? piece : inSound;
}

//     V | A | Photo | B |          V | A | Photo | B |
//     A |     A    |  B |    ->    A | A |       | B |
void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide, Words* outWords)
{
    if (!IClipTrackItemRef(inPicture)) return; // a gap
    const TickTime cut = EdgeOf(inPicture, inSide);
    const ITrackItemRef next = FindSpeaker(inSequence, cut, inSide);
    const SequenceTrimType other = OtherSide(inSide);
    for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inPicture))) {
        const ITrackItemRef outer = outWords ? sound : FindOuterPiece(inSequence, sound, inPicture, inSide);
        const TickTime edge = EdgeOf(outer, inSide);
        if (WayBeyond(edge, inPicture, inSide) <= kTime_Zero) continue;
        const auto [first, last] = std::minmax({cut, edge});
        const std::vector<Companion> subtitles = LiftSubtitles(transaction, inSequence, sound, first, last);
        const bool isOverFace = IClipTrackItemRef(next) && WayBeyond(edge, next, other) < kTime_Zero;
        const TickTime alone = isOverFace ? EdgeOf(next, other) : edge; // until then nobody else speaks
        if (outWords)
            outWords->push_back(
                {sound, inSide, edge - cut, alone - cut, CountNext(inSequence, first, last), subtitles});
        if (outer != sound)
            transaction.AddAction(
                ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectOne(outer), /*ripple*/ false));
        TrimOne(transaction, inSequence, sound, inSide, cut - EdgeOf(sound, inSide));
        Expect(EdgeOf(sound, inSide) == cut, "sound that meets its picture");
        if (!outWords) LandCompanions(transaction, inSequence, subtitles);
        if (!isOverFace) continue;
        for (const ITrackItemRef& own : ItemsOf(SelectShot(inSequence, next))) // if it was cut off there
            if (EdgeOf(own, other) == edge) TrimOne(transaction, inSequence, own, other, alone - edge);
    }
}

void RunOn(ITransaction& transaction, const ISequenceRef& inSequence, const Words& inWords)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    for (const auto& [sound, side, way, alone, count, subtitles] : inWords) {
        if (IsThere(inSequence, sound)) {
            const TickTime cut = EdgeOf(sound, side);
            const ITrackItemRef next = FindSpeaker(inSequence, cut, side);
            const TickTime room = (next ? EdgeOf(next, OtherSide(side)) : kTime_Zero) - cut;
            const bool isTail = side == kSequenceTrimType_Tail;
            const TickTime wish = isTail ? std::min(way, room) : std::max(way, room);
            const auto [first, last] = std::minmax({cut, cut + wish});
            const int meanwhile = CountNext(inSequence, first, last);
            const IClipTrackItemRef noise(ItemBeside(inSequence, sound, side));
            if (noise && noise->IsMuted()) // nobody hears it
                transaction.AddAction(
                    ISequenceEditorRef(inSequence)
                        ->CreateLiftTrackAction(kMediaType_Audio, sound->GetTrackIndex(), first, last));
            const TickTime lost = alone - TrimOne(transaction, inSequence, sound, side, wish);
            Expect(meanwhile <= count && (isTail ? lost : -lost) <= rounding,
                   std::string("a roll of the cut ") + (isTail ? "behind " : "before ") + NameOf(sound) +
                       ", or more silent pictures for his words");
        }
        LandCompanions(transaction, inSequence, subtitles);
    }
}

// Somebody can have made one of both louder.
static ORX::HashData GainAndEffectsOf(const ITrackItemRef& inSound)
{
    AudioHashAccumulator bytes;
    bytes.AddValue(IAudioClipRef(ClipOf(inSound))->GetGain());
    std::vector<IComponentRef> effects;
    IComponentOwnerRef(inSound)->GetComponentChain()->GetComponents(effects);
    for (const IComponentRef& effect : effects)
        if (const IAudioProcessorRef processor{effect}) processor->AppendToRenderHash(bytes, /*force*/ true);
    return bytes.GetBytes();
}

//     V | A | Photo | Photo |          V | A | Photo | Photo |
//     A |  A  |      A      |    ->    A |         A         |
void JoinWords(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
               const TickTime& inEnd)
{
    for (const ITrackItemRef& words : ClipsOf(inSequence, inStart, inEnd))
        for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail}) {
            if (!IsThere(inSequence, words) || IClipTrackItemRef(words)->IsLinked() || !IsHeard(inSequence, words))
                continue;
            const ITrackItemRef next = ItemBeside(inSequence, words, side);
            if (!AreOneShot(inSequence, words, next) || !IClipTrackItemRef(next)->IsLinked() ||
                !IsHeard(inSequence, next) || GainAndEffectsOf(words) != GainAndEffectsOf(next))
                continue;
            const TickTime way = words->GetDuration();
            transaction.AddAction(
                ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectOne(words), /*ripple*/ false));
            TrimOne(transaction, inSequence, next, OtherSide(side), side == kSequenceTrimType_Head ? way : -way);
        }
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                   const std::pair<TickTime, TickTime>& inPart)
{
    const bool closesUp = inPart.first < inPart.second;
    const auto [start, end] = closesUp ? inPart : std::pair(inShot->GetStart(), inShot->GetEnd());
    bool speaksOn = false, isSeen = false, isSentence = false;
    for (const auto& [side, edge] : {std::pair(kSequenceTrimType_Head, start), {kSequenceTrimType_Tail, end}}) {
        const ITrackItemRef next = FindSpeaker(inSequence, edge, side);
        speaksOn |= AreOneShot(inSequence, next, inShot);
        isSeen |= HaveOneSource(next, inShot);
        for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inShot))) {
            const ITrackItemRef outer = FindOuterPiece(inSequence, sound, inShot, side);
            isSentence |= WayBeyond(EdgeOf(outer, side), inShot, side) > kSentence;
        }
    }
    const bool stays = speaksOn || (closesUp && isSeen && isSentence);
    for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
        if (const ITrackItemRef next = ItemBeside(inSequence, inShot, side);
            !stays || !IClipTrackItemRef(next) || Speaks(inSequence, next))
            RollSoundBack(transaction, inSequence, inShot, side);
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inCut, Words* outWords)
{
    if (!outWords || SpeaksOn(inSequence, inCut)) return;
    ExpectOwnSound(inSequence, inCut);
    for (const SequenceTrimType side : {kSequenceTrimType_Tail, kSequenceTrimType_Head})
        RollSoundBack(transaction, inSequence, FindSpeaker(inSequence, inCut, OtherSide(side)), side, outWords);
}

void ExpectNoPause(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const TickTime before = inTime - TickTime(1, inSequence->GetVideoFrameRate());
    const bool isSilent =
        IsSilent(inSequence, PictureAt(inSequence, before)) || IsSilent(inSequence, PictureAt(inSequence, inTime));
    Expect(!isSilent || !SpeaksOn(inSequence, inTime), "an overwrite, since somebody speaks on across it");
}

void ExpectNoVoice(const ISequenceRef& inSequence, const TickTime& inTime, const ITrackItemRef& inMoved)
{
    const TickTime some(1.0);
    for (const ITrackItemRef& voice : ClipsOf(inSequence, inTime, inTime))
        Expect(!IsVoice(inSequence, voice) || voice->GetStart() + some > inTime || voice->GetEnd() - some < inTime ||
                   (inMoved && GetShared(inMoved, voice->GetStart(), voice->GetEnd()) > kTime_Zero),
               "an overwrite or a roll, since " + NameOf(voice) + " is heard across it, or a cut there in " +
                   NameOf(voice) + ", which then pauses");
}

// A name would be read twice, unless it lies on a photo, or is a long one. A short rest would flash, most of all on
// another shot.
void CutCutaways(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                 const TickTime& inEnd)
{
    const TickTime half(0.5);
    const ITrackItemRef picture = PictureAt(inSequence, inEnd);
    if (!IClipTrackItemRef(picture)) return; // the film ends there
    const ITrackItemRef last = PictureAt(inSequence, inStart - TickTime::TicksToTime(1));
    const bool isWithinShot = last == picture || AreOneShot(inSequence, last, picture);
    const ITrackItemGroup::Items clips = ClipsOf(inSequence, inEnd, inEnd);
    for (const ITrackItemRef& clip : clips | std::views::reverse) { // a title lies above its photo
        if (clip->GetMediaType() != kMediaType_Video || !IsCompanion(inSequence, clip)) continue;
        const ITrackItemRef found = FindPhoto(inSequence, clip);
        const bool isSubtitle = IsSubtitle(inSequence, clip); // its sentence can be parted, too
        if (isSubtitle && (inStart < inEnd || (found && IsVoice(inSequence, found)))) continue;
        const ITrackItemRef& photo = found && !isSubtitle ? found : clip;
        const bool isOnBoth = found || IsStill(FootageOf(picture)) || clip->GetDuration() > TickTime(8.0);
        const TickTime least =
            isWithinShot || !Hides(photo) ? half : std::min(TickTime(1.6), photo->GetDuration() * 0.4);
        if (isOnBoth && photo->GetStart() + least < inStart && photo->GetEnd() - least > inEnd)
            CutTracks(transaction, inSequence, {TrackOf(inSequence, clip)}, inEnd);
    }
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime, Words* outWords,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    TakeWordsBack(transaction, inSequence, inTime, outWords);
    if (outWords) CutCutaways(transaction, inSequence, inTime, inTime); // something comes in
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inTime, inTime))
        if (IsOfShot(inSequence, clip)) CutTracks(transaction, inSequence, {TrackOf(inSequence, clip)}, inTime);
    if (!ShotsOf(inSequence).empty()) return;
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inTime, inTime)) // speech, in a film of sound alone
        Expect(!MovesWithFilm(TrackOf(inSequence, sound)) ||
                   sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

} // namespace Recipes
