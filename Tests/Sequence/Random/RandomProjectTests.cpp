// Random edits of a whole project: of its time lines, files, master clips and bins. Two rules judge them all: wherever
// the user goes in the history, the project is saved and shown as it was there; and when files that have failed or gone
// meanwhile are whole, it is the same again, and the same as one whose files never did. For a longer search:
//
//     VELMORA_RANDOM_SEED=7 VELMORA_RANDOM_EDITS=100000 SequenceTests --gtest_filter='RandomProjects.*'
#include <numeric>
#include <set>
#include <sstream>

#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Media/MediaFactory.h"
#include "Project/ProjectFixture.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Random/RandomEdits.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace BE::Test {
namespace {

using namespace kelmediatypes;
using Deprecated::IMediaRef;
using kelcore::utility::Guid;

// Seeds handed to one run. Steps that are refused or find nothing to do use up a seed but make no
// edit, so a run makes at most 40 edits, and the default goal of 150 takes at least four runs.
constexpr std::size_t kStepsPerRun = 40;

// One project together with the texts it was saved as since it was opened. mStates[n] belongs to
// the project with n edits in force, and mPosition is the n of now. Make, GoTo and Reopen keep
// both in step with the history, so an edit executed past them would spoil later comparisons. Two
// runs with the same seed must throw the same dice for their edits, because Try compares how they
// end.
class Run {
public:
    // Sets up the same project whether files will fail or not. Each sequence gets the master clip
    // made before it as its shot: the one with three tracks of a kind shows the one with two,
    // which shows the one with one, which shows a clip from the imported files. Hence a change to
    // that file can reach through every level.
    Run(ORX::UInt32 inSeed, bool inFilesFail) : mFilesFail(inFilesFail)
    {
        Dice dice(inSeed);
        mRate = dice.Of({kFrameRate_VideoPAL, kFrameRate_VideoPAL, kFrameRate_VideoNTSC});
        mPercentBetweenFrames = dice.Of({0, 10, 50});
        mFiles = ListFootage(mRate);
        for (const MediaFile& file : mFiles) Add(Import(file));
        IMasterClipRef shot = GetMasterClips().front();
        for (ORX::UInt64 trackCount = 1; trackCount <= 3; ++trackCount) shot = AddSequence(trackCount, shot);
        // It also fills mStates for the first time. The edits above went straight to the history
        // and were not recorded, so without this GoTo and Expect would index an empty list.
        Reopen(); // which completes the settings of a new project
    }
    ~Run() { CloseProject(mProject); }

    // Takes one seed per step, and each step has dice of its own. Leaving a seed out therefore
    // changes the project that later steps meet, but not the numbers they throw.
    void Play(const std::vector<ORX::UInt32>& inSeeds)
    {
        for (const ORX::UInt32 seed : inSeeds) {
            Dice dice(seed);
            const Step& step = dice.OneIn(3) ? kSteps.front() : dice.Of(kSteps); // cutting comes first
            // Failures get other dice, made from the inverted seed. If they threw those of the
            // step, the run with failing files would make different edits from the one without,
            // and the two could not be compared.
            if (mFilesFail) LetFilesFail(~seed);
            Tell(std::string("\n  ") + step.what);
            if (!Make(step, dice)) continue;
            // Taken from the history and not from mPosition, so no more is undone than the history
            // holds. It is at least 1, as an edit has just been made.
            const int reach = int(History()->GetUndoCount());
            // With five edits in force and a throw of 3 this goes to state 2, and the next line
            // usually returns to state 5. Where it does not, the next edit is made at state 2 and
            // starts another branch.
            GoTo(mPosition - std::size_t(dice.From(1, dice.OneIn(3) ? reach : 1)));
            if (!dice.OneIn(10)) GoTo(mStates.size() - 1);
        }
    }

    // The project as it is, without its edits, and opened again.
    std::string Describe()
    {
        // Make ends every step by bringing the files back, so they are whole here. The text has
        // three parts: the project where the last jump left it, at the oldest point the history
        // reaches, and at the newest point after saving and loading. Reopen comes last because it
        // throws the recorded states away.
        std::string text = ListValues();
        GoTo(mPosition - History()->GetUndoCount());
        text += ListValues();
        GoTo(mStates.size() - 1);
        Reopen();
        return text + ListValues();
    }

