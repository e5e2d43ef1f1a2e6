#include "Video/KnownPreviews.h"

#include <algorithm>
#include <set>

#include "Video/VideoPreviewCache.h"

namespace BE {

bool KnownPreviews::Add(const Deprecated::IMediaRef& inMedia)
{
    const bool isNew = mHeld.insert(inMedia.Get()).second;
    if (isNew) mMedia.push_back(inMedia);
    return isNew;
}

KnownPreviews::Items KnownPreviews::CollectNeeded(const ORX::ConstString& inName, const Media& inPlaying,
                                                  const std::function<std::optional<Keys>()>& inFindKeys)
{
    const VideoPreviewCacheRef cache = VideoPreviewCache::Get();
    std::unordered_set<const Deprecated::IMedia*> playing;
    std::set<std::pair<kelcore::utility::Guid, kelmediatypes::TickTime>> taken;
    for (const Deprecated::IMediaRef& media : inPlaying)
        if (playing.insert(media.Get()).second)
            for (const MF::PreviewRecord& record : cache->GetPlayablePreviews(inName, media))
                taken.emplace(record.key, record.start);

    const auto plays = [&](const Deprecated::IMediaRef& media) { return playing.contains(media.Get()); };
    const std::optional<Keys> keys = std::ranges::all_of(mMedia, plays) ? Keys() : inFindKeys();
    const auto mayPlayAgain = [&](const MF::PreviewRecord& record) {
        return (!keys || keys->contains(record.key)) && !taken.contains({record.key, record.start});
    };

    Items items;
    std::set<VideoPreviewCache::Render> named;
    Media known = std::exchange(mMedia, {});
    mHeld.clear();
    known.insert(known.end(), inPlaying.begin(), inPlaying.end());
    for (const Deprecated::IMediaRef& media : known) {
        const std::vector<MF::PreviewRecord> records = cache->GetPlayablePreviews(inName, media);
        if (records.empty() || !Add(media)) continue; // it was deleted, or is there twice
        if (!plays(media) && std::ranges::none_of(records, mayPlayAgain)) continue;
        for (const MF::PreviewRecord& record : records) {
            if (!named.insert(VideoPreviewCache::GetRender(record)).second) continue; // by another project's media
            items.push_back(ORX::NewInstance<PreviewMediaSerializer>());
            items.back()->Set(media, record.key, record.start, record.end);
        }
    }
    return items;
}

} // namespace BE
