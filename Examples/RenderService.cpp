#include "RenderService.h"

#include <filesystem>
#include <future>
#include <map>
#include <optional>
#include <thread>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/DocumentResults.h"
#include "BE/Media/Relinking.h"
#include "Clips.h"
#include "Engine.h"
#include "Expect.h"
#include "Footage.h"
#include "Gaps.h"
#include "LoadSupport.h"
#include "Markers.h"
#include "MediaList.h"
#include "Mixer.h"
#include "ORX/Files.h"
#include "OwnScratchDisks.h"
#include "Player.h"
#include "PreviewFactory.h"
#include "SoundPreviews.h"
#include "Steps.h"
#include "Takes.h"
#include "Teams.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

// Finds the footage of one film, in the folder that came with it and nowhere else: the project may be a stranger's, and
// name the files of another customer.
//
// It keeps the old paths in the project, because that goes back to its customer. If the project stays with your user,
// pass the new path to OpenInTime twice, and the next save writes that.
class FilmFolder final : public IMediaInfoProvider {
    ORX_OBJECT(FilmFolder, IMediaInfoProvider)
public:
    explicit FilmFolder(const UTF16String& inFolder)
    {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(ORX::NativePath(inFolder)))
            if (entry.symlink_status().type() == std::filesystem::file_type::regular) { // a link may lead anywhere
                const UTF16String path = entry.path().u16string();
                mFiles.emplace(entry.path().filename().u16string(), path);
                mFound.emplace(path, path);
            }
    }

    // Many files are called C0001. Until a media has been opened, it answers the version that its file had. At its
    // saved path another file may lie here, so that path counts for nothing.
    void LookFor(const Deprecated::IMediaRef& inMedia)
    {
        MF::BinaryData version;
        inMedia->GetModificationState(version);
        const UTF16String path = inMedia->GetFilePath();
        const auto [first, end] = mFiles.equal_range(ORX::PathUtils::GetFullFilePart(path));
        for (auto file = first; file != end; ++file)
            if (HasVersion(file->second, path, version)) mFound[path] = file->second;
    }

    // The footage goes on telling the path that it has on the customer's machine, for that is what a save writes.
    ORX::Result GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&, PluginDependencyMap&, bool,
                             const FrameRate&, const PixelAspectRatio&, const ORX::ParamRect&, const FrameRate&,
                             Deprecated::IMediaInfoRef& outInfo) override
    {
        const auto file = mFound.find(ioFilePath);
        if (file == mFound.end()) return kResult_MediaFileNotFound;
        outInfo = OpenInTime(file->second, ioFilePath);
        return outInfo ? ORX::kResult_Success : kResult_MediaUnreadable;
    }

private:
    // The footage itself tells: each kind has its own version, and that of a recording is its name.
    bool HasVersion(const UTF16String& inPath, const UTF16String& inPathInProject, const MF::BinaryData& inVersion)
    {
        const Deprecated::IMediaInfoRef footage = OpenInTime(inPath, inPathInProject);
        if (!footage) return false;
        MF::BinaryData version;
        footage->GetModificationState(version);
        return version == inVersion;
    }

    // A disk may never answer. Then the thread that waits for it is left behind, and nobody asks the disk again.
    Deprecated::IMediaInfoRef OpenInTime(const UTF16String& inPath, const UTF16String& inPathInProject)
    {
        if (!mDoesDiskAnswer) return nullptr;
        std::packaged_task<Deprecated::IMediaInfoRef()> open([=] { return OpenFootage(inPath, inPathInProject); });
        auto footage = open.get_future();
        std::thread(std::move(open)).detach();
        mDoesDiskAnswer = footage.wait_for(std::chrono::seconds(30)) == std::future_status::ready;
        return mDoesDiskAnswer ? footage.get() : nullptr;
    }

    std::multimap<UTF16String, UTF16String> mFiles;                      // by their names
    std::map<UTF16String, UTF16String> mFound{{kTitlePath, kTitlePath}}; // by the paths in the project
    bool mDoesDiskAnswer = true;
};

// The copy of a project that we work on, and the file of its customer.
struct Order {
    UTF16String path, customersPath;
    Document::SaveTime saveTime; // of his file, before we have copied it
};

// Fetches the project with all that lies beside it. The date can belong to the version of a file, so it is copied, too.
Order Fetch(const UTF16String& inCustomersPath, const UTF16String& inFolder)
{
    using namespace std::filesystem;
    const Order order{inFolder + ORX::PathUtils::GetFullFilePart(inCustomersPath), inCustomersPath,
                      Document::GetSaveTime(inCustomersPath)};
    const path from(ORX::PathUtils::GetFullDirectoryPart(inCustomersPath)), to(inFolder);
    for (const directory_entry& entry : recursive_directory_iterator(from)) {
        if (entry.symlink_status().type() != file_type::regular) continue; // a link may lead anywhere
        const path copy = to / entry.path().lexically_relative(from);
        create_directories(copy.parent_path());
        copy_file(entry.path(), copy);
        last_write_time(copy, entry.last_write_time());
    }
    return order;
}

