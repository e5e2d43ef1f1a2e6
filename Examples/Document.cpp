#include "Document.h"

#include <chrono>
#include <thread>

#include "BE/Component/IComponentChainEditor.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Media/Relinking.h"
#include "Engine.h"
#include "Expect.h"
#include "Footage.h"
#include "IntrinsicEffects.h"
#include "LoadSupport.h"
#include "Sound.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// Is told on the user-interface thread.
class RelinkStatus final : public IMediaInfoStatusHandler {
    ORX_OBJECT(RelinkStatus, IMediaInfoStatusHandler)
public:
    void MediaInfoRelinked(const kelcore::UTF16String&, ORX::UInt32 inCompleted, ORX::UInt32 inRequested) override
    {
        isDone = inCompleted == inRequested;
    }

    bool isDone = false;
};

// The engine adds no effect by itself. An item that lies on no track yet needs no undo.
void AddIntrinsicEffects(const ITrackItemRef& inItem)
{
    const auto effects = ORX::NewInstance<IntrinsicEffects>();
    const IComponentChainRef chain = IComponentOwnerRef(inItem)->GetComponentChain();
    const auto add = [&](const IComponentRef& effect) {
        ExecuteActionWithoutUndoOrNotification(IComponentChainEditorRef(chain)->CreateAppendAction(effect));
    };
    if (inItem->GetMediaType() == kMediaType_Video) {
        add(effects->CreateOpacityComponent());
        add(effects->CreateMotionComponent());
    } else {
        IComponentRef volume;
        effects->CreateDefaultVolumeComponent(volume, kStereo, kAudioRate);
        add(volume);
    }
}

} // namespace

Document Document::Create(const Text& inName, const SourceFactory& inSourceFactory)
{
    const IProjectSettingsRef settings(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    settings->SetVideoTimeDisplay(kTimeDisplay_25Timecode);
    settings->SetVideoTimeDisplayInitial(kTimeDisplay_25Timecode);
    return Document(GetBackend()->CreateProject(inName, settings), inSourceFactory, Origin::kNew);
}

Document Document::Open(const Text& inPath, const SourceFactory& inSourceFactory)
{
    IProjectRef project;
    ExpectSuccess(GetBackend()->LoadProject(inPath, /*progress*/ nullptr, project), "a project in the file");
    return Document(std::move(project), inSourceFactory, Origin::kFile);
}

Document::Document(IProjectRef inProject, const SourceFactory& inSourceFactory, Origin inOrigin)
    : mProject(std::move(inProject)), mSourceFactory(inSourceFactory)
{
    mWindow->ListenTo(mProject);
    if (inOrigin == Origin::kFile) CompleteLoad();
}

void Document::CompleteLoad()
{
    const auto relinking = ORX::NewInstance<RelinkStatus>();
    ResetMediaInfoRelinkingCount();
    SetMediaInfoStatusHandler(relinking);

    const auto support = ORX::NewInstance<LoadSupport>(mProject, mSourceFactory);
    mProject->PostLoad(support, /*progress*/ nullptr);
    Expect(!support->IsAnythingMissing(), "all media and plug-ins");

    std::vector<ISequenceRef> sequences;
    mProject->GetSequences(sequences);
    for (const ISequenceRef& sequence : sequences) mWindow->ListenTo(sequence);

    // A user could start at once, while the media come online. We know that there are some, and wait for them.
    while (!relinking->isDone) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Engine::DeliverMessages();
    }
    SetMediaInfoStatusHandler(nullptr);
}

// Messages that wait hold what they speak of, so they are part of closing.
Document::~Document()
{
    mProject = nullptr;
    Engine::DeliverMessages();
}

ISequenceRef Document::FindSequence(const Text& inName) const
{
    std::vector<ISequenceRef> sequences;
    mProject->GetSequences(sequences);
    for (const ISequenceRef& sequence : sequences)
        if (sequence->GetName() == inName) return sequence;
    return nullptr;
}

