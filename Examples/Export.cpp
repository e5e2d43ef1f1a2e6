#include "Export.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>

#include "ORX/Files.h"
#include "Player.h"
#include "Recipes/Expect.h"
#include "Recipes/Mixer.h"
#include "Renderer.h"

using kelcore::UTF16String;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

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

// Stands for your encoder: a line for each picture.
void Write(const FilmPictures& inPictures, const UTF16String& inPath)
{
    std::ofstream file(ORX::NativePath(inPath));
    for (const std::vector<Layer>& layers : inPictures) file << Draw(layers) << '\n';
    Expect(bool(file.flush()), "all of the pictures in a file");
}

// Where this one gives up, a real program shows the gaps.
void ExpectNoGaps(const ISequenceRef& inFilm, const std::vector<Gap>& inAccepted)
{
    const Gaps gaps = FindGaps(inFilm);
    for (const std::vector<Gap>* list : {&gaps.missing, &gaps.doubtful})
        for (const Gap& gap : *list)
            Expect(std::ranges::count(inAccepted, gap) > 0, "a film without this: " + ORX::MakeStdString(gap.what));
}

} // namespace

std::future<void> StartExport(const IProjectRef& inProject, const ISequenceRef& inFilm, const UTF16String& inFolder,
                              const std::vector<Gap>& inAccepted)
{
    ExpectNoGaps(inFilm, inAccepted);
    Expect(GetEndOf(inFilm, kMediaType_Video) > kTime_Zero, "a film with pictures");

    // What is there would end all the work with an error, or mix with it.
    const std::filesystem::path folder(ORX::NativePath(inFolder)), unfinished = folder.string() + ".unfinished";
    Expect(!std::filesystem::exists(folder), "a new folder");
    Expect(std::filesystem::create_directories(unfinished),
           "no " + unfinished.string() + ", where another export writes, or has crashed");
    const auto clean = [=](void*) { std::filesystem::remove_all(unfinished); }; // whatever throws from here on
    std::shared_ptr<void> cleaner(nullptr, clean);
    if (RenderPreviews(inFilm) > 0) inProject->SetDirty(); // closing deletes what no save names

    // Pictures and sound of the same moment: no edit comes in between, because edits are made on this thread.
    const FilmPictures pictures = ReadPictures(inFilm);
    const TickTime end(std::ssize(pictures), inFilm->GetVideoFrameRate());
    auto sound = std::make_unique<Player>(MixOf(inFilm), kTime_Zero, end, Player::Mode::kExport);

    return std::async(std::launch::async, [=, sound = std::move(sound), cleaner = std::move(cleaner)]() mutable {
        const std::shared_ptr<void> last = std::move(cleaner);
        Write(pictures, unfinished.u16string() + u"/Pictures.txt");
        ExpectSuccess(sound->WriteWave(unfinished.u16string() + u"/Sound.wav"), "all of the sound in a file");
        std::filesystem::rename(unfinished, folder);
    });
}