// Messages that wait hold what they speak of, so they are part of closing.
struct Film {
    ~Film()
    {
        project = nullptr;
        Engine::DeliverMessages();
    }

    Order order;
    IProjectRef project = {};
    bool isWhole = true;
    std::vector<std::string> missingPlugins = {};
};

// In the folder of the film. A project can name what lies in the folders beside this one, and that is its own footage.
UTF16String GetFolderForSound(const Order& inOrder)
{
    return ORX::PathUtils::GetFullDirectoryPart(inOrder.path) + u"Rendered sound/";
}

// All media have been looked for when this returns.
Film OpenFilm(const Order& inOrder, const OwnScratchDisks& inOurs)
{
    Film film{inOrder};
    const ORX::Result result = GetBackend()->LoadProject(inOrder.path, /*progress*/ nullptr, film.project);
    inOurs.PutBack();
    ExpectSuccess(result, "a project in the file");
    film.isWhole = result != kResult_OpenWithoutDamagedParts;

    const auto folder = ORX::NewInstance<FilmFolder>(ORX::PathUtils::GetFullDirectoryPart(inOrder.path));
    for (const Deprecated::IMediaRef& media : ListMedia(film.project)) folder->LookFor(media);
    SetMediaInfoProvider(folder);
    std::filesystem::create_directory(ORX::NativePath(GetFolderForSound(inOrder)));
    const auto previews = ORX::NewInstance<PreviewFactory>(GetFolderForSound(inOrder));
    const auto support = ORX::NewInstance<LoadSupport>(film.project, previews);
    film.project->PostLoad(support, /*progress*/ nullptr);
    film.missingPlugins = support->GetMissingPlugins();
    return film;
}

// Then it refuses what ours saves, and the customer gets the exported film alone. A false promises nothing: his engine
// can still lack what is new in ours.
bool IsCustomersEngineOlder(const IProjectRef& inProject)
{
    return inProject->GetStoredVersion() < inProject->GetCurrentVersion();
}

// Saves the project beside the customer's file, under a name of its own: he may go on in what we have sent before. Then
// it takes the place of his file, unless that is damaged, or he has it open, or has saved it meanwhile.
UTF16String SendBack(Film& ioFilm)
{
    Expect(!IsCustomersEngineOlder(ioFilm.project), "a customer whose engine is not older");
    Order& order = ioFilm.order;
    const UTF16String path =
        ORX::PathUtils::MakeUniqueFilename(order.customersPath + u" from the render service.ktproj");
    ExpectSuccess(ioFilm.project->Save(path, /*as the project's path*/ false, /*progress*/ nullptr), "a saved film");

    std::optional<ProjectLock> lock; // only if his program locks projects: a lock file of ours could keep him out
    if (ORX::PathUtils::ExistsOnDisk(ProjectLock::GetPath(order.customersPath))) lock.emplace(order.customersPath);
    if (lock && !lock->IsOurs()) return path;
    if (!ioFilm.isWhole || Document::GetSaveTime(order.customersPath) != order.saveTime) return path;
    // Unlike a rename this refuses a file that we may not write, and leaves its rights to the customer.
    if (!ORX::ResultSucceeded(ORX::File::SwapTempFile(path, order.customersPath))) return path;
    order.saveTime = Document::GetSaveTime(order.customersPath);
    return order.customersPath;
}

// A render takes minutes on the one thread that owns the documents, and asks again and again whether to go on. That is
// the moment for the other films.
class OtherWork final : public IRenderProgress {
    ORX_OBJECT(OtherWork, IRenderProgress)
public:
    explicit OtherWork(std::function<void()> inWork) : mWork(std::move(inWork)) {}
    bool IsCancelled() override
    {
        mWork();
        return false;
    }

private:
    const std::function<void()> mWork;
};

// First the sound that can only be played from a file, here; then the mix, on a thread of its own.
void RenderMix(const ISequenceRef& inSequence, const UTF16String& inPath, const std::function<void()>& inOtherWork)
{
    Expect(FindGaps(inSequence).missing.empty(), "all footage and plug-ins"); // a render would leave them out
    RenderPreviews(inSequence, ORX::NewInstance<OtherWork>(inOtherWork));

    // As long as the pictures. A radio play has none.
    const TickTime pictures = GetEndOf(inSequence, kMediaType_Video);
    const TickTime end = pictures > 0_s ? pictures : GetEndOf(inSequence, kMediaType_Audio);
    const auto player = std::make_unique<Player>(MixOf(inSequence), 0_s, end, Player::Mode::kExport);
    auto mix = std::async(std::launch::async, [&] { return player->WriteWave(inPath); });
    while (mix.wait_for(std::chrono::milliseconds(10)) != std::future_status::ready) inOtherWork();
    ExpectSuccess(mix.get(), "the mix in a file");
}

// What follows plays the customers, whose films all lie at the same place on their machines.

constexpr auto kShot = u"C0001.wav";

