/*
 * Times two kinds of work on the texts of a DVD menu: a round trip of the layout tree through XML,
 * and an undoable change of colour in a sequence with clips. Each has one body that takes a size,
 * and two thin functions that call it with a large and a small one. A promise pairs these two, so
 * its ratio tells how the cost grows and not how fast the machine is.
 */
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "Promise.h"
#include "Sequence/ClipTrack.h"
#include "Sequence/Sequence.h"
#include "Support/DocumentTexts.h"
#include "Support/FakeDiscHost.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Support/TestSequence.h"

namespace BE::Test {

namespace {

void StoreTexts(benchmark::State& ioState, int inItemCount)
{
    const MediaHost host;
    const IDVDLayoutTreeRef tree = DVDFactory::CreateDVDLayoutTree();
    const IDVDMenuRef menu = AddMenu(tree);
    // The total stays at 10,000 characters: one item gets them all, ten get 1,000 each. The count
    // must divide 10,000, or the integer division drops the rest and the two sides no longer store
    // the same amount.
    for (int i = 0; i < inItemCount; ++i)
        DataOf(AddItem(menu, DVDFactory::CreateDVDTextItem())).SetText(UTF16String(10000 / inItemCount, u'x'));
    for (auto _ : ioState) benchmark::DoNotOptimize(FromXML(ToXML(tree), Road::kStream));
}
void StoreOneLongText(benchmark::State& ioState) { StoreTexts(ioState, 1); }
void StoreTenTexts(benchmark::State& ioState) { StoreTexts(ioState, 10); }
const Promise sTexts{"write and read a menu text of 10,000 characters / ten of 1,000", StoreOneLongText, StoreTenTexts,
                     1.5};

void EditColor(benchmark::State& ioState, int inClipCount)
{
    const MediaHost host;
    const auto document = ORX::NewInstance<TestDocument>();
    const ISequenceRef sequence = MakeSequence();
    document->Add(INodePrivateRef(sequence));
    const ITrackGroupRef tracks = sequence->GetTrackGroup(kMediaType_Video);
    const IClipTrackRef track = TrackFactory::CreateVideoClipTrack(tracks->GetFrameRate());
    document->ExecuteAction(tracks->CreateAppendClipTrackAction(track));
    const auto source = MasterClipFactory::CreateMasterClip({MakeOfflineMedia()}, kelmediatypes::kTimeDisplay_Frames);
    for (int i = 0; i < inClipCount; ++i) {
        const ITrackItemRef item(TrackItemFactory::CreateClipTrackItem(source->CreateVideoChildClip(0), {}, {}, 0));
        // The end goes first, so the start finds a later end in place: for i = 3 the end moves to
        // 40, then the start to 30.
        TrackItemRef(item)->SetEnd(TickTime(10.0 * (i + 1)));
        TrackItemRef(item)->SetStart(TickTime(10.0 * i));
        // Without undo, so that laying the clips leaves nothing on the document's undo stack.
        ExecuteActionWithoutUndoOrNotification(ClipTrack::CreateAddItemAction(track, item));
    }

    const IDVDLayoutTreeRef tree = DVDFactory::CreateDVDLayoutTree();
    DataOf(AddItem(AddMenu(tree), DVDFactory::CreateDVDTextItem())).state.selectedCount = 5;
    SequenceRef(sequence)->SetDVDLayoutTree(tree);
    for (auto _ : ioState) {
        const ChangeDVDMenuItemTextColorAction edit(sequence, {0xFF}, kDVDMenuType_Main, 0, 0);
        document->ExecuteAction(ORX::NewInstance<HostAction>(edit));
        // Brings back the old colour, so each iteration makes the same change to the same state.
        document->Undo();
    }
    document->ClearUndoStack();
}
void EditColorAmong10000Clips(benchmark::State& ioState) { EditColor(ioState, 10000); }
void EditColorAmong10Clips(benchmark::State& ioState) { EditColor(ioState, 10); }
const Promise sColor{"colour a menu text and undo, in a sequence of 10,000 clips / of 10", EditColorAmong10000Clips,
                     EditColorAmong10Clips, 1.5};

} // namespace

} // namespace BE::Test