    // Pairs lines by their number and does not look for a new match, so one inserted line makes
    // those after it differ too. It stops after 12 differences or at the end of the shorter text.
    // The heading is the last expected line with a single tab before its tag, and is printed only
    // above the first difference.
    static std::string Compare(const std::string& inExpected, const std::string& inActual)
    {
        std::istringstream expected(inExpected), actual(inActual);
        std::string text, object, was, is;
        for (int count = 0; count < 12 && std::getline(expected, was) && std::getline(actual, is);) {
            if (was.starts_with("\t<")) object = was;
            if (was == is) continue;
            text += (count++ == 0 ? "\n" + object : "") + "\n  was " + was + "\n   is " + is;
        }
        return text;
    }

    ORX::UInt32 GetEditCount() const { return mEditCount; }
    const std::string& GetStory() const { return mStory; }

private:
    // A plan can end in three ways: with an action, which Make executes; with none; or with an
    // exception, which Make tells as a refusal. After the last two the project must be as it was.
    struct Step {
        const char* what;
        IActionRef (Run::*plan)(Dice& ioDice); // answers none when there is nothing to undo
    };
    static const std::vector<Step> kSteps;

    // Asked of mProject at each call, because Reopen puts another project there and a kept
    // executor would belong to the closed one.
    IExecutorRef History() const { return IExecutorRef(mProject); }
    void Tell(const std::string& inWords) { mStory += inWords; }

    // The rule

    void Expect(const std::string& inText, const char* inRule) const
    {
        // Without failing files Save answers an empty text and mStates holds only empty ones, so
        // there would be nothing to compare.
        if (!mFilesFail) return;
        if (const std::string text = Save(); text != inText) throw BrokenRule{inRule, Compare(inText, text)};
        for (const ISequenceRef& sequence : GetSequences()) {
            const ITrackGroupRef pictures = sequence->GetTrackGroup(kMediaType_Video);
            // The saved text is not enough: a cut list kept from before a jump or a failure could
            // be stale while the text is right. So the kept one is compared by ID with one built
            // from the same tracks just now.
            const auto kept = MF::IRenderableCutlistProviderRef(pictures)->GetRenderableCutlist(true);
            Demand(kept->GetID() == TestCutlistFactory::BuildFromNothing(pictures)->GetID(),
                   "a kept cut list equals a new one");
        }
    }

    // Without the counters of IDs, and counts that nobody reads.
    static bool IsStamp(const std::string& inLine)
    {
        // The first entry has no closing bracket, so it matches every tag whose name begins that
        // way. The search covers the whole line, whatever its indentation.
        constexpr std::string_view kStamps[] = {"<Next", "<LinkRefCount>", "<GroupRefCount>"};
        return std::ranges::any_of(kStamps, [&](const auto& stamp) { return inLine.find(stamp) != inLine.npos; });
    }

    // All values, sorted: a file has its objects in the order of their IDs, and each project has others.
    std::string ListValues() const
    {
        // A multiset, so that a value found twice in one project and once in the other still
        // counts as a difference. As the lines are sorted, two objects that exchange equal kinds
        // of values go unnoticed.
        std::multiset<std::string> values;
        std::istringstream lines(TextOf(mProject));
        // Left out is what differs between two projects made alike: references to objects, time
        // stamps, and lines with four or more hyphens, which is how many the usual text of a GUID
        // has.
        for (std::string line; std::getline(lines, line);)
            if (!IsStamp(line) && line.find(" Object") == line.npos && line.find("<Timestamp>") == line.npos &&
                std::ranges::count(line, '-') < 4)
                values.insert(line + '\n');
        return std::accumulate(values.begin(), values.end(), std::string());
    }

    // Keeps the order of lines and the IDs, unlike ListValues, because its texts are compared only
    // within one opened project, where undo and redo have to restore those as well.
    std::string Save() const
    {
        if (!mFilesFail) return {}; // that film only shows how the other one has to end
        std::string text;
        std::istringstream lines(TextOf(mProject));
        for (std::string line; std::getline(lines, line);)
            if (!IsStamp(line)) text += line + '\n';
        return text;
    }

