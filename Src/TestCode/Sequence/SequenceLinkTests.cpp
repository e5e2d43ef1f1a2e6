/*
 * Checks the links that tie the video and audio of a clip together, both in a selection and in the
 * sequence. Two helpers compare a selection's picture and links; the tests then remove, overwrite,
 * lift or extract and look at which links are left. A link lasts while both sides still have a
 * piece, whatever their lengths, and goes when one side is gone.
 */
#include "Sequence/TrackItemSelection.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Video30;

// The links are compared by position, so inLinks has to list them in the order in which the
// selection returns them.
void CheckSelection(Scene& inScene, const ITrackItemSelectionRef& inSelection, std::string_view inItems,
                    std::vector<std::string_view> inLinks, Where inWhere = Where::current())
{
    Stage& stage = inScene.GetStage();
    // The links and the counts are read from the implementation class, so the interface is
    // converted first.
    const TrackItemSelectionRef selection(inSelection);
    // Clips of a selection built outside the scene have no names yet, so they get X, Y and Z
    // before any picture is compared.
    stage.GetPainter().NameNew(selection);
    stage.Expect(selection, inItems, inWhere);
    const std::vector<LinkRef> links = selection->GetLinks();
    // The list and the separate count both have to match, which catches the two drifting apart.
    ORX_CHECK(links.size() == inLinks.size() && selection->GetLinkCount() == inLinks.size());
    for (std::size_t i = 0; i < links.size(); ++i) stage.Expect(links[i], inLinks[i], inWhere);
    // Links alone do not make a group, so the group count stays zero in every case that uses this
    // check.
    ORX_CHECK(selection->GetGroupCount() == 0);
}

// That of the sequence.
void CheckSelection(Scene& inScene, std::string_view inItems, std::vector<std::string_view> inLinks,
                    Where inWhere = Where::current())
{
    // Passing inWhere on keeps the inner default argument from being evaluated here, so a failure
    // carries the place handed in by the test.
    CheckSelection(inScene, inScene.GetStage().GetSelection(), inItems, std::move(inLinks), inWhere);
}

} // namespace

