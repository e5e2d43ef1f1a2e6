/*
 * Checks a selection of keyframes that is kept by time and belongs to one parameter. The fixture
 * gives the parameter keyframes at 1, 2 and 3 s, and the tests read the selection back as seconds
 * through Items. They cover how near a time must be to count, the independence of clones, and
 * actions that empty or retime the selection and are undone by an executor.
 */
#include "BE/Component/IKeyframeSelection.h"

#include <gtest/gtest.h>

#include "BE/Component/IComponentParamPrivate.h"
#include "Component/TestKeyframes.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/Executor.h"

namespace {

using namespace BE;
using kelmediatypes::TickTime;

struct KeyframeSelectionTests : testing::Test {
    // Declared before the selection, which is created from it; members are initialized in this
    // order.
    IComponentParamRef mParam = CreateParamForType(MF::ParamType<double>::kCode);
    IKeyframeSelectionRef mSelection = KeyframeSelectionFactory::CreateSelection(mParam);
    IExecutorRef mExecutor{ORX::NewInstance<Executor>()};

    KeyframeSelectionTests()
    {
        for (const double seconds : {1.0, 2.0, 3.0})
            IComponentParamPrivateRef(mParam)->AddKeyframe(MakeKeyframe(seconds, 0.0), false);
    }

    static std::vector<double> Items(const IKeyframeSelectionRef& inSelection)
    {
        // Starts with five items on purpose: GetItems has to replace what is in the vector, or
        // they would show up in the result.
        std::vector<IKeyframeSelection::Item> items(5);
        inSelection->GetItems(items);
        std::vector<double> seconds;
        for (const auto& [time, second] : items) {
            EXPECT_EQ(second, TickTime());
            seconds.push_back(time.ToSeconds());
        }
        return seconds;
    }
    std::vector<double> Items() const { return Items(mSelection); }
};

TEST_F(KeyframeSelectionTests, GivesAReferenceToItself)
{
    EXPECT_EQ(IKeyframeSelectionRef(mSelection->GetSelf()), mSelection);
}

TEST_F(KeyframeSelectionTests, SelectsKeyframesByTime)
{
    EXPECT_TRUE(mSelection->IsEmpty());
    mSelection->Select(TickTime(2.00009));
    // Too far from the keyframe at 1 s, so nothing is selected, while 0.00009 s was still near
    // enough to select the one at 2 s.
    mSelection->Select(TickTime(1.00011));
    EXPECT_EQ(Items(), std::vector{2.0});
    EXPECT_TRUE(mSelection->IsSelected(TickTime(2.0) + kMinKeyframeDistance));
    EXPECT_FALSE(mSelection->IsSelected(TickTime(2.00009))); // nearer than for selecting
    EXPECT_FALSE(mSelection->IsSelected(TickTime(1.0)));
    // Deselecting needs a closer match than selecting: 0.00001 s beside the keyframe already
    // leaves it selected.
    mSelection->Deselect(TickTime(2.00001));
    EXPECT_FALSE(mSelection->IsEmpty());

    const IKeyframeSelectionRef clone = mSelection->Clone();
    EXPECT_EQ(clone->GetParam(), mParam);
    // The clone shares the parameter but has its own list. It still holds only 2 s after this, so
    // one Deselect empties it.
    mSelection->SelectAll();
    clone->Deselect(TickTime(2.0));
    EXPECT_EQ(Items(), (std::vector{1.0, 2.0, 3.0}));
    EXPECT_TRUE(clone->IsEmpty());

    const IKeyframeSelectionRef none = KeyframeSelectionFactory::CreateSelection({});
    // A selection can be made without a parameter, but selecting all needs its keyframes and
    // throws.
    EXPECT_THROW(none->SelectAll(), ORX::NullInterfaceException);
}

TEST_F(KeyframeSelectionTests, FollowsEditsWithUndo)
{
    mSelection->SelectAll();
    mExecutor->ExecuteAction(mSelection->CreateDeleteAllAction());
    EXPECT_TRUE(mSelection->IsEmpty());
    // Removed directly and not by an action, so undo does not bring it back. The selection must
    // then return without 3 s, as no keyframe is there.
    IComponentParamPrivateRef(mParam)->RemoveKeyframe(TickTime(3.0));
    mExecutor->Undo();
    EXPECT_EQ(Items(), (std::vector{1.0, 2.0}));

    // From a time to another: to a free one, onto a selected one, from one that is not selected.
    const struct {
        double from, to;
        // Moving 1 onto the selected 2 leaves a single item, and undo has to separate them again.
        // A start time that is not selected, such as 4, changes nothing. The target needs no
        // keyframe: 5 is accepted though the parameter has none there.
        std::vector<double> expected;
    } kCases[] = {{1, 5, {2, 5}}, {1, 2, {2}}, {4, 2, {1, 2}}, {4, 5, {1, 2}}, {1, 1, {1, 2}}};
    for (const auto& each : kCases) {
        SCOPED_TRACE(testing::Message() << each.from << " to " << each.to);
        mExecutor->ExecuteAction(mSelection->CreateSetItemTimeAction(TickTime(each.from), TickTime(each.to)));
        EXPECT_EQ(Items(), each.expected);
        mExecutor->Undo();
        EXPECT_EQ(Items(), (std::vector{1.0, 2.0}));
    }
}

} // namespace
