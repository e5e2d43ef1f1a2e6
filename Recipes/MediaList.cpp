#include "MediaList.h"

#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Project/IClipProjectItem.h"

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
