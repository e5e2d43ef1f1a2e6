#include "BE/Sequence/IAudioPan.h"
#include "BE/Sequence/ITrack.h"
#include "BE/Sequence/IVideoTrack.h"
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

ITrackRef CreateVideoTrack()
{
    return ITrackRef(CreateClipTrack(kMediaType_Video, kelmediatypes::kFrameRate_VideoNTSC));
}
ITrackRef CreateAudioTrack()
{
    return ITrackRef(CreateClipTrack(kMediaType_Audio, kelmediatypes::kFrameRate_Audio48000));
}

void CheckLocking(const ITrackRef& inTrack)
{
    CheckSwitch([&] { return inTrack->IsLocked(); }, inTrack->CreateSetLockedAction(true));
}
void CheckMuting(const ITrackRef& inTrack)
{
    CheckSwitch([&] { return inTrack->IsMuted(); }, inTrack->CreateSetMutedAction(true));
}

} // namespace

ORX::TestSuite* SequenceTrackTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("track", "SequenceTrackTests", {
        {"CreateVideoClipTrack", [](Scene&) { ORX_CHECK(IsStoredAndAnswers<IVideoTrack>(CreateVideoTrack())); }},
        {"CreateAudioClipTrack", [](Scene&) {
            ORX_CHECK(IsStoredAndAnswers<IAudioTrack, IAudioRenderable, IAudioPan>(CreateAudioTrack()));
        }},
        {"SetVideoTrackLocked", [](Scene&) { CheckLocking(CreateVideoTrack()); }},
        {"SetAudioTrackLocked", [](Scene&) { CheckLocking(CreateAudioTrack()); }},
        {"SetVideoTrackMuted", [](Scene&) { CheckMuting(CreateVideoTrack()); }},
        {"SetAudioTrackMuted", [](Scene&) { CheckMuting(CreateAudioTrack()); }},
    });
    // clang-format on
}

} // namespace BE
