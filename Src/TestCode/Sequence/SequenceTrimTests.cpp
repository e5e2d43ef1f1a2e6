/*
 * Trims one edge of the middle of three adjoining clips without a ripple, and shows that the
 * neighbours stay and a gap opens.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTrimTests::CreateSuite()
{
    static constexpr TrimOptions kPlain{.carryNextItem = true}; // which means nothing without a ripple

    // clang-format off
    return MakeSuite("trim", "SequenceTrimTests", {
        {"HeadTrim_Single_ToRight", [](Scene& s) {
            // The in point moves with the head: 0.5 later on the track is also 0.5 further into B.
            s.Filled(1, 3).Select("B").Trim(kHead, 0.5, kPlain).Gives("0 A 1 - 1.5 B@0.5 2 C 3");
        }},
        {"TailTrim_Single_ToLeft", [](Scene& s) {
            s.Filled(1, 3).Select("B").Trim(kTail, -0.5, kPlain).Gives("0 A 1 B 1.5 - 2 C 3");
        }},
    });
    // clang-format on
}

} // namespace BE
