/*
 * Prepares a cut through the film where sound may run on beyond its picture. If the caller passes
 * a list of words, such sound is first trimmed back to the cut, and the list keeps how far it went
 * and which subtitles it had. RunOn takes that list after the film has changed and lets the sound
 * run on again from wherever its edge lies then. TakeWordsBack for a shot uses the same trimming
 * without a list, so there the words don't return. Ways along the film have a sign: behind an edge
 * they are positive, before it negative.
 */
#include "PartShots.h"

#include <algorithm>
#include <ranges>

#include "Clips.h"
#include "Expect.h"
#include "Fades.h"
#include "MoveInTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kSentence(1.5); // or there are a few words

SequenceTrimType OtherSide(SequenceTrimType inSide)
{
    return inSide == kSequenceTrimType_Tail ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
}

// Counts what begins in this span: one for a chapter, and one for each sound outside the shots. A
// sound that was already running doesn't count, nor one in the last 1.5 seconds: from 10 to 14 s,
// one at 12 s counts and one at 13 s doesn't. std::max keeps a shorter span from turning round.
int CountNext(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    return (FindChapter(inSequence, inStart) < inEnd) +
           std::ranges::count_if(ClipsOf(inSequence, inStart, std::max(inStart, inEnd - kSentence)),
                                 [&](const auto& clip) {
                                     return clip->GetMediaType() == kMediaType_Audio && clip->GetStart() >= inStart &&
                                            !BelongsToShot(inSequence, clip);
                                 });
}

// Positive if the edge lies outside the picture, whichever side it is. For a picture from 10 to 20
// s, a head at 8 s and a tail at 22 s both give 2 s.
TickTime WayBeyond(const TickTime& inEdge, const ITrackItemRef& inPicture, SequenceTrimType inSide)
{
    const TickTime way = inEdge - EdgeOf(inPicture, inSide);
    return inSide == kSequenceTrimType_Tail ? way : -way;
}

// The music is low for as long as one hears them.
static TickTime TrimWords(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inSound,
                          SequenceTrimType inSide, const TickTime& inWish)
{
    // The words have to be found before the trim, while the sound still has its old length.
    const std::vector<HeardWords> words = FindWords(inSequence, {inSound});
    const TickTime way = TrimOne(transaction, inSequence, inSound, inSide, inWish);
    MoveFades(transaction, inSequence, words);
    return way;
}

// Where a photo or a pause parts the words of a speaker, the outer ones are a piece of their own.
static ITrackItemRef FindOuterPiece(const ISequenceRef& inSequence, const ITrackItemRef& inSound,
                                    const ITrackItemRef& inPicture, SequenceTrimType inSide)
{
    const ITrackItemRef piece = ItemBeside(inSequence, inSound, inSide);
    // The neighbour counts if the sound reaches at least to the edge of its picture, and if it has
    // the same source, no links and no voice of its own. Otherwise the sound itself is returned,
    // so a caller can measure either one in the same way.
    const bool isCut = inSound != inPicture && WayBeyond(EdgeOf(inSound, inSide), inPicture, inSide) >= kTime_Zero &&
                       HaveOneSource(piece, inSound) && !IClipTrackItemRef(piece)->IsLinked() &&
                       !IsVoice(inSequence, piece);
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
        const ITrackItemRef piece = FindOuterPiece(inSequence, sound, inPicture, inSide);
        Expect(!outWords || piece == sound || !AreOneShot(inSequence, sound, piece),
               "an overwrite, since " + NameOf(sound) + " speaks on across it");
        // RunOn can draw out the sound but not bring back a removed piece, so with a list the
        // sound itself is measured.
        const ITrackItemRef& outer = outWords ? sound : piece;
        const TickTime edge = EdgeOf(outer, inSide);
        if (WayBeyond(edge, inPicture, inSide) <= kTime_Zero) continue;
        const auto [first, last] = std::minmax({cut, edge});
        // These are lifted before the trim. With a list they wait in it until RunOn lands them.
        const std::vector<Companion> subtitles = LiftSubtitles(transaction, inSequence, first, last);
        // True if the sound reaches into the picture of the next speaker. If the cut is at 10 s,
        // the sound ends at 14 s and that picture begins at 12 s, the way noted is 4 s, of which 2
        // s are alone. Both count from the cut, so they still hold when the film has moved.
        const bool isOverFace = IClipTrackItemRef(next) && WayBeyond(edge, next, other) < kTime_Zero;
        const TickTime alone = isOverFace ? EdgeOf(next, other) : edge; // until then nobody else speaks
        if (outWords)
            outWords->push_back(
                {sound, inSide, edge - cut, alone - cut, CountNext(inSequence, first, last), subtitles});
        if (outer != sound)
            transaction.AddAction(
                ISequenceEditorRef(inSequence)->CreateRemoveItemsAction(SelectOne(outer), /*ripple*/ false));
        // If an outer piece was removed, the sound may already end at the cut, and the wish is
        // zero.
        TrimWords(transaction, inSequence, sound, inSide, cut - EdgeOf(sound, inSide));
        Expect(EdgeOf(sound, inSide) == cut, "sound that meets its picture");
        if (!outWords) LandCompanions(transaction, inSequence, subtitles);
        if (!isOverFace) continue;
        // In the example above, sound of the next speaker that begins at 14 s is drawn out to 12
        // s, where its picture begins.
        for (const ITrackItemRef& own : ItemsOf(SelectShot(inSequence, next))) // if it was cut off there
            if (EdgeOf(own, other) == edge) TrimOne(transaction, inSequence, own, other, alone - edge);
    }
}

