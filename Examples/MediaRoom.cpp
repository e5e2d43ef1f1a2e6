#include "MediaRoom.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <optional>

#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Media/Relinking.h"
#include "BE/Utils/PluginDependencies.h"
#include "Bins.h"
#include "Clips.h"
#include "Dissolve.h"
#include "Expect.h"
#include "MediaList.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "OrdinaryFilm.h"
#include "Player.h"
#include "Relinking.h"
#include "Replace.h"
#include "SoundPreviews.h"
#include "SourceTime.h"
#include "Steps.h"
#include "Takes.h"
#include "TimedFootage.h"
#include "UsedPieces.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace {

const UTF16String kLook = u"Daylight.cube";

IComponentParamRef OpacityOf(const IClipTrackItemRef& inCut)
{
    return IComponentOwnerRef(inCut)->GetComponentChain()->GetComponent(0)->GetParam(0);
}

void ExpectRefusal(const Document& inDocument, const std::function<void()>& inEdit)
{
    const std::string text = inDocument.GetText();
    bool isRefused = false;
    try {
        inEdit();
    } catch (const std::runtime_error&) {
        isRefused = true;
    }
    Expect(isRefused && inDocument.GetText() == text, "a refusal that changes nothing");
}

IMasterClipRef GetTake(const ISequenceRef& inFilm, const TickTime& inTime)
{
    return FootageOf(PictureAt(inFilm, inTime));
}

// An ordinary film with a dissolve, a subclip, and two short pieces from the end of a long take. Each picture has a
// fade and a marker.
ISequenceRef CutFilm(Document& ioDocument, const UTF16String& inFolder)
{
    const ISequenceRef film = CutOrdinaryFilm(ioDocument, inFolder);
    const IMasterClipRef take =
        ImportWithRecorder(ioDocument, inFolder + kInterview.fileName, inFolder + kStreet.fileName);
    const IMasterClipRef subclip = take->CloneTakesWithRange(4_s, 10_s, /*video*/ true, /*audio*/ true);
    ioDocument.AddItem(ProjectItemFactory::CreateClipProjectItem(subclip), ioDocument.GetProject()->GetRootItem());
    for (const auto& [clip, in] : {std::pair(take, 2_s), std::pair(take, 8_s), std::pair(subclip, 4_s)})
        ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(clip, in, in + 1_s), film->GetEnd());

    const ICompoundActionRef edits = CreateCompoundAction();
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    edits->AddAction(ISequenceEditorRef(film)->CreateAddTransitionAction(dissolve, 0, 8_s, false, kMediaType_Video));
    for (const ITrackItemRef& cut : ClipsOf(film)) {
        if (cut->GetMediaType() != kMediaType_Video) continue;
        const IClipRef clip = ClipOf(cut);
        const IComponentParamEditorRef opacity(OpacityOf(IClipTrackItemRef(cut)));
        edits->AddAction(opacity->CreateSetTimeVaryingAction(true));
        for (const auto& [time, percent] : {std::pair(0_s, 0.0f), std::pair(1_s, 100.0f)}) {
            MF::Keyframe<float> keyframe;
            keyframe.SetPosition(clip->GetTimeTransform()->MapTime(time, false));
            keyframe.SetValue(percent);
            edits->AddAction(opacity->CreateAddKeyframeAction(keyframe));
        }
        const IMarkersRef markers = IMarkerOwnerRef(clip)->GetMarkers();
        const TickTime time = markers->ToNativeTime(clip->GetInPoint() + TickTime(0.5));
        edits->AddAction(markers->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"Gulls", time, 0_s, markers->GetSpeed(), markers->GetEndTime(), {})));
    }
    ioDocument.Do(IActionRef(edits));

    ioDocument.Do(DeleteFromBin(ioDocument.GetProject(), GetTake(film, 12_s))); // the film goes on playing this scene
    for (const TickTime& time : {24_s, 28_s}) {
        const IMediaRef media = GetMedia(ClipOf(PictureAt(film, time)));
        ioDocument.Do(media->CreateSetStartAction(TickTime(3600.0))); // the clock of the camera was wrong
        IPluginDependencyRegistryRef(media)->SetDependency(u"Look", inFolder + kLook);
    }
    return film;
}

