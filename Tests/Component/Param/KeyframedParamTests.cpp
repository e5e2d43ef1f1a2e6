/*
 * Checks parameters of numbers, booleans and strings through their reading, changing and control
 * interfaces. Most tests set one up through the changing side and look at it through the reading
 * side, often as printed text. They pin down rules that callers depend on: when a time counts as
 * that of a keyframe, what a lock refuses, which changes send a message, and what copies still see
 * after an edit. The stored form is written and read back for several value types, and the last
 * test reads from other threads during edits.
 */
#include <gtest/gtest.h>

#include <clocale>
#include <functional>
#include <thread>

#include "BE/Core/IProperties.h"
#include "Component/ReadableParam.h"
#include "Component/StoredParam.h"
#include "Component/TestKeyframes.h"
#include "Core/MessagePipe.h"
#include "MF/Control.h"

namespace {

using namespace BE;
using kelcore::UTF16String;
using kelmediatypes::TickTime;

TickTime Seconds(double inSeconds) { return TickTime(inSeconds); }
// The smallest step in time, for looking just past a limit.
const TickTime kTick = TickTime::TicksToTime(1);

// A new parameter with the faces that the tests use.
struct Param {
    explicit Param(const IComponentParamRef& inParam) : read(inParam) {}
    explicit Param(ORX::UInt32 inType) : Param(CreateParamForType(inType)) {}

    IComponentParamRef read;
    // This and control are further interfaces of the object in read, which has to be declared
    // first.
    IComponentParamPrivateRef change{read};
    MF::IControlRef control{read};

    template <class T> void Add(double inSeconds, T inValue, ORX::UInt32 inMode = 0) const
    {
        // Silent, so setting up a test adds nothing to a MessageCounter.
        change->AddKeyframe(MakeKeyframe<T>(inSeconds, inValue, inMode), false);
    }
    template <class T> std::vector<MF::Keyframe<T>> GetKeyframes() const
    {
        const auto all = change->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
        // T must be the parameter's value type, as the cast isn't checked.
        return static_cast<const MF::KeyframeVector<MF::Keyframe<T>>&>(*all).mKeyframes;
    }
};

template <class T>
Param NewParam()
{
    return Param(MF::ParamType<T>::kCode);
}

template <class T>
T ValueAt(const IComponentParamRef& inParam, double inSeconds)
{
    MF::Keyframe<T> keyframe;
    inParam->GetValueAtTime(Seconds(inSeconds), nullptr, &keyframe);
    // The answer carries the time that was asked for, not that of a keyframe.
    EXPECT_EQ(keyframe.GetPosition(), Seconds(inSeconds));
    return keyframe.GetValue();
}

class MessageCounter : public MessagePipe {
public:
    void Append(Node&, const ORX::Message& inMessage) override
    {
        mCount += ORX::MessageAs<ParamChangedMessage>(inMessage) != nullptr;
    }
    // Returns the count and starts again at zero, so each call covers what happened since the
    // last.
    int Take() { return std::exchange(mCount, 0); }

private:
    int mCount = 0;
};

TEST(KeyframedParam, FindsKeyframesAroundATime)
{
    const Param param = NewParam<double>();
    for (const double seconds : {1.0, 2.0, 3.0}) param.Add(seconds, seconds);
    const TickTime none = kelmediatypes::kTime_Invalid, near = kMinKeyframeDistance;

    // A keyframe counts as being at a time up to kMinKeyframeDistance away, limit included; one
    // tick more and it is a neighbour instead. So from 1 s less that distance the next keyframe is
    // the one at 2 s, not the one at 1 s. An invalid time has no previous keyframe, and its next
    // one is the first.
    const struct {
        TickTime time, at, previous, next;
    } kCases[] = {
        {Seconds(0), none, none, Seconds(1)},
        {Seconds(1) - near - kTick, none, none, Seconds(1)},
        {Seconds(1) - near, Seconds(1), none, Seconds(2)},
        {Seconds(2), Seconds(2), Seconds(1), Seconds(3)},
        {Seconds(2) + near, Seconds(2), Seconds(1), Seconds(3)},
        {Seconds(2) + near + kTick, none, Seconds(2), Seconds(3)},
        {Seconds(3), Seconds(3), Seconds(2), none},
        {Seconds(4), none, Seconds(3), none},
        {none, none, none, Seconds(1)},
    };
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.time.GetTicks());
        EXPECT_EQ(param.read->HasKeyframeAt(each.time), each.at != none);
        MF::Keyframe<double> keyframe;
        param.read->GetKeyframeAtTime(each.time, keyframe);
        EXPECT_EQ(keyframe.GetPosition(), each.at != none ? each.at : Seconds(0));
        // Both searches overwrite the time they are given, so each needs its own copy.
        TickTime previous = each.time, next = each.time;
        param.read->GetPreviousKeyframeTime(previous);
        param.read->GetNextKeyframeTime(next);
        EXPECT_EQ(previous, each.previous);
        EXPECT_EQ(next, each.next);
    }

    TickTime nearest = none;
    // 1 s and 2 s are both 0.5 s away, which is still within the limit; with a tick less neither
    // is found.
    EXPECT_TRUE(param.read->FindNearestKeyframe(Seconds(1.5), Seconds(0.5), nearest));
    EXPECT_EQ(nearest, Seconds(2)); // the later of two
    EXPECT_FALSE(param.read->FindNearestKeyframe(Seconds(1.5), Seconds(0.5) - kTick, nearest));
    // The keyframes now lie at -2, -1 and 0 s. From kTime_Max the first two are further away than
    // kTime_Max itself, and the one at 0 is just within reach.
    param.change->OffsetKeyframes(Seconds(-3));
    EXPECT_TRUE(param.read->FindNearestKeyframe(kelmediatypes::kTime_Max, kelmediatypes::kTime_Max, nearest));
    EXPECT_EQ(nearest, Seconds(0));
}

