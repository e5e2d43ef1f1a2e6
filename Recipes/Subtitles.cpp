#include "Subtitles.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "BE/Content/IMediaContent.h"
#include "Clips.h"
#include "SetTitle.h"
#include "SourceTime.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

constexpr TickTime kTick = TickTime::TicksToTime(1);

// As in Thai, Burmese, Khmer, Chinese and Japanese. Korean has spaces.
bool HasNoSpaces(char16_t inLetter)
{
    constexpr std::pair<char16_t, char16_t> kScripts[] = {
        {0x0E00, 0x109F}, {0x1780, 0x17FF}, {0x2E80, 0x9FFF}, {0xFF00, 0xFFEF}};
    return std::ranges::any_of(
        kScripts, [&](const auto& script) { return inLetter >= script.first && inLetter <= script.second; });
}

} // namespace

Speeches MakeCaptions(const Speeches& inWords)
{
    constexpr std::size_t kLongest = 80;
    const UTF16String ends = u".?!\u3002\uFF1F\uFF01";
    Speeches captions;
    std::map<IMasterClipRef, std::size_t> last; // two people may speak at once
    for (const Speech& word : inWords) {
        const auto [found, isFirst] = last.try_emplace(word.mFootage);
        if (!isFirst) {
            Speech& caption = captions[found->second];
            const bool isSentence = ends.find(caption.mText.back()) != UTF16String::npos;
            if (!isSentence && word.mStart < caption.mEnd + TickTime(1.0) &&
                caption.mText.size() + word.mText.size() < kLongest) {
                if (!HasNoSpaces(caption.mText.back()) && !HasNoSpaces(word.mText.front())) caption.mText += u' ';
                caption.mText += word.mText;
                caption.mEnd = word.mEnd;
                continue;
            }
        }
        found->second = captions.size();
        captions.push_back(word);
    }
    return captions;
}

ORX::SInt64 ToMilliseconds(const TickTime& inTime) { return std::llround(inTime.ToSeconds() * 1000); }

// Most pictures begin between two milliseconds, so a rounded time can lie in the picture before.
TickTime ToPicture(ORX::SInt64 inMilliseconds, const FrameRate& inRate)
{
    return (TickTime(double(inMilliseconds) / 1000) + TickTime(1, inRate) / 2).AlignToFrame(inRate);
}

std::string WriteSubtitles(const Speeches& inCaptions)
{
    std::string file;
    const auto write = [&](const TickTime& time, const char* after) {
        const ORX::SInt64 all = ToMilliseconds(time);
        char text[32];
        std::snprintf(text, sizeof text, "%02d:%02d:%02d,%03d", int(all / 3'600'000), int(all / 60'000 % 60),
                      int(all / 1000 % 60), int(all % 1000));
        file += text;
        file += after;
    };
    for (std::size_t i = 0; i < inCaptions.size(); ++i) {
        file += std::to_string(i + 1) + '\n';
        write(inCaptions[i].mStart, " --> ");
        write(inCaptions[i].mEnd, "\n");
        file += ORX::MakeStdString(inCaptions[i].mText) + "\n\n";
    }
    return file;
}

Speeches ListSubtitles(const ITrackRef& inTrack)
{
    IClipTrack::ItemList items;
    IClipTrackRef(inTrack)->GetItems(kTrackItemType_Clip, items);
    Speeches lines;
    for (const ITrackItemRef& item : items) {
        if (item->GetType() == kTrackItemType_Empty) continue;
        const Speech line{nullptr, item->GetStart(), item->GetEnd(), GetTitle(item)};
        if (!lines.empty() && lines.back().mEnd == line.mStart && lines.back().mText == line.mText)
            lines.back().mEnd = line.mEnd; // a cut of the speech has gone through it
        else
            lines.push_back(line);
    }
    return lines;
}

bool HoldsOnlySubtitles(const ITrackRef& inTrack)
{
    IClipTrack::ItemList items;
    IClipTrackRef(inTrack)->GetItems(kTrackItemType_Clip, items);
    return std::ranges::all_of(items, [](const ITrackItemRef& item) {
        if (item->GetType() == kTrackItemType_Empty) return true;
        return !GetTitle(item).empty() && HasNoFile(item); // a shot can have a text, too
    });
}

Speeches ListSubtitles(const ITrackRef& inTrack, const ITrackItemRef& inClip)
{
    const TickTime first = GetSourceTime(IClipTrackItemRef(inClip), inClip->GetStart());
    const TickTime last = GetSourceTime(IClipTrackItemRef(inClip), inClip->GetEnd() - kTick);
    Speeches lines = ListSubtitles(inTrack);
    std::erase_if(lines, [&](const Speech& line) { return last < first || line.mEnd <= first || line.mStart > last; });
    for (Speech& line : lines)
        for (TickTime* time : {&line.mStart, &line.mEnd}) *time = FindTime(inClip, *time);
    return lines;
}

Speeches ListChangedSubtitles(Speeches inBefore, const ITrackRef& inTrack)
{
    Speeches changed;
    for (const Speech& line : ListSubtitles(inTrack)) {
        const auto same = std::find_if(inBefore.begin(), inBefore.end(), [&](const Speech& old) {
            return old.mEnd - old.mStart == line.mEnd - line.mStart && old.mText == line.mText;
        });
        if (same == inBefore.end())
            changed.push_back(line);
        else
            inBefore.erase(same); // another line can have the same text
    }
    return changed;
}

bool HasNoFile(const ITrackItemRef& inClip)
{
    const IMediaContentRef title(ClipOf(inClip)->GetContent());
    return title && !Deprecated::IMediaFileRef(title->GetMedia()->GetMediaInfo());
}
