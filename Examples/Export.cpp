#include "Export.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <future>
#include <optional>
#include <ranges>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/AutomationMode.h"
#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Host/Plugins.h"
#include "Expect.h"
#include "MediaList.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "Player.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

class GapFinder {
public:
    void LookIn(const ISequenceRef& inFilm)
    {
        if (!mSeen.insert(inFilm.Get()).second) return;
        const std::vector<IAudioTrackRef> tracks = TracksOf(inFilm);
        for (const IAudioTrackRef& track : tracks) {
            if (track->IsSolo()) gaps.silenced.insert(u"All but the solo in " + inFilm->GetName());
            if (IsMutedByFader(track)) gaps.silenced.insert(u"A fader in " + inFilm->GetName());
            if (HasUnheardRides(track)) gaps.silenced.insert(u"The automation of a track in " + inFilm->GetName());
            if (!IsLedToMaster(track, tracks))
                gaps.silenced.insert(u"A track without an output in " + inFilm->GetName());
            LookAtEffects(track);
        }
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
            for (const IClipTrackRef& track : inFilm->GetTrackGroup(mediaType)->CopyClipTracks()) {
                if (ITrackRef(track)->IsMuted()) gaps.silenced.insert(u"A track in " + inFilm->GetName());
                LookAtClips(track, /*one picture*/ TickTime(1, inFilm->GetVideoFrameRate()));
                LookAtTransitions(track);
            }
    }

    Gaps gaps;

private:
    static bool HasUnheardRides(const IAudioTrackRef& inTrack)
    {
        return inTrack->GetAutomationMode() == kAutomationMode_Off &&
               std::ranges::any_of(ControlsOf(inTrack), [](const auto& control) { return !control->HasNoKeyframes(); });
    }

    // Through submixes. One of them can lead nowhere, or back to itself.
    static bool IsLedToMaster(IAudioTrackRef inTrack, const std::vector<IAudioTrackRef>& inTracks)
    {
        for (std::size_t step = 0; step < inTracks.size(); ++step) {
            if (inTrack->GetSubType() == kAudioTrackType_Master) return true;
            const auto output = std::ranges::find(inTracks, inTrack->GetOutputAssignment(), &IAudioTrack::GetID);
            if (output == inTracks.end()) return false;
            inTrack = *output;
        }
        return false;
    }

    // While a plug-in of sound is missing, it has only the name by which it is looked for.
    void LookAtEffects(const ORX::ORXUnknownRef& inTrackOrClip)
    {
        for (const IComponentRef& effect : EffectsOf(inTrackOrClip)) {
            if (!effect->IsOffline()) continue;
            const IAudioFilterComponentRef sound(effect);
            gaps.missing.insert(sound ? ORX::MakeString(sound->GetMatchName().View()) : effect->GetDisplayName());
        }
    }

    void LookAtClips(const IClipTrackRef& inTrack, const TickTime& inPicture)
    {
        IClipTrack::ItemList items;
        inTrack->GetItems(kTrackItemType_Clip, items);
        for (const ITrackItemRef& item : items) {
            const IClipTrackItemRef clip{item};
            if (!clip) continue; // a hole between two clips, which nobody can tell from a wanted pause
            LookAtEffects(clip);
            if (clip->IsMuted()) gaps.silenced.insert(clip->GetChildClip()->GetName());
            LookAtContent(clip, inPicture);
        }
    }

    // Whoever draws the film afterwards can rely on each clip to play something, up to its end. A recording may
    // still run, and a nested scene be shorter by now. Less than a picture is lost when the end of a clip is rounded.
    void LookAtContent(const IClipTrackItemRef& inClip, const TickTime& inPicture)
    {
        const IClipRef clip = inClip->GetChildClip()->GetClip();
        const IMediaContentRef file{clip->GetContent()};
        const ISequenceContentRef nested{clip->GetContent()};
        const ISequenceRef scene = nested ? nested->GetSequence() : nullptr;
        const bool isThere = scene || (file && file->GetMedia());
        const TickTime lacking = clip->GetOutPoint() - clip->GetCurrentSourceDuration();
        const bool isLongEnough = lacking < inPicture || clip->GetContent()->IsInfinite();
        if (!isThere || !isLongEnough) gaps.missing.insert(inClip->GetChildClip()->GetName());
        if (scene) LookIn(scene);
    }