TEST(KeyframedParam, ValueFollowsTheKeyframes)
{
    const Param param = NewParam<ORX::SInt32>();
    param.change->SetUpperBound(MF::ParamValue<ORX::SInt32>(10));
    param.change->SetValue(MakeKeyframe<ORX::SInt32>(0, 7));
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 5), 7);

    param.Add<ORX::SInt32>(1, 0, MF::kInterpolation_Bezier);
    param.Add<ORX::SInt32>(2, 20); // stored as it is, but read within the bounds
    param.Add<ORX::SInt32>(4, 4);
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 0), 0);
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 2), 10);
    // The ends are brought within the bounds before they are blended: (10 + 4) / 2 = 7, where 20
    // and 4 would give 12.
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 3), 7);
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 9), 4);
    // The speed comes from the stored values instead: (4 - 20) / 2 = -8.
    EXPECT_EQ(param.read->GetSpeedAtTime(Seconds(3)), -8.0);

    // The ends of a range are values, unless it reaches the ends of time.
    MF::KeyframeRange<ORX::SInt32, MF::Keyframe<ORX::SInt32>> range;
    param.read->GetKeyframeList(Seconds(2), Seconds(3), range);
    EXPECT_EQ(range.mKeyframes.mKeyframes.size(), 1u);
    EXPECT_EQ(range.mStartValue, 10);
    EXPECT_EQ(range.mEndValue, 7);
    // From end to end of time both values are the static 7, not the 0 and 4 of the first and last
    // keyframes.
    param.read->GetKeyframeList(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, range);
    EXPECT_EQ(range.mKeyframes.mKeyframes.size(), 3u);
    EXPECT_EQ(range.mStartValue, 7);
    EXPECT_EQ(range.mEndValue, 7);

    MF::KeyframeCache<MF::Keyframe<ORX::SInt32>> cache;
    MF::Keyframe<ORX::SInt32> keyframe;
    // The cache comes back covering the segment around 3 s, from 2 to 4 s with both ends.
    param.read->GetValueAtTime(Seconds(3), &cache, &keyframe);
    EXPECT_TRUE(cache.IsTimeInRange(Seconds(2)) && cache.IsTimeInRange(Seconds(4)));
    EXPECT_FALSE(cache.IsTimeInRange(Seconds(4) + kTick));

    // Now the earlier keyframe holds until the next one, still within the bounds: 20 reads as 10.
    param.change->SetDiscontinuousInterpolate(true);
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 3), 10);
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 0), 0);
    EXPECT_EQ(param.read->GetSpeedAtTime(Seconds(3)), 0.0);

    // Neither a missing keyframe nor one of another type is accepted as the place for the answer.
    EXPECT_THROW(param.read->GetValueAtTime(Seconds(0), nullptr, nullptr), kelcore::config::Error);
    MF::Keyframe<float> foreign;
    EXPECT_THROW(param.read->GetValueAtTime(Seconds(0), nullptr, &foreign), kelcore::config::Error);
}

