#include <gtest/gtest.h>

#include <random>
#include <sstream>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/KeyframeListParam.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/Executor.h"

namespace {

using namespace BE;
using kelcore::UTF16String;
using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Editor = IComponentParamEditor;

TickTime Seconds(double inSeconds) { return TickTime(inSeconds); }
const TickTime kTick = TickTime::TicksToTime(1), kNear = kMinKeyframeDistance;

// All that an edit can change.
struct State {
    bool isTimeVarying, isLocked;
    ORX::ObjectPtr<MF::KeyframeBase> value;
    ORX::ObjectPtr<MF::KeyframeVectorBase> keyframes;

    bool operator==(const State& inOther) const
    {
        if (isTimeVarying != inOther.isTimeVarying || isLocked != inOther.isLocked || *value != *inOther.value)
            return false;
        if (keyframes->GetCount() != inOther.keyframes->GetCount()) return false;
        for (std::size_t i = 0; i < keyframes->GetCount(); ++i)
            if (keyframes->GetKeyframe(i) != inOther.keyframes->GetKeyframe(i)) return false;
        return true;
    }
};

// A parameter that is edited with undo.
template <class T>
struct Edited {
    IComponentParamRef read = CreateParamForType(MF::ParamType<T>::kCode);
    IComponentParamPrivateRef change{read};
    IComponentParamEditorRef edit{read};
    IExecutorRef executor{ORX::NewInstance<Executor>()};

    void Execute(const IActionRef& inAction) const { executor->ExecuteAction(inAction); }

    State GetState() const
    {
        return {read->IsTimeVarying(), read->IsLocked(), read->GetStartKeyframe(),
                change->GetKeyframeVector(kTime_Min, kTime_Max)};
    }
    std::vector<MF::Keyframe<T>> GetKeyframes() const
    {
        return static_cast<const MF::KeyframeVector<MF::Keyframe<T>>&>(*GetState().keyframes).mKeyframes;
    }

    // The static value and the keyframes: "0: 1=10 2=20".
    std::string Print() const
    {
        std::ostringstream text;
        text << static_cast<const MF::Keyframe<T>&>(*read->GetStartKeyframe()).GetValue() << ':';
        for (const auto& keyframe : GetKeyframes())
            text << ' ' << keyframe.GetPosition().ToSeconds() << '=' << keyframe.GetValue();
        return text.str();
    }
};

// Edits of every kind, at times that often hit or nearly hit a keyframe.
template <class T>
class RandomEdits {
public:
    RandomEdits(Editor& inEditor, unsigned inSeed) : mEditor(inEditor), mRandom(inSeed) {}

