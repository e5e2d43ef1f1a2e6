#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceExtractTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("extract", "SequenceExtractTests", {
        {"OnEmpty", [](Scene& s) {
            s.Empty({.isNTSC = true}).Extract(2, 4).Gives("-");
        }},
        {"OnFilled_Aligned_OverEnd", [](Scene& s) {
            s.Filled(1, 3).Extract(3, 4).Gives("0 A 1 B 2 C 3");
        }},
        {"OnFilled_Aligned_OverClip", [](Scene& s) {
            s.Filled(1, 3).Extract(1, 2).Gives("0 A 1 C 2");
        }},
        {"OnFilled_Aligned_OverClipAndEnd", [](Scene& s) {
            s.Filled(1, 4).Extract(2, 6.5).Gives("0 A 1 B 2");
        }},
        {"OnFilled_Unaligned_OverBigClip", [](Scene& s) {
            // Two seconds go from inside A: its last half second lands at 0.5, and B moves from 3
            // to 1.
            s.Filled(1, 2, 3).Extract(0.5, 2.5).Gives("0 A 0.5 A@2.5 1 B 4");
        }},
        {"OnFilled_Unaligned_OverClips", [](Scene& s) {
            s.Filled(1, 4).Extract(0.5, 2.5).Gives("0 A 0.5 C@0.5 1 D 2");
        }},
        {"OnFilled_Unaligned_OverEnd", [](Scene& s) {
            s.Filled(1, 3).Extract(6.5, 9.5).Gives("0 A 1 B 2 C 3");
        }},
        {"OnPattern_Aligned_OverHole", [](Scene& s) {
            s.Trio(1, 2, 1).Extract(3, 4).Gives("0 A 1 B 2 C 3 D 4 E 5 F 6");
        }},
        {"OnPattern_Unaligned_OverHole", [](Scene& s) {
            // A hole shrinks like a clip: 1.5 of its 3 seconds go, so D moves from 12 to 10.5.
            s.Trio(1, 2, 3).Extract(9.5, 11).Gives("0 A 3 B 6 C 9 - 10.5 D 13.5 E 16.5 F 19.5");
        }},
        {"OnPattern_Unaligned_OverHoleAndClip", [](Scene& s) {
            // The range takes half the hole and the first half of D, which then starts at 3.5.
            s.Trio(1, 2, 1).Extract(3.5, 4.5).Gives("0 A 1 B 2 C 3 - 3.5 D@0.5 4 E 5 F 6");
        }},
    });
    // clang-format on
}

} // namespace BE
