/*
 * Checks cutting a sequence in two at a given time with Razor. Only a time strictly inside a clip
 * changes anything; an existing cut, the end, a hole or an empty sequence leaves the layout as it
 * was.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceRazorTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("razor", "SequenceRazorTests", {
        {"OnEmpty", [](Scene& s) {
            s.Empty({.isNTSC = true}).Razor(2).Gives("-");
        }},
        {"OnFilled_Aligned_OverClip", [](Scene& s) {
            s.Filled(1, 2).Razor(1).Gives("0 A 1 B 2");
        }},
        {"OnFilled_Aligned_OverEnd", [](Scene& s) {
            s.Filled(1, 2).Razor(2).Gives("0 A 1 B 2");
        }},
        {"OnFilled_Unaligned_OverClip", [](Scene& s) {
            // Both parts still show the same media at the same times, so the second part starts
            // 0.5 into B.
            s.Filled(1, 2).Razor(1.5).Gives("0 A 1 B 1.5 B@0.5 2");
        }},
        {"OnFilled_Unaligned_OverEnd", [](Scene& s) {
            // 4.5 lies well past the end at 2, and no hole is added.
            s.Filled(1, 2).Razor(4.5).Gives("0 A 1 B 2");
        }},
        {"OnPattern_Unaligned_OverHole", [](Scene& s) {
            s.Trio(1, 2, 1).Razor(3.5).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7");
        }},
    });
    // clang-format on
}

} // namespace BE
