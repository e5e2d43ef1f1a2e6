/*
 * Slides selected clips along the track and compares a picture of the result. The selected clips
 * keep their length and content, while a touching neighbour gives up or gains the time at the
 * shared edge. Numbers in a picture are times, "-" is a gap, and @ is the place in the media where
 * a clip starts, shown once it differs from the 1 it had.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

namespace {

// Removing C leaves a hole from 2 to 3, so B touches only A and D touches only E. The picture is
// checked before the slide starts.
Scene& WithHole(Scene& s)
{
    return s.Trimmed(1, 5, 1, 1).Select("C").Remove().Gives("0 A 1 B 2 - 3 D 4 E 5").Deselect();
}

} // namespace

ORX::TestSuite* SequenceSlideTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("slide", "SequenceSlideTests", {
        {"FirstClip", [](Scene& s) {
            s.Trimmed(1, 1, 1, 1).Select("A").Slide(0.5).Gives("0.5 A 1.5");
        }},
        {"Single_Encased_ToLeft", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Slide(-0.5).Gives("0 A 0.5 B 1.5 C@0.5 3");
        }},
        {"Single_Encased_ToRight", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Slide(0.5).Gives("0 A 1.5 B 2.5 C@1.5 3");
        }},
        {"Single_ButtedLeft_ToLeft", [](Scene& s) {
            WithHole(s).Select("B").Slide(-0.5).Gives("0 A 0.5 B 1.5 - 3 D 4 E 5");
        }},
        {"Single_ButtedLeft_ToRight", [](Scene& s) {
            WithHole(s).Select("B").Slide(0.5).Gives("0 A 1.5 B 2.5 - 3 D 4 E 5");
        }},
        {"Single_ButtedRight_ToLeft", [](Scene& s) {
            WithHole(s).Select("D").Slide(-0.5).Gives("0 A 1 B 2 - 2.5 D 3.5 E@0.5 5");
        }},
        {"Single_ButtedRight_ToRight", [](Scene& s) {
            WithHole(s).Select("D").Slide(0.5).Gives("0 A 1 B 2 - 3.5 D 4.5 E@1.5 5");
        }},
        {"Multiple_Joint", [](Scene& s) {
            s.Trimmed(1, 5, 1, 1).Select("B C D").Slide(0.5).Gives("0 A 1.5 B 2.5 C 3.5 D 4.5 E@1.5 5");
        }},
        {"Multiple_Disjoint", [](Scene& s) {
            // D lies between the two selected runs, so both its edges move: it goes from 3-4 to
            // 2.5-3.5 and its media start from 1 to 0.5.
            s.Trimmed(1, 6, 1, 1).Select("B C E F").Slide(-0.5).Gives("0 A 0.5 B 1.5 C 2.5 D@0.5 3.5 E 4.5 F 5.5");
        }},
        {"Multiple_Tracks", [](Scene& s) {
            s.Trimmed(2, 3, 1, 1).Select("v: B E").Slide(0.5)
                .Gives("v0: 0 A 1.5 B 2.5 C@1.5 3; v1: 0 D 1.5 E 2.5 F@1.5 3");
        }},
    });
    // clang-format on
}

} // namespace BE
