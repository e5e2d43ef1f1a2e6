// One day in an editing room: a short film is cut, mixed, saved, opened again and played out. Begin at the bottom.
//
//     editing-room FOLDER         leaves its footage, Film.ktproj and Mix.wav there
#include <cstdlib>
#include <filesystem>
#include <future>
#include <iostream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Media/Relinking.h"
#include "CutlistFactory.h"
#include "Dissolve.h"
#include "Document.h"
#include "Engine.h"
#include "Footage.h"
#include "NewClips.h"
#include "ORX/Files.h"
#include "Player.h"
#include "PreviewFactory.h"
#include "Recipes/Clips.h"
#include "Recipes/Effects.h"
#include "Recipes/Expect.h"
#include "Recipes/Mixer.h"
#include "Recipes/Move.h"
#include "Recipes/RippleTrim.h"
#include "Recipes/RippleWithAll.h"
#include "Scenes.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

const std::string kScene = "V | 0 Interview 2 | 2 Harbour 4 | 4 Interview 5 | 5 Interview 7 | 7 Street 11 |"
                           " (6 Dissolve 8)\n"
                           "A | 0 Interview 2 | 2 Harbour 4 | 4 Interview 5 | 5 Interview 7 | 7 Street 11 |\n";
const std::string kFilm = "V | 1 Scene 12 |\n"
                          "A | 1 Scene 12 |\n";

IMasterClipRef CutScene(Document& ioDocument, const UTF16String& inFolder)
{
    const IProjectItemRef people = ioDocument.AddBin(u"People"), places = ioDocument.AddBin(u"Places");
    const IMasterClipRef interview = ioDocument.Import(inFolder + kInterview.fileName, people);
    const IMasterClipRef street = ioDocument.Import(inFolder + kStreet.fileName, places);
    const IMasterClipRef harbour = ioDocument.Import(inFolder + kHarbour.fileName, places);

    const IMasterClipRef sceneClip = ioDocument.AddSequence(u"Scene");
    const ISequenceRef scene = MasterClipUtils::GetSequence(sceneClip);
    const ISequenceEditorRef editor(scene);

    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, interview, 2_s, 10_s), 0_s);
    ioDocument.Place(scene, Edit::kOverwrite, TakePiece(scene, street, 1_s, 5_s), 6_s);
    ioDocument.Place(scene, Edit::kInsert, TakePiece(scene, harbour, 3_s, 5_s), 2_s);
    ExpectTimeLine(ioDocument, scene,
                   "V | 0 Interview 2 | 2 Harbour 4 | 4 Interview 8 | 8 Street 12 |\n"
                   "A | 0 Interview 2 | 2 Harbour 4 | 4 Interview 8 | 8 Street 12 |\n");

    ioDocument.Do(editor->CreateRazorAction(6_s, kMediaType_Video));
    ioDocument.Do(RippleTrim{scene, ClipAt(scene, kMediaType_Video, 4_s), kSequenceTrimType_Tail, -1_s});
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(editor->CreateAddTransitionAction(dissolve, 0, 7_s, /*one-sided*/ false, kMediaType_Video));
    const ITrackItemRef first = PictureAt(scene, 0_s);
    ioDocument.Do(Animate(first, OpacityOf(first), {{0_s, 0}, {2_s, 100}}));
    ioDocument.Do(Move{scene, SelectShot(scene, PictureAt(scene, 7_s)), 0_s, -1}); // below the lowest track: nowhere
    ExpectTimeLine(ioDocument, scene, kScene);
    return sceneClip;
}

