/*
 * Moves clips that carry transitions. A transition between two clips survives only if both move
 * together, while one at a free end goes with its clip.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTransitionMoveTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("move", "SequenceTransitionMoveTests", {
        {"SingleClip_SingleOperand", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Select("v: C").Move(10, {.expand = true})
                .Gives("v0: 0>1 A 2.5<3>3.5 B 6 - 16 C 18<19");
        }},
        {"SingleClip_DoubleOperand", [](Scene& s) {
            // B leaves both its neighbours, so the transitions at 3 and 6 vanish; those at the
            // head of A and the tail of C stay.
            s.Transitions(1, 1, 3, 1).Select("v: B").Move(10, {.expand = true})
                .Gives("v0: 0>1 A 3 - 6 C 8<9 - 13 B 16");
        }},
        {"DoubleClip", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Select("v: B C").Move(10, {.expand = true})
                .Gives("v0: 0>1 A 3 - 13 B 15.5<16>16.5 C 18<19");
        }},
    });
    // clang-format on
}

} // namespace BE