// "Harbour 4500 50 500": the take on the lowest track, the millisecond at which it was shot, how much of it is seen,
// and when the marker of the clip comes.
std::string WhatIsShown(const ISequenceRef& inFilm, const TickTime& inTime)
{
    const IClipTrackItemRef cut(PictureAt(inFilm, inTime));
    const IClipRef clip = ClipOf(ITrackItemRef(cut));
    const TickTime time = GetSourceTime(cut, inTime);
    if (const ISequenceContentRef scene{clip->GetContent()}) return WhatIsShown(scene->GetSequence(), time);

    MF::Keyframe<float> opacity;
    const TickTime timeOfKeys = clip->GetTimeTransform()->MapTime(inTime - ITrackItemRef(cut)->GetStart(), false);
    OpacityOf(cut)->GetValueAtTime(timeOfKeys, nullptr, &opacity);
    std::vector<IMarkerRef> markers;
    IMarkerOwnerRef(clip)->GetMarkers()->GetMarkers(markers);
    std::string text = ORX::MakeStdString(GetMedia(clip)->GetTitle());
    text.erase(std::min(text.find(' '), text.size()));
    const auto add = [&](double value) { text += ' ' + std::to_string(std::lround(value)); };
    add((GetMedia(clip)->GetStart() * GetStretch(GetMedia(clip)) + time).ToSeconds() * 1000);
    add(opacity.GetValue());
    for (const IMarkerRef& marker : markers) add((marker->GetTime() - clip->GetInPoint()).ToSeconds() * 1000);
    return text;
}

// All that is seen and heard of a film. New files may change nothing of it.
class Screening {
public:
    Screening(const ISequenceRef& inFilm, const UTF16String& inFolder) : mFolder(inFolder)
    {
        Watch(inFilm, mPictures, mSound);
    }

    void ExpectSame(const ISequenceRef& inFilm) const
    {
        std::string pictures;
        Samples sound;
        Watch(inFilm, pictures, sound);
        Expect(pictures == mPictures, "these pictures:\n" + mPictures + "and not:\n" + pictures);
        const auto isSame = [](float a, float b) { return std::abs(a - b) < 1e-5; };
        Expect(std::ranges::equal(sound, mSound, isSame), "the same sound");
    }

private:
    void Watch(const ISequenceRef& inFilm, std::string& outPictures, Samples& outSound) const
    {
        outPictures = DrawTimeLine(inFilm);
        for (TickTime time; time < inFilm->GetEnd(); time += TickTime(0.5))
            outPictures += WhatIsShown(inFilm, time) + '\n';
        RenderPreviews(inFilm);
        Player player(MixOf(inFilm), 0_s, inFilm->GetEnd(), Player::Mode::kExport);
        ExpectSuccess(player.WriteWave(mFolder + u"Screening.wav"), "the mix");
        outSound = ReadWave(mFolder + u"Screening.wav");
    }

    const UTF16String mFolder;
    std::string mPictures;
    Samples mSound;
};

// The new files begin some pictures later, and end earlier. The next day the old ones come back.
void ReplaceFiles(Document& ioDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                  const UTF16String& inFolder)
{
    std::map<UTF16String, UTF16String> newer, older;
    for (const Take& take : {kInterview, kStreet, kHarbour}) {
        const UTF16String path = inFolder + take.fileName;
        newer[path] = WritePiece(path, TickTime(6, kVideoRate), TickTime(9.5), inFolder + u"New version/");
        older[newer[path]] = path;
    }
    for (const auto& files : {newer, older}) {
        for (const TickTime& time : {0_s, 4_s, 24_s, 28_s, 30_s}) // each another master clip
            TakeNewVersion(ioDocument.GetProject(), GetTake(inFilm, time), files);
        inScreening.ExpectSame(inFilm);
    }
    const IPluginDependencyRegistryRef files(GetMedia(ClipOf(PictureAt(inFilm, 24_s))));
    Expect(files->GetDependency(u"Look") == inFolder + kLook, "the other files of the importer");
}

