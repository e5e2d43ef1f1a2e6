/*
 * Keeps the words of footage as text in its properties, and works out which of them are heard in a
 * film. Times are stored as they were in the first file, and a separate offset is added on reading
 * and taken off on writing, so a new file needs one number changed. For a film, the audible clips
 * are walked, their source words are mapped to film time, and nested scenes without words of their
 * own are listed in the same way. The result is sorted by time and freed of doubles.
 */
#include "Words.h"

#include <algorithm>
#include <map>
#include <optional>
#include <sstream>

#include "BE/Content/ISequenceContent.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Clips.h"
#include "Expect.h"
#include "SourceTime.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr Key kWordsLater{"Room.WordsLater"};
constexpr TickTime kTick = TickTime::TicksToTime(1);
constexpr char16_t kNewLine = u'\u2028'; // within a text, as in a subtitle of two lines

// Each language has a property of its own: "fr" gives "Room.Words.fr", and no language gives
// "Room.Words".
ORX::ImmutableString KeyOf(const std::string& inLanguage)
{
    return ORX::ImmutableString::CreateDynamic(inLanguage.empty() ? "Room.Words" : "Room.Words." + inLanguage);
}

// How much later the words are in the file of today than they were in the first one.
TickTime GetLater(const IMasterClipRef& inFootage)
{
    SerializeableValue<ORX::SInt64> ticks;
    IPropertiesRef(inFootage)->GetValue(kWordsLater, ticks);
    return TickTime::TicksToTime(ticks.GetValue());
}

// One line for each word, with its ticks.
std::string ToText(const Speeches& inWords, const TickTime& inLater)
{
    std::ostringstream text;
    for (Speech word : inWords) {
        // An empty text would break the reading. GetWords skips white space before the text, line
        // ends too, so it would take the whole next line, ticks included, for the missing words.
        Expect(!word.mText.empty(), "a text");
        std::ranges::replace(word.mText, u'\n', kNewLine);
        // GetWords adds the offset again. With an offset of 100 ticks a word at 300 is stored as
        // 200, and if the offset later becomes 150, it is read as 350.
        text << (word.mStart - inLater).GetTicks() << ' ' << (word.mEnd - inLater).GetTicks() << ' '
             << ORX::MakeStdString(word.mText) << '\n';
    }
    return text.str();
}

// Lists one film in one language, and remembers the words of each source it meets. List and
// WordsOf call each other for nested scenes, so one object serves the whole depth.
class WordList {
public:
    explicit WordList(const std::string& inLanguage) : mLanguage(inLanguage) {}

    Speeches List(const ISequenceRef& inFilm, std::optional<ORX::UInt64> inCamera)
    {
        Speeches heard;
        for (const ITrackItemRef& item : ClipsOf(inFilm)) {
            const IClipTrackItemRef clip(item);
            if (item->GetMediaType() != kMediaType_Audio || clip->IsMuted() || TrackOf(inFilm, item)->IsMuted())
                continue;
            // In a multicam scene just the audio track with the index of the chosen camera is
            // heard.
            if (inCamera && item->GetTrackIndex() != *inCamera) continue;
            const TickTime first = GetSourceTime(clip, item->GetStart());
            // The end of a clip is the first moment it no longer plays, so the last source time is
            // taken one tick before it. For a clip that plays backwards this lies before the first
            // one, and no word fits between them.
            const TickTime last = GetSourceTime(clip, item->GetEnd() - kTick);
            // A word from 10 to 12 s has its middle at 11 s. A clip cut at 10.8 s leaves it out,
            // and the clip that goes on from there has it, so it is neither lost nor doubled.
            for (const Speech& word : WordsOf(clip))
                if (const TickTime middle = word.mStart + (word.mEnd - word.mStart) / 2;
                    middle >= first && middle <= last)
                    heard.push_back(
                        {word.mFootage, FindTime(item, word.mStart), FindTime(item, word.mEnd), word.mText});
        }
        // Doubles are dropped only where they stand side by side, so the sorting has to come
        // first.
        std::ranges::stable_sort(heard, {}, &Speech::mStart);
        const auto same = std::ranges::unique(heard, [](const Speech& a, const Speech& b) { // both channels of a take
            return a.mStart == b.mStart && a.mFootage == b.mFootage && a.mText == b.mText;
        });
        heard.erase(same.begin(), same.end());
        return heard;
    }

private:
    // Who speaks this language himself has no translation.
    Speeches WordsOf(const IMasterClipRef& inFootage) const
    {
        // Without a translation the words as they were spoken are used.
        const Speeches words = GetWords(inFootage, mLanguage);
        return words.empty() ? GetWords(inFootage) : words;
    }

