/*
 * Checks the layout after a roll has been carried out, where the QueryRoll cases look only at the
 * offset and the ranges. Rolling a cut shortens one clip and lengthens its neighbour, so other
 * clips don't move. Next to a hole or at either end of the sequence, only the selected clip
 * changes. A clip whose head moves also gets a new in point, shown after "@".
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceRollTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("roll", "SequenceRollTests", {
        {"FirstClip", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("A").Roll(kHead, 0.5).Gives("0.5 A@1.5 1 B 2 C 3");
        }},
        {"Head_Left_Butted", [](Scene& s) {
            // A gives up its last half, and B starts 0.5 earlier in both the sequence and its
            // media.
            s.Trimmed(1, 3, 1, 1).Select("B").Roll(kHead, -0.5).Gives("0 A 0.5 B@0.5 2 C 3");
        }},
        {"Head_Left_Multiple", [](Scene& s) {
            // With B and C selected, only the head of the run rolls. The cut between them stays at
            // 2, so the result is the same as for B alone.
            s.Trimmed(1, 3, 1, 1).Select("B C").Roll(kHead, -0.5).Gives("0 A 0.5 B@0.5 2 C 3");
        }},
        {"Head_Left_WithHole", [](Scene& s) {
            s.Trimmed(1, 2, 1, 1).Overwrite(NewTrimmedClip(1, 1), 3, {.select = true}).Gives("0 A 1 B 2 - 3 X 4");
            // There is no clip to shorten, so X simply grows into the hole.
            s.Roll(kHead, -0.5).Gives("0 A 1 B 2 - 2.5 X@0.5 4");
        }},
        {"Head_Right_Butted", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Roll(kHead, 0.5).Gives("0 A 1.5 B@1.5 2 C 3");
        }},
        {"Head_Right_Multiple", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B C").Roll(kHead, 0.5).Gives("0 A 1.5 B@1.5 2 C 3");
        }},
        {"Head_Right_WithHole", [](Scene& s) {
            s.Trimmed(1, 2, 1, 1).Overwrite(NewTrimmedClip(1, 1), 3, {.select = true}).Gives("0 A 1 B 2 - 3 X 4");
            s.Roll(kHead, 0.5).Gives("0 A 1 B 2 - 3.5 X@1.5 4");
        }},
        {"Tail_Left_Butted", [](Scene& s) {
            // B's tail and C's head are the same cut. C's in point drops from 1 to 0.5 to cover
            // the time that B gives up.
            s.Trimmed(1, 3, 1, 1).Select("B").Roll(kTail, -0.5).Gives("0 A 1 B 1.5 C@0.5 3");
        }},
        {"Tail_Left_Multiple", [](Scene& s) {
            // In a tail roll it is the end of the run that moves, so the cut between A and B stays
            // at 1.
            s.Trimmed(1, 3, 1, 1).Select("A B").Roll(kTail, -0.5).Gives("0 A 1 B 1.5 C@0.5 3");
        }},
        {"Tail_Left_WithHole", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("C").Roll(kTail, -0.5).Gives("0 A 1 B 2 C 2.5");
        }},
        {"Tail_Right_Butted", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Roll(kTail, 0.5).Gives("0 A 1 B 2.5 C@1.5 3");
        }},
        {"Tail_Right_Multiple", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("A B").Roll(kTail, 0.5).Gives("0 A 1 B 2.5 C@1.5 3");
        }},
        {"Tail_Right_WithHole", [](Scene& s) {
            // C is the last clip and grows from its tail handle, so the sequence becomes 0.5
            // longer.
            s.Trimmed(1, 3, 1, 1).Select("C").Roll(kTail, 0.5).Gives("0 A 1 B 2 C 3.5");
        }},
    });
    // clang-format on
}

} // namespace BE