// The camera original has no sound. The next version is a graphic, whose timecode means nothing.
void ReplacePictures(Document& ioDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                     const UTF16String& inFolder)
{
    const UTF16String light = inFolder + kHarbour.fileName, original = inFolder + u"Harbour mute.wav",
                      graphic = inFolder + u"Harbour 10-00-00-00 mute.wav";
    for (const UTF16String& path : {original, graphic})
        std::filesystem::copy_file(ORX::NativePath(light), ORX::NativePath(path));
    const IMasterClipRef take = GetTake(inFilm, 8_s);
    TakeNewVersion(ioDocument.GetProject(), take, {{light, original}});
    inScreening.ExpectSame(inFilm);

    const std::map<UTF16String, UTF16String> files{{original, graphic}, {light, light}};
    ExpectRefusal(ioDocument, [&] { TakeNewVersion(ioDocument.GetProject(), take, files); });
    const std::map<UTF16String, UTF16String> beside{{inFolder + kInterview.fileName, inFolder + kStreet.fileName},
                                                    {light, light}}; // the recorder would begin later, too
    ExpectRefusal(ioDocument, [&] { TakeNewVersion(ioDocument.GetProject(), GetTake(inFilm, 0_s), beside, 1_s); });
    TakeNewVersion(ioDocument.GetProject(), take, files, /*the same first picture*/ 0_s);
    TakeNewVersion(ioDocument.GetProject(), take, {{graphic, light}, {light, light}}, 0_s);
    inScreening.ExpectSame(inFilm);
}

