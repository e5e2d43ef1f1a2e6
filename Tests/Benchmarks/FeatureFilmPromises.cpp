/*
 * Takes a project through its life: a film is built shot by shot, edited, saved, closed, loaded
 * again and closed once more, with the processor time and memory of the stages noted. LiveThrough
 * performs one such life, and GetCosts keeps the best of several for each film size. The promises
 * at the end read only these kept costs, as ratios between two sizes or as plain figures, so the
 * first to ask for a size waits for its lives.
 */
#include <malloc.h>

#include <ctime>

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/ProjectItemFactory.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Component/IntrinsicFilterFactories.h"
#include "Promise.h"
#include "Support/ProjectHost.h"
#include "Support/TestSequence.h"
#include "Support/TestTransition.h"
#include "Support/VideoEffects.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;

constexpr int kFeature = 50'000, kTenth = kFeature / 10, kShort = 100; // clips, half of them of sound

// Repeats until nothing is left, because the receiver of a message may post further ones.
void DeliverAll()
{
    while (ORX::Messaging::DeliverPosted() > 0) {}
}

// Works on an item that is not yet in a sequence, so the change needs no undo and sends no
// messages.
void AddVolume(const IClipTrackItemRef& inItem)
{
    IComponentRef volume;
    ComponentFactory::GetIntrinsicAudioFilterFactory()->CreateDefaultVolumeComponent(
        volume, MF::kAudioChannelType_Stereo, kStudioRate);
    ExecuteActionWithoutUndoOrNotification(
        IComponentChainEditorRef(IComponentOwnerRef(inItem)->GetComponentChain())->CreateAppendAction(volume));
}

// A film as its editor cuts it: shot by shot and with undo, on 20 tracks of pictures and 20 of sound. It has a
// transition for 10 clips, a master clip for 25, a bin for 500 and a nested sequence for 5,000.
class FeatureFilm {
public:
    FeatureFilm(const ProjectHost& inHost, int inClipCount) : mHost(inHost), mShotCount(inClipCount / 2)
    {
        // Must come first, since the shots take their footage from here. 50,000 clips need 2,000
        // takes and 100 need 4; fewer than 25 clips would give none, and the remainder below would
        // divide by zero.
        Import(inClipCount / 25);
        AddWithTracks(mSequence, kTrackCount);
        for (int shot = 0; shot < mShotCount; ++shot) {
            // A nested scene replaces the footage at shots 7, 2,507, 5,007 and so on. That makes
            // ten in 25,000 shots, and still one in a film of 50.
            const IMasterClipRef footage = shot % 2'500 == 7 ? AddScene() : mFootage[shot % mFootage.size()];
            // Fills the tracks in turn, a place at a time: shot 47 goes to track 7 at place 2,
            // which starts at 8 seconds.
            const int track = shot % kTrackCount, place = shot / kTrackCount;
            Overwrite(mSequence, footage, track, kShotLength * place);
            // Begins at place 1, as a transition needs a shot on both sides of its cut and place 0
            // has none before it.
            if (place % 10 == 1) AddTransitions(track, kShotLength * place);
        }
    }
    ~FeatureFilm()
    {
        // Gives up the film's own references first, so that they do not keep sequence and clips
        // alive when the project closes.
        mSequence = nullptr;
        mFootage.clear();
        CloseProject(project);
    }

    // Across a cut in the middle of the film.
    void OverwriteAndUndo() const
    {
        // Rounds down to a multiple of ten places, so that the cut it covers has a transition at
        // any size. With 25,000 shots there are 1,250 places; 1,250 / 20 * 10 is 620 in integers,
        // so the clip starts at 620.5 * 4 = 2,482 seconds and spans the cut at place 621. With 50
        // shots it starts at 2 and spans the cut at place 1.
        Overwrite(mSequence, mFootage[0], 3, kShotLength * (mShotCount / kTrackCount / 20 * 10 + 0.5));
        IExecutorRef(project)->Undo(1);
        DeliverAll();
    }

    IProjectRef project = MakeProject();

private:
    static constexpr int kTrackCount = 20, kClipsInBin = 20;
    static constexpr double kShotLength = 4;

    // Runs the action through the project, which keeps it for undo, and delivers its messages at
    // once, so their cost counts towards the edit that caused them.
    void Do(const IActionRef& inAction) const
    {
        KEL_ENSURE(ORX::ResultSucceeded(IExecutorRef(project)->ExecuteAction(inAction)));
        DeliverAll();
    }

