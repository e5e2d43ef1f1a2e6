#include "Teams.h"

#include <filesystem>
#include <functional>
#include <map>
#include <thread>

#include "BE/Audio/IAudioFileWriter.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Media/Relinking.h"
#include "Clips.h"
#include "Engine.h"
#include "Expect.h"
#include "Footage.h"
#include "MediaList.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "Pictures.h"
#include "Player.h"
#include "Relinking.h"
#include "Steps.h"
#include "SwitchCamera.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

ProjectLock::ProjectLock(const UTF16String& inProjectPath)
{
    ORX::File file;
    if (ORX::ResultSucceeded(file.Create(GetPath(inProjectPath), ORX::kFileMode_Write))) mLock = file.TryLock();
}

namespace {

// So the recorders of the house name their files.
constexpr std::u16string_view kRecording = u"Live ";

// A recording that may still run.
class Recording final : public Footage {
    ORX_OBJECT(Recording, Footage)
public:
    explicit Recording(const UTF16String& inPath) : Footage(inPath, inPath) {}
    ~Recording() { ORX::StationRegistry::DisposeStation(mStation); }

    // The same on all machines, and also when the recording has ended. No two recordings have one name.
    void GetModificationState(MF::BinaryData& outState) override
    {
        const std::string name = ORX::NativePath(ORX::PathUtils::GetFullFilePart(GetFilePath()));
        outState.assign(name.begin(), name.end());
    }

    ORX::ImmutableString GetStationName() override { return mStation; }

    // Only the message makes the engine ask for new sources. The old ones keep their length, since threads play them.
    void Grow()
    {
        const TickTime oldLength = GetLength();
        if (OpenStreams() && GetLength() != oldLength)
            ORX::StationUtils::BroadcastMessage(mStation, Deprecated::MediaInfoChangedMessage());
    }

private:
    TickTime GetLength()
    {
        MF::ISourceRef sound;
        GetImporterStream(sound, kMediaType_Audio, 0);
        return sound->GetDuration();
    }