// Each direct change, made on a parameter with keyframes at 1, 2 and 3 seconds: what it leaves, how many messages it
// sends, and whether a lock keeps it out.
TEST(KeyframedParam, DirectChanges)
{
    using Vector = MF::KeyframeVector<MF::Keyframe<double>>;
    using Range = MF::KeyframeRange<double, MF::Keyframe<double>>;
    const auto vector = [](std::vector<MF::Keyframe<double>> inKeyframes) {
        const auto result = std::make_shared<Vector>();
        result->mKeyframes = std::move(inKeyframes);
        return result;
    };
    // One of these meets the keyframe at 2 s, the other is new. Adding them leaves the 20 that is
    // there; removing goes by time, though the value 9 differs.
    const auto several = vector({MakeKeyframe(2, 9.0), MakeKeyframe(5, 50.0)});
    const auto range = std::make_shared<Range>(), emptyRange = std::make_shared<Range>();
    range->mKeyframes = *several;
    const auto name = ORX::ImmutableString::CreateStatic("Opacity");
    const TickTime near = kMinKeyframeDistance;

    // Rules to read from the table: a static or updated value is brought within -100 and 100, but
    // an added keyframe keeps its 400. Switching keyframing off drops the keyframes. Updating
    // where there is none adds one, and moving onto another replaces it. Adding an empty vector or
    // removing nothing still sends a message, while an empty range sends none.
    const struct {
        const char* what;
        std::function<void(IComponentParamPrivate&)> change;
        const char* expected; // static value : keyframes as "position=value"
        int messages;
        // A lock doesn't stop an offset, a name, units or the other settings, so those are false.
        bool isGuarded;
    } kCases[] = {
        {"keyframing off", [](auto& p) { p.SetTimeVarying(false, true); }, "0:", 1, true},
        {"keyframing off, silently", [](auto& p) { p.SetTimeVarying(false, false); }, "0:", 0, true},
        {"keyframing on", [](auto& p) { p.SetTimeVarying(true, true); }, "0: 1=10 2=20 3=30", 1, true},
        {"static value", [](auto& p) { p.SetValue(MakeKeyframe(0, 5000.0)); }, "100: 1=10 2=20 3=30", 1, true},
        {"add", [](auto& p) { p.AddKeyframe(MakeKeyframe(4, 400.0), true); }, "0: 1=10 2=20 3=30 4=400", 1, true},
        {"add, silently", [](auto& p) { p.AddKeyframe(MakeKeyframe(4, 40.0), false); }, "0: 1=10 2=20 3=30 4=40", 0,
         true},
        {"add near another",
         [&](auto& p) {
             // The new keyframe is just near enough to 2 s to take the place of the old one; had
             // both stayed, 2=20 would still be printed after the move.
             auto keyframe = MakeKeyframe(2, 21.0);
             keyframe.SetPosition(keyframe.GetPosition() + near);
             p.AddKeyframe(keyframe, true);
             p.MoveKeyframe(keyframe, Seconds(2.5));
         },
         "0: 1=10 2.5=21 3=30", 2, true},
        {"add several", [&](auto& p) { p.AddKeyframeVector(several); }, "0: 1=10 2=20 3=30 5=50", 1, true},
        {"add none", [&](auto& p) { p.AddKeyframeVector(vector({})); }, "0: 1=10 2=20 3=30", 1, true},
        {"add a range", [&](auto& p) { p.AddKeyframeRange(range); }, "0: 1=10 2=20 3=30 5=50", 1, true},
        {"add an empty range", [&](auto& p) { p.AddKeyframeRange(emptyRange); }, "0: 1=10 2=20 3=30", 0, true},
        {"replace", [&](auto& p) { p.ReplaceKeyframes(vector({MakeKeyframe(7, 70.0)})); }, "0: 7=70", 1, true},
        {"remove", [&](auto& p) { p.RemoveKeyframe(Seconds(2) - near); }, "0: 1=10 3=30", 1, true},
        {"remove nothing", [&](auto& p) { p.RemoveKeyframe(Seconds(2) - near - kTick); }, "0: 1=10 2=20 3=30", 1, true},
        {"remove several", [&](auto& p) { p.RemoveKeyframeVector(*several); }, "0: 1=10 3=30", 1, true},
        {"remove a range", [](auto& p) { p.RemoveKeyframeRange(Seconds(1), Seconds(2)); }, "0: 3=30", 1, true},
        {"update", [](auto& p) { p.UpdateKeyframe(MakeKeyframe(2, 500.0)); }, "0: 1=10 2=100 3=30", 1, true},
        {"update none", [](auto& p) { p.UpdateKeyframe(MakeKeyframe(4, -500.0)); }, "0: 1=10 2=20 3=30 4=-100", 1,
         true},
        {"move onto another", [](auto& p) { p.MoveKeyframe(MakeKeyframe(2, 22.0), Seconds(3)); }, "0: 1=10 3=22", 1,
         true},
        {"move nowhere", [](auto& p) { p.MoveKeyframe(MakeKeyframe(2, 22.0), Seconds(2)); }, "0: 1=10 2=22 3=30", 1,
         true},
        {"move none", [](auto& p) { p.MoveKeyframe(MakeKeyframe(9, 90.0), Seconds(3)); }, "0: 1=10 2=20 3=30", 1, true},
        {"offset", [](auto& p) { p.OffsetKeyframes(Seconds(-2)); }, "0: -1=10 0=20 1=30", 1, false},
        {"name",
         [&](auto& p) {
             // The second call brings nothing new and sends nothing.
             p.SetName(name, true);
             p.SetName(name, true);
         },
         "0: 1=10 2=20 3=30", 1, false},
        {"name, silently", [&](auto& p) { p.SetName(name, false); }, "0: 1=10 2=20 3=30", 0, false},
        {"units",
         [&](auto& p) {
             p.SetUnitsString(name);
             p.SetUnitsString(name);
         },
         "0: 1=10 2=20 3=30", 1, false},
        {"lock",
         [](auto& p) {
             // Unlike a repeated name, a repeated lock does send a second message.
             p.SetLocked(true);
             p.SetLocked(true);
         },
         "0: 1=10 2=20 3=30", 2, false},
        {"other settings",
         [](auto& p) {
             p.SetDiscontinuousInterpolate(true);
             p.SetParameterControlType(3);
             p.SetControlSubType(4);
             p.SetParameterID(5);
             p.LockRange();
         },
         "0: 1=10 2=20 3=30", 0, false},
    };

    const auto print = [](const Param& inParam) {
        std::ostringstream text;
        text << static_cast<const MF::Keyframe<double>&>(*inParam.read->GetStartKeyframe()).GetValue() << ':';
        for (const auto& keyframe : inParam.GetKeyframes<double>())
            text << ' ' << keyframe.GetPosition().ToSeconds() << '=' << keyframe.GetValue();
        return text.str();
    };

    // Declared before the pipe that is built on it, so that the pipe goes first.
    MessageCounter messages;
    const InstalledMessagePipe pipe(messages);
    for (const bool isLocked : {false, true}) {
        for (const auto& each : kCases) {
            SCOPED_TRACE(std::string(each.what) + (isLocked ? ", locked" : ""));
            const Param param = NewParam<double>();
            param.change->SetUpperBound(MF::ParamValue<double>(100));
            param.change->SetLowerBound(MF::ParamValue<double>(-100));
            for (const double seconds : {1.0, 2.0, 3.0}) param.Add(seconds, seconds * 10);
            // Locked after the keyframes are in, as a locked parameter would refuse them.
            if (isLocked) param.change->SetLocked(true);
            // Drops what the setup sent, such as the message for the lock.
            messages.Take();

            each.change(*param.change);
            // A refused change leaves the keyframes as they were and sends nothing.
            const bool isRefused = isLocked && each.isGuarded;
            EXPECT_EQ(print(param), isRefused ? "0: 1=10 2=20 3=30" : each.expected);
            EXPECT_EQ(messages.Take(), isRefused ? 0 : each.messages);
        }
    }
}

