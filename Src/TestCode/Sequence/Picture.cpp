/*
 * Draws sequences, tracks and item groups as words per track, and brings handwritten text to the
 * same words, so that a test can compare the two. Painter first learns the rates and the letters
 * for media; Print then walks the items, while Normalise rewrites the times of a text through the
 * same time printer. For whole tracks, TrackCheck tests the structure and adds each broken rule as
 * a word starting with "!", so a picture that matches a plain expectation also shows that the
 * rules hold. Compare lists the tracks that differ.
 */
#include "TestCode/Sequence/Picture.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/FeedbackTrackItem.h"

namespace BE {

namespace {

using Items = std::vector<ITrackItemRef>;
using kelmediatypes::kTicksPerSecond, kelmediatypes::kTime_Zero, kelmediatypes::TickTime;

// A track the picture doesn't mention counts as an empty one, so "v1: -" equals leaving v1 out.
// The static fallback keeps the returned reference valid after the call.
const Words& WordsOf(const Picture& inPicture, const TrackName& inTrack)
{
    static const Words kEmpty{"-"};
    const auto found = inPicture.find(inTrack);
    return found == inPicture.end() ? kEmpty : found->second;
}

// Reads the digits at the beginning of a text, and takes them off.
ORX::SInt64 TakeNumber(std::string_view& ioText)
{
    ORX::SInt64 number = 0;
    // from_chars reports an error both when no digits lead the text and when the number overflows
    // 64 bits, so either case throws.
    const auto [end, error] = std::from_chars(ioText.data(), ioText.data() + ioText.size(), number);
    if (error != std::errc()) throw std::invalid_argument("A picture lacks a number at '" + std::string(ioText) + "'.");
    ioText.remove_prefix(end - ioText.data());
    return number;
}

// Leaves the text untouched when the character doesn't match, so callers can try one alternative
// after another.
bool Take(std::string_view& ioText, char inCharacter)
{
    if (!ioText.starts_with(inCharacter)) return false;
    ioText.remove_prefix(1);
    return true;
}

// Strips the minus from its own copy of the view. "-5f" is a time, but a lone "-" is not, which
// keeps the word for a gap out of ReadTime.
bool IsTime(std::string_view inText)
{
    Take(inText, '-');
    return !inText.empty() && inText[0] >= '0' && inText[0] <= '9';
}

// The object behind a clip serves as its identity in mSources: the media, or the nested sequence
// where the content isn't media.
ORX::ORXUnknownRef GetMedia(const ITrackItemRef& inClip)
{
    const IContentRef content = ClipTrackItemRef(inClip)->GetClip()->GetContent();
    if (const IMediaContentRef media{content}) return media->GetMedia();
    return ISequenceContentRef(content)->GetSequence();
}

// Feedback counts as the kind it stands for, so the printing code handles it along with real clips
// and transitions.
TrackItemType GetKind(const ITrackItemRef& inItem)
{
    const TrackItemType type = inItem->GetType();
    return type == kTrackItemType_Feedback ? IFeedbackTrackItemRef(inItem)->GetFeedbackType() : type;
}

// A transition, or the feedback of one.
struct Fade {
    TickTime start, cut, end;
    bool hasOutgoing, hasIncoming;

    explicit Fade(const ITrackItemRef& inItem) : start(inItem->GetStart()), end(inItem->GetEnd())
    {
        const FeedbackTrackItemRef feedback(inItem);
        const TransitionTrackItemRef transition(feedback ? feedback->GetSourceItem() : inItem);
        // The alignment is the distance from start to cut: a fade from 4 to 6 with alignment 1 has
        // its cut at 5.
        cut = start + (feedback ? feedback->GetAlignment() : transition->GetAlignment());
        hasOutgoing = transition && transition->HasOutgoingClip();
        hasIncoming = transition && transition->HasIncomingClip();
        // Without a side reported by a transition, the sides follow from the position of the cut:
        // with start and cut at 4 and end at 6, only the incoming side is set.
        if (hasOutgoing || hasIncoming) return;
        // One that has never been on a track.
        hasOutgoing = cut != start;
        hasIncoming = cut != end;
    }
};

// The rules that hold on every track.
class TrackCheck {
public:
    // Clips and transitions lie in two separate rows, each with its own gaps. The rows are checked
    // first because CheckRow also works out the end that is compared with the track's own.
    TrackCheck(const IClipTrackRef& inTrack, const TrackName& inName) : mName(inName)
    {
        const Items clips = CheckRow(inTrack, kTrackItemType_Clip),
                    transitions = CheckRow(inTrack, kTrackItemType_Transition);
        CheckTies(clips, transitions);
        Require(ITrackRef(inTrack)->GetIndex() == inName.index, "!track-index");
        Require(ITrackRef(inTrack)->GetEnd() == end, "!track-end");
        items = clips;
        items.insert(items.end(), transitions.begin(), transitions.end());
    }

