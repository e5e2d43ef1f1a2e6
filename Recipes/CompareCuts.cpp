#include "CompareCuts.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "Clips.h"
#include "Source.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

using Pictures = std::vector<std::pair<std::size_t, ORX::SInt64>>; // source, and time in it; zeros are black
using Sources = std::map<std::pair<Source, double>, std::size_t>;  // with the speed at which each plays

Pictures ReadPictures(const ISequenceRef& inCut, const TickTime& inEnd, bool inCamerasCount, Sources& ioSources)
{
    const FrameRate rate = inCut->GetVideoFrameRate();
    const TickTime frame(1, rate);
    Pictures pictures(std::size_t(std::ceil(inEnd / frame)));
    for (const ITrackItemRef& clip : ClipsOf(inCut)) {
        if (clip->GetMediaType() != kMediaType_Video || clip->GetTrackIndex() > 0) continue;
        Source source = SourceOf(clip);
        if (!inCamerasCount) source.camera = 0;
        const std::size_t id =
            ioSources.try_emplace({source, ClipOf(clip)->GetPlaybackSpeed()}, ioSources.size() + 1).first->second;
        for (auto i = std::llround(clip->GetStart() / frame); i < std::llround(clip->GetEnd() / frame); ++i) {
            const TickTime time = GetSourceTime(IClipTrackItemRef(clip), TickTime(i, rate));
            pictures.at(i) = {id, std::llround(time / frame * 4)}; // slow motion shows each picture several times
        }
    }
    return pictures;
}

} // namespace

std::vector<Part> CompareCuts(const ISequenceRef& inOld, const ISequenceRef& inNew, bool inCamerasCount)
{
    const FrameRate rate = inNew->GetVideoFrameRate();
    const TickTime end = std::max(inOld->GetEnd(), inNew->GetEnd()); // with the black after the last picture
    Sources sources;
    const Pictures before = ReadPictures(inOld, end, inCamerasCount, sources),
                   now = ReadPictures(inNew, end, inCamerasCount, sources);
    std::map<Pictures::value_type, std::vector<std::size_t>> places;
    for (std::size_t i = 0; i < before.size(); ++i) places[before[i]].push_back(i);

    // Under a new speed curve single pictures are the same by chance. What is really the same ends at a cut.
    constexpr std::size_t kShortest = 6;
    const auto isCut = [&](std::size_t oldTime, std::size_t newTime) {
        return PictureAt(inOld, TickTime(oldTime, rate))->GetStart() == TickTime(oldTime, rate) ||
               PictureAt(inNew, TickTime(newTime, rate))->GetStart() == TickTime(newTime, rate);
    };
    std::vector<Part> parts;
    std::size_t oldEnd = 0, newEnd = 0; // of the part before
    for (std::size_t i = 0; i < now.size(); i = std::max(i + 1, newEnd)) {
        if (now[i] == Pictures::value_type() || !places.contains(now[i])) continue;
        // A picture can be seen twice in a film. The longest part counts, and of two the next one.
        std::vector<std::size_t> candidates = places[now[i]];
        std::ranges::rotate(candidates, std::ranges::lower_bound(candidates, oldEnd));
        std::size_t start = 0, length = 0;
        for (const std::size_t candidate : candidates) {
            const auto differ = std::mismatch(now.begin() + i, now.end(), before.begin() + candidate, before.end());
            const std::size_t same = differ.first - now.begin() - i;
            if (same > length) start = candidate, length = same;
        }
        const bool isShot = (i == newEnd || isCut(start, i)) && isCut(start + length, i + length);
        if (length < kShortest && !isShot) continue;
        std::size_t lead = 0; // the black before it
        while (i - lead > newEnd && start > lead && now[i - lead - 1] == before[start - lead - 1]) ++lead;
        parts.push_back({TickTime(start - lead, rate), TickTime(i - lead, rate), TickTime(length + lead, rate)});
        oldEnd = start + length;
        newEnd = i + length;
    }
    return parts;
}
