/*
 * Checks how far the head or tail of selected clips can be trimmed. Unlike a roll, a trim doesn't
 * report a neighbour's range, so only the trimmed clip appears in the answer. QueryTrim returns
 * the clamped offset and the clip's new range. Shortening stops one frame before the clip would be
 * empty; lengthening stops at the end of the handle, at the next clip, or at time 0.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceQueryTrimTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("querytrim", "SequenceQueryTrimTests", {
        {"HeadTrim_Single_ToRight", [](Scene& s) {
            s.Filled(1, 3).Select("B");
            s.QueryTrim(kHead, 0.5).Gives("0.5",  "1.5  # 2");
            // B ends at 2 and must keep a frame, so the head stops at 2-1f.
            s.QueryTrim(kHead, 1.5).Gives("1-1f", "2-1f # 2");
        }},
        {"HeadTrim_Single_ToLeft_AtStart", [](Scene& s) {
            s.Filled(1, 3).Select("A");
            // A starts at 0, and nothing can begin earlier.
            s.QueryTrim(kHead, -0.5).Gives("0", "0 # 1");
        }},
        {"HeadTrim_Single_ToLeft_AtHole", [](Scene& s) {
            s.Filled(1, 2).Overwrite(NewTrimmedClip(1, 1), 5, {.select = true}).Gives("0 A 1 B 2 - 5 X 6");
            s.QueryTrim(kHead, -0.5).Gives("-0.5", "4.5 # 6");
            // The hole starts at 2, but X has 1 of handle, so its head goes from 5 to 4 at most.
            s.QueryTrim(kHead, -1.5).Gives("-1",   "4   # 6");
        }},
        {"HeadTrim_Single_ToLeft_Butted", [](Scene& s) {
            s.Filled(1, 2).Overwrite(NewTrimmedClip(1, 2), 3, {.select = true}).Gives("0 A 1 B 2 - 3 X 4");
            s.QueryTrim(kHead, -0.5).Gives("-0.5", "2.5 # 4");
            // X has 2 of handle, but B ends at 2, so the head stops there after moving 1.
            s.QueryTrim(kHead, -1.5).Gives("-1",   "2   # 4");
        }},
        {"HeadTrim_Multiple_ToRight", [](Scene& s) {
            // D, E and F fill the second track. Only D's head moves, so only its range, 0 to 1
            // before the trim, is reported.
            s.Filled(2, 3).Select("D E F");
            s.QueryTrim(kHead, 0.5).Gives("0.5",  "va1: 0.5  # 1");
            s.QueryTrim(kHead, 1.5).Gives("1-1f", "va1: 1-1f # 1");
        }},
        {"TailTrim_Single_ToLeft", [](Scene& s) {
            s.Filled(1, 3).Select("B");
            s.QueryTrim(kTail, -0.5).Gives("-0.5",  "1 # 1.5");
            s.QueryTrim(kTail, -1.5).Gives("-1+1f", "1 # 1+1f");
        }},
        {"TailTrim_Single_ToRight_AtEnd", [](Scene& s) {
            s.Filled(1, 1).Overwrite(NewTrimmedClip(1, 1), 1, {.select = true}).Gives("0 A 1 X 2");
            s.QueryTrim(kTail, 0.5).Gives("0.5", "1 # 2.5");
            // Nothing follows X, so only its handle of 1 limits the tail.
            s.QueryTrim(kTail, 1.5).Gives("1",   "1 # 3");
        }},
        {"TailTrim_Single_ToRight_AtHole", [](Scene& s) {
            // With clips of 3 the hole lies at 9 to 12. X fills its first third, which leaves more
            // room on the right than its handle of 1 can use.
            s.Trio(1, 2, 3).Overwrite(NewTrimmedClip(1, 1), 9, {.select = true})
                .Gives("0 A 3 B 6 C 9 X 10 - 12 D 15 E 18 F 21");
            s.QueryTrim(kTail, 0.5).Gives("0.5", "9 # 10.5");
            s.QueryTrim(kTail, 1.5).Gives("1",   "9 # 11");
        }},
        {"TailTrim_Single_ToRight_Butted", [](Scene& s) {
            s.Trio(1, 2, 3).Overwrite(NewTrimmedClip(1, 2), 10, {.select = true})
                .Gives("0 A 3 B 6 C 9 - 10 X 11 - 12 D 15 E 18 F 21");
            s.QueryTrim(kTail, 0.5).Gives("0.5", "10 # 11.5");
            // D starts at 12 and stops the tail there, although X has 2 of handle.
            s.QueryTrim(kTail, 1.5).Gives("1",   "10 # 12");
        }},
        {"TailTrim_Multiple_ToLeft", [](Scene& s) {
            // For a tail trim it is the last selected clip that changes, here F at 2 to 3.
            s.Filled(2, 3).Select("D E F");
            s.QueryTrim(kTail, -0.5).Gives("-0.5",  "va1: 2 # 2.5");
            s.QueryTrim(kTail, -1.5).Gives("-1+1f", "va1: 2 # 2+1f");
        }},
    });
    // clang-format on
}

} // namespace BE
