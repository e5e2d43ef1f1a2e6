// The edits of a time line, each with its undo, in a document that delivers their messages.
#include <chrono>
#include <thread>

#include "BE/Core/BackendLock.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "Core/Transaction.h"
#include "Promise.h"
#include "Sequence/Action/RippleActions.h"
#include "Support/TestCutlists.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Support/Timeline.h"

namespace BE {
namespace {

using kelmediatypes::TickTime;

// Linked pairs of a second each, with spare media, on one video and one audio track.
struct Film : Test::MediaHost {
    // Lays the clips before the sequence joins the document, so they are no edits of it. A count
    // of 0 leaves the time line empty, for benchmarks that add the pairs themselves.
    explicit Film(int inCount)
    {
        if (inCount > 0) Test::LayClips(sequence, MakePairs(inCount), 0, 0);
        document->Add(sequence);
        // Stays at the bottom of the undo stack, as DoAndUndo takes back only the action it has
        // just executed.
        document->ExecuteAction(sequence->CreateSetInUseAction(true));
    }

    // Only builds the pairs, without laying them. The spare second at either end gives a trim or
    // slip media to move into.
    ITrackItemSelectionRef MakePairs(int inCount)
    {
        return scene.GetStage().Build({.count = inCount, .inPoint = 1, .tailHandle = 1});
    }

    // Finds clips by their place on the video track and adds the link of each, so the sound comes
    // along. The range must lie within the film, since the index is not checked.
    ITrackItemSelectionRef Select(int inFirst, int inCount) const
    {
        const ITrackItemSelectionRef selection = TrackItemSelectionFactory::CreateSelection();
        const std::vector<ClipTrackItemRef> clips = GetClipItems(sequence->GetTrackGroup(kMediaType_Video));
        for (int i = inFirst; i < inFirst + inCount; ++i) selection->AddLink(sequence->GetLink(clips[i], true));
        return selection;
    }

    // With inInsert the clips behind make room; without it, the new ones overwrite what lies
    // there.
    IActionRef Add(const ITrackItemSelectionRef& inClips, double inTime, bool inInsert) const
    {
        return editor->CreateAddItemsActionWithoutTargets(inClips, TickTime(inTime), 0, 0, inInsert, false, false,
                                                          kMediaType_Video);
    }

    // Leaves the film as it was, which lets a benchmark repeat its edit any number of times on the
    // same state.
    void DoAndUndo(const IActionRef& inAction) const
    {
        document->ExecuteAction(inAction);
        document->Undo();
    }

    Scene scene;
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    const SequenceRef sequence = Test::MakeEmptyTimeline(1);
    // Made from the sequence, so it must be declared after it.
    const ISequenceEditorRef editor{sequence};
};

template <int kCount>
void Overwrite(benchmark::State& ioState)
{
    Film film(kCount);
    const ITrackItemSelectionRef pair = film.scene.GetStage().Build(NewClips(1, 0.5));
    // The division is one of integers, so 10,000 pairs give the time 5,000.2. That lies inside a
    // pair and not on a cut, and the overwrite has to split what is there.
    for (auto _ : ioState) film.DoAndUndo(film.Add(pair, kCount / 2 + 0.2, false));
}
const Promise sOverwrite{"editor: overwrite in the middle of 10,000 pairs / 100", Overwrite<10000>, Overwrite<100>,
                         2.0};

template <int kCount>
void Razor(benchmark::State& ioState)
{
    const Film film(kCount);
    // Half a second into a pair, 5,000.5 for 10,000 pairs, since a razor on an existing cut would
    // have nothing to divide.
    for (auto _ : ioState) film.DoAndUndo(film.editor->CreateRazorAction(TickTime(kCount / 2 + 0.5), kMediaType_Video));
}
const Promise sRazor{"editor: razor in the middle of 10,000 pairs / 100", Razor<10000>, Razor<100>, 2.0};

template <int kCount>
void Trim(benchmark::State& ioState)
{
    const Film film(kCount);
    // Selected once, outside the loop. This relies on undo, which keeps the same clip items in the
    // sequence.
    const ITrackItemSelectionRef pair = film.Select(kCount / 2, 1);
    for (auto _ : ioState) film.DoAndUndo(film.editor->CreateTrimAction(pair, kHead, TickTime(0.5), {}));
}
const Promise sTrim{"editor: trim in the middle of 10,000 pairs / 100", Trim<10000>, Trim<100>, 1.3};

void InsertBefore5000(benchmark::State& ioState)
{
    // An insert at 0 moves every pair. With picture and sound these are 10,000 items, which is why
    // the other side sends 10,000 messages.
    Film film(5000);
    const ITrackItemSelectionRef pair = film.MakePairs(1);
    for (auto _ : ioState) film.DoAndUndo(film.Add(pair, 0, true));
}

struct TellAllAction {
    // Only a reference, and the step in Commit keeps it too. The vector must therefore live until
    // the last undo, not just until the action is done.
    const std::vector<TestNodeRef>& mNodes;

