#include "MediaList.h"

#include <optional>
#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/IClipProjectItem.h"
#include "SourceTime.h"

using kelcore::utility::Guid;
using kelmediatypes::TickTime;
using namespace BE;

namespace {

// A cut can play what was deleted from its bin, and a nested scene what lies nowhere else.
class MediaList {
public:
    void AddBin(const IProjectItemContainerRef& inBin)
    {
        std::vector<IProjectItemRef> items;
        inBin->GetItems(items);
        for (const IProjectItemRef& item : items) {
            if (const IProjectItemContainerRef bin{item}) AddBin(bin);
            if (const IClipProjectItemRef clip{item}) AddMasterClip(clip->GetMasterClip());
        }
    }

    void AddSequence(const ISequenceRef& inSequence)
    {
        if (!IsNew(inSequence)) return;
        sequences.push_back(inSequence);
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
            for (const IClipTrackRef& track : inSequence->GetTrackGroup(mediaType)->CopyClipTracks()) AddTrack(track);
    }

    std::vector<Deprecated::IMediaRef> media;
    std::vector<ISequenceRef> sequences;
    std::set<IMasterClipRef> footage;

private:
    bool IsNew(const ORX::ORXUnknownRef& inObject) { return inObject && mSeen.insert(inObject.Get()).second; }

    void AddTrack(const IClipTrackRef& inTrack)
    {
        IClipTrack::ItemList items;
        inTrack->GetItems(kTrackItemType_Clip, items);
        for (const ITrackItemRef& item : items)
            if (const IClipTrackItemRef clip{item}) {
                AddClip(clip->GetChildClip()->GetClip());
                AddFootage(clip->GetChildClip()->GetMasterClip());
            }
    }

    void AddFootage(const IMasterClipRef& inClip)
    {
        if (inClip && !MasterClipUtils::GetSequence(inClip)) footage.insert(inClip);
    }

    void AddClip(const IClipRef& inClip)
    {
        AddContent(inClip->GetContent());
        for (const IContentRef& content : GetPlayedContents(inClip)) AddContent(content);
    }

    void AddMasterClip(const IMasterClipRef& inClip)
    {
        if (!IsNew(inClip)) return;
        AddFootage(inClip);
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
            for (ORX::UInt32 i = 0; i < inClip->GetClipCount(mediaType); ++i)
                AddContent(inClip->GetClip(mediaType, i)->GetContent());
    }

    void AddContent(const IContentRef& inContent)
    {
        if (!IsNew(inContent)) return;
        if (const ISequenceContentRef scene{inContent}) return AddSequence(scene->GetSequence());
        if (const IMediaContentRef file{inContent}) AddMedia(file->GetMedia());
        AddMedia(inContent->GetProxyMedia());
    }

    void AddMedia(const Deprecated::IMediaRef& inMedia)
    {
        if (IsNew(inMedia)) media.push_back(inMedia);
    }

    std::set<const void*> mSeen;
};

using Condition = std::function<bool(const Deprecated::IMediaRef&, const TickTime&)>;

// In a dissolve two clips play, each beyond its edge.
std::vector<IClipTrackItemRef> GetCuts(const IClipTrackRef& inTrack, const TickTime& inTime)
{
    const ITransitionTrackItemRef dissolve(inTrack->GetItemAt(kTrackItemType_Transition, inTime));
    if (!dissolve) return {IClipTrackItemRef(inTrack->GetItemAt(kTrackItemType_Clip, inTime))};
    return {inTrack->GetTransitionOutgoingItem(dissolve), inTrack->GetTransitionIncomingItem(dissolve)};
}

bool Plays(const ISequenceRef& inSequence, const Guid& inMediaType, const TickTime& inTime, const Condition& inIsWanted,
           std::optional<ORX::UInt64> inCamera = {})
{
    for (const IClipTrackRef& track : inSequence->GetTrackGroup(inMediaType)->CopyClipTracks()) {
        if (inCamera && *inCamera != ITrackRef(track)->GetIndex()) continue;
        for (const IClipTrackItemRef& cut : GetCuts(track, inTime)) {
            if (!cut) continue; // a gap, or the black of a fade
            const TickTime time = GetSourceTime(cut, inTime);
            for (const IContentRef& content : GetPlayedContents(cut->GetChildClip()->GetClip()))
                if (const IMediaContentRef file{content}; file && inIsWanted(file->GetMedia(), time)) return true;
            const ISequenceContentRef scene(cut->GetChildClip()->GetClip()->GetContent());
            if (!scene) continue;
            const auto camera =
                scene->IsMulticam() ? std::optional<ORX::UInt64>(scene->GetSelectedTrackIndex()) : std::nullopt;
            if (Plays(scene->GetSequence(), inMediaType, time, inIsWanted, camera)) return true;
        }
    }
    return false;
}

MediaList ListAll(const IProjectRef& inProject)
{
    MediaList list;
    list.AddBin(IProjectItemContainerRef(inProject->GetRootItem()));
    return list;
}

} // namespace

std::vector<IContentRef> GetPlayedContents(const IClipRef& inClip)
{
    const IAudioClipRef sound(inClip);
    if (!sound || ISequenceContentRef(inClip->GetContent())) return {inClip->GetContent()};
    std::vector<IContentRef> contents(AR::ChannelCountOf(sound->GetChannelType()));
    ORX::UInt64 channelOfContent = 0;
    for (std::size_t i = 0; i < contents.size(); ++i) sound->GetSecondaryContent(contents[i], i, channelOfContent);
    return contents;
}

std::vector<Deprecated::IMediaRef> ListMedia(const IProjectRef& inProject) { return ListAll(inProject).media; }

std::vector<Deprecated::IMediaRef> ListMedia(const ISequenceRef& inSequence)
{
    MediaList list;
    list.AddSequence(inSequence);
    return std::move(list.media);
}

std::vector<ISequenceRef> ListSequences(const IProjectRef& inProject) { return ListAll(inProject).sequences; }

std::vector<IMasterClipRef> ListFootage(const IProjectRef& inProject)
{
    const std::set<IMasterClipRef> footage = ListAll(inProject).footage;
    return {footage.begin(), footage.end()};
}

std::vector<Appearance> FindFootage(const ISequenceRef& inFilm, const Guid& inMediaType, const Condition& inIsWanted)
{
    const TickTime picture(1, inFilm->GetVideoFrameRate());
    std::vector<Appearance> found;
    for (TickTime time; time < inFilm->GetEnd(); time += picture) {
        if (!Plays(inFilm, inMediaType, time, inIsWanted)) continue;
        if (found.empty() || found.back().end != time) found.push_back({time, time});
        found.back().end += picture;
    }
    return found;
}
