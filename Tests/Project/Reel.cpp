#include "Project/Reel.h"

#include <sstream>

#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Media/Relinking.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {

using kelmediatypes::TickTime;

Reel::Reel(ProjectHost& inHost, const Path& inName) : Reel(inHost, MakeProject(inName))
{
    const ISequenceRef sequence = MakeSequence(mHost->sourceFactory);
    const ISequenceEditorRef editor(sequence);
    ExecuteActionWithoutUndoOrNotification(
        editor->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kelmediatypes::kFrameRate_VideoPAL)));
    ExecuteActionWithoutUndoOrNotification(editor->CreateAppendClipTrackAction(
        TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost->sourceFactory)));
    AddSequenceToProject(project, sequence, mHost->sourceFactory);
    IExecutorRef(project)->ClearUndoStack();
}

Reel Reel::Open(ProjectHost& inHost, const Path& inPath, const std::function<void(const Reel&)>& inMeanwhile)
{
    PauseMediaInfoRelinking();
    Reel reel(inHost, IProjectRef());
    if (!ORX::ResultSucceeded(GetBackend()->LoadProject(inPath, nullptr, reel.project)))
        throw std::runtime_error("The project does not open.");
    inHost.PostLoad(reel.project);
    inMeanwhile(reel);
    ResumeMediaInfoRelinking();
    for (const IMasterClipRef& shot : reel.GetShots()) {
        AwaitRelink(IMediaContentRef(PictureOf(shot))->GetMedia());
        if (const auto proxy = PictureOf(shot)->GetProxyMedia()) AwaitRelink(proxy);
    }
    DeliverAll();
    return reel;
}

void Reel::AddShot(const IMasterClipRef& inShot) const
{
    AddToProject(project, ProjectItemFactory::CreateClipProjectItem(inShot));
    const ITrackItemSelectionRef piece = TrackItemSelectionFactory::CreateSelection(
        inShot, kelmediatypes::kFrameRate_VideoPAL, mHost->sourceFactory, false);
    const TickTime start = GetSequence()->GetEnd();
    const IExecutorRef history(project);
    history->ExecuteAction(
        ISequenceEditorRef(GetSequence())
            ->CreateAddItemsActionWithoutTargets(piece, start, 0, 0, false, false, false, MF::kMediaType_Video));
    const IClipTrackItemRef sound(
        GetSequence()->GetTrackGroup(MF::kMediaType_Audio)->GetClipTrack(0)->GetItemAt(kTrackItemType_Clip, start));
    history->ExecuteAction(sound->GetChildClip()->GetClip()->CreateSetPlayBackwardsAction(true));
}

std::vector<IMasterClipRef> Reel::GetShots() const
{
    std::vector<IMasterClipRef> shots;
    for (const IProjectItemRef& item : ItemsOf(project->GetRootItem()))
        if (!SequenceOf(item)) shots.push_back(MasterClipOf(item));
    return shots;
}

void Reel::TakePictures(const Deprecated::IMediaRef& inPreview) const
{
    IVideoTrackGroupRef(GetSequence()->GetTrackGroup(MF::kMediaType_Video))
        ->AddPreviewMedia({}, GetSequence()->GetEnd(), inPreview);
}

void Reel::RenderSound() const
{
    const IAudioRenderableRef mix(MixOf(GetSequence()));
    mix->RenderPendingPreviews(kPreviewMode_All, {}, nullptr);
    DeliverAll();
}

ORX::UInt32 Reel::CountPendingSound() const
{
    CountedSequences counted;
    return IAudioRenderableRef(MixOf(GetSequence()))->CountPendingPreviews(kPreviewMode_All, {}, counted);
}

Reel::Paths Reel::GetPlayedFiles() const
{
    std::vector<Deprecated::IMediaRef> media;
    IVideoTrackGroupRef(GetSequence()->GetTrackGroup(MF::kMediaType_Video))->GetPreviewMedia(media);
    for (const IMasterClipRef& shot : GetShots())
        if (const IContentRef content = PictureOf(shot); content->HasProxy()) media.push_back(content->GetProxyMedia());

    Paths paths = GetNamedFiles(ToXML(MixOf(GetSequence())), "AudioPreviewItem"); // of those that are complete now
    for (const auto& each : media) paths.insert(each->GetFilePath());
    return paths;
}

// A line each, in objects that are indented once.
Reel::Paths Reel::GetNamedFiles(const std::string& inText, const std::string& inObject)
{
    constexpr std::string_view kStart = "<FilePath>", kEnd = "</FilePath>";
    Paths paths;
    bool isMeant = true;
    std::istringstream lines(inText);
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with("\t<") && !inObject.empty()) isMeant = line.starts_with("\t<" + inObject + ' ');
        const std::size_t start = line.find(kStart);
        if (!isMeant || start == line.npos || !line.ends_with(kEnd)) continue;
        paths.insert(
            ORX::MakeString(line.substr(start + kStart.size(), line.size() - start - kStart.size() - kEnd.size())));
    }
    return paths;
}

} // namespace BE::Test