TEST(KeyframedParam, StaticParameterKeepsValuesAndKeyframesApart)
{
    const Param param = NewParam<double>();
    param.change->SetTimeVarying(false, false);
    // With keyframing off, adding or updating a keyframe sets the static value instead, and its
    // time plays no part.
    param.Add(1, 5.0);
    EXPECT_TRUE(param.read->HasNoKeyframes());
    EXPECT_EQ(ValueAt<double>(param.read, 3), 5.0);
    param.change->UpdateKeyframe(MakeKeyframe(1, 6.0));
    EXPECT_TRUE(param.read->HasNoKeyframes());
    EXPECT_EQ(ValueAt<double>(param.read, 3), 6.0);

    // An undo step empties and refills the set whatever the flag says.
    const auto keyframes = std::make_shared<MF::KeyframeVector<MF::Keyframe<double>>>();
    keyframes->mKeyframes = {MakeKeyframe(1, 1.0)};
    param.change->AddKeyframeVector(keyframes);
    // The keyframes are there now, but the flag still decides the value, so 6 stays.
    EXPECT_FALSE(param.read->HasNoKeyframes());
    EXPECT_EQ(ValueAt<double>(param.read, 3), 6.0);
    keyframes->mKeyframes.clear();
    param.change->ReplaceKeyframes(keyframes);
    EXPECT_TRUE(param.read->HasNoKeyframes());
}