// The sound of the film goes through a submix, which is a little quieter.
void AddSubmix(Document& ioDocument, const ISequenceRef& inFilm, const Document::SourceFactory& inPreviews)
{
    const IAudioTrackRef track(inFilm->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0));
    const IAudioTrackRef submix = TrackFactory::CreateAudioMixTrack(kStereo, kAudioRate, inPreviews);
    ioDocument.Do(MixerOf(inFilm)->CreateAppendSubMixTrackAction(submix));
    ioDocument.Do(MixerOf(inFilm)->CreateAssignAudioTrackAction(track, submix->GetID())); // it has one only now
    MF::Keyframe<float> level;
    level.SetValue(0.8f);
    const IComponentParamEditorRef fader(submix->GetFader()->GetParam(0));
    ioDocument.Do(fader->CreateSetValueAction(level, false));
}

// While the disk is unplugged, or full, nothing can be rendered. Afterwards it can.
void RenderWithoutDisk(const ISequenceRef& inSequence, const UTF16String& inFolder)
{
    const std::string disk = ORX::NativePath(GetPreviewFolder(inFolder + u"Film.ktproj"));
    const std::string away = ORX::NativePath(inFolder + u"Unplugged");
    std::filesystem::rename(disk, away);
    RenderPreviews(inSequence);
    std::filesystem::rename(away, disk);
}

// Answers the project as it was saved.
std::string Morning(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Film", inPreviews);
    document.GetProject()->StoreScratchDiskSettings(); // the default disks: this user has chosen none
    const IMasterClipRef scene = CutScene(document, inFolder);

    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, TakePiece(film, scene, 0_s, 11_s), 1_s);
    ExpectTimeLine(document, film, kFilm);

    AddSubmix(document, film, inPreviews);
    document.Do(AddNote(film, 3_s, u"Gulls here?"));
    RenderWithoutDisk(film, inFolder);
    Expect(RenderPreviews(film) > 0, "sound to render");

    document.Save(inFolder + u"Film.ktproj");
    Expect(!document.GetWindow().showsUnsavedChanges, "a clean project after the save");
    return GetText(document);
}

// Untouched effects are not stored, and get new IDs when they are made again.
std::string WithoutEffectCounters(std::string inText)
{
    for (std::size_t at = 0; (at = inText.find("<NextComponentID>", at)) != inText.npos;)
        inText.erase(at, inText.find('\n', at) - at);
    return inText;
}

void ExpectMorningsWork(const Document& inDocument, const std::string& inSavedText)
{
    const ISequenceRef scene = inDocument.FindSequence(u"Scene"), film = inDocument.FindSequence(u"Film");
    Expect(DrawTimeLine(scene) == kScene && DrawTimeLine(film) == kFilm, "the same time lines");

    MF::Keyframe<float> opacity;
    OpacityOf(ClipAt(scene, kMediaType_Video, 0_s))->GetValueAtTime(3_s, nullptr, &opacity);
    Expect(opacity.GetValue() == 50, "the middle of the fade");
    Expect(IMarkerOwnerRef(film)->GetMarkers()->GetMarkerAtTime(3_s)->GetComments() == u"Gulls here?", "the note");
    Expect(RenderPreviews(film) == 0, "the previews of the morning");
    Expect(WithoutEffectCounters(GetText(inDocument)) == WithoutEffectCounters(inSavedText), "the same project");
}

// A thread of its own renders the sound, and writes it.
void PlayOut(const ISequenceRef& inFilm, const UTF16String& inPath)
{
    const TickTime end = inFilm->GetEnd();
    const IAudioRenderableRef mix = MixOf(inFilm);
    std::async(std::launch::async, [&] {
        ExpectSuccess(Player(mix, 0_s, end, Player::Mode::kExport).WriteWave(inPath), "the mix in a file");
    }).get();

    // The submix leaves 0.8 of the sound.
    const Samples samples = ReadWave(inPath);
    for (const Passage& passage : {Passage{0, 1},
                                   {1, 3, &kInterview, 2, 0.8f},
                                   {3, 5, &kHarbour, 3, 0.8f},
                                   {5, 6, &kInterview, 4, 0.8f},
                                   {6, 8, &kInterview, 6, 0.8f},
                                   {8, 12, &kStreet, 1, 0.8f}})
        ExpectToHear(samples, passage);
    std::cout << "The mix is in " << ORX::NativePath(inPath) << "\n\n";
}

