#include "Document.h"

#include <algorithm>
#include <chrono>
#include <thread>

#include "BE/Core/DocumentResults.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/Keys.h"
#include "BE/Core/SerializeableValue.h"
#include "Engine.h"
#include "Footage.h"
#include "LoadSupport.h"
#include "ORX/Files.h"
#include "Recipes/Expect.h"
#include "Recipes/MediaList.h"
#include "Recipes/Relinking.h"
#include "Sound.h"

using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

constexpr Key kPath{"Room.Path"}; // where the project was saved: it tells that the user has moved the film

// None without a file.
std::optional<std::filesystem::file_time_type> GetSaveTime(const kelcore::UTF16String& inPath)
{
    std::error_code error;
    const auto time = std::filesystem::last_write_time(ORX::NativePath(inPath), error);
    return error ? std::nullopt : std::optional(time);
}

// Names the format of our rendered pictures. Sequences with the same ID play each other's renders, so each frame size
// and rate needs an ID of its own.
kelcore::utility::Guid GetRenderFormat(const ORX::ParamRect& inFrame, const FrameRate& inRate)
{
    auto id = kelcore::utility::Guid("8f0d2c64-51b7-4e0a-b3d9-6a7e12c5f480").GetGUID();
    id.Data1 = std::uint32_t(inRate.GetTicksPerFrame() / 1000);
    id.Data2 = std::uint16_t(inFrame.right);
    id.Data3 = std::uint16_t(inFrame.bottom);
    return kelcore::utility::Guid(id);
}

} // namespace

Document Document::Create(const Text& inName, const SourceFactory& inSourceFactory)
{
    // How your program shows times. The engine only keeps it.
    const IProjectSettingsRef settings(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    settings->SetVideoTimeDisplay(kTimeDisplay_25Timecode);
    settings->SetVideoTimeDisplayInitial(kTimeDisplay_25Timecode);
    return Document(GetBackend()->CreateProject(inName, settings), inSourceFactory);
}

Document Document::Open(const Text& inPath, const SourceFactory& inSourceFactory)
{
    const SaveTime saveTime = GetSaveTime(inPath); // before it is read
    IProjectRef project;
    const ORX::Result result = GetBackend()->LoadProject(inPath, /*progress*/ nullptr, project);
    ExpectSuccess(result, "a project in the file");
    return Document(std::move(project), inSourceFactory, saveTime, result != kResult_OpenWithoutDamagedParts);
}

Document::Document(IProjectRef inProject, const SourceFactory& inSourceFactory)
    : mProject(std::move(inProject)), mSourceFactory(inSourceFactory)
{
    mWindow->ListenTo(mProject);
}

// A save over a damaged file would lose the damaged parts for good. So `Save` refuses that, and takes another name.
Document::Document(IProjectRef inProject, const SourceFactory& inSourceFactory, const SaveTime& inSaveTime,
                   bool inIsWhole)
    : Document(std::move(inProject), inSourceFactory)
{
    if (inIsWhole)
        mSaveTime = inSaveTime;
    else
        mMissing.emplace_back("damaged parts of the project");
    CompleteLoad();
}

void Document::CompleteLoad()
{
    UseOwnFolders();
    SerializeableValue<Text> savedPath(mProject->GetPath());
    IPropertiesRef(mProject)->GetValue(kPath, savedPath);
    const SavedFootage savedFootage(mProject, savedPath.GetValue());
    const auto support = ORX::NewInstance<LoadSupport>(mProject, mSourceFactory);
    mProject->PostLoad(support, /*progress*/ nullptr);
    mMissing.insert(mMissing.end(), support->GetMissingPlugins().begin(), support->GetMissingPlugins().end());

    std::vector<ISequenceRef> sequences;
    mProject->GetSequences(sequences);
    for (const ISequenceRef& sequence : sequences) mWindow->ListenTo(sequence);

    // A user could start at once, while the media come online. We wait until all have been looked for.
    for (const Deprecated::IMediaRef& media : ListMedia(mProject)) {
        while (media->GetMediaState(/*request*/ true) == kMediaState_Pending) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            Engine::DeliverMessages();
        }
        if (!media->IsOffline() || media->GetFilePath().empty()) continue; // a placeholder has never had a file

        // SavedFootage requests it where two versions have one path.
        const ORX::UInt32 reason = media->GetOfflineReason();
        const bool isOther = reason == kMediaOffline_Refused || (reason == kMediaOffline_HostRequest &&
                                                                 ORX::PathUtils::ExistsOnDisk(media->GetFilePath()));
        const std::string what = (isOther ? "the old version of " : "") + ORX::MakeStdString(media->GetFilePath());
        if (std::ranges::find(mMissing, what) == mMissing.end()) mMissing.push_back(what);
    }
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

// Somebody else may have saved the file since we have read it, and the engine would replace his work. Where this one
// gives up, a real host asks for another name.
void Document::Save(const Text& inPath)
{
    const SaveTime saveTime = GetSaveTime(inPath);
    Expect(!saveTime || inPath != mProject->GetPath() || saveTime == mSaveTime, "a file that we may replace");
    IPropertiesRef(mProject)->SetValue(kPath, SerializeableValue(inPath), /*persistent*/ true);
    ExpectSuccess(mProject->Save(inPath, /*as the project's path*/ true, /*progress*/ nullptr), "a saved project");
    mSaveTime = GetSaveTime(inPath);
    UseOwnFolders();
    Engine::DeliverMessages();
}

void Document::UseOwnFolders() const
{
    const IPreferencesRef preferences = GetBackend()->GetPreferences();
    const Text path = mProject->GetPath(); // before the first save it is only a name
    if (ORX::PathUtils::GetFullDirectoryPart(path).empty())
        preferences->ClearProjectPath();
    else
        preferences->SetProjectPath(path);
}

IActionRef AddToBin(const IProjectRef& inProject, const IProjectItemRef& inItem, const IProjectItemRef& inBin)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItem(inItem);
    return inProject->CreateAddProjectItemsAction(selection, inBin ? inBin : inProject->GetRootItem());
}

