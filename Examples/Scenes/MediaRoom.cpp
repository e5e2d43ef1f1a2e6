#include "Scenes.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <functional>
#include <optional>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Marker/MarkerFactory.h"
#include "BE/Utils/PluginDependencies.h"
#include "Dissolve.h"
#include "ImportScenes.h"
#include "NewClips.h"
#include "ORX/Files.h"
#include "OrdinaryFilm.h"
#include "Player.h"
#include "Recipes/Clips.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/MediaList.h"
#include "Recipes/Mixer.h"
#include "Recipes/Relinking.h"
#include "Recipes/Replace.h"
#include "Recipes/SourceTimes.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;
using Deprecated::IMediaRef;

namespace {

const UTF16String kLook = u"Daylight.cube", kLogo = u"Logo still.wav";

// An ordinary film with a dissolve, a subclip, and two short pieces from the end of a long take. Each picture has a
// fade and a marker.
ISequenceRef CutFilm(Document& ioDocument, const UTF16String& inFolder)
{
    const ISequenceRef film = CutOrdinaryFilm(ioDocument, inFolder);
    const IMasterClipRef take =
        ImportWithRecorder(ioDocument, inFolder + kInterview.fileName, inFolder + kStreet.fileName);
    const IMasterClipRef subclip = take->CloneTakesWithRange(4_s, 10_s, /*video*/ true, /*audio*/ true);
    ioDocument.Add(subclip);
    for (const auto& [clip, in] : {std::pair(take, 2_s), std::pair(take, 8_s), std::pair(subclip, 4_s)})
        ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, clip, in, in + 1_s), film->GetEnd());

    const ICompoundActionRef edits = CreateCompoundAction();
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    edits->AddAction(ISequenceEditorRef(film)->CreateAddTransitionAction(dissolve, 0, 8_s, false, kMediaType_Video));
    for (const ITrackItemRef& cut : ClipsOf(film)) {
        if (cut->GetMediaType() != kMediaType_Video) continue;
        const IClipRef clip = ClipOf(cut);
        edits->AddAction(Animate(cut, OpacityOf(cut), {{0_s, 0}, {1_s, 100}}));
        const IMarkersRef markers = IMarkerOwnerRef(clip)->GetMarkers();
        const TickTime time = markers->ToNativeTime(clip->GetInPoint() + TickTime(0.5));
        edits->AddAction(markers->CreateAddMarkerAction(
            MarkerFactory::CreateMarker(u"Gulls", time, 0_s, markers->GetSpeed(), markers->GetEndTime(), {})));
    }
    const IProjectItemSelectionRef scene(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    scene->AddItem(IProjectItemRef(FootageOf(PictureAt(film, 12_s))->GetOwner())); // the film goes on playing it
    edits->AddAction(ioDocument.GetProject()->CreateDeleteProjectItemsAction(scene, /*delete the cuts*/ false));
    ioDocument.Do(IActionRef(edits));

    const IMediaRef media = GetMedia(ClipOf(PictureAt(film, 28_s)));
    ioDocument.Do(media->CreateSetStartAction(TickTime(3600.0))); // the clock of the camera was wrong
    IPluginDependencyRegistryRef(media)->SetDependency(u"Look", inFolder + kLook);
    return film;
}