void FinishEffects(Document& ioDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                   const UTF16String& inFolder)
{
    const std::vector<TickTime> times{4_s, 16_s, 20_s, 30_s}; // at a dissolve, slow, backwards, and from a subclip
    for (const TickTime& time : times) {
        const ITrackItemRef cut = PictureAt(inFilm, time);
        const UTF16String take = GetMedia(ClipOf(cut))->GetFilePath();
        const UTF16String path = WritePiece(take, 1_s, 10_s, inFolder + u"Effects/");
        const IMasterClipRef shot =
            ioDocument.Import(Document::MakeMedia(OpenTimedFootage(path)), ioDocument.GetProject()->GetRootItem());
        const ICompoundActionRef finish = CreateCompoundAction();
        const ITrackRef sound(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
        finish->AddAction(sound->CreateSetLockedAction(true));
        finish->AddAction(CreateAction(Replace{inFilm, cut, shot, time == 30_s ? 3_s : -1_s}));
        finish->AddAction(sound->CreateSetLockedAction(false));
        ioDocument.Do(IActionRef(finish));
        Expect(GetTake(inFilm, time) == shot, "the finished shot");
    }
    inScreening.ExpectSame(inFilm);
    ioDocument.Undo(ORX::UInt32(2 * times.size())); // the imports, too
    inScreening.ExpectSame(inFilm);
}

// The disk of the footage is unplugged, or plugged in again.
void Plug(const UTF16String& inFolder, bool inIsIn)
{
    for (const Take& take : {kInterview, kStreet, kHarbour}) {
        const std::string file = ORX::NativePath(inFolder + take.fileName), away = file + ".away";
        std::filesystem::rename(inIsIn ? away : file, inIsIn ? file : away);
    }
}

// The storage has a new name. The user shows its folder, and goes on.
void MoveFootage(Document& ioDocument, const UTF16String& inFolder)
{
    const UTF16String folder = inFolder + u"Storage 2/Day 1/";
    std::filesystem::create_directories(ORX::NativePath(folder));
    std::vector<IMediaRef> missing = ListMedia(ioDocument.GetProject());
    std::erase_if(missing, [](const IMediaRef& media) { return !media->IsOffline(); });
    for (const Take& take : {kInterview, kStreet, kHarbour})
        std::filesystem::copy_file(ORX::NativePath(inFolder + take.fileName) + ".away",
                                   ORX::NativePath(folder + take.fileName));
    ioDocument.Do(CreateLinkAction(missing, inFolder + u"Storage 2/"));
    for (const IMediaRef& media : missing)
        Expect(!media->IsOffline() && media->GetFilePath().starts_with(folder), "all footage in its new folder");
    ioDocument.Undo(1);
}

// The camera has used its names again, and other files lie at the old paths. The user takes new versions, and finds
// the right files of the rest. He has cut something and undone it, when the old footage comes back. He can still redo
// it.
void OpenWithoutDisk(const UTF16String& inPath, const Screening& inScreening, const UTF16String& inFolder,
                     const Document::SourceFactory& inPreviews)
{
    std::map<UTF16String, UTF16String> newer;
    for (const Take& take : {kInterview, kStreet, kHarbour})
        newer[inFolder + take.fileName] =
            WritePiece(inFolder + take.fileName, TickTime(6, kVideoRate), TickTime(9.5), inFolder + u"Next version/");
    Plug(inFolder, false);
    for (const auto& [path, other] : newer) std::filesystem::copy_file(ORX::NativePath(other), ORX::NativePath(path));
    {
        Document document = Document::Open(inPath, inPreviews);
        Expect(document.GetMissing().size() == newer.size(), "word of each file");
        for (const IMediaRef& media : ListMedia(document.GetProject()))
            Expect(media->IsOffline() == newer.contains(media->GetFilePath()), "no other footage");
        MoveFootage(document, inFolder);
        const ISequenceRef film = document.FindSequence(u"Ordinary");
        for (const TickTime& time : {0_s, 4_s, 24_s, 28_s, 30_s})
            TakeNewVersion(document.GetProject(), GetTake(film, time), newer);
        document.Do(CreateLinkAction(ListMedia(document.GetProject()), inFolder + u"Storage 2/"));
        inScreening.ExpectSame(film);
    }
    Document document = Document::Open(inPath, inPreviews);
    const ISequenceRef film = document.FindSequence(u"Ordinary");
    document.Do(ISequenceEditorRef(film)->CreateLiftAction(2_s, 3_s));
    document.Undo(1);
    Plug(inFolder, true);
    LinkAgain(document.GetProject());
    IExecutorRef(document.GetProject())->Redo();
    document.Undo(1);
    for (const IMediaRef& media : ListMedia(document.GetProject())) Expect(!media->IsOffline(), "all footage");
}

// Two cards were imported from one reader, with the same names. Only the second one is in there now.
void OpenWithOneCard(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const UTF16String path = inFolder + u"Cards.ktproj", file = inFolder + u"C0001.wav";
    {
        Document document = Document::Create(u"Cards", inPreviews);
        for (const Take& take : {kHarbour, kStreet}) {
            ORX::File::Delete(file);
            take.Shoot(file);
            document.Import(file, document.GetProject()->GetRootItem());
        }
        document.Save(path);
    }
    const Document document = Document::Open(path, inPreviews);
    const auto isOffline = [](const IMediaRef& media) { return media->IsOffline(); };
    Expect(std::ranges::count_if(ListMedia(document.GetProject()), isOffline) == 1, "the footage of one card");
}

// Of a camera that begins a new file every 4 GB. The version covers both files.
class LongTake final : public Footage {
    ORX_OBJECT(LongTake, Footage)
public:
    LongTake(const Text& inPath, const IMediaInfoRef& inNext) : Footage(inPath, inPath), mNext(inNext) {}

    void GetModificationState(MF::BinaryData& outState) override
    {
        MF::BinaryData next;
        mNext->GetModificationState(next);
        Footage::GetModificationState(outState);
        outState.insert(outState.end(), next.begin(), next.end());
    }

private:
    const IMediaInfoRef mNext;
};

IMediaInfoRef OpenLongTake(const UTF16String& inPath, const UTF16String& inNextPath)
{
    const IMediaInfoRef next = OpenFootage(inNextPath);
    const auto take = next ? ORX::NewInstance<LongTake>(inPath, next) : nullptr;
    return take && take->OpenStreams() ? IMediaInfoRef(take) : nullptr;
}

class LongTakeProvider final : public IMediaInfoProvider {
    ORX_OBJECT(LongTakeProvider, IMediaInfoProvider)
public:
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, UTF16String& ioPath, UTF16String&, MF::BinaryData&,
                             PluginDependencyMap& ioOtherFiles, bool, const FrameRate&, const PixelAspectRatio&,
                             const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo) override
    {
        outInfo = OpenLongTake(ioPath, ioOtherFiles.at(u"Next"));
        return outInfo ? ORX::kResult_Success : kResult_MediaFileNotFound;
    }
};