    Items items; // without gaps
    TickTime end;
    // A set, so a rule broken by many items is named once, and the names come out in a fixed
    // order.
    std::set<std::string> broken;

private:
    void Require(bool inHolds, const char* inRule)
    {
        if (!inHolds) broken.insert(inRule);
    }

    // The row must run without holes or overlaps up to kTrackTime_Max. A track without items of
    // this type therefore still needs one gap spanning it, since an empty row never reaches the
    // end.
    Items CheckRow(const IClipTrackRef& inTrack, TrackItemType inType)
    {
        Items row;
        inTrack->GetItems(inType, row);
        TickTime reached;
        bool followsGap = false;
        for (const ITrackItemRef& item : row) {
            const bool isGap = item->GetType() == kTrackItemType_Empty;
            // Two neighbouring gaps must have been joined into one.
            Require(!(isGap && followsGap), "!split-gap");
            Require(item->GetStart() == reached && item->GetEnd() > reached, "!continuity");
            Require(item->GetTrackIndex() == mName.index, "!track-index");
            Require(item->GetMediaType() == mName.mediaType, "!media-type");
            Require(isGap || item->GetType() == inType, "!type");
            reached = item->GetEnd();
            followsGap = isGap;
        }
        Require(reached == kTrackTime_Max, "!continuity");
        // Gaps go only after the checks, which need them for continuity. What is left decides the
        // end, so a trailing gap doesn't lengthen the track.
        std::erase_if(row, [&](const ITrackItemRef& item) { return item->GetType() != inType; });
        if (!row.empty()) end = std::max(end, row.back()->GetEnd());
        return row;
    }

    // Each side that a transition says it has is tied to the clip that ends or starts at its cut, and nothing else is.
    void CheckTies(const Items& inClips, const Items& inTransitions)
    {
        using Tie = std::tuple<const ITrackItem*, TickTime, bool>;
        // The lists are compared unsorted, since both are filled in time order with the outgoing
        // side first at a cut. With clips 0 to 5 and 5 to 9 and a transition T at 5, each list
        // reads (T, 5, false), (T, 5, true).
        std::vector<Tie> claimed, tied;
        for (const ITrackItemRef& item : inTransitions) {
            const TransitionTrackItemRef transition(item);
            const Fade fade(item);
            if (transition->HasOutgoingClip()) claimed.emplace_back(item.Get(), fade.cut, false);
            if (transition->HasIncomingClip()) claimed.emplace_back(item.Get(), fade.cut, true);
            Require(transition->HasOutgoingClip() || transition->HasIncomingClip(), "!ties");
            // The picture draws the cut as a time, and hosts read it as a fraction.
            Require(fade.start == fade.end ||
                        transition->GetAlignmentFraction() == float((fade.cut - fade.start) / item->GetDuration()),
                    "!fraction");
        }
        for (const ITrackItemRef& item : inClips) {
            const ClipTrackItemRef clip(item);
            if (clip->GetHead()) tied.emplace_back(clip->GetHead().Get(), clip->GetStart(), true);
            if (clip->GetTail()) tied.emplace_back(clip->GetTail().Get(), clip->GetEnd(), false);
        }
        Require(claimed == tied, "!ties");
    }