    IActionRef Next(bool inIsTimeVarying)
    {
        const TickTime time = AnyTime(), other = time + Seconds(1 + Any(3));
        switch (Any(20)) {
        case 0: return mEditor.CreateSetTimeVaryingAction(!inIsTimeVarying || Any(2));
        case 1: return mEditor.CreateSetTimeVaryingAction(false);
        case 2: return mEditor.CreateSetLockedAction(Any(4) == 0);
        case 3: return mEditor.CreateSetValueAction(AnyKeyframe(time), false);
        case 4: return mEditor.CreateAddKeyframeVectorAction(AnyKeyframes());
        case 5: return mEditor.CreateRemoveKeyframeAction(time);
        case 6: return mEditor.CreateRemoveKeyframeRangeAction(time, other);
        case 7:
        case 8: return mEditor.CreateUpdateKeyframeAction(AnyKeyframe(time), false);
        case 9:
        case 10:
        case 11: return mEditor.CreateMoveKeyframeAction(AnyKeyframe(time), AnyTime(), Any(3) - 1.0);
        case 12: return mEditor.CreateMoveSegmentAction(time, Any(5) - 2.0);
        case 13: return mEditor.CreateRippleAction(std::max(time, TickTime()), Seconds(Any(7) - 3));
        case 14: return mEditor.CreateKeyframeAtTimeAction(time);
        case 15: return mEditor.CreateOffsetKeyframesAction(Seconds(Any(3) - 1));
        case 16:
            if (!inIsTimeVarying) return Next(false);
            return mEditor.TransformKeyframes(
                MF::CreateTimeTransform(TickTime(), 1.0, kTime_Min, kTime_Max),
                MF::CreateTimeTransform(Seconds(10), Any(2) ? -1.0 : 0.5, kTime_Min, Seconds(14)));
        default: return mEditor.CreateAddKeyframeAction(AnyKeyframe(time));
        }
    }

private:
    int Any(int inCount) { return int(mRandom() % unsigned(inCount)); }
    TickTime AnyTime()
    {
        const TickTime aside[] = {TickTime(), TickTime(), TickTime(), kTick, -kNear, kNear, kNear + kTick};
        return Seconds(Any(12)) + aside[Any(7)];
    }
    MF::Keyframe<T> AnyKeyframe(const TickTime& inTime)
    {
        T value{};
        if constexpr (std::is_same_v<T, UTF16String>)
            value.assign(Any(3), u'a');
        else
            value = T(Any(9) - 4);
        auto keyframe = MakeKeyframe<T>(0, value, Any(7), Any(2) * MF::kBezierKind_Automatic);
        keyframe.SetPosition(inTime);
        keyframe.GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(Any(3));
        return keyframe;
    }
    MF::KeyframeVector<MF::Keyframe<T>> AnyKeyframes()
    {
        MF::KeyframeVector<MF::Keyframe<T>> vector;
        for (int i = Any(4); i > 0; --i) vector.mKeyframes.push_back(AnyKeyframe(AnyTime()));
        return vector;
    }

