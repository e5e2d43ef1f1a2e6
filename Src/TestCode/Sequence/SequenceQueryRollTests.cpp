/*
 * Checks how far a roll may go and which ranges it touches, for the head or the tail of the
 * selected clips. A roll moves the cut between two butted clips, so the answer covers both of
 * them; beside a hole only the selected clip appears. QueryRoll returns the permitted offset,
 * clamped when the request is too large, and the resulting layout. The limits come from the spare
 * media beyond a clip's edge, the start of the sequence, a neighbour across a hole, and the rule
 * that a clip keeps at least one frame.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceQueryRollTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("queryroll", "SequenceQueryRollTests", {
        {"FirstClip", [](Scene& s) {
            // The Trimmed arguments are tracks, clips per track, clip length, and the handle,
            // which is the spare media at each end.
            s.Trimmed(1, 3, 1, 1).Select("A");
            s.QueryRoll(kHead,  0.5).Gives("0.5", "0.5 # 1");
            // A has a handle to its left, but it already starts at 0, so the offset is clamped to
            // 0.
            s.QueryRoll(kHead, -0.5).Gives("0",   "0   # 1");
        }},
        {"Head_Right_Butted", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B");
            s.QueryRoll(kHead, 0.5).Gives("0.5",  "0 # 1.5  # 2");
            // B lies at 1 to 2 and must keep one frame, so its head stops at 2-1f and the offset
            // at 1-1f.
            s.QueryRoll(kHead, 1.5).Gives("1-1f", "0 # 2-1f # 2");
        }},
        {"Head_Right_WithHole", [](Scene& s) {
            s.Trimmed(1, 2, 1, 1).Overwrite(NewTrimmedClip(1, 1), 3, {.select = true}).Gives("0 A 1 B 2 - 3 X 4");
            s.QueryRoll(kHead, 0.5).Gives("0.5",  "3.5  # 4");
            s.QueryRoll(kHead, 1.5).Gives("1-1f", "4-1f # 4");
        }},
        {"Head_Left_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 3, 3, 1).Select("B");
            s.QueryRoll(kHead, -0.5).Gives("-0.5", "0 # 2.5 # 6");
            // B's head is at 3 and has 1 of spare media, so it stops at 2 although A is 3 long.
            s.QueryRoll(kHead, -1.5).Gives("-1",   "0 # 2   # 6");
        }},
        {"Head_Left_BigHandle", [](Scene& s) {
            s.Trimmed(1, 3, 1, 2).Select("B");
            s.QueryRoll(kHead, -0.5).Gives("-0.5",  "0 # 0.5 # 2");
            // The handle of 2 would allow the move, but A is only 1 long and must keep a frame.
            // The cut stops at 1f.
            s.QueryRoll(kHead, -1.5).Gives("-1+1f", "0 # 1f  # 2");
        }},
        {"Head_Left_WithHole_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 2, 3, 1).Overwrite(NewTrimmedClip(3, 1), 9, {.select = true}).Gives("0 A 3 B 6 - 9 X 12");
            s.QueryRoll(kHead, -0.5).Gives("-0.5", "8.5 # 12");
            // The hole reaches back to 6, yet X has only 1 of handle, so its head stops at 8.
            s.QueryRoll(kHead, -1.5).Gives("-1",   "8   # 12");
        }},
        {"Head_Left_WithHole_BigHandle", [](Scene& s) {
            s.Trimmed(1, 2, 1, 2).Overwrite(NewTrimmedClip(1, 2), 3, {.select = true}).Gives("0 A 1 B 2 - 3 X 4");
            s.QueryRoll(kHead, -0.5).Gives("-0.5", "2.5 # 4");
            // Here the hole is the limit: X's head stops at 2, where B ends. No frame is held
            // back, since B isn't trimmed.
            s.QueryRoll(kHead, -1.5).Gives("-1",   "2   # 4");
        }},
        {"Head_MultipleTracks", [](Scene& s) {
            s.Trimmed(2, 5, 1, 1).Select("v: B G C H D I");
            s.QueryRoll(kHead,  0.5).Gives("0.5",  "v0 v1: 0 # 1.5 # 2");
            s.QueryRoll(kHead, -0.5).Gives("-0.5", "v0 v1: 0 # 0.5 # 2");
        }},
        {"Tail_Left_Butted", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B");
            s.QueryRoll(kTail, -0.5).Gives("-0.5",  "1 # 1.5  # 3");
            s.QueryRoll(kTail, -1.5).Gives("-1+1f", "1 # 1+1f # 3");
        }},
        {"Tail_Left_WithHole", [](Scene& s) {
            // Overwrite leaves X selected, so it must be deselected before B is chosen, or both
            // would take part in the roll.
            s.Trimmed(1, 2, 1, 1).Overwrite(NewTrimmedClip(1, 1), 3, {.select = true})
                .Gives("0 A 1 B 2 - 3 X 4").Deselect().Select("B");
            s.QueryRoll(kTail, -0.5).Gives("-0.5",  "1 # 1.5");
            s.QueryRoll(kTail, -1.5).Gives("-1+1f", "1 # 1+1f");
        }},
        {"Tail_Right_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 3, 3, 1).Select("B");
            s.QueryRoll(kTail, 0.5).Gives("0.5", "3 # 6.5 # 9");
            s.QueryRoll(kTail, 1.5).Gives("1",   "3 # 7   # 9");
        }},
        {"Tail_Right_BigHandle", [](Scene& s) {
            s.Trimmed(1, 3, 1, 2).Select("B");
            s.QueryRoll(kTail, 0.5).Gives("0.5",  "1 # 2.5  # 3");
            // C, at 2 to 3, must keep a frame, so the cut stops at 3-1f although B's handle is 2.
            s.QueryRoll(kTail, 1.5).Gives("1-1f", "1 # 3-1f # 3");
        }},
        {"Tail_Right_WithHole_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 2, 3, 1).Overwrite(NewTrimmedClip(3, 1), 9, {.select = true})
                .Gives("0 A 3 B 6 - 9 X 12").Deselect().Select("B");
            s.QueryRoll(kTail, 0.5).Gives("0.5", "3 # 6.5");
            s.QueryRoll(kTail, 1.5).Gives("1",   "3 # 7");
        }},
        {"Tail_Right_WithHole_BigHandle", [](Scene& s) {
            s.Trimmed(1, 2, 1, 2).Overwrite(NewTrimmedClip(1, 1), 3, {.select = true})
                .Gives("0 A 1 B 2 - 3 X 4").Deselect().Select("B");
            s.QueryRoll(kTail, 0.5).Gives("0.5", "1 # 2.5");
            // B's tail may fill the hole up to 3, where X starts, and goes no further although it
            // has 2 of handle.
            s.QueryRoll(kTail, 1.5).Gives("1",   "1 # 3");
        }},
        {"Tail_MultipleTracks", [](Scene& s) {
            // The same runs as in Head_MultipleTracks, now rolled at the tail of D and I. The
            // range covers these clips and the ones after them, 3 to 5.
            s.Trimmed(2, 5, 1, 1).Select("v: B G C H D I");
            s.QueryRoll(kTail,  0.5).Gives("0.5",  "v0 v1: 3 # 4.5 # 5");
            s.QueryRoll(kTail, -0.5).Gives("-0.5", "v0 v1: 3 # 3.5 # 5");
        }},
    });
    // clang-format on
}

} // namespace BE
