#include "MediaList.h"

#include <set>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Project/IClipProjectItem.h"
#include "Clips.h"

using namespace BE;

namespace Recipes {

namespace {

class MediaList {
public:
    explicit MediaList(const IProjectRef& inProject) { AddBin(IProjectItemContainerRef(inProject->GetRootItem())); }

    std::vector<Deprecated::IMediaRef> media;
    std::vector<IMasterClipRef> footage;

private:
    bool IsNew(const ORX::ORXUnknownRef& inObject) { return inObject && mSeen.insert(inObject.Get()).second; }

    void AddBin(const IProjectItemContainerRef& inBin)
    {
        std::vector<IProjectItemRef> items;
        inBin->GetItems(items);
        for (const IProjectItemRef& item : items) {
            if (const IProjectItemContainerRef bin{item}) AddBin(bin);
            if (const IClipProjectItemRef clip{item}) AddMasterClip(clip->GetMasterClip());
        }
    }

    void AddMasterClip(const IMasterClipRef& inClip)
    {
        if (!IsNew(inClip)) return;
        if (!MasterClipUtils::GetSequence(inClip)) footage.push_back(inClip);
        for (const IClipRef& clip : ClipsOfFootage(inClip)) AddClip(clip);
    }

    void AddClip(const IClipRef& inClip)
    {
        AddContent(inClip->GetContent());
        for (const IContentRef& content : GetPlayedContents(inClip)) AddContent(content);
    }

    void AddContent(const IContentRef& inContent)
    {
        if (!IsNew(inContent)) return;
        if (const ISequenceContentRef scene{inContent}) return AddSequence(scene->GetSequence());
        if (const IMediaContentRef file{inContent}) AddMedia(file->GetMedia());
        AddMedia(inContent->GetProxyMedia());
    }

    void AddSequence(const ISequenceRef& inSequence)
    {
        if (!IsNew(inSequence)) return;
        for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
            AddMasterClip(FootageOf(clip));
            AddClip(ClipOf(clip));
        }
    }

    void AddMedia(const Deprecated::IMediaRef& inMedia)
    {
        if (IsNew(inMedia)) media.push_back(inMedia);
    }

    std::set<const void*> mSeen;
};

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

std::vector<IClipRef> ClipsOfFootage(const IMasterClipRef& inFootage)
{
    std::vector<IClipRef> clips;
    for (const auto& type : {kMediaType_Video, kMediaType_Audio})
        for (ORX::UInt32 i = 0; i < inFootage->GetClipCount(type); ++i) clips.push_back(inFootage->GetClip(type, i));
    return clips;
}

std::vector<Deprecated::IMediaRef> ListMedia(const IProjectRef& inProject) { return MediaList(inProject).media; }
std::vector<IMasterClipRef> ListFootage(const IProjectRef& inProject) { return MediaList(inProject).footage; }

} // namespace Recipes