    Editor& mEditor;
    std::mt19937 mRandom;
};

template <class T>
struct ParamEdits : testing::Test {};
using EditedTypes = testing::Types<ORX::SInt32, float, bool, UTF16String>;
TYPED_TEST_SUITE(ParamEdits, EditedTypes);

TYPED_TEST(ParamEdits, UndoAndRedoGoThroughTheSameStates)
{
    for (unsigned seed = 0; seed < 30; ++seed) {
        const Edited<TypeParam> param;
        param.executor->GetUndoStack()->SetMaxUndoDepth(1000);
        RandomEdits<TypeParam> edits(*param.edit, seed);
        std::vector<State> states{param.GetState()};
        for (int i = 0; i < 120; ++i) {
            param.Execute(edits.Next(states.back().isTimeVarying));
            states.push_back(param.GetState());
        }
        for (int round = 0; round < 2; ++round) {
            for (std::size_t i = states.size() - 1; i-- > 0;) {
                param.executor->Undo();
                ASSERT_EQ(param.GetState(), states[i]) << "undo of edit " << i << " of series " << seed;
            }
            for (std::size_t i = 1; i < states.size(); ++i) {
                param.executor->Redo();
                ASSERT_EQ(param.GetState(), states[i]) << "redo of edit " << i - 1 << " of series " << seed;
            }
        }
    }
}

TEST(ParamEdit, WhatEachEditLeaves)
{
    const auto at = [](double inSeconds, TickTime inAside, double inValue) {
        auto keyframe = MakeKeyframe(inSeconds, inValue);
        keyframe.SetPosition(keyframe.GetPosition() + inAside);
        return keyframe;
    };
    const auto line = [](double inOrigin, double inRate) {
        return MF::CreateTimeTransform(Seconds(inOrigin), inRate, kTime_Min, kTime_Max);
    };

    // Made on a parameter with keyframes at 1, 2 and 5 seconds.
    const struct {
        const char* what;
        std::function<IActionRef(Editor&)> create;
        const char* expected;
    } kCases[] = {
        {"add near another", [&](auto& e) { return e.CreateAddKeyframeAction(at(2, kNear, 7)); },
         "0: 1=10 2.00001=7 5=50"},
        {"update near another", [&](auto& e) { return e.CreateUpdateKeyframeAction(at(2, kNear, 7), false); },
         "0: 1=10 2=7 5=50"},
        {"update none", [&](auto& e) { return e.CreateUpdateKeyframeAction(at(3, kTick, 7), false); },
         "0: 1=10 2=20 3=7 5=50"},
        {"remove near", [](auto& e) { return e.CreateRemoveKeyframeAction(Seconds(2) - kNear); }, "0: 1=10 5=50"},
        {"remove none", [](auto& e) { return e.CreateRemoveKeyframeAction(Seconds(3)); }, "0: 1=10 2=20 5=50"},
        {"remove a range", [](auto& e) { return e.CreateRemoveKeyframeRangeAction(Seconds(1), Seconds(2)); },
         "0: 5=50"},
        {"move onto another", [&](auto& e) { return e.CreateMoveKeyframeAction(at(1, {}, 10), Seconds(5), 0.5); },
         "0: 2=20 5=10.5"},
        {"segment", [](auto& e) { return e.CreateMoveSegmentAction(Seconds(1.5), 3); }, "0: 1=13 2=23 5=50"},
        {"segment before the first", [](auto& e) { return e.CreateMoveSegmentAction(Seconds(0), 3); },
         "3: 1=13 2=20 5=50"},
        {"segment after the last", [](auto& e) { return e.CreateMoveSegmentAction(Seconds(6), 3); },
         "0: 1=10 2=20 5=53"},
        {"ripple by nothing", [](auto& e) { return e.CreateRippleAction(Seconds(2), Seconds(0)); },
         "0: 1=10 2=20 5=50"},
        {"ripple later", [](auto& e) { return e.CreateRippleAction(Seconds(2), Seconds(1)); }, "0: 1=10 3=20 6=50"},
        {"ripple later, after all", [](auto& e) { return e.CreateRippleAction(Seconds(6), Seconds(1)); },
         "0: 1=10 2=20 5=50"},
        {"ripple earlier", [](auto& e) { return e.CreateRippleAction(Seconds(2), Seconds(-1)); }, "0: 4=50"},
        {"ripple past zero", [](auto& e) { return e.CreateRippleAction(Seconds(0), Seconds(-1)); }, "0: 1=20 4=50"},
        {"offset", [](auto& e) { return e.CreateOffsetKeyframesAction(Seconds(-2)); }, "0: -1=10 0=20 3=50"},
        {"transform", [&](auto& e) { return e.TransformKeyframes(line(1, 1), line(0, 2)); }, "0: 0=10 2=20 8=50"},
        {"transform backwards", [&](auto& e) { return e.TransformKeyframes(line(0, 1), line(9, -1)); },
         "0: 4=50 7=20 8=10"},
        {"switch off", [](auto& e) { return e.CreateSetTimeVaryingAction(false); }, "0:"},
    };
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.what);
        const Edited<double> param;
        for (const double seconds : {1.0, 2.0, 5.0})
            param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(seconds, seconds * 10)));
        const IActionRef action = each.create(*param.edit);
        EXPECT_EQ(param.Print(), "0: 1=10 2=20 5=50");
        param.Execute(action);
        EXPECT_EQ(param.Print(), each.expected);
    }
}