// "Harbour 4500 50 500": the take on the lowest track, the millisecond at which it was shot, how much of it is seen,
// and when the marker of the clip comes.
std::string WhatIsShown(const ISequenceRef& inFilm, const TickTime& inTime)
{
    const ITrackItemRef cut = PictureAt(inFilm, inTime);
    const IClipRef clip = ClipOf(cut);
    const TickTime time = GetSourceTime(IClipTrackItemRef(cut), inTime);
    if (const ISequenceContentRef scene{clip->GetContent()}) return WhatIsShown(scene->GetSequence(), time);

    MF::Keyframe<float> opacity;
    OpacityOf(cut)->GetValueAtTime(clip->GetTimeTransform()->MapTime(inTime - cut->GetStart(), false), nullptr,
                                   &opacity);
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

// By the paths of the old ones.
using NewFiles = std::map<UTF16String, UTF16String>;

// A new version of each take begins some pictures later, and ends earlier. Its name tells the timecode.
NewFiles ShootAgain(const UTF16String& inFolder, const UTF16String& inNewFolder)
{
    std::filesystem::create_directories(ORX::NativePath(inNewFolder));
    NewFiles files;
    for (const Take& take : {kInterview, kStreet, kHarbour}) {
        const UTF16String name = std::filesystem::path(take.fileName).stem().u16string();
        const UTF16String& file = files[inFolder + take.fileName] = inNewFolder + name + u" 00-00-00-06.wav";
        take.Shoot(file, 0.24, 9.5);
    }
    return files;
}

void TakeNewVersions(const Document& inDocument, const ISequenceRef& inFilm, const NewFiles& inFiles)
{
    for (const TickTime& time : {0_s, 4_s, 24_s, 28_s, 30_s}) // each another master clip
        TakeNewVersion(inDocument.GetProject(), FootageOf(PictureAt(inFilm, time)), inFiles);
}

// The next day the old files come back.
void ReplaceFiles(const Document& inDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                  const NewFiles& inNewer)
{
    NewFiles older;
    for (const auto& [old, now] : inNewer) older[now] = old;
    for (const NewFiles& files : {inNewer, older}) {
        TakeNewVersions(inDocument, inFilm, files);
        inScreening.ExpectSame(inFilm);
    }
}

// The camera original has no sound. The next version is a graphic, whose timecode means nothing.
void ReplacePictures(const Document& inDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                     const UTF16String& inFolder)
{
    const UTF16String light = inFolder + kHarbour.fileName, original = inFolder + u"Harbour 2 mute.wav",
                      graphic = inFolder + u"Harbour 10-00-00-00 mute.wav";
    for (const UTF16String& path : {original, graphic}) kHarbour.Shoot(path);
    const IProjectRef project = inDocument.GetProject();
    const IMasterClipRef take = FootageOf(PictureAt(inFilm, 8_s)), withRecorder = FootageOf(PictureAt(inFilm, 0_s));
    TakeNewVersion(project, take, {{light, original}});
    inScreening.ExpectSame(inFilm);

    const NewFiles files{{original, graphic}, {light, light}};
    ExpectRefusal(inDocument, [&] { TakeNewVersion(project, take, files); });
    const NewFiles beside{{inFolder + kInterview.fileName, inFolder + kStreet.fileName}, {light, light}};
    ExpectRefusal(inDocument, [&] { TakeNewVersion(project, withRecorder, beside, 1_s); }); // out of step
    TakeNewVersion(project, take, files, /*the same first picture*/ 0_s);
    TakeNewVersion(project, take, {{graphic, light}, {light, light}}, 0_s);
    inScreening.ExpectSame(inFilm);
}

// The finished pictures of some shots come back, and their sound stays that of the take.
void FinishEffects(Document& ioDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                   const NewFiles& inEffects)
{
    const ITrackRef sound(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    ioDocument.Do(sound->CreateSetLockedAction(true));
    for (const TickTime& time : {4_s, 16_s, 20_s}) { // at a dissolve, slow, and backwards
        const UTF16String take = GetMedia(ClipOf(PictureAt(inFilm, time)))->GetFilePath();
        const IMasterClipRef shot = ioDocument.Import(inEffects.at(take));
        ioDocument.Do(Replace{inFilm, PictureAt(inFilm, time), shot, -TickTime(6, kVideoRate)});
    }
    ioDocument.Do(sound->CreateSetLockedAction(false));
    inScreening.ExpectSame(inFilm);
    ioDocument.Undo(2 + 2 * 3);
    inScreening.ExpectSame(inFilm);
}

// The film goes into another one, as it is before the last edit is undone.
void PlayInAnother(Document& ioDocument, const ISequenceRef& inFilm, const Screening& inScreening,
                   const Document::SourceFactory& inPreviews)
{
    ioDocument.Do(ISequenceEditorRef(inFilm)->CreateLiftAction(0_s, 1_s));
    Document other = Document::Create(u"Another film", inPreviews);
    const auto import = [&] {
        return MasterClipUtils::GetSequence(
            ImportScenes(other, other.AddBin(u"Scenes"), ioDocument.GetProject(), {inFilm->GetName()}, inPreviews)
                .at(0));
    };
    const ISequenceRef later = import();
    ioDocument.Undo(1);
    const ISequenceRef film = import();
    Expect(DrawTimeLine(later) != DrawTimeLine(film), "two states of the film");
    Expect(bool(IProjectItemRef(FootageOf(PictureAt(film, 4_s))->GetOwner())->GetParent()), "its footage in the bin");
    inScreening.ExpectSame(film);
}

// The disk of the footage is unplugged, or plugged in again.
void Plug(const UTF16String& inFolder, bool inIsIn)
{
    for (const Take& take : {kInterview, kStreet, kHarbour}) {
        const std::string file = ORX::NativePath(inFolder + take.fileName), away = file + ".away";
        std::filesystem::rename(inIsIn ? away : file, inIsIn ? file : away);
    }
}

// The storage has a new name, and at the old paths lie other files: the cameras have used their names again. The user
// shows the new folder, where there are files of both days. Or he takes a new version.
void OpenWithoutStorage(const UTF16String& inPath, const Screening& inScreening, const UTF16String& inFolder,
                        const NewFiles& inNewer, const Document::SourceFactory& inPreviews)
{
    Plug(inFolder, false);
    const UTF16String storage = inFolder + u"Storage 2/", right = storage + u"Day 1/", other = storage + u"Day 2/";
    for (const UTF16String& folder : {right, other}) std::filesystem::create_directories(ORX::NativePath(folder));
    for (const Take& take : {kInterview, kStreet, kHarbour}) {
        take.Shoot(right + take.fileName);
        for (const UTF16String& folder : {inFolder, other}) take.Shoot(folder + take.fileName, 1, 9);
    }
    {
        Document document = Document::Open(inPath, inPreviews);
        const ISequenceRef film = document.FindSequence(u"Ordinary");
        Expect(document.GetMissing().size() == 3, "word of each file");
        Expect(!Relink(ListMedia(document.GetProject()), other), "no footage of another day");
        document.Do(Relink(ListMedia(document.GetProject()), storage));
        Expect(GetMedia(ClipOf(PictureAt(film, 4_s)))->GetFilePath() == right + kStreet.fileName, "the right file");
        inScreening.ExpectSame(film);
        document.Undo(1);
        TakeNewVersions(document, film, inNewer);
        document.Do(Relink(ListMedia(document.GetProject()), storage)); // the rest
        inScreening.ExpectSame(film);
    }
    // The disk comes back after an edit that was undone. That can still be done again.
    Document document = Document::Open(inPath, inPreviews);
    document.Do(ISequenceEditorRef(document.FindSequence(u"Ordinary"))->CreateLiftAction(2_s, 3_s));
    document.Undo(1);
    Plug(inFolder, true);
    const IExecutorRef history(document.GetProject());
    history->ExecuteActionWithoutUndo(Relink(ListMedia(document.GetProject()), inFolder),
                                      /*send messages*/ true, /*to parents only*/ false);
    history->Redo();
    document.Undo(1);
    inScreening.ExpectSame(document.FindSequence(u"Ordinary"));
}

// Two cards were imported from one reader, with the same names. Only one of them can be in there.
void OpenWithOneCard(Folder inFolder, Previews inPreviews)
{
    const UTF16String path = inFolder + u"Cards.ktproj", file = inFolder + u"C0001.wav";
    const auto insertCard = [&](const Take& take) {
        ORX::File::Delete(file);
        take.Shoot(file);
    };
    {
        Document document = Document::Create(u"Cards", inPreviews);
        for (const Take& take : {kHarbour, kStreet}) {
            insertCard(take);
            document.Import(file);
        }
        document.Save(path);
    }
    for (const std::size_t card : {0, 1}) {
        insertCard(card == 0 ? kHarbour : kStreet);
        Document document = Document::Open(path, inPreviews);
        const std::vector<IMediaRef> media = ListMedia(document.GetProject());
        Expect(!media.at(card)->IsOffline() && media.at(1 - card)->IsOffline(), "the footage of this card");
        Expect(document.GetMissing() == std::vector{"the old version of " + ORX::MakeStdString(file)},
               "word of the other card");
        document.Save(path);
    }
}

// The user goes on with a copy of his film on a stick, where another photo is called like the logo. He has forgotten
// one file, and has recorded something else at the old place.
void GoOnElsewhere(const UTF16String& inPath, const Screening& inScreening, const UTF16String& inFolder,
                   const Document::SourceFactory& inPreviews)
{
    const UTF16String stick = inFolder + u"Stick/", path = stick + u"Film.ktproj";
    const UTF16String forgotten = inFolder + kHarbour.fileName;
    std::filesystem::create_directory(ORX::NativePath(stick));
    std::filesystem::copy_file(ORX::NativePath(inPath), ORX::NativePath(path));
    for (const Take& take : {kInterview, kStreet}) take.Shoot(stick + take.fileName);
    for (const UTF16String& name : {kLogo, kLook}) kStreet.Shoot(stick + name);
    Plug(inFolder, false);
    for (const Take& take : {kInterview, kStreet, kHarbour}) kStreet.Shoot(inFolder + take.fileName);
    for (int day = 1; day <= 2; ++day) {
        if (day == 2) kStreet.Shoot(stick + kHarbour.fileName); // another version, which somebody has worked on
        Document document = Document::Open(path, inPreviews);
        Expect(document.GetMissing() == std::vector{"the old version of " + ORX::MakeStdString(forgotten)},
               "word of the forgotten file");
        Expect(!document.GetProject()->IsDirty(), "nothing that the user has changed");
        for (const IMediaRef& media : ListMedia(document.GetProject())) {
            if (media->IsFileMedia() && !media->IsOffline())
                Expect(media->GetFilePath().starts_with(stick) != media->IsInfinite(), "the right file of both");
            const UTF16String look = IPluginDependencyRegistryRef(media)->GetDependency(u"Look");
            Expect(look.empty() || look == stick + kLook, "the other files of its importer, too");
        }
        document.Save(path);
    }
    ORX::File::Delete(stick + kHarbour.fileName);
    Plug(inFolder, true);
    const UTF16String logo = inFolder + kLogo;
    kStreet.Shoot(logo);
    const Document document = Document::Open(path, inPreviews);
    Expect(document.GetMissing() == std::vector{"the old version of " + ORX::MakeStdString(logo)},
           "the forgotten file, back at its place, and word of the retouched logo");
    TakeNewVersion(document.GetProject(), ListFootage(document.GetProject()).back(), {{logo, logo}});
    Expect(std::ranges::none_of(ListMedia(document.GetProject()), &Deprecated::IMedia::IsOffline), "the new logo");
    inScreening.ExpectSame(document.FindSequence(u"Ordinary"));
}

} // namespace

void MediaRoom(Folder inFolder, Previews inPreviews)
{
    const UTF16String path = inFolder + u"Media room.ktproj";
    const NewFiles newer = ShootAgain(inFolder, inFolder + u"New version/");
    std::optional<Screening> screening;
    {
        Document document = Document::Create(u"Media room", inPreviews);
        const ISequenceRef film = CutFilm(document, inFolder);
        screening.emplace(film, inFolder);
        const IMasterClipRef harbour = FootageOf(PictureAt(film, 8_s));
        Expect(std::ranges::count(ListFootage(document.GetProject()), harbour) == 1, "the harbour among all footage");
        ReplaceFiles(document, film, *screening, newer);
        const IPluginDependencyRegistryRef files(GetMedia(ClipOf(PictureAt(film, 28_s))));
        Expect(files->GetDependency(u"Look") == inFolder + kLook, "the other files of the importer");
        ReplacePictures(document, film, *screening, inFolder);
        FinishEffects(document, film, *screening, newer);
        PlayInAnother(document, film, *screening, inPreviews);
        kInterview.Shoot(inFolder + kLogo);
        document.Import(inFolder + kLogo);
        document.Save(path);
    }
    OpenWithoutStorage(path, *screening, inFolder, newer, inPreviews);
    OpenWithOneCard(inFolder, inPreviews);
    GoOnElsewhere(path, *screening, inFolder, inPreviews);
}
