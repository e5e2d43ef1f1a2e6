#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Audio48000, kelmediatypes::kFrameRate_Video30;

struct Points {
    int in, out;
};

// The points are frames.
IMasterClipRef CreatePair(Points inVideo, Points inAudio)
{
    const IMasterClipRef masterClip = CreateTestAVMasterClip(TickTime(10.0));
    for (const auto& [mediaType, points] : {std::pair{kMediaType_Video, inVideo}, std::pair{kMediaType_Audio, inAudio}})
        SetPoints(masterClip, mediaType, TickTime(points.in, kFrameRate_Video30),
                  TickTime(points.out, kFrameRate_Video30));
    return masterClip;
}

// They are samples.
IMasterClipRef CreateSound(Points inPoints)
{
    const IMasterClipRef masterClip = CreateTestAudioMasterClip(TickTime(10.0));
    SetPoints(masterClip, kMediaType_Audio, TickTime(inPoints.in, kFrameRate_Audio48000),
              TickTime(inPoints.out, kFrameRate_Audio48000));
    return masterClip;
}

ITrackItemSelectionRef Named(Scene& inScene, const ITrackItemSelectionRef& inSelection)
{
    inScene.GetStage().GetPainter().NameNew(ITrackItemGroupRef(inSelection));
    return inSelection;
}

ITrackItemSelectionRef Lay(Scene& inScene, const IMasterClipRef& inMasterClip, const FrameRate& inRate)
{
    return Named(inScene, TrackItemSelectionFactory::CreateSelection(inMasterClip, inRate, nullptr, false));
}

ITrackItemSelectionRef LayInARow(Scene& inScene, const std::vector<IMasterClipRef>& inMasterClips)
{
    return Named(inScene, TrackItemSelectionFactory::CreateSelection(inMasterClips, kFrameRate_Video30, nullptr, true,
                                                                     true, nullptr, false));
}

ITrackItemSelectionRef VideoAlignedSingle(Scene& s)
{
    return Lay(s, CreatePair({10, 20}, {15, 20}), kFrameRate_Video30);
}
ITrackItemSelectionRef AudioAlignedSingle(Scene& s) { return Lay(s, CreateSound({100, 200}), kFrameRate_Audio48000); }
ITrackItemSelectionRef VideoAlignedMultiple(Scene& s)
{
    return LayInARow(s, {CreatePair({10, 20}, {10, 25}), CreatePair({10, 20}, {5, 20})});
}

void Expect(Scene& inScene, const ITrackItemSelectionRef& inSelection, std::string_view inPicture,
            Where inWhere = Where::current())
{
    inScene.GetStage().Expect(ITrackItemGroupRef(inSelection), inPicture, inWhere);
}

} // namespace

ORX::TestSuite* SequenceSelectionTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("selection", "SequenceSelectionTests", {
        {"Create_VideoAligned_Single", [](Scene& s) {
            Expect(s, VideoAlignedSingle(s), "v0: 0 X 10f; a0: 5f X 10f");
        }},
        {"Create_VideoAligned_Multiple", [](Scene& s) {
            Expect(s, VideoAlignedMultiple(s), "v0: 0 X 10f - 20f Y 30f; a0: 0 X 15f Y 30f");
        }},
        {"Create_AudioAligned_Single", [](Scene& s) {
            Expect(s, AudioAlignedSingle(s), "a0: 0 X 100s");
        }},
        // Sound that is cut between frames comes onto the frames of the pictures around it.
        {"Create_HybridAligned_Multiple", [](Scene& s) {
            Expect(s, LayInARow(s, {CreatePair({10, 20}, {10, 20}), CreateSound({1700, 5000}), CreatePair({0, 5}, {0, 5})}),
                   "v0: 0 X 10f - 12f Z 17f; a0: 0 X 10f Y 12f Z 17f");
        }},
    });
    // clang-format on
}

} // namespace BE
