/*
 * Compares what lies beside each voice before and after an edit. FindVoices has to run before the
 * edit, as it notes the pictures and the other sounds along each voice. After the edit the same
 * search runs again on the clips that are still there, and the two lists are matched by footage
 * and source time. One check can shift a voice by less than kFewWords to keep others from talking
 * into it, the other changes nothing and throws if words have lost their pictures.
 */
#include "Voices.h"

#include <algorithm>

#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "SourceTimes.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kFewWords(1.5);

static TickTime GetLength(const Neighbour& inEach) { return inEach.end - inEach.start; }
static std::string NameOf(const Neighbour& inEach) { return ORX::MakeStdString(inEach.footage->GetName()); }

// A long recording shows and says something else in each of its parts.
static bool AreOne(const Neighbour& inOld, const Neighbour& inNow)
{
    // The gap between the two source times has to be less than what was played of the earlier one
    // plus 10 s. If 4 s were played from 20 s on, a piece from 33 s on still belongs to it (13 <
    // 14), and one from 35 s on does not (15 < 14 fails).
    const TickTime way = inNow.source - inOld.source, beside(10.0);
    return inOld.footage == inNow.footage && way < inOld.played + beside && -way < inNow.played + beside;
}

// Times count from the start of the voice, so the lists from before and after can be compared even
// if the voice itself has moved. Pictures come first, then the other clips that are heard, then
// perhaps an end of the film or chapter.
static std::vector<Neighbour> FindNeighbours(const ISequenceRef& inSequence, const ITrackItemRef& inVoice)
{
    const TickTime start = inVoice->GetStart(), end = inVoice->GetEnd();
    std::vector<Neighbour> neighbours;
    for (TickTime time = start, last; time < end; time = last) {
        const ITrackItemRef picture = PictureAt(inSequence, time);
        const IClipTrackItemRef clip(picture);
        last = picture ? std::min(picture->GetEnd(), end) : end;
        if (!clip) continue; // room for one that comes in
        // Negative for a shot that plays backwards, so its size is taken below.
        const TickTime source = GetSourceTime(clip, time), way = GetSourceTime(clip, last) - source;
        const Neighbour now{FootageOf(picture), /*is heard*/ false, time - start, last - start, source,
                            std::max(way, -way)};
        // Pieces of one recording become one neighbour, which keeps the start and source of its
        // first piece and gets the end of the latest. Cutting a shot in two is therefore no
        // change.
        const auto piece = std::ranges::find_if(neighbours, [&](const Neighbour& old) { return AreOne(old, now); });
        (piece == neighbours.end() ? neighbours.emplace_back(now) : *piece).end = now.end;
    }
    for (const ITrackItemRef& clip : ClipsOf(inSequence, start, end)) {
        if (clip == inVoice || !IsHeard(inSequence, clip)) continue;
        const TickTime first = std::max(clip->GetStart(), start), last = std::min(clip->GetEnd(), end);
        // Slow sound counts with the source it uses: 4 s in the film that play 1 s of source are 1
        // s of talk.
        const TickTime source = GetSourceTime(IClipTrackItemRef(clip), first),
                       way = GetSourceTime(IClipTrackItemRef(clip), last) - source,
                       length = std::min(last - first, std::max(way, -way)); // it can stand still
        neighbours.push_back(
            {FootageOf(clip), /*is heard*/ true, first - start, first - start + length, source, std::max(way, -way)});
    }
    // The end of the film or chapter is treated like somebody who talks until the voice is over,
    // but without footage. The search begins kFewWords into the voice, so that a chapter starting
    // along with it is not taken for its end.
    const TickTime limit = std::min(LimitOfFilm(inSequence), FindChapter(inSequence, start + kFewWords));
    if (limit < end) neighbours.push_back({nullptr, /*is heard*/ true, limit - start, end - start, {}, {}});
    return neighbours;
}

Voices FindVoices(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime someWords(10.0); // a story can go on with other photos
    Voices voices;
    // The range is wider on both sides, since a voice outside the edit can still be affected by
    // it.
    for (const ITrackItemRef& voice : ClipsOf(inSequence, inStart - someWords, inEnd + someWords))
        if (IsVoice(inSequence, voice)) voices.push_back({voice, voice->GetStart(), FindNeighbours(inSequence, voice)});
    return voices;
}