    void LookAtTransitions(const IClipTrackRef& inTrack)
    {
        IClipTrack::ItemList items;
        inTrack->GetItems(kTrackItemType_Transition, items);
        for (const ITrackItemRef& item : items)
            if (const ITransitionTrackItemRef transition{item}; transition && !transition->GetTransition())
                gaps.missing.insert(transition->GetDisplayName());
    }

    std::set<const ISequence*> mSeen;
};

} // namespace

Gaps FindGaps(const ISequenceRef& inFilm)
{
    GapFinder finder;
    finder.LookIn(inFilm);
    for (const Deprecated::IMediaRef& media : ListMedia(inFilm)) {
        if (media->IsProxy()) continue;
        const Deprecated::IMediaStreamRef sound = media->GetStream(kMediaType_Audio);
        if (media->IsOffline() || (sound && !sound->GetSourceRef())) finder.gaps.missing.insert(media->GetTitle());
    }
    return std::move(finder.gaps);
}

// Where this one gives up, a real program tells the user what is missing, and asks whether to go on.
void PrepareExport(const Document& inDocument, const ISequenceRef& inFilm, const IRenderProgressRef& inProgress)
{
    const Gaps gaps = FindGaps(inFilm);
    Expect(gaps.missing.empty() && gaps.silenced.empty(), "a film without gaps");
    // Closing deletes what no save names.
    if (RenderPreviews(inFilm, inProgress) > 0) inDocument.GetProject()->SetDirty();
}

