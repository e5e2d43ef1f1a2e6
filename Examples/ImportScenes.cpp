#include "ImportScenes.h"

#include <map>
#include <set>
#include <tuple>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Bins.h"
#include "Clips.h"
#include "Expect.h"
#include "LoadSupport.h"
#include "MediaList.h"
#include "ORX/Files.h"
#include "OwnScratchDisks.h"
#include "Relinking.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

// The rendered pictures of a scene stay with it only if it has a preview format, and is asked for them before its old
// project ends. So do those of the scenes in it.
void KeepRenders(const ISequenceRef& inScene, std::set<const ISequence*>& ioAsked)
{
    if (!ioAsked.insert(inScene.Get()).second) return;
    IVideoTrackGroup::MediaList renders;
    IVideoTrackGroupRef(inScene->GetTrackGroup(kMediaType_Video))->GetPreviewMedia(renders);
    for (const ITrackItemRef& clip : ClipsOf(inScene))
        if (const ISequenceContentRef nested{ClipOf(clip)->GetContent()}) KeepRenders(nested->GetSequence(), ioAsked);
}

IProjectItemRef FindItem(const IProjectItemRef& inBin, const UTF16String& inName)
{
    std::vector<IProjectItemRef> items;
    if (const IProjectItemContainerRef bin{inBin}) bin->GetItems(items);
    for (const IProjectItemRef& item : items) {
        if (item->GetName() == inName) return item;
        if (const IProjectItemRef found = FindItem(item, inName)) return found;
    }
    return nullptr;
}

void GatherScenes(const IProjectItemRef& inItem, std::vector<IMasterClipRef>& ioScenes)
{
    if (const IClipProjectItemRef clip{inItem})
        if (MasterClipUtils::GetSequence(clip->GetMasterClip())) ioScenes.push_back(clip->GetMasterClip());
    std::vector<IProjectItemRef> items;
    if (const IProjectItemContainerRef bin{inItem}) bin->GetItems(items);
    for (const IProjectItemRef& item : items) GatherScenes(item, ioScenes);
}

// Which pictures and sounds footage plays, wherever its files lie. Titles have no version: each is a text of its own.
using Sources =
    std::vector<std::tuple<Guid, MF::BinaryData, ORX::UInt64, ORX::SInt64, MF::BinaryData, TickTime, TickTime>>;
Sources GetSources(const IMasterClipRef& inFootage)
{
    if (!inFootage) return {};
    TickTime start, end; // of a subclip
    inFootage->GetBoundaries(start, end);
    Sources sources;
    for (const IClipRef& clip : GetClips(inFootage)) {
        const Deprecated::IMediaRef media = GetMedia(clip);
        MF::BinaryData version;
        media->GetModificationState(version);
        if (version.empty()) return {};
        sources.emplace_back(clip->GetMediaType(), version, media->GetStreamNumber(), media->GetSingleAudioChannel(),
                             media->GetImporterPrefs(), start, clip->GetSourceDuration());
    }
    return sources;
}

// Otherwise footage that the project has already would come a second time.
void PlayOwnFootage(const std::map<Sources, IMasterClipRef>& inOwn, const ISequenceRef& inScene)
{
    for (const ITrackItemRef& item : ClipsOf(inScene)) {
        const IChildClipRef clip = IClipTrackItemRef(item)->GetChildClip()->Clone();
        const IMasterClipRef footage = clip->GetMasterClip();
        if (const ISequenceContentRef nested{clip->GetClip()->GetContent()}) {
            PlayOwnFootage(inOwn, nested->GetSequence());
        } else if (const auto own = inOwn.find(GetSources(footage)); own != inOwn.end()) {
            ClipChannelGroups channels, ownChannels;
            footage->GetAudioClipChannelGroups(channels);
            own->second->GetAudioClipChannelGroups(ownChannels);
            ContentIndexMap sounds;
            for (ORX::UInt32 i = 0; i < footage->GetClipCount(kMediaType_Audio); ++i)
                sounds.emplace(footage->GetClip(kMediaType_Audio, i)->GetContent(), i);
            if (channels == ownChannels && ORX::ResultSucceeded(clip->Retarget(own->second, sounds)))
                ExecuteActionWithoutUndoOrNotification(IClipTrackItemRef(item)->CreateSetChildClipAction(clip));
        }
    }
}

} // namespace

std::vector<IMasterClipRef> ImportScenes(Document& ioDocument, const IProjectItemRef& inBin, const IProjectRef& inFrom,
                                         const std::vector<UTF16String>& inNames, const UTF16String& inTemporaryPath,
                                         const Document::SourceFactory& inPreviews)
{
    const OwnScratchDisks ours; // the load replaces them
    ExpectSuccess(inFrom->Save(inTemporaryPath, /*as the project's path*/ false, nullptr), "a copy");
    IProjectRef copy;
    ExpectSuccess(GetBackend()->LoadProject(inTemporaryPath, nullptr, copy), "the copy");
    ORX::File::Delete(inTemporaryPath);
    const auto support = ORX::NewInstance<LoadSupport>(copy, inPreviews);
    support->loadMode = kLoadMode_NewAudioIDs; // the media are there at once, and no status handler hears of them
    copy->PostLoad(support, /*progress*/ nullptr);

    std::vector<IMasterClipRef> scenes;
    const IProjectItemSelectionRef items(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    for (const UTF16String& name : inNames) {
        IProjectItemRef item = FindSequenceItem(copy->GetRootItem(), name); // footage can have the same name
        if (!item) item = FindItem(copy->GetRootItem(), name);
        Expect(bool(item), "the scene, the footage or the bin");
        items->AddItem(item);
        GatherScenes(item, scenes);
    }
    const IActionRef takeOut = copy->CreateDeleteProjectItemsAction(items, /*delete the cuts*/ false);
    ExpectSuccess(IExecutorRef(copy)->ExecuteAction(takeOut), "the scenes in no bin");
    IExecutorRef(copy)->ClearUndoStack(); // or the history of the copy would go on holding it

    std::map<Sources, IMasterClipRef> own;
    for (const IMasterClipRef& footage : ListFootage(ioDocument.GetProject())) own[GetSources(footage)] = footage;
    own.erase(Sources());
    for (const IMasterClipRef& scene : scenes) PlayOwnFootage(own, MasterClipUtils::GetSequence(scene));
    ioDocument.Do(ioDocument.GetProject()->CreateAddProjectItemsAction(items, inBin)); // BringBack adds their footage
    std::set<const ISequence*> asked;
    for (const IMasterClipRef& scene : scenes) KeepRenders(MasterClipUtils::GetSequence(scene), asked);
    return scenes;
}
