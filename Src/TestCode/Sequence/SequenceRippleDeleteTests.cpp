/*
 * Checks removals that also close the gap, through ExtractTrack on a time range and through Remove
 * with ripple set. Later clips move left only by the time that is empty on the other tracks as
 * well, so that the tracks stay in step. Several cases therefore first clear the audio track with
 * LiftTrack, or select the audio together with the video.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceRippleDeleteTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("rippledelete", "SequenceRippleDeleteTests", {
        {"Extract_OnEmpty", [](Scene& s) {
            s.Empty({.isNTSC = true}).ExtractTrack("v0", 2, 4).Gives("-");
        }},
        {"Extract_OnFilled_SingleTrack", [](Scene& s) {
            // With a0 emptied nothing else occupies 1 to 2, so C can move left by 1.
            s.Filled(1, 3).LiftTrack("a0", 0, kEndOfTime).Gives("a0: -");
            s.ExtractTrack("v0", 1, 2).Gives("v0: 0 A 1 C 2");
        }},
        {"Extract_OnFilled_MultiTrack", [](Scene& s) {
            // The other tracks still have clips at 1 to 2, so the hole on v0 stays.
            s.Filled(2, 3).ExtractTrack("v0", 1, 2).Gives("v0: 0 A 1 - 2 C 3");
        }},
        {"Extract_AtZero", [](Scene& s) {
            s.Filled(2, 2).ExtractTrack("v0", 0, 1).Gives("v0: 1 B 2");
        }},
        // The other tracks give up their hole.
        {"Extract_AtHole_Left", [](Scene& s) {
            // Clips and hole are 2 long, so the hole is at 6 to 8. Extracting C widens it on v0 to
            // 4 to 8, but the other tracks are empty only at 6 to 8. All tracks close up by 2, and
            // v0 keeps a hole at 4 to 6.
            s.Trio(2, 2, 2).ExtractTrack("v0", 4, 6).Gives("v0:  0 A 2 B 4 - 6 D 8 E 10 F 12;"
                                                           "a0:  0 A 2 B 4 C 6 D 8 E 10 F 12;"
                                                           "va1: 0 G 2 H 4 I 6 J 8 K 10 L 12");
        }},
        {"Extract_AtHole_Right", [](Scene& s) {
            // The other tracks have D at 8 to 10, so nothing moves, and v0 is left with a hole
            // from 6 to 10.
            s.Trio(2, 2, 2).ExtractTrack("v0", 8, 10).Gives("v0: 0 A 2 B 4 C 6 - 10 E 12 F 14");
        }},
        {"Extract_AtHole_Overlap", [](Scene& s) {
            // The common empty time is again 6 to 8. D loses its first half, keeps 9 to 10 and
            // moves to 7 to 8 as D@1.
            s.Trio(2, 2, 2).ExtractTrack("v0", 5, 9).Gives("v0:  0 A 2 B 4 C 5 - 7 D@1 8 E 10 F 12;"
                                                           "a0:  0 A 2 B 4 C 6 D 8 E 10 F 12;"
                                                           "va1: 0 G 2 H 4 I 6 J 8 K 10 L 12");
        }},
        {"Remove_Single_OnEmpty", [](Scene& s) {
            s.Filled(1, 1).LiftTrack("a0", 0, kEndOfTime).Gives("a0: -");
            s.Select("v: A").Remove({.ripple = true}).Gives("-");
        }},
        {"Remove_Single_OnFilled", [](Scene& s) {
            // Only A's video is removed. Its audio still occupies 0 to 1, so B and C stay where
            // they are.
            s.Filled(1, 3).Select("v: A").Remove({.ripple = true}).Gives("v0: 1 B 2 C 3");
        }},
        {"Remove_Pair_OnEmpty", [](Scene& s) {
            s.Filled(1, 1).Select("A").Remove({.ripple = true}).Gives("-");
        }},
        {"Remove_Pair_OnFilled", [](Scene& s) {
            s.Filled(1, 3).Select("A").Remove({.ripple = true}).Gives("0 B 1 C 2");
        }},
        {"Remove_Multiple_OnEmpty", [](Scene& s) {
            s.Filled(1, 3).Select("A B C").Remove({.ripple = true}).Gives("-");
        }},
        {"Remove_Multiple_OnFilled", [](Scene& s) {
            // The gaps at 0 to 2 and 3 to 4 both close. C moves by 2, and E by 3, from 4 to 1.
            s.Filled(1, 5).Select("A B D").Remove({.ripple = true}).Gives("0 C 1 E 2");
        }},
    });
    // clang-format on
}

} // namespace BE
