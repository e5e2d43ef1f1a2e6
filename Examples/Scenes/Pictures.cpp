#include "Scenes.h"

#include <cmath>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Dissolve.h"
#include "NewClips.h"
#include "Recipes/Clips.h"
#include "Recipes/Expect.h"
#include "RenderAhead.h"
#include "Renderer.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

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
    pictures->SetProxyMedia(MakeMedia(inLightFile));
    ioDocument.Do(footage->CreateSetImporterPrefsAction(colours));
    const auto tracks = inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    for (const auto& [purpose, path] :
         {std::pair(DrawnFor::kScreen, inLightFile), {DrawnFor::kExport, footage->GetFilePath()}}) {
        const DrawnClip drawn = ReadLayers(tracks, 0_s, purpose)[0].clip.value();
        Expect(drawn.file->GetFilePath() == path && drawn.settings == colours, "the right file in its colours");
    }
}

ISequenceRef CutFilm(Document& ioDocument, const Shots& inShots)
{
    const ISequenceRef film = MasterClipUtils::GetSequence(ioDocument.AddSequence(u"Film"));
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.street, 0_s, 5_s), 0_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 2_s, 6_s), 5_s);
    ioDocument.Place(film, Edit::kOverwrite, TakePiece(film, inShots.interview, 8_s, 10_s), 1_s, /*track*/ 1);
    const auto dissolve = TrackItemFactory::CreateTransitionTrackItem(ORX::NewInstance<Dissolve>(), 2_s, 0.5f);
    ioDocument.Do(
        ISequenceEditorRef(film)->CreateAddTransitionAction(dissolve, 0, 5_s, /*one-sided*/ false, kMediaType_Video));
    return film;
}

} // namespace

void Pictures(Folder inFolder, Previews inPreviews)
{
    const UTF16String path = inFolder + u"Pictures.ktproj", lightFile = inFolder + u"Light.wav";
    kStreet.Shoot(lightFile);
    {
        Document document = Document::Create(u"Pictures", inPreviews);
        const ISequenceRef film = CutFilm(document, ImportShots(document, inFolder));
        PlayProxy(document, film, lightFile);
        PlayRenders(document, film);
        document.Place(film, Edit::kOverwrite, TakeStill(film, document.Add(MakeTitle("The End")), 3_s), 9_s);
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
