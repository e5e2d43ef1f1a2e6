/*
 * Tests how a keyframed point parameter is evaluated, edited, copied and stored. A test builds a
 * parameter, changes it either through actions run by an executor, which can undo them, or
 * directly through the private interface, and then samples values and speeds. Expected results
 * often come from a second source inside the test: a parameter read back from the written form, a
 * freshly computed ease, or the distance between two nearby positions. Since evaluation may keep
 * what it measured of a path, some tests evaluate both before and after a change, and one does so
 * from several threads.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <thread>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Component/KeyframeUtils.h"
#include "Component/ReadableParam.h"
#include "Component/StoredParam.h"
#include "Component/TestKeyframes.h"
#include "Core/Executor.h"
#include "MF/Control.h"

namespace {

using namespace BE;
using kelmediatypes::TickTime;
using Point = ORX::ParamPoint<double>;

constexpr ORX::UInt32 kType = MF::ParamType<Point>::kCode;
TickTime Seconds(double inSeconds) { return TickTime(inSeconds); }

// The value comes back inside a whole keyframe, and the rest of that keyframe is dropped here.
Point ValueAt(const IComponentParamRef& inParam, double inSeconds)
{
    MF::PointKeyframe keyframe;
    inParam->GetValueAtTime(Seconds(inSeconds), nullptr, &keyframe);
    return keyframe.GetValue();
}

MF::PointKeyframe MakeAutomatic(double inSeconds, double inX, double inY)
{
    MF::PointKeyframe keyframe = MakePoint(inSeconds, inX, inY, MF::kInterpolation_Bezier);
    keyframe.SetTemporalModeFlags(MF::kBezierKind_Automatic);
    return keyframe;
}

// An ease is a speed, so it has to follow the clip that it is pasted to.
TEST(PointParam, MovesAsItWasEasedAtAnySpeed)
{
    // Takes both keyframes by value, so the ease set here stays out of the caller's pair. The last
    // argument picks the number to compare, which lets points and plain numbers share one check.
    const auto check = [](auto inFirst, auto inLast, const auto& inPlaceOf) {
        using K = decltype(inFirst);
        inFirst.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(10);
        inFirst.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(0.5);
        // The negative speed plays the keyframes backwards: the one at 4 seconds lands at 9 - 2 =
        // 7, ahead of the first one at 9.
        for (const double speed : {2.0, -0.5}) {
            const IComponentParamRef param = ParamOf<K>({inFirst, inLast});
            IComponentParamPrivateRef(param)->SetTimeVarying(true, false);
            const auto find = [&](double inSeconds) {
                K keyframe;
                param->GetValueAtTime(Seconds(inSeconds), nullptr, &keyframe);
                return inPlaceOf(keyframe.GetValue());
            };
            // Has to be read before the transform runs, because the action changes this same
            // parameter.
            const double before = find(1);
            const auto from = MF::CreateTimeTransform({}, 1.0, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
            const auto to =
                MF::CreateTimeTransform(Seconds(9), speed, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
            const IExecutorRef executor(ORX::NewInstance<Executor>());
            executor->ExecuteAction(IComponentParamEditorRef(param)->TransformKeyframes(from, to));
            // Second 1 of the source lies at 9 + 1 * speed after the move, so at 11 for speed 2
            // and at 8.5 for speed -0.5.
            EXPECT_NEAR(find(9 + speed), before, 1e-3) << speed;
        }
    };
    // Both ends lie at y = 0. On a straight line y would stay 0 under any ease, so the outgoing
    // tangent has to bend the path before y can show how far the motion has come.
    MF::PointKeyframe start = MakePoint(0, 0, 0, MF::kInterpolation_Bezier);
    MF::PointKeyframe end = MakePoint(4, 80, 0, MF::kInterpolation_Bezier);
    for (MF::PointKeyframe* const each : {&start, &end}) each->SetSpatialModeFlags(0);
    start.SetSpatialTangent(MF::kfDirection_Outgoing, {10, 20});
    check(start, end, [](const Point& inPoint) { return inPoint.y; });
    check(MakeKeyframe(0, 50.0, MF::kInterpolation_Bezier), MakeKeyframe(4, 80.0, MF::kInterpolation_Bezier),
          [](double inValue) { return inValue; });
}

// A path that was measured before a change must not decide what is seen after it.
TEST(PointParam, MovesLikeANewOneAfterEveryChange)
{
    const IComponentParamRef param = CreateParamForType(kType);
    const IComponentParamEditorRef edit(param);
    const IComponentParamPrivateRef change(param);
    // Compares the parameter with one just read from its written form, which has never been
    // evaluated and so holds no earlier measurement. The debug strings are compared first, since
    // differing keyframes would make the samples meaningless. A failed ASSERT_EQ leaves only this
    // lambda, and the test goes on with the next edit.
    const auto check = [&](const char* inWhat) {
        const IComponentParamRef fresh = ReadParam(*BE::Test::Write(param)).front();
        ASSERT_EQ(fresh->GetDebugString(), param->GetDebugString()) << inWhat;
        // Samples fall on quarter and three-quarter seconds, so they miss the keyframes, which sit
        // on whole seconds. They start before the first keyframe and end at 11.75, and the results
        // must be equal to the last bit.
        for (double seconds = -0.75; seconds < 12; seconds += 0.5) {
            EXPECT_EQ(ValueAt(param, seconds), ValueAt(fresh, seconds)) << inWhat << ", " << seconds;
            EXPECT_EQ(param->GetSpeedAtTime(Seconds(seconds)), fresh->GetSpeedAtTime(Seconds(seconds)))
                << inWhat << ", " << seconds;
        }
    };

    // Each action is created only when its turn comes, because it may need the state left by the
    // edits above it: the move looks up the keyframe at 5 that was added just before. The order
    // matters for the removal too, as the keyframe added at 4 has been shifted to 4 + 2 - 1 + 1 =
    // 6 by then.
    const struct {
        const char* what;
        std::function<IActionRef()> create;
    } kEdits[] = {
        {"add", [&] { return edit->CreateAddKeyframeAction(MakeAutomatic(1, 0, 0)); }},
        {"add", [&] { return edit->CreateAddKeyframeAction(MakeAutomatic(7, 80, 10)); }},
        {"add between", [&] { return edit->CreateAddKeyframeAction(MakeAutomatic(4, 50, 90)); }},
        {"add linear", [&] { return edit->CreateAddKeyframeAction(MakePoint(5, 20, 30)); }},
        {"move",
         [&] { return edit->CreateMoveKeyframeAction(*param->GetKeyframeRefAtTime(Seconds(5)), Seconds(2), 0); }},
        {"update", [&] { return edit->CreateUpdateKeyframeAction(MakeAutomatic(7, -30, 10), false); }},
        {"ripple later", [&] { return edit->CreateRippleAction(Seconds(3), Seconds(2)); }},
        {"ripple earlier", [&] { return edit->CreateRippleAction(Seconds(1.5), Seconds(-1)); }},
        {"offset", [&] { return edit->CreateOffsetKeyframesAction(Seconds(1)); }},
        {"remove", [&] { return edit->CreateRemoveKeyframeAction(Seconds(6)); }},
    };
    const IExecutorRef executor(ORX::NewInstance<Executor>());
    std::vector<std::string> states;
    for (const auto& each : kEdits) {
        // Saved before the edit, so the last entry is what undoing the latest edit has to bring
        // back.
        states.push_back(param->GetDebugString());
        executor->ExecuteAction(each.create());
        check(each.what);
    }
    const std::string last = param->GetDebugString();
    // Takes one saved state off for each undo, which relies on every edit counting as exactly one
    // undo step. The last round is back at the parameter as it was before the first edit.
    for (; executor->GetUndoCount(); states.pop_back()) {
        executor->Undo();
        EXPECT_EQ(param->GetDebugString(), states.back());
        check("undo");
    }
    while (executor->GetRedoCount()) executor->Redo();
    EXPECT_EQ(param->GetDebugString(), last);
    check("redo");
    change->UpdateKeyframe(MakeAutomatic(5, 0, 20)); // nothing brings the neighbours up to date
    check("direct update");
    change->RemoveKeyframe(Seconds(5));
    check("direct removal");
}

// An edit bends the path as well, and the ease has to suit the new one.
TEST(PointParam, EaseSuitsThePathAfterAnEdit)
{
    const IComponentParamRef param = CreateParamForType(kType);
    const IComponentParamEditorRef edit(param);
    const IExecutorRef executor(ORX::NewInstance<Executor>());
    // Runs the edit, then computes the ease of each keyframe anew and expects the stored outgoing
    // speed to match exactly. The computation works on a clone, so it cannot repair the stored
    // keyframe that is being tested.
    const auto check = [&](const IActionRef& inEdit) {
        executor->ExecuteAction(inEdit);
        std::vector<TickTime> times;
        param->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
        for (const TickTime& time : times) {
            const auto stored = param->GetKeyframeRefAtTime(time), expected = stored->Clone();
            KeyframeUtils::InitializeKeyframeTemporalEaseData(param, *expected);
            EXPECT_EQ(stored->GetTemporalEase(MF::kfDirection_Outgoing).GetSpeed(),
                      expected->GetTemporalEase(MF::kfDirection_Outgoing).GetSpeed())
                << time.ToSeconds();
        }
    };
    check(edit->CreateAddKeyframeAction(MakeAutomatic(1, 0, 0)));
    check(edit->CreateAddKeyframeAction(MakeAutomatic(7, 80, 10)));
    check(edit->CreateAddKeyframeAction(MakeAutomatic(4, 50, 90)));
    check(edit->CreateUpdateKeyframeAction(MakeAutomatic(7, -30, 10), false));
    check(edit->CreateRippleAction(Seconds(3), Seconds(2)));
    check(edit->CreateRippleAction(Seconds(1.5), Seconds(-1)));

    // The ease at an end of the path looks three keyframes far.
    for (const double seconds : {15, 20, 25, 30})
        check(edit->CreateAddKeyframeAction(MakeAutomatic(seconds, 0, seconds)));
    // The keyframes are at 1, 5, 8, 15, 20, 25 and 30 by now. The first move keeps their order,
    // the second carries one from near the end to between 1 and 5, and the third takes it back to
    // between 20 and 28. Each lookup needs a keyframe at that very time, so the third move depends
    // on the second.
    for (const auto& [from, to] : {std::pair(30, 28), std::pair(25, 2), std::pair(2, 27)})
        check(edit->CreateMoveKeyframeAction(*param->GetKeyframeRefAtTime(Seconds(from)), Seconds(to), 0));
    // This one lies between 15 and 27, so the path on both sides of it is joined anew.
    check(edit->CreateRemoveKeyframeAction(Seconds(20)));
}

// Checks the reported speed against the distance really covered, for each pairing of three
// temporal and two spatial modes. The ease speed of 20 and the sideways tangents are set in every
// case, also where the mode is linear or hold.
TEST(PointParam, SpeedIsThatAlongThePath)
{
    const auto spatialModes = {MF::kInterpolation_Linear, MF::kInterpolation_Bezier};
    for (const ORX::UInt32 mode : {MF::kInterpolation_Linear, MF::kInterpolation_Bezier, MF::kInterpolation_Hold}) {
        for (const ORX::UInt32 spatialMode : spatialModes) {
            const IComponentParamRef param = CreateParamForType(kType);
            MF::PointKeyframe from = MakePoint(1, 10, 10, mode), to = MakePoint(3, 130, 60, mode);
            for (MF::PointKeyframe* keyframe : {&from, &to}) {
                keyframe->SetSpatialInterpolationMode(spatialMode);
                for (const ORX::UInt32 direction : {MF::kfDirection_Incoming, MF::kfDirection_Outgoing}) {
                    keyframe->SetSpatialTangent(direction, {0.0, 70.0});
                    keyframe->GetTemporalEase(direction).SetSpeed(20);
                    keyframe->GetTemporalEase(direction).SetInfluence(0.4);
                }
                IComponentParamPrivateRef(param)->AddKeyframe(*keyframe, false);
            }
            // The first and last times lie outside the keyframes at 1 and 3. The others stay at
            // least 0.1 away from a keyframe, so the two samples, 0.001 to either side, never
            // straddle one.
            for (const double seconds : {0.5, 1.3, 2.0, 2.9, 3.5}) {
                constexpr double kStep = 1e-3;
                const Point a = ValueAt(param, seconds - kStep), b = ValueAt(param, seconds + kStep);
                // A steady straight run from 10, 10 to 130, 60 covers 130 in 2 seconds, which
                // gives 0.13 between the samples and a speed of 65. Where the point stands still
                // the tolerance shrinks to 0, so the reported speed must then be exactly 0.
                const double speed = std::hypot(b.x - a.x, b.y - a.y) / (2 * kStep);
                EXPECT_NEAR(param->GetSpeedAtTime(Seconds(seconds)), speed, 0.01 * speed)
                    << mode << spatialMode << ' ' << seconds;
            }
        }
    }
}

// Measuring a path is no change: a copy stays current, and finds what was measured.
TEST(PointParam, EvaluationLeavesTheRecordShared)
{
    const IComponentParamRef param = CreateParamForType(kType);
    const IComponentParamPrivateRef change(param);
    // The x values run 0, 1, 4, 2, 2, 4, 1, 0, 1, so the path turns back on itself instead of
    // running straight.
    for (int i = 0; i < 9; ++i) change->AddKeyframe(MakeAutomatic(i, i * i % 7, i), false);
    const IComponentParamRef copy = param->GetLightCopy();

    std::vector<std::jthread> readers;
    // Each thread captures its own reference by value, because the loop variable refers to a list
    // that is gone once the loop ends.
    for (const IComponentParamRef& each : {param, copy, copy->GetLightCopy()})
        readers.emplace_back([each] {
            for (double seconds = 0; seconds < 9; seconds += 0.01) ValueAt(each, seconds);
        });
    // Destroying a jthread joins it, so all three readers have finished before the records are
    // compared.
    readers.clear();
    EXPECT_TRUE(KeyframedParamBase::IsCurrent(copy, param));

    const Point before = ValueAt(copy, 3.5);
    readers.emplace_back([&] {
        for (int i = 0; i < 2000; ++i) EXPECT_EQ(ValueAt(copy, 3.5), before);
    });
    // The time 3.5 lies between the keyframes at 3 and 4, and this loop keeps rewriting the one at
    // 4. The copy must still give its old value, while evaluating the parameter makes it measure
    // its new path at the same time.
    for (int i = 0; i < 500; ++i) {
        change->UpdateKeyframe(MakeAutomatic(4, i, -i));
        ValueAt(param, 3.5);
    }
}

TEST(PointParam, StoredForm)
{
    constexpr std::string_view kKeyframe =
        "508032000000,0.100000000000000005551115:-7.000000000000000000000000,5,4,"
        "1.500000000000000000000000,0.250000000000000000000000,0.000000000000000000000000,1.000000000000000000000000,5,"
        "2,"
        "1.000000000000000000000000,2.000000000000000000000000,3.000000000000000000000000,4.000000000000000000000000";
    // The entries are out of order on purpose: two at the position that the checks below address
    // as second 1 surround one at twice that, and the final entry has the smallest position of
    // all.
    const std::string list = "254016000000;" + std::string(kKeyframe) + ";254016000000,9:9;3,1:x;";
    const auto tree = StoredParam(kType, 3,
                                  {{"StartKeyframe", kKeyframe},
                                   {"Keyframes", std::string_view(list)},
                                   {"CurrentValue", "0.30000000000000004,2"},
                                   {"ParameterID", "7"}});
    for (const IComponentParamRef& param : ReadParam(*tree)) {
        const auto written = BE::Test::Write(param);
        const auto text = [&](const char* inKey) {
            return std::get<std::string_view>(
                *BE::Test::RecordOf(*written, 1).FindValue(ORX::ImmutableString::CreateStatic(inKey)));
        };
        EXPECT_EQ(text("StartKeyframe"), kKeyframe);
        EXPECT_EQ(text("CurrentValue"), "0.30000000000000004,2");
        EXPECT_EQ(text("ParameterID"), "7");
        // The full keyframe has the latest position, so it must be written last although two
        // entries follow it in the input.
        EXPECT_TRUE(text("Keyframes").ends_with(std::string(kKeyframe) + ';'));
        EXPECT_EQ(ValueAt(param, 1), Point()); // the first of two keyframes at one position
        EXPECT_EQ(ValueAt(param, 0), Point());

        const auto bare = param->GetKeyframeRefAtTime(Seconds(1));
        // The entry that won at second 1 gives nothing but its position, so the spatial mode has
        // to come out as 0.
        EXPECT_EQ(static_cast<const MF::PointKeyframe&>(*bare).GetSpatialInterpolationMode(), 0u);
        for (const IComponentParamRef& again : ReadParam(*written))
            EXPECT_EQ(again->GetDebugString(), param->GetDebugString());
    }
    // The same type is read above with 3 in this place, so 2 lies just below what is accepted.
    EXPECT_THROW(ReadParam(*StoredParam(kType, 2, {})), exIncomingObjectVersionTooOld);
}

TEST(PointParam, HasNoControl)
{
    const IComponentParamRef param = CreateParamForType(kType);
    const IComponentParamPrivateRef change(param);
    // The 3 must leave no trace: the sub type still reads 0 afterwards, and asking the parameter
    // for its control gives an empty reference.
    change->SetControlSubType(3);
    EXPECT_EQ(param->GetControlSubType(), 0u);
    EXPECT_FALSE(MF::IControlRef(param));
    EXPECT_TRUE(param->IsInterpolationModeSupported(MF::kInterpolation_Bezier));
    EXPECT_FALSE(param->GetLightCopy()->IsInterpolationModeSupported(MF::kInterpolation_Bezier)); // by the control type
    EXPECT_TRUE(param->Clone()->IsInterpolationModeSupported(MF::kInterpolation_Bezier));
}

} // namespace
