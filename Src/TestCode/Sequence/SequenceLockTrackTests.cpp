/*
 * Checks that edits and queries leave locked tracks alone while still working on the rest.
 * Typically a test locks v0 alone, so a linked clip is edited in its audio half and its video
 * stays put. The queries come first and mostly expect feedback for unlocked tracks only; the edits
 * follow with pictures of the tracks that changed.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

// A track that a picture does not name has to be unchanged, and so has every locked one.
ORX::TestSuite* SequenceLockTrackTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("locktrack", "SequenceLockTrackTests", {
        {"QueryAdd", [](Scene& s) {
            s.Empty(2).Lock("v0").QueryAdd(NewClips(2), 1).Gives("Ok");
            s.Lock("a0").QueryAdd(NewClips(2), 1).Gives("Ok");
        }},
        {"QueryMove", [](Scene& s) {
            // Both moves shift video and audio by one track and let the sequence grow if it has
            // to.
            const MoveOptions up{.videoTracks = 1, .audioTracks = 1, .expand = true};
            const MoveOptions down{.videoTracks = -1, .audioTracks = -1, .expand = true};
            // The video of B is locked in place, so just its audio is shown arriving on a1.
            s.Filled(2, 3).Select("B").Lock("v0").QueryMove(0, up).Gives("Ok", "a1: 1 # 2");
            // With both halves of B locked there is nothing left to move, so the selection itself
            // is refused.
            s.Lock("a0").QueryMove(0, up).Gives("InvalidSelection");
            // E lies on the second tracks, and both targets are locked, so it is shown staying on
            // its own tracks.
            s.Deselect().Select("E").QueryMove(0, down).Gives("Ok", "va1: 1 # 2");
            // Once v0 is open the video can go down, while the audio still stays on a1.
            s.Unlock("v0").QueryMove(0, down).Gives("Ok", "v0: 1 # 2; a1: 1 # 2");
        }},
        {"QueryTrim", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Lock("v0").QueryTrim(kHead, 0.5, {.carryNextItem = true})
                .Gives("0.5", "a0: 1.5 # 2");
        }},
        {"QuerySlip", [](Scene& s) {
            // B and C slip as one run: the start at 1 and the end at 3 hold, and the cut between
            // them moves from 2 to 2.5.
            s.Trimmed(1, 4, 1, 1).Select("B C").Lock("v0").QuerySlip(0.5).Gives("0.5", "a0: 1 #@0.5 2.5 #@1 3");
        }},
        {"QuerySlide", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Lock("v0").QuerySlide(0.5).Gives("0.5", "a0: 0 # 1.5 # 2.5 # 3");
        }},
        {"QueryRoll", [](Scene& s) {
            s.Trimmed(1, 3, 1, 1).Select("B").Lock("v0").QueryRoll(kHead, 0.5).Gives("0.5", "a0: 0 # 1.5 # 2");
        }},
        {"QueryAddTransition", [](Scene& s) {
            // A transition has no audio half to fall back on here, so the locked track makes the
            // whole query fail.
            s.Trimmed(1, 3, 3, 1).Select("A").Lock("v0").QueryAddTransition("v0", 3).Gives("LockedObject");
        }},
        {"Add", [](Scene& s) {
            // The video cannot go to v0, so it lands on v1, while the audio still uses a0.
            s.Empty(1).Lock("v0").Overwrite(NewClips(2), 1).Gives("a0: 1 X 2 Y 3; v1: 1 X 2 Y 3");
        }},
        {"Move", [](Scene& s) {
            // The audio of B moves from 1 on a0 to 2 on a1, behind C and D; its video stays on v0.
            s.Filled(2, 2).Select("B").Lock("v0").Move(1, {.videoTracks = 1, .audioTracks = 1, .expand = true})
                .Gives("a0: 0 A 1; a1: 0 C 1 D 2 B 3");
        }},
        {"Remove", [](Scene& s) {
            s.Filled(1, 1).Select("A").Lock("v0").Remove().Gives("a0: -");
        }},
        {"Razor", [](Scene& s) {
            s.Filled(1, 1, 2).Lock("v0").Razor(1).Gives("a0: 0 A 1 A@1 2");
        }},
        {"Lift", [](Scene& s) {
            s.Filled(1, 1, 3).Lock("v0").Lift(1, 2).Gives("a0: 0 A 1 - 2 A@2 3");
        }},
        {"Extract", [](Scene& s) {
            // The other three tracks close up by one second, so v0 is left a second longer than
            // they are.
            s.Filled(2, 3).Lock("v0").Extract(1, 2).Gives("a0: 0 A 1 C 2; va1: 0 D 1 F 2");
        }},
        {"RippleDelete", [](Scene& s) {
            // The locks are on the second tracks, so the ripple closes the gap on the first ones
            // alone.
            s.Filled(2, 3).Select("B").Lock("v1").Lock("a1").Remove({.ripple = true}).Gives("0 A 1 C 2");
        }},
        {"Trim", [](Scene& s) {
            s.Filled(1, 1).Select("A").Lock("v0").Trim(kTail, -0.5, {.carryNextItem = true}).Gives("a0: 0 A 0.5");
        }},
        {"Slip", [](Scene& s) {
            // The media of A starts at 1 before the slip and at 0.5 after it, so A grows to 1.5
            // seconds and B gives up its last half second.
            s.Trimmed(1, 2, 1, 1).Select("A B").Lock("v0").Slip(0.5).Gives("a0: 0 A@0.5 1.5 B 2");
        }},
        {"Slide", [](Scene& s) {
            // A grows to 1.5, B keeps its length, and C starts half a second later, its media
            // offset going from 1 to 1.5.
            s.Trimmed(1, 3, 1, 1).Select("B").Lock("v0").Slide(0.5).Gives("a0: 0 A 1.5 B 2.5 C@1.5 3");
        }},
        {"Roll", [](Scene& s) {
            // The cut goes from 1 to 0.5, so B gains half a second at its head and its media
            // offset drops from 1 to 0.5.
            s.Trimmed(1, 2, 1, 1).Select("B").Lock("v0").Roll(kHead, -0.5).Gives("a0: 0 A 0.5 B@0.5 2");
        }},
    });
    // clang-format on
}

} // namespace BE