    void Import(int inCount)
    {
        IProjectItemRef bin;
        for (int i = 0; i < inCount; ++i) {
            // A new bin for every 20 takes, which at 25 clips a take makes 500 clips a bin.
            if (i % kClipsInBin == 0) bin = AddToProject(project, ProjectItemFactory::CreateBinProjectItem(u"Day"));
            const auto media = MakeMedia({.path = ProjectHost::GetFootage(i).path});
            const IMasterClipRef take = MasterClipFactory::CreateMasterClip({media}, kTimeDisplay_25Timecode);
            AddToProject(project, ProjectItemFactory::CreateClipProjectItem(take), bin);
            Do(take->CreateSetInPointAction(kMediaType_Any, TickTime(2.0)));
            // From 2 to 6 seconds, exactly one shot length, so that neighbouring shots meet
            // without gap or overlap.
            Do(take->CreateSetOutPointAction(kMediaType_Any, TickTime(2.0 + kShotLength)));
            mFootage.push_back(take);
        }
    }

    // The sequence joins the project before it gets its tracks. The master clip returned lets
    // another sequence use this one as footage.
    IMasterClipRef AddWithTracks(const ISequenceRef& inSequence, int inTrackCount) const
    {
        const IClipProjectItemRef item(AddSequenceToProject(project, inSequence, mHost.sourceFactory));
        const ISequenceEditorRef editor(inSequence);
        for (int i = 0; i < inTrackCount; ++i) {
            Do(editor->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kFrameRate_VideoPAL)));
            Do(editor->CreateAppendClipTrackAction(
                TrackFactory::CreateAudioClipTrack(MF::kAudioChannelType_Stereo, kStudioRate, mHost.sourceFactory)));
        }
        return item->GetMasterClip();
    }

    void Overwrite(const ISequenceRef& inSequence, const IMasterClipRef& inFootage, int inTrack, double inStart) const
    {
        const ITrackItemSelectionRef clips =
            TrackItemSelectionFactory::CreateSelection(inFootage, kFrameRate_VideoPAL, mHost.sourceFactory, false);
        std::vector<ITrackItemRef> items;
        ITrackItemGroupRef(clips)->GetItems(items);
        // The effects go on before the clips are laid, so the whole shot is a single action to
        // execute and undo.
        for (const ITrackItemRef& item : items)
            (item->GetMediaType() == kMediaType_Video ? AddStockEffects : AddVolume)(IClipTrackItemRef(item));
        Do(ISequenceEditorRef(inSequence)
               ->CreateAddItemsActionWithoutTargets(clips, TickTime(inStart), inTrack, inTrack, false, false, false,
                                                    kMediaType_Video));
    }

    IMasterClipRef AddScene() const
    {
        const ISequenceRef scene = MakeSequence(mHost.sourceFactory);
        const IMasterClipRef masterClip = AddWithTracks(scene, 1);
        Overwrite(scene, mFootage[0], 0, 0);
        return masterClip;
    }

    void AddTransitions(int inTrack, double inCut) const
    {
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio}) {
            const auto plugIn = mediaType == kMediaType_Video ? ORX::NewInstance<TestTransition>()
                                                              : ORX::NewInstance<TestTransition>("Fade", mediaType);
            Do(ISequenceEditorRef(mSequence)->CreateAddTransitionAction(
                TrackItemFactory::CreateTransitionTrackItem(plugIn, TickTime(0.8), 0.5f), inTrack, TickTime(inCut),
                false, kMediaType_Video));
        }
    }

    const ProjectHost& mHost;
    const int mShotCount;
    std::vector<IMasterClipRef> mFootage;
    // Uses mHost, so it must stay declared below it.
    ISequenceRef mSequence = MakeSequence(mHost.sourceFactory);
};

// Processor time of all threads, in seconds, and sizes in bytes.
struct Costs {
    double build, edit, save, load, close, file, memory;
};

// Without free memory in store: a small project would live on what a large one has left, and the large one alone would
// wait for the system's pages.
template <class Work>
double Time(Work inWork)
{
    malloc_trim(0);
    const std::clock_t start = std::clock();
    inWork();
    return double(std::clock() - start) / CLOCKS_PER_SEC;
}

// A tenth of the film would still lie in the processor's cache from its load; no user closes that soon.
void FillCacheWithOtherThings()
{
    std::vector<char> other(512 << 20, 1);
    // Writes to each of the 512 MB, which displaces what the cache held; the call after it keeps
    // the compiler from dropping the loop.
    for (char& each : other) ++each;
    benchmark::DoNotOptimize(other.data());
}

