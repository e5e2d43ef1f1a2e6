#include "ImportScenes.h"

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/IClipProjectItem.h"
#include "Expect.h"
#include "LoadSupport.h"
#include "Relinking.h"

using kelcore::UTF16String;
using namespace BE;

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
    const IProjectItemSelectionRef items(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    for (const UTF16String& name : inNames) {
        const IClipProjectItemRef scene = FindScene(copy->GetRootItem(), name);
        Expect(bool(scene), "a scene of this name");
        items->AddItem(IProjectItemRef(scene));
        scenes.push_back(scene->GetMasterClip());
    }
    const IActionRef takeOut = copy->CreateDeleteProjectItemsAction(items, /*delete the cuts*/ false);
    ExpectSuccess(IExecutorRef(copy)->ExecuteAction(takeOut), "the scenes in no bin");
    IExecutorRef(copy)->ClearUndoStack(); // or the history of the copy would go on holding them
    ioDocument.Do(ioDocument.GetProject()->CreateAddProjectItemsAction(items, inBin));
    return scenes;
}