ORX::TestSuite* SequenceLinkTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("link", "SequenceLinkTests", {
        {"SingleAVClipSelection", [](Scene& s) {
            CheckSelection(s, CreateSingleAVClipSelection(TickTime(1.0), kFrameRate_Video30), "0 X 1", {"0 X 1"});
        }},
        {"MultipleAVClipSelection", [](Scene& s) {
            CheckSelection(s, CreateMultipleAVClipSelection(3, TickTime(1.0), kFrameRate_Video30),
                           "0 X 1 Y 2 Z 3", {"0 X 1", "1 Y 2", "2 Z 3"});
        }},
        {"FilledSequence", [](Scene& s) {
            s.Filled(1, 3).Links({"0 A 1", "1 B 2", "2 C 3"}).Groups({});
        }},
        {"FindLink", [](Scene& s) {
            Stage& stage = s.Filled(1, 3).GetStage();
            const IClipTrackRef track(stage.GetTrack({kMediaType_Video, 0}));
            // Time 1.5 falls inside B, which runs from 1 to 2.
            stage.Expect(stage.GetSequence()->GetLink(track->GetItemAt(kTrackItemType_Clip, TickTime(1.5)), true), "1 B 2");
        }},
        {"AddSelectionLink", [](Scene& s) {
            CheckSelection(s.Filled(1, 3), "-", {});
            // Naming the video half is enough: SelectLinks brings in the whole link, audio
            // included.
            CheckSelection(s.SelectLinks("v: B"), "1 B 2", {"1 B 2"});
        }},
        {"RemoveSelectionLink", [](Scene& s) {
            const ITrackItemSelectionRef selection = s.Filled(1, 3).SelectLinks("v: B").GetStage().GetSelection();
            CheckSelection(s, "1 B 2", {"1 B 2"});
            // The link is looked up in the selection, not in the sequence, because it is the
            // selection that has to give it up.
            const ITrackItemGroupRef link = selection->FindLink(s.GetStage().FindItem("v: B"), true);
            s.GetStage().Expect(link, "1 B 2");
            selection->RemoveLink(link);
            CheckSelection(s, "-", {});
        }},
        {"RemoveSingleLink", [](Scene& s) {
            CheckSelection(s.Filled(1, 3).SelectLinks("v: B"), "1 B 2", {"1 B 2"});
            s.Links({"0 A 1", "1 B 2", "2 C 3"});
            // Both halves of B go with its link, while A and C keep theirs and do not move.
            s.Remove().Gives("0 A 1 - 2 C 3").Links({"0 A 1", "2 C 3"}).Groups({});
        }},
        {"RemoveMultipleLinks", [](Scene& s) {
            // The clips are named out of order, but the links come back in time order.
            CheckSelection(s.Filled(1, 3).SelectLinks("v: B A C"), "0 A 1 B 2 C 3", {"0 A 1", "1 B 2", "2 C 3"});
            s.Links({"0 A 1", "1 B 2", "2 C 3"});
            s.Remove().Gives("-").Links({}).Groups({});
        }},
        {"RemoveHalfSingleLink", [](Scene& s) {
            // Select takes just the video clip, so the selection holds an item but no link, unlike
            // SelectLinks above.
            CheckSelection(s.Filled(1, 3).Select("v: B"), "v0: 1 B 2", {});
            // The audio of B is still there, but without a partner its link is gone.
            s.Remove().Gives("v0: 0 A 1 - 2 C 3").Links({"0 A 1", "2 C 3"}).Groups({});
        }},
        {"RemoveHalfMultipleLinks", [](Scene& s) {
            CheckSelection(s.Filled(1, 3).Select("v: B A C"), "v0: 0 A 1 B 2 C 3", {});
            s.Remove().Gives("v0: -").Links({}).Groups({});
        }},
        {"OverwriteSingleClip", [](Scene& s) {
            // X arrives with a link of its own, which replaces that of B.
            s.Filled(1, 3).Overwrite(NewClips(1), 1).Gives("0 A 1 X 2 C 3");
            s.Links({"0 A 1", "1 X 2", "2 C 3"}).Groups({});
        }},
        {"OverwriteMultipleClips", [](Scene& s) {
            // One clip of three seconds covers A, B and C, so their three links give way to one.
            s.Filled(1, 3).Overwrite(NewClips(1, 3), 0).Gives("0 X 3").Links({"0 X 3"}).Groups({});
        }},
        {"OverwriteHalfMultipleClips", [](Scene& s) {
            // X has no audio, and the old audio clips have lost their video, so no pair is left to
            // link.
            s.Filled(1, 3).Overwrite(Clips{.duration = 3, .hasAudio = false}, 0).Gives("v0: 0 X 3").Links({}).Groups({});
        }},
        {"Lift", [](Scene& s) {
            // B is wholly inside the range and loses its link; the trimmed A and C keep theirs
            // with new bounds.
            s.Filled(1, 3).Lift(0.5, 2.5).Gives("0 A 0.5 - 2.5 C@0.5 3").Links({"0 A 0.5", "2.5 C@0.5 3"}).Groups({});
        }},
        {"LiftHalf", [](Scene& s) {
            // B and C lose only their video, which is enough to end their links.
            s.Filled(1, 4).LiftTrack("v0", 1, 3).Gives("v0: 0 A 1 - 3 D 4").Links({"0 A 1", "3 D 4"}).Groups({});
        }},
        {"LiftQuarter", [](Scene& s) {
            s.Filled(1, 4).LiftTrack("v0", 0.5, 3.5).Gives("v0: 0 A 0.5 - 3.5 D@0.5 4");
            // The halves of a link may differ in length: half a second of video stays linked to a
            // full second of audio.
            s.Links({"v0: 0 A 0.5; a0: 0 A 1", "v0: 3.5 D@0.5 4; a0: 3 D 4"}).Groups({});
        }},
        {"Extract", [](Scene& s) {
            s.Filled(1, 3).Extract(0.5, 2.5).Gives("0 A 0.5 C@0.5 1").Links({"0 A 0.5", "0.5 C@0.5 1"}).Groups({});
        }},
    });
    // clang-format on
}

} // namespace BE
