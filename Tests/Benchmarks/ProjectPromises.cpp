/*
 * Measures whole projects: loading, saving, closing, their memory, and edits that touch many items
 * or sequences. FilmFile writes a generated film to disk once, and Opener sets up a host with the
 * matching footage and loads that file into it. Loading and saving are set against a pass over the
 * same file, memory against the file's size, and the edits against themselves at a smaller size.
 * Edits are undone in the same round, so each round starts from the same project.
 */
#include <malloc.h>

#include <algorithm>
#include <map>
#include <ranges>

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectItemContainer.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Project/ProjectItemFactory.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "FileCache/FileCache.h"
#include "ORX/ClassFactory.h"
#include "Promise.h"
#include "Support/ProjectHost.h"
#include "Support/TestProgress.h"
#include "Support/TestSequence.h"
#include "Yardsticks.h"

namespace BE::Test {
namespace {

// The file of a film, which exists while the benchmarks run. Ask for it before a host is started.
template <ProjectHost::Film kPlan>
class FilmFile {
    // Must stay the first member: path is built from it, name from path, and the constructor's
    // body then saves to path.
    const TemporaryFolder mFolder;

public:
    static constexpr ProjectHost::Film kFilm = kPlan;
    static const FilmFile& Get()
    {
        // Made on the first call, one for each plan, and shared by the benchmarks that use that
        // plan. Making it starts a ProjectHost of its own.
        static const FilmFile sFile;
        return sFile;
    }