    const TrackName mName;
};

// Pads each word to its column plus one space, then cuts the trailing blanks. inWidths needs an
// entry for every word, at least as wide as that word.
std::string PrintRow(std::string_view inTitle, const Words& inWords, const std::vector<std::size_t>& inWidths)
{
    std::string row(inTitle);
    for (std::size_t i = 0; i < inWords.size(); ++i)
        row += inWords[i] + std::string(inWidths[i] - inWords[i].size() + 1, ' ');
    row.erase(row.find_last_not_of(' ') + 1);
    return '\n' + row;
}

} // namespace

std::string TrackName::ToText() const { return (mediaType == kMediaType_Video ? "v" : "a") + std::to_string(index); }

// Index before media type, so the video and audio tracks of one index stay next to each other in
// pictures and comparisons.
bool TrackName::operator<(const TrackName& inOther) const
{
    return std::tie(index, mediaType) < std::tie(inOther.index, inOther.mediaType);
}

// The pieces are views into inText, so its characters must outlive them. Runs of separators yield
// no empty pieces: " a  b " gives "a" and "b".
std::vector<std::string_view> SplitText(std::string_view inText, std::string_view inSeparators)
{
    std::vector<std::string_view> pieces;
    for (std::size_t start; (start = inText.find_first_not_of(inSeparators)) != inText.npos;) {
        inText.remove_prefix(start);
        pieces.push_back(inText.substr(0, inText.find_first_of(inSeparators)));
        inText.remove_prefix(pieces.back().size());
    }
    return pieces;
}

// "va1" names both v1 and a1, with the v first; "av1" throws, as TakeNumber then meets the v.
// Anything left after the number throws too.
std::vector<TrackName> ReadTrackNames(std::string_view inText)
{
    std::vector<TrackName> names;
    for (std::string_view word : SplitText(inText, " ")) {
        const bool hasVideo = Take(word, 'v'), hasAudio = Take(word, 'a');
        const auto index = ORX::UInt64(TakeNumber(word));
        if (!word.empty() || !(hasVideo || hasAudio))
            throw std::invalid_argument("'" + std::string(inText) + "' names no tracks.");
        if (hasVideo) names.push_back({kMediaType_Video, index});
        if (hasAudio) names.push_back({kMediaType_Audio, index});
    }
    return names;
}

std::string ToText(const Picture& inPicture)
{
    std::string text;
    for (const auto& [track, words] : inPicture) {
        const bool isVideo = track.mediaType == kMediaType_Video;
        // Video and audio tracks of one index with equal words are written once, as "va0: ...", at
        // the video track; the audio one is then skipped. Empty tracks are left out, and a picture
        // with nothing else becomes "-".
        const bool hasTwin = words == WordsOf(inPicture, {isVideo ? kMediaType_Audio : kMediaType_Video, track.index});
        if (words == WordsOf({}, track) || (hasTwin && !isVideo)) continue;
        text += text.empty() ? "" : "; ";
        text += (hasTwin ? "va" + std::to_string(track.index) : track.ToText()) + ':';
        for (const std::string& word : words) text += ' ' + word;
    }
    return text.empty() ? "-" : text;
}

// Gives an empty text when the pictures agree. inBefore only adds a row for context: a track found
// nowhere else is not listed.
std::string Compare(const Picture& inExpected, const Picture& inActual, const Picture* inBefore)
{
    std::set<TrackName> tracks;
    for (const Picture* picture : {&inExpected, &inActual})
        for (const auto& [track, words] : *picture) tracks.insert(track);

    std::string text;
    for (const TrackName& track : tracks) {
        const Words &expected = WordsOf(inExpected, track), &actual = WordsOf(inActual, track);
        if (expected == actual) continue;
        std::vector<std::pair<std::string, Words>> rows{{"expected  ", expected}, {"actual    ", actual}};
        if (inBefore) rows.insert(rows.begin(), {"before    ", WordsOf(*inBefore, track)});
        // Blank words stand in for the equal ones, so the caret falls under the first difference.
        // For "0 A 5" against "0 A 6" that is two blanks, then "^". If one row is shorter, the
        // mismatch stops at its end.
        rows.emplace_back("          ", Words(std::ranges::mismatch(expected, actual).in1 - expected.begin()))
            .second.push_back("^");

        std::vector<std::size_t> widths;
        // Widths cover all rows together, the caret's included, so that columns line up.
        for (const auto& [title, words] : rows) {
            widths.resize(std::max(widths.size(), words.size()));
            for (std::size_t i = 0; i < words.size(); ++i) widths[i] = std::max(widths[i], words[i].size());
        }
        std::string margin = "  " + track.ToText() + ' ';
        for (const auto& [title, words] : rows) {
            text += PrintRow(margin + title, words, widths);
            // Only the first row shows the track's name; the others get blanks of the same length.
            margin.assign(margin.size(), ' ');
        }
    }
    return text;
}

// Printing and reading times both use these rates, so set them before making pictures that are to
// be compared.
void Painter::SetRates(const kelmediatypes::FrameRate& inVideo, const kelmediatypes::FrameRate& inAudio)
{
    mVideoRate = inVideo;
    mAudioRate = inAudio;
}

// Takes the first preferred letter still free, otherwise counts on through A to Z, AA, AB and so
// forth, passing over letters already taken.
std::string Painter::TakeLetter(std::string_view inPreferred)
{
    for (const char letter : inPreferred)
        if (mLetters.emplace(1, letter).second) return std::string(1, letter);
    for (;;) {
        std::string letter;
        // Counting has no zero digit, hence the "- 1": for 28, 27 % 26 gives B, then 27 / 26
        // leaves 1, which gives A, so "AB".
        for (std::size_t rest = ++mNextLetter; rest > 0; rest = (rest - 1) / 26)
            letter.insert(letter.begin(), char('A' + (rest - 1) % 26));
        if (mLetters.insert(letter).second) return letter;
    }
}

void Painter::Name(const ITrackItemGroupRef& inClips, std::string_view inPreferred)
{
    Items clips;
    inClips->GetItemsOfType(kTrackItemType_Clip, clips);
    for (const ITrackItemRef& clip : clips) {
        const ORX::ORXUnknownRef media = GetMedia(clip);
        Source& source = mSources[media.Get()];
        // Empty media marks an entry that operator[] has just made. Media named earlier keeps its
        // letter.
        if (!source.media) source = {media, TakeLetter(inPreferred), {}};
        // try_emplace keeps the first in point seen for each media type. PrintClip later shows an
        // in point only where it differs from this one.
        source.inPoints.try_emplace(clip->GetMediaType(), ClipTrackItemRef(clip)->GetClip()->GetInPoint());
    }
}

// Replaces what was known of the media. The in point counts as zero, and only for this clip's
// media type; a clip of the other type prints as "?" until Name adds it.
void Painter::NameAs(const ITrackItemRef& inClip, const std::string& inLetter)
{
    const ORX::ORXUnknownRef media = GetMedia(inClip);
    mSources[media.Get()] = {media, inLetter, {{inClip->GetMediaType(), kTime_Zero}}};
}

std::string Painter::GetLetter(const ITrackItemRef& inClip) const
{
    const auto found = mSources.find(GetMedia(inClip).Get());
    return found == mSources.end() ? "?" : found->second.letter;
}

std::string Painter::Print(const Time& inTime) const
{
    constexpr ORX::SInt64 kTicksPerMillisecond = kTicksPerSecond / 1000;
    const ORX::SInt64 ticks = inTime.GetTicks();
    if (inTime == kelmediatypes::kTime_Invalid) return "invalid";
    if (ticks % kTicksPerMillisecond == 0) {
        const ORX::SInt64 milliseconds = std::abs(ticks / kTicksPerMillisecond);
        // Adding 1000 keeps leading zeros: 50 milliseconds become "1050", then ".050", then ".05".
        // For whole seconds nothing but the dot and zeros remains, and all of it goes.
        std::string fraction = '.' + std::to_string(1000 + milliseconds % 1000).substr(1);
        fraction.erase(fraction.find_last_not_of(".0") + 1);
        // The sign is written separately, because -0.5 has zero whole seconds and would lose it.
        return (ticks < 0 ? "-" : "") + std::to_string(milliseconds / 1000) + fraction;
    }

    // In the largest unit that is exact, counted from the nearest second if that works.
    const ORX::SInt64 nearest = (ticks + (ticks < 0 ? -kTicksPerSecond : kTicksPerSecond) / 2) / kTicksPerSecond;
    // The single tick at the end divides everything, so some unit always fits.
    const std::pair<ORX::SInt64, char> units[] = {
        {mVideoRate.GetTicksPerFrame(), 'f'}, {mAudioRate.GetTicksPerFrame(), 's'}, {1, 't'}};
    for (const auto& [unit, suffix] : units)
        for (const ORX::SInt64 seconds : {nearest, ORX::SInt64(0)}) {
            const ORX::SInt64 rest = ticks - seconds * kTicksPerSecond;
            if (unit == 0 || rest % unit != 0) continue;
            return (seconds == 0 ? "" : std::to_string(seconds) + (rest > 0 ? "+" : "")) + std::to_string(rest / unit) +
                   suffix;
        }
    return {};
}

// Adds up signed terms, the reverse of Print: "2-1f" is two seconds less one video frame.
// Fractions stay in whole numbers: "1.25" becomes 125 times a hundredth of kTicksPerSecond.
auto Painter::ReadTime(std::string_view inText) const -> Time
{
    ORX::SInt64 ticks = 0;
    while (!inText.empty()) {
        const int sign = Take(inText, '-') ? -1 : (Take(inText, '+'), 1);
        ORX::SInt64 count = TakeNumber(inText), unit = kTicksPerSecond;
        if (Take(inText, '.'))
            for (; IsTime(inText.substr(0, 1)) && unit % 10 == 0; inText.remove_prefix(1), unit /= 10)
                count = count * 10 + (inText[0] - '0');
        else if (Take(inText, 'f'))
            unit = mVideoRate.GetTicksPerFrame();
        else if (Take(inText, 's'))
            unit = mAudioRate.GetTicksPerFrame();
        else if (Take(inText, 't'))
            unit = 1;
        ticks += sign * count * unit;
    }
    return Time::TicksToTime(ticks);
}

std::string Painter::NormaliseWord(std::string_view inWord) const
{
    std::string word;
    while (!inWord.empty()) {
        const std::string_view piece = inWord.substr(0, inWord.find_first_of("<>|@"));
        word += IsTime(piece) ? Print(ReadTime(piece)) : std::string(piece);
        word += inWord.substr(piece.size(), 1);
        // The last piece has no mark after it, so the step is limited to what remains.
        inWord.remove_prefix(std::min(piece.size() + 1, inWord.size()));
    }
    return word;
}

Picture Painter::Normalise(std::string_view inText) const
{
    Picture picture;
    for (const std::string_view clause : SplitText(inText, ";")) {
        const std::size_t colon = clause.find(':');
        Words words;
        // Without a colon, npos + 1 wraps to 0 and the whole clause is words, meant for v0 and a0.
        // If two clauses name the same track, the later one wins.
        for (const std::string_view word : SplitText(clause.substr(colon + 1), " "))
            words.push_back(NormaliseWord(word));
        if (words.empty()) continue;
        for (const TrackName& track : ReadTrackNames(colon == clause.npos ? "va0" : clause.substr(0, colon)))
            picture[track] = words;
    }
    return picture;
}

void Painter::PrintClip(const ITrackItemRef& inItem, FeedbackPoints inPoints, Words& ioWords) const
{
    Time inPoint, outPoint;
    if (const IFeedbackTrackItemRef feedback{inItem}) {
        inPoint = feedback->GetInPoint();
        outPoint = feedback->GetOutPoint();
        ioWords.push_back(inPoints == FeedbackPoints::kShown ? "#@" + Print(inPoint) : "#");
        // Leaves before the out point is compared with the duration, so old feedback is exempt
        // from that rule.
        if (inPoints == FeedbackPoints::kOld) return;
    } else {
        const IClipRef clip = ClipTrackItemRef(inItem)->GetClip();
        inPoint = clip->GetInPoint();
        outPoint = clip->GetOutPoint();
        const auto source = mSources.find(GetMedia(inItem).Get());
        const bool isKnown = source != mSources.end() && source->second.inPoints.contains(inItem->GetMediaType());
        const Time madeWith = isKnown ? source->second.inPoints.at(inItem->GetMediaType()) : kTime_Zero;
        // A clip with the in point it was named with is just "A"; moved to 3, it becomes "A@3".
        // Unknown media is measured against zero.
        ioWords.push_back((isKnown ? source->second.letter : "?") + (inPoint == madeWith ? "" : '@' + Print(inPoint)));
    }
    if (outPoint != inPoint + inItem->GetDuration()) ioWords.push_back("!out-point");
}

// Keyed by cut, so PrintItems can put the word in place of the time at a clip's edge. A fade from
// 4 to 6 over a cut at 5 gives "4<5>6"; "!" before the arrow marks a stretch without a clip on
// that side. Transitions sharing a cut are joined by "|".
std::map<TickTime, std::string> Painter::PrintTransitions(const Items& inItems) const
{
    std::map<Time, std::string> words;
    for (const ITrackItemRef& item : inItems) {
        if (GetKind(item) != kTrackItemType_Transition) continue;
        const Fade fade(item);
        std::string& word = words[fade.cut];
        word += word.empty() ? "" : "|";
        if (fade.hasOutgoing || fade.start != fade.cut) word += Print(fade.start) + (fade.hasOutgoing ? "<" : "!<");
        word += Print(fade.cut);
        if (fade.hasIncoming || fade.end != fade.cut) word += (fade.hasIncoming ? ">" : "!>") + Print(fade.end);
    }
    return words;
}

// The items of one track, in the order of each kind.
Words Painter::PrintItems(const Items& inItems, FeedbackPoints inPoints) const
{
    Words words;
    const std::map<Time, std::string> transitions = PrintTransitions(inItems);
    auto next = transitions.begin();
    // Transitions whose cut lies at no clip edge stand apart, each set off by "-".
    const auto printLoneTransitions = [&](const Time& inBefore) {
        for (; next != transitions.end() && next->first < inBefore; ++next) {
            if (!words.empty()) words.push_back("-");
            words.push_back(next->second);
        }
    };
    const auto printCut = [&](const Time& inTime) {
        words.push_back(next != transitions.end() && next->first == inTime ? next++->second : Print(inTime));
    };

    // No clip has ended yet, so even a first clip at 0 prints its start. Later starts are printed
    // only after a gap: clips 0 to 5 and 7 to 9 give "0 A 5 - 7 B 9", while touching clips share
    // one cut.
    Time reached = kelmediatypes::kTime_Invalid;
    for (const ITrackItemRef& item : inItems) {
        if (GetKind(item) != kTrackItemType_Clip) continue;
        if (item->GetStart() != reached) {
            printLoneTransitions(item->GetStart());
            if (!words.empty()) words.push_back("-");
            printCut(item->GetStart());
        }
        PrintClip(item, inPoints, words);
        reached = item->GetEnd();
        printLoneTransitions(reached);
        printCut(reached);
    }
    printLoneTransitions(kelmediatypes::kTime_Max);
    return words.empty() ? Words{"-"} : words;
}

Words Painter::PrintTrack(const Items& inItems, const std::set<std::string>& inBrokenRules) const
{
    Words words = PrintItems(inItems, FeedbackPoints::kHidden);
    words.insert(words.end(), inBrokenRules.begin(), inBrokenRules.end());
    return words;
}

Words Painter::Print(const IClipTrackRef& inTrack) const
{
    // The index comes from the track itself, so here "!track-index" can only come from its items.
    const TrackCheck track(inTrack, {ITrackRef(inTrack)->GetMediaType(), ITrackRef(inTrack)->GetIndex()});
    return PrintTrack(track.items, track.broken);
}

Picture Painter::Print(const ISequenceRef& inSequence) const
{
    Picture picture;
    Time sequenceEnd;
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio}) {
        const ITrackGroupRef group = inSequence->GetTrackGroup(mediaType);
        if (!group) continue;
        Time groupEnd;
        for (ORX::UInt64 index = 0; index < group->GetClipTrackCount(); ++index) {
            const TrackCheck track(group->GetClipTrack(index), {mediaType, index});
            picture[{mediaType, index}] = PrintTrack(track.items, track.broken);
            groupEnd = std::max(groupEnd, track.end);
        }
        // Faults of a group or sequence have no track of their own and go to track 0, which
        // operator[] creates if needed.
        if (group->GetEnd() != groupEnd) picture[{mediaType, 0}].push_back("!group-end");
        sequenceEnd = std::max(sequenceEnd, groupEnd);
    }
    if (inSequence->GetEnd() != sequenceEnd) picture[{kMediaType_Video, 0}].push_back("!sequence-end");
    return picture;
}

// A null group gives an empty picture. TrackCheck is not used here; only the order and the count
// of the items are tested.
Picture Painter::Print(const ITrackItemGroupRef& inGroup, FeedbackPoints inPoints) const
{
    Items items;
    if (inGroup) inGroup->GetItems(items);
    std::map<TrackName, Items> tracks;
    for (const ITrackItemRef& item : items) tracks[{item->GetMediaType(), item->GetTrackIndex()}].push_back(item);

    Picture picture;
    for (const auto& [track, itemsOfTrack] : tracks) picture[track] = PrintItems(itemsOfTrack, inPoints);
    // Items out of order mean there are at least two, so the picture has a first track to take the
    // word.
    if (!std::ranges::is_sorted(items, TrackItemCompare())) picture.begin()->second.push_back("!order");
    if (inGroup && inGroup->GetItemCount() != items.size()) picture[{kMediaType_Video, 0}].push_back("!count");
    return picture;
}

} // namespace BE
