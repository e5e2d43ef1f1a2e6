#include "BuildingSite.h"

#include <algorithm>
#include <fstream>

#include "BE/Clip/MasterClipUtils.h"
#include "Drawing.h"
#include "Expect.h"
#include "Hidden.h"
#include "MediaList.h"
#include "Steps.h"
#include "Takes.h"
#include "TimeLapse.h"

using kelcore::UTF16String;
using std::filesystem::path;
using namespace BE;
using namespace kelmediatypes;

namespace {

void ExpectToSee(const ISequenceRef& inFilm, const std::vector<std::string>& inPhotos) // one a second
{
    for (TickTime time; const std::string& photo : inPhotos) {
        const auto layers = ReadLayers(inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks(), time);
        const DrawnClip& clip = layers.at(0).clip.value();
        const path shown = dynamic_cast<const TimeLapse&>(*clip.file.Get()).GetPhoto(clip.picture);
        Expect(shown.filename() == photo, photo + " and not " + shown.string());
        time += 1_s;
    }
}

} // namespace

// The camera has begun with 1 again, in another folder. One photo is not copied yet.
void BuildingSite(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    const path folder = path(inFolder) / u"Site";
    const UTF16String list = (folder / u"March.lapse").u16string(), project = inFolder + u"Site.ktproj";
    std::vector<path> photos;
    for (int i = 9951; i <= 10050; ++i)
        photos.push_back(i < 10000 ? "101/" + std::to_string(i) + ".jpg" : "102/" + std::to_string(i - 9999) + ".jpg");
    for (const char* const card : {"101", "102"}) std::filesystem::create_directories(folder / card);
    const auto copy = [&](const path& photo) { std::ofstream(folder / photo) << photo; };
    std::ranges::for_each(photos, copy);
    std::filesystem::remove(folder / "102/2.jpg"); // the 51st
    WriteTimeLapse(list, photos);

    {
        Document document = Document::Create(u"Site", inPreviews);
        const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Site"));
        const IMasterClipRef march = document.Import(list, document.AddBin(u"Site"));
        document.Place(film, Edit::kOverwrite, document.TakePiece(march, 1_s, 4_s), 0_s);
        ExpectToSee(film, {"9976.jpg", "1.jpg", "27.jpg"});
        Expect(ListMissingPhotos(ListMedia(film)) == std::vector{folder / "102/2.jpg"}, "word of the missing photo");

        photos[75] = photos[74]; // the user leaves one out, and changes his mind
        const UTF16String corrected = (folder / u"March 2.lapse").u16string();
        WriteTimeLapse(corrected, photos);
        document.Do(ListMedia(film).at(0)->CreateSetMediaInfoAction(OpenFootage(corrected), kVideoRate));
        ExpectToSee(film, {"9976.jpg", "1.jpg", "26.jpg"});
        document.Undo(1);
        ExpectToSee(film, {"9976.jpg", "1.jpg", "27.jpg"});

        HideFootage(document.GetProject(), list, inFolder + kStreet.fileName); // a movie in which the faces are blurred
        HideFootage(document.GetProject(), inFolder + kStreet.fileName, list);
        document.Save(project);
    }
    copy("102/2.jpg");
    std::filesystem::remove(folder / "101/9960.jpg");
    const Document document = Document::Open(project, inPreviews);
    ExpectToSee(document.FindSequence(u"Site"), {"9976.jpg", "2.jpg", "27.jpg"});
}