TEST(KeyframedParam, RefusesValuesOfAnotherType)
{
    const Param param = NewParam<ORX::SInt32>();
    param.Add<ORX::SInt32>(1, 1);
    // Compared again at the end, to show that no refused call left half a change behind.
    const std::string before = param.read->GetDebugString();
    const auto vector = std::make_shared<MF::KeyframeVector<MF::Keyframe<UTF16String>>>();
    vector->mKeyframes = {MakeKeyframe<UTF16String>(1, u"one")};
    const auto range = std::make_shared<MF::KeyframeRange<double, MF::Keyframe<double>>>();
    MF::KeyframeRange<double, MF::Keyframe<double>> outRange;
    MF::Keyframe<double> keyframe;
    MF::ParamValue<double> value;

    // The parameter holds ORX::SInt32, while the keyframes, values and ranges handed in are of
    // double or UTF16String. The last call is refused for another reason: its range starts and
    // ends at the same time.
    const std::function<void()> kCalls[] = {[&] { param.change->AddKeyframe(keyframe, true); },
                                            [&] { param.change->UpdateKeyframe(keyframe); },
                                            [&] { param.change->MoveKeyframe(keyframe, Seconds(2)); },
                                            [&] { param.change->SetValue(keyframe); },
                                            [&] { param.change->AddKeyframeVector(vector); },
                                            [&] { param.change->RemoveKeyframeVector(*vector); },
                                            [&] { param.change->ReplaceKeyframes(vector); },
                                            [&] { param.change->AddKeyframeRange(range); },
                                            [&] { param.change->SetUpperBound(value); },
                                            [&] { param.change->SetLowerBound(value); },
                                            [&] { param.control->GetUpperBound(value); },
                                            [&] { param.control->GetControlValue(value); },
                                            [&] { param.control->SetControlValue(value); },
                                            [&] { param.read->GetKeyframeAtTime(Seconds(1), keyframe); },
                                            [&] { param.read->GetKeyframeList(Seconds(1), Seconds(2), outRange); },
                                            [&] { param.change->RemoveKeyframeRange(Seconds(1), Seconds(1)); }};
    // The number in a failure is the index of the call.
    for (const auto& call : kCalls) EXPECT_THROW(call(), kelcore::config::Error) << &call - kCalls;
    EXPECT_EQ(param.read->GetDebugString(), before);
}

TEST(KeyframedParam, CopiesKeepWhatTheySaw)
{
    MessageCounter messages;
    const InstalledMessagePipe pipe(messages);
    // On the heap so that it can be destroyed while its copies live on.
    auto param = std::make_unique<Param>(NewParam<double>());
    param->change->SetName(ORX::ImmutableString::CreateStatic("Scale"), true);
    param->change->SetParameterID(7);
    param->Add(1, 10.0);
    const auto key = ORX::ImmutableString::CreateStatic("Colour of the label");
    IPropertiesRef(param->read)->SetValue(key, SerializeableValue<ORX::SInt32>(3), true);
    const std::string before = param->read->GetDebugString();

    const IComponentParamRef light = param->read->GetLightCopy(), lighter = light->GetLightCopy();
    const Param clone(param->read->Clone());
    // A light copy is for reading: it doesn't offer the changing interface.
    EXPECT_FALSE(IComponentParamPrivateRef(light));
    EXPECT_TRUE(KeyframedParamBase::IsCurrent(light, param->read));

    param->Add(2, 20.0);
    param->change->SetName(ORX::ImmutableString::CreateStatic("Rotation"), true);
    // An edit of the original outdates its light copy, but the copy of that copy is still current,
    // as the first copy hasn't changed.
    EXPECT_FALSE(KeyframedParamBase::IsCurrent(light, param->read));
    EXPECT_TRUE(KeyframedParamBase::IsCurrent(lighter, light));
    // The copies must not depend on the original staying alive.
    param.reset();
    for (const IComponentParamRef& each : {light, lighter, clone.read}) {
        EXPECT_EQ(each->GetDebugString(), before);
        EXPECT_EQ(each->GetName(), u"Scale");
    }

    messages.Take();
    // Renaming a light copy stays private: no message goes out, and the copy made from it keeps
    // the old name.
    light->SetName(ORX::ImmutableString::CreateStatic("Position"));
    EXPECT_EQ(messages.Take(), 0);
    EXPECT_EQ(lighter->GetName(), u"Scale");
    // A clone is a full parameter: it can be changed, sends messages, and has brought its id and
    // properties along.
    clone.change->AddKeyframe(MakeKeyframe(3, 30.0), true);
    EXPECT_EQ(messages.Take(), 1);
    EXPECT_EQ(clone.change->GetParameterID(), 7);
    SerializeableValue<ORX::SInt32> colour;
    EXPECT_TRUE(IPropertiesRef(clone.read)->GetValue(key, colour));
    EXPECT_EQ(colour.GetValue(), 3);
    EXPECT_EQ(ValueAt<double>(clone.read, 3), 30.0);
    EXPECT_EQ(lighter->GetDebugString(), before);

    // From here on the parameter hands itself out as its light copy.
    clone.read->SetLightCopyIsSelf(true);
    EXPECT_EQ(clone.read->GetLightCopy(), clone.read);
    EXPECT_EQ(clone.change->GetComponentParam(), clone.read);
}

