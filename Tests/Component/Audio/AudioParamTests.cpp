/*
 * Checks how an audio parameter keeps its control value, static value and keyframes in agreement
 * while it is edited, read, rendered, cloned, saved and loaded. The fixture gives each test a
 * fresh float parameter that starts at 1 and limits its value to 2. Tests change it through
 * several interfaces of that one object, then look at values, hashes or the number of messages
 * sent. The storage tests write the parameter to text, alter the text, load it again and compare
 * the result with the original.
 */
#include <future>

#include "BE/Host/ProjectLoadSupport.h"
#include "Component/Audio/AudioTest.h"
#include "Core/PostProcessContext.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Keyframe = MF::Keyframe<float>;

struct AudioParamTests : AudioTest {
    // Must stay the first member: the references below are initialised from it, in order of
    // declaration, and give other interfaces to the same object.
    const IComponentParamRef mParam = Adopt(MakeAudioParam<float>());
    const IComponentParamPrivateRef mPrivate{mParam};
    const IComponentParamEditorRef mEditor{mParam};
    const MF::IControlRef mControl{mParam};
};

TEST_F(AudioParamTests, TheControlTellsOfItsValueWhenItIsLetGo)
{
    // 7 is beyond the range, so the control stops at 2. The static value stays at 1 and no message
    // goes out until the commit.
    MoveControl(mParam, 7.0f);
    EXPECT_EQ(ControlOf<float>(mParam), 2.0f);
    EXPECT_EQ(StaticValueOf<float>(mParam), 1.0f);
    EXPECT_EQ(TakeMessageCount(), 0);
    mControl->CommitControlValue();
    EXPECT_EQ(StaticValueOf<float>(mParam), 2.0f);
    EXPECT_EQ(TakeMessageCount(), 1);

    // Once a keyframe exists, a commit neither writes the static value nor sends a message, so the
    // 2 from the first commit remains.
    mPrivate->AddKeyframe(MakeKeyframe(1, 0.5f), false);
    MoveControl(mParam, 0.25f);
    mControl->CommitControlValue();
    EXPECT_EQ(StaticValueOf<float>(mParam), 2.0f);
    EXPECT_EQ(TakeMessageCount(), 0);

    // With time variation off, the move alone reaches the static value; no commit is needed.
    mPrivate->SetTimeVarying(false, false);
    MoveControl(mParam, 0.75f);
    EXPECT_EQ(StaticValueOf<float>(mParam), 0.75f);
}

// Runs a callback inside the parameter's own call to SetValue, after the new value is stored. That
// lets a test act while the set is still in progress. onSet must be assigned before the first
// SetValue, because calling an empty std::function throws.
struct CallingBox final : MF::ParamValue<float> {
    void SetValue(const float& inValue) override
    {
        ParamValue::SetValue(inValue);
        onSet();
    }
    std::function<void()> onSet;
};

TEST_F(AudioParamTests, SettingAValueSilencesOnlyTheReleasesOfItsOwnThread)
{
    const auto box = std::make_shared<CallingBox>();
    mPrivate->SetCurrentValueObject(box, false);
    // The commit re-enters the parameter while SetStatic is still running. It must add no message
    // of its own, so the count stays at 1.
    box->onSet = [&] { mControl->CommitControlValue(); };
    SetStatic(mParam, 0.5f);
    EXPECT_EQ(TakeMessageCount(), 1);

    const MF::IControlRef other(Adopt(MakeAudioParam<bool>()));
    // The second parameter is committed from another thread, and get() holds the callback until
    // that is done, so the commit falls within the running set. Silence that applied to all
    // threads would swallow its message.
    box->onSet = [&] { std::async(std::launch::async, [&] { other->CommitControlValue(); }).get(); };
    mPrivate->SetCurrentValueObject(box, true);
    ORX::Messaging::DeliverPosted(); // the other thread is a guest
    EXPECT_EQ(TakeMessageCount(), 1);
}

TEST_F(AudioParamTests, AReadGivesValueAndPositionAlone)
{
    const auto read = [&](double inSeconds) {
        Keyframe keyframe;
        mParam->GetValueAtTime(TickTime(inSeconds), nullptr, &keyframe);
        return keyframe;
    };
    // Without keyframes a read gives the static value, placed at the time that was asked for.
    EXPECT_EQ(read(3), MakeKeyframe(3, 1.0f));
    mPrivate->AddKeyframe(MakeKeyframe(2, 0.0f, MF::kInterpolation_EaseInOut), false);
    // The 9 is read back as 2, the upper limit. Halfway between 0 and 2 the eased curve gives 1,
    // and the result at 3 seconds carries none of the easing of the keyframe at 2.
    mPrivate->AddKeyframe(MakeKeyframe(4, 9.0f), false);
    EXPECT_EQ(read(1), MakeKeyframe(1, 0.0f));
    EXPECT_EQ(read(3), MakeKeyframe(3, 1.0f));
    EXPECT_EQ(read(5), MakeKeyframe(5, 2.0f));
}

