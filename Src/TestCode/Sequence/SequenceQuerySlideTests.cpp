/*
 * Checks how far selected clips can slide and how their neighbours make room. The selected clips
 * keep their length, while a butted neighbour grows on one side and shrinks on the other.
 * QuerySlide returns the clamped offset and the resulting cuts, including those of the neighbours.
 * The limits are the neighbours' handles, the one frame a shrinking neighbour must keep, the width
 * of a hole, and the start of the sequence.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceQuerySlideTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("queryslide", "SequenceQuerySlideTests", {
        {"FirstClip", [](Scene& s) {
            s.Trimmed(1, 1, 1, 1).Select("A");
            s.QuerySlide( 0.5).Gives("0.5", "0.5 # 1.5");
            // A already starts at 0, so it can't move left.
            s.QuerySlide(-0.5).Gives("0",   "0   # 1");
        }},
        {"Single_Encased_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 3, 3, 1).Select("B");
            s.QuerySlide( 0.5).Gives("0.5",  "0 # 3.5 # 6.5 # 9");
            // A must grow to follow B, and its tail has 1 of handle, so B stops at 4.
            s.QuerySlide( 1.5).Gives("1",    "0 # 4   # 7   # 9");
            s.QuerySlide(-0.5).Gives("-0.5", "0 # 2.5 # 5.5 # 9");
            // To the left it is C that grows, and its head handle of 1 sets the limit.
            s.QuerySlide(-1.5).Gives("-1",   "0 # 2   # 5   # 9");
        }},
        {"Single_Encased_BigHandle", [](Scene& s) {
            s.Trimmed(1, 3, 1, 2).Select("B");
            s.QuerySlide( 0.5).Gives("0.5",   "0 # 1.5  # 2.5  # 3");
            // With handles of 2 the shrinking neighbour decides. C must keep a frame, so B ends at
            // 3-1f.
            s.QuerySlide( 1.5).Gives("1-1f",  "0 # 2-1f # 3-1f # 3");
            s.QuerySlide(-0.5).Gives("-0.5",  "0 # 0.5  # 1.5  # 3");
            s.QuerySlide(-1.5).Gives("-1+1f", "0 # 1f   # 1+1f # 3");
        }},
        {"Single_ButtedLeft_SmallHandle", [](Scene& s) {
            // Removing D leaves a hole to the right of C. Only B is butted to it, so the ranges
            // start at B and end at C.
            s.Trimmed(1, 5, 3, 1).Select("D").Remove().Gives("0 A 3 B 6 C 9 - 12 E 15").Deselect().Select("C");
            s.QuerySlide( 0.5).Gives("0.5",   "3 # 6.5  # 9.5");
            // The hole would allow 3, but B can grow by only 1.
            s.QuerySlide( 1.5).Gives("1",     "3 # 7    # 10");
            s.QuerySlide(-2.5).Gives("-2.5",  "3 # 3.5  # 6.5");
            // B shrinks from 3 to a single frame, so C stops at 3+1f. The hole on the right needs
            // no handle.
            s.QuerySlide(-3.5).Gives("-3+1f", "3 # 3+1f # 6+1f");
        }},
        {"Single_ButtedLeft_BigHandle", [](Scene& s) {
            s.Trimmed(1, 5, 1, 2).Select("D").Remove().Gives("0 A 1 B 2 C 3 - 4 E 5").Deselect().Select("C");
            s.QuerySlide( 0.5).Gives("0.5",   "1 # 2.5  # 3.5");
            // B could grow by 2, but the hole is 1 wide, so C stops when it reaches E at 4.
            s.QuerySlide( 1.5).Gives("1",     "1 # 3    # 4");
            s.QuerySlide(-0.5).Gives("-0.5",  "1 # 1.5  # 2.5");
            s.QuerySlide(-1.5).Gives("-1+1f", "1 # 1+1f # 2+1f");
        }},
        {"Single_ButtedRight_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 5, 3, 1).Select("C").Remove().Gives("0 A 3 B 6 - 9 D 12 E 15").Deselect().Select("D");
            s.QuerySlide( 2.5).Gives("2.5",  "11.5  # 14.5  # 15");
            // E shrinks to one frame, so D may go right by 3-1f.
            s.QuerySlide( 3.5).Gives("3-1f", "12-1f # 15-1f # 15");
            s.QuerySlide(-0.5).Gives("-0.5", "8.5   # 11.5  # 15");
            // The hole on the left is 3 wide, but E has to follow D and has only 1 of handle.
            s.QuerySlide(-1.5).Gives("-1",   "8     # 11    # 15");
        }},
        {"Single_ButtedRight_BigHandle", [](Scene& s) {
            s.Trimmed(1, 5, 1, 2).Select("C").Remove().Gives("0 A 1 B 2 - 3 D 4 E 5").Deselect().Select("D");
            s.QuerySlide( 0.5).Gives("0.5",  "3.5  # 4.5  # 5");
            s.QuerySlide( 1.5).Gives("1-1f", "4-1f # 5-1f # 5");
            s.QuerySlide(-0.5).Gives("-0.5", "2.5  # 3.5  # 5");
            // D stops at 2, where B ends, before E's handle of 2 runs out.
            s.QuerySlide(-1.5).Gives("-1",   "2    # 3    # 5");
        }},
        {"Multiple_Joint", [](Scene& s) {
            // The three clips move as one block. The cuts between them shift by the same amount,
            // and only A and E change length.
            s.Trimmed(1, 5, 3, 1).Select("B C D");
            s.QuerySlide( 0.5).Gives("0.5",  "0 # 3.5 # 6.5 # 9.5 # 12.5 # 15");
            s.QuerySlide( 1.5).Gives("1",    "0 # 4   # 7   # 10  # 13   # 15");
            s.QuerySlide(-0.5).Gives("-0.5", "0 # 2.5 # 5.5 # 8.5 # 11.5 # 15");
            s.QuerySlide(-1.5).Gives("-1",   "0 # 2   # 5   # 8   # 11   # 15");
        }},
        {"Multiple_Disjoint", [](Scene& s) {
            // D isn't selected but lies between two selected pairs. Both its edges move, so it
            // keeps its length of 1 and appears shifted, as from 3 to 3.5 in the first query. Only
            // A and G change length.
            s.Trimmed(1, 7, 1, 2).Select("v: B C E F");
            s.QuerySlide( 0.5).Gives("0.5",   "v0: 0 # 1.5  # 2.5  # 3.5  # 4.5  # 5.5  # 6.5  # 7");
            s.QuerySlide( 1.5).Gives("1-1f",  "v0: 0 # 2-1f # 3-1f # 4-1f # 5-1f # 6-1f # 7-1f # 7");
            s.QuerySlide(-0.5).Gives("-0.5",  "v0: 0 # 0.5  # 1.5  # 2.5  # 3.5  # 4.5  # 5.5  # 7");
            s.QuerySlide(-1.5).Gives("-1+1f", "v0: 0 # 1f   # 1+1f # 2+1f # 3+1f # 4+1f # 5+1f # 7");
        }},
        {"Multiple_Tracks", [](Scene& s) {
            s.Trimmed(2, 3, 1, 2).Select("v: B E");
            s.QuerySlide(0.5).Gives("0.5", "v0 v1: 0 # 1.5 # 2.5 # 3");
        }},
    });
    // clang-format on
}

} // namespace BE