TEST(ParamEdit, ValuesMoveAsTheirTypeAllows)
{
    const Edited<ORX::SInt32> number;
    number.change->SetValue(MakeKeyframe(0, 7));
    number.Execute(number.edit->CreateMoveSegmentAction(Seconds(0), -0.5));
    EXPECT_EQ(number.Print(), "6:");
    number.Execute(number.edit->CreateMoveSegmentAction(Seconds(0), 1e12));
    EXPECT_EQ(number.Print(), "2147483647:");

    // The only keyframe of a bool speaks for the static value.
    const Edited<bool> choice;
    choice.Execute(choice.edit->CreateAddKeyframeAction(MakeKeyframe(1, false)));
    choice.Execute(choice.edit->CreateMoveKeyframeAction(MakeKeyframe(1, false), Seconds(2), 0.6));
    EXPECT_EQ(choice.Print(), "1: 2=1");
    choice.Execute(choice.edit->CreateAddKeyframeAction(MakeKeyframe(5, false)));
    choice.Execute(choice.edit->CreateMoveSegmentAction(Seconds(3), -1));
    choice.Execute(choice.edit->CreateMoveSegmentAction(Seconds(3), 1));
    EXPECT_EQ(choice.Print(), "1: 2=1 5=0");

    const Edited<ORX::UInt64> colour;
    colour.Execute(colour.edit->CreateAddKeyframeAction(MakeKeyframe<ORX::UInt64>(1, 3)));
    colour.Execute(colour.edit->CreateMoveKeyframeAction(MakeKeyframe<ORX::UInt64>(1, 3), Seconds(2), 5));
    EXPECT_EQ(colour.Print(), "0: 2=3");
}

TEST(ParamEdit, ValuesStopAtTheBounds)
{
    const Edited<double> param;
    param.change->SetUpperBound(MF::ParamValue<double>(100));
    param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(1, 150.0)));
    EXPECT_EQ(param.Print(), "0: 1=100");
    for (const double change : {30, -10})
        param.Execute(param.edit->CreateMoveKeyframeAction(param.GetKeyframes()[0], Seconds(1), change));
    EXPECT_EQ(param.Print(), "0: 1=90");

    // Undo brings back a value that newer bounds would not allow.
    param.Execute(param.edit->CreateSetTimeVaryingAction(false));
    param.Execute(param.edit->CreateSetValueAction(MakeKeyframe(0, 80.0), false));
    param.change->SetUpperBound(MF::ParamValue<double>(50));
    for (const IActionRef& action : {param.edit->CreateSetValueAction(MakeKeyframe(0, 20.0), false),
                                     param.edit->CreateUpdateKeyframeAction(MakeKeyframe(0, 20.0), false)}) {
        param.Execute(action);
        EXPECT_EQ(param.Print(), "20:");
        param.executor->Undo();
        EXPECT_EQ(param.Print(), "80:");
    }
}

// Drawn by hand: an automatic curve through 0, 10 and 40, and what an edit makes of the ease around it.
TEST(ParamEdit, NeighboursFollowAnEdit)
{
    const Edited<double> param;
    const auto add = [&](double inSeconds, double inValue, ORX::UInt32 inMode) {
        param.Execute(
            param.edit->CreateAddKeyframeAction(MakeKeyframe(inSeconds, inValue, inMode, MF::kBezierKind_Automatic)));
    };
    const auto speeds = [&] {
        std::vector<double> result;
        for (const auto& keyframe : param.GetKeyframes())
            result.push_back(keyframe.GetTemporalEase(MF::kfDirection_Outgoing).GetSpeed());
        return result;
    };
    add(0, 0, MF::kInterpolation_Bezier);
    add(1, 10, MF::kInterpolation_Bezier);
    add(2, 40, MF::kInterpolation_Linear);
    add(3, 0, MF::kInterpolation_Hold);
    EXPECT_EQ(speeds(), (std::vector{5.0, 20.0, -40.0, 0.0}));
    EXPECT_EQ(param.GetKeyframes()[3].GetTemporalEase(MF::kfDirection_Outgoing).GetInfluence(), 1.0 / 3.0);

    param.Execute(param.edit->CreateMoveKeyframeAction(param.GetKeyframes()[2], Seconds(2.5), -20));
    EXPECT_EQ(speeds(), (std::vector{5.0, 8.0, -40.0, 0.0}));
    param.Execute(param.edit->CreateRemoveKeyframeAction(Seconds(1)));
    EXPECT_EQ(speeds(), (std::vector{4.0, -40.0, 0.0}));
}

