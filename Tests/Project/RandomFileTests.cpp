// Up to three projects come and go over real files, and none may cost another, or the user, a file that it needs. For a
// longer search:
//
//     VELMORA_RANDOM_SEED=7 VELMORA_RANDOM_STEPS=100000 ProjectTests --gtest_filter='RandomFiles.*'
#include "BE/Content/IMediaContent.h"
#include "BE/Media/IMediaStream.h"
#include "BE/Media/Relinking.h"
#include "Project/Reel.h"
#include "Support/RandomRuns.h"

namespace BE::Test {
namespace {

using Deprecated::IMediaRef;
using kelmediatypes::TickTime;
using Path = Reel::Path;
using Paths = Reel::Paths;

// A run is never cut short by the step count, so the total is rounded up: 200 steps make 5 runs,
// 50 steps make 2 runs of 40.
constexpr std::size_t kStepsPerRun = 40;

// Each name is preceded by a space, so the result can follow other text directly, and an empty set
// adds nothing to a message.
std::string NamesOf(const Paths& inPaths)
{
    std::string names;
    for (const Path& path : inPaths) names += ' ' + ORX::MakeStdString(ORX::PathUtils::GetFilePart(path));
    return names;
}

// Both sets are taken by value, since merge moves nodes out of its argument. Paths that are in
// both stay behind in inSecond and vanish with it.
Paths Join(Paths inFirst, Paths inSecond)
{
    inFirst.merge(inSecond);
    return inFirst;
}

Paths Subtract(Paths inPaths, const Paths& inOthers)
{
    std::erase_if(inPaths, [&](const Path& path) { return inOthers.contains(path); });
    return inPaths;
}

Paths GetMissing(Paths inPaths)
{
    std::erase_if(inPaths, ORX::PathUtils::ExistsOnDisk);
    return inPaths;
}

// Plays one list of seeds against three slots that share a folder, a host and a clipboard. Make
// wraps each step: it records the files beforehand, runs the step, and compares what is gone with
// what the slots and the clipboard held. A broken rule leaves through Demand as an exception that
// Try catches, so the state of a Run is not used for further steps after a failure.
class Run {
public:
    Run()
    {
        // The provider's answer follows the disk at the moment of asking, so a file that a step
        // deletes is also missing for the host from then on.
        mHost.host.provider->script = [](const Path& path) {
            return ORX::PathUtils::ExistsOnDisk(path) ? 0 : kResult_MediaFileNotFound;
        };
        for (const Path& footage : mFootage) WriteWholeFile(footage, "footage");
        for (const char16_t* folder : {kPreviews, kProxies}) ORX::Directory::CreateOnDisk(mFolder / folder, false);
    }

    // Every seed gets a Dice of its own, which picks the step, the slot and then whatever the step
    // chooses. Leaving out one seed therefore does not shift the draws of the others, and that is
    // what lets the test shorten a failing list.
    void Play(const std::vector<ORX::UInt32>& inSeeds)
    {
        for (const ORX::UInt32 seed : inSeeds) {
            Dice dice(seed);
            const Step& step = kSteps[dice.Seed() % std::size(kSteps)];
            Slot& slot = mSlots[dice.Seed() % std::size(mSlots)];
            // Opening steps need an empty slot and all others an open one. A seed that does not
            // fit is passed over without a log entry, so a run often makes fewer steps than it has
            // seeds.
            if (slot.reel.has_value() != step.opens) Make(step, slot, dice);
        }
        Dice unused(0);
        for (Slot& slot : mSlots)
            if (slot.reel) Make({"close", &Run::Close}, slot, unused);
        // The clipboard is no slot and survives the closing above. It has to be emptied before the
        // last check, as a copied clip may be all that still holds a proxy which no save names.
        mClipboard = nullptr;
        Demand(GetOwnFiles() == GetSaved(), "in the end there are the previews that saves name",
               NamesOf(Subtract(GetOwnFiles(), GetSaved())));
    }

