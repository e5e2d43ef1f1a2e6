#include "BE/Sequence/ITrackGroup.h"
#include "Sequence/TrackItemSelection.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Video30;

void CheckBounds(const ITrackItemSelectionRef& inSelection, double inEnd)
{
    const ITrackItemGroupRef group(inSelection);
    ORX_CHECK(group != NULL);
    ORX_CHECK(group->GetStart() == kelmediatypes::kTime_Zero);
    ORX_CHECK(group->GetEnd() == TickTime(inEnd));
    ORX_CHECK(group->ContainsMediaType(kMediaType_Video));
    ORX_CHECK(group->ContainsMediaType(kMediaType_Audio));
    ORX_CHECK(group->GetMinTrackIndex() == 0);
    ORX_CHECK(group->GetMaxTrackIndex(kMediaType_Video) == 0);
    ORX_CHECK(group->GetMaxTrackIndex(kMediaType_Audio) == 0);
}

} // namespace

ORX::TestSuite* SequenceCoreTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("core", "SequenceCoreTests", {
        {"SetSequenceName", [](Scene& s) {
            const ISequenceRef sequence = CreateSequence();
            const kelcore::UTF16String currentName = sequence->GetName();
            s.GetStage().Begin(sequence);
            s.GetStage().Perform("SetName", [&] { return sequence->CreateSetNameAction(u"SomethingElse"); }).Gives("");
            ORX_CHECK(sequence->GetName() == u"SomethingElse");
            s.Undo();
            ORX_CHECK(sequence->GetName() == currentName);
            s.Redo();
            ORX_CHECK(sequence->GetName() == u"SomethingElse");
        }},
        {"GetTrackGroup", [](Scene&) {
            const ISequenceRef sequence = CreateSequence();
            ORX_CHECK(IsStoredAndAnswers<ITrackGroup>(sequence->GetTrackGroup(kMediaType_Video)));
            ORX_CHECK(IsStoredAndAnswers<IAudioTrackGroup, IAudioRenderable>(sequence->GetTrackGroup(kMediaType_Audio)));
            ORX_CHECK(sequence->GetTrackGroup(kMediaType_Any) == NULL);
        }},
        {"GetCurrentSelection", [](Scene&) {
            const ITrackItemSelectionRef selection = CreateSequence()->GetTrackItemSelection();
            ORX_CHECK(ITrackItemGroupRef(selection) != NULL);
            ORX_CHECK(TrackItemGroupRef(selection) != NULL);
            ORX_CHECK(LinkContainerRef(selection) != NULL);
            ORX_CHECK(PersistentGroupContainerRef(selection) != NULL);
            ORX_CHECK(TrackItemSelectionRef(selection) != NULL);
        }},
        {"CreateSingleAVClipSelection", [](Scene&) {
            CheckBounds(CreateSingleAVClipSelection(TickTime(1.0), kFrameRate_Video30), 1);
        }},
        {"CreateMultipleAVClipSelection", [](Scene&) {
            CheckBounds(CreateMultipleAVClipSelection(5, TickTime(1.0), kFrameRate_Video30), 5);
        }},
    });
    // clang-format on
}

} // namespace BE
