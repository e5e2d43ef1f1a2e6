#include <gtest/gtest.h>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "BE/Video/IMulticamEditor.h"
#include "Sequence/ClipTrack.h"
#include "Support/DocumentTexts.h"
#include "Support/Studio.h"
#include "Support/TestCutlists.h"
#include "Video/CameraSwitches.h"

namespace BE::Test {
namespace {

using kelmediatypes::TickTime;
using MulticamEditorFactory::kNoAudioTrack;

constexpr auto kVideoRate = kelmediatypes::kFrameRate_VideoNTSC;
constexpr ORX::SInt64 kSamples = 1602; // a little more than a frame
constexpr TickTime At(int inFrame) { return {inFrame, kVideoRate}; }

// Gives each entry as frame and value, so a switch to camera 2 at frame 20 reads "20:2". Booleans
// come out as 0 and 1.
template <class Value>
std::string ToText(const std::map<TickTime, Value>& inMap)
{
    std::string text;
    for (const auto& [time, value] : inMap)
        text += (text.empty() ? "" : " ") + std::to_string(time.ToFrame64(kVideoRate)) + ':' + std::to_string(value);
    return text;
}

TEST(CameraSwitches, ARecordingReplacesThoseFromItsStartToItsStop)
{
    // While recording, saved switches after the start are hidden. The stop brings back the camera
    // saved for that time: in the first row 2 has held since 20, so 30:2 is added and 40:1
    // returns. In the second row the stop meets the saved switch at 20 and makes no second one. In
    // the fourth it lies before the first saved switch and takes that one's camera. A stop without
    // a start changes nothing, and with nothing saved there is no camera to return to.
    const struct {
        std::map<int, int> saved;
        std::vector<int> starts; // with the cameras 3, 4, ...
        int stop;
        const char *during, *after;
    } cases[] = {
        {{{0, 1}, {20, 2}, {40, 1}}, {10}, 30, "0:1 10:3", "0:1 10:3 30:2 40:1"},
        {{{0, 1}, {20, 2}}, {10}, 20, "0:1 10:3", "0:1 10:3 20:2"},
        {{{0, 1}, {20, 2}}, {0}, 50, "0:3", "0:3 50:2"},
        {{{20, 2}, {40, 1}}, {5}, 10, "5:3", "5:3 10:2 40:1"},
        {{{0, 1}, {40, 2}}, {10, 20}, 30, "0:1 10:3 20:4", "0:1 10:3 20:4 30:1 40:2"},
        {{{0, 1}}, {}, 10, "0:1", "0:1"},
        {{}, {10}, 20, "10:3", "10:3"},
    };
    for (const auto& [saved, starts, stop, during, after] : cases) {
        CameraSwitches switches;
        for (const auto& [frame, camera] : saved) switches.Set(At(frame), camera);
        for (int camera = 3; const int start : starts) switches.StartRecording(At(start), camera++);
        EXPECT_EQ(ToText(switches.Get()), during);
        switches.StopRecording(At(stop));
        EXPECT_EQ(ToText(switches.Get()), after);
    }
}

// Writes down what it is asked for. The word "first" appears only when the context comes in empty,
// so its absence later proves that the editor hands back the context it was given.
struct CameraCutlists final : TestCutlistFactory {
    ORX::Result CreateMulticamCutlist(ORX::ORXUnknownRef& ioContext, const ORX::ORXUnknownRef&,
                                      const ORX::ORXUnknownRef&, const std::map<Time, std::uint64_t>& inCameras,
                                      bool inIsDoubleWidth, bool inIsRecording, Cutlist& outCutlist) override
    {
        asked = ToText(inCameras) + (inIsDoubleWidth ? " wide" : "") + (inIsRecording ? " recording" : "") +
                (ioContext ? "" : " first");
        // Both are filled even when the answer is a failure, so the editor has to go by the result
        // and not by whether a cutlist came out.
        ioContext = outCutlist = ORX::NewInstance<TestCutlist>();
        return answer;
    }
    std::string asked;
    ORX::Result answer = 0;
};

// Pictures:  0 [camera 1] 10 [camera 1] 20 [camera 2] 30 [a plain nest] 35   40 [camera 2] 50
// Sound:     three clips of a frame, with the cameras 0, 1 and 0
class Multicam : public testing::Test {
protected:
    Multicam()
    {
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(MF::kMediaType_Video);
        mStudio.Do(tracks->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kVideoRate)));
        // Start, end and camera, with -1 for a nest that is not made multicam. Frames 35 to 40
        // stay empty.
        const int pictures[][3] = {{0, 10, 1}, {10, 20, 1}, {20, 30, 2}, {30, 35, -1}, {40, 50, 2}};
        for (const auto& [start, end, camera] : pictures) {
            const IChildClipRef child = mFootage->CreateVideoChildClip(0);
            // The child clip is trimmed to the length of its place before the item is made from
            // it, then the item is shifted from zero to its start.
            mStudio.Do(child->GetClip()->CreateSetOutPointAction(At(end - start)));
            const ClipTrackItemRef item(TrackItemFactory::CreateClipTrackItem(child, kVideoRate, {}, 0));
            item->Shift(At(start));
            mStudio.Do(ClipTrack::CreateAddItemAction(tracks->GetClipTrack(0), item));
            if (camera >= 0) Select(item, camera);
        }
        // The clips touch each other without a gap, and clip % 2 gives the cameras 0, 1 and 0.
        for (const int clip : {0, 1, 2})
            Select(mStudio.AddClip(TrackOf(mSequence, 0), mFootage, {clip * kSamples, (clip + 1) * kSamples}),
                   clip % 2);
    }