    std::string Tell() const { return mLog; }

private:
    struct Slot {
        std::optional<Reel> reel = {};
        // The first set is renewed after each step and guards against files that vanish during the
        // next one. The second only grows until Close resets the slot, and bounds what the user's
        // deletions may take.
        Paths playing = {}, known = {}; // now, and since it was opened
    };
    struct Step {
        const char* what;
        void (Run::*make)(Slot& ioSlot, Dice& ioDice);
        // The first flag asks for an empty slot. The second replaces the rule that needed files
        // stay with the one that only known files go. The third renews what all slots play before
        // the check, for a step that changes more than its own slot.
        bool opens = false, isUsersDeletion = false, reachesAll = false;
    };
    static const std::vector<Step> kSteps;
    static constexpr const char16_t *kPreviews = u"Film.ktproj.KTV/", *kProxies = u"Film.ktproj.KTX/";

    void Make(const Step& inStep, Slot& ioSlot, Dice& ioDice)
    {
        // The entry is written before the step runs, so a step that throws is still the last one
        // in the story. The pointer difference is the slot's index, 0 to 2.
        mLog += "\n  " + std::to_string(&ioSlot - mSlots) + ": " + inStep.what;
        // These have to be taken before the step: afterwards a deleted file is no longer listed,
        // and the clipboard may hold another clip.
        const Paths before = GetOwnFiles(), copied = GetCopied(), known = GetAll(&Slot::known);
        std::invoke(inStep.make, *this, ioSlot, ioDice);
        DeliverAll();
        // A slot that did not act keeps the set from the end of the previous step. If a step in
        // slot 0 removes a file that slot 1 played, the file is then still in slot 1's set and the
        // check below finds it.
        for (Slot& slot : mSlots) // the others still need what they played
            if (slot.reel && (&slot == &ioSlot || inStep.reachesAll)) slot.playing = slot.reel->GetPlayedFiles();

        // This comes before the two cases, so it holds for the user's deletions as well, and for a
        // preview that was imported as footage.
        Demand(GetMissing(mFootage).empty(), "footage stays");
        const Paths gone = GetMissing(before);
        if (inStep.isUsersDeletion) {
            // Anything left after the subtraction was deleted although no open project had played
            // or rendered it and the clipboard did not hold it.
            Demand(Subtract(gone, Join(known, copied)).empty(), "the user deletes what open projects have",
                   NamesOf(gone));
        } else {
            const Paths needed = Join(GetSaved(), Join(GetAll(&Slot::playing), copied));
            // Subtracting changes nothing exactly when the two sets have no path in common.
            Demand(Subtract(gone, needed) == gone, "a file stays while it is played or saved", NamesOf(gone));
        }
        Demand(GetMissing(GetCopied()).empty(), "no copied clip plays a file that is gone");
        // Only now are all slots renewed, as the baseline for the next step. Doing it earlier
        // would overwrite the sets that the comparison above relies on.
        for (Slot& slot : mSlots) {
            if (!slot.reel) continue;
            slot.playing = slot.reel->GetPlayedFiles();
            slot.known = Join(slot.known, slot.playing);
            Demand(GetMissing(slot.playing).empty(), "no file is handed out that is gone",
                   NamesOf(GetMissing(slot.playing)));
        }
    }

