/*
 * Checks how groups of clips are made, found, merged and lost, and how they follow edits. The
 * tests group clips on a filled scene, apply an edit and compare the groups, often with the links,
 * since every clip pair is linked and grouping must leave that intact. Groups of the sequence and
 * groups held by its selection are separate: changing the second does not touch the first.
 */
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

// The item is looked up by name first; the result is NULL for a clip that is in no group.
ITrackItemGroupRef GroupOf(Scene& inScene, std::string_view inItem)
{
    return inScene.GetStage().GetSequence()->GetGroup(inScene.GetStage().FindItem(inItem));
}

} // namespace

ORX::TestSuite* SequenceGroupTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("group", "SequenceGroupTests", {
        // A group holds clips alone.
        {"WithTransition", [](Scene& s) {
            s.Transitions(1, 1, 3, 1).GroupItems("v: A A.tail B").Groups({"0 A 3 B 6"});
        }},
        // In the form for one track the second piece joins the group for every kind of host.
        {"Lift", [](Scene& s) {
            // Only video A is cut, leaving pieces at 0 to 1 and 2 to 3, while audio A stays whole.
            s.Filled(1, 3, 3).GroupItems("A B").LiftTrack("v0", 1, 2).Gives("v0: 0 A 1 - 2 A@2 3 B 6 C 9");
            s.Groups({"v0: 0 A 1 - 2 A@2 3 B 6; a0: 0 A 3 B 6"});
            // Now B goes on both kinds of track, and the group lives on with the three remaining
            // pieces of A.
            s.Lift(3, 6).Gives("v0: 0 A 1 - 2 A@2 3 - 6 C 9; a0: 0 A 3 - 6 C 9");
            s.Groups({"v0: 0 A 1 - 2 A@2 3; a0: 0 A 3"});
        }},
        {"Extract", [](Scene& s) {
            s.Filled(1, 4).GroupItems("A B C").Extract(0.5, 2.5).Gives("0 A 0.5 C@0.5 1 D 2");
            // B lay wholly inside the range and is gone. The rests of A and C stay grouped, each
            // with its own link, and D was never a member.
            s.Groups({"0 A 0.5 C@0.5 1"}).Links({"0 A 0.5", "0.5 C@0.5 1", "1 D 2"});
        }},
        {"Razor", [](Scene& s) {
            s.Filled(1, 3).GroupItems("A B").RazorTrack("v0", 1.5, {.linked = true}).Gives("0 A 1 B 1.5 B@0.5 2 C 3");
            // The right half of B stays in the group but gets a link of its own, separate from the
            // left half's.
            s.Groups({"0 A 1 B 1.5 B@0.5 2"}).Links({"0 A 1", "1 B 1.5", "1.5 B@0.5 2", "2 C 3"});
        }},
        // The partners come along, and so do their links.
        {"AddSingleGroup", [](Scene& s) {
            s.Filled(1, 3).GroupItems("v: A C").Groups({"0 A 1 - 2 C 3"}).Links({"0 A 1", "1 B 2", "2 C 3"});
        }},
        {"AddMultipleGroups", [](Scene& s) {
            s.Filled(1, 4).GroupItems("C D").GroupItems("A B").Groups({"0 A 1 B 2", "2 C 3 D 4"});
            // B and C come from different groups, so grouping them merges both groups whole, A and
            // D included.
            s.GroupItems("B C").Groups({"0 A 1 B 2 C 3 D 4"});
        }},
        {"FindGroup", [](Scene& s) {
            Stage& stage = s.Filled(1, 3).GroupItems("A B").GetStage();
            // Asking from the audio half finds the same group as asking from the video half.
            stage.Expect(GroupOf(s, "a: B"), "0 A 1 B 2");
            ORX_CHECK(GroupOf(s, "C") == NULL);
            // For a grouped clip the flag decides: false yields NULL, true still finds the link
            // inside the group.
            ORX_CHECK(stage.GetSequence()->GetLink(stage.FindItem("B"), false) == NULL);
            stage.Expect(stage.GetSequence()->GetLink(stage.FindItem("B"), true), "1 B 2");
        }},
        {"AddSelectionGroup", [](Scene& s) {
            Stage& stage = s.Filled(1, 3).GroupItems("A B").GetStage();
            // Nothing was selected before, so adding the group by way of A has to bring in B as
            // well.
            stage.GetSelection()->AddGroup(GroupOf(s, "A"));
            s.Selected("0 A 1 B 2");
            stage.Expect(stage.GetSelection()->FindGroup(stage.FindItem("B")), "0 A 1 B 2");
        }},
        {"RemoveSelectionGroup", [](Scene& s) {
            Stage& stage = s.Filled(1, 3).GroupItems("A B").Select("C").GetStage();
            stage.GetSelection()->AddGroup(GroupOf(s, "A"));
            // The group is found in the selection and removed from there, so the sequence keeps it
            // and C stays selected.
            stage.GetSelection()->RemoveGroup(stage.GetSelection()->FindGroup(stage.FindItem("B")));
            s.Selected("2 C 3").Groups({"0 A 1 B 2"});
        }},
        {"RemoveSingleGroup", [](Scene& s) {
            s.Filled(1, 4).GroupItems("A B").GroupItems("C D").Select("A B").Remove().Gives("2 C 3 D 4");
            s.Groups({"2 C 3 D 4"}).Links({"2 C 3", "3 D 4"});
        }},
        // A group goes with its last but one clip.
        {"RemoveMultipleGroups", [](Scene& s) {
            s.Filled(1, 4).GroupItems("A B").GroupItems("C D");
            // Only the video of D is selected, so its audio survives alone, too little for a group
            // or a link.
            s.Select("A B C; v: D").Remove().Gives("v0: -; a0: 3 D 4").Groups({}).Links({});
        }},
    });
    // clang-format on
}

} // namespace BE