TEST(ParamEdit, RestatesWhatStoodThere)
{
    const Edited<double> param;
    const auto restate = [&](double inSeconds) { return param.edit->CreateKeyframeAtTimeAction(Seconds(inSeconds)); };
    param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(1, 10.0)));
    const IActionRef one = restate(1), none = restate(2);
    param.Execute(param.edit->CreateUpdateKeyframeAction(MakeKeyframe(1, 11.0), false));
    param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(2, 20.0)));
    param.Execute(one);
    param.Execute(none);
    EXPECT_EQ(param.Print(), "0: 1=10");

    param.Execute(param.edit->CreateSetTimeVaryingAction(false));
    const IActionRef value = restate(1);
    param.Execute(param.edit->CreateSetValueAction(MakeKeyframe(0, 5.0), false));
    param.Execute(value);
    EXPECT_EQ(param.Print(), "0:");
}

// A shared keyframe is kept until the action is executed. From then on undo and redo have their own.
TEST(ParamEdit, SharedKeyframesStayTheCallers)
{
    const Edited<double> param;
    param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(1, 10.0)));
    const auto shared = std::make_shared<MF::Keyframe<double>>(MakeKeyframe(1, 11.0));
    shared->SetPosition(shared->GetPosition() + kNear);
    const IActionRef update = param.edit->CreateUpdateKeyframeAction(shared, true);
    EXPECT_TRUE(update->GetDataLockFlag());
    EXPECT_EQ(shared->GetPosition(), Seconds(1));
    const IActionRef add = param.edit->CreateAddKeyframeAction(shared);
    shared->SetPosition(Seconds(2));
    param.Execute(add);
    EXPECT_EQ(param.Print(), "0: 1=10 2=11");
    shared->SetPosition(Seconds(3));
    param.executor->Undo();
    EXPECT_EQ(param.Print(), "0: 1=10");
    param.executor->Redo();
    EXPECT_EQ(param.Print(), "0: 1=10 2=11");
}

TEST(ParamEdit, RefusesWhatBreaksItsContract)
{
    const Edited<double> param;
    const MF::Keyframe<float> keyframe;
    const MF::KeyframeVector<MF::Keyframe<float>> vector;
    const auto transform = MF::CreateTimeTransform(TickTime(), 1.0, kTime_Min, kTime_Max);
    param.Execute(param.edit->CreateSetTimeVaryingAction(false));
    const std::function<IActionRef()> kCalls[] = {
        [&] { return param.edit->CreateSetValueAction(keyframe, false); },
        [&] { return param.edit->CreateAddKeyframeAction(keyframe); },
        [&] { return param.edit->CreateAddKeyframeAction(nullptr); },
        [&] { return param.edit->CreateAddKeyframeVectorAction(vector); },
        [&] { return param.edit->CreateUpdateKeyframeAction(keyframe, false); },
        [&] { return param.edit->CreateMoveKeyframeAction(keyframe, Seconds(1), 0); },
        [&] { return param.edit->CreateRippleAction(-kTick, Seconds(1)); },
        [&] { return param.edit->TransformKeyframes(nullptr, transform); },
        [&] { return param.edit->TransformKeyframes(transform, nullptr); },
        [&] { return param.edit->TransformKeyframes(transform, transform); }, // of a static parameter
    };
    for (const auto& call : kCalls) EXPECT_THROW(call(), kelcore::config::Error) << &call - kCalls;

    // This one is noticed when it runs.
    EXPECT_THROW(param.Execute(param.edit->CreateRemoveKeyframeRangeAction(Seconds(2), Seconds(2))),
                 kelcore::config::Error);
    EXPECT_EQ(param.executor->GetUndoCount(), 1u);
}

} // namespace
