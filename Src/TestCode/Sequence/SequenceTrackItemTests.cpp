/*
 * Checks new clip items that lie on no track: which interfaces they answer, and that muting can be
 * done, undone and redone. The items come from CreateItem for one media type at a time, and the
 * scene of the suite is not used.
 */
#include "BE/Component/IComponentOwner.h"
#include "BE/Sequence/IAudioClipTrackItem.h"
#include "BE/Sequence/IVideoClipTrackItem.h"
#include "BE/Sequence/TrackItemFactory.h"
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

// The master clip has both picture and sound, and the child clip picks one of them by media type.
// Sound items get the video rate of 30 as well.
IClipTrackItemRef CreateItem(const Guid& inMediaType)
{
    const IChildClipRef childClip = CreateTestChildClip(CreateTestAVMasterClip(TickTime(1.0)), inMediaType);
    return TrackItemFactory::CreateClipTrackItem(childClip, kelmediatypes::kFrameRate_Video30, nullptr, 0);
}

void CheckMuting(const IClipTrackItemRef& inItem)
{
    // The item must start unmuted, since CheckSwitch expects the switch to be off before the
    // action runs.
    CheckSwitch([&] { return inItem->IsMuted(); }, inItem->CreateSetMutedAction(true));
}

} // namespace

ORX::TestSuite* SequenceTrackItemTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("trackitem", "SequenceTrackItemTests", {
        {"CreateVideo", [](Scene&) {
            const IClipTrackItemRef item = CreateItem(kMediaType_Video);
            ORX_CHECK(IsStoredAndAnswers<ITrackItem, IVideoClipTrackItem, IComponentOwner>(item));
        }},
        {"CreateAudio", [](Scene&) {
            const IClipTrackItemRef item = CreateItem(kMediaType_Audio);
            // A sound item must answer IAudioRenderable on top of what is asked of a picture item.
            ORX_CHECK(IsStoredAndAnswers<ITrackItem, IAudioClipTrackItem, IAudioRenderable, IComponentOwner>(item));
        }},
        {"SetVideoMuted", [](Scene&) { CheckMuting(CreateItem(kMediaType_Video)); }},
        {"SetAudioMuted", [](Scene&) { CheckMuting(CreateItem(kMediaType_Audio)); }},
    });
    // clang-format on
}

} // namespace BE
