/*
 * Cuts clips inside, at the edge of and at the cut point of transitions, and shows that a
 * transition stays with the piece that holds that end of the clip, shortened where the cut goes
 * through it.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTransitionRazorTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("razor", "SequenceTransitionRazorTests", {
        {"Single_Middle", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Razor(0.5, "v0").Gives("v0: 0>0.5 A 0.5 A@0.5 2.5<3>3.5 B 5.5<6>6.5 C 8<9");
            // Works on the outcome of the first cut. The new piece starts 8.5 - 6 = 2.5 into C and
            // keeps the last 0.5 of the transition.
            s.Razor(8.5, "v0").Gives("v0: 0>0.5 A 0.5 A@0.5 2.5<3>3.5 B 5.5<6>6.5 C 8.5 C@2.5 8.5<9");
        }},
        {"Single_Edge", [](Scene& s) {
            s.Transitions(1, 1, 3, 1);
            s.Razor(1, "v0").Gives("v0: 0>1 A 1 A@1 2.5<3>3.5 B 5.5<6>6.5 C 8<9");
            s.Razor(8, "v0").Gives("v0: 0>1 A 1 A@1 2.5<3>3.5 B 5.5<6>6.5 C 8 C@2 8<9");
        }},
        {"Double_Left", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Razor(2.5, "v0").Gives("v0: 0>1 A 2.5 A@2.5 2.5<3>3.5 B 5.5<6>6.5 C 8<9");
        }},
        {"Double_OutgoingMiddle", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Razor(2.8, "v0").Gives("v0: 0>1 A 2.8 A@2.8 2.8<3>3.5 B 5.5<6>6.5 C 8<9");
        }},
        {"Double_CutPoint", [](Scene& s) {
            // A and B already meet at 3, so nothing is split and the transition keeps its length.
            s.Transitions(1, 1, 3, 1).Razor(3, "v0").Gives("v0: 0>1 A 2.5<3>3.5 B 5.5<6>6.5 C 8<9");
        }},
        {"Double_IncomingMiddle", [](Scene& s) {
            // Only the incoming side shrinks, from 3.5 to 3.2.
            s.Transitions(1, 1, 3, 1).Razor(3.2, "v0").Gives("v0: 0>1 A 2.5<3>3.2 B 3.2 B@0.2 5.5<6>6.5 C 8<9");
        }},
        {"Double_Right", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Razor(3.5, "v0").Gives("v0: 0>1 A 2.5<3>3.5 B 3.5 B@0.5 5.5<6>6.5 C 8<9");
        }},
    });
    // clang-format on
}

} // namespace BE
