/*
 * Checks which items are selected and linked after edits and undo, and how selections built from
 * master clips are laid out and added. The helpers make master clips with exact in and out points,
 * turn them into a selection, and name its items so that a picture can refer to them. Expect then
 * compares a selection directly, whereas Add puts one into the sequence and returns an Edit to
 * compare. In these pictures "f" counts frames and "s" audio samples.
 */
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Audio48000, kelmediatypes::kFrameRate_Video30;

// Plain counts without a unit. Their meaning comes from the rate passed to Mark.
struct Points {
    int in, out;
};

// Sets both points through executed actions. The rate decides the unit: {10, 20} is a range of
// frames at kFrameRate_Video30 and a range of samples at kFrameRate_Audio48000.
void Mark(const IClipRef& ioClip, Points inPoints, const FrameRate& inRate)
{
    Execute(ioClip->CreateSetInPointAction(TickTime(inPoints.in, inRate)));
    Execute(ioClip->CreateSetOutPointAction(TickTime(inPoints.out, inRate)));
}

// The points are frames.
IMasterClipRef CreatePair(Points inVideo, Points inAudio)
{
    // Ten seconds is 300 frames at this rate, so the points used below lie within the media.
    const IMasterClipRef masterClip = CreateTestAVMasterClip(TickTime(10.0));
    Mark(masterClip->GetClip(kMediaType_Video, 0), inVideo, kFrameRate_Video30);
    Mark(masterClip->GetClip(kMediaType_Audio, 0), inAudio, kFrameRate_Video30);
    return masterClip;
}

// They are samples.
IMasterClipRef CreateSound(Points inPoints)
{
    const IMasterClipRef masterClip = CreateTestAudioMasterClip(TickTime(10.0));
    Mark(masterClip->GetClip(kMediaType_Audio, 0), inPoints, kFrameRate_Audio48000);
    return masterClip;
}

// Returns the selection it was given, so that it can wrap a call that creates one. Without names,
// the items couldn't be matched with the letters in a picture.
ITrackItemSelectionRef Named(Scene& inScene, const ITrackItemSelectionRef& inSelection)
{
    inScene.GetStage().GetPainter().NameNew(ITrackItemGroupRef(inSelection));
    return inSelection;
}

ITrackItemSelectionRef Lay(Scene& inScene, const IMasterClipRef& inMasterClip, const FrameRate& inRate)
{
    return Named(inScene, TrackItemSelectionFactory::CreateSelection(inMasterClip, inRate, nullptr, false));
}

// Lays the clips one after another on a grid of video frames, even when some of them hold only
// sound.
ITrackItemSelectionRef LayInARow(Scene& inScene, const std::vector<IMasterClipRef>& inMasterClips)
{
    return Named(inScene, TrackItemSelectionFactory::CreateSelection(inMasterClips, kFrameRate_Video30, nullptr, true,
                                                                     true, nullptr, false));
}

// The audio starts 5 frames after the video in the media, and that distance has to survive in the
// selection.
ITrackItemSelectionRef VideoAlignedSingle(Scene& s)
{
    return Lay(s, CreatePair({10, 20}, {15, 20}), kFrameRate_Video30);
}
ITrackItemSelectionRef AudioAlignedSingle(Scene& s) { return Lay(s, CreateSound({100, 200}), kFrameRate_Audio48000); }
// X's audio runs 5 frames past its video, and Y's audio starts 5 frames before its own. Both audio
// items are therefore 15 frames long and both video items 10.
ITrackItemSelectionRef VideoAlignedMultiple(Scene& s)
{
    return LayInARow(s, {CreatePair({10, 20}, {10, 25}), CreatePair({10, 20}, {5, 20})});
}

void Expect(Scene& inScene, const ITrackItemSelectionRef& inSelection, std::string_view inPicture,
            Where inWhere = Where::current())
{
    inScene.GetStage().Expect(ITrackItemGroupRef(inSelection), inPicture, inWhere);
}

// The media types of the items as the group lists them, "vaav": a picture sorts them into tracks.
std::string PrintOrder(const ITrackItemGroupRef& inGroup)
{
    // Keeps the order in which GetItems returns the items, as that order is what is being checked.
    // Whatever isn't video counts as "a".
    std::vector<ITrackItemRef> items;
    inGroup->GetItems(items);
    std::string order;
    for (const ITrackItemRef& item : items) order += item->GetMediaType() == kMediaType_Video ? 'v' : 'a';
    return order;
}

// Asks for the link from each item named A, so the video and the audio item must both be linked
// and report the same order.
void CheckLinkOfA(const Stage& inStage, std::string_view inOrder)
{
    for (const ITrackItemRef& item : inStage.FindItems("A")) {
        ORX_CHECK(IClipTrackItemRef(item)->IsLinked());
        ORX_CHECK(PrintOrder(inStage.GetSequence()->GetLink(item, true)) == inOrder);
    }
}

// The offset is read from a picture time such as "30f" or "2000s". The selection is made by inMake
// inside the action callback, so callers pass the function and not a finished selection.
Edit Add(Scene& inScene, ITrackItemSelectionRef (*inMake)(Scene&), std::string_view inOffset, const Guid& inMediaType)
{
    Stage& stage = inScene.GetStage();
    const TickTime offset = stage.GetPainter().ReadTime(inOffset);
    return stage.Perform("Add", [&] {
        return stage.GetEditor()->CreateAddItemsAction(inMake(inScene), offset, 0, 0, {}, false, false, false,
                                                       inMediaType);
    });
}

} // namespace