    // Whether there is something to undo.
    bool Make(const Step& inStep, Dice& ioDice)
    {
        bool isMade = false;
        try {
            if (const IActionRef edit = std::invoke(inStep.plan, *this, ioDice)) {
                History()->ExecuteAction(edit);
                isMade = true;
            }
        } catch (const std::exception& error) {
            Tell(", refused: " + ContractWatch::Explain(error));
        }
        // Done before any text is taken, whether the edit was made or refused, since the entries
        // of mStates describe the project with whole files.
        BringFilesBack();
        if (!isMade) {
            Expect(mStates[mPosition], "an edit that throws changes nothing");
            return false;
        }
        ++mEditCount;
        // Drops the states of edits that were undone before this one. With states 0 to 3 and the
        // project at 1, mPosition becomes 2, states 0 and 1 stay, and the new text becomes number
        // 2.
        mStates.resize(++mPosition);
        mStates.push_back(Save());
        return true;
    }

    // Positions are unsigned, so the direction is settled before subtracting. Going to the present
    // position is allowed and redoes zero edits; Describe does so when there is nothing to undo.
    void GoTo(std::size_t inPosition)
    {
        Tell("\n    from " + std::to_string(mPosition) + " to " + std::to_string(inPosition));
        if (inPosition < mPosition)
            History()->Undo(ORX::UInt32(mPosition - inPosition));
        else
            History()->Redo(ORX::UInt32(inPosition - mPosition));
        mPosition = inPosition;
        Expect(mStates[mPosition], "a jump leads to what was there");
    }

    // What there is

    template <class T> static T Choose(const std::vector<T>& inList, Dice& ioDice)
    {
        // Plans run inside the try block of Make, so an empty list merely refuses the step.
        // LetFilesFail runs outside it and therefore looks for an empty list itself.
        if (inList.empty()) throw std::runtime_error("there is none");
        return ioDice.Of(inList);
    }

    std::vector<ISequenceRef> GetSequences() const
    {
        std::vector<ISequenceRef> sequences;
        mProject->GetSequences(sequences);
        return sequences;
    }

    // The root bin is the first.
    Items GetBins() const
    {
        Items bins{mProject->GetRootItem()};
        // The list grows while it is walked, which is how bins within bins are found. An index and
        // a fresh size are needed, as push_back may invalidate iterators.
        for (std::size_t i = 0; i < bins.size(); ++i)
            for (const IProjectItemRef& item : ItemsOf(bins[i]))
                if (item->GetType() == kProjectItemType_Bin) bins.push_back(item);
        return bins;
    }

    // Lists what bins contain, so the root bin is not among the results. Steps that delete, move,
    // copy or rename cannot pick it, although GetBins offers it as a place to put things.
    Items GetItems(ProjectItemType inType) const
    {
        Items items;
        for (const IProjectItemRef& bin : GetBins())
            for (const IProjectItemRef& item : ItemsOf(bin))
                if (item->GetType() == inType) items.push_back(item);
        return items;
    }
    IProjectItemRef ChooseItem(Dice& ioDice) const
    {
        return Choose(GetItems(ioDice.OneIn(3) ? kProjectItemType_Bin : kProjectItemType_Clip), ioDice);
    }
    IProjectItemSelectionRef ChooseItems(Dice& ioDice) const
    {
        // The same item may come up twice and is then selected once. A bin may also be selected
        // together with something inside it.
        const IProjectItemRef first = ChooseItem(ioDice), second = ChooseItem(ioDice);
        return first == second ? Select({first}) : Select({first, second});
    }

    std::vector<IMasterClipRef> GetMasterClips() const
    {
        std::vector<IMasterClipRef> masterClips;
        for (const IProjectItemRef& item : GetItems(kProjectItemType_Clip)) masterClips.push_back(MasterClipOf(item));
        return masterClips;
    }

