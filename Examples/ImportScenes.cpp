#include "ImportScenes.h"

#include <algorithm>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/IClipProjectItem.h"
#include "LoadSupport.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "Recipes/Relinking.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;

namespace {

// Footage can have the same name.
IClipProjectItemRef FindScene(const IProjectItemRef& inBin, const UTF16String& inName)
{
    std::vector<IProjectItemRef> items;
    if (const IProjectItemContainerRef bin{inBin}) bin->GetItems(items);
    for (const IProjectItemRef& item : items) {
        const IClipProjectItemRef clip{item};
        if (clip && item->GetName() == inName && MasterClipUtils::GetSequence(clip->GetMasterClip())) return clip;
        if (const IClipProjectItemRef found = FindScene(item, inName)) return found;
    }
    return nullptr;
}

// A clip with its item, and all that it plays. What was deleted from its bin has none, and comes along all the same.
void Gather(const IMasterClipRef& inClip, std::vector<IProjectItemRef>& ioItems)
{
    const IProjectItemRef item(inClip->GetOwner());
    if (!item || !item->GetParent() || std::ranges::find(ioItems, item) != ioItems.end()) return;
    ioItems.push_back(item);
    if (const ISequenceRef scene = MasterClipUtils::GetSequence(inClip))
        for (const ITrackItemRef& clip : ClipsOf(scene)) Gather(FootageOf(clip), ioItems);
}

} // namespace

std::vector<IMasterClipRef> ImportScenes(Document& ioDocument, const IProjectItemRef& inBin, const IProjectRef& inFrom,
                                         const std::vector<UTF16String>& inNames,
                                         const Document::SourceFactory& inPreviews)
{
    const IProjectRef copy = GetBackend()->CloneProject(inFrom, /*progress*/ nullptr);
    {
        const SavedFootage savedFootage(copy, copy->GetPath());
        const auto support = ORX::NewInstance<LoadSupport>(copy, inPreviews);
        support->loadMode = kLoadMode_NewAudioIDs; // the media are there at once
        copy->PostLoad(support, /*progress*/ nullptr);
    }
    std::vector<IMasterClipRef> scenes;
    std::vector<IProjectItemRef> items;
    for (const UTF16String& name : inNames) {
        const IClipProjectItemRef scene = FindScene(copy->GetRootItem(), name);
        Expect(bool(scene), "a scene of this name");
        scenes.push_back(scene->GetMasterClip());
        Gather(scenes.back(), items);
    }
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItems(items);
    const IActionRef takeOut = copy->CreateDeleteProjectItemsAction(selection, /*delete the cuts*/ false);
    ExpectSuccess(IExecutorRef(copy)->ExecuteAction(takeOut), "the scenes, and their footage, in no bin");
    IExecutorRef(copy)->ClearUndoStack(); // or the history of the copy would go on holding them
    ioDocument.Do(ioDocument.GetProject()->CreateAddProjectItemsAction(selection, inBin));
    return scenes;
}