void HaveSecondThoughts(Document& ioDocument, const ISequenceRef& inScene)
{
    const ISequenceEditorRef editor(inScene);
    ioDocument.Do(RippleWithAll{inScene, editor->CreateExtractAction(2_s, 4_s), 4_s});
    ioDocument.Do(editor->CreateLiftAction(4_s, 9_s));
    ExpectTimeLine(ioDocument, inScene,
                   "V | 0 Interview 2 | 2 Interview 3 | 3 Interview 4 |\n"
                   "A | 0 Interview 2 | 2 Interview 3 | 3 Interview 4 |\n");

    ioDocument.Undo(2);
    ExpectTimeLine(ioDocument, inScene, kScene);
    Expect(!ioDocument.GetWindow().showsUnsavedChanges, "nothing to save after the undo");
}

// The three ways in which the engine says no.
void MakeMistakes(const IProjectRef& inProject, const UTF16String& inFolder)
{
    const ORX::Result result = inProject->Save(inFolder + u"No such folder/Film.ktproj", false, nullptr);
    Expect(!ORX::ResultSucceeded(result), "a result code for what the world refuses");
    try {
        IExecutorRef(inProject)->Undo();
        Expect(false, "an exception, with nothing left to undo");
    } catch (const exExecutorCantGoBack&) {}
    try {
        inProject->Save(u"", false, nullptr);
        Expect(false, "a broken contract, which the hook prints");
    } catch (const kelcore::config::Error&) {}
}

// Answers a weak reference to the scene, which has to end with the document.
ORX::WeakReference Afternoon(const UTF16String& inFolder, const Document::SourceFactory& inPreviews,
                             const std::string& inSavedText)
{
    Document document = Document::Open(inFolder + u"Film.ktproj", inPreviews);
    Expect(document.GetMissing().empty(), "all of the project");
    ExpectMorningsWork(document, inSavedText);

    const ISequenceRef scene = document.FindSequence(u"Scene");
    PlayOut(document.FindSequence(u"Film"), inFolder + u"Mix.wav");
    HaveSecondThoughts(document, scene);
    MakeMistakes(document.GetProject(), inFolder);
    return ORX::IWeakReferenceCapableRef(scene)->GetWeakReference();
}

void Day(const UTF16String& inFolder)
{
    const Engine engine;
    SetMediaInfoProvider(ORX::NewInstance<FootageProvider>());
    MF::SetCutlistFactory(ORX::NewInstance<CutlistFactory>());
    const Document::SourceFactory previews =
        ORX::NewInstance<PreviewFactory>(GetPreviewFolder(inFolder + u"Film.ktproj"));

    for (const Take& take : {kInterview, kStreet, kHarbour}) take.Shoot(inFolder + take.fileName);
    SoundStudio(inFolder, previews);
    const std::string savedText = Morning(inFolder, previews);
    const ORX::WeakReference scene = Afternoon(inFolder, previews, savedText);
    Expect(!ORX::LockedWeakReference(scene), "nothing left of a closed project");
    CuttingRoom(inFolder, previews);
    Cameras(inFolder, previews);
    Animation(inFolder, previews);
    FrameRates(inFolder, previews);
    MediaRoom(inFolder, previews);
    Pictures(inFolder, previews);
    Delivery(inFolder, previews);

    MF::SetCutlistFactory(nullptr);
    SetMediaInfoProvider(nullptr);
}

} // namespace

int main(int argc, char** argv)
try {
    Expect(argc == 2, "a folder to work in");
    const std::filesystem::path folder = std::filesystem::absolute(argv[1]) / "";
    std::filesystem::create_directories(folder);
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1); // leaves the user's own settings alone
    Day(folder.u16string());
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return EXIT_FAILURE;
}