    // Goes by clips, so a media that several clips play is listed several times and is chosen more
    // often. Clips that show a sequence have no media content and are passed over.
    std::vector<IMediaRef> GetMedia() const
    {
        std::vector<IMediaRef> media;
        for (const IMasterClipRef& masterClip : GetMasterClips())
            for (const Guid& type : {kMediaType_Video, kMediaType_Audio})
                for (ORX::UInt32 i = 0; i < masterClip->GetClipCount(type); ++i)
                    if (const IMediaContentRef content{masterClip->GetClip(type, i)->GetContent()})
                        media.push_back(content->GetMedia());
        return media;
    }
    IMediaRef ChooseMedia(Dice& ioDice) const { return Choose(GetMedia(), ioDice); }

    // A cut on a time line. Nested sequences come to hand first.
    IClipRef ChooseCut(Dice& ioDice) const
    {
        std::vector<IClipRef> cuts;
        for (const ISequenceRef& sequence : GetSequences())
            for (const ClipTrackRef& track : GetAllTracks(*SequenceRef(sequence)))
                for (TrackItem* const item : track->GetClipItemTrack().GetStoredItems()) {
                    const IClipRef cut = ClipTrack::AsClip(item).GetClip();
                    // A cut that shows a sequence is entered four times. Next to four ordinary
                    // cuts it holds 4 of 8 places instead of 1 of 5.
                    cuts.insert(cuts.end(), ISequenceContentRef(cut->GetContent()) ? 4 : 1, cut);
                }
        return Choose(cuts, ioDice);
    }

    // Up to 100 frames of the project's rate, which at the 25 frames a second of PAL is at most
    // four seconds.
    TickTime ChooseTime(Dice& ioDice) const { return TickTime(ioDice.From(0, 100), mRate); }

    // What befalls files

    // Then all may be away until the next edit is made.
    void LetFilesFail(ORX::UInt32 inSeed)
    {
        Dice dice(inSeed);
        const std::vector<IMediaRef> all = GetMedia();
        const TestMediaInfoRef info = all.empty() ? nullptr : InfoOf(dice.Of(all));
        if (!info) return;
        const MediaFile whole = info->file;
        for (int words = dice.From(1, 3); words > 0; --words) {
            Fail(*info, dice);
            // The text is dropped. What matters is that saving while a file is broken leaves no
            // trace, which the comparison after the loop would show.
            if (dice.OneIn(4)) Save();
            // Put back without a message, so that the next failure starts from a whole file while
            // the project has last heard of a broken one. Only the message after the loop tells it
            // of the recovery. The countdown is no part of the file's description and has to be
            // reset separately.
            info->file = whole;
            info->callsUntilFailure = -1;
        }
        info->Announce(Deprecated::MediaInfoChangedMessage());
        Expect(mStates[mPosition], "a project is whole as soon as its files are");
        if (dice.OneIn(2)) TakeFilesAway();
    }

    // The edit that follows is planned and executed while the files are gone, and must still come
    // out as in the run that has them. All the information is collected before the first message
    // goes out.
    void TakeFilesAway()
    {
        Tell("\n  without files");
        for (const IMediaRef& media : GetMedia())
            if (const TestMediaInfoRef info = InfoOf(media)) mAway.push_back(info);
        for (const TestMediaInfoRef& info : mAway) {
            info->file.canBeCopied = false; // whatever is copied waits for the same information
            info->Announce(Deprecated::MediaInfoDeletedMessage());
        }
    }
    void BringFilesBack()
    {
        // The exchange empties mAway first, so a call with nothing away does nothing, and Make can
        // call this after every step.
        for (const TestMediaInfoRef& info : std::exchange(mAway, {})) {
            info->file.canBeCopied = true;
            info->Announce(Deprecated::MediaInfoChangedMessage());
        }
    }

    // Breaks one thing and announces it. The eighth failure changes no value: it reports the file
    // as deleted and returns before the message of a change. The seventh leaves a file without
    // sound as it is, but still announces a change.
    void Fail(TestMediaInfo& ioFile, Dice& ioDice)
    {
        const int failure = ioDice.From(1, 8);
        Tell("\n  failure " + std::to_string(failure) + " of " + ORX::MakeStdString(ioFile.file.path));
        switch (failure) {
        case 1: ioFile.file.audio = kNone; break;
        case 2: ioFile.file.video = kNone; break;
        case 3: ioFile.file.duration = kTime_Invalid; break;
        case 4: ioFile.file.hasSoundThatOpens = false; break;
        case 5: ioFile.file.modificationState = {2}; break;
        case 6: ioFile.callsUntilFailure = ioDice.From(0, 5); break;
        case 7:
            if (ioFile.file.audio) ioFile.file.audio->channelType = MF::kAudioChannelType_Mono;
            break;
        default: return ioFile.Announce(Deprecated::MediaInfoDeletedMessage());
        }
        ioFile.Announce(Deprecated::MediaInfoChangedMessage());
    }

