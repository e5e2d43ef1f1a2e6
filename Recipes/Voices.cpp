#include "Voices.h"

#include <algorithm>
#include <cmath>

#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "SourceTimes.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

constexpr TickTime kMoment(0.05), kBeside(10.0), kFewWords(1.5); // of talk

Talk FindTalk(const ISequenceRef& inSequence, const ITrackItemRef& inVoice, const ITrackItemGroup::Items& inClips)
{
    const TickTime offset = ClipOf(inVoice)->GetInPoint() - inVoice->GetStart();
    const TickTime end = std::min(LimitOfFilm(inSequence), FindChapter(inSequence, inVoice->GetStart() + kFewWords));
    Talk talk{{nullptr, end + offset, kAway}}; // nobody may speak behind the last picture, or into the next chapter
    for (const ITrackItemRef& clip : inClips) {
        if (clip == inVoice || !IsHeard(inSequence, clip)) continue;
        const auto sourceAt = [&](const TickTime& time) { return GetSourceTime(IClipTrackItemRef(clip), time); };
        TickTime start = clip->GetStart(), time = std::max(start, inVoice->GetStart());
        for (const TickTime last = std::min(clip->GetEnd(), inVoice->GetEnd()) - kMoment; time < last; time += kMoment)
            if (sourceAt(time) == sourceAt(time + kMoment)) { // nothing is heard while it stands still
                talk.push_back({FootageOf(clip), start + offset, time + offset, sourceAt(start)});
                start = time + kMoment;
            }
        talk.push_back({FootageOf(clip), start + offset, clip->GetEnd() + offset, sourceAt(start)});
    }
    return talk;
}

Voices FindVoices(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime someWords(10.0); // a story can go on with other photos
    Voices voices;
    for (const ITrackItemRef& voice : ClipsOf(inSequence, inStart - someWords, inEnd + someWords))
        if (IsVoice(inSequence, voice))
            voices.push_back({voice, voice->GetStart(),
                              FindTalk(inSequence, voice, ClipsOf(inSequence, voice->GetStart(), voice->GetEnd()))});
    std::ranges::stable_sort(voices, {}, &Voice::start);
    return voices;
}

// Who talks, for each twentieth of a second. Others may do so only where they were heard, unless that was a third of
// what they say, or of the voice: then it is the noise of pictures. What they say in another part of their footage is
// something else.
static std::vector<std::pair<TickTime, IMasterClipRef>> FindNewTalk(const ISequenceRef& inSequence,
                                                                    const ITrackItemRef& inVoice, Talk before)
{
    const TickTime start = ClipOf(inVoice)->GetInPoint(), end = start + inVoice->GetDuration();
    const auto lengthOf = [&](const Speech& old) { return std::min(old.end, end) - std::max(old.start, start); };
    std::erase_if(before, [&](const Speech& old) { return lengthOf(old) <= kMoment * 3; }); // or many edits add up
    const Talk now = FindTalk(inSequence, inVoice, ClipsOf(inSequence, inVoice->GetStart(), inVoice->GetEnd()));
    std::vector<std::pair<TickTime, IMasterClipRef>> talk;
    for (TickTime time = start + kMoment / 2; time < end; time += kMoment) {
        const auto isNow = [&](const Speech& speech) { return time >= speech.start && time < speech.end; };
        const auto speaker = std::ranges::find_if(now, [&](const Speech& speech) {
            const TickTime length = speech.end - speech.start;
            return isNow(speech) && std::ranges::none_of(before, [&](const Speech& old) {
                       const bool isSame = old.who == speech.who && old.source < speech.source + length + kBeside &&
                                           speech.source < old.source + old.end - old.start + kBeside;
                       return isSame &&
                              (isNow(old) ||
                               lengthOf(old) * 3 > std::min(std::max(old.end - old.start, length), end - start));
                   });
        });
        if (speaker != now.end()) talk.emplace_back(time - start, speaker->who);
    }
    return talk;
}

