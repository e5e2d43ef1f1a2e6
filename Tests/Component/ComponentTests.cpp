/*
 * Checks how a component and its chain report changes, move keyframes and clone. The fixture puts
 * one effect into a chain that belongs to a document and counts the chain's change messages as the
 * document receives them. Edits are made as actions and run by the document, so undo is tested
 * along with them. TakeChangeCount returns the count and sets it back to zero, so each expectation
 * covers only what happened since the previous call.
 */
#include "Component/Component.h"

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/ComponentRegistration.h"
#include "Component/TestEffect.h"
#include "Component/TestKeyframes.h"
#include "Component/VideoComponentParamClasses.h"
#include "Support/DocumentTest.h"

namespace {

using namespace BE;
using namespace BE::Test;
using kelmediatypes::TickTime;

// A number with keyframes at the given seconds.
IComponentParamRef NewParam(const std::vector<double>& inKeyframes = {})
{
    const IComponentParamRef param = CreateParamForType(MF::ParamType<float>::kCode);
    const IComponentParamPrivateRef change(param);
    // The parameter varies over time only if it gets keyframes, so an empty list gives a parameter
    // with one constant value.
    change->SetTimeVarying(!inKeyframes.empty(), false);
    for (const double seconds : inKeyframes) change->AddKeyframe(MakeKeyframe<float>(seconds, 1), false);
    return param;
}

std::vector<double> KeyframesOf(const IComponentParamRef& inParam)
{
    std::vector<TickTime> times;
    // The whole time range is asked for, so keyframes that an edit moved to or below zero would
    // show up too.
    inParam->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
    std::vector<double> seconds;
    for (const TickTime& time : times) seconds.push_back(time.ToSeconds());
    return seconds;
}

IActionRef SetValue(const IComponentParamRef& inParam, float inValue)
{
    return IComponentParamEditorRef(inParam)->CreateSetValueAction(MakeKeyframe<float>(0, inValue), false);
}

// An effect in the chain of a document that counts how often the chain tells of a change.
struct ComponentTests : DocumentTest {
    ComponentTests()
    {
        RegisterComponentPoolers();
        mDocument->Add(INodePrivateRef(mChain));
        // The message type is tested by a cast that gives null for other messages, so they add 0
        // to the count.
        mDocument->onChildMessage = [this](const ORX::Message& inMessage) {
            mChangeCount += ORX::MessageAs<ComponentChainChangedMessage>(inMessage) != nullptr;
        };
        mChain->AppendComponentPrimitive(mEffect, false);
    }
    int TakeChangeCount() { return std::exchange(mChangeCount, 0); }

