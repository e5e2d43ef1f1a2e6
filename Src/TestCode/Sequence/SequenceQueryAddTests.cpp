/*
 * Checks the range reported for clips that are about to be added or moved. QueryAdd takes new
 * clips and a time, while QueryMove takes the current selection, an offset and optional track
 * shifts. The answer is a status and a picture in which each "#" stands for one clip.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceQueryAddTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("queryadd", "SequenceQueryAddTests", {
        {"OverwriteSingleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).QueryAdd(NewClips(1), 1).Gives("Ok", "1 # 2");
        }},
        {"OverwriteMultipleAVClip_OnEmpty", [](Scene& s) {
            s.Empty(1).QueryAdd(NewClips(3), 4).Gives("Ok", "4 # 5 # 6 # 7");
        }},
        {"MoveSingleAVClip_SameTrack", [](Scene& s) {
            // With two tracks of three clips, D, E and F are on the second track. E sits at 1 to
            // 2, so an offset of 3 gives 4 to 5.
            s.Filled(2, 3).Select("E").QueryMove(3).Gives("Ok", "va1: 4 # 5");
        }},
        {"MoveSingleAVClip_DifferentTrack", [](Scene& s) {
            s.Filled(2, 3).Select("F").QueryMove(-1.5, {.videoTracks = -1, .audioTracks = -1}).Gives("Ok", "0.5 # 1.5");
        }},
        {"MoveMultipleAVClip_SameTrack", [](Scene& s) {
            s.Filled(2, 5).Select("F G H").QueryMove(5.5).Gives("Ok", "va1: 5.5 # 6.5 # 7.5 # 8.5");
        }},
        {"MoveMultipleAVClip_DifferentTrack", [](Scene& s) {
            s.Filled(2, 5).Select("H I J").QueryMove(-1.5, {.videoTracks = -1, .audioTracks = -1})
                .Gives("Ok", "0.5 # 1.5 # 2.5 # 3.5");
        }},
    });
    // clang-format on
}

} // namespace BE