    // The member pointer selects which set to unite. Empty slots add nothing, because Close resets
    // their sets too.
    Paths GetAll(Paths Slot::* inPaths) const
    {
        Paths all;
        for (const Slot& slot : mSlots) all = Join(all, slot.*inPaths);
        return all;
    }
    // What is still there, since the user may delete it.
    Paths GetSaved(const Path& inPath) const
    {
        // Throws for a path that was never recorded, which Try would report as a broken rule of
        // its own.
        const Paths& named = mSaves.at(inPath);
        return Subtract(Subtract(named, GetMissing(named)), mFootage);
    }
    Paths GetSaved() const
    {
        Paths all;
        for (const auto& [path, files] : mSaves) all = Join(all, GetSaved(path));
        return Join(all, Subtract(Subtract(mNamedByTexts, GetMissing(mNamedByTexts)), mFootage));
    }
    // Lists what is there now: the host's sound files and the contents of both folders. A file
    // that has become footage is left out, as it then falls under the stricter rule for footage.
    Paths GetOwnFiles() const
    {
        const std::vector<Path> sounds = mHost.sourceFactory->GetFiles();
        Paths files(sounds.begin(), sounds.end());
        for (const char16_t* folder : {kPreviews, kProxies})
            for (const Path& path : ORX::Directory(mFolder / folder).GetContainedFilePaths()) files.insert(path);
        return Subtract(files, mFootage);
    }
    Paths GetCopied() const
    {
        const IMediaRef proxy = mClipboard ? PictureOf(mClipboard)->GetProxyMedia() : nullptr;
        return proxy ? Paths{proxy->GetFilePath()} : Paths();
    }

    MediaFile Describe(const Path& inFootage)
    {
        // The index operator starts unknown footage at state 0, so every description of a file
        // agrees until Touch raises its number.
        return {.path = inFootage, .duration = Reel::kLength, .modificationState = {mStates[inFootage]}};
    }

    // The steps

    IMediaRef MakeOwnFile(const Path& inFolder, Dice& ioDice) // perhaps in the place of one that was deleted
    {
        // The draw covers the numbers used so far, so a deleted file's name can return. With a
        // count of 3 and a draw of 2, a missing 2 is written again, while an existing 2 leads to
        // 4. The folder must end in a slash, since the number is simply appended.
        Path path = inFolder + kelcore::utility::NumberToString(ioDice.From(0, mMadeCount));
        if (ORX::PathUtils::ExistsOnDisk(path)) path = inFolder + kelcore::utility::NumberToString(++mMadeCount);
        WriteWholeFile(path, "pictures");
        return MakeMedia({.path = path, .duration = Reel::kLength, .audio = kNone});
    }
    // Gives null only if the project has no shots.
    IMasterClipRef ChooseShot(const Slot& inSlot, Dice& ioDice)
    {
        const std::vector<IMasterClipRef> shots = inSlot.reel->GetShots();
        return shots.empty() ? nullptr : ioDice.Of(shots);
    }
    // With just three names, saves soon overwrite each other and projects meet at the same path.
    Path ChooseName(Dice& ioDice) { return mFolder / ioDice.Of({u"A.ktproj", u"B.ktproj", u"C.ktproj"}); }

    void Create(Slot& ioSlot, Dice& ioDice) { ioSlot.reel.emplace(mHost, ioDice.Of({u"Film", u"Film", u"Day"})); }

    void Open(Slot& ioSlot, Dice& ioDice)
    {
        if (mSaves.empty()) return Create(ioSlot, ioDice);
        Path path = std::next(mSaves.begin(), ioDice.From(0, int(mSaves.size()) - 1))->first;
        // The insertion succeeds only if the name is free. Then the project file is copied behind
        // the program's back, and two saves name the same previews. Otherwise the chosen save
        // itself is opened, even if another slot has it open.
        if (const Path copy = ChooseName(ioDice); mSaves.try_emplace(copy, mSaves[path]).second) {
            std::filesystem::copy_file(ORX::NativePath(path), ORX::NativePath(copy));
            path = copy;
        }
        // Captures the path by reference and so saves to the copy if one was made. The named files
        // are read before the save, because the save replaces the entry they are compared with.
        const auto saveAtOnce = [&](const Reel& reel) {
            if (!ioDice.OneIn(4)) return;
            const Paths named = GetSaved(path);
            Demand(ORX::ResultSucceeded(reel.project->Save(path, true, nullptr)), "a project can be saved");
            mSaves[path] = Reel::GetNamedFiles(ReadWholeFile(path));
            const Paths lost = Subtract(named, GetSaved(path));
            Demand(lost.empty(), "a save that does not wait for the media loses no preview", NamesOf(lost));
        };
        ioSlot.reel = Reel::Open(mHost, path, saveAtOnce);
    }

