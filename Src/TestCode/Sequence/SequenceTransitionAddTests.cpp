/*
 * Adds transitions at cuts, at clip ends beside a gap and at both ends of a track, then compares
 * the picture. In "2.5<3>3.5" the transition runs from 2.5 to 3.5 over the cut at 3; "0>1" begins
 * at the head of a clip and "8<9" ends at the tail of one. The Valid cases have clips of 3 with
 * room for a transition of 1, and the Invalid ones ask for 3 on clips of 1.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTransitionAddTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("add", "SequenceTransitionAddTests", {
        {"LeftAnchor", [](Scene& s) {
            // Alignment is the share of the transition that lies before the cut: with a length of
            // 1 at cut 3, 0 gives 3 to 4, 0.5 gives 2.5 to 3.5 and 1 gives 2 to 3.
            s.Filled(2, 3, 3).AddTransition("v1", 3, {.alignment = 0}).Gives("v1: 0 D 3<3>4 E 6 F 9");
        }},
        {"MiddleAnchor", [](Scene& s) {
            s.Filled(2, 3, 3).AddTransition("v1", 3, {.alignment = 0.5}).Gives("v1: 0 D 2.5<3>3.5 E 6 F 9");
        }},
        {"RightAnchor", [](Scene& s) {
            s.Filled(2, 3, 3).AddTransition("v1", 3, {.alignment = 1}).Gives("v1: 0 D 2<3>3 E 6 F 9");
        }},
        {"Valid_Zero", [](Scene& s) {
            s.Trio(2, 2, 3).AddTransition("v1", 0).Gives("v1: 0>1 G 3 H 6 I 9 - 12 J 15 K 18 L 21");
        }},
        {"Valid_Middle", [](Scene& s) {
            s.Trio(2, 2, 3).AddTransition("v1", 3).Gives("v1: 0 G 2.5<3>3.5 H 6 I 9 - 12 J 15 K 18 L 21");
        }},
        {"Valid_HoleLeft", [](Scene& s) {
            // At 9 there is a clip only on the left, so the transition ends at the edge instead of
            // being centred on it. At 12, in the next case, it starts there.
            s.Trio(2, 2, 3).AddTransition("v1", 9).Gives("v1: 0 G 3 H 6 I 8<9 - 12 J 15 K 18 L 21");
        }},
        {"Valid_HoleRight", [](Scene& s) {
            s.Trio(2, 2, 3).AddTransition("v1", 12).Gives("v1: 0 G 3 H 6 I 9 - 12>13 J 15 K 18 L 21");
        }},
        {"Valid_End", [](Scene& s) {
            s.Trio(2, 2, 3).AddTransition("v1", 21).Gives("v1: 0 G 3 H 6 I 9 - 12 J 15 K 18 L 20<21");
        }},
        // A transition that is too long is shortened, not refused.
        {"Invalid_Zero", [](Scene& s) {
            s.Trio(2, 2).AddTransition("v1", 0, {.duration = 3}).Gives("v1: 0>1 G 1 H 2 I 3 - 4 J 5 K 6 L 7");
        }},
        {"Invalid_Middle", [](Scene& s) {
            // Centred on 1, a length of 3 would run from -0.5 to 2.5. Neither clip can give more
            // than its own length of 1, so 0 to 2 remains.
            s.Trio(2, 2).AddTransition("v1", 1, {.duration = 3}).Gives("v1: 0 G 0<1>2 H 2 I 3 - 4 J 5 K 6 L 7");
        }},
        {"Invalid_HoleLeft", [](Scene& s) {
            s.Trio(2, 2).AddTransition("v1", 3, {.duration = 3}).Gives("v1: 0 G 1 H 2 I 2<3 - 4 J 5 K 6 L 7");
        }},
        {"Invalid_HoleRight", [](Scene& s) {
            s.Trio(2, 2).AddTransition("v1", 4, {.duration = 3}).Gives("v1: 0 G 1 H 2 I 3 - 4>5 J 5 K 6 L 7");
        }},
        {"Invalid_End", [](Scene& s) {
            s.Trio(2, 2).AddTransition("v1", 7, {.duration = 3}).Gives("v1: 0 G 1 H 2 I 3 - 4 J 5 K 6 L 6<7");
        }},
        {"CopyPasteAddItems", [](Scene& s) {
            // The paste shifts by 47, so B goes from 3 to 50. The transition between B and C and
            // the one at the tail of C come along, but the one between A and B does not, as A is
            // not selected.
            s.Transitions(1, 1, 3, 1).Select("v: B C").Paste(47)
                .Gives("v0: 0>1 A 2.5<3>3.5 B 5.5<6>6.5 C 8<9 - 50 B 52.5<53>53.5 C 55<56");
        }},
    });
    // clang-format on
}

} // namespace BE
