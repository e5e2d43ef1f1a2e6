/*
 * Removes clips, transitions and mixtures of them, and shows that the rest stays in place: a
 * removed clip takes its transitions along and leaves its place empty, while a removed transition
 * leaves its clips as they were.
 */
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

ORX::TestSuite* SequenceTransitionRemoveTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("remove", "SequenceTransitionRemoveTests", {
        {"Single_Transition", [](Scene& s) {
            s.Transitions(2, 1, 3, 1).Select("v: D.head").Remove().Gives("v1: 0 D 2.5<3>3.5 E 5.5<6>6.5 F 8<9");
        }},
        {"Single_Clip", [](Scene& s) {
            // The transition at 3 goes as well, since D was one side of it, so E now starts with a
            // plain edge.
            s.Transitions(2, 1, 3, 1).Select("v: D").Remove().Gives("v1: 3 E 5.5<6>6.5 F 8<9");
        }},
        {"Single_Both", [](Scene& s) {
            s.Transitions(2, 1, 3, 1).Select("v: F F.tail").Remove().Gives("v1: 0>1 D 2.5<3>3.5 E 6");
        }},
        {"Double_Clip", [](Scene& s) {
            // Both transitions of E go. The one at the end of F touches no removed clip and
            // survives.
            s.Transitions(2, 1, 3, 1).Select("v: E").Remove().Gives("v1: 0>1 D 3 - 6 F 8<9");
        }},
        {"Double_ClipAndTransition", [](Scene& s) {
            s.Transitions(2, 1, 3, 1).Select("v: D D.tail").Remove().Gives("v1: 3 E 5.5<6>6.5 F 8<9");
        }},
        {"Double_BothClips", [](Scene& s) {
            s.Transitions(2, 1, 3, 1).Select("v: E F").Remove().Gives("v1: 0>1 D 3");
        }},
        {"Double_ClipsAndTransition", [](Scene& s) {
            // Naming E.tail besides the clips that it joins changes nothing, as the clips take it
            // along anyway.
            s.Transitions(2, 1, 3, 1).Select("v: E F E.tail").Remove().Gives("v1: 0>1 D 3");
        }},
        {"Multiple_Clips", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Select("v: A B C").Remove().Gives("v0: -");
        }},
        {"Multiple_Transitions", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Select("v: A.head A.tail B.tail C.tail").Remove().Gives("v0: 0 A 3 B 6 C 9");
        }},
        {"Multiple_ClipsAndTransitions", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).Select("v: A B C A.head A.tail B.tail C.tail").Remove().Gives("v0: -");
        }},
    });
    // clang-format on
}

} // namespace BE