    void Close(Slot& ioSlot, Dice&)
    {
        ioSlot.reel->Close();
        // Forgets the played and known files along with the reel, so the next project in this slot
        // starts with no claims.
        ioSlot = {};
    }

    void Save(Slot& ioSlot, Dice& ioDice)
    {
        const Path name = ioSlot.reel->project->GetPath();
        const Path path = mSaves.contains(name) && !ioDice.OneIn(3) ? name : ChooseName(ioDice);
        const bool isCopy = ioDice.OneIn(4);
        Demand(ORX::ResultSucceeded(ioSlot.reel->project->Save(path, !isCopy, nullptr)), "a project can be saved");
        // The names are read back from the written file, not asked of the project. They replace
        // the old entry, so a preview that only the overwritten save named no longer counts as
        // saved.
        mSaves[path] = Reel::GetNamedFiles(ReadWholeFile(path));
    }

    void SaveNowhere(Slot& ioSlot, Dice&)
    {
        std::string text;
        Demand(ORX::ResultSucceeded(ioSlot.reel->project->SaveToString(nullptr, text)), "a project can be a text");
        // Texts are never forgotten: a preview that one of them named counts as saved until the
        // run ends.
        mNamedByTexts = Join(mNamedByTexts, Reel::GetNamedFiles(text));
        // The folder does not exist, so this save has to fail. Nothing is recorded for it.
        const Path path = mFolder / u"no folder/Film.ktproj";
        Demand(!ORX::ResultSucceeded(ioSlot.reel->project->Save(path, true, nullptr)), "a failure is told");
    }

    void Import(Slot& ioSlot, Dice& ioDice)
    {
        if (ioSlot.reel->GetShots().size() > 4) return;
        const Path path = ioDice.Of(std::vector(mFootage.begin(), mFootage.end()));
        ioSlot.reel->AddShot(MasterClipFactory::CreateMasterClip({MakeMedia(Describe(path))}, {}));
    }

    // The user takes a preview or a proxy for footage.
    void ImportOwnFile(Slot& ioSlot, Dice& ioDice)
    {
        std::vector<Path> paths;
        for (const Path& path : GetOwnFiles())
            if (path.starts_with(mFolder.GetPath())) paths.push_back(path);
        if (paths.empty()) return;
        const Path path = ioDice.Of(paths);
        // From here on the file counts as footage, so no later step may remove it, not even a
        // deletion by the user.
        mFootage.insert(path);
        ioSlot.reel->AddShot(MasterClipFactory::CreateMasterClip({MakeMedia(Describe(path))}, {}));
    }

    // Another program has written the footage anew.
    void Touch(Slot&, Dice& ioDice)
    {
        const Path path = ioDice.Of(std::vector(mFootage.begin(), mFootage.end()));
        ++mStates[path];
        MakeMediaInfo(Describe(path));
        for (const Slot& slot : mSlots) {
            if (!slot.reel) continue;
            // Several shots, also in different projects, may use the same file, so each of them is
            // updated and announced. This is why the step is marked as reaching all slots.
            for (const IMasterClipRef& shot : slot.reel->GetShots()) {
                const TestMediaInfoRef info(IMediaContentRef(PictureOf(shot))->GetMedia()->GetMediaInfo());
                if (info->file.path != path) continue;
                info->file.modificationState = Describe(path).modificationState;
                info->Announce(Deprecated::MediaInfoChangedMessage());
            }
        }
    }