ORX::TestSuite* SequenceSelectionTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("selection", "SequenceSelectionTests", {
        {"Single_AddMultipleClips", [](Scene& s) {
            s.Empty(1).Overwrite(NewClips(2), 0).Gives("0 X 1 Y 2").Links({"0 X 1", "1 Y 2"}).Selected("-");
            // One undo takes back the whole selection of both clips.
            s.SelectLinks("X Y").Selected("0 X 1 Y 2").Undo().Selected("-");
        }},
        {"Multiple_AddSingleClip", [](Scene& s) {
            s.Empty(1).Overwrite(NewClips(1), 0).Gives("0 X 1").Links({"0 X 1"});
            s.Overwrite(NewClips(1), 1).Gives("0 X 1 Y 2").Links({"0 X 1", "1 Y 2"}).Selected("-");
            // Here the clips came from two overwrites, and the selection goes back in two steps:
            // first Y is dropped, then X.
            s.SelectLinks("X Y").Selected("0 X 1 Y 2").Undo().Selected("0 X 1").Undo().Selected("-");
        }},
        {"Single_RemoveMultipleClips", [](Scene& s) {
            s.Filled(1, 2).SelectLinks("A B").Remove().Gives("-").Links({}).Selected("-");
            // Neither undoing the removal nor redoing it brings the selection back.
            s.Undo().Redo().Selected("-");
        }},
        {"Multiple_RemoveSingleClip", [](Scene& s) {
            s.Filled(1, 2).Selected("-");
            s.SelectLinks("B").Selected("1 B 2").Remove().Gives("0 A 1").Links({"0 A 1"}).Selected("-");
            s.SelectLinks("A").Selected("0 A 1").Remove().Gives("-").Links({}).Selected("-");
            s.Undo().Selected("-").Undo().Selected("-").Redo().Selected("-").Redo().Selected("-");
        }},
        {"Multiple_MoveSingleClip", [](Scene& s) {
            s.Filled(1, 3).Selected("-");
            // C lands on A at 0 to 1 and replaces it, link included. The moved clip stays
            // selected.
            s.SelectLinks("C").Selected("2 C 3").Move(-2).Gives("0 C 1 B 2").Links({"0 C 1", "1 B 2"}).Selected("0 C 1");
            s.Deselect().SelectLinks("B").Selected("1 B 2").Move(-1).Gives("0 B 1").Links({"0 B 1"}).Selected("0 B 1");
        }},
        {"Single_MoveHalfLink", [](Scene& s) {
            s.Filled(1, 1).Select("v: A").Selected("v0: 0 A 1").Move(1).Gives("v0: 1 A 2");
            // Moving only the video leaves the audio at 0 to 1. The two stay in one link although
            // their times now differ.
            s.Links({"v0: 1 A 2; a0: 0 A 1"}).Selected("v0: 1 A 2");
            // The video now starts after the audio and is listed second. Undo restores the equal
            // starts and the order "va", and redo turns it round again.
            CheckLinkOfA(s.GetStage(), "av");
            CheckLinkOfA(s.Undo().GetStage(), "va");
            CheckLinkOfA(s.Redo().GetStage(), "av");
        }},
        {"Create_VideoAligned_Single", [](Scene& s) {
            Expect(s, VideoAlignedSingle(s), "v0: 0 X 10f; a0: 5f X 10f");
        }},
        {"Create_VideoAligned_Multiple", [](Scene& s) {
            const ITrackItemSelectionRef selection = VideoAlignedMultiple(s);
            // Y as a whole starts at 15f, where X's audio ends. Its video comes 5 frames later, so
            // v0 has a hole from 10f to 20f.
            Expect(s, selection, "v0: 0 X 10f - 20f Y 30f; a0: 0 X 15f Y 30f");
            // X's two items start at 0, Y's audio at 15f and its video at 20f, hence "vaav".
            ORX_CHECK(PrintOrder(ITrackItemGroupRef(selection)) == "vaav");
        }},
        {"Create_AudioAligned_Single", [](Scene& s) {
            Expect(s, AudioAlignedSingle(s), "a0: 0 X 100s");
        }},
        // Sound that is cut between frames comes onto the frames of the pictures around it.
        {"Create_HybridAligned_Multiple", [](Scene& s) {
            // A frame is 48000 / 30 = 1600 samples, so the 3300 samples of Y are 2.0625 frames. Y
            // gets exactly two, 10f to 12f, and Z can start on a frame.
            Expect(s, LayInARow(s, {CreatePair({10, 20}, {10, 20}), CreateSound({1700, 5000}), CreatePair({0, 5}, {0, 5})}),
                   "v0: 0 X 10f - 12f Z 17f; a0: 0 X 10f Y 12f Z 17f");
        }},
        {"Add_VideoAligned_Single", [](Scene& s) {
            // The offset of 30f is added to both items, so the audio still starts 5 frames after
            // the video.
            Add(s.Empty(1), VideoAlignedSingle, "30f", kMediaType_Video).Gives("v0: 30f X 40f; a0: 35f X 40f");
        }},
        {"Add_VideoAligned_Multiple", [](Scene& s) {
            Add(s.Empty(1), VideoAlignedMultiple, "30f", kMediaType_Video)
                .Gives("v0: 30f X 40f - 50f Y 60f; a0: 30f X 45f Y 60f");
        }},
        {"Add_AudioAligned_Single", [](Scene& s) {
            // The offset and the length are in samples, 2000 + 100 = 2100. Neither is moved to a
            // video frame, which would be a multiple of 1600.
            Add(s.Empty({.videoTracks = 0}), AudioAlignedSingle, "2000s", kMediaType_Audio).Gives("a0: 2000s X 2100s");
        }},
    });
    // clang-format on
}

} // namespace BE