TEST_F(AudioParamTests, ASwitchHasItsStaticValueUntilItsFirstKeyframe)
{
    const IComponentParamRef mute = MakeAudioParam<bool>();
    IComponentParamPrivateRef(mute)->AddKeyframe(MakeKeyframe(2, true), false);
    MF::KeyframeCache<MF::Keyframe<bool>> cache;
    // The switch is off at 1 second although its first keyframe, at 2, is on. A float parameter
    // differs: before its first keyframe it already has that keyframe's value.
    for (const auto& [seconds, isOn] : {std::pair{1.0, false}, {2.0, true}, {9.0, true}}) {
        MF::Keyframe<bool> keyframe;
        mute->GetValueAtTime(TickTime(seconds), &cache, &keyframe);
        EXPECT_EQ(keyframe.GetValue(), isOn) << seconds;
    }
}

TEST_F(AudioParamTests, ARenderCopyTellsHowLongItsValueStays)
{
    // Gives the curve into the keyframe at 8 a slope, so the value moves between 6 and 8 even
    // though both ends are 0.5.
    Keyframe bent = MakeKeyframe(8, 0.5f, MF::kInterpolation_Bezier);
    bent.GetTemporalEase(MF::kfDirection_Incoming).SetSpeed(1.0);
    bent.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(0.5);
    for (const Keyframe& each :
         {MakeKeyframe(1, 1.0f), MakeKeyframe(3, 1.0f), MakeKeyframe(4, 0.0f, MF::kInterpolation_Hold),
          MakeKeyframe(6, 0.5f), bent, MakeKeyframe(10, 0.5f)})
        mPrivate->AddKeyframe(each, false);
    AR::IRenderableAudioComponentParamRef copy;
    AR::IRenderableAudioComponentParamRef(mParam)->CloneForRender(copy, true);
    copy->PrepareRender(512, kRate, false);

    MF::KeyframeCache<Keyframe> cache;
    // The answer is the time up to which the value surely stays. It ends at the next keyframe even
    // if the value goes on: from 0 it is 1, though the value is 1 until 3. A stretch that is
    // moving, as at 3.5 and 7, returns the time asked for. The hold from 4 lasts until 6, and
    // nothing changes after the last keyframe.
    for (const auto& [seconds, until] : {std::pair{0.0, TickTime(1.0)},
                                         {2.0, TickTime(3.0)},
                                         {3.5, TickTime(3.5)},
                                         {5.0, TickTime(6.0)},
                                         {7.0, TickTime(7.0)},
                                         {11.0, kTime_Max}}) {
        Keyframe keyframe;
        TickTime next;
        copy->GetRenderKeyframe(TickTime(seconds), &cache, &keyframe);
        copy->GetNextChangeTime(next, TickTime(seconds), &cache);
        EXPECT_EQ(next, until) << seconds;
    }
}

TEST_F(AudioParamTests, ACloneSoundsTheSameAndGoesItsOwnWay)
{
    mPrivate->AddKeyframe(MakeKeyframe(1, 0.5f), false);
    mPrivate->SetInverted(true);
    IAudioComponentParamPrivateRef(mParam)->SetAutomationMode(kAutomationMode_Touch);
    const IComponentParamRef copy = mParam->Clone();
    EXPECT_EQ(HashOf(copy), HashOf(mParam));
    // Compared separately, so the test does not depend on the hash covering the automation mode.
    EXPECT_EQ(IAudioComponentParamPrivateRef(copy)->GetAutomationMode(), kAutomationMode_Touch);

    // Changes the copy's control and keyframe times; the original must keep its control at 1 and
    // its keyframe at 1 second.
    MoveControl(copy, 0.1f);
    IComponentParamPrivateRef(copy)->OffsetKeyframes(TickTime(1.0));
    EXPECT_NE(HashOf(copy), HashOf(mParam));
    EXPECT_EQ(ControlOf<float>(mParam), 1.0f);
    EXPECT_TRUE(mParam->HasKeyframeAt(TickTime(1.0)));
}