std::string Document::GetText() const
{
    std::string text;
    ExpectSuccess(mProject->SaveToString(/*progress*/ nullptr, text), "the project as text");
    return text;
}

void Document::Do(const IActionRef& inAction)
{
    const int changesBefore = mWindow->changeCount;
    ExpectSuccess(IExecutorRef(mProject)->ExecuteAction(inAction), "an edit");
    Engine::DeliverMessages();
    Expect(mWindow->changeCount > changesBefore && mWindow->showsUnsavedChanges, "word of the edit");
}

void Document::Undo(ORX::UInt32 inCount)
{
    IExecutorRef(mProject)->Undo(inCount);
    Engine::DeliverMessages();
}

void Document::Save(const Text& inPath)
{
    ExpectSuccess(mProject->Save(inPath, /*as the project's path*/ true, /*progress*/ nullptr), "a saved project");
    Engine::DeliverMessages();
}

void Document::AddItem(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItem(inItem);
    Do(mProject->CreateAddProjectItemsAction(selection, inBin));
}

IProjectItemRef Document::AddBin(const Text& inName)
{
    const IProjectItemRef bin = ProjectItemFactory::CreateBinProjectItem(inName);
    AddItem(bin, mProject->GetRootItem());
    return bin;
}

// file -> media -> master clip -> item in a bin
Deprecated::IMediaRef Document::MakeMedia(const Text& inPath)
{
    const Deprecated::IMediaInfoRef footage = OpenFootage(inPath);
    Expect(bool(footage), "footage in the file");

    Deprecated::IMediaRef media;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(footage, /*importer's settings*/ {}, /*dependencies*/ {},
                                                            kVideoRate, /*ignore video*/ false, /*ignore audio*/ false,
                                                            Deprecated::kAllAudioChannels, /*stream*/ 0, media),
                  "a media");
    return media;
}

IMasterClipRef Document::Import(const Text& inPath, const IProjectItemRef& inBin)
{
    const IMasterClipRef clip = MasterClipFactory::CreateMasterClip({MakeMedia(inPath)}, kTimeDisplay_25Timecode);
    AddItem(ProjectItemFactory::CreateClipProjectItem(clip), inBin);
    return clip;
}

// A sequence lies in a bin as footage does, and is cut into other sequences like footage.
IMasterClipRef Document::AddSequence(const Text& inName)
{
    const ISequenceRef sequence =
        SequenceFactory::CreateSequence(inName, kVideoRate, kFrameRect, kPixelAspectRatio_Square, kProgressive,
                                        kAudioRate, kStereo, mSourceFactory, nullptr, /*root*/ false);
    const IMasterClipRef clip = MasterClipFactory::CreateMasterClip(sequence, mSourceFactory);
    AddItem(ProjectItemFactory::CreateClipProjectItem(clip), mProject->GetRootItem());
    mWindow->ListenTo(sequence);

    const ISequenceEditorRef editor(sequence);
    const ICompoundActionRef addTracks = CreateCompoundAction();
    addTracks->AddAction(editor->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kVideoRate)));
    addTracks->AddAction(
        editor->CreateAppendClipTrackAction(TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, mSourceFactory)));
    Do(IActionRef(addTracks));
    return clip;
}

ITrackItemSelectionRef Document::TakePiece(const IMasterClipRef& inClip, const Time& inIn, const Time& inOut)
{
    Do(inClip->CreateSetInPointAction(kMediaType_Any, inIn));
    Do(inClip->CreateSetOutPointAction(kMediaType_Any, inOut));
    const ITrackItemSelectionRef piece = TrackItemSelectionFactory::CreateSelection(
        inClip, kVideoRate, mSourceFactory, kTime_Zero, /*video*/ true, /*audio*/ true, /*native rate*/ false);

    ITrackItemGroup::Items items;
    ITrackItemGroupRef(piece)->GetItems(items);
    for (const ITrackItemRef& item : items) AddIntrinsicEffects(item);
    return piece;
}
