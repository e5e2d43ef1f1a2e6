/*
 * Checks that inserting new clips splits whatever lies at the insertion time and pushes later
 * material back by the inserted length. The cases cover an empty track, clip edges, the inside of
 * a clip, holes and times past the end, first with one new clip and then with three.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceInsertTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("insert", "SequenceInsertTests", {
        {"SingleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).Insert(NewClips(1), 1).Gives("1 X 2");
        }},
        {"SingleAVClip_OnFilled_Aligned", [](Scene& s) {
            s.Filled(1, 3).Insert(NewClips(1), 1).Gives("0 A 1 X 2 B 3 C 4");
        }},
        {"SingleAVClip_OnFilled_Unaligned", [](Scene& s) {
            // A is split at 0.5; its second half resumes at 1.5, and B moves from 1 to 2.
            s.Filled(1, 2).Insert(NewClips(1), 0.5).Gives("0 A 0.5 X 1.5 A@0.5 2 B 3");
        }},
        {"SingleAVClip_OnPattern_AlignedOverClip", [](Scene& s) {
            s.Trio(1, 2).Insert(NewClips(1), 1).Gives("0 A 1 X 2 B 3 C 4 - 5 D 6 E 7 F 8");
        }},
        {"SingleAVClip_OnPattern_AlignedOverHole", [](Scene& s) {
            // At the start of a hole the new clip goes in front, so the hole moves whole from 3 to
            // 4.
            s.Trio(1, 2).Insert(NewClips(1), 3).Gives("0 A 1 B 2 C 3 X 4 - 5 D 6 E 7 F 8");
        }},
        {"SingleAVClip_OnPattern_AlignedOverEnd", [](Scene& s) {
            s.Trio(1, 2).Insert(NewClips(1), 7).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 X 8");
        }},
        {"SingleAVClip_OnPattern_UnalignedOverClip", [](Scene& s) {
            s.Trio(1, 2).Insert(NewClips(1), 1.5).Gives("0 A 1 B 1.5 X 2.5 B@0.5 3 C 4 - 5 D 6 E 7 F 8");
        }},
        {"SingleAVClip_OnPattern_UnalignedOverHole", [](Scene& s) {
            // The hole is split like a clip: half a second stays before X and half comes after it.
            s.Trio(1, 2).Insert(NewClips(1), 3.5).Gives("0 A 1 B 2 C 3 - 3.5 X 4.5 - 5 D 6 E 7 F 8");
        }},
        {"SingleAVClip_OnPattern_UnalignedOverEnd", [](Scene& s) {
            // Past the end there is nothing to push, so a hole from 7 to 9.5 fills the distance.
            s.Trio(1, 2).Insert(NewClips(1), 9.5).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 - 9.5 X 10.5");
        }},
        {"MultipleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).Insert(NewClips(3), 1).Gives("1 X 2 Y 3 Z 4");
        }},
        {"MultipleAVClip_OnFilled_UnalignedOverClip", [](Scene& s) {
            // Three new clips push by three seconds, so the rest of A runs from 3.5 to 4.
            s.Filled(1, 2).Insert(NewClips(3), 0.5).Gives("0 A 0.5 X 1.5 Y 2.5 Z 3.5 A@0.5 4 B 5");
        }},
        {"MultipleAVClip_OnFilled_UnalignedOverEnd", [](Scene& s) {
            s.Filled(1, 2).Insert(NewClips(3), 4.5).Gives("0 A 1 B 2 - 4.5 X 5.5 Y 6.5 Z 7.5");
        }},
    });
    // clang-format on
}

} // namespace BE
