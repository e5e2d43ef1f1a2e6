#include "BE/Sequence/TrackItemFactory.h"
#include "TestCode/Sequence/Scene.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;

void CheckNewTransition(const Guid& inMediaType, const kelcore::UTF16String& inName)
{
    const ITransitionTrackItemRef transition =
        TrackItemFactory::CreateTransitionTrackItem(CreateTestTransition(inMediaType, inName), TickTime(1.0), 0.5f);
    ORX_CHECK(IsStoredAndAnswers<ITrackItem>(transition));
}

} // namespace

ORX::TestSuite* SequenceTransitionCoreTests::CreateSuite()
{
    // clang-format off
    return MakeSuite("core", "SequenceTransitionCoreTests", {
        {"CreateVideo", [](Scene&) { CheckNewTransition(kMediaType_Video, u"Test Video Transition"); }},
        {"CreateAudio", [](Scene&) { CheckNewTransition(kMediaType_Audio, u"Test Audio Transition"); }},
    });
    // clang-format on
}

} // namespace BE