    // Not const, unlike the chain, because a test drops this reference to let the effect go.
    TestEffectRef mEffect = ORX::NewInstance<TestEffect>(u"Blur");
    const TestChainRef mChain = ORX::NewInstance<TestChain>();
    int mChangeCount = 0;
};

TEST_F(ComponentTests, TellsOnceOfAllThatChangesInATransaction)
{
    const ICompoundActionRef edit = CreateCompoundAction();
    for (int i = 0; i < 20; ++i) {
        mEffect->AddParam(NewParam());
        // The actions are only collected here; no value changes until the document executes the
        // compound.
        edit->AddAction(SetValue(mEffect->GetParam(i), 5));
    }
    edit->AddAction(mEffect->CreateSetBypassAction(true));
    // Discards whatever the setup has counted, so that the 1 below belongs to the transaction
    // alone.
    TakeChangeCount();
    mDocument->ExecuteAction(IActionRef(edit));
    EXPECT_EQ(TakeChangeCount(), 1);
    // Undo reverts 20 values and the bypass state, and must also be told of once.
    mDocument->Undo();
    EXPECT_EQ(TakeChangeCount(), 1);
    EXPECT_FALSE(mEffect->IsBypassed());
}

// The history holds parameters for longer than their component.
TEST_F(ComponentTests, LetsGoOfParametersThatLeaveAndTakesInNewOnes)
{
    const IComponentParamRef oldParam = NewParam(), keptParam = NewParam(), newParam = NewParam();
    mEffect->SetParams({oldParam, keptParam});
    mDocument->ExecuteAction(SetValue(oldParam, 5));
    mDocument->ExecuteAction(SetValue(keptParam, 5));
    // The count still includes the append in the constructor and SetParams, so it also shows that
    // neither of them sent a message.
    EXPECT_EQ(TakeChangeCount(), 2);

    mEffect->SetParams({newParam, keptParam});
    // The replaced parameter can still be edited through the document, but the chain must no
    // longer hear of it. A listener left behind on it would make the count 1.
    mDocument->ExecuteAction(SetValue(oldParam, 6));
    EXPECT_EQ(TakeChangeCount(), 0);
    mDocument->ExecuteAction(SetValue(newParam, 6));
    EXPECT_EQ(TakeChangeCount(), 1);

    // With the effect out of the chain and the last reference of the test dropped, undo runs
    // actions on parameters whose component may be gone. The test passes if that ends normally.
    mChain->RemoveLastComponentPrimitive();
    mEffect = nullptr;
    while (mDocument->CanUndo()) mDocument->Undo();
}

TEST_F(ComponentTests, MovesTheKeyframesOfAllParameters)
{
    // The parameter in the middle has no keyframes, so the edits must also cope with one that has
    // nothing to move.
    mEffect->SetParams({NewParam({1, 2, 4}), NewParam(), NewParam({3})});
    // Undoes each edit after checking it, so every call starts from 1, 2, 4 and 3 again.
    const auto check = [&](const IActionRef& inEdit, const std::vector<double>& inFirst,
                           const std::vector<double>& inLast) {
        mDocument->ExecuteAction(inEdit);
        EXPECT_EQ(KeyframesOf(mEffect->GetParam(0)), inFirst);
        EXPECT_EQ(KeyframesOf(mEffect->GetParam(2)), inLast);
        mDocument->Undo();
        EXPECT_EQ(KeyframesOf(mEffect->GetParam(0)), (std::vector<double>{1, 2, 4}));
        EXPECT_EQ(KeyframesOf(mEffect->GetParam(2)), (std::vector<double>{3}));
    };
    const auto atSpeed = [](double inSpeed) {
        return MF::CreateTimeTransform({}, inSpeed, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    };
    // A keyframe exactly at the start of the ripple moves as well: from 2 s on, 3 s are added, so
    // 2 becomes 5 and 4 becomes 7, while 1 stays.
    check(mChain->CreateRippleAction(TickTime(2), TickTime(3)), {1, 5, 7}, {6});
    check(mChain->CreateRippleAction(TickTime(2), {}), {1, 2, 4}, {3});
    check(mChain->CreateOffsetKeyframesAction(TickTime(-1)), {0, 1, 3}, {2});
    // Going from speed 1 to speed 2 doubles each keyframe time, for instance 4 to 8.
    check(mEffect->TransformKeyframes(atSpeed(1), atSpeed(2)), {2, 4, 8}, {6});
    IComponentParamPrivateRef(mEffect->GetParam(2))->SetLocked(true); // against the user alone
    check(mEffect->TransformKeyframes(atSpeed(1), atSpeed(2)), {2, 4, 8}, {6});
    EXPECT_TRUE(mEffect->GetParam(2)->IsLocked());
    EXPECT_THROW(mChain->CreateRippleAction(TickTime(-1), {}), kelcore::config::Error);
}

TEST_F(ComponentTests, CloneIsIndependentAndHasNoID)
{
    mEffect->AddParam(NewParam({1}));
    mEffect->SetBypass(true);
    const IComponentRef clone = mEffect->Clone();
    EXPECT_EQ(clone->GetID(), 0u);
    EXPECT_TRUE(clone->IsBypassed());
    EXPECT_EQ(clone->GetDisplayName(), u"Blur");
    // The largest index value means not found: the clone has parameters of its own and does not
    // share those of the effect.
    EXPECT_EQ(clone->GetParamIndex(mEffect->GetParam(0)), static_cast<std::size_t>(-1));
    // The chain holds the original alone, so its keyframe moves and that of the clone stays at 1
    // s.
    mDocument->ExecuteAction(mChain->CreateOffsetKeyframesAction(TickTime(1)));
    EXPECT_EQ(KeyframesOf(clone->GetParam(0)), (std::vector<double>{1}));
    EXPECT_THROW(clone->GetParam(1), kelcore::config::Error);
}

} // namespace
