/*
 * Checks slipping, which shifts the media inside selected clips while the outer edges stay put. A
 * positive offset lowers the in point shown after "@", a negative one raises it. Selected clips
 * that touch are treated as one run: the cuts inside the run move with the media, and only the
 * first clip's in point changes. QuerySlip returns the offset clamped by the handles and by the
 * one frame that each clip of a run must keep.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceQuerySlipTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("queryslip", "SequenceQuerySlipTests", {
        {"Single", [](Scene& s) {
            // B has 1 of spare media at each end, so its in point is 1 and can range from 0 to 2.
            s.Trimmed(1, 3, 1, 1).Select("B");
            s.QuerySlip( 0.5).Gives("0.5",  "1 #@0.5 2");
            // In point 1 minus the clamped offset of 1 gives 0, the start of the media.
            s.QuerySlip( 1.5).Gives("1",    "1 #@0   2");
            s.QuerySlip(-0.5).Gives("-0.5", "1 #@1.5 2");
            s.QuerySlip(-1.5).Gives("-1",   "1 #@2   2");
        }},
        {"Double_Disjoint", [](Scene& s) {
            // C isn't selected and so shows as "-". B and D aren't touching, and each gets its own
            // new in point.
            s.Trimmed(1, 5, 1, 1).Select("B D");
            s.QuerySlip( 0.5).Gives("0.5",  "1 #@0.5 2 - 3 #@0.5 4");
            s.QuerySlip( 1.5).Gives("1",    "1 #@0   2 - 3 #@0   4");
            s.QuerySlip(-0.5).Gives("-0.5", "1 #@1.5 2 - 3 #@1.5 4");
            s.QuerySlip(-1.5).Gives("-1",   "1 #@2   2 - 3 #@2   4");
        }},
        {"Double_Joint_BigHandle", [](Scene& s) {
            s.Trimmed(1, 4, 1, 2).Select("B C");
            // B starts 0.5 earlier in its media and runs on to 2.5. C still starts at media time
            // 2, but later in the sequence, and loses its tail.
            s.QuerySlip( 0.5).Gives("0.5",   "1 #@1.5  2.5  #@2 3");
            // C lies at 2 to 3 and must keep a frame, so the cut stops at 3-1f and B's in point at
            // 2-(1-1f), which is 1+1f.
            s.QuerySlip( 1.5).Gives("1-1f",  "1 #@1+1f 3-1f #@2 3");
            s.QuerySlip(-0.5).Gives("-0.5",  "1 #@2.5  1.5  #@2 3");
            // Now B is the one that shrinks to a frame: the cut stops at 1+1f and its in point at
            // 3-1f.
            s.QuerySlip(-1.5).Gives("-1+1f", "1 #@3-1f 1+1f #@2 3");
        }},
        {"Double_Joint_SmallHandle", [](Scene& s) {
            s.Trimmed(1, 4, 3, 1).Select("B C");
            s.QuerySlip( 0.5).Gives("0.5",  "3 #@0.5 6.5 #@1 9");
            s.QuerySlip( 1.5).Gives("1",    "3 #@0   7   #@1 9");
            s.QuerySlip(-0.5).Gives("-0.5", "3 #@1.5 5.5 #@1 9");
            // C must extend its tail to keep the run ending at 9. It has 1 of handle, so the cut
            // goes from 6 no further than 5.
            s.QuerySlip(-1.5).Gives("-1",   "3 #@2   5   #@1 9");
        }},
        {"Multiple_Disjoint", [](Scene& s) {
            s.Trimmed(1, 5, 1, 1).Select("A C E");
            s.QuerySlip( 0.5).Gives("0.5",  "0 #@0.5 1 - 2 #@0.5 3 - 4 #@0.5 5");
            s.QuerySlip( 1.5).Gives("1",    "0 #@0   1 - 2 #@0   3 - 4 #@0   5");
            s.QuerySlip(-0.5).Gives("-0.5", "0 #@1.5 1 - 2 #@1.5 3 - 4 #@1.5 5");
            s.QuerySlip(-1.5).Gives("-1",   "0 #@2   1 - 2 #@2   3 - 4 #@2   5");
        }},
        {"Multiple_Joint", [](Scene& s) {
            // C, in the middle, only moves: its length of 3 and its in point of 1 don't change. B
            // gives or takes media at the head of the run, D at its tail.
            s.Trimmed(1, 5, 3, 1).Select("B C D");
            s.QuerySlip( 0.5).Gives("0.5",  "3 #@0.5 6.5 #@1 9.5 #@1 12");
            s.QuerySlip( 1.5).Gives("1",    "3 #@0   7   #@1 10  #@1 12");
            s.QuerySlip(-0.5).Gives("-0.5", "3 #@1.5 5.5 #@1 8.5 #@1 12");
            s.QuerySlip(-1.5).Gives("-1",   "3 #@2   5   #@1 8   #@1 12");
        }},
        {"Multiple_Mixed", [](Scene& s) {
            // B C and E F form two runs, separated by the unselected D at 9 to 12. Each run gets
            // its own inner cut and its own changed in point.
            s.Trimmed(1, 7, 3, 1).Select("B C E F");
            s.QuerySlip(0.5).Gives("0.5", "3 #@0.5 6.5 #@1 9 - 12 #@0.5 15.5 #@1 18");
            s.QuerySlip(1.5).Gives("1",   "3 #@0   7   #@1 9 - 12 #@0   16   #@1 18");
        }},
        {"Multiple_Tracks", [](Scene& s) {
            s.Trimmed(2, 3, 1, 1).Select("v: B E");
            s.QuerySlip(0.5).Gives("0.5", "v0 v1: 1 #@0.5 2");
            s.QuerySlip(1.5).Gives("1",   "v0 v1: 1 #@0   2");
        }},
    });
    // clang-format on
}

} // namespace BE
