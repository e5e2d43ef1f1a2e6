#include "Pictures.h"

#include <future>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponent.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/PreferenceKeys.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Clips.h"
#include "Delete.h"
#include "Dissolve.h"
#include "Drawing.h"
#include "Effects.h"
#include "Expect.h"
#include "Footage.h"
#include "Looks.h"
#include "MF/Cutlist.h"
#include "ORX/Files.h"
#include "Place.h"
#include "Replace.h"
#include "RippleTrim.h"
#include "SpeedCurve.h"
#include "Steps.h"
#include "VideoEffect.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

// A title has no file. Its text is saved as the importer preferences of its media, and drawn from there.
IMasterClipRef AddTitle(Document& ioDocument, const std::string& inText)
{
    Deprecated::IMediaRef media;
    const Deprecated::IVideoSourceRef picture(OpenFootage(kTitlePath));
    ExpectSuccess(Deprecated::MediaFactory::CreateGeneratedMedia({}, picture, media), "a title");
    // It is in no project yet, so its text is no step of its own. Later, execute the action.
    ExecuteActionWithoutUndoOrNotification(media->CreateSetImporterPrefsAction({inText.begin(), inText.end()}));
    return ioDocument.Import(media, ioDocument.GetProject()->GetRootItem());
}

Document::Piece TakeStill(const Document& inDocument, const IMasterClipRef& inStill, const TickTime& inLength)
{
    constexpr TickTime kIn(3600.0); // as in new stills of the engine
    return inDocument.TakePiece(inStill, kIn, kIn + inLength);
}

namespace {

// A name that no file has had. Backups, and edits that may be undone, still name the older files, and would play
// whatever lies there now.
UTF16String MakePath(const Document& inDocument, ScratchDiskFolderType inKind)
{
    inDocument.UseOwnFolders();
    UTF16String folder;
    ExpectSuccess(GetBackend()->GetPreferences()->GetScratchDiskPath(inKind, folder), "a folder for pictures");
    return folder + Guid::CreateUnique().AsString() + u".wav";
}

// Stands for a renderer, which draws on a thread of its own.
UTF16String Draw(const Document& inDocument, ScratchDiskFolderType inKind, const Take& inTake)
{
    const UTF16String path = MakePath(inDocument, inKind);
    std::async(std::launch::async, [&] { inTake.Shoot(path); }).get();
    return path;
}

} // namespace

UTF16String UseProxy(const Document& inDocument, const IContentRef& inPictures, const Take& inTake)
{
    const UTF16String path = Draw(inDocument, kScratchDiskFolder_Proxy, inTake);
    inPictures->SetProxyMedia(Document::MakeMedia(path));
    return path;
}