TEST_F(AudioParamTests, EditsOfKeyframesKeepTheDataLock)
{
    const Keyframe keyframe = MakeKeyframe(1, 0.5f);
    // The actions are only created, never executed, so empty arguments are enough to read their
    // flags.
    for (const IActionRef& action :
         {mEditor->CreateAddKeyframeAction(keyframe), mEditor->CreateUpdateKeyframeAction(keyframe, false),
          mEditor->CreateMoveKeyframeAction(keyframe, {}, 0), mEditor->CreateRemoveKeyframeAction({}),
          mEditor->CreateRippleAction({}, TickTime(1.0))})
        EXPECT_TRUE(action->GetDataLockFlag());
    EXPECT_FALSE(mEditor->CreateSetValueAction(keyframe, true)->GetDataLockFlag());
    EXPECT_FALSE(mEditor->CreateOffsetKeyframesAction({})->GetDataLockFlag());
}

TEST_F(AudioParamTests, StoresOnlyWhatDiffersFromItsDefaults)
{
    mPrivate->SetUpperBound(MF::ParamValue<float>(1.0f));
    mPrivate->AddKeyframe(MakeKeyframe(1, 0.5f), false);
    // Joins the stored keys in the order they are written, each after a space, which is why the
    // expected text starts with one. A change of order fails the test too.
    const auto keysOf = [](const IComponentParamRef& inParam) {
        std::string keys;
        const auto tree = Write(inParam);
        for (const auto& child : RecordOf(*tree, 1).GetKeyedValues()) (keys += ' ') += child.key.View();
        return keys;
    };
    const std::string kAlways =
        " Node Name UnitsString ParameterControlType RangeLocked IsInverted Timestamp StartKeyframe Keyframes";
    EXPECT_EQ(keysOf(mParam), kAlways);
    // A switch without keyframes stores the same keys, so Keyframes is written even when there are
    // none.
    EXPECT_EQ(keysOf(MakeAudioParam<bool>()), kAlways);

    // The first pass saves the parameter as it stands; the second adds a moved control, a lower
    // bound and a lock. Both ways of loading must give back the same text and hash.
    for (const bool isChanged : {false, true}) {
        if (isChanged) {
            MoveControl(mParam, 0.25f);
            mPrivate->SetLowerBound(MF::ParamValue<float>(0.125f));
            mPrivate->SetLocked(true);
        }
        for (const bool isStreamed : {false, true}) {
            const IComponentParamRef loaded(DocumentText(mParam).Load(isStreamed));
            EXPECT_EQ(Print(*Write(loaded)), Print(*Write(mParam)));
            EXPECT_EQ(ControlOf<float>(loaded), isChanged ? 0.25f : 1.0f);
            EXPECT_EQ(HashOf(loaded), HashOf(mParam));
        }
    }
}

TEST_F(AudioParamTests, ReadsTheKeyframesOfEachVersion)
{
    const auto eased = [](double inSpeed) {
        Keyframe keyframe = MakeKeyframe(1, 0.5f, MF::kInterpolation_Bezier);
        keyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(inSpeed);
        keyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(0.25);
        return keyframe;
    };
    // Versions 3 and 6 hold seconds separated by spaces, 7 and later hold ticks separated by
    // commas, where 254016000000 is one second. The last two numbers of the long form are the
    // outgoing speed and influence. Version 8 reads a speed of 6 as 3, while version 9 takes it
    // unchanged. The time stamp is ignored in version 3.
    const struct {
        const char *version, *text;
        Keyframe expected;
        bool hasStamp;
    } kCases[] = {
        {"3", "1.0 0.5 4;", MakeKeyframe(1, 0.5f, 4), false},
        {"6", "1.0 0.5 4;", MakeKeyframe(1, 0.5f, 4), true},
        {"7", "254016000000,0.5,1;", MakeKeyframe(1, 0.5f, 1), true},
        {"8", "254016000000,0.5,5,0,0,0,6,0.25;", eased(3), true},
        {"9", "254016000000,0.5,5,0,0,0,6,0.25;", eased(6), true},
    };
    mPrivate->AddKeyframe(Keyframe(), false);
    const auto load = [&](const std::string& inVersion, const char* inText) {
        DocumentText document(mParam);
        // Relies on the parameter being written as version 9; if that number changes, this search
        // text must change with it.
        document.Replace("Version=\"9\"", "Version=\"" + inVersion + '"')
            .Set("Keyframes", inText)
            .Set("Timestamp", "77");
        return IComponentParamRef(document.Load(false));
    };
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.version);
        const IComponentParamRef loaded = load(each.version, each.text);
        EXPECT_EQ(KeyframesOf<float>(loaded), std::vector{each.expected});
        EXPECT_EQ(Print(*Write(loaded)).find("Timestamp = 77\n") != std::string::npos, each.hasStamp);
    }
    // Version 2 is refused, and the load gives an empty reference.
    EXPECT_FALSE(load("2", ""));
}