void KeepVoicesAlone(ITransaction& transaction, const ISequenceRef& inSequence, const Voices& inBefore)
{
    constexpr std::size_t kFew = 2;
    for (const auto& [voice, old, before] : inBefore) {
        if (!IsThere(inSequence, voice)) continue;
        auto talk = FindNewTalk(inSequence, voice, before);
        if (talk.size() <= kFew) continue;
        const TickTime start = voice->GetStart(), first = PictureAt(inSequence, start)->GetStart();
        const TickTime now = talk.front().first < kMoment // then he begins a little later, and otherwise earlier
                                 ? start + talk.back().first + kMoment / 2
                                 : std::max(start + talk.front().first - kMoment / 2 - voice->GetDuration(), first);
        if (std::abs((now - start).ToSeconds()) < kFewWords.ToSeconds()) {
            ExpectUnlocked(inSequence, {voice});
            const std::vector<Companion> subtitles =
                LiftSubtitles(transaction, inSequence, voice, start, voice->GetEnd());
            LandClip(transaction, inSequence, voice, SelectOne(voice), now, /*end*/ now + voice->GetDuration());
            LandCompanions(transaction, inSequence, subtitles);
            talk = FindNewTalk(inSequence, voice, before);
        }
        if (talk.size() > kFew)
            ExpectRoom(kMoment * double(talk.size()), voice,
                       talk.back().second ? ORX::MakeStdString(talk.back().second->GetName()) + " is heard there"
                                          : "the film or its chapter ends there",
                       voice->GetStart() + talk.front().first);
    }
}

Told FindWhatIsTold(const ISequenceRef& inSequence, const Voices& inVoices)
{
    Told told;
    for (const auto& [voice, old, talk] : inVoices) {
        if (!IsThere(inSequence, voice)) continue;
        const TickTime start = voice->GetStart(), end = voice->GetEnd();
        for (const ITrackItemRef& clip : ClipsOf(inSequence, start, end)) {
            if (clip != PictureAt(inSequence, clip->GetStart())) continue;
            const TickTime first = std::max(clip->GetStart(), start) - start,
                           last = std::min(clip->GetEnd(), end) - start;
            told.try_emplace({voice, FootageOf(clip)}, first, last).first->second.second = last;
        }
    }
    return told;
}

void KeepVoicesOnPictures(const ISequenceRef& inSequence, const Voices& inVoices, Told inBefore)
{
    const Told told = FindWhatIsTold(inSequence, inVoices);
    std::vector<std::pair<Told::key_type, Told::mapped_type>> after(told.begin(), told.end());
    std::ranges::sort(after, {}, [](const auto& each) { return std::pair(each.first.first->GetStart(), each.second); });
    std::map<ITrackItemRef, bool> isReordered; // by the user
    for (const auto& [under, now] : after) isReordered[under.first] |= inBefore[under].second == kAway;
    std::map<ITrackItemRef, TickTime> words; // over others
    for (const auto& [under, now] : after) {
        const auto& [voice, footage] = under;
        const auto& [first, last] = inBefore[under];
        const std::string name = ORX::MakeStdString(footage->GetName());
        const TickTime covered = last - first, length = now.second - now.first, some(1.0);
        const TickTime kept = std::min(last, now.second) - std::max(first, now.first);
        if (covered >= some && kept * 4 < covered && !isReordered[voice])
            ExpectRoom(covered, voice, "its words leave " + name, voice->GetStart());
        if (covered >= some && (length - covered) * 2 < voice->GetDuration()) continue; // it does already
        const TickTime more = words[voice] += std::max(length - covered, kTime_Zero);
        if (more >= std::clamp(voice->GetDuration() * 0.3, kFewWords, kFewWords * 2))
            ExpectRoom(more, voice, "it does not tell of " + name, voice->GetStart());
    }
}

} // namespace Recipes