// Who is heard for longer than before, and for how long. What a voice has explained is noise, and can go on.
static std::pair<Neighbour, TickTime> FindNewTalk(const ISequenceRef& inSequence, const Voice& inVoice)
{
    constexpr TickTime kMoment(0.15);
    std::pair<Neighbour, TickTime> talk;
    for (const Neighbour& now : FindNeighbours(inSequence, inVoice.clip)) {
        TickTime before;
        for (const Neighbour& old : inVoice.neighbours) // many edits would add up
            if (old.isHeard && GetLength(old) > kMoment && AreOne(old, now)) before += GetLength(old);
        // Passes over talk that already had kFewWords beside this voice, and growth of no more
        // than a moment.
        if (!now.isHeard || before >= kFewWords || GetLength(now) - before <= kMoment) continue;
        // This is how far the voice would have to move, not how long the other talks. Talk from 0
        // to 0.8 s, with 0.3 s there before, asks for 0.5 s later. Talk that begins at 8.5 s in a
        // voice of 10 s asks for 1.5 s earlier, even if it ends at 9 s.
        const TickTime length = (now.start == kTime_Zero ? now.end : inVoice.clip->GetDuration() - now.start) - before;
        if (length > talk.second) talk = {now, length};
    }
    return talk;
}

// Works on the sequence as the edit has left it. A short overlap is first solved by moving the
// voice, and what is left of it, or was too long from the start, goes to ExpectRoom.
void KeepVoicesAlone(ITransaction& transaction, const ISequenceRef& inSequence, const Voices& inBefore,
                     const Change& inChange)
{
    for (const Voice& voice : inBefore) {
        const ITrackItemRef& clip = voice.clip;
        if (!IsThere(inSequence, clip)) continue;
        GroupAnew(transaction, inSequence, clip);
        auto [talk, length] = FindNewTalk(inSequence, voice);
        if (length > kTime_Zero && length < kFewWords) {
            const TickTime start = clip->GetStart(), end = clip->GetEnd();
            // Moving earlier stops at the start of the picture the voice begins on, so it does not
            // slide onto the one before.
            const TickTime first = PictureAt(inSequence, start)->GetStart(),
                           now = talk.start == kTime_Zero ? start + length : std::max(start - length, first);
            if (const ITrackItemRef other = FindInWay(inSequence, clip, now))
                ExpectRoom(length, clip, NameOf(other) + " is heard there", voice.start, inChange);
            ExpectUnlocked(inSequence, {clip});
            // Subtitles are lifted while the old start and end still hold, and land again once the
            // voice has its new place.
            const std::vector<Companion> subtitles = LiftSubtitles(transaction, inSequence, start, end);
            LandClip(transaction, inSequence, clip, SelectOne(clip), now, now + clip->GetDuration());
            LandCompanions(transaction, inSequence, subtitles);
            // Measured again, because the move may have been cut short by the picture or have met
            // somebody else.
            std::tie(talk, length) = FindNewTalk(inSequence, voice);
        }
        if (length > kTime_Zero)
            ExpectRoom(length, clip,
                       talk.footage ? NameOf(talk) + " is heard there" : "the film or its chapter ends there",
                       voice.start, inChange);
    }
}

void KeepVoicesOnPictures(const ISequenceRef& inSequence, const Voices& inBefore, const Change& inChange)
{
    for (const auto& [voice, start, before] : inBefore) {
        if (!IsThere(inSequence, voice)) continue;
        // Both ranges are in the times before the edit, hence the noted start and not the present
        // one.
        const auto isMoved = [&, start = start](const Neighbour& each) {
            return inChange.IsMove() && start + each.start < inChange.end && start + each.end > inChange.start;
        };
        const bool isReordered = std::ranges::any_of(before, isMoved);
        std::vector<Neighbour> told = before;            // of these pictures
        std::erase_if(told, [&](const Neighbour& each) { // it can only touch one
            return each.isHeard || (GetLength(each) < TickTime(1.0) && !isMoved(each));
        });
        const std::vector<Neighbour> after = FindNeighbours(inSequence, voice);
        for (const Neighbour& old : told) {
            const auto isSeen = [&](const Neighbour& now) {
                // A quarter of the old stretch is enough. A picture beside the voice from 0 to 8 s
                // that is now there from 6 to 12 s shares 2 s, and 2 * 4 reaches 8.
                const TickTime shared = std::min(old.end, now.end) - std::max(old.start, now.start);
                return !now.isHeard && AreOne(old, now) && shared * 4 >= GetLength(old);
            };
            // The time in the message is where the picture came in under the voice, or, if the
            // voice began on it, where it went out.
            Expect(isReordered || !inChange(start + old.start) || std::ranges::any_of(after, isSeen),
                   NameOf(voice) + " cut in its pause at " +
                       TellTime(start + (old.start > kTime_Zero ? old.start : old.end)) +
                       ", or its words would leave " + NameOf(old));
        }
        TickTime strange; // how long it tells of others
        for (const Neighbour& now : after) {
            if (now.isHeard || std::ranges::any_of(told, [&](const Neighbour& old) { return AreOne(old, now); }))
                continue;
            // Strangers add up: two new shots of 0.8 s each pass one by one, but the second brings
            // the sum to 1.6 s and is named.
            strange += GetLength(now);
            if (strange >= kFewWords) ExpectRoom(strange, voice, "it does not tell of " + NameOf(now), start, inChange);
        }
    }
}

} // namespace Recipes