    void Select(const ITrackItemRef& inItem, int inCamera)
    {
        const ISequenceContentRef content(ClipTrackItemRef(inItem)->GetClip()->GetContent());
        mStudio.Do(content->CreateSetIsMulticamAction(true));
        mStudio.Do(content->CreateSelectTrackIndexAction(inCamera));
    }

    IMulticamEditorRef Open(ORX::UInt64 inVideoTrack = 0, ORX::UInt64 inAudioTrack = 0, bool inIsWide = false) const
    {
        return MulticamEditorFactory::CreateMulticamEditor(mSequence, {}, mStudio.sourceFactory, inVideoTrack,
                                                           inAudioTrack, inIsWide);
    }

    static MF::IRenderableCutlistRef CutlistOf(const ORX::ORXUnknownRef& inProvider)
    {
        return MF::IRenderableCutlistProviderRef(inProvider)->GetRenderableCutlist(true);
    }

    // The level of each camera is its number and one.
    static TrackPlan Camera(float inNumber) { return {.clips = {{0, 40000, 0, Constant(inNumber + 1)}}}; }
    // Reads one sample at the start of each clip. Level 3 is written as "2", and silence as "-".
    // Because levels are one above the camera's number, camera 0 can be told from silence.
    static std::string CamerasHeard(const ORX::ORXUnknownRef& inRenderable)
    {
        const std::vector<float> sound = Listen(inRenderable, {}, 3 * kSamples).at(0);
        std::string text;
        for (const int clip : {0, 1, 2}) text += sound[clip * kSamples] ? char('0' + sound[clip * kSamples] - 1) : '-';
        return text;
    }

    // Has to stay the first member, since the footage and the sequence below are built with it and
    // are released before it.
    Studio mStudio;
    const IMasterClipRef mFootage =
        MasterClipFactory::CreateMasterClip(mStudio.Build({{Camera(0), Camera(1), Camera(2)}}), mStudio.sourceFactory);
    const ISequenceRef mSequence = mStudio.Build({{{}}});
};

TEST_F(Multicam, HandsTheSwitchesOfItsClipsAndOfTheUserToTheFactory)
{
    const auto factory = ORX::NewInstance<CameraCutlists>();
    const CutlistHost host(factory);
    const IMulticamEditorRef editor = Open(0, 0, true);
    // The entry at frame 7 is there to be thrown away. In the result the touching clips from 0 to
    // 30 are one stretch, and the plain nest counts as not covered, just like the gap after it.
    IMulticamEditor::Coverage coverage{{At(7), true}};
    editor->GetCoverage(coverage);
    EXPECT_EQ(ToText(coverage), "0:1 30:0 40:1 50:0");
    EXPECT_EQ(editor->GetFrameRect(), (ORX::ParamRect{0, 0, 1440, 480}));

    // Empties the note after each reading, so an empty text means that the editor used its cutlist
    // again without asking the factory.
    const auto ask = [&] { return CutlistOf(editor), std::exchange(factory->asked, {}); };
    EXPECT_EQ(ask(), "0:1 20:2 wide first");
    EXPECT_EQ(ask(), "");
    // Camera 1 is on at frame 15 already, so this adds no switch. The one at 45 falls inside a
    // clip and does.
    editor->SetCamera(At(15), 1);
    editor->SetCamera(At(45), 0);
    EXPECT_EQ(ask(), "0:1 20:2 45:0 wide");
    editor->SetRecording(At(10), 3, true);
    EXPECT_EQ(ask(), "0:1 10:3 wide recording");
    // The stop at 25 brings back camera 2, saved at 20, and the later switch at 45. The switch at
    // 20 itself is gone, as the recording covers it.
    editor->SetRecording(At(25), 3, false);
    EXPECT_EQ(ask(), "0:1 10:3 25:2 45:0 wide");
}

