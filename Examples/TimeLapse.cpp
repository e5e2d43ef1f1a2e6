#include "TimeLapse.h"

#include <algorithm>
#include <fstream>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/MediaTypes.h"
#include "Drawing.h"
#include "Expect.h"
#include "Hidden.h"
#include "MediaList.h"
#include "ORX/Files.h"
#include "ORX/Hash.h"
#include "Steps.h"
#include "Takes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using std::filesystem::path;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef, Deprecated::IMediaRef;

namespace {

// At a fixed rate. The user sets another one as for any other file.
class Photos final : public Picture {
    ORX_OBJECT(Photos, Picture)
public:
    explicit Photos(std::size_t inCount) : mDuration(ORX::SInt64(inCount), kVideoRate) {}
    TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return 0; }
    bool IsNumberedStills() override { return true; }

private:
    const TickTime mDuration;
};

} // namespace

// The version tells the names and the sizes of the photos: to read 20,000 of them takes too long. So a corrected photo
// without compression, which keeps its size, needs another name, or the old rendered pictures play on.
TimeLapse::TimeLapse(const UTF16String& inList, const UTF16String& inPathInProject) : Footage(inList, inPathInProject)
{
    ORX::MixHash sum;
    const path file = ORX::NativePath(inList);
    std::ifstream list(file);
    for (std::string name; std::getline(list, name);) {
        const path photo = file.parent_path() / path(std::u8string(name.begin(), name.end()));
        std::error_code error;
        const std::uintmax_t size = std::filesystem::file_size(photo, error);
        sum.Add(name.data(), name.size());
        sum.Add(&size, sizeof size);
        if (error) mMissing.push_back(photo);
        mPhotos.push_back(!error ? photo : mPhotos.empty() ? path() : mPhotos.back());
    }
    const auto first = std::ranges::find_if(mPhotos, [](const path& photo) { return !photo.empty(); });
    if (first == mPhotos.end()) return;
    std::fill(mPhotos.begin(), first, *first);
    const auto* const bytes = reinterpret_cast<const std::uint8_t*>(&sum.value);
    mVersion.assign(bytes, bytes + sizeof sum.value);
    mPictures = ORX::NewInstance<Photos>(mPhotos.size());
}

const path& TimeLapse::GetPhoto(ORX::SInt64 inNumber) const
{
    return mPhotos[std::size_t(std::clamp<ORX::SInt64>(inNumber, 0, std::ssize(mPhotos) - 1))];
}

ORX::UInt32 TimeLapse::HasStream(const Guid& inMediaType) { return inMediaType == kMediaType_Video; }

void TimeLapse::GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32)
{
    outSource = HasStream(inMediaType) ? mPictures : nullptr;
}

void WriteTimeLapse(const UTF16String& inList, const std::vector<path>& inPhotos)
{
    Expect(!std::filesystem::exists(inList), "a new list: films can play the old one");
    const path unfinished = inList + u".new";
    std::ofstream list(unfinished);
    for (const path& photo : inPhotos) {
        const std::u8string name = photo.generic_u8string();
        list.write(reinterpret_cast<const char*>(name.data()), std::ssize(name)) << '\n';
    }
    list.close();
    Expect(bool(list), "room for the list");
    std::filesystem::rename(unfinished, inList);
}

IMediaInfoRef OpenTimeLapse(const UTF16String& inList, const UTF16String& inPathInProject)
{
    const auto lapse = ORX::NewInstance<TimeLapse>(inList, inPathInProject);
    MF::ISourceRef pictures;
    lapse->GetImporterStream(pictures, kMediaType_Video, 0);
    return pictures ? IMediaInfoRef(lapse) : nullptr;
}

std::vector<path> ListMissingPhotos(const std::vector<IMediaRef>& inMedia)
{
    std::vector<path> missing;
    for (const IMediaRef& media : inMedia)
        if (const auto* const lapse = dynamic_cast<const TimeLapse*>(media->GetMediaInfo().Get()))
            missing.insert(missing.end(), lapse->GetMissing().begin(), lapse->GetMissing().end());
    return missing;
}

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

        HideFootage(document, list, inFolder + kStreet.fileName); // a movie in which the faces are blurred
        HideFootage(document, inFolder + kStreet.fileName, list);
        document.Save(project);
    }
    copy("102/2.jpg");
    std::filesystem::remove(folder / "101/9960.jpg");
    const Document document = Document::Open(project, inPreviews);
    ExpectToSee(document.FindSequence(u"Site"), {"9976.jpg", "2.jpg", "27.jpg"});
}
