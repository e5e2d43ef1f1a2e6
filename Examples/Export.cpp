#include "Export.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <optional>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Core/ICompoundAction.h"
#include "Captions.h"
#include "Clips.h"
#include "Drawing.h"
#include "Effects.h"
#include "Expect.h"
#include "Footage.h"
#include "Hidden.h"
#include "Looks.h"
#include "MediaList.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "OrdinaryFilm.h"
#include "Player.h"
#include "SoundPreviews.h"
#include "Steps.h"
#include "Takes.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

// Where this one gives up, a real program shows the list. What the user wants to keep goes into `inAccepted`.
void PrepareExport(const Document& inDocument, const ISequenceRef& inFilm, const IRenderProgressRef& inProgress,
                   const std::vector<Gap>& inAccepted)
{
    Expect(FindOpenFootage(inDocument.GetProject(), ListMedia(inFilm)).empty(), "a film without what has to be hidden");
    const Gaps gaps = FindGaps(inFilm);
    const auto isAccepted = [&](const Gap& gap) { // since then an edit may have moved it
        return std::ranges::any_of(inAccepted, [&](const Gap& accepted) {
            return gap.what == accepted.what && gap.source == accepted.source &&
                   gap.end - gap.start == accepted.end - accepted.start;
        });
    };
    for (const std::vector<Gap>* list : {&gaps.missing, &gaps.silenced, &gaps.doubtful})
        for (const Gap& gap : *list) Expect(isAccepted(gap), "a film without this: " + ORX::MakeStdString(gap.what));
    // Closing deletes what no save names.
    if (RenderPreviews(inFilm, inProgress) > 0) inDocument.GetProject()->SetDirty();
}