    void Commit(ITransaction& transaction) const
    {
        const auto tell = [&nodes = mNodes] {
            for (const TestNodeRef& node : nodes) node->SetValue(1);
        };
        // The same function serves for both directions, so an iteration with its undo sets 20,000
        // values.
        transaction.AddUndoable(tell, tell);
    }
};

void SendFrom10000(benchmark::State& ioState)
{
    const auto document = ORX::NewInstance<TestDocument>();
    std::vector<TestNodeRef> nodes(10000);
    for (TestNodeRef& node : nodes) document->Add(node = ORX::NewInstance<TestNode>());
    for (auto _ : ioState) {
        document->ExecuteAction(CreateAction(TellAllAction{nodes}));
        document->Undo();
    }
}
const Promise sInsert{"editor: insert before 5,000 pairs / 10,000 messages", InsertBefore5000, SendFrom10000, 0.5};

// Counts the undoable steps that the insert puts into a transaction, without timing anything or
// involving the document. A quotient of 1 means that the number does not depend on the clips that
// have to move.
double CountStepsOfInsert(int inCount)
{
    Film film(inCount);
    const auto transaction = ORX::NewInstance<Transaction>();
    transaction->AddAction(film.Add(film.MakePairs(1), 0, true));
    return double(transaction->GetUndoables().size());
}
const Promise sInsertSteps{"editor: steps of an insert before 10,000 pairs / 100",
                           [] { return CountStepsOfInsert(10000) / CountStepsOfInsert(100); }, 1.0};

// Each of these edits 10,000 pairs in an iteration, in edits of the given size.
template <int kCount>
void Repeat(benchmark::State& ioState, const Film& inFilm, const std::function<IActionRef()>& inCreate)
{
    // Edits of 100 pairs run 100 times in an iteration and an edit of 10,000 runs once, so the two
    // times compare directly. The action is created anew for each edit, and that is part of the
    // cost.
    for (auto _ : ioState)
        for (int pairs = 0; pairs < 10000; pairs += kCount) inFilm.DoAndUndo(inCreate());
}

template <int kCount>
void AddMany(benchmark::State& ioState)
{
    // Starts empty, so the undo of each edit leaves room for the next one at the same place.
    Film film(0);
    const ITrackItemSelectionRef pairs = film.MakePairs(kCount);
    Repeat<kCount>(ioState, film, [&] { return film.Add(pairs, 1, false); });
}
const Promise sAdd{"editor: add 10,000 pairs / 100, for each", AddMany<10000>, AddMany<100>, 3.0};

template <int kCount>
void MoveMany(benchmark::State& ioState)
{
    const Film film(kCount);
    const ITrackItemSelectionRef pairs = film.Select(0, kCount);
    Repeat<kCount>(ioState, film, [&] {
        // Half a second is less than a pair is long, so each pair comes to lie partly where its
        // neighbour was, and the edit must not take the moved ones for clips to overwrite.
        return film.editor->CreateMoveItemsAction(pairs, TickTime(0.5), 0, 0, false, false, false, false,
                                                  kMediaType_Video);
    });
}
const Promise sMove{"editor: move 10,000 pairs / 100, for each", MoveMany<10000>, MoveMany<100>, 3.0};

template <int kCount>
void RemoveMany(benchmark::State& ioState)
{
    const Film film(kCount);
    const ITrackItemSelectionRef pairs = film.Select(0, kCount);
    // The selection holds the whole film. It can serve again in the next edit because undo puts
    // the same items back.
    Repeat<kCount>(ioState, film, [&] { return film.editor->CreateRemoveItemsAction(pairs, false); });
}
// So many pairs no longer lie in the processor's cache. A quadratic cost would be 100.
const Promise sRemove{"editor: remove 10,000 pairs / 100, for each", RemoveMany<10000>, RemoveMany<100>, 3.0};

// With a dissolve at every other cut of the pictures.
template <int kCount>
void SlipRun(benchmark::State& ioState)
{
    const Film film(kCount);
    const std::vector<ClipTrackItemRef> clips = GetClipItems(film.sequence->GetTrackGroup(kMediaType_Video));
    // Steps by two so that no clip has a transition at both ends: the cuts are those between 1 and
    // 2, 3 and 4, and so on. With 100 pairs the last is between 97 and 98, which makes 49.
    for (int i = 1; i + 2 < kCount; i += 2) Test::LayTransition(film.sequence, clips[i], clips[i + 1]);
    const ITrackItemSelectionRef pairs = film.Select(0, kCount);
    Repeat<kCount>(ioState, film, [&] { return film.editor->CreateSlipAction(pairs, TickTime(0.2)); });
}
const Promise sSlip{"editor: slip a run of 1,000 pairs / 100, for each", SlipRun<1000>, SlipRun<100>, 1.5};

// A second that goes or comes after every 40th pair, all in one edit.
template <class Create>
void ChangePauses(benchmark::State& ioState, const Create& inCreate)
{
    const Film film(8000);
    const ICompoundActionRef changes = CreateCompoundAction();
    // Goes from the back to the front, 7,960 down to 40, which makes 199 changes. Each one shifts
    // all that follows it, so in the other order the later times would no longer meet the cuts
    // they were meant for.
    for (int second = 7960; second > 0; second -= 40) changes->AddAction(inCreate(film, TickTime(double(second))));
    // The changes are created once, before the clock runs, and the same compound action is
    // executed each time.
    for (auto _ : ioState) film.DoAndUndo(IActionRef(changes));
}
void TakeOutPauses(benchmark::State& ioState)
{
    ChangePauses(ioState, [](const Film& inFilm, const TickTime& inStart) {
        return inFilm.editor->CreateExtractAction(inStart, inStart + TickTime(1.0));
    });
}
// The yardstick: shifts at the same 199 places by the same second, but with no clips taken out.
void ShiftAsOften(benchmark::State& ioState)
{
    ChangePauses(ioState, [](const Film& inFilm, const TickTime& inStart) {
        return CreateAction(SequenceRippleAction{inFilm.sequence, inStart, TickTime(1.0)});
    });
}
const Promise sPauses{"editor: take 199 pauses out of 8,000 pairs / mere shifts", TakeOutPauses, ShiftAsOften, 2.0};

// By the clock, since an edit that waits takes no processor time; and with pauses, as users make them, or the edits
// would leave the guests no turn.
double EditBesideGuests()
{
    using Clock = std::chrono::steady_clock;
    const Film film(500);
    const auto edit = [&film] {
        Clock::duration sum{};
        for (int i = 0; i < 200; ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            const Clock::time_point start = Clock::now();
            film.DoAndUndo(film.editor->CreateRazorAction(TickTime(100.5), kMediaType_Video));
            // Only the edit is added up, including any wait for the lock; the pause before it is
            // not.
            sum += Clock::now() - start;
        }
        return double(sum.count());
    };
    // Must be measured before the guests start, as it is the divisor.
    const double alone = edit();

    const auto draw = [&film](std::stop_token inStop) {
        while (!inStop.stop_requested()) {
            // Taken anew for each cut list and released after it, so that an edit can come in
            // between two of them.
            const ORX::CriticalSectionLock lock(GetBackendLock());
            Test::TestCutlistFactory::BuildFromNothing(film.sequence->GetTrackGroup(kMediaType_Video));
        }
    };
    // Declared after the film that they use, so they end first: the destructor of a jthread asks
    // its thread to stop and waits for it. The result is computed before that, while all three
    // still run.
    const std::jthread guests[] = {std::jthread(draw), std::jthread(draw), std::jthread(draw)};
    return edit() / alone;
}
const Promise sGuests{"editor: edit beside three threads that make cut lists / alone", EditBesideGuests, 100.0};

} // namespace
} // namespace BE
