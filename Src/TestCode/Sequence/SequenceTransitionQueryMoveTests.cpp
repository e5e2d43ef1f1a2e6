/*
 * Asks what moving a selection would give, and shows by its rows that a transition goes along when
 * each clip it joins is selected and stays out otherwise.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTransitionQueryMoveTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("querymove", "SequenceTransitionQueryMoveTests", {
        {"TransitionOnly", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Select("v: A.tail").QueryMove(3, {.expand = true}).Gives("InvalidSelection");
            s.Select("v: C.tail").QueryMove(10, {.expand = true}).Gives("InvalidSelection");
        }},
        {"ClipAndTransition", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Select("v: C C.tail").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 16 # 18<19");
            // Select adds to the selection, so C is still in it. C.head also joins B, which is not
            // selected, and so adds nothing to the feedback.
            s.Select("v: C.head").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 16 # 18<19");
        }},
        {"BothClips", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Select("v: B C").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 13 # 15.5<16>16.5 # 18<19");
            s.Select("v: B.head").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 13 # 15.5<16>16.5 # 18<19");
        }},
        {"ClipOnly", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Select("v: A").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 10>11 # 13");
            // Without Deselect, A would still be selected. B alone leaves both of its transitions
            // behind, and only its span of 3 to 6 shows up, as 13 to 16.
            s.Deselect().Select("v: B").QueryMove(10, {.expand = true}).Gives("Ok", "v0: 13 # 16");
        }},
    });
    // clang-format on
}

} // namespace BE
