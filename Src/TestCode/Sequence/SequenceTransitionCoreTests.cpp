/*
 * Checks that new transition items answer the expected interfaces, and that transitions follow
 * their clips when time is inserted or taken out. In the pictures, video transitions are centred
 * on a cut while audio ones start at it, so the same cut reads 7.5<8>8.5 and 8>9.
 */
#include "BE/Sequence/TrackItemFactory.h"
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

void CheckNewTransition(const Guid& inMediaType, const kelcore::UTF16String& inName)
{
    const ITransitionTrackItemRef transition =
        TrackItemFactory::CreateTransitionTrackItem(CreateTestTransition(inMediaType, inName), TickTime(1.0), 0.5f);
    ORX_CHECK(IsStoredAndAnswers<ITrackItem>(transition));
}

} // namespace

ORX::TestSuite* SequenceTransitionCoreTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("core", "SequenceTransitionCoreTests", {
        {"CreateVideo", [](Scene&) { CheckNewTransition(kMediaType_Video, u"Test Video Transition"); }},
        {"CreateAudio", [](Scene&) { CheckNewTransition(kMediaType_Audio, u"Test Audio Transition"); }},
        {"CreateTransitionPatternSequence", [](Scene& s) {
            // Building the pattern is the whole scenario, so no picture is expected here.
            s.Transitions(2, 3, 3, 1);
        }},
        {"ShiftInsert", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).InsertGap(0, 5).Gives("v0: 5>6 A 7.5<8>8.5 B 10.5<11>11.5 C 13<14;"
                                                            "a0: 5>6 A 8>9       B 11>12        C 13<14");
        }},
        {"ShiftDelete", [](Scene& s) {
            // Taking out 9 to 12 closes the gap, and D moves from 12 to 9. The tail transition of
            // C and the head transition of D now meet at 9 and stay two, written 8<9|9>10, instead
            // of becoming one across the new cut.
            s.Transitions(1, 2, 3, 1).Extract(9, 12)
                .Gives("v0: 0>1 A 2.5<3>3.5 B 5.5<6>6.5 C 8<9|9>10 D 11.5<12>12.5 E 14.5<15>15.5 F 17<18;"
                       "a0: 0>1 A 3>4       B 6>7       C 8<9|9>10 D 12>13        E 15>16        F 17<18");
        }},
    });
    // clang-format on
}

} // namespace BE