namespace {

// All that has to be known to draw a picture. A real renderer adds the clips below, the effects and the transitions.
struct Picture {
    Deprecated::IMediaInfoRef footage; // the opened file, an object of ours; empty while it is missing
    MF::BinaryData settings;           // of its importer: all titles are the same object, and their texts are here
    TickTime time;
};
using FilmPictures = std::vector<std::optional<Picture>>; // nothing where no clip is seen

using Tracks = ITrackGroup::ClipTrackList;

// Those of the nested scene, or that of the chosen camera, if it is still there.
Tracks TracksSeenIn(const ISequenceContentRef& inScene)
{
    Tracks tracks = inScene->GetSequence()->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    if (!inScene->IsMulticam()) return tracks;
    const auto camera = std::size_t(inScene->GetSelectedTrackIndex());
    return camera < tracks.size() ? Tracks{tracks[camera]} : Tracks();
}

// Of the topmost clip that is not muted, or nothing. This is the footage, also while the screen shows its proxy.
std::optional<Picture> ReadPicture(const Tracks& inTracks, const TickTime& inTime)
{
    for (const IClipTrackRef& track : inTracks | std::views::reverse) {
        const IClipTrackItemRef clip(track->GetItemAt(kTrackItemType_Clip, inTime));
        if (!clip || clip->IsMuted() || ITrackRef(track)->IsMuted()) continue;
        const IContentRef content = clip->GetChildClip()->GetClip()->GetContent();
        const TickTime time = GetSourceTime(clip, inTime);
        if (const ISequenceContentRef scene{content}) {
            if (const auto picture = ReadPicture(TracksSeenIn(scene), time)) return picture;
            continue; // a hole in the scene shows what lies below
        }
        // Not the path of the media: the project can name the file as on another machine.
        const Deprecated::IMediaRef media = IMediaContentRef(content)->GetMedia();
        return Picture{media->GetMediaInfo(), media->GetImporterPrefs(), time};
    }
    return {};
}

// One for each picture that the film begins, also for a last one that it does not fill.
FilmPictures ReadPictures(const ISequenceRef& inFilm)
{
    const Tracks tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    const FrameRate rate = inFilm->GetVideoFrameRate();
    FilmPictures pictures;
    for (TickTime time; time < inFilm->GetEnd(); time = TickTime(std::ssize(pictures), rate))
        pictures.push_back(ReadPicture(tracks, time));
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

// Stands for an encoder: a line for each picture.
void Draw(const FilmPictures& inPictures, const UTF16String& inPath, const IRenderProgressRef& inProgress)
{
    std::ofstream file(ORX::NativePath(inPath));
    for (const std::optional<Picture>& picture : inPictures) {
        Expect(!inProgress->IsCancelled(), "an export that nobody stops");
        if (picture)
            file << ORX::MakeStdString(picture->footage->GetTitle(0)) << ' ' << picture->time.ToSeconds() << '\n';
        else
            file << "Black\n";
    }
    Expect(bool(file.flush()), "all of the pictures in a file");
}

// The folder is there when all of the film is in it. Until then the user goes on editing, or stops the export.
std::future<void> StartExport(const Document& inDocument, const ISequenceRef& inFilm, const UTF16String& inFolder,
                              const IRenderProgressRef& inProgress)
{
    Expect(!ORX::PathUtils::ExistsOnDisk(inFolder), "a new folder"); // or all the work would end with an error
    PrepareExport(inDocument, inFilm, inProgress);

    // Pictures and sound of the same moment: no edit comes in between, because edits are made on this thread.
    const FilmPictures pictures = ReadPictures(inFilm);
    const TickTime end(std::ssize(pictures), inFilm->GetVideoFrameRate());
    auto sound = std::make_unique<Player>(MixOf(inFilm), kTime_Zero, end, Player::Mode::kExport);

    return std::async(std::launch::async, [=, sound = std::move(sound)] {
        const std::filesystem::path folder(ORX::NativePath(inFolder)), unfinished = folder.string() + ".unfinished";
        std::filesystem::create_directories(unfinished);
        Draw(pictures, unfinished.u16string() + u"/Pictures.txt", inProgress);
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

} // namespace

void Export(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Export", inPreviews);
    const IProjectItemRef bin = document.AddBin(u"Takes");
    const IMasterClipRef street = document.Import(inFolder + kStreet.fileName, bin);
    const IMasterClipRef harbour = document.Import(inFolder + kHarbour.fileName, bin);
    const IMasterClipRef scene = document.AddSequence(u"Scene");
    Place(document, MasterClipUtils::GetSequence(scene), Edit::kOverwrite, document.TakePiece(harbour, 2_s, 6_s), 0_s);
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    Place(document, film, Edit::kOverwrite, document.TakePiece(street, 1_s, 4_s), 0_s);
    Place(document, film, Edit::kOverwrite, document.TakePiece(scene, 1_s, 3_s), 3_s);

    const Deprecated::IMediaRef footage =
        IMediaContentRef(harbour->GetClip(kMediaType_Video, 0)->GetContent())->GetMedia();
    document.Do(footage->CreateSetOfflineAction(kMediaOffline_UserRequest));
    document.Do(ITrackRef(film->GetTrackGroup(kMediaType_Audio)->GetClipTrack(0))->CreateSetMutedAction(true));
    const Gaps gaps = FindGaps(film);
    Expect(gaps.missing.size() == 1 && gaps.silenced.size() == 1, "word of what is not seen or heard");
    document.Undo(2);

    const IAudioTrackRef submix = TrackFactory::CreateAudioMixTrack(kStereo, kAudioRate, inPreviews);
    document.Do(MixerOf(film)->CreateAppendSubMixTrackAction(submix));
    const IComponentParamRef mute = MixerOf(film)->GetMasterTrack()->GetFader()->GetParam(1);
    MF::Keyframe<bool> isMuted;
    isMuted.SetValue(true);
    for (const IActionRef& silence : {IComponentParamEditorRef(mute)->CreateSetValueAction(isMuted, false),
                                      MixerOf(film)->CreateAssignAudioTrackAction(submix, submix->GetID())}) {
        document.Do(silence);
        Expect(FindGaps(film).silenced.size() == 1, "word of a muted fader, and of a submix that feeds itself");
        document.Undo(1);
    }

    const auto stop = ORX::NewInstance<StopButton>();
    stop->Press();
    StartExport(document, film, inFolder + u"Delivery", stop).wait();
    Expect(!ORX::PathUtils::ExistsOnDisk(inFolder + u"Delivery"), "no film that is only half there");

    std::future<void> whole = StartExport(document, film, inFolder + u"Delivery", ORX::NewInstance<StopButton>());
    document.Do(ISequenceEditorRef(film)->CreateLiftAction(0_s, 5_s));
    whole.get();
    const UTF16String pictures = inFolder + u"Delivery/Pictures.txt";
    Expect(ReadLine(pictures, 50) == "Street 3" && ReadLine(pictures, 100) == "Harbour 4",
           "the pictures before the edit");
    Expect(ReadLine(pictures, 125).empty(), "25 pictures a second");
    const Samples sound = ReadWave(inFolder + u"Delivery/Sound.wav");
    for (const Passage& passage : {Passage{0, 3, &kStreet, 1}, {3, 5, &kHarbour, 3}}) ExpectToHear(sound, passage);
}
