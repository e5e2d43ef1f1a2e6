#include <gtest/gtest.h>

#include <random>
#include <sstream>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Host/Plugins.h"
#include "Component/Audio/AudioTest.h"
#include "Component/TestKeyframes.h"
#include "Component/TimeComponentParamClass.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/Executor.h"
#include "MF/Control.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using kelcore::UTF16String;
using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Editor = IComponentParamEditor;

TickTime Seconds(double inSeconds) { return TickTime(inSeconds); }
const TickTime kTick = TickTime::TicksToTime(1), kNear = kMinKeyframeDistance;

// A parameter that is edited with undo.
template <class T>
struct Edited {
    IComponentParamRef read = CreateParamForType(MF::ParamType<T>::kCode);
    IComponentParamPrivateRef change{read};
    IComponentParamEditorRef edit{read};
    IExecutorRef executor{ORX::NewInstance<Executor>()};

    void Execute(const IActionRef& inAction) const { executor->ExecuteAction(inAction); }

    std::vector<MF::Keyframe<T>> GetKeyframes() const
    {
        return static_cast<const MF::KeyframeVector<MF::Keyframe<T>>&>(*change->GetKeyframeVector(kTime_Min, kTime_Max))
            .mKeyframes;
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

// Bounds change without undo. Here they have one, so that every state of a series comes back.
template <class T>
struct SetBoundsAction {
    IComponentParamPrivateRef mParam;
    T mLower, mUpper;

    void Do()
    {
        MF::ParamValue<T> lower, upper;
        MF::IControlRef(mParam)->GetLowerBound(lower);
        MF::IControlRef(mParam)->GetUpperBound(upper);
        mParam->SetLowerBound(MF::ParamValue<T>(mLower));
        mParam->SetUpperBound(MF::ParamValue<T>(mUpper));
        mParam->SetLowerBound(MF::ParamValue<T>(mLower)); // the old upper bound may have stopped it
        mLower = lower.GetValue();
        mUpper = upper.GetValue();
    }
    void Undo() { Do(); }
};

// What the random edits need to know of a family.
struct Family {
    const char* name;
    std::function<IComponentParamRef()> create;
    std::function<void(MF::KeyframeBase&, int)> setValue;
    std::function<IActionRef(const IComponentParamPrivateRef&, int, int)> setBounds = nullptr;
};

template <class T>
Family Numbers(
    const char* inName, IComponentParamRef (*inCreate)() = [] { return CreateParamForType(MF::ParamType<T>::kCode); })
{
    static constexpr int kLeast = std::is_signed_v<T> ? -4 : 0;
    return {inName, inCreate,
            [](MF::KeyframeBase& keyframe, int value) {
                static_cast<MF::Keyframe<T>&>(keyframe).SetValue(T(kLeast + value));
            },
            [](const IComponentParamPrivateRef& param, int lower, int upper) {
                return CreateAction(SetBoundsAction<T>{param, T(kLeast + lower), T(kLeast + upper)});
            }};
}

struct FirstValueOwner final : IParamOwner {
    ORX_OBJECT(FirstValueOwner, IParamOwner)
    ORX::Result InterpolateArbitraryData(const MF::BinaryData& inFirst, const MF::BinaryData&, double,
                                         MF::BinaryData& outValue) override
    {
        outValue = inFirst;
        return 0;
    }
};

std::vector<Family> AllFamilies()
{
    return {Numbers<ORX::SInt32>("SInt32"),
            Numbers<ORX::UInt32>("UInt32"),
            Numbers<ORX::SInt64>("SInt64"),
            Numbers<ORX::UInt64>("colour"),
            Numbers<float>("float"),
            Numbers<double>("double"),
            Numbers<double>("time", CreateTimeComponentParam),
            Numbers<float>("audio float", [] { return CreateDefaultAudioComponentParam(MF::ParamType<float>::kCode); }),
            {"audio bool", [] { return CreateDefaultAudioComponentParam(MF::ParamType<bool>::kCode); },
             [](auto& keyframe, int value) { static_cast<MF::Keyframe<bool>&>(keyframe).SetValue(value % 2); }},
            {"bool", [] { return CreateParamForType(MF::ParamType<bool>::kCode); },
             [](auto& keyframe, int value) { static_cast<MF::Keyframe<bool>&>(keyframe).SetValue(value % 2); }},
            {"text", [] { return CreateParamForType(MF::ParamType<UTF16String>::kCode); },
             [](auto& keyframe, int value) {
                 static_cast<MF::Keyframe<UTF16String>&>(keyframe).SetValue(UTF16String(value, u'a'));
             }},
            {"point", [] { return CreateParamForType(MF::PointKeyframe().GetType()); },
             [](auto& keyframe, int value) {
                 auto& point = static_cast<MF::PointKeyframe&>(keyframe);
                 point.SetValue({double(value), double(value % 3)});
                 point.SetSpatialInterpolationMode(value % 2 ? MF::kInterpolation_Bezier : MF::kInterpolation_Linear);
                 point.SetSpatialModeFlags(MF::kBezierKind_Automatic);
             }},
            {"binary",
             [] {
                 const IComponentParamRef param = CreateParamForType(MF::ArbKeyframe().GetType());
                 IComponentParamPrivateRef(param)->SetOwner(ORX::NewInstance<FirstValueOwner>());
                 return param;
             },
             [](auto& keyframe, int value) {
                 static_cast<MF::ArbKeyframe&>(keyframe).SetValue(MF::BinaryData(value, 7));
             }}};
}

// Edits of every kind, at times that often hit or nearly hit a keyframe.
class RandomEdits {
public:
    RandomEdits(const Family& inFamily, const IComponentParamRef& inParam, unsigned inSeed)
        : mFamily(inFamily), mParam(inParam), mEditor(inParam), mRandom(inSeed)
    {}

    IActionRef Next()
    {
        const TickTime time = AnyTime(), otherTime = AnyTime();
        const SharedKeyframe keyframe = AnyKeyframe(time);
        const int amount = Any(7) - 3;
        switch (Any(23)) {
        case 0: return mEditor->CreateSetTimeVaryingAction(true);
        case 1: return mEditor->CreateSetTimeVaryingAction(!mParam->IsTimeVarying());
        case 2: return mEditor->CreateSetLockedAction(Any(4) == 0);
        case 3:
        case 4: return mEditor->CreateSetValueAction(*keyframe, false);
        case 5: return mEditor->CreateAddKeyframeVectorAction(*AnyKeyframes());
        case 6: return mEditor->CreateRemoveKeyframeAction(time);
        case 7: return mEditor->CreateRemoveKeyframeRangeAction(time, time + Seconds(1 + Any(3)));
        case 8:
        case 9: return mEditor->CreateUpdateKeyframeAction(keyframe, false);
        case 10:
        case 11:
        case 12: return mEditor->CreateMoveKeyframeAction(*keyframe, otherTime, amount);
        case 13: return mEditor->CreateMoveSegmentAction(time, amount);
        case 14:
        case 15: return mEditor->CreateRippleAction(std::max(time, TickTime()), Seconds(amount));
        case 16: return mEditor->CreateKeyframeAtTimeAction(time);
        case 17: return mEditor->CreateOffsetKeyframesAction(Seconds(amount));
        case 18:
            if (!mParam->IsTimeVarying()) return Next();
            return mEditor->TransformKeyframes(
                MF::CreateTimeTransform(TickTime(), 1.0, kTime_Min, kTime_Max),
                MF::CreateTimeTransform(Seconds(10), amount < 0 ? -1.0 : 0.5, kTime_Min, Seconds(14)));
        case 19:
            if (!mFamily.setBounds) return Next();
            return mFamily.setBounds(IComponentParamPrivateRef(mParam), amount + 3, amount + 3 + Any(6));
        default: return mEditor->CreateAddKeyframeAction(keyframe);
        }
    }

private:
    using SharedKeyframe = Editor::SharedKeyframe;

    int Any(int inCount) { return int(mRandom() % unsigned(inCount)); }
    TickTime AnyTime()
    {
        const TickTime aside[] = {TickTime(), TickTime(), TickTime(), kTick, -kNear, kNear, kNear + kTick};
        const TickTime second = Seconds(Any(12));
        return second + aside[Any(7)];
    }
    SharedKeyframe AnyKeyframe(const TickTime& inTime)
    {
        const SharedKeyframe keyframe = mParam->GetStartKeyframe();
        keyframe->SetPosition(inTime);
        mFamily.setValue(*keyframe, Any(9));
        keyframe->SetTemporalInterpolationMode(Any(7));
        keyframe->SetTemporalModeFlags(Any(2) * MF::kBezierKind_Automatic);
        keyframe->GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(Any(3));
        return keyframe;
    }
    IComponentParamPrivate::SharedKeyframeVector AnyKeyframes()
    {
        const auto vector = IComponentParamPrivateRef(mParam)->GetKeyframeVector(kTime_Max, kTime_Max);
        for (int i = Any(4); i > 0; --i) vector->Append(*AnyKeyframe(AnyTime()));
        return vector;
    }

    const Family& mFamily;
    const IComponentParamRef mParam;
    const IComponentParamEditorRef mEditor;
    std::mt19937 mRandom;
};

// What is heard of an audio parameter has to follow each step: its control while it is static, and its render hash.
class AudioWatch {
public:
    explicit AudioWatch(const IComponentParamRef& inParam) : mParam(inParam) {}

    // Stamp and control are no part of a state that comes back.
    std::string Check(const std::string& inDocument)
    {
        if (!IAudioComponentParamPrivateRef(mParam)) return inDocument;
        if (!mParam->IsTimeVarying() || mParam->HasNoKeyframes())
            mParam->GetType() == MF::ParamType<bool>::kCode ? CheckControl<bool>() : CheckControl<float>();

        std::string state;
        std::istringstream lines(inDocument);
        for (std::string line; std::getline(lines, line);)
            if (line.find("Timestamp") == line.npos && line.find("CurrentValue") == line.npos) state += line + '\n';
        const std::string keyframes = state.substr(state.find("StartKeyframe"));
        const auto known = mKeyframesByHash.emplace(Test::HashOf(mParam), keyframes).first;
        EXPECT_EQ(known->second, keyframes);
        return state;
    }

private:
    template <class T> void CheckControl() const
    {
        const auto box = IComponentParamPrivateRef(mParam)->GetCurrentValue();
        EXPECT_EQ(static_cast<const MF::ParamValue<T>&>(*box).GetValue(), Test::StaticValueOf<T>(mParam));
    }

    const IComponentParamRef mParam;
    std::map<ORX::HashValue, std::string> mKeyframesByHash;
};

void CheckSeries(const Family& inFamily, unsigned inSeed)
{
    const IComponentParamRef param = inFamily.create();
    const IExecutorRef executor{ORX::NewInstance<Executor>()};
    executor->GetUndoStack()->SetMaxUndoDepth(1000);
    AudioWatch watch(param);
    const auto save = [&] { return watch.Check(Test::Print(*Test::Write(param))) + param->GetDebugString(); };
    RandomEdits edits(inFamily, param, inSeed);
    std::vector<std::string> states{save()};
    for (int i = 0; i < 100; ++i) {
        executor->ExecuteAction(edits.Next());
        states.push_back(save());
    }
    for (int round = 0; round < 2; ++round) {
        for (std::size_t i = states.size() - 1; i-- > 0;) {
            executor->Undo();
            ASSERT_EQ(save(), states[i]) << "undo of edit " << i;
        }
        for (std::size_t i = 1; i < states.size(); ++i) {
            executor->Redo();
            ASSERT_EQ(save(), states[i]) << "redo of edit " << i - 1;
        }
    }
}

TEST(ParamEdit, UndoAndRedoGoThroughTheSameDocuments)
{
    for (const Family& family : AllFamilies())
        for (unsigned seed = 0; seed < 5; ++seed)
            ASSERT_NO_FATAL_FAILURE(CheckSeries(family, seed)) << family.name << ", series " << seed;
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
        {"move near another", [&](auto& e) { return e.CreateMoveKeyframeAction(at(1, {}, 10), Seconds(5) + kNear, 0); },
         "0: 2=20 5.00001=10"},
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

// A list may bring two that make a jump.
TEST(ParamEdit, ANewValueLeavesTheKeyframeBesideIt)
{
    const Edited<double> param;
    MF::KeyframeVector<MF::Keyframe<double>> jump;
    jump.mKeyframes = {MakeKeyframe(1, 10.0), MakeKeyframe(1, 50.0)};
    jump.mKeyframes[1].SetPosition(Seconds(1) + kTick);
    param.Execute(param.edit->CreateAddKeyframeVectorAction(jump));
    param.Execute(param.edit->CreateMoveKeyframeAction(jump.mKeyframes[0], Seconds(1), 5));
    EXPECT_EQ(param.Print(), "0: 1=15 1=50");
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

TEST(ParamEdit, UndoBringsBackTheStaticValueOfAnAnimatedParameter)
{
    const Edited<double> param;
    param.change->SetUpperBound(MF::ParamValue<double>(1000));
    param.Execute(param.edit->CreateSetTimeVaryingAction(false));
    param.Execute(param.edit->CreateAddKeyframeAction(MakeKeyframe(1, 1027.0)));
    param.Execute(param.edit->CreateSetTimeVaryingAction(true));
    for (const IActionRef& action : {param.edit->CreateSetValueAction(MakeKeyframe(0, 20.0), false),
                                     param.edit->CreateMoveSegmentAction(Seconds(1), -1007)}) {
        param.Execute(action);
        EXPECT_EQ(param.Print(), "20:");
        param.executor->Undo();
        EXPECT_EQ(param.Print(), "1027:");
    }
}

TEST(ParamEdit, RippleDeletesOnlyWhatItLandsOnWhileKeyframingIsOff)
{
    for (const auto& [amount, expected] : {std::pair{-3, "0: 5=5 8=8 9=12"}, std::pair{-4, "0: 5=5 8=12"}}) {
        const Edited<double> param;
        MF::KeyframeVector<MF::Keyframe<double>> stored;
        for (const double seconds : {5.0, 8.0, 12.0}) stored.mKeyframes.push_back(MakeKeyframe(seconds, seconds));
        param.Execute(param.edit->CreateSetTimeVaryingAction(false));
        param.Execute(param.edit->CreateAddKeyframeVectorAction(stored));
        param.Execute(param.edit->CreateRippleAction(Seconds(10), Seconds(amount)));
        EXPECT_EQ(param.Print(), expected);
        param.executor->Undo();
        EXPECT_EQ(param.Print(), "0: 5=5 8=8 12=12");
    }
}

TEST(ParamEdit, NoKeyframeGoesBeyondTheLimitsOfTime)
{
    const auto at = [](TickTime inPosition) {
        auto keyframe = MakeKeyframe(0, 7.0);
        keyframe.SetPosition(inPosition);
        return keyframe;
    };
    const TickTime beyond = kTime_Max + kTick;
    MF::KeyframeVector<MF::Keyframe<double>> vector;
    vector.mKeyframes = {at(Seconds(3)), at(beyond)};

    const std::function<void(const Edited<double>&)> kChanges[] = {
        [&](auto& p) { p.Execute(p.edit->CreateOffsetKeyframesAction(beyond - Seconds(2))); },
        [&](auto& p) { p.Execute(p.edit->CreateOffsetKeyframesAction(-beyond - Seconds(1))); },
        [&](auto& p) { p.Execute(p.edit->CreateRippleAction(Seconds(0), beyond - Seconds(2))); },
        [&](auto& p) { p.Execute(p.edit->CreateMoveKeyframeAction(at(Seconds(1)), beyond, 0)); },
        [&](auto& p) { p.Execute(p.edit->CreateAddKeyframeAction(at(-beyond))); },
        [&](auto& p) { p.Execute(p.edit->CreateUpdateKeyframeAction(at(kelmediatypes::kTime_Invalid), false)); },
        [&](auto& p) { p.Execute(p.edit->CreateAddKeyframeVectorAction(vector)); },
        [&](auto& p) { p.change->ReplaceKeyframes(vector.Clone()); },
    };
    for (const auto& change : kChanges) {
        SCOPED_TRACE(&change - kChanges);
        const Edited<double> param;
        for (const double seconds : {1.0, 2.0}) param.change->AddKeyframe(MakeKeyframe(seconds, seconds), false);
        const std::string before = param.read->GetDebugString();
        EXPECT_THROW(change(param), kelcore::config::Error);
        EXPECT_EQ(param.read->GetDebugString(), before);

        param.Execute(param.edit->CreateOffsetKeyframesAction(kTime_Max - Seconds(2)));
        EXPECT_TRUE(param.read->HasKeyframeAt(kTime_Max));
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
