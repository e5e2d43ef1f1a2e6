// Opens whatever it is given as a project on both roads, works with it, saves it, and opens that again. ./fuzz runs it.
#include <iomanip>
#include <iostream>
#include <set>
#include <span>

#include "BE/Backend.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Media/Relinking.h"
#include "BE/Project/IProjectItemContainer.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Fuzz/DocumentMutator.h"
#include "ORX/ClassFactory.h"
#include "Support/DocumentTexts.h"
#include "Support/ProjectHost.h"

extern "C" std::size_t LLVMFuzzerMutate(std::uint8_t* ioData, std::size_t inSize, std::size_t inMaxSize);

namespace BE::Test {
namespace {

std::vector<std::string> sKeys;

void ReadKeys(const std::string& inDictionary)
{
    std::ifstream file(inDictionary);
    for (std::string key; file >> std::quoted(key);) sKeys.push_back(key);
}

// The seeds were written in a folder that is gone: all their footage is one file here, but for what is to be missing.
class FuzzHost : public ProjectHost {
public:
    FuzzHost()
    {
        DisableAsyncMediaRelinking(); // what an input does must not depend on time
        MakeMediaInfo({.path = u"/footage/take.avi"});
        host.provider->script = [](kelcore::UTF16String& ioPath) {
            if (!ioPath.starts_with(u"/lost")) ioPath = u"/footage/take.avi";
            return 0;
        };
    }

    // What opens can be saved, before and after it was worked with, and what was saved opens.
    void Try(const std::string& inText, Road inRoad) const
    {
        IProjectRef project;
        if (!Open(inText, inRoad, project)) return;
        Save(project);
        WorkWith(project);
        const std::string saved = Save(project);
        CloseProject(project);
        for (const Road road : kBothRoads) {
            Insist("opens again", Open(saved, road, project));
            Save(project);
            CloseProject(project);
        }
    }

private:
    bool Open(const std::string& inText, Road inRoad, IProjectRef& outProject) const
    {
        WriteWholeFile(mPath, ForRoad(inText, inRoad));
        if (!ORX::ResultSucceeded(GetBackend()->LoadProject(mPath, nullptr, outProject))) return false;
        PostLoad(outProject);
        return true;
    }

    std::string Save(const IProjectRef& inProject) const
    {
        Insist("is saved", ORX::ResultSucceeded(inProject->Save(mPath, true, nullptr)));
        return ReadWholeFile(mPath);
    }

    // Looks at each sequence, listens to it, cuts it, doubles its beginning, and takes the last of that back.
    void WorkWith(const IProjectRef& inProject) const
    {
        std::vector<ISequenceRef> sequences;
        inProject->GetSequences(sequences);
        for (const ISequenceRef& sequence : sequences) {
            const ITrackGroupRef pictures = sequence->GetTrackGroup(kMediaType_Video);
            const ITrackGroupRef sound = sequence->GetTrackGroup(kMediaType_Audio);
            Attempt("a cut list", [&] { MF::IRenderableCutlistProviderRef(pictures)->GetRenderableCutlist(true); });
            Attempt("sound", [&] { Listen(sound, kelmediatypes::TickTime(0.99), 1000); });
            Attempt("a razor", [&] {
                const ISequenceEditorRef editor(sequence);
                IExecutorRef(sequence)->ExecuteAction(
                    editor->CreateRazorAction(kelmediatypes::TickTime(0.5), kMediaType_Video));
            });
            Attempt("a paste", [&] { Paste(sequence); });
        }
        const IExecutorRef history(inProject);
        Attempt("undo", [&] { history->Undo(1); });
    }

    static void Paste(const ISequenceRef& inSequence)
    {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio}) {
            const ITrackGroupRef group = inSequence->GetTrackGroup(mediaType);
            for (std::size_t track = 0; group && track < group->GetClipTrackCount(); ++track) {
                const auto item = group->GetClipTrack(track)->GetItemAt(kTrackItemType_Clip, kelmediatypes::TickTime());
                if (item->GetType() != kTrackItemType_Empty) selection->AddItem(item);
            }
        }
        const ISequenceEditorRef editor(inSequence);
        IExecutorRef(inSequence)
            ->ExecuteAction(editor->CreateAddItemsActionWithoutTargets(
                editor->CopyExpandedSelection(selection)->DeepClone(), kelmediatypes::TickTime(1.0), 0, 0, true, false,
                false, kMediaType_Video));
    }

    // Damage may well lead to a refusal. Each reason is shown once.
    template <class Work>
    static void Attempt(const char* inWhat, const Work& inWork)
    {
        static std::set<std::string> sReasons;
        try {
            inWork();
        } catch (const std::bad_alloc&) {
            throw;
        } catch (const std::exception& error) {
            const std::string reason = std::string(inWhat) + " is refused: " + error.what();
            if (sReasons.insert(reason).second) std::cerr << reason << '\n';
        }
    }

    // An exception that gets out counts as a crash too.
    static void Insist(const char* inWhat, bool inIsTrue)
    {
        if (inIsTrue) return;
        std::cerr << "It never " << inWhat << ".\n";
        std::abort();
    }

    const kelcore::UTF16String mPath = folder / u"hostile.ktproj";
};

// Small files run faster, so beside the rich project there is one for each of its items alone.
void WriteSeeds(const std::string& inFolder)
{
    ProjectHost host;
    int count = 0;
    const auto write = [&](const IProjectRef& project) {
        project->Save(ORX::MakeString(inFolder + "/seed" + std::to_string(++count)), false, nullptr);
    };
    IProjectRef project = host.MakeFilm({.clipCount = 2});
    write(project);
    write(project = host.MakeRichProject());

    std::vector<IProjectItemRef> items;
    IProjectItemContainerRef(project->GetRootItem())->GetItems(items);
    for (const IProjectItemRef& kept : items) {
        const IProjectItemSelectionRef others(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
        for (const IProjectItemRef& item : items)
            if (item != kept) others->AddItem(item);
        IExecutorRef(project)->ExecuteAction(project->CreateDeleteProjectItemsAction(others, false));
        write(project);
        IExecutorRef(project)->Undo(1);
    }
    items.clear();
    CloseProject(project);
}

} // namespace
} // namespace BE::Test

using namespace BE::Test;

extern "C" int LLVMFuzzerInitialize(int* inCount, char*** inArguments)
{
    for (const std::string argument : std::span(*inArguments, *inCount)) {
        const std::string value = argument.substr(argument.find('=') + 1);
        if (argument.starts_with("-dict=")) ReadKeys(value);
        if (!argument.starts_with("--write-seeds=")) continue;
        WriteSeeds(value);
        std::exit(0);
    }
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* inData, std::size_t inSize)
{
    static const FuzzHost* const sHost = new FuzzHost; // the fuzzer ends the process whenever it likes
    for (const Road road : kBothRoads) sHost->Try({inData, inData + inSize}, road);
    return 0;
}

extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* ioData, std::size_t inSize, std::size_t inMaxSize,
                                               unsigned inSeed)
{
    if (inSeed % 16 == 0) return LLVMFuzzerMutate(ioData, inSize, inMaxSize);
    DocumentMutator mutator({reinterpret_cast<const char*>(ioData), inSize}, sKeys, inSeed);
    for (unsigned count = 1 + inSeed / 16 % 4; count > 0; --count) mutator.Mutate();
    return mutator.GetText().copy(reinterpret_cast<char*>(ioData), inMaxSize);
}