    const kelcore::UTF16String path = mFolder / u"Film.ktproj";
    const std::string name = ORX::NativePath(path);

private:
    FilmFile()
    {
        ProjectHost host;
        IProjectRef project = host.MakeFilm(kFilm);
        // Without the file no benchmark of this film could go on, so this gives up at once.
        if (!ORX::ResultSucceeded(project->Save(path, false, nullptr))) std::abort();
        CloseProject(project);
    }
};
using BareFilm = FilmFile<{.clipCount = 20'000, .trackCount = 10, .masterClipCount = 100}>;
using StockFilm = FilmFile<{.clipCount = 20'000, .trackCount = 10, .masterClipCount = 100, .hasStockEffects = true}>;

// A host that has the footage of the film. One with effects is made ready for work, too.
template <class File>
struct Opener {
    Opener()
    {
        // The footage has to be described before Open, as a new host knows none of the media that
        // the film names.
        for (int i = 0; i < File::kFilm.masterClipCount; ++i) MakeMediaInfo(ProjectHost::GetFootage(i));
    }
    // Runs before the members are destroyed, so the project closes while its host still exists.
    // After Load and LoadAndCloseCuts the loop has closed it already, so CloseProject must accept
    // such a reference.
    ~Opener() { CloseProject(project); }

    void Open()
    {
        if (!ORX::ResultSucceeded(GetBackend()->LoadProject(file.path, nullptr, project))) std::abort();
        if (File::kFilm.hasStockEffects) host.PostLoad(project);
    }

    // The order of these members matters. File::Get may have to write the film with a host of its
    // own, which must be gone before the one below starts.
    const File& file = File::Get();
    ProjectHost host;
    IProjectRef project;
};

template <class File>
void Load(benchmark::State& ioState)
{
    Opener<File> opener;
    for (auto _ : ioState) {
        opener.Open();
        // Closing is left out of this time, while LoadAndCloseCuts counts it.
        ioState.PauseTiming();
        CloseProject(opener.project);
        ioState.ResumeTiming();
    }
}
const Promise sLoad{"load 20,000 clips / a bare pass of Xerces-C", Load<BareFilm>, PassOver<BareFilm>, 1.0};
const Promise sOpen{"open 20,000 clips with effects / a bare pass of Xerces-C", Load<StockFilm>, PassOver<StockFilm>,
                    2.5};

// Asks the allocator: earlier benchmarks leave holes in resident pages, which a project would fill unseen.
template <class File>
double GetProjectSize()
{
    // Large blocks that malloc gets straight from mmap appear only in hblkhd, so the first number
    // alone would miss them.
    const auto getBytesInUse = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
    Opener<File> opener;
    // Read after the opener is made, so the host and the footage do not count as part of the
    // project.
    const double before = getBytesInUse();
    opener.Open();
    return (getBytesInUse() - before) / double(std::filesystem::file_size(opener.file.name));
}
const Promise sBareSize{"memory of 20,000 clips / their file", GetProjectSize<BareFilm>, 1.25};
const Promise sStockSize{"memory of 20,000 clips with effects / their file", GetProjectSize<StockFilm>, 3.0};

void SaveToString(benchmark::State& ioState)
{
    Opener<StockFilm> opener;
    opener.Open();
    for (auto _ : ioState) {
        // A new string each round, so the time includes growing it to its full length.
        std::string text;
        if (!ORX::ResultSucceeded(opener.project->SaveToString(nullptr, text))) ioState.SkipWithError("not saved");
    }
}
const Promise sSave{"save 20,000 clips with effects / a bare pass of Xerces-C", SaveToString, PassOver<StockFilm>, 1.0};

template <bool kHasProgress>
void Save(benchmark::State& ioState)
{
    Opener<StockFilm> opener;
    opener.Open();
    const IProgressRef progress = kHasProgress ? ORX::NewInstance<TestProgress>() : nullptr;
    // Writes to the host's own folder, so the shared film stays as it was for the benchmarks that
    // load it or take its size.
    for (auto _ : ioState)
        if (!ORX::ResultSucceeded(opener.project->Save(opener.host.folder / u"Film.ktproj", false, progress)))
            ioState.SkipWithError("not saved");
}
const Promise sWatchedSave{"save 20,000 clips with a progress / without", Save<true>, Save<false>, 1.2};

template <int kCount>
void LoadAndCloseCuts(benchmark::State& ioState)
{
    // The count is part of the type, so each size has a film file of its own.
    Opener<FilmFile<{.clipCount = kCount}>> opener;
    for (auto _ : ioState) {
        opener.Open();
        CloseProject(opener.project);
    }
}
const Promise sCuts{"load and close 40,000 cuts of one clip / 4,000", LoadAndCloseCuts<40'000>, LoadAndCloseCuts<4'000>,
                    15.0};

constexpr int kRenders = 20'000; // of projects that are closed; a save names them, so they stay

void CloseAmongRenders(benchmark::State& ioState)
{
    const ProjectHost host;
    for (int i = 0; i < kRenders; ++i)
        FileCache::Get()->NoteNamed(u"Earlier", host.folder / ORX::MakeString(std::to_string(i)));
    for (auto _ : ioState) {
        IProjectRef project = MakeProject();
        CloseProject(project);
    }
}

void LookAtRenders(benchmark::State& ioState)
{
    std::map<kelcore::UTF16String, kelcore::UTF16String> projects;
    for (int i = 0; i < kRenders; ++i) projects[u"/renders/" + ORX::MakeString(std::to_string(i))] = u"Earlier";
    // No value matches, but counting still compares all 20,000, which is the plain search that
    // closing is held against.
    for (auto _ : ioState)
        benchmark::DoNotOptimize(std::ranges::count(projects | std::views::values, kelcore::UTF16String(u"Project")));
}
const Promise sClose{"close a project among 20,000 renders of others / see each", CloseAmongRenders, LookAtRenders,
                     30.0};

// One in ten is a bin that holds something.
std::vector<IProjectItemRef> MakeItems(int inCount)
{
    std::vector<IProjectItemRef> items;
    for (int i = 0; i < inCount; ++i) {
        items.push_back(ProjectItemFactory::CreateFileProjectItem(u"Notes"));
        if (i % 10 != 0) continue;
        // Takes out the file just added and leaves a new bin in its place, then the file goes into
        // that bin. Of 100 items 10 are bins, so the selection has 100 entries but stands for 110
        // items.
        const IProjectItemRef file = std::exchange(items.back(), ProjectItemFactory::CreateBinProjectItem(u"Bin"));
        IProjectItemContainerRef(items.back())->AddItem(file);
    }
    return items;
}

template <int kCount>
void EditItems(benchmark::State& ioState)
{
    const MediaHost host;
    IProjectRef project = MakeProject();
    // Added once before the loop, so it is not among the three actions that each round takes back.
    const IProjectItemRef bin = AddToProject(project, ProjectItemFactory::CreateBinProjectItem(u"All"));
    const std::vector<IProjectItemRef> items = MakeItems(kCount);
    for (auto _ : ioState) {
        const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
        for (const IProjectItemRef& item : items) selection->AddItem(item);
        const IExecutorRef executor(project);
        executor->ExecuteAction(project->CreateAddProjectItemsAction(selection, project->GetRootItem()));
        executor->ExecuteAction(project->CreateMoveProjectItemsAction(selection, bin));
        executor->ExecuteAction(project->CreateDeleteProjectItemsAction(selection, true));
        // Takes back the delete, the move and the add, which leaves the items free to be added
        // again in the next round.
        executor->Undo(3);
        // Delivered inside the loop, so the work of listeners is counted and messages do not pile
        // up over the rounds.
        ORX::Messaging::DeliverPosted();
    }
    CloseProject(project);
}
// The processor's cache holds 10,000 items, but not 100,000. A quadratic cost would be 100.
const Promise sItems{"select, add, move, delete and undo 100,000 items / 10,000", EditItems<100'000>, EditItems<10'000>,
                     20.0};

// A logo that each sequence shows once.
template <int kSequences>
void DeleteFootage(benchmark::State& ioState)
{
    const ProjectHost host;
    IProjectRef project = MakeProject();
    const IExecutorRef executor(project);
    const IMasterClipRef logo =
        MasterClipFactory::CreateMasterClip({MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode);
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItem(AddToProject(project, ProjectItemFactory::CreateClipProjectItem(logo)));
    for (int i = 0; i < kSequences; ++i) {
        const ISequenceRef sequence = MakeSequence(host.sourceFactory);
        AddSequenceToProject(project, sequence, host.sourceFactory);
        executor->ExecuteAction(ISequenceEditorRef(sequence)->CreateAddItemsActionWithoutTargets(
            TrackItemSelectionFactory::CreateSelection(logo, kelmediatypes::kFrameRate_VideoPAL, host.sourceFactory,
                                                       false),
            {}, 0, 0, false, false, false, kMediaType_Video));
    }
    // Clears the messages left from building the sequences, which would otherwise be charged to
    // the first round.
    ORX::Messaging::DeliverPosted();
    for (auto _ : ioState) {
        executor->ExecuteAction(project->CreateDeleteProjectItemsAction(selection, true));
        // Puts the logo back, so that the next round has the same footage to delete.
        executor->Undo(1);
        ORX::Messaging::DeliverPosted();
    }
    CloseProject(project);
}
// Ten times the sequences at a linear cost give 10, and a quadratic cost gives 100. The limit lies
// between the two.
const Promise sFootage{"delete footage that 2,000 sequences show, and undo / 200", DeleteFootage<2'000>,
                       DeleteFootage<200>, 40.0};

// 4,000 shots of a film, in a project that has other scenes, too.
template <int kScenes>
void DeleteShots(benchmark::State& ioState)
{
    constexpr int kShots = 4000;
    ProjectHost host;
    IProjectRef project = host.MakeFilm({.clipCount = kShots, .masterClipCount = kShots});
    std::vector<IProjectItemRef> items;
    // Read before the other scenes are added, so the list holds the film's items only.
    IProjectItemContainerRef(project->GetRootItem())->GetItems(items);
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    // Picks the shots by position, which relies on the root listing at least 4,000 items with the
    // shots ahead of everything else.
    for (int i = 0; i < kShots; ++i) selection->AddItem(items[i]);
    for (int i = 0; i < kScenes; ++i) AddSequenceToProject(project, MakeSequence(host.sourceFactory));
    const IExecutorRef executor(project);
    for (auto _ : ioState) {
        executor->ExecuteAction(project->CreateDeleteProjectItemsAction(selection, true));
        executor->Undo(1);
        ORX::Messaging::DeliverPosted();
    }
    CloseProject(project);
}
// Both sides delete the same shots and only the number of other scenes differs. If those cost
// nothing the ratio is 1, while a cost that grew in step with them would approach 500.
const Promise sShots{"delete 4,000 shots beside 500 other scenes, and undo / 1", DeleteShots<500>, DeleteShots<1>, 4.0};

} // namespace
} // namespace BE::Test
