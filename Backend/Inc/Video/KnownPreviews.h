#pragma once
#include <functional>
#include <optional>
#include <unordered_set>

#include "Video/PreviewMediaSerializer.h"

namespace BE {

// The rendered pictures of a sequence: those that its file has named, and those that were rendered since.
class KnownPreviews {
public:
    using Media = std::vector<Deprecated::IMediaRef>;
    using Keys = std::unordered_set<kelcore::utility::Guid>;
    using Items = std::vector<PreviewMediaSerializerRef>;

    void Add(const Deprecated::IMediaRef& inMedia) { mMedia.push_back(inMedia); }

    // What a save names: those that play, and those that would if their disk were there. As long as nobody knows the
    // keys of the present pictures, any of the others may be one of these.
    Items CollectNeeded(const Media& inPlaying, const std::function<std::optional<Keys>()>& inFindKeys);

private:
    Media mMedia; // one may be there several times until the next save
};

} // namespace BE