void MakeFilm(const UTF16String& inFolder, const UTF16String& inFileName, const Take& inShot,
              const Document::SourceFactory& inPreviews)
{
    std::filesystem::create_directories(ORX::NativePath(inFolder + u"Old"));
    kStreet.Shoot(inFolder + u"Old/" + kShot);
    inShot.Shoot(inFolder + kShot);

    Document document = Document::Create(u"Film", inPreviews);
    const IMasterClipRef shot = document.Import(inFolder + kShot, document.AddBin(u"Footage"));
    const ISequenceRef film = MasterClipUtils::GetSequence(document.AddSequence(u"Film"));
    document.Place(film, Edit::kOverwrite, document.TakePiece(shot, 2_s, 4_s), 0_s);
    document.Place(film, Edit::kOverwrite, document.TakePiece(shot, 4_s, 6_s), 2_s);
    const IClipTrackItemRef last(ClipAt(film, kMediaType_Audio, 2_s));
    document.Do(last->GetChildClip()->GetClip()->CreateSetPlayBackwardsAction(true));
    Expect(RenderPreviews(film) == 1, "a preview of the sound that runs backwards");
    document.Save(inFolder + inFileName);
}

ISequenceRef GetSequence(const Film& inFilm)
{
    std::vector<ISequenceRef> sequences;
    inFilm.project->GetSequences(sequences);
    Expect(sequences.size() == 1, "one sequence");
    return sequences.front();
}

void Remark(const Film& inFilm, const UTF16String& inText)
{
    const IActionRef note = CreateAction(AddNote{GetSequence(inFilm), 0_s, inText});
    ExpectSuccess(IExecutorRef(inFilm.project)->ExecuteAction(note), "an edit");
}

// Renders the first film. Meanwhile the second one is edited and sent back, though its customer has saved it again.
void Serve(const Order& inFirst, const Order& inSecond, const UTF16String& inMixPath)
{
    const OwnScratchDisks ours;
    Film first = OpenFilm(inFirst, ours), second = OpenFilm(inSecond, ours);
    Expect(first.isWhole && first.missingPlugins.empty(), "all of the film");
    Remark(first, u"Rendered");
    Expect(SendBack(first) == inFirst.customersPath, "the film in its place"); // before it names rendered files of ours

    UTF16String sentBack;
    RenderMix(GetSequence(first), inMixPath, [&] {
        Engine::DeliverMessages();
        if (!sentBack.empty()) return;
        Remark(second, u"Received");
        const std::string file = ORX::NativePath(inSecond.customersPath);
        std::filesystem::last_write_time(file, *inSecond.saveTime + std::chrono::minutes(1));
        sentBack = SendBack(second);
    });
    Expect(!sentBack.empty() && sentBack != inSecond.customersPath, "both versions of the film");
}

void ExpectCustomersWork(const UTF16String& inProjectPath, const Document::SourceFactory& inPreviews)
{
    SetMediaInfoProvider(ORX::NewInstance<FootageProvider>());
    const Document document = Document::Open(inProjectPath, inPreviews);
    Expect(document.GetMissing().empty(), "the footage at its old paths");
    Expect(RenderPreviews(document.FindSequence(u"Film")) == 0, "the rendered sound of the customer");
}

} // namespace

void RenderService(const UTF16String& inFolder, const Document::SourceFactory& inPreviews)
{
    // From now on PostLoad asks the provider itself, and returns when it has. So a provider knows whose media they are.
    DisableAsyncMediaRelinking();

    const UTF16String films = inFolder + u"Films/", disks = inFolder + u"Disks/", ours = inFolder + u"Service/";
    for (const UTF16String& folder : {disks, ours}) std::filesystem::create_directories(ORX::NativePath(folder));
    const auto receive = [&](const UTF16String& inFileName, const Take& inShot) {
        MakeFilm(films, inFileName, inShot, inPreviews);
        const UTF16String disk = disks + inFileName + u"/"; // where we see the machine of this customer
        std::filesystem::rename(ORX::NativePath(films), ORX::NativePath(disk));
        return Fetch(disk + inFileName, ours + inFileName + u" and footage/");
    };
    const Order talk = receive(u"Talk.ktproj", kInterview), cruise = receive(u"Cruise.ktproj", kHarbour);
    std::filesystem::create_directories(ORX::NativePath(films));
    kStreet.Shoot(films + kShot); // other footage, at the path that both projects name

    Serve(talk, cruise, inFolder + u"Talk.wav");
    ExpectToHear(ReadWave(inFolder + u"Talk.wav"), {0, 2, &kInterview, 2});
    Expect(std::filesystem::is_empty(ORX::NativePath(GetFolderForSound(talk))), "no rendered sound of a closed film");

    std::filesystem::remove_all(ORX::NativePath(films));
    std::filesystem::rename(ORX::NativePath(disks + u"Talk.ktproj"), ORX::NativePath(films));
    ExpectCustomersWork(films + u"Talk.ktproj", inPreviews);
    for (const UTF16String& folder : {films, disks, ours}) std::filesystem::remove_all(ORX::NativePath(folder));
}