// The card is wiped afterwards. Another one, whose files have the same names, was copied before.
void CopyCard(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const UTF16String card = inFolder + u"Card/", copies = inFolder + u"Copies/", copy = copies + u"Card 2/";
    for (const auto& [folder, end] : {std::pair(card, kStreet), {copies + u"Card 1/", kInterview}, {copy, kStreet}}) {
        std::filesystem::create_directories(ORX::NativePath(folder));
        kHarbour.Shoot(folder + u"C0001.wav");
        end.Shoot(folder + u"C0002.wav");
    }
    SetMediaInfoProvider(ORX::NewInstance<LongTakeProvider>());
    Document document = Document::Create(u"Card", inPreviews);
    const UTF16String next = card + u"C0002.wav";
    IMediaRef take;
    ExpectSuccess(Deprecated::MediaFactory::CreateFileMedia(OpenLongTake(card + u"C0001.wav", next), {},
                                                            {{u"Next", next}}, kVideoRate, false, false,
                                                            Deprecated::kAllAudioChannels, 0, take),
                  "a media");
    document.Import(take, document.GetProject()->GetRootItem());
    const auto expectIn = [&](const UTF16String& folder) {
        Expect(take->GetFilePath() == folder + u"C0001.wav" &&
                   IPluginDependencyRegistryRef(take)->GetDependency(u"Next") == folder + u"C0002.wav",
               "both files of the take in " + ORX::MakeStdString(folder));
    };
    document.Do(CreateLinkAction({take}, copies));
    expectIn(copy);
    document.Undo(1);
    expectIn(card);
    ORX::File::Delete(copy + u"C0002.wav");
    ExecuteActionWithoutUndoOrNotification(CreateLinkAction({take}, copies));
    expectIn(card);
    SetMediaInfoProvider(ORX::NewInstance<TimedFootageProvider>());
}

// The user goes on with a copy of his film on a stick. He has forgotten one file, and has recorded something else at
// the old place.
void GoOnElsewhere(const UTF16String& inPath, const Screening& inScreening, const UTF16String& inFolder,
                   const Document::SourceFactory& inPreviews)
{
    const UTF16String stick = inFolder + u"Stick/", path = stick + u"Film.ktproj";
    const UTF16String forgotten = inFolder + kHarbour.fileName;
    std::filesystem::create_directory(ORX::NativePath(stick));
    std::filesystem::copy_file(ORX::NativePath(inPath), ORX::NativePath(path));
    for (const Take& take : {kInterview, kStreet})
        std::filesystem::copy_file(ORX::NativePath(inFolder + take.fileName), ORX::NativePath(stick + take.fileName));
    std::ofstream(ORX::NativePath(stick + kLook)) << "Warmer.\n";
    Plug(inFolder, false);
    for (const Take& take : {kInterview, kStreet, kHarbour}) kStreet.Shoot(inFolder + take.fileName);
    for (int day = 1; day <= 2; ++day) {
        Document document = Document::Open(path, inPreviews);
        Expect(document.GetMissing() == std::vector{"the old version of " + ORX::MakeStdString(forgotten)},
               "word of the forgotten file");
        Expect(!document.GetProject()->IsDirty(), "nothing that the user has changed");
        for (const IMediaRef& media : ListMedia(document.GetProject())) {
            Expect(media->IsOffline() == (media->GetFilePath() == forgotten), "no other file in its place");
            if (media->IsFileMedia() && !media->IsOffline())
                Expect(media->GetFilePath().starts_with(stick), "footage from the stick");
            const UTF16String look = IPluginDependencyRegistryRef(media)->GetDependency(u"Look");
            Expect(look.empty() || look == stick + kLook, "the other files of its importer, too");
        }
        document.Save(path);
    }
    Plug(inFolder, true);
    const Document document = Document::Open(path, inPreviews);
    Expect(document.GetMissing().empty(), "the forgotten file, back at its place");
    inScreening.ExpectSame(document.FindSequence(u"Ordinary"));
}