    const ORX::ImmutableString mStation = ORX::StationRegistry::RegisterUniqueStation();
};

// Everything is opened in the same way for an import and for a loaded project, on all machines. A recording can be
// opened as soon as something is written.
Deprecated::IMediaInfoRef OpenRecording(const UTF16String& inPath)
{
    const auto recording = ORX::NewInstance<Recording>(inPath);
    return recording->OpenStreams() ? Deprecated::IMediaInfoRef(recording) : nullptr;
}

class RecordingProvider final : public IMediaInfoProvider {
    ORX_OBJECT(RecordingProvider, IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&, PluginDependencyMap&, bool,
                             const FrameRate&, const PixelAspectRatio&, const ORX::ParamRect&, const FrameRate&,
                             Deprecated::IMediaInfoRef& outInfo) override
    {
        const bool isRecording = ORX::PathUtils::GetFilePart(ioFilePath).starts_with(kRecording);
        outInfo = isRecording ? OpenRecording(ioFilePath) : OpenFootage(ioFilePath);
        return outInfo ? ORX::kResult_Success : kResult_MediaFileNotFound;
    }
};

// For the event loop, every few seconds.
void GrowRecordings(const Document& inDocument)
{
    for (const Deprecated::IMediaRef& media : ListMedia(inDocument.GetProject()))
        if (auto* const recording = dynamic_cast<Recording*>(media->GetMediaInfo().Get())) recording->Grow();
    Engine::DeliverMessages();
}

// A still without a file. While a photo is missing, it counts as one.
bool IsTitle(const ITrackItemRef& inClip)
{
    const IMediaContentRef content(ClipOf(inClip)->GetContent());
    const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
    return media && media->IsInfinite() && !Deprecated::IMediaFileRef(media->GetMediaInfo());
}

// For the event loop, after `GrowRecordings`, and after an undo: that can make the scene as short as it was. The last
// file of each camera and each microphone reaches up to now again, and so does a photo, such as that of a guest on the
// telephone. A title keeps its length. This is no step of the user, and no change to save. What the scene plays comes
// first, such as a layout of several cameras.
void GrowScene(const ISequenceRef& inScene)
{
    const ISequenceEditorRef editor(inScene);
    std::map<ITrackRef, ITrackItemRef> lastFiles;
    for (const ITrackItemRef& clip : ClipsOf(inScene))
        if (!IsTitle(clip)) lastFiles[TrackOf(inScene, clip)] = clip;
    const auto grow = [&](const ITrackItemRef& file, const TickTime& atMost) {
        const ITrackItemSelectionRef selection = SelectOne(file);
        const TickTime growth =
            editor->QueryTrim(selection, kSequenceTrimType_Tail, atMost, {}, kMediaType_Video, /*feedback*/ nullptr);
        if (growth > 0_s)
            ExpectSuccess(IExecutorRef(inScene)->ExecuteActionWithoutUndo(
                              editor->CreateTrimAction(selection, kSequenceTrimType_Tail, growth, {}),
                              /*send messages*/ true, /*to parents only*/ false),
                          "a longer scene");
    };
    TickTime now;
    std::vector<ITrackItemRef> photos; // without an end of their own
    for (const auto& [track, file] : lastFiles)
        if (ClipOf(file)->GetContent()->IsInfinite()) {
            photos.push_back(file);
        } else {
            grow(file, 86'400_s);
            now = std::max(now, file->GetEnd());
        }
    for (const ITrackItemRef& photo : photos)
        if (photo->GetEnd() < now) grow(photo, now - photo->GetEnd());
    Engine::DeliverMessages();
}

// What follows plays the news desk.

// Another machine records. What it writes comes to the disk in blocks, a little later.
void Record(const IAudioFileWriterRef& inRecorder, const Take& inTake, double inStart, double inEnd)
{
    const ORX::UInt32 first = TickTime(inStart).ToFrame32(kAudioRate), end = TickTime(inEnd).ToFrame32(kAudioRate);
    AR::AudioBuffer sound;
    sound.Init(kChannelCount, end - first);
    for (ORX::UInt32 channel = 0; channel < kChannelCount; ++channel)
        for (ORX::UInt32 frame = first; frame < end; ++frame)
            sound.GetChannel(channel)[frame - first] = inTake.GetSample(frame / kAudioRate.GetValue(), channel);
    Expect(inRecorder->Write(sound), "a recording");
}

void WaitFor(const std::function<bool()>& inIsReady)
{
    while (!inIsReady()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

void WaitForSecond(const Document& inDocument, const IMasterClipRef& inRecording, const TickTime& inTime)
{
    const IContentRef pictures = inRecording->GetClip(kMediaType_Video, 0)->GetContent();
    WaitFor([&] {
        GrowRecordings(inDocument);
        return pictures->GetCurrentDuration() >= inTime;
    });
}

// Anna cuts the first seconds while the recording goes on, and then what has come in meanwhile.
void CutWhileItRuns(const UTF16String& inProjectPath, const UTF16String& inRecording,
                    const IAudioFileWriterRef& inRecorder, const Document::SourceFactory& inPreviews)
{
    Record(inRecorder, kHarbour, 0, 4);
    Deprecated::IMediaInfoRef recording;
    WaitFor([&] { return bool(recording = OpenRecording(inRecording)); });

    Document document = Document::Create(u"Report", inPreviews);
    const IMasterClipRef speech = document.Import(Document::MakeMedia(recording), document.GetProject()->GetRootItem());
    const ISequenceRef report = MasterClipUtils::GetSequence(document.AddSequence(u"Report"));
    WaitForSecond(document, speech, 2_s);
    document.Place(report, Edit::kOverwrite, document.TakePiece(speech, 1_s, 2_s), 0_s);

    Record(inRecorder, kHarbour, 4, 8);
    WaitForSecond(document, speech, 6_s);
    document.Place(report, Edit::kOverwrite, document.TakePiece(speech, 5_s, 6_s), 1_s);
    document.Save(inProjectPath);
}

// Ben goes on. When the recording has ended it gets its proxy, which has to be as long as its footage.
void FinishReport(const UTF16String& inProjectPath, const IAudioFileWriterRef& inRecorder,
                  const Document::SourceFactory& inPreviews)
{
    Document document = Document::Open(inProjectPath, inPreviews);
    Expect(document.GetMissing().empty(), "all of the project");
    const ISequenceRef report = document.FindSequence(u"Report");
    const IChildClipRef firstShot = IClipTrackItemRef(ClipAt(report, kMediaType_Video, 0_s))->GetChildClip();

    Record(inRecorder, kHarbour, 8, 10);
    inRecorder->Close();
    WaitForSecond(document, firstShot->GetMasterClip(), 10_s);

    const UTF16String lightFile = inProjectPath + u" proxy.wav";
    kHarbour.Shoot(lightFile);
    firstShot->GetClip()->GetContent()->SetProxyMedia(Document::MakeMedia(lightFile));
    document.Save(inProjectPath);
}

// The storage was not mounted when he opened the report.
void ExpectReport(const UTF16String& inProjectPath, const UTF16String& inRecording, const UTF16String& inMixPath,
                  const Document::SourceFactory& inPreviews)
{
    const std::string file = ORX::NativePath(inRecording), away = file + ".away";
    std::filesystem::rename(file, away);
    const Document document = Document::Open(inProjectPath, inPreviews);
    std::filesystem::rename(away, file);
    LinkAgain(document.GetProject());
    for (const Deprecated::IMediaRef& media : ListMedia(document.GetProject())) Expect(!media->IsOffline(), "a film");
    const ISequenceRef report = document.FindSequence(u"Report");
    const IClipTrackItemRef firstShot(ClipAt(report, kMediaType_Video, 0_s));
    Expect(firstShot->GetChildClip()->GetClip()->GetContent()->HasProxy(), "the proxy");
    ExpectSuccess(Player(MixOf(report), 0_s, 2_s, Player::Mode::kExport).WriteWave(inMixPath), "the report in a file");
    ExpectToHear(ReadWave(inMixPath), {0, 1, &kHarbour, 1});
    ExpectToHear(ReadWave(inMixPath), {1, 2, &kHarbour, 5});
}

// Two cameras film a match, and the first goal is on the air before the second one falls.
void CutMatch(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Match", inPreviews);
    const IMasterClipRef match = document.AddSequence(u"Match");
    const ISequenceRef scene = MasterClipUtils::GetSequence(match);
    std::vector<IAudioFileWriterRef> recorders;
    std::vector<IMasterClipRef> cameras;
    const auto record = [&](double start, double end) {
        Record(recorders[0], kHarbour, start, end);
        Record(recorders[1], kStreet, start, end);
    };
    for (const char16_t* name : {u"Left.wav", u"Right.wav"})
        recorders.push_back(AudioFileFactory::CreateAudioFileWriter(inFolder + UTF16String(kRecording) + name,
                                                                    kChannelCount, kAudioRate));
    record(0, 4);
    for (const char16_t* name : {u"Left.wav", u"Right.wav"}) {
        Deprecated::IMediaInfoRef recording;
        WaitFor([&] { return bool(recording = OpenRecording(inFolder + UTF16String(kRecording) + name)); });
        cameras.push_back(document.Import(Document::MakeMedia(recording), document.GetProject()->GetRootItem()));
        WaitForSecond(document, cameras.back(), 2_s);
        document.Place(scene, Edit::kOverwrite, document.TakePiece(cameras.back(), 0_s, 2_s), 1_s,
                       int(cameras.size()) - 1);
    }
    document.Place(scene, Edit::kOverwrite, TakeStill(document, AddTitle(document, "Guest"), 1_s), 1_s, /*track*/ 2);
    document.Do(ShowOneCamera(match));
    const ISequenceRef goals = MasterClipUtils::GetSequence(document.AddSequence(u"Goals"));
    document.Place(goals, Edit::kOverwrite, document.TakePiece(match, 2_s, 3_s), 0_s);
    document.Save(inFolder + u"Match.ktproj");

    record(4, 8);
    const auto grow = [&] {
        for (const IMasterClipRef& camera : cameras) WaitForSecond(document, camera, 6_s);
        GrowScene(scene);
    };
    grow();
    Expect(scene->GetEnd() >= 7_s && !document.GetProject()->IsDirty(), "a longer scene, and nothing to save");
    document.Place(goals, Edit::kOverwrite, document.TakePiece(match, 5_s, 7_s), 1_s);
    document.Do(SwitchCamera{goals, 2_s, 1});
    Expect(WhatIsSeen(goals, 1_s) == "Live Left 4" && WhatIsSeen(goals, 2_s) == "Live Right 5", "the second goal");

    const ITrackRef titles(scene->GetTrackGroup(kMediaType_Video)->GetClipTrack(2));
    Expect(titles->GetEnd() == 2_s, "a title that ends");

    const ITrackItemRef left = PictureAt(scene, 1_s);
    document.Do(ISequenceEditorRef(scene)->CreateTrimAction(SelectShot(scene, left), kSequenceTrimType_Tail, -1_s, {}));
    document.Undo(1);
    grow();
    Expect(left->GetEnd() >= 7_s, "the scene after an undo");
}

} // namespace

void Teams(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const IMediaInfoProviderRef oldProvider = GetMediaInfoProvider();
    SetMediaInfoProvider(ORX::NewInstance<RecordingProvider>());

    const UTF16String path = inFolder + u"Report.ktproj", recording = inFolder + UTF16String(kRecording) + u"1.wav";
    const IAudioFileWriterRef recorder = AudioFileFactory::CreateAudioFileWriter(recording, kChannelCount, kAudioRate);
    Expect(bool(recorder), "a file to record into");
    {
        const ProjectLock annas(path);
        Expect(annas.IsOurs() && !ProjectLock(path).IsOurs(), "one person who may save");
        CutWhileItRuns(path, recording, recorder, inPreviews);
    }
    const ProjectLock bens(path);
    Expect(bens.IsOurs(), "the next one who may save");
    FinishReport(path, recorder, inPreviews);
    ExpectReport(path, recording, inFolder + u"Report.wav", inPreviews);
    CutMatch(inFolder, inPreviews);

    SetMediaInfoProvider(oldProvider);
}
