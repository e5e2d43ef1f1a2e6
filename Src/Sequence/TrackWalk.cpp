#include "Sequence/TrackWalk.h"

#include <algorithm>

namespace BE {

using kelcore::utility::Guid;
using kelmediatypes::TickTime;

namespace {

bool IsTarget(const TrackTargets& inTargets, const ClipTrack& inTrack)
{
    return std::ranges::any_of(inTargets, [&](const TrackTarget& target) {
        const ORX::UInt64 index = inTrack.GetIndex();
        return target.mediaType == inTrack.GetMediaType() && index < target.tracks.size() && target.tracks[index];
    });
}

} // namespace

bool HasTrackItems(const Sequence& inSequence, const Guid& inMediaType)
{
    const ITrackGroupRef trackGroup = inSequence.GetTrackGroup(inMediaType);
    const auto hasItems = [](const IClipTrackRef& track) { return ITrackRef(track)->GetEnd() != TickTime(); };
    return trackGroup && std::ranges::any_of(trackGroup->GetClipTracks(), hasItems);
}

Guid GetEditGrid(const Sequence& inSequence, const Guid& inOtherwise)
{
    return HasTrackItems(inSequence, kMediaType_Video) ? kMediaType_Video : inOtherwise;
}

ClipTrackRef GetTrack(const Sequence& inSequence, const Guid& inMediaType, ORX::UInt64 inIndex)
{
    return ClipTrackRef(inSequence.GetTrackGroup(inMediaType)->GetClipTrack(inIndex));
}

ClipTracks GetUnlockedTracks(const Sequence& inSequence)
{
    ClipTracks tracks;
    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups())
        for (const IClipTrackRef& each : trackGroup->GetClipTracks())
            if (ClipTrackRef track(each); !track->IsLocked()) tracks.push_back(std::move(track));
    return tracks;
}

ClipTracks GetUnlockedTracks(const Sequence& inSequence, const TrackTargets& inTargets)
{
    ClipTracks tracks = GetUnlockedTracks(inSequence);
    std::erase_if(tracks, [&](const ClipTrackRef& track) { return !IsTarget(inTargets, *track); });
    return tracks;
}

TrackTargets TargetUnlockedTracks(const Sequence& inSequence)
{
    TrackTargets targets;
    for (const auto& [mediaType, trackGroup] : inSequence.GetTrackGroups()) {
        targets.push_back({mediaType, {}});
        for (const IClipTrackRef& track : trackGroup->GetClipTracks())
            targets.back().tracks.push_back(!ITrackRef(track)->IsLocked());
    }
    return targets;
}

ClipTracks GetTracksOf(const Sequence& inSequence, const TrackItemGroup& inGroup)
{
    ClipTracks tracks;
    ForEachTrack(inSequence, inGroup, [&](ClipTrack& track, const ClipItems&) { tracks.emplace_back(&track); });
    return tracks;
}

void ForEachTrack(const Sequence& inSequence, const TrackItemGroup& inGroup,
                  const std::function<void(ClipTrack&, const ClipItems&)>& inFunction)
{
    std::map<std::pair<Guid, ORX::UInt64>, ClipItems> clipsByTrack;
    for (const ITrackItemRef& item : GetDistinctItems(inGroup.GetTrackItems()))
        if (ClipTrackItemRef clip{item})
            clipsByTrack[{item->GetMediaType(), item->GetTrackIndex()}].push_back(std::move(clip));
    for (const auto& [place, clips] : clipsByTrack) inFunction(*GetTrack(inSequence, place.first, place.second), clips);
}

TimeSpan RangeOn(const Sequence& inSequence, const Guid& inMediaType, const TickTime& inStart, const TickTime& inEnd)
{
    TimeSpan range{inStart, inEnd};
    if (inMediaType == kMediaType_Video) {
        range.start.AlignToFrame(inSequence.GetVideoFrameRate());
        AlignTimeToFrame(range.end, inSequence.GetVideoFrameRate());
    }
    return range;
}

} // namespace BE
