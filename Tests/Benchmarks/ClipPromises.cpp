#include "BE/Clip/MasterClipFactory.h"
#include "Clip/IClipPrivate.h"
#include "Promise.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"

namespace BE {
namespace {

// One long recording in a document, to be cut many times.
struct Interview {
    Interview() { document->Add(INodePrivateRef(masterClip)); }
    ~Interview() { document->ClearUndoStack(); }

    IChildClipRef Cut() const
    {
        const IChildClipRef child = masterClip->CreateAudioChildClip(0, kelmediatypes::kFrameRate_Audio48000);
        IClipPrivateRef(child->GetClip())->SetInUse(true);
        return child;
    }

    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    const IMasterClipRef masterClip =
        MasterClipFactory::CreateMasterClip({Test::MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode);
};

void MakeAndRelease(benchmark::State& ioState, int inMasterClips, int inCutsOfEach)
{
    const Test::MediaHost host;
    const std::vector<Interview> interviews(inMasterClips);
    for (auto _ : ioState) {
        std::vector<IChildClipRef> cuts;
        for (const Interview& interview : interviews)
            for (int i = 0; i < inCutsOfEach; ++i) cuts.push_back(interview.Cut());
    }
}

// A thousand alone stay in the processor's cache, which makes each a third cheaper. So the first yardstick is ten times
// a thousand, and the second one watches over the tables that all master clips share.
const Promise sChildClips{"make and release 10,000 child clips of one master clip / of ten",
                          [](auto& state) { MakeAndRelease(state, 1, 10000); },
                          [](auto& state) { MakeAndRelease(state, 10, 1000); }, 1.2};
const Promise sManyChildClips{"make and release 100,000 child clips / 10,000",
                              [](auto& state) { MakeAndRelease(state, 1, 100000); },
                              [](auto& state) { MakeAndRelease(state, 1, 10000); }, 20.0};

// A mark is no matter of the cuts.
void SetInPoint(benchmark::State& ioState, int inCuts)
{
    const Test::MediaHost host;
    const Interview interview;
    for (int i = 0; i < inCuts; ++i) interview.document->Add(INodePrivateRef(interview.Cut()));
    for (auto _ : ioState)
        interview.document->ExecuteAction(
            interview.masterClip->CreateSetInPointAction(kMediaType_Any, kelmediatypes::TickTime(1.0)));
}
const Promise sInPoint{"set the in point of a master clip with 10,000 child clips / 10",
                       [](auto& state) { SetInPoint(state, 10000); }, [](auto& state) { SetInPoint(state, 10); }, 1.5};

} // namespace
} // namespace BE
