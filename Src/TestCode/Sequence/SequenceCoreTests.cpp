/*
 * Checks the sequence object and the builders that other suites start from. Some cases ask which
 * interfaces the sequence, its track groups and its selection answer; others copy a sequence or
 * rename it through undo and redo. The last ones pin down the pictures of filled, patterned and
 * trimmed scenes, so that a changed builder fails here as well as in the suites relying on it.
 */
#include "BE/Sequence/ITrackGroup.h"
#include "Sequence/Sequence.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Video30;

void CheckBounds(const ITrackItemSelectionRef& inSelection, double inEnd)
{
    // The bounds are read through the group interface, which a selection has to answer even when
    // it was built outside a sequence.
    const ITrackItemGroupRef group(inSelection);
    ORX_CHECK(group != NULL);
    ORX_CHECK(group->GetStart() == kelmediatypes::kTime_Zero);
    // The clips lie end to end from zero, so five clips of one second have to end at 5.
    ORX_CHECK(group->GetEnd() == TickTime(inEnd));
    ORX_CHECK(group->ContainsMediaType(kMediaType_Video));
    ORX_CHECK(group->ContainsMediaType(kMediaType_Audio));
    ORX_CHECK(group->GetMinTrackIndex() == 0);
    // Index 0 as the highest for both kinds means that the clips share one video and one audio
    // track.
    ORX_CHECK(group->GetMaxTrackIndex(kMediaType_Video) == 0);
    ORX_CHECK(group->GetMaxTrackIndex(kMediaType_Audio) == 0);
}

} // namespace

ORX::TestSuite* SequenceCoreTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("core", "SequenceCoreTests", {
        {"CreateSequence", [](Scene&) { ORX_CHECK(IsStoredAndAnswers<Sequence, ISequenceEditor>(CreateSequence())); }},
        {"CloneSequence", [](Scene& s) {
            const ISequenceRef sequence = s.Filled(2, 3).GetStage().GetSequence();
            const ISequenceRef clone = sequence->CreateCopy();
            ORX_CHECK(clone != NULL && clone != sequence);
            // Begin puts the stage on the clone, so the picture is that of the copy. Clip names
            // run on from track to track, which is why the second starts with D.
            s.GetStage().Begin(clone).Shows("va0: 0 A 1 B 2 C 3; va1: 0 D 1 E 2 F 3");
            // Two video and two audio tracks make four entries.
            ORX_CHECK(s.GetStage().GetState().picture.size() == 4);
        }},
        {"SetSequenceName", [](Scene& s) {
            const ISequenceRef sequence = CreateSequence();
            // This is a copy, not a reference, so it still holds the old name when undo is
            // checked.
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
            // kMediaType_Any picks out no single group, so the answer is NULL rather than one of
            // the two above.
            ORX_CHECK(sequence->GetTrackGroup(kMediaType_Any) == NULL);
        }},
        {"GetCurrentSelection", [](Scene&) {
            const ITrackItemSelectionRef selection = CreateSequence()->GetTrackItemSelection();
            // The selection has to answer the public interface and also convert to the
            // implementation classes that hold links and groups.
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
        {"CreateFilledSequence", [](Scene& s) {
            s.Filled(2, 5, 2.5).Shows("va0: 0 A 2.5 B 5 C 7.5 D 10 E 12.5; va1: 0 F 2.5 G 5 H 7.5 I 10 J 12.5");
        }},
        {"CreateTrioPatternSequence", [](Scene& s) {
            // The hole is as long as one clip: three clips end at 3, the next trio starts at 4 and
            // the last at 8.
            s.Trio(1, 3).Shows("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 - 8 G 9 H 10 I 11");
        }},
        {"CreateTrimmedSequence", [](Scene& s) {
            // Five clips of three seconds reach 15; the trimmed media does not show in the
            // picture.
            s.Trimmed(1, 5, 3, 1).Shows("0 A 3 B 6 C 9 D 12 E 15");
        }},
    });
    // clang-format on
}

} // namespace BE
