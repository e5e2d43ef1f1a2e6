#include "Core/IncompleteNodes.h"

#include <algorithm>

#include "BE/Component/IComponent.h"
#include "BE/Host/Plugins.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Sequence/ITransitionTrackItem.h"
#include "BE/Video/IVideoSegments.h"
#include "Core/INodePrivate.h"

namespace BE {

namespace {

// Sound that is missing beside its pictures. A media without a stream for it does not wait for any.
bool IsSilent(const Deprecated::IMediaStream& inStream)
{
    const Deprecated::IMediaRef media = inStream.GetMedia();
    return media && media->HasStreams(inStream.GetMediaType()) && !inStream.GetSourceRef();
}

} // namespace

bool IncompleteNodes::IsIncomplete(const INodeRef& inNode)
{
    if (!inNode) return false;
    if (const Deprecated::IMediaRef media{inNode}) return media->IsOffline();
    if (const Deprecated::IMediaStreamRef stream{inNode}) return IsSilent(*stream);
    if (const IComponentRef effect{inNode}) return effect->IsOffline();
    if (const ITransitionTrackItemRef transition{inNode})
        return !transition->GetTransition() && !transition->GetMatchName().empty();

    const auto search = [&] {
        NodeList children;
        inNode->GetChildren(false, children);
        if (IVideoSegmentsRef(inNode)) // pictures do not wait for the sound of what is nested in them
            std::erase_if(children, [](const auto& child) { return bool(ISequenceRef(child)); });
        return std::ranges::any_of(children, [&](const auto& child) { return IsIncomplete(INodeRef(child)); });
    };
    if (!ISequenceRef(inNode) && !ITrackGroupRef(inNode)) return search();
    const auto [answer, isNew] = mAnswers.try_emplace(inNode.Get()); // a damaged sequence may nest itself
    return isNew ? (answer->second = search()) : answer->second;
}

} // namespace BE