IProjectItemRef Document::AddBin(const Text& inName)
{
    const IProjectItemRef bin = ProjectItemFactory::CreateBinProjectItem(inName);
    Do(AddToBin(mProject, bin));
    return bin;
}

IMasterClipRef Document::Add(const IMasterClipRef& inClip, const IProjectItemRef& inBin)
{
    Do(AddToBin(mProject, ProjectItemFactory::CreateClipProjectItem(inClip), inBin));
    return inClip;
}

IMasterClipRef Document::AddSequence(const Text& inName, const FrameRate& inRate)
{
    constexpr ORX::ParamRect kFrame{0, 0, 1920, 1080}; // footage of any size fits into it
    const ISequenceRef sequence =
        SequenceFactory::CreateSequence(inName, inRate, kFrame, kPixelAspectRatio_Square, kProgressive, kAudioRate,
                                        kStereo, mSourceFactory, nullptr, /*root*/ false);
    sequence->SetPreviewFormatIdentifier(GetRenderFormat(kFrame, inRate)); // later would lose the renders made before

    // It is in no project yet, so its tracks are no step of their own.
    const ISequenceEditorRef editor(sequence);
    for (const IClipTrackRef& track : {TrackFactory::CreateVideoClipTrack(inRate),
                                       TrackFactory::CreateAudioClipTrack(kStereo, kAudioRate, mSourceFactory)})
        ExecuteActionWithoutUndoOrNotification(editor->CreateAppendClipTrackAction(track));
    return AddSequence(sequence);
}

// A sequence lies in a bin as footage does, and is cut into other sequences like footage.
IMasterClipRef Document::AddSequence(const ISequenceRef& inSequence)
{
    mWindow->ListenTo(inSequence);
    return Add(MasterClipFactory::CreateMasterClip(inSequence, mSourceFactory));
}
