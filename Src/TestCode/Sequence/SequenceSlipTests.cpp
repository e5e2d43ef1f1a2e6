/*
 * Slips the media under selected clips and compares the picture afterwards. A lone clip keeps its
 * times and only its media start changes: slipping by 0.5 takes it from 1 to @0.5, by -0.5 to
 * @1.5.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceSlipTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("slip", "SequenceSlipTests", {
        {"Single_Right", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Slip(0.5).Gives("0 A 1 B@0.5 2 C 3");
        }},
        {"Single_Left", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Slip(-0.5).Gives("0 A 1 B@1.5 2 C 3");
        }},
        {"Double_Disjoint", [](Scene& s) {
            s.Trimmed(1, 5, 1, 1).Select("B D").Slip(0.5).Gives("0 A 1 B@0.5 2 C 3 D@0.5 4 E 5");
        }},
        {"Double_Joint", [](Scene& s) {
            // Touching clips slip as one run, so the cut between them travels along, from 2 to
            // 2.5. C then starts later on the track but at its old place in the media, hence no @.
            s.Trimmed(1, 4, 1, 1).Select("B C").Slip(0.5).Gives("0 A 1 B@0.5 2.5 C 3 D 4");
        }},
        {"Multiple_Joint", [](Scene& s) {
            s.Trimmed(1, 5, 1, 1).Select("B C D").Slip(-0.5).Gives("0 A 1 B@1.5 1.5 C 2.5 D 4 E 5");
        }},
        {"Multiple_Mixed", [](Scene& s) {
            s.Trimmed(1, 7, 1, 1).Select("B C E F").Slip(0.5).Gives("0 A 1 B@0.5 2.5 C 3 D 4 E@0.5 5.5 F 6 G 7");
        }},
        {"Multiple_Tracks", [](Scene& s) {
            s.Trimmed(2, 3, 1, 1).Select("v: B E").Slip(0.5).Gives("v0: 0 A 1 B@0.5 2 C 3; v1: 0 D 1 E@0.5 2 F 3");
        }},
    });
    // clang-format on
}

} // namespace BE