    void Copy(Slot& ioSlot, Dice& ioDice)
    {
        // The clipboard belongs to the run and not to a slot, so the clip can outlive its project
        // and be pasted into another one.
        if (const IMasterClipRef shot = ChooseShot(ioSlot, ioDice)) mClipboard = shot->Clone();
    }
    void Paste(Slot& ioSlot, Dice&)
    {
        if (mClipboard) ioSlot.reel->AddShot(mClipboard->Clone());
    }

    void ChangeRate(Slot& ioSlot, Dice& ioDice)
    {
        const IMasterClipRef shot = ChooseShot(ioSlot, ioDice);
        if (!shot) return;
        const IMediaRef media = IMediaContentRef(PictureOf(shot))->GetMedia();
        IExecutorRef(ioSlot.reel->project)
            ->ExecuteAction(media->GetStream(MF::kMediaType_Video)
                                ->CreateOverrideFrameRateAction(ioDice.OneIn(2), kelmediatypes::kFrameRate_Film24));
    }

    void DeleteShot(Slot& ioSlot, Dice& ioDice)
    {
        if (const IMasterClipRef shot = ChooseShot(ioSlot, ioDice))
            IExecutorRef(ioSlot.reel->project)
                ->ExecuteAction(ioSlot.reel->project->CreateDeleteProjectItemsAction(
                    Select({IProjectItemRef(shot->GetOwner())}), true));
    }

    void Undo(Slot& ioSlot, Dice& ioDice)
    {
        const IExecutorRef history(ioSlot.reel->project);
        // Redoes in one of three cases if there is something to redo. In all others it undoes, and
        // with an empty history it does nothing.
        if (ioDice.OneIn(3) && history->CanRedo())
            history->Redo();
        else if (history->CanUndo())
            history->Undo();
    }

    void RenderPictures(Slot& ioSlot, Dice& ioDice)
    {
        if (ioSlot.reel->GetSequence()->GetEnd() == TickTime()) return;
        const IMediaRef preview = MakeOwnFile(mFolder / kPreviews, ioDice);
        ioSlot.reel->TakePictures(preview);
        // Without this, a later deletion of the unplayed preview would look like the loss of a
        // file that no project had.
        ioSlot.known.insert(preview->GetFilePath()); // though it plays nowhere unless a shot begins with it
    }

    void RenderSound(Slot& ioSlot, Dice&)
    {
        ioSlot.reel->RenderSound();
        Demand(ioSlot.reel->CountPendingSound() == 0, "all sound can be rendered");
    }

    void AttachProxy(Slot& ioSlot, Dice& ioDice)
    {
        const IMasterClipRef shot = ChooseShot(ioSlot, ioDice), other = ChooseShot(ioSlot, ioDice);
        if (!shot) return;
        // Testing one shot is enough: if the first choice found one, the second did too, though
        // perhaps the same. Sharing a proxy between shots checks that removing it from one does
        // not take it from the other.
        const IMediaRef existing = PictureOf(other)->GetProxyMedia();
        PictureOf(shot)->SetProxyMedia(existing && ioDice.OneIn(2) ? existing
                                                                   : MakeOwnFile(mFolder / kProxies, ioDice));
    }

    void DeleteProxy(Slot& ioSlot, Dice& ioDice)
    {
        if (const IMasterClipRef shot = ChooseShot(ioSlot, ioDice)) PictureOf(shot)->DeleteProxy();
    }

    void DeletePreviews(Slot& ioSlot, Dice& ioDice)
    {
        ioSlot.reel->project->DeletePreviewFiles(
            ioDice.Of({MF::kMediaType_Audio, MF::kMediaType_Video, kMediaType_Any}));
    }

    void DeleteWorkArea(Slot& ioSlot, Dice&)
    {
        const ISequenceRef sequence = ioSlot.reel->GetSequence();
        ioSlot.reel->project->DeleteWorkAreaPreviews({}, sequence->GetEnd(), sequence);
    }