TEST_F(Multicam, ShowsTheSequenceAsItIsWhenTheFactoryFails)
{
    const auto factory = ORX::NewInstance<CameraCutlists>();
    const CutlistHost host(factory);
    factory->answer = ORX::kResult_Failure;
    const MF::IRenderableCutlistRef shown = CutlistOf(Open());
    ASSERT_TRUE(shown);
    // The very same cutlist that the video tracks give is expected, not just an equal one. Having
    // no factory at all, below, leads to the same result.
    EXPECT_EQ(shown, CutlistOf(mSequence->GetTrackGroup(MF::kMediaType_Video)));
    MF::SetCutlistFactory(nullptr);
    EXPECT_EQ(CutlistOf(Open()), shown);
}

TEST_F(Multicam, LeavesTheSequenceAsItWasAfterEveryPlayback)
{
    const std::string saved = ToXML(mSequence);
    IMulticamEditorRef editor = Open();
    // The time lies five samples into the second clip, yet the whole clip changes, and the clip
    // after it too. The first keeps its camera.
    editor->SetAudioCamera(AtFrame(kSamples + 5), 2);
    EXPECT_EQ(CamerasHeard(editor), "022");
    editor->SetAudioCamera(AtFrame(2 * kSamples), 1);
    EXPECT_EQ(CamerasHeard(editor), "021");
    editor->RestoreAudioCameras();
    EXPECT_EQ(CamerasHeard(editor), "010");

    editor->SetAudioCamera({}, 2);
    // Letting go of the editor has to restore the cameras without a call to RestoreAudioCameras.
    editor = nullptr;
    EXPECT_EQ(ToXML(mSequence), saved);
}

TEST_F(Multicam, RestoresTheCamerasOfClipsThatWereCutOrRemovedMeanwhile)
{
    IMulticamEditorRef editor = Open();
    // Cuts the first clip after the editor was opened, so the editor meets a clip that was not
    // there when it began.
    mStudio.Do(TrackRef(TrackOf(mSequence, 0))->CreateRazorAction(AtFrame(100)));
    editor->SetAudioCamera({}, 2);
    mStudio.Do(ITrackGroupRef(MixOf(mSequence))->CreateRemoveClipTrackAction(0));
    // At this point the clips are on no track of the sequence. Undo then brings the audio track
    // back, and its clips must have their own cameras again.
    editor = nullptr;
    mStudio.document->Undo();
    EXPECT_EQ(CamerasHeard(MixOf(mSequence)), "010");
}

TEST_F(Multicam, NeedsItsTracksButCanDoWithoutSound)
{
    EXPECT_THROW(Open(1, 0), exInvalidTrackIndex);
    // The largest number is refused as an audio track, so only kNoAudioTrack stands for an editor
    // without sound.
    EXPECT_THROW(Open(0, ORX::UInt64(-1)), exInvalidTrackIndex);

    const IMulticamEditorRef editor = Open(0, kNoAudioTrack);
    // Without an audio track this does nothing: the editor stays silent, and the sequence keeps
    // its cameras.
    editor->SetAudioCamera({}, 2);
    EXPECT_EQ(CamerasHeard(editor), "---");
    EXPECT_EQ(CamerasHeard(MixOf(mSequence)), "010");

    // An editor without sound must also open on a sequence with a master of 16 channels, and give
    // silence there.
    const ISequenceRef wide = mStudio.Build({.master = {.layout = MF::kAudioChannelType_16}});
    mStudio.Do(wide->GetTrackGroup(MF::kMediaType_Video)
                   ->CreateAppendClipTrackAction(TrackFactory::CreateVideoClipTrack(kVideoRate)));
    EXPECT_EQ(CamerasHeard(MulticamEditorFactory::CreateMulticamEditor(wide, {}, {}, 0, kNoAudioTrack, false)), "---");
}

} // namespace
} // namespace BE::Test
