/*
 * Checks that lifting a range leaves a hole and keeps everything else at its time. The cases use
 * the same ranges as the extract suite, so the two sets of pictures can be compared.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceLiftTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("lift", "SequenceLiftTests", {
        {"OnEmpty", [](Scene& s) {
            s.Empty({.isNTSC = true}).Lift(2, 4).Gives("-");
        }},
        {"OnFilled_Aligned_OverEnd", [](Scene& s) {
            s.Filled(1, 3).Lift(3, 4).Gives("0 A 1 B 2 C 3");
        }},
        {"OnFilled_Aligned_OverClip", [](Scene& s) {
            s.Filled(1, 3).Lift(1, 2).Gives("0 A 1 - 2 C 3");
        }},
        {"OnFilled_Aligned_OverClipAndEnd", [](Scene& s) {
            // Nothing follows the range, so the track just ends at 2 with no hole shown after it.
            s.Filled(1, 4).Lift(2, 6.5).Gives("0 A 1 B 2");
        }},
        {"OnFilled_Unaligned_OverBigClip", [](Scene& s) {
            // The rest of A keeps its place at 2.5, so its media offset is 2.5 too.
            s.Filled(1, 2, 3).Lift(0.5, 2.5).Gives("0 A 0.5 - 2.5 A@2.5 3 B 6");
        }},
        {"OnFilled_Unaligned_OverClips", [](Scene& s) {
            s.Filled(1, 4).Lift(0.5, 2.5).Gives("0 A 0.5 - 2.5 C@0.5 3 D 4");
        }},
        {"OnFilled_Unaligned_OverEnd", [](Scene& s) {
            s.Filled(1, 3).Lift(6.5, 9.5).Gives("0 A 1 B 2 C 3");
        }},
        {"OnPattern_Aligned_OverHole", [](Scene& s) {
            s.Trio(1, 2, 1).Lift(3, 4).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7");
        }},
        {"OnPattern_Unaligned_OverHole", [](Scene& s) {
            // The range lies inside the hole from 9 to 12, so nothing changes.
            s.Trio(1, 2, 3).Lift(9.5, 11).Gives("0 A 3 B 6 C 9 - 12 D 15 E 18 F 21");
        }},
        {"OnPattern_Unaligned_OverHoleAndClip", [](Scene& s) {
            // The hole from 3 to 4 grows to 4.5, and D loses its first half second.
            s.Trio(1, 2, 1).Lift(3.5, 4.5).Gives("0 A 1 B 2 C 3 - 4.5 D@0.5 5 E 6 F 7");
        }},
    });
    // clang-format on
}

} // namespace BE
