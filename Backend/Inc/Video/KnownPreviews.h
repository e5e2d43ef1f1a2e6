#pragma once
#include <functional>
#include <optional>
#include <unordered_set>

#include "Video/PreviewMediaSerializer.h"

namespace BE {

// The rendered pictures of a sequence: those that its file has named, those that were rendered since, and those of
// other open projects that it has played.
class KnownPreviews {
public:
    using Media = std::vector<Deprecated::IMediaRef>;
    using Keys = std::unordered_set<kelcore::utility::Guid>;
    using Items = std::vector<PreviewMediaSerializerRef>;

    bool Add(const Deprecated::IMediaRef& inMedia); // answers whether it is new

    // What a save names: those that play, and those that would if their disk were there. As long as nobody knows the
    // keys of the present pictures, any of the others may be one of these. The name is that of the project.
    Items CollectNeeded(const ORX::ConstString& inName, const Media& inPlaying,
                        const std::function<std::optional<Keys>()>& inFindKeys);

private:
    Media mMedia; // in the order in which they came
    std::unordered_set<const Deprecated::IMedia*> mHeld;
};

} // namespace BE
