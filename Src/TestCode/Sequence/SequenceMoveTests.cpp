/*
 * Checks moves of selected clips, which overwrite by default and insert on request. The first
 * number is an offset from the current place, not a target time.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceMoveTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("move", "SequenceMoveTests", {
        {"OverwriteSingleAVClip_SameTrack", [](Scene& s) {
            // B moves from 1 to 4 and leaves a hole behind.
            s.Filled(1, 3).Select("B").Move(3).Gives("0 A 1 - 2 C 3 - 4 B 5");
        }},
        {"OverwriteSingleAVClip_DifferentTrack", [](Scene& s) {
            s.Filled(2, 3).Select("B").Move(3, {.videoTracks = 1, .audioTracks = 1})
                .Gives("va0: 0 A 1 - 2 C 3; va1: 0 D 1 E 2 F 3 - 4 B 5");
        }},
        {"OverwriteMultipleAVClip_SameTrack", [](Scene& s) {
            // The run ends at 4.5 and covers the first half of E, which does not move.
            s.Filled(1, 5).Select("B C D").Move(0.5).Gives("0 A 1 - 1.5 B 2.5 C 3.5 D 4.5 E@0.5 5");
        }},
        {"OverwriteMultipleAVClip_DifferentTrack", [](Scene& s) {
            s.Filled(2, 3).Select("D E F").Move(4, {.videoTracks = -1, .audioTracks = -1})
                .Gives("va0: 0 A 1 B 2 C 3 - 4 D 5 E 6 F 7; va1: -");
        }},
        {"InsertSingleAVClip_SameTrack", [](Scene& s) {
            // D splits B at 1.5 and pushes what follows by one second, its own old place included,
            // so the hole lies at 4 to 5.
            s.Filled(1, 5).Select("D").Move(-1.5, {.insert = true}).Gives("0 A 1 B 1.5 D 2.5 B@0.5 3 C 4 - 5 E 6");
        }},
        {"InsertMultipleAVClip_SameTrack", [](Scene& s) {
            // Three seconds are pushed in at 0.5, so the old place of the clips ends up from 4 to
            // 7.
            s.Filled(1, 5).Select("B C D").Move(-0.5, {.insert = true})
                .Gives("0 A 0.5 B 1.5 C 2.5 D 3.5 A@0.5 4 - 7 E 8");
        }},
    });
    // clang-format on
}

} // namespace BE
