#include "Sequence/TrackItemSelection.h"
#include "TestCode/Sequence/SequenceTestUtils.h"
#include "TestCode/Sequence/SequenceTests.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

using namespace SequenceTestUtils;
using kelmediatypes::kFrameRate_Video30;

void CheckSelection(Scene& inScene, const ITrackItemSelectionRef& inSelection, std::string_view inItems,
                    std::vector<std::string_view> inLinks, Where inWhere = Where::current())
{
    Stage& stage = inScene.GetStage();
    const TrackItemSelectionRef selection(inSelection);
    stage.GetPainter().NameNew(selection);
    stage.Expect(selection, inItems, inWhere);
    const std::vector<LinkRef> links = selection->GetLinks();
    ORX_CHECK(links.size() == inLinks.size());
    for (std::size_t i = 0; i < links.size(); ++i) stage.Expect(links[i], inLinks[i], inWhere);
    ORX_CHECK(selection->GetGroupCount() == 0);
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
    });
    // clang-format on
}

} // namespace BE