namespace {

bool HasRender(MF::IRenderableCutlist& inCutlist, const MF::CutlistSegment& inSegment)
{
    const MF::IPreviewRenderableRef render(inCutlist.GetSegmentRenderable(inSegment.id));
    return render && render->GetPreviewMedia();
}

bool FindSegment(MF::IRenderableCutlist& inCutlist, const Guid& inID, MF::CutlistSegment& outSegment)
{
    for (ORX::UInt32 i = 0; ORX::ResultSucceeded(inCutlist.GetSegment(i, outSegment)); ++i)
        if (outSegment.id == inID) return true;
    return false;
}

// Drawing takes its time, and the user goes on editing. What was drawn can be seen at another time now, with the same
// ID. Where the ID is gone, nobody needs the file. A real renderer has read what it draws together with the ID.
bool RenderSegment(const Document& inDocument, const ITrackGroupRef& inTracks, const MF::CutlistSegment& inSegment)
{
    const UTF16String path = Draw(inDocument, kScratchDiskFolder_PreviewVideo, kHarbour);
    const auto cutlist = MF::IRenderableCutlistProviderRef(inTracks)->GetRenderableCutlist(true);
    MF::CutlistSegment now;
    if (!cutlist || !FindSegment(*cutlist, inSegment.id, now)) {
        ORX::File::Delete(path);
        return false;
    }
    IVideoTrackGroupRef(inTracks)->AddPreviewMedia(now.start, now.end, Document::MakeMedia(path));
    return true;
}

// Renders each segment that has no render, and answers how many those were.
int RenderPictures(const Document& inDocument, const ISequenceRef& inSequence)
{
    const ITrackGroupRef tracks = inSequence->GetTrackGroup(kMediaType_Video);
    const auto cutlist = MF::IRenderableCutlistProviderRef(tracks)->GetRenderableCutlistWithPreviews(true);
    Expect(bool(cutlist), "a cut list");
    int count = 0;
    MF::CutlistSegment segment;
    for (ORX::UInt32 i = 0; ORX::ResultSucceeded(cutlist->GetSegment(i, segment)); ++i)
        if (!HasRender(*cutlist, segment)) count += RenderSegment(inDocument, tracks, segment);
    if (count > 0) inDocument.GetProject()->SetDirty(); // or nobody asks the user to save them
    return count;
}

void PlayRenders(Document& ioDocument, const ISequenceRef& inFilm)
{
    const auto render = [&] { return RenderPictures(ioDocument, inFilm); };
    Expect(render() == 6 && render() == 0, "a render for each segment");
    const Deprecated::IMediaRef footage = IMediaContentRef(ClipOf(PictureAt(inFilm, 0_s))->GetContent())->GetMedia();
    ioDocument.Do(footage->CreateSetImporterPrefsAction({'H', 'D', 'R'}));
    Expect(render() > 0, "new renders of a proxy in other colours");
    ioDocument.Undo(1);
    Expect(RenderPictures(ioDocument, inFilm->CreateCopy()) == 0, "the same renders in a copy");

    const ITrackRef upper(inFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(1));
    ioDocument.Do(upper->CreateSetMutedAction(true));
    Expect(render() == 1, "other pictures where the muted track was seen");
    ioDocument.Undo(1);
    Expect(render() == 0, "the old renders again");
}

// Another version of the footage comes, gets a proxy of its own, and the user goes back to the first.
void PlayProxies(Document& ioDocument, const ISequenceRef& inFilm, const IMasterClipRef& inFootage,
                 const UTF16String& inNewVersion)
{
    const IContentRef pictures = inFootage->GetClip(kMediaType_Video, 0)->GetContent();
    const UTF16String first = UseProxy(ioDocument, pictures, kStreet);
    ioDocument.Do(IMediaContentRef(pictures)->GetMedia()->CreateSetMediaInfoAction(OpenFootage(inNewVersion), {}));
    Expect(!pictures->GetProxyMedia(), "no proxy of the old version");

    UseProxy(ioDocument, pictures, kHarbour);
    ioDocument.Undo(1);
    Expect(pictures->IsProxyEnabled() && pictures->GetProxyMedia()->GetFilePath() == first, "the first proxy again");
    ExpectToHear(ReadWave(first), {0, 10, &kStreet});

    const Deprecated::IMediaRef footage = IMediaContentRef(pictures)->GetMedia();
    const MF::BinaryData colours{'L', 'o', 'g'};
    ioDocument.Do(footage->CreateSetImporterPrefsAction(colours));
    const auto draw = [&](DrawnFor purpose) {
        const auto tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
        return ReadLayers(tracks, 0_s, purpose).at(0).clip.value();
    };
    const DrawnClip screen = draw(DrawnFor::kScreen), exported = draw(DrawnFor::kExport);
    Expect(screen.file->GetFilePath() == first, "the light file on the screen");
    Expect(exported.file->GetFilePath() == footage->GetFilePath(), "footage in an export");
    Expect(screen.settings == colours && exported.settings == colours, "the same colours in both");
}

// New photos and titles are one picture long, unless these preferences are set before.
void SetStillLength(const TickTime& inLength, const FrameRate& inRate)
{
    const IPropertiesRef preferences(GetBackend());
    const auto pictures = ORX::UInt32(inLength.ToFrame32(inRate));
    preferences->SetValue(kPrefsStillImagesDefaultDuration, SerializeableValue(pictures), /*persistent*/ false);
    for (const Key& rate : {kPrefsStillImagesDefaultFramerate, kPrefsSyntheticMediaDefaultFramerate})
        preferences->SetValue(rate, SerializeableValue(inRate.GetTicksPerFrame()), /*persistent*/ false);
}

std::string ReadTitle(const ISequenceRef& inFilm, const TickTime& inTime)
{
    const IClipTrackItemRef clip(ClipAt(inFilm, kMediaType_Video, inTime));
    const Deprecated::IMediaRef media = IMediaContentRef(clip->GetChildClip()->GetClip()->GetContent())->GetMedia();
    Expect(!media->IsOffline(), "a title that can be drawn");
    const MF::BinaryData text = media->GetImporterPrefs();
    return {text.begin(), text.end()};
}

// Each mouth is drawn onto its photo, so it is an effect of that clip.
constexpr VideoEffect::Param kMouthParams[] = {{u"Mouth", ORX::SInt32(0), 0, 20}};
constexpr VideoEffect::Definition kMouth{"Room.Mouth", u"Mouth", kMouthParams};

void ExpectPhotos(const ISequenceRef& inFilm, const std::string& inPhotos, std::size_t inMouth) // a letter for each
{
    const auto getTime = [&](std::size_t picture) {
        return TickTime(ORX::SInt64(picture), inFilm->GetVideoFrameRate());
    };
    std::string photos;
    for (std::size_t i = 0; getTime(i) < GetEndOf(inFilm, kMediaType_Video); ++i)
        photos += ReadTitle(inFilm, getTime(i));
    Expect(photos == inPhotos, inPhotos + " and not " + photos);
    const auto layers = ReadLayers(inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks(), getTime(inMouth));
    Expect(layers.at(0).clip->effects.back().Get<ORX::SInt32>(0) == 7, "the mouth on its photo");
}

void StopMotion(const Document::SourceFactory& inPreviews)
{
    Document document = Document::Create(u"Puppets", inPreviews);
    const IMasterClipRef puppets = document.AddSequence(u"Puppets", kFrameRate_Video12);
    const ISequenceRef film = MasterClipUtils::GetSequence(puppets);
    const TickTime picture(1, kFrameRate_Video12);
    const ICompoundActionRef place = CreateCompoundAction();
    for (int i = 0; i < 5; ++i) { // titles stand for the photos
        const IMasterClipRef photo = AddTitle(document, std::string(1, char('a' + i)));
        const auto clip = TakeStill(document, photo, picture).MakeItems(film);
        place->AddAction(CreateAction(Place{film, Edit::kOverwrite, clip, picture * i}));
    }
    document.Do(IActionRef(place));
    document.Do(AddEffect{PictureAt(film, picture * 3), ORX::NewInstance<VideoEffect>(kMouth)});
    const IComponentRef mouth = EffectsOf(PictureAt(film, picture * 3)).back();
    MF::Keyframe<ORX::SInt32> number;
    number.SetValue(7);
    document.Do(IComponentParamEditorRef(mouth->GetParam(0))->CreateSetValueAction(number, false));
    ExpectPhotos(film, "abcde", 3);

    document.Do(RippleTrim{film, PictureAt(film, picture), kSequenceTrimType_Tail, picture * 2}); // held
    ExpectPhotos(film, "abbbcde", 5);
    document.Do(DeleteShot{film, PictureAt(film, 0_s)});
    ExpectPhotos(film, "bbbcde", 4);
    document.Do(Replace{film, PictureAt(film, picture * 4), AddTitle(document, "D")}); // shot again
    ExpectPhotos(film, "bbbcDe", 4);

    const ISequenceRef faster = MasterClipUtils::GetSequence(document.AddSequence(u"Faster", kFrameRate_Video15));
    document.Place(faster, Edit::kOverwrite, document.TakePiece(puppets, 0_s, picture * 6), 0_s);
    document.Do(SetSpeeds{faster, PictureAt(faster, 0_s), {{TickTime(6, kFrameRate_Video15), 15.0 / 12}}});
    Expect(GetEndOf(faster, kMediaType_Video) == TickTime(6, kFrameRate_Video15), "each picture once");
}

ISequenceRef CutFilm(Document& ioDocument, const IMasterClipRef& inStreet, const IMasterClipRef& inInterview)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Film"));
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inStreet, 0_s, 5_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inInterview, 2_s, 6_s), 5_s);
    ioDocument.Place(film, Edit::kOverwrite, ioDocument.TakePiece(inInterview, 8_s, 10_s), 1_s, /*track*/ 1);
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(film)->CreateAddTransitionAction(dissolve, 0, 5_s, /*one-sided*/ false, kMediaType_Video));
    return film;
}

} // namespace

