#include "MediaList.h"

#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/MediaTypes.h"
#include "BE/DVD/IDVDLayoutTree.h"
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
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
            for (const IClipTrackRef& track : inSequence->GetTrackGroup(mediaType)->CopyClipTracks()) AddTrack(track);
        if (const IDVDLayoutTreeRef disc = inSequence->GetDVDLayoutTree()) AddMenus(disc);
    }

    std::vector<Deprecated::IMediaRef> media;

private:
    bool IsNew(const ORX::ORXUnknownRef& inObject) { return inObject && mSeen.insert(inObject.Get()).second; }

    void AddTrack(const IClipTrackRef& inTrack)
    {
        IClipTrack::ItemList items;
        inTrack->GetItems(kTrackItemType_Clip, items);
        for (const ITrackItemRef& item : items)
            if (const IClipTrackItemRef clip{item}) AddClip(clip->GetChildClip()->GetClip());
    }

    // Each channel of a sound can play another file. In a nested scene all play the scene.
    void AddClip(const IClipRef& inClip)
    {
        AddContent(inClip->GetContent());
        const IAudioClipRef sound(inClip);
        if (!sound || ISequenceContentRef(inClip->GetContent())) return;
        for (ORX::UInt32 channel = 0; channel < AR::ChannelCountOf(sound->GetChannelType()); ++channel) {
            IContentRef content;
            ORX::UInt64 channelOfContent = 0;
            sound->GetSecondaryContent(content, channel, channelOfContent);
            AddContent(content);
        }
    }

    void AddMasterClip(const IMasterClipRef& inClip)
    {
        if (!IsNew(inClip)) return;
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

    // Without its template a menu has no data, and throws when it is asked for its background.
    void AddMenus(const IDVDLayoutTreeRef& inDisc)
    {
        for (ORX::UInt32 i = 0; i < inDisc->GetMenuCount(kDVDMenuType_Any); ++i) {
            const IDVDMenuRef menu = inDisc->GetMenu(i, kDVDMenuType_Any);
            if (!menu->GetInternalData()) continue;
            AddMasterClip(menu->GetBackgroundVideoClip());
            AddMasterClip(menu->GetBackgroundAudioClip());
        }
    }

    std::set<const void*> mSeen;
};

} // namespace

std::vector<Deprecated::IMediaRef> ListMedia(const IProjectRef& inProject)
{
    MediaList list;
    list.AddBin(IProjectItemContainerRef(inProject->GetRootItem()));
    return std::move(list.media);
}

std::vector<Deprecated::IMediaRef> ListMedia(const ISequenceRef& inSequence)
{
    MediaList list;
    list.AddSequence(inSequence);
    return std::move(list.media);
}