void RunOn(ITransaction& transaction, const ISequenceRef& inSequence, const Words& inWords)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    for (const auto& [sound, side, way, alone, count, subtitles] : inWords) {
        // A sound that is gone is passed over, but its subtitles still land below.
        if (IsThere(inSequence, sound)) {
            const TickTime cut = EdgeOf(sound, side);
            const ITrackItemRef next = FindSpeaker(inSequence, cut, side);
            const TickTime room = (next ? EdgeOf(next, OtherSide(side)) : kTime_Zero) - cut;
            const bool isTail = side == kSequenceTrimType_Tail;
            // The shorter way wins. Before a head both are negative, so that is the larger one: of
            // -3 s and -2 s it takes -2 s.
            const TickTime wish = isTail ? std::min(way, room) : std::max(way, room);
            // The braces matter: minmax of a list returns copies, while with two arguments it
            // would keep a reference to the sum, which is gone after this line.
            const auto [first, last] = std::minmax({cut, cut + wish});
            const int meanwhile = CountNext(inSequence, first, last);
            const IClipTrackItemRef noise(ItemBeside(inSequence, sound, side));
            // This comes before the trim, to make room on the track for the words.
            if (first < last && noise && noise->IsMuted()) // nobody hears it
                transaction.AddAction(
                    ISequenceEditorRef(inSequence)
                        ->CreateLiftTrackAction(kMediaType_Audio, sound->GetTrackIndex(), first, last));
            // What ran on over the next speaker may be lost, but not what was alone. If 2 s were
            // alone and 1.5 s come back, 0.5 s are lost, which is more than the one frame allowed.
            const TickTime lost = alone - TrimWords(transaction, inSequence, sound, side, wish);
            Expect(meanwhile <= count && (isTail ? lost : -lost) <= rounding,
                   std::string("a roll of the cut ") + (isTail ? "behind " : "before ") + NameOf(sound) +
                       ", or more silent pictures for these words");
        }
        LandCompanions(transaction, inSequence, subtitles);
    }
}

// Both sides are measured before either is trimmed, since one long sentence lets the words stay on
// both.
void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot)
{
    const auto sides = {kSequenceTrimType_Head, kSequenceTrimType_Tail};
    bool stays = false;
    for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inShot)))
        for (const SequenceTrimType side : sides)
            stays |= // a sentence
                WayBeyond(EdgeOf(FindOuterPiece(inSequence, sound, inShot, side), side), inShot, side) > kSentence;
    // Even a long sentence is taken back where it would run into a gap or over somebody who
    // speaks.
    for (const SequenceTrimType side : sides)
        if (const ITrackItemRef next = ItemBeside(inSequence, inShot, side);
            !stays || !IClipTrackItemRef(next) || Speaks(inSequence, next))
            RollSoundBack(transaction, inSequence, inShot, side);
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inCut, Words* outWords)
{
    if (!outWords || SpeaksOn(inSequence, inCut)) return;
    ExpectOwnSound(inSequence, inCut);
    // The tail belongs to the picture before the cut, so the search goes the other way from the
    // side that is trimmed.
    for (const SequenceTrimType side : {kSequenceTrimType_Tail, kSequenceTrimType_Head})
        RollSoundBack(transaction, inSequence, FindSpeaker(inSequence, inCut, OtherSide(side)), side, outWords);
}

void ExpectNoPause(const ISequenceRef& inSequence, const TickTime& inTime)
{
    // One frame earlier lies the picture before the cut, so a silent one on either side is found.
    const TickTime before = inTime - TickTime(1, inSequence->GetVideoFrameRate());
    const bool isSilent =
        IsSilent(inSequence, PictureAt(inSequence, before)) || IsSilent(inSequence, PictureAt(inSequence, inTime));
    Expect(!isSilent || !SpeaksOn(inSequence, inTime), "an overwrite, since somebody speaks on across it");
}

// Companions lie on both sides of what comes in. A short rest would flash, and one has to read a title.
void CutAbove(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    if (!IClipTrackItemRef(PictureAt(inSequence, inTime))) return; // the film ends there
    const ITrackItemGroup::Items clips = ClipsOf(inSequence, inTime, inTime);
    // If the photo were cut first, its title could be measured by one half of it.
    for (const ITrackItemRef& clip : clips | std::views::reverse) { // a title lies above its photo
        if (clip->GetMediaType() != kMediaType_Video || !IsCompanion(inSequence, clip)) continue;
        const ITrackItemRef found = FindPhoto(inSequence, clip);
        const bool isSubtitle = IsSubtitle(inSequence, clip);
        const ITrackItemRef& photo = found && !isSubtitle ? found : clip;
        // Each rest has to be longer than this. Without a photo, a clip from 10 to 13 s is cut at
        // 11.5 s but not at 11 s. A title is measured by its photo, a subtitle by itself.
        const TickTime least(found ? 0.7 : 1.2);
        if (photo->GetStart() + least < inTime && photo->GetEnd() - least > inTime)
            CutTracks(transaction, inSequence, {TrackOf(inSequence, clip)}, inTime);
    }
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime, Words* outWords,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    TakeWordsBack(transaction, inSequence, inTime, outWords);
    if (outWords) CutAbove(transaction, inSequence, inTime); // something comes in
    // This comes after the words are taken back, or sound that runs on would be cut in two here
    // instead of trimmed.
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inTime, inTime))
        if (IsOfShot(inSequence, clip)) CutTracks(transaction, inSequence, {TrackOf(inSequence, clip)}, inTime);
    if (!ShotsOf(inSequence).empty()) return;
    // The end is aligned first, since sound can end between two frames.
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inTime, inTime)) // speech, in a film of sound alone
        Expect(!MovesWithFilm(TrackOf(inSequence, sound)) ||
                   sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

} // namespace Recipes