// Older projects may hold two values for a fader that has no keyframes.
TEST_F(AudioParamTests, AFaderHasOneValueAfterTheLoad)
{
    const auto read = [](const IComponentParamRef& inParam, bool inIsExport) {
        AR::IRenderableAudioComponentParamRef param(inParam);
        // An export renders a separate copy, otherwise the parameter renders itself. Both must
        // yield the same value.
        if (inIsExport) AR::IRenderableAudioComponentParamRef(inParam)->CloneForRender(param, true);
        param->PrepareRender(512, kRate, false);
        Keyframe keyframe;
        param->GetRenderKeyframe(TickTime(1.0), nullptr, &keyframe);
        param->EndRender();
        return keyframe.GetValue();
    };
    const std::string kCurrent = "<CurrentValue>0.25</CurrentValue>", kBeyond = "<CurrentValue>3</CurrentValue>",
                      kStart = "<StartKeyframe>0,0.5,0,0,0,0,0,0</StartKeyframe>",
                      kStartBeyond = "<StartKeyframe>0,3,0,0,0,0,0,0</StartKeyframe>";
    // With time variation on, the current value wins and the start keyframe is ignored; with it
    // off, the start keyframe wins if there is one. The winner is limited to the range, so 3
    // becomes 2.
    const struct {
        std::string values;
        float expected, expectedWithoutKeyframing;
    } kCases[] = {
        {kCurrent + kStart, 0.25f, 0.5f},
        {kBeyond + kStart, 2.0f, 0.5f},
        {kCurrent + kStartBeyond, 0.25f, 2.0f},
        {kStart, 1.0f, 0.5f}, // a current value of 1 is left out
        {kCurrent, 0.25f, 0.25f},
        {"", 1.0f, 1.0f},
    };
    for (const bool isTimeVarying : {true, false}) {
        mPrivate->SetTimeVarying(isTimeVarying, false);
        // Taken after the switch above, so the text carries that state. The start keyframe becomes
        // a placeholder that each case fills with its own values, or with nothing.
        const std::string text = Rewrite(ToXML(mParam), "<StartKeyframe>.*</StartKeyframe>", "VALUES");
        for (const auto& each : kCases)
            for (const Road road : kBothRoads) {
                SCOPED_TRACE(testing::Message() << isTimeVarying << each.values);
                const float expected = isTimeVarying ? each.expected : each.expectedWithoutKeyframing;
                const IComponentParamRef loaded(FromXML(Rewrite(text, "VALUES", each.values), road));
                // A clone and a second save and load must not bring the losing value back.
                for (const IComponentParamRef& param :
                     {loaded, loaded->Clone(), IComponentParamRef(FromXML(ToXML(loaded), road))}) {
                    EXPECT_EQ(ControlOf<float>(param), expected);
                    EXPECT_EQ(StaticValueOf<float>(param), expected);
                    EXPECT_EQ(read(param, false), expected);
                    EXPECT_EQ(read(param, true), expected);
                }
            }
    }
}

TEST_F(AudioParamTests, AStartKeyframeAtZeroDoesNotKeepKeyframesFromMoving)
{
    mPrivate->AddKeyframe(MakeKeyframe(1, 0.5f), false);
    const IComponentParamRef loaded(DocumentText(mParam).Set("StartKeyframe", "0,1,0,0,0,0,0,0").Load(false));
    const auto line = [](double inRate) { return MF::CreateTimeTransform({}, inRate, kTime_Min, kTime_Max); };
    // Going from rate 1 to rate 2 moves the keyframe from 1 second to 2, while the loaded start
    // keyframe sits at zero.
    mDocument->ExecuteAction(IComponentParamEditorRef(loaded)->TransformKeyframes(line(1), line(2)));
    EXPECT_TRUE(loaded->HasKeyframeAt(TickTime(2.0)));
}

TEST_F(AudioParamTests, TheTimesOfBinaryKeyframesArriveAfterTheLoad)
{
    mPrivate->AddKeyframe(MakeKeyframe(2, 0.5f), false);
    // Supplies a start time of 1 and keyframe times of 2 and 3, while the parameter has a keyframe
    // only at 2. The result is checked after the attach below.
    mParam->ApplyBinaryKeyframeInfo({TickTime(1.0), {9}, {{TickTime(2.0), {1}}, {TickTime(3.0), {2}}}});
    PostProcessContext context;
    mPrivate->AttachToComponent(nullptr, context);
    // The keyframe at 2 keeps its value of 0.5, and the time without a keyframe gains one with the
    // value 0.
    EXPECT_EQ(KeyframesOf<float>(mParam), (std::vector{MakeKeyframe(2, 0.5f), MakeKeyframe(3, 0.0f)}));
    EXPECT_EQ(mParam->GetStartKeyframe()->GetPosition(), TickTime(1.0));
}

} // namespace
} // namespace BE::Test