TEST(KeyframedParam, BoundsAndRangeOfTheControl)
{
    const Param param = NewParam<ORX::SInt32>();
    const ORX::SInt32 least = std::numeric_limits<ORX::SInt32>::min(), most = std::numeric_limits<ORX::SInt32>::max();
    const auto limits = [&] {
        std::vector<ORX::SInt32> numbers;
        // The two bounds follow what is set below, while the two range bounds stay at the limits
        // of the type throughout.
        for (const auto get : {&MF::IControl::GetLowerBound, &MF::IControl::GetUpperBound,
                               &MF::IControl::GetRangeLowerBound, &MF::IControl::GetRangeUpperBound}) {
            MF::ParamValue<ORX::SInt32> value;
            ((*param.control).*get)(value);
            numbers.push_back(value.GetValue());
        }
        return numbers;
    };
    EXPECT_EQ(limits(), (std::vector{least, most, least, most}));

    const auto box = [](ORX::SInt32 inValue) { return MF::ParamValue<ORX::SInt32>(inValue); };
    param.change->SetUpperBound(box(1));
    param.change->SetLowerBound(box(0));
    EXPECT_EQ(limits(), (std::vector{0, 1, least, most}));

    // A plug-in's new bounds, all above the old ones.
    param.change->SetUpperBound(box(100));
    // The upper bound is already 100 here, so 50 fits below it.
    param.change->SetLowerBound(box(50));
    param.change->SetUpperBound(box(100));
    EXPECT_EQ(limits(), (std::vector{50, 100, least, most}));
    // An upper bound under the lower one is raised to it: 10 becomes 50.
    param.change->SetUpperBound(box(10));
    EXPECT_EQ(limits(), (std::vector{50, 50, least, most}));
    // The control's own value is kept within the bounds too, so 7 shows as 50.
    param.control->SetControlValue(box(7));
    EXPECT_EQ(param.control->GetControlValueText(), u"50");
    EXPECT_EQ(ValueAt<ORX::SInt32>(param.read, 0), 0); // the control decides no value
}

TEST(KeyframedParam, SupportsModesByControlAndValueType)
{
    // modes lists the supported ones as digits. The control type can rule them out: type 9 has all
    // nine with control type 1 and none with 4 or 17. Type 8 is left with 0 and 4.
    const struct {
        ORX::UInt32 type, controlType;
        const char* modes;
    } kCases[] = {{9, 1, "012345678"}, {5, 8, "012345678"}, {9, 4, ""},  {9, 17, ""},
                  {8, 1, "04"},        {7, 1, ""},          {11, 1, ""}, {12, 1, ""}};
    for (const auto& each : kCases) {
        const Param param(each.type);
        param.change->SetParameterControlType(each.controlType);
        std::string modes;
        for (ORX::UInt32 mode = 0; mode <= 8; ++mode)
            if (param.read->IsInterpolationModeSupported(mode)) modes += char('0' + mode);
        EXPECT_EQ(modes, each.modes) << each.type << ", " << each.controlType;
    }
}