namespace {

using FilmPictures = std::vector<std::vector<Layer>>;

// Up to the last picture that is seen. The end of the sequence is also that of music and of muted tracks. Two hours of
// one layer take 0.3 GB.
FilmPictures ReadPictures(const ISequenceRef& inFilm)
{
    const ITrackGroup::ClipTrackList tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    const TickTime end = GetEndOf(inFilm, kMediaType_Video);
    FilmPictures pictures;
    for (TickTime time; time < end; time = TickTime(std::ssize(pictures), inFilm->GetVideoFrameRate()))
        pictures.push_back(ReadLayers(tracks, time));
    return pictures;
}

// For the window of the export, from any thread.
class StopButton final : public IRenderProgress {
    ORX_OBJECT(StopButton, IRenderProgress)
public:
    void Press() { mIsPressed = true; }
    bool IsCancelled() override { return mIsPressed; }

private:
    std::atomic<bool> mIsPressed = false;
};

// Stands for your renderer: names what it would draw, from bottom to top.
std::string Draw(const std::vector<Layer>& inLayers)
{
    std::string picture;
    for (const Layer& layer : inLayers)
        for (const std::optional<DrawnClip>& clip : {layer.clip, layer.next})
            if (clip && clip->scene)
                picture += Draw(*clip->scene);
            else if (clip && clip->file)
                picture += ORX::MakeStdString(clip->file->GetTitle(0)) + ' ' +
                           std::to_string(int(clip->time.ToSeconds())) + ' ';
    return picture;
}

// Stands for your encoder: a line for each picture.
void Write(const FilmPictures& inPictures, const UTF16String& inPath, const IRenderProgressRef& inProgress)
{
    std::ofstream file(ORX::NativePath(inPath));
    for (const std::vector<Layer>& layers : inPictures) {
        Expect(!inProgress->IsCancelled(), "an export that nobody stops");
        file << Draw(layers) << '\n';
    }
    Expect(bool(file.flush()), "all of the pictures in a file");
}

// The folder is there when all of the film is in it. Until then the user goes on editing, or stops the export.
std::future<void> StartExport(const Document& inDocument, const ISequenceRef& inFilm, const UTF16String& inFolder,
                              const IRenderProgressRef& inProgress, const std::vector<Gap>& inAccepted = {})
{
    Expect(!ORX::PathUtils::ExistsOnDisk(inFolder), "a new folder"); // or all the work would end with an error
    PrepareExport(inDocument, inFilm, inProgress, inAccepted);

    // Pictures and sound of the same moment: no edit comes in between, because edits are made on this thread.
    const FilmPictures pictures = ReadPictures(inFilm);
    Expect(!pictures.empty(), "a film with pictures");
    const TickTime end(std::ssize(pictures), inFilm->GetVideoFrameRate());
    auto sound = std::make_unique<Player>(MixOf(inFilm), kTime_Zero, end, Player::Mode::kExport);

    return std::async(std::launch::async, [=, sound = std::move(sound)] {
        const std::filesystem::path folder(ORX::NativePath(inFolder)), unfinished = folder.string() + ".unfinished";
        std::filesystem::create_directories(unfinished);
        Write(pictures, unfinished.u16string() + u"/Pictures.txt", inProgress);
        ExpectSuccess(sound->WriteWave(unfinished.u16string() + u"/Sound.wav", inProgress),
                      "all of the sound in a file");
        std::filesystem::rename(unfinished, folder);
    });
}

std::string ReadLine(const UTF16String& inPath, int inIndex)
{
    std::ifstream file(ORX::NativePath(inPath));
    std::string line;
    for (int i = 0; i <= inIndex; ++i) std::getline(file, line);
    return line;
}

const Gap kVoice{u"Sound track 2 of Film is muted"};

// After the edit this is the only gap, besides the muted voice.
void ExpectGap(Document& ioDocument, const ISequenceRef& inFilm, const IActionRef& inEdit, const Gap& inGap)
{
    if (inEdit) ioDocument.Do(inEdit);
    const Gaps gaps = FindGaps(inFilm);
    std::vector<Gap> all = gaps.missing;
    for (const auto* list : {&gaps.silenced, &gaps.doubtful}) all.insert(all.end(), list->begin(), list->end());
    std::erase(all, kVoice);
    Expect(all == std::vector{inGap}, "word of this alone: " + ORX::MakeStdString(inGap.what));
    if (inEdit) ioDocument.Undo(1);
}

void TryGaps(Document& ioDocument, const ISequenceRef& inFilm, const ISequenceRef& inScene,
             const IMasterClipRef& inHarbour, const Document::SourceFactory& inPreviews)
{
    const auto expect = [&](const IActionRef& edit, const Gap& gap) { ExpectGap(ioDocument, inFilm, edit, gap); };
    const Deprecated::IMediaRef footage =
        IMediaContentRef(inHarbour->GetClip(kMediaType_Video, 0)->GetContent())->GetMedia();
    expect(footage->CreateSetOfflineAction(kMediaOffline_UserRequest), {u"Harbour", 3_s, 5_s, 3_s});
    expect(ISequenceEditorRef(inScene)->CreateExtractAction(2_s, 4_s),
           {u"Scene goes on beyond its footage", 4_s, 5_s, 2_s - TickTime::TicksToTime(1)});
    const TickTime cut = 3_s - TickTime(1, kVideoRate);
    expect(ISequenceEditorRef(inFilm)->CreateLiftAction(cut, 3_s), {u"Black, or a title on black", cut, 3_s});
    expect(EffectsOf(PictureAt(inFilm, 0_s)).at(1)->CreateSetBypassAction(true),
           {u"Motion is switched off on Street", 0_s, 3_s, 1_s});

    static constexpr VideoEffect::Definition kKeyer{kKeyers[0], u"Keyer", {}};
    ioDocument.Do(AddEffect{PictureAt(inFilm, 0_s), ORX::NewInstance<VideoEffect>(kKeyer)});
    expect(nullptr, {u"Black, or a title on black", 0_s, 3_s});
    ioDocument.Undo(1);

    expect(IClipTrackItemRef(ClipAt(inFilm, kMediaType_Audio, 0_s))->CreateSetMutedAction(true),
           {u"Sound of Street", 0_s, 3_s, 1_s});

    const ISequenceContentRef cameras(ClipOf(PictureAt(inFilm, 3_s))->GetContent());
    const ICompoundActionRef showSecondCamera = CreateCompoundAction(); // which was not running
    showSecondCamera->AddAction(cameras->CreateSetIsMulticamAction(true));
    showSecondCamera->AddAction(cameras->CreateSelectTrackIndexAction(1));
    expect(IActionRef(showSecondCamera), {u"Black, or a title on black", 3_s, 5_s});

    const IAudioTrackRef submix = TrackFactory::CreateAudioMixTrack(kStereo, kAudioRate, inPreviews);
    ioDocument.Do(MixerOf(inFilm)->CreateAppendSubMixTrackAction(submix));
    MF::Keyframe<bool> isMuted;
    isMuted.SetValue(true);
    expect(IComponentParamEditorRef(MixerOf(inFilm)->GetMasterTrack()->GetFader()->GetParam(1))
               ->CreateSetValueAction(isMuted, false),
           {u"The master track of Film is muted by its fader"});
    expect(MixerOf(inFilm)->CreateAssignAudioTrackAction(submix, submix->GetID()),
           {u"Submix 1 of Film is led nowhere"});
    ioDocument.Undo(1);
}

} // namespace

