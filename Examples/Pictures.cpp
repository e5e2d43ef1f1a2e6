#include "Pictures.h"

#include <cmath>
#include <future>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Dissolve.h"
#include "MF/Cutlist.h"
#include "ORX/Files.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace Recipes;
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

std::string Draw(const std::vector<Layer>& inLayers)
{
    std::string picture;
    const auto draw = [&](const DrawnClip& clip) {
        const std::string file = clip.file ? ORX::MakeStdString(clip.file->GetTitle(0)) : "Nothing";
        const std::string title(clip.settings.begin(), clip.settings.end());
        picture += clip.scene ? "(" + Draw(*clip.scene) + ")" : title.empty() ? file : title;
        picture += " " + std::to_string(int(clip.time.ToSeconds()));
        picture += " at " + std::to_string(std::lround(clip.effects.front().Get<float>(0))) + " %";
    };
    for (const Layer& layer : inLayers) {
        if (!picture.empty()) picture += ", ";
        if (layer.clip) draw(*layer.clip);
        if (layer.next) picture += " -> ", draw(*layer.next);
    }
    return picture;
}

namespace {

// Stands for a renderer that draws into a file, on a thread of its own. No file has had this name: backups, and edits
// that may be undone, still name the older files, and would play whatever lies there now.
UTF16String DrawFile(const Document& inDocument)
{
    inDocument.UseOwnFolders();
    UTF16String folder;
    ExpectSuccess(GetBackend()->GetPreferences()->GetScratchDiskPath(kScratchDiskFolder_PreviewVideo, folder),
                  "a folder for pictures");
    const UTF16String path = folder + Guid::CreateUnique().AsString() + u".wav";
    std::async(std::launch::async, [&] { kHarbour.Shoot(path); }).get();
    return path;
}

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
    const UTF16String path = DrawFile(inDocument);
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

// The user works with a light file. The screen shows that, and an export the footage, both in the same colours.
void PlayProxy(Document& ioDocument, const ISequenceRef& inFilm, const UTF16String& inLightFile)
{
    const IContentRef pictures = ClipOf(PictureAt(inFilm, 0_s))->GetContent();
    const Deprecated::IMediaRef footage = IMediaContentRef(pictures)->GetMedia();
    const MF::BinaryData colours{'L', 'o', 'g'};
    pictures->SetProxyMedia(Document::MakeMedia(inLightFile));
    ioDocument.Do(footage->CreateSetImporterPrefsAction(colours));
    const auto tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    for (const auto& [purpose, path] :
         {std::pair(DrawnFor::kScreen, inLightFile), {DrawnFor::kExport, footage->GetFilePath()}}) {
        const DrawnClip drawn = ReadLayers(tracks, 0_s, purpose)[0].clip.value();
        Expect(drawn.file->GetFilePath() == path && drawn.settings == colours, "the right file in its colours");
    }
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
    const UTF16String path = inFolder + u"Pictures.ktproj", lightFile = inFolder + u"Light.wav";
    kStreet.Shoot(lightFile);
    {
        Document document = Document::Create(u"Pictures", inPreviews);
        const IProjectItemRef bin = document.AddBin(u"Takes");
        const IMasterClipRef street = document.Import(inFolder + kStreet.fileName, bin);
        const ISequenceRef film = CutFilm(document, street, document.Import(inFolder + kInterview.fileName, bin));
        PlayProxy(document, film, lightFile);
        PlayRenders(document, film);
        document.Place(film, Edit::kOverwrite, TakeStill(document, AddTitle(document, "The End"), 3_s), 9_s);
        Expect(RenderPictures(document, film) == 1, "a render of the title alone");
        document.Save(path);
    }
    const Document document = Document::Open(path, inPreviews);
    Expect(document.GetMissing().empty(), "all of the project");
    const ISequenceRef film = document.FindSequence(u"Film");
    Expect(RenderPictures(document, film) == 0, "the renders of the saved film");
    const auto tracks = film->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    Expect(Draw(ReadLayers(tracks, 10_s)) == "The End 3601 at 100 %", "the saved title");
}
