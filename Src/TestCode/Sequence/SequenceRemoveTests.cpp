/*
 * Checks that removing selected clips without ripple leaves a hole, so that later clips keep their
 * times.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceRemoveTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("remove", "SequenceRemoveTests", {
        {"SingleAVClip", [](Scene& s) {
            s.Filled(1, 3).Select("B").Remove().Gives("0 A 1 - 2 C 3");
        }},
        {"MultipleAVClip", [](Scene& s) {
            // Three neighbouring clips leave one hole from 1 to 4, not three.
            s.Filled(1, 5).Select("B C D").Remove().Gives("0 A 1 - 4 E 5");
        }},
    });
    // clang-format on
}

} // namespace BE
