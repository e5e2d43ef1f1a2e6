#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceOverwriteTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("overwrite", "SequenceOverwriteTests", {
        {"SingleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).Overwrite(NewClips(1), 1).Gives("1 X 2");
        }},
        {"SingleAVClip_OnFilled_Snapped", [](Scene& s) {
            s.Filled(1, 2).Overwrite(NewClips(1), 0).Gives("0 X 1 B 2");
        }},
        {"SingleAVClip_OnFilled_Unsnapped", [](Scene& s) {
            s.Filled(1, 2).Overwrite(NewClips(1), 0.5).Gives("0 A 0.5 X 1.5 B@0.5 2");
        }},
        {"SingleAVClip_OnFilled_BigClip", [](Scene& s) {
            // The second argument of NewClips is the clip length. X covers 0.5 to 2.5, so B, at 1
            // to 2, disappears completely.
            s.Filled(1, 3).Overwrite(NewClips(1, 2), 0.5).Gives("0 A 0.5 X 2.5 C@0.5 3");
        }},
        {"SingleAVClip_OnPattern_SnappedOverClip", [](Scene& s) {
            // Trio(1, 2) is three clips, a hole from 3 to 4, and three more clips. Only C is
            // replaced here, and the hole stays.
            s.Trio(1, 2).Overwrite(NewClips(1), 2).Gives("0 A 1 B 2 X 3 - 4 D 5 E 6 F 7");
        }},
        {"SingleAVClip_OnPattern_SnappedOverHole", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(1), 3).Gives("0 A 1 B 2 C 3 X 4 D 5 E 6 F 7");
        }},
        {"SingleAVClip_OnPattern_SnappedOverEnd", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(1), 7).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 X 8");
        }},
        {"SingleAVClip_OnPattern_UnsnappedOverClipAndHole", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(1), 2.5).Gives("0 A 1 B 2 C 2.5 X 3.5 - 4 D 5 E 6 F 7");
        }},
        {"SingleAVClip_OnPattern_UnsnappedOverHoleAndClip", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(1), 3.5).Gives("0 A 1 B 2 C 3 - 3.5 X 4.5 D@0.5 5 E 6 F 7");
        }},
        {"SingleAVClip_OnPattern_UnsnappedBigClipOverHole", [](Scene& s) {
            // X spans 2.5 to 4.5, so the hole is swallowed and both its neighbours are cut.
            s.Trio(1, 2).Overwrite(NewClips(1, 2), 2.5).Gives("0 A 1 B 2 C 2.5 X 4.5 D@0.5 5 E 6 F 7");
        }},
        {"SingleAVClip_OnPattern_UnsnappedOverClipAndEnd", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(1), 6.5).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 6.5 X 7.5");
        }},
        {"SingleAVClip_OnPattern_UnsnappedOverEnd", [](Scene& s) {
            // The sequence ended at 7, so starting at 9.5 leaves a new hole between the two.
            s.Trio(1, 2).Overwrite(NewClips(1), 9.5).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 - 9.5 X 10.5");
        }},
        {"MultipleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).Overwrite(NewClips(3), 1).Gives("1 X 2 Y 3 Z 4");
        }},
        {"MultipleAVClip_OnFilled_SnappedOverClips", [](Scene& s) {
            s.Filled(1, 5).Overwrite(NewClips(3), 1).Gives("0 A 1 X 2 Y 3 Z 4 E 5");
        }},
        {"MultipleAVClip_OnFilled_SnappedOverClipsAndEnd", [](Scene& s) {
            s.Filled(1, 4).Overwrite(NewClips(3), 2).Gives("0 A 1 B 2 X 3 Y 4 Z 5");
        }},
        {"MultipleAVClip_OnFilled_UnsnappedOverClips", [](Scene& s) {
            // X, Y and Z are laid back to back from 1.5 to 4.5. C and D vanish, while B loses its
            // tail and E its head.
            s.Filled(1, 5).Overwrite(NewClips(3), 1.5).Gives("0 A 1 B 1.5 X 2.5 Y 3.5 Z 4.5 E@0.5 5");
        }},
        {"MultipleAVClip_OnFilled_UnsnappedOverClipsAndEnd", [](Scene& s) {
            s.Filled(1, 3).Overwrite(NewClips(3), 1.5).Gives("0 A 1 B 1.5 X 2.5 Y 3.5 Z 4.5");
        }},
        {"MultipleAVClip_OnPattern_SnappedOverClipsAndHole", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(3), 2).Gives("0 A 1 B 2 X 3 Y 4 Z 5 E 6 F 7");
        }},
        {"MultipleAVClip_OnPattern_SnappedOverEnd", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(3), 7).Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 X 8 Y 9 Z 10");
        }},
        {"MultipleAVClip_OnPattern_UnsnappedOverClipsAndHole", [](Scene& s) {
            // The run ends at 3.5, inside the hole, so only its second half is left and D is
            // untouched.
            s.Trio(1, 2).Overwrite(NewClips(3), 0.5).Gives("0 A 0.5 X 1.5 Y 2.5 Z 3.5 - 4 D 5 E 6 F 7");
        }},
        {"MultipleAVClip_OnPattern_UnsnappedOverHoleAndClips", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(3), 3.5).Gives("0 A 1 B 2 C 3 - 3.5 X 4.5 Y 5.5 Z 6.5 F@0.5 7");
        }},
        {"MultipleAVClip_OnPattern_UnsnappedOverClipsAndEnd", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(3), 5.5).Gives("0 A 1 B 2 C 3 - 4 D 5 E 5.5 X 6.5 Y 7.5 Z 8.5");
        }},
        {"MultipleAVClip_OnPattern_UnsnappedOverEnd", [](Scene& s) {
            s.Trio(1, 2).Overwrite(NewClips(3), 10.5)
                .Gives("0 A 1 B 2 C 3 - 4 D 5 E 6 F 7 - 10.5 X 11.5 Y 12.5 Z 13.5");
        }},
    });
    // clang-format on
}

} // namespace BE