    // Members are destroyed in reverse order, so the clipboard and the reels go before the folder
    // and the host that they use. The footage paths also need the folder to be constructed first.
    ProjectHost mHost;
    const TemporaryFolder mFolder;
    Paths mFootage{mFolder / u"1.avi", mFolder / u"2.avi"};
    Slot mSlots[3];
    IMasterClipRef mClipboard;
    // The map is sorted, so the same draw picks the same save when a list of seeds is played
    // again.
    std::map<Path, Paths> mSaves; // with what they name
    Paths mNamedByTexts;
    std::map<Path, ORX::UInt8> mStates; // of footage
    // The highest number given out, shared by both folders, so that the next one is unused in
    // either.
    int mMadeCount = 0;
    std::string mLog;
};

// An entry that stands twice is drawn twice as often. The seed is reduced by the table's size, so
// adding, removing or moving an entry changes what a known seed plays.
const std::vector<Run::Step> Run::kSteps = {
    {"create", &Run::Create, true},
    {"open", &Run::Open, true},
    {"open", &Run::Open, true},
    {"close", &Run::Close},
    {"save", &Run::Save},
    {"save", &Run::Save},
    {"save to a text, and in vain", &Run::SaveNowhere},
    {"import", &Run::Import},
    {"import", &Run::Import},
    {"import a preview or a proxy", &Run::ImportOwnFile},
    {"copy", &Run::Copy},
    {"paste", &Run::Paste},
    {"paste", &Run::Paste},
    {"change the rate", &Run::ChangeRate},
    {"touch footage", &Run::Touch, false, false, true},
    {"delete a shot", &Run::DeleteShot},
    {"undo", &Run::Undo},
    {"render pictures", &Run::RenderPictures},
    {"render pictures", &Run::RenderPictures},
    {"render sound", &Run::RenderSound},
    {"render sound", &Run::RenderSound},
    {"attach a proxy", &Run::AttachProxy},
    {"attach a proxy", &Run::AttachProxy},
    {"delete a proxy", &Run::DeleteProxy, false, true},
    {"delete previews", &Run::DeletePreviews, false, true},
    {"delete the previews of the work area", &Run::DeleteWorkArea, false, true},
};

std::optional<BrokenRule> Try(const std::vector<ORX::UInt32>& inSeeds)
{
    // Each attempt starts with a new folder and host, so attempts do not influence one another.
    // The run is declared outside the try block because the handlers still need its log.
    Run run;
    try {
        run.Play(inSeeds);
        return std::nullopt;
    } catch (const BrokenRule& broken) {
        return BrokenRule{broken.rule, broken.detail + run.Tell()};
    } catch (const std::exception& error) {
        return BrokenRule{"nothing throws", ' ' + ContractWatch::Explain(error) + run.Tell()};
    }
}

TEST(RandomFiles, AreKeptForWhoeverNeedsThem)
{
    const ContractWatch contracts;
    const ORX::UInt32 seed = GetSetting("VELMORA_RANDOM_SEED", 1);
    const ORX::UInt32 stepCount = GetSetting("VELMORA_RANDOM_STEPS", 200);
    Dice dice(seed);
    for (ORX::UInt32 made = 0; made < stepCount; made += kStepsPerRun) {
        std::vector<ORX::UInt32> seeds(kStepsPerRun);
        std::ranges::generate(seeds, [&] { return dice.Seed(); });
        const std::optional<BrokenRule> broken = Try(seeds);
        if (!broken) continue;
        // A shorter list counts only if it breaks the same rule, otherwise the search could drift
        // to a different failure than the one found.
        seeds = Shorten<ORX::UInt32>(seeds, [&](const auto& fewer) {
            const auto failure = Try(fewer);
            return failure && failure->rule == broken->rule;
        });
        // The shortened list is played once more for its own log. Should it pass this time, the
        // first failure is told instead. FAIL leaves the test, so later runs are not made.
        FAIL() << "This breaks the rule that " << broken->rule << ":" << Try(seeds).value_or(*broken).detail;
    }
}

} // namespace
} // namespace BE::Test