TEST(KeyframedParam, TrackSelectorNamesItsTrack)
{
    std::set<ORX::UInt64> tracks;
    const Param param = NewParam<ORX::UInt32>();
    param.change->SetValue(MakeKeyframe<ORX::UInt32>(0, 3));
    param.change->CollectTrackReference(tracks);
    EXPECT_TRUE(tracks.empty());
    // With control type 13 the value 3 stands for track 2. 0xFFFFFFFF adds no track, so the set
    // stays as it is.
    param.change->SetParameterControlType(13);
    param.change->CollectTrackReference(tracks);
    param.change->SetValue(MakeKeyframe<ORX::UInt32>(0, 0xFFFFFFFF));
    param.change->CollectTrackReference(tracks);
    EXPECT_EQ(tracks, std::set<ORX::UInt64>{2});
}

// Written and read on both roads, under a locale with a decimal comma, and written again.
template <class T>
void CheckStoredForm(const std::vector<T>& inValues, const T& inLower, const T& inUpper)
{
    SCOPED_TRACE(MF::ParamType<T>::kCode);
    const Param param = NewParam<T>();
    // Letters outside ASCII, a comma, a percent sign and a semicolon have to survive a stored form
    // that itself puts commas between fields and a semicolon after each keyframe.
    param.change->SetName(ORX::ImmutableString::CreateStatic("Größe, in %;"), false);
    param.change->SetUnitsString(ORX::ImmutableString::CreateStatic("px"));
    param.change->SetParameterControlType(6);
    param.change->SetParameterID(7);
    param.change->LockRange();
    param.change->SetValue(MakeKeyframe<T>(0, inValues.back()));
    for (std::size_t i = 0; i < inValues.size(); ++i) {
        auto keyframe = MakeKeyframe<T>(i / 3.0, inValues[i], MF::kInterpolation_Bezier, MF::kBezierKind_Automatic);
        // A third has no finite decimal form, so an equal speed after reading means that enough
        // digits were written.
        keyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetSpeed(-1 / 3.0);
        keyframe.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(0.25);
        param.change->AddKeyframe(keyframe, false);
    }
    // Set after the values, some of which lie outside, such as 2147483647 with an upper bound of
    // 100; those keyframes have to come back unchanged.
    param.change->SetUpperBound(MF::ParamValue<T>(inUpper));
    param.change->SetLowerBound(MF::ParamValue<T>(inLower));
    param.control->SetControlValue(MF::ParamValue<T>(inValues.front()));
    // Last, because a locked parameter would refuse the values above.
    param.change->SetLocked(true);

    const auto tree = Test::Write(param.read);
    const std::string text = Test::Print(*tree);
    for (const ORX::ORXUnknownRef& copy : {Test::Read(*tree), Test::StreamLoader().Read(*tree)}) {
        ASSERT_TRUE(copy);
        EXPECT_EQ(Test::Print(*Test::Write(copy)), text);
        // Braces, because with parentheses this would declare a function.
        const Param again{IComponentParamRef(copy)};
        EXPECT_EQ(again.read->GetType(), MF::ParamType<T>::kCode);
        EXPECT_EQ(again.GetKeyframes<T>(), param.GetKeyframes<T>());
        EXPECT_EQ(*again.read->GetStartKeyframe(), *param.read->GetStartKeyframe());
    }
}

TEST(KeyframedParam, StoredFormOfEachType)
{
    // Null where the locale isn't installed; the test then runs under the current one and has
    // nothing to put back.
    const char* const locale = std::setlocale(LC_ALL, "de_DE.UTF-8");
    RegisterVideoComponentParamClasses();
    CheckStoredForm<ORX::SInt32>({-5, 0, 2147483647}, -100, 100);
    CheckStoredForm<ORX::UInt32>({0, 4294967295}, 1, 4000000000);
    CheckStoredForm<ORX::SInt64>({-9000000000, 7}, -9000000000, 9);
    // The largest value doesn't fit a double exactly, so a detour through one would show.
    CheckStoredForm<ORX::UInt64>({0, 0xFFFFFFFFFFFFFFFF}, 0, 0xFFFF00000000FFFF);
    CheckStoredForm<float>({0.5f, -1.25f}, -100.5f, 100.5f);
    CheckStoredForm<double>({0.1, -2.5}, -1e9, 0.25);
    CheckStoredForm<bool>({true, false}, false, true);
    // An empty string, the separators, and a text that already looks escaped: 100%25 must not come
    // back as 100%.
    CheckStoredForm<UTF16String>({u"", u"a,b;c%", u"Ärger 100%25"}, u"", u"");
    // A failed ASSERT_TRUE in CheckStoredForm returns from that function alone, so this line is
    // still reached.
    if (locale) std::setlocale(LC_ALL, "C");
}