    // Edits of bins

    static IMasterClipRef Import(const MediaFile& inFile)
    {
        // One information serves the media of all streams, so a failure of the file strikes them
        // together. A file with two audio streams gives two media, numbers 0 and 1, in one master
        // clip.
        const TestMediaInfoRef info = MakeMediaInfo(inFile);
        std::vector<IMediaRef> media(inFile.audioStreamCount);
        for (std::size_t stream = 0; stream < media.size(); ++stream)
            Deprecated::MediaFactory::CreateFileMedia(info, {}, {}, {}, false, false, Deprecated::kAllAudioChannels,
                                                      stream, media[stream]);
        return MasterClipFactory::CreateMasterClip(media, {});
    }
    IActionRef CreateAdd(const IProjectItemRef& inItem, Dice& ioDice) const
    {
        return mProject->CreateAddProjectItemsAction(Select({inItem}), Choose(GetBins(), ioDice));
    }
    void Add(const IMasterClipRef& inMasterClip) const
    {
        AddToProject(mProject, ProjectItemFactory::CreateClipProjectItem(inMasterClip));
    }

    IMasterClipRef AddSequence(ORX::UInt64 inTrackCount, const IMasterClipRef& inShot) const
    {
        const ISequenceRef sequence = SequenceTestUtils::CreateSequence(mRate);
        SequenceTestUtils::CreateClipTracks(ISequenceEditorRef(sequence), kMediaType_Video, inTrackCount, mRate);
        SequenceTestUtils::CreateClipTracks(ISequenceEditorRef(sequence), kMediaType_Audio, inTrackCount,
                                            kFrameRate_Audio48000);
        const IMasterClipRef masterClip = MasterClipFactory::CreateMasterClip(sequence, mHost.sourceFactory);
        Add(masterClip);
        History()->ExecuteAction(ISequenceEditorRef(sequence)->CreateAddItemsActionWithoutTargets(
            TrackItemSelectionFactory::CreateSelection(inShot, mRate, mHost.sourceFactory, false), {}, 0, 0, false,
            false, false, kMediaType_Video));
        return masterClip;
    }

    IActionRef AddBin(Dice& ioDice) { return CreateAdd(ProjectItemFactory::CreateBinProjectItem(u"Bin"), ioDice); }
    IActionRef AddFootage(Dice& ioDice)
    {
        const IMasterClipRef footage = Import(mFiles[ioDice.Seed() % mFiles.size()]);
        return CreateAdd(ProjectItemFactory::CreateClipProjectItem(footage), ioDice);
    }
    IActionRef AddCopy(Dice& ioDice) { return CreateAdd(ChooseItem(ioDice)->Clone(), ioDice); }
    IActionRef DeleteItems(Dice& ioDice)
    {
        const bool deletesCuts = ioDice.OneIn(2);
        return mProject->CreateDeleteProjectItemsAction(ChooseItems(ioDice), deletesCuts);
    }
    IActionRef MoveItems(Dice& ioDice)
    {
        // Chosen in a statement of its own. C++ leaves the order of evaluating arguments open, and
        // if both choices were arguments, the same seed could pick differently with another
        // compiler.
        const IProjectItemSelectionRef items = ChooseItems(ioDice);
        return mProject->CreateMoveProjectItemsAction(items, Choose(GetBins(), ioDice));
    }
    IActionRef RenameItem(Dice& ioDice)
    {
        // One of the names is that of every bin AddBin makes, so items with equal names do occur.
        return IProjectItemActionsRef(ChooseItem(ioDice))
            ->CreateRenameItemAction(ioDice.Of({u"Harbour", u"Bin", u"Night"}));
    }

    // Edits of files