// Adds the blocks that malloc maps separately, as the first figure covers only those within its
// arenas.
double GetBytesInUse() { return double(mallinfo2().uordblks + mallinfo2().hblkhd); }

Costs LiveThrough(int inClipCount)
{
    constexpr int kEdits = 500;
    const ProjectHost host;
    const kelcore::UTF16String path = host.folder / u"Film.ktproj";
    Costs costs;

    // Optional, so that the film can be built inside the timed function and ended outside of it.
    std::optional<FeatureFilm> film;
    costs.build = Time([&] { film.emplace(host, inClipCount); });
    costs.edit = Time([&] {
                     for (int i = 0; i < kEdits; ++i) film->OverwriteAndUndo();
                 }) /
                 kEdits;
    costs.save = Time([&] { KEL_ENSURE(ORX::ResultSucceeded(film->project->Save(path, true, nullptr))); });
    costs.file = double(std::filesystem::file_size(ORX::NativePath(path)));
    // Closes the built project before the loaded one is measured, so the memory counted below
    // starts without it.
    film.reset();

    IProjectRef project;
    const double bytesBefore = GetBytesInUse();
    costs.load = Time([&] {
        KEL_ENSURE(ORX::ResultSucceeded(GetBackend()->LoadProject(path, nullptr, project)));
        // Walks over a copy of the list, which stays as it is whatever relinking does to the
        // original.
        for (const auto& media : std::vector(host.PostLoad(project)->missingMedia)) AwaitRelink(media);
        DeliverAll();
    });
    costs.memory = GetBytesInUse() - bytesBefore;
    FillCacheWithOtherThings();
    costs.close = Time([&] { CloseProject(project); });
    return costs;
}

// The best of its lives, since whatever else the machine does can only add.
template <int kClipCount>
const Costs& GetCosts()
{
    static Costs sBest = LiveThrough(kClipCount);
    static int sLivesLeft = 2;
    // The first call adds two lives to the one above. Later calls find the count at 0 and return
    // the kept costs, unless isMeasuredAgain adds one more life. Size of file and memory stay
    // those of the first life.
    for (sLivesLeft += Promise::isMeasuredAgain; sLivesLeft > 0; --sLivesLeft) {
        const Costs again = LiveThrough(kClipCount);
        for (const auto cost : {&Costs::build, &Costs::edit, &Costs::save, &Costs::load, &Costs::close})
            sBest.*cost = std::min(sBest.*cost, again.*cost);
    }
    return sBest;
}

template <double Costs::* kCost>
double ClipForClip()
{
    // Scales the tenth up to the whole: 30 seconds against 2 give 30 / (2 * 10) = 1.5, and a cost
    // that grows in step with the clips gives 1.
    return GetCosts<kFeature>().*kCost / (GetCosts<kTenth>().*kCost * (kFeature / kTenth));
}
const Promise sBuild{"feature film: build / a tenth of it, clip for clip", ClipForClip<&Costs::build>, 1.5};
const Promise sSave{"feature film: save / a tenth of it, clip for clip", ClipForClip<&Costs::save>, 1.5};
const Promise sLoad{"feature film: load / a tenth of it, clip for clip", ClipForClip<&Costs::load>, 1.5};
// Its end waits for the memory of each clip, which a tenth of the film partly has in the processor's cache.
const Promise sClose{"feature film: close / a tenth of it, clip for clip", ClipForClip<&Costs::close>, 2.0};
// Not scaled by the number of clips, since the edit itself is equally large in both films.
const Promise sEdit{"feature film: overwrite and undo / among 100 clips",
                    [] { return GetCosts<kFeature>().edit / GetCosts<kShort>().edit; }, 3.0};

// Absolute values of the full film with no second film to compare, converted from seconds and
// bytes to the units in their names.
const Promise sFigures[] = {
    {"feature film: seconds to build", [] { return GetCosts<kFeature>().build; }},
    {"feature film: seconds to save", [] { return GetCosts<kFeature>().save; }},
    {"feature film: seconds to load and relink", [] { return GetCosts<kFeature>().load; }},
    {"feature film: seconds to close", [] { return GetCosts<kFeature>().close; }},
    {"feature film: microseconds to overwrite and undo", [] { return GetCosts<kFeature>().edit * 1e6; }},
    {"feature film: megabytes of file", [] { return GetCosts<kFeature>().file / 1e6; }},
    {"feature film: megabytes of memory", [] { return GetCosts<kFeature>().memory / 1e6; }},
};

} // namespace
} // namespace BE::Test