// The archive needs nothing of the old disk.
void MakeArchive(const UTF16String& inCopyPath, const Screening& inScreening, const UTF16String& inFolder,
                 const Document::SourceFactory& inPreviews)
{
    {
        Document copy = Document::Open(inCopyPath, inPreviews);
        const ISequenceRef film = copy.FindSequence(u"Ordinary");
        const IContentRef microphone = GetTake(film, 8_s)->GetClip(kMediaType_Audio, 0)->GetContent();
        const IAudioClipRef sound(ClipOf(ClipAt(film, kMediaType_Audio, 24_s)));
        copy.Do(sound->CreateAssignSecondaryContentAction(microphone, 0, 0));
        const auto isHarbour = [&](const IMediaRef& file, const TickTime&) {
            return file == IMediaContentRef(microphone)->GetMedia();
        };
        const std::vector<Appearance> alsoByHand{{0_s, 16_s}, {20_s, 28_s}};
        Expect(FindFootage(film, kMediaType_Audio, isHarbour) == alsoByHand, "all sounds of the harbour");
        ExpectRefusal(copy, [&] { KeepUsedPieces(copy, inFolder + u"Archive/", /*to spare*/ 0_s); });
        copy.Undo(1);
        KeepUsedPieces(copy, inFolder + u"Archive/", /*to spare*/ 0_s);
        copy.Save(inCopyPath);
    }
    Plug(inFolder, false);
    {
        const Document archive = Document::Open(inCopyPath, inPreviews);
        Expect(archive.GetMissing().empty(), "all that the film needs");
        inScreening.ExpectSame(archive.FindSequence(u"Ordinary"));
    }
    Plug(inFolder, true);
}

} // namespace

void MediaRoom(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    SetMediaInfoProvider(ORX::NewInstance<TimedFootageProvider>());
    const UTF16String path = inFolder + u"Media room.ktproj", copyPath = inFolder + u"Archive.ktproj";
    std::optional<Screening> screening;
    {
        Document document = Document::Create(u"Media room", inPreviews);
        const ISequenceRef film = CutFilm(document, inFolder);
        screening.emplace(film, inFolder);
        const IMasterClipRef harbour = GetTake(film, 8_s);
        const auto isHarbour = [&](const IMediaRef& file, const TickTime&) {
            return file == GetMedia(GetClips(harbour)[0]);
        };
        const std::vector<Appearance> alsoInScene{{7_s, 16_s}, {20_s, 24_s}}; // from the dissolve on
        Expect(FindFootage(film, kMediaType_Video, isHarbour) == alsoInScene, "all pictures of the harbour");
        const auto isItsFourthSecond = [&](const IMediaRef& file, const TickTime& time) {
            return isHarbour(file, time) && time >= 3_s && time < 4_s;
        };
        const std::vector<Appearance> oneShot{{7_s, 8_s}, {14_s, 15_s}, {22_s, 23_s}};
        Expect(FindFootage(film, kMediaType_Video, isItsFourthSecond) == oneShot, "one shot of the file");
        Expect(std::ranges::count(ListFootage(document.GetProject()), harbour) == 1, "the harbour among all footage");
        ReplaceFiles(document, film, *screening, inFolder);
        ReplacePictures(document, film, *screening, inFolder);
        FinishEffects(document, film, *screening, inFolder);
        document.Save(path);
        ExpectSuccess(document.GetProject()->Save(copyPath, /*as the project's path*/ false, nullptr), "a copy");
    }
    OpenWithoutDisk(path, *screening, inFolder, inPreviews);
    OpenWithOneCard(inFolder, inPreviews);
    CopyCard(inFolder, inPreviews);
    GoOnElsewhere(path, *screening, inFolder, inPreviews);
    MakeArchive(copyPath, *screening, inFolder, inPreviews);
    SetMediaInfoProvider(ORX::NewInstance<FootageProvider>());
}
