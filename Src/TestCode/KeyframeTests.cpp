/*
 * Checks keyframes by themselves and then parameters that are edited through actions. A parameter
 * is used through two interfaces: one reads keyframes and values, the other creates actions.
 * Creating an action is only half of an edit; an executor has to run it before the parameter is
 * read again.
 */
#include "TestCode/KeyframeTests.h"

#include "BE/Component/IComponentParamEditor.h"
#include "Component/VideoComponentParamClasses.h"
#include "MF/KeyframeContainers.h"
#include "TestCode/MethodSuite.h"
#include "TestCode/TestExecutor.h"

namespace BE {

using kelmediatypes::TickTime;

ORX::TestSuite* KeyframeTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<KeyframeTests>("keyframe", {
        {"CreateComponentParams", &KeyframeTests::Test_CreateComponentParams},
        {"InsertRemoveKeyframes", &KeyframeTests::Test_InsertRemoveKeyframes},
        {"InterpolateKeyframes", &KeyframeTests::Test_InterpolateKeyframes},
    });
    // clang-format on
}

void KeyframeTests::Test_CreateComponentParams()
{
    const TickTime myTime(100.0);
    MF::Keyframe<int> mySInt32Keyframe;
    MF::Keyframe<float> myFloat32Keyframe;
    mySInt32Keyframe.SetPosition(myTime);
    mySInt32Keyframe.SetValue(100);
    myFloat32Keyframe.SetPosition(myTime);
    myFloat32Keyframe.SetValue(100.0f);
    ORX_CHECK(mySInt32Keyframe.GetPosition() == myTime);
    ORX_CHECK(myFloat32Keyframe.GetPosition() == myTime);

    const IComponentParamRef icParam = CreateParamForType(MF::ParamType<int>::kCode);
    CreateParamForType(MF::ParamType<float>::kCode);
    ORX_CHECK(icParam != NULL);
    // The editor is another interface of the same object, so this asks whether the parameter
    // offers it.
    const IComponentParamEditorRef icParamEditor(icParam);
    ORX_CHECK(icParamEditor != NULL);
}

void KeyframeTests::Test_InsertRemoveKeyframes()
{
    const float value1 = 20.0f, value2 = 30.0f, value3 = 40.0f;
    const TickTime time1(20.0), time2(30.0), time3(40.0);
    const IExecutorRef executor = CreateTestExecutor();
    const IComponentParamRef param = CreateParamForType(MF::ParamType<float>::kCode);
    const IComponentParamEditorRef editor(param);

    for (const auto& [time, value] : {std::pair(time1, value1), std::pair(time2, value2), std::pair(time3, value3)}) {
        MF::Keyframe<float> keyframe;
        keyframe.SetPosition(time);
        keyframe.SetValue(value);
        const IActionRef addKeyframeAction = editor->CreateAddKeyframeAction(keyframe);
        ORX_CHECK(addKeyframeAction != NULL);
        executor->ExecuteAction(addKeyframeAction);
    }

    // Returns a copy taken out of a local range, so the result is a snapshot and has to be fetched
    // again after an edit. Zero to the maximum time covers the keyframes of this case, at 20, 30
    // and 40 seconds.
    const auto getKeyframes = [&] {
        MF::KeyframeRange<float, MF::Keyframe<float>> range;
        param->GetKeyframeList(kelmediatypes::kTime_Zero, kelmediatypes::kTime_Max, range);
        return range.mKeyframes;
    };
    auto kfVector = getKeyframes();
    ORX_CHECK(kfVector.mKeyframes.size() == 3);
    // The keyframes are expected in order of time. Exact comparison of floats fits here, as the
    // values are handed through and not computed.
    ORX_CHECK(kfVector.mKeyframes[0].GetValue() == value1);
    ORX_CHECK(kfVector.mKeyframes[0].GetPosition() == time1);
    ORX_CHECK(kfVector.mKeyframes[1].GetValue() == value2);
    ORX_CHECK(kfVector.mKeyframes[1].GetPosition() == time2);
    ORX_CHECK(kfVector.mKeyframes[2].GetValue() == value3);
    ORX_CHECK(kfVector.mKeyframes[2].GetPosition() == time3);

    // A keyframe is removed by its time and not by its index. This is the middle one, so those at
    // 20 and 40 remain.
    const IActionRef removeKeyframeAction = editor->CreateRemoveKeyframeAction(time2);
    ORX_CHECK(removeKeyframeAction != NULL);
    executor->ExecuteAction(removeKeyframeAction);
    kfVector = getKeyframes();
    ORX_CHECK(kfVector.mKeyframes.size() == 2);
}

void KeyframeTests::Test_InterpolateKeyframes()
{
    const IExecutorRef executor = CreateTestExecutor();
    const IComponentParamRef param = CreateParamForType(MF::ParamType<float>::kCode);
    const IComponentParamEditorRef editor(param);
    // Makes the parameter vary over time before it gets its first keyframe.
    executor->ExecuteAction(editor->CreateSetTimeVaryingAction(true));
    MF::Keyframe<float> keyframe;
    for (const auto& [seconds, value] : {std::pair(20.0, 20.0f), std::pair(30.0, 40.0f)}) {
        keyframe.SetPosition(TickTime(seconds));
        keyframe.SetValue(value);
        executor->ExecuteAction(editor->CreateAddKeyframeAction(keyframe));
    }
    // Outside the keyframes the nearest value holds: 20 at 10 seconds and 40 at 50 seconds.
    // Between them the value runs in a straight line: 22.5 lies a quarter of the way from 20 to 30
    // seconds, so 20 + 0.25 * (40 - 20) = 25.
    for (const auto& [seconds, value] : {std::pair(10.0, 20.0f), std::pair(22.5, 25.0f), std::pair(50.0, 40.0f)}) {
        // The keyframe used for adding now receives the results. It holds 40 on entry, and each
        // expected value (20, 25, 40) differs from the one before, so a call that writes nothing
        // fails the check.
        param->GetValueAtTime(TickTime(seconds), nullptr, &keyframe);
        ORX_CHECK(keyframe.GetValue() == value);
    }
}

} // namespace BE