void Pictures(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const UTF16String path = inFolder + u"Pictures.ktproj";
    {
        Document document = Document::Create(u"Pictures", inPreviews);
        const IProjectItemRef bin = document.AddBin(u"Takes");
        const IMasterClipRef street = document.Import(inFolder + kStreet.fileName, bin);
        const IMasterClipRef interview = document.Import(inFolder + kInterview.fileName, bin);
        const ISequenceRef film = CutFilm(document, street, interview);
        PlayProxies(document, film, street, inFolder + kHarbour.fileName);
        PlayRenders(document, film);

        SetStillLength(3_s, film->GetVideoFrameRate());
        const IMasterClipRef title = AddTitle(document, "The End");
        Expect(title->GetClip(kMediaType_Video, 0)->GetDuration() == 3_s, "a title of three seconds");
        document.Place(film, Edit::kOverwrite, TakeStill(document, title, 3_s), 9_s);
        Expect(RenderPictures(document, film) == 1, "a render of the title alone");
        document.Save(path);
    }
    const Document document = Document::Open(path, inPreviews);
    Expect(document.GetMissing().empty(), "all of the project");
    const ISequenceRef film = document.FindSequence(u"Film");
    Expect(RenderPictures(document, film) == 0, "the renders of the saved film");
    Expect(ReadTitle(film, 10_s) == "The End", "the saved title");
    StopMotion(inPreviews);
}