void Export(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Export", inPreviews);
    const IProjectItemRef bin = document.AddBin(u"Takes");
    const IMasterClipRef street = document.Import(inFolder + kStreet.fileName, bin);
    const IMasterClipRef harbour = document.Import(inFolder + kHarbour.fileName, bin);
    const IMasterClipRef sceneClip = document.AddSequence(u"Scene");
    const ISequenceRef scene = MasterClipUtils::GetSequence(sceneClip);
    document.Place(scene, Edit::kOverwrite, document.TakePiece(harbour, 2_s, 6_s), 0_s);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, document.TakePiece(street, 1_s, 4_s), 0_s);
    document.Place(film, Edit::kOverwrite, document.TakePiece(sceneClip, 1_s, 3_s), 3_s);

    // The voice of another language, which runs on after the last picture.
    document.Place(film, Edit::kOverwrite, document.TakeSound(harbour, 0_s, 4_s), 3_s, /*track*/ 1);
    const ITrackRef voices(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(1));
    ExpectGap(document, film, nullptr, {u"Sound after the last picture", 5_s, 7_s});
    document.Do(voices->CreateSetMutedAction(true));
    TryGaps(document, film, scene, harbour, inPreviews);

    const ISequenceRef ordinary = CutOrdinaryFilm(document, inFolder);
    Expect(FindGaps(ordinary).doubtful.empty(), "no word of what is as it should be");
    document.Do(IClipTrackItemRef(ClipAt(ordinary, kMediaType_Audio, 9_s))->CreateSetMutedAction(true));
    const std::vector<Gap> accepted = FindGaps(ordinary).silenced;
    document.Place(ordinary, Edit::kInsert, document.TakePiece(street, 1_s, 4_s), 0_s);
    AddSubtitles(document, ordinary, {{nullptr, 3_s, 5_s, u"Gulls."}});
    PrepareExport(document, ordinary, nullptr, accepted);

    const auto stop = ORX::NewInstance<StopButton>();
    stop->Press();
    StartExport(document, film, inFolder + u"Delivery", stop, {kVoice}).wait();
    Expect(!ORX::PathUtils::ExistsOnDisk(inFolder + u"Delivery"), "no film that is only half there");

    std::future<void> whole =
        StartExport(document, film, inFolder + u"Delivery", ORX::NewInstance<StopButton>(), {kVoice});
    document.Do(ISequenceEditorRef(film)->CreateLiftAction(0_s, 5_s));
    whole.get();
    const UTF16String pictures = inFolder + u"Delivery/Pictures.txt";
    Expect(ReadLine(pictures, 50) == "Street 3 " && ReadLine(pictures, 100) == "Harbour 4 ",
           "the pictures before the edit");
    Expect(ReadLine(pictures, 125).empty(), "25 pictures a second");
    const Samples sound = ReadWave(inFolder + u"Delivery/Sound.wav");
    for (const Passage& passage : {Passage{0, 3, &kStreet, 1}, {3, 5, &kHarbour, 3}}) ExpectToHear(sound, passage);
}