    IActionRef LinkMedia(Dice& ioDice)
    {
        const MediaFile& file = mFiles[ioDice.Seed() % mFiles.size()];
        Tell(" to " + ORX::MakeStdString(file.path));
        return ChooseMedia(ioDice)->CreateSetMediaInfoAction(MakeMediaInfo(file), mRate);
    }
    IActionRef TakeMediaOffline(Dice& ioDice) // or tell its length when it is
    {
        const IMediaRef media = ChooseMedia(ioDice);
        if (media->GetOfflineReason() == kMediaOffline_UserRequest)
            return media->CreateSetDurationAction(ChooseTime(ioDice));
        return media->CreateSetOfflineAction(kMediaOffline_UserRequest);
    }
    IActionRef OverrideRate(Dice& ioDice)
    {
        const IMediaRef media = ChooseMedia(ioDice);
        // The dice are thrown only for a media with video. If it answered differently while its
        // file is away, the later throws of this step would shift and the two runs would part.
        const bool isVideo = media->HasStreams(kMediaType_Video) && ioDice.OneIn(2);
        const FrameRate rate = isVideo ? ioDice.Of({kFrameRate_Film24, kFrameRate_VideoPAL, kFrameRate_VideoNTSC})
                                       : ioDice.Of({kFrameRate_Audio44100, kFrameRate_Audio96000});
        const auto stream = media->GetStream(isVideo ? kMediaType_Video : kMediaType_Audio);
        return stream ? stream->CreateOverrideFrameRateAction(!ioDice.OneIn(4), rate) : nullptr;
    }
    IActionRef SetStart(Dice& ioDice) { return ChooseMedia(ioDice)->CreateSetStartAction(ChooseTime(ioDice)); }
    IActionRef SetImporterPrefs(Dice& ioDice)
    {
        return ChooseMedia(ioDice)->CreateSetImporterPrefsAction(MF::BinaryData(ORX::UInt32(ioDice.From(0, 2))));
    }

    // Edits of master clips

    IActionRef SetBoundaries(Dice& ioDice)
    {
        // The end is counted from the start, so it cannot lie before it: throws of 30 and 50 give
        // frames 30 to 80. A second throw of 0 gives an empty range.
        const TickTime start = ChooseTime(ioDice), end = start + ChooseTime(ioDice);
        return Choose(GetMasterClips(), ioDice)->CreateSetBoundariesAction(start, end);
    }
    IActionRef SetPoint(Dice& ioDice)
    {
        const IMasterClipRef masterClip = Choose(GetMasterClips(), ioDice);
        const Guid type = ioDice.Of({kMediaType_Any, kMediaType_Video, kMediaType_Audio});
        // Each point is set without regard to the other, so an out point at frame 10 may be tried
        // where the in point is at 60.
        switch (ioDice.From(1, 4)) {
        case 1: return masterClip->CreateClearInPointAction(type);
        case 2: return masterClip->CreateClearOutPointAction(type);
        case 3: return masterClip->CreateSetOutPointAction(type, ChooseTime(ioDice));
        default: return masterClip->CreateSetInPointAction(type, ChooseTime(ioDice));
        }
    }
    IActionRef SetChannelGroups(Dice& ioDice)
    {
        const IMasterClipRef masterClip = Choose(GetMasterClips(), ioDice);
        ClipChannelGroups groups(std::size_t(ioDice.From(1, 3)), {{}, MF::kAudioChannelType_Stereo});
        for (ClipChannelVector& group : groups)
            for (int i = 0; i < 2; ++i) {
                // The lowest throw, -1, is the index of no clip, and the only one possible for a
                // master clip without sound. The channel beside it is 0 or 1 whatever the clip
                // has, so groups may name channels that do not exist.
                const int clip = ioDice.From(-1, int(masterClip->GetClipCount(kMediaType_Audio)) - 1);
                group.mChannels.push_back({clip, ORX::UInt64(ioDice.From(0, 1))});
            }
        return masterClip->CreateSetAudioClipChannelGroupsAction(groups);
    }

    // Edits of time lines

