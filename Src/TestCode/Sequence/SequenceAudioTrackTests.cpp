/*
 * Checks submix audio tracks made by a roster: one case tests which interfaces a new track
 * answers, and the others leave the checking of append, insert and remove to a fresh roster. The
 * scene that each case receives goes unused.
 */
#include "BE/Component/IComponentOwner.h"
#include "BE/Core/INotification.h"
#include "BE/Sequence/IAudioPan.h"
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/TrackRoster.h"

namespace BE {

using namespace SequenceTestUtils;

ORX::TestSuite* SequenceAudioTrackTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("audiotrack", "SequenceAudioTrackTests", {
        {"CreateAudioMixTrack", [](Scene&) {
            const ITrackRef track = SubMixRoster().Make();
            // A submix track holds no clips, so asking it for the clip track interface has to
            // yield NULL.
            ORX_CHECK(IClipTrackRef(track) == NULL);
            ORX_CHECK(IsStoredAndAnswers<IAudioTrack, IAudioRenderable, IAudioPan>(track));
            ORX_CHECK(IsStoredAndAnswers<IComponentOwner, INotification>(track));
        }},
        {"AppendSubMixTrack", [](Scene&) { SubMixRoster().CheckAppending(); }},
        {"InsertSubMixTrack", [](Scene&) { SubMixRoster().CheckInserting(); }},
        {"RemoveSubMixTrack", [](Scene&) { SubMixRoster().CheckRemoving(); }},
    });
    // clang-format on
}

} // namespace BE