TEST(KeyframedParam, ReadsOldFormsAndRefusesOlder)
{
    const auto read = [](ORX::UInt32 inVersion, const std::map<const char*, StoredValue>& inValues) {
        return ReadParam(*StoredParam(MF::ParamType<ORX::SInt32>::kCode, inVersion, inValues)).front();
    };
    EXPECT_THROW(read(2, {}), exIncomingObjectVersionTooOld);
    // Version 4 is still read, but not with this flag set, which version 5 accepts.
    EXPECT_THROW(read(4, {{"IsArbitraryDataType", "true"}}), exIncomingObjectVersionTooOld);
    EXPECT_TRUE(read(5, {{"IsArbitraryDataType", "true"}}));

    // Version 4 separates its fields with blanks. The stored start position of -5 gives way to
    // kTime_Min, and the keyframe at 1.5 s supplies the 7 at 2 s.
    const IComponentParamRef old = read(4, {{"StartKeyframe", "-5 3 0"}, {"Keyframes", "1.5 7 4;"}});
    EXPECT_EQ(old->GetStartKeyframe()->GetPosition(), kelmediatypes::kTime_Min);
    EXPECT_EQ(ValueAt<ORX::SInt32>(old, 2), 7);

    // The same 3 in the fifth field reads as a speed of 1.5 in version 7 and of 3 in version 8.
    const auto ease = [&](ORX::UInt32 inVersion) {
        const IComponentParamRef param = read(inVersion, {{"Keyframes", "0,7,5,0,3,0.5,5,0.5;"}});
        return param->GetKeyframeRefAtTime(Seconds(0))->GetTemporalEase(MF::kfDirection_Incoming).GetSpeed();
    };
    EXPECT_EQ(ease(7), 1.5);
    EXPECT_EQ(ease(8), 3.0);
    // The sixth field is 1.5 where the record above has 0.5, and that is refused.
    EXPECT_THROW(read(8, {{"Keyframes", "0,0,5,0,0,1.5,0,0;"}}), kelcore::config::Error);
}

// Renderers read a parameter and its copies while it is edited. Each copy stays as it was taken, and the keyframe at
// one second is always there, though it moves by a tick.
TEST(KeyframedParam, ReadersDontMindEdits)
{
    const Param param = NewParam<double>();
    param.Add(1, 0.0);
    // Declared, like the parameter, before the readers: a std::jthread joins when it is destroyed,
    // so both outlive the threads.
    std::atomic<bool> isDone{false};
    std::vector<std::jthread> readers;
    for (int i = 0; i < 3; ++i) {
        readers.emplace_back([&] {
            while (!isDone) {
                const IComponentParamRef copy = param.read->GetLightCopy();
                const std::string before = copy->GetDebugString();
                // Holds even while the keyframe is a tick late, as that is within
                // kMinKeyframeDistance.
                EXPECT_TRUE(param.read->HasKeyframeAt(Seconds(1)));
                EXPECT_GT(param.read->GetKeyframeRefAtTime(Seconds(1))->GetPosition(), Seconds(0));
                ValueAt<double>(param.read, 1.5);
                MF::KeyframeRange<double, MF::Keyframe<double>> range;
                // The value at 9 s is that of the last keyframe, so comparing it with each
                // keyframe would reveal a mix of two edits.
                copy->GetKeyframeList(Seconds(0), Seconds(9), range);
                // The n-th edit leaves the n-th value everywhere.
                for (const auto& keyframe : range.mKeyframes.mKeyframes)
                    EXPECT_EQ(keyframe.GetValue(), range.mEndValue);
                EXPECT_EQ(copy->GetDebugString(), before);
            }
        });
    }
    for (int i = 0; i < 2000; ++i) {
        const auto vector = std::make_shared<MF::KeyframeVector<MF::Keyframe<double>>>();
        vector->mKeyframes = {MakeKeyframe(1, double(i)), MakeKeyframe(2, double(i)), MakeKeyframe(3, double(i))};
        if (i % 2) vector->mKeyframes[0].SetPosition(Seconds(1) + kTick);
        // One call swaps the whole set, so a reader must see the old keyframes or the new ones,
        // and no empty set in between.
        param.change->ReplaceKeyframes(vector);
        param.change->SetName(ORX::ImmutableString::CreateStatic(i % 2 ? "odd" : "even"), false);
    }
    // Has to be set before the readers go out of scope, or their destructors would wait forever.
    isDone = true;
}

} // namespace