    IActionRef EditTimeLine(Dice& ioDice)
    {
        const std::vector<ISequenceRef> sequences = GetSequences();
        const ISequenceRef sequence = Choose(sequences, ioDice);
        CuttingRoom room;
        room.sequence = SequenceRef(sequence);
        room.nested = SequenceRef(sequences.front());
        room.percentBetweenFrames = mPercentBetweenFrames;
        room.painter.SetRates(mRate, kFrameRate_Audio48000);
        for (const IMasterClipRef& masterClip : GetMasterClips()) {
            const ISequenceRef shown = MasterClipUtils::GetSequence(masterClip);
            // A sequence may only receive sequences with lower IDs. Number 7 can show 3 and 5, but
            // neither itself nor 9, so nesting cannot become circular.
            if (!shown || shown->GetID() < sequence->GetID()) room.sources.push_back(masterClip);
        }
        if (room.sources.empty()) return {};
        const PlannedEdit edit = PlanEdit(room, ChooseEditKind(ioDice, ioDice.OneIn(4)), ioDice);
        Tell(' ' + std::to_string(sequence->GetID()) + ": " + edit.text);
        // The action is created while the room, which PlanEdit received by reference, still
        // exists. The plan's own judge is not asked, as Make and GoTo apply the rules of this
        // test.
        return edit.create ? edit.create() : nullptr;
    }
    IActionRef ReverseCut(Dice& ioDice)
    {
        const IClipRef cut = ChooseCut(ioDice);
        return cut->CreateSetPlayBackwardsAction(!cut->GetPlayBackwards());
    }
    IActionRef RampCut(Dice& ioDice)
    {
        const IComponentParamEditorRef curve(ChooseCut(ioDice)->GetTimeRemapping()->GetSpeedParam());
        MF::Keyframe<double> keyframe;
        keyframe.SetPosition(ChooseTime(ioDice));
        // A length in seconds serves as the speed: 50 frames at 25 a second give 2.0, and 0 frames
        // give a speed of zero.
        keyframe.SetValue(ChooseTime(ioDice).ToSeconds());
        return curve->CreateAddKeyframeAction(keyframe);
    }
    IActionRef ChangeChannel(Dice& ioDice)
    {
        const IClipRef cut = ChooseCut(ioDice);
        const ORX::UInt64 source = ioDice.Seed() % 2, channel = ioDice.Seed() % 2;
        if (cut->GetMediaType() != kMediaType_Audio) return {};
        return IAudioClipRef(cut)->CreateAssignSecondaryContentAction(cut->GetContent(), source, channel);
    }

    // What was looked for and repaired then is no matter of undo.
    IActionRef SaveAndOpen(Dice&) { return Reopen(), nullptr; }

    // Everything fetched from the old project has to be fetched again, as mProject is now another
    // object. The list of states starts anew with the loaded project as number 0, so no later jump
    // reaches behind this point.
    void Reopen()
    {
        const kelcore::UTF16String path = mHost.folder / u"Film.ktproj";
        Demand(ORX::ResultSucceeded(mProject->Save(path, true, nullptr)), "a project can be saved");
        CloseProject(mProject);
        Demand(ORX::ResultSucceeded(GetBackend()->LoadProject(path, nullptr, mProject)), "a project can be opened");
        const auto status = mHost.PostLoad(mProject);
        for (const IMediaRef& media : status->missingMedia) AwaitRelink(media);
        DeliverAll();
        mStates = {Save()};
        mPosition = 0;
    }