    const Speeches& WordsOf(const IClipTrackItemRef& inClip)
    {
        const IContentRef content = inClip->GetChildClip()->GetClip()->GetContent();
        const ISequenceContentRef scene{content}; // each cut has a content of its own, but the words are those before
        const auto camera =
            scene && scene->IsMulticam() ? std::optional<ORX::UInt64>(scene->GetSelectedTrackIndex()) : std::nullopt;
        const ORX::ORXUnknownRef source =
            scene ? ORX::ORXUnknownRef(scene->GetSequence()) : ORX::ORXUnknownRef(content);
        // The camera is part of the key, because the same scene sounds different with another one.
        // The entry is made before it is filled, so a source without words is also looked up just
        // once.
        const auto [found, isNew] = mWords.try_emplace({source, camera});
        if (!isNew) return found->second;
        if (const IMasterClipRef footage = inClip->GetChildClip()->GetMasterClip()) found->second = WordsOf(footage);
        // Words of the scene itself win. Only without them is the scene listed clip by clip, and
        // the times that come back are those of the scene, as the caller expects of a source.
        if (scene && found->second.empty()) found->second = List(scene->GetSequence(), camera);
        return found->second;
    }

    const std::string mLanguage;
    using Source = std::pair<ORX::ORXUnknownRef, std::optional<ORX::UInt64>>; // the camera of a scene
    std::map<Source, Speeches> mWords;                                        // references to its values stay good
};

} // namespace

void SetWords::Commit(ITransaction& transaction) const
{
    const SerializeableValue text(ORX::MakeString(ToText(mWords, GetLater(mFootage))));
    transaction.AddAction(IPropertyActionsRef(mFootage)->CreateSetPropertyAction(KeyOf(mLanguage), text));
}

Speeches GetWords(const IMasterClipRef& inFootage, const std::string& inLanguage)
{
    SerializeableValue<UTF16String> value;
    IPropertiesRef(inFootage)->GetValue(KeyOf(inLanguage), value);
    const TickTime later = GetLater(inFootage);
    std::istringstream text(ORX::MakeStdString(value.GetValue()));
    Speeches words;
    std::string word;
    // Reads two numbers and then the rest of the line, so a text can have spaces. It ends at the
    // first record that does not fit, which is also how it ends after the last one or with no
    // text.
    for (std::int64_t start, end; text >> start >> end && std::getline(text >> std::ws, word);) {
        words.push_back({inFootage, TickTime::TicksToTime(start) + later, TickTime::TicksToTime(end) + later,
                         ORX::MakeString(word)});
        std::ranges::replace(words.back().mText, kNewLine, u'\n');
    }
    return words;
}

void MoveWords::Commit(ITransaction& transaction) const
{
    // Moves add up: 40 ticks later and then 15 earlier leave 25. The stored words stay untouched,
    // and so every language follows.
    const SerializeableValue ticks((GetLater(mFootage) + mLater).GetTicks());
    transaction.AddAction(IPropertyActionsRef(mFootage)->CreateSetPropertyAction(kWordsLater, ticks));
}

Speeches ListWords(const ISequenceRef& inFilm, const std::string& inLanguage)
{
    return WordList(inLanguage).List(inFilm, std::nullopt);
}