    const bool mFilesFail;
    std::vector<TestMediaInfoRef> mAway;
    // Declared before the project, so it is constructed earlier and destroyed later.
    const ProjectHost mHost;
    IProjectRef mProject = MakeProject();
    FrameRate mRate;
    int mPercentBetweenFrames = 0;
    std::vector<MediaFile> mFiles;
    std::vector<std::string> mStates; // since the project was opened
    std::size_t mPosition = 0;
    // Counts edits made, even if they are undone later. Unlike mPosition it goes on through
    // Reopen.
    ORX::UInt32 mEditCount = 0;
    std::string mStory;
};

// The first entry has a special part: Play takes it outright in some steps and may also draw it
// from the list. Adding or moving entries changes what a given seed plays.
const std::vector<Run::Step> Run::kSteps = {
    {"edit a time line", &Run::EditTimeLine},
    {"reverse a cut", &Run::ReverseCut},
    {"ramp a cut", &Run::RampCut},
    {"change a channel of a cut", &Run::ChangeChannel},
    {"link a media", &Run::LinkMedia},
    {"override a rate", &Run::OverrideRate},
    {"take a media offline", &Run::TakeMediaOffline},
    {"set the start of a media", &Run::SetStart},
    {"set importer preferences", &Run::SetImporterPrefs},
    {"set boundaries", &Run::SetBoundaries},
    {"set a point of a master clip", &Run::SetPoint},
    {"set channel groups", &Run::SetChannelGroups},
    {"add a bin", &Run::AddBin},
    {"add footage", &Run::AddFootage},
    {"add a copy", &Run::AddCopy},
    {"delete items", &Run::DeleteItems},
    {"move items", &Run::MoveItems},
    {"rename an item", &Run::RenameItem},
    {"save and open", &Run::SaveAndOpen},
};

// Plays the steps on two projects. The files of the second one come and go.
std::optional<BrokenRule> Try(ORX::UInt32 inSeed, const std::vector<ORX::UInt32>& inSteps, ORX::UInt32& ioEditCount)
{
    std::string undisturbed;
    // The run without failures has to come first, because its text is what the other is measured
    // by. Its own comparison is with itself. Each project is closed at the end of its turn, before
    // the next is made.
    for (const bool filesFail : {false, true}) {
        Run run(inSeed, filesFail);
        try {
            run.Play(inSteps);
            const std::string text = run.Describe();
            if (!filesFail) undisturbed = text;
            Demand(text == undisturbed, "files that come and go leave the same film", Run::Compare(undisturbed, text));
        } catch (const BrokenRule& rule) {
            return BrokenRule{rule.rule, run.GetStory() + rule.detail};
        } catch (const std::exception& error) {
            return BrokenRule{"nothing else throws", run.GetStory() + "\n  " + ContractWatch::Explain(error)};
        }
        // Only the second run counts, so that a step played twice is one edit. A run that breaks a
        // rule has returned by now and adds nothing.
        if (filesFail) ioEditCount += run.GetEditCount();
    }
    return std::nullopt;
}

TEST(RandomProjects, AreWhereverOneGoesAsTheyWereThere)
{
    const ContractWatch contracts;
    const ORX::UInt32 firstSeed = GetSetting("VELMORA_RANDOM_SEED", 1);
    const ORX::UInt32 editCount = GetSetting("VELMORA_RANDOM_EDITS", 150);
    std::map<std::string, int> brokenRules;
    ORX::UInt32 seed = firstSeed, made = 0, unused = 0;
    // The second condition ends the search when runs keep breaking rules or making nothing, since
    // made then stands still. The goal is checked between runs, so the last one may exceed it.
    for (; made < editCount && seed - firstSeed < editCount; ++seed) {
        // Inverted, because Run throws dice with the plain seed to set up its project, and the
        // steps should not repeat those throws.
        Dice dice(~seed);
        std::vector<ORX::UInt32> steps(kStepsPerRun);
        std::ranges::generate(steps, [&] { return dice.Seed(); });
        const std::optional<BrokenRule> broken = Try(seed, steps, made);
        // Only the first run to break a rule is shortened and told in full; later ones are merely
        // counted for the summary.
        if (!broken || ++brokenRules[broken->rule] > 1) continue;
        steps = Shorten<ORX::UInt32>(steps, [&](const auto& fewer) {
            const auto failure = Try(seed, fewer, unused);
            // Fewer steps may break a different rule. Such a result is turned down, so the
            // shortened story still shows the failure that was found.
            return failure && failure->rule == broken->rule;
        });
        ADD_FAILURE() << "Seed " << seed << " breaks the rule that " << broken->rule << ":"
                      << Try(seed, steps, unused).value_or(*broken).detail;
    }
    for (const auto& [rule, count] : brokenRules) ADD_FAILURE() << count << " runs break the rule that " << rule;
    std::cout << "Seeds " << firstSeed << " to " << seed - 1 << ": " << made << " edits made\n";
}

} // namespace
} // namespace BE::Test
