/*
 * Exercises the parameter whose values are plain bytes that it can't blend itself. An owner set on
 * the parameter does the blending; without one, reading between keyframes throws, while the edits,
 * undo steps, storing and static values tested here still work. The stored form is written, read
 * back and compared, and older versions and damaged records are read too.
 */
#include <gtest/gtest.h>

#include "BE/Component/BinaryKeyframeInfo.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Host/Plugins.h"
#include "Component/ReadableParam.h"
#include "Component/StoredParam.h"
#include "Component/TestKeyframes.h"
#include "Core/Executor.h"

namespace {

using namespace BE;
using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;
using Bytes = MF::BinaryData;

constexpr ORX::UInt32 kType = MF::ParamType<Bytes>::kCode;
TickTime Seconds(double inSeconds) { return TickTime(inSeconds); }

// Answers both values, one after the other, and the ratio in percent.
class Owner final : public IParamOwner {
    ORX_OBJECT(Owner, IParamOwner)
public:
    // The result of -1 doesn't keep the value from being used: the tests below expect the bytes
    // written here.
    ORX::Result InterpolateArbitraryData(const Bytes& inFirst, const Bytes& inSecond, double inRatio,
                                         Bytes& outValue) override
    {
        EXPECT_TRUE(outValue.empty());
        outValue = inFirst;
        outValue.insert(outValue.end(), inSecond.begin(), inSecond.end());
        outValue.push_back(ORX::UInt8(inRatio * 100));
        return -1;
    }
};

struct Param {
    explicit Param(const IComponentParamRef& inParam = CreateParamForType(kType)) : read(inParam) {}

    IComponentParamRef read;
    // A second interface of the same object. It is built from read, so it has to be declared after
    // it.
    IComponentParamPrivateRef change{read};

    Bytes At(double inSeconds) const
    {
        MF::ArbKeyframe keyframe;
        read->GetValueAtTime(Seconds(inSeconds), nullptr, &keyframe);
        return keyframe.GetValue();
    }
    std::vector<std::pair<double, Bytes>> GetKeyframes() const
    {
        std::vector<std::pair<double, Bytes>> keyframes;
        const auto vector = change->GetKeyframeVector(kTime_Min, kTime_Max);
        // The cast holds because the parameter is of type kType, whose keyframes are
        // MF::ArbKeyframe.
        for (const auto& each : static_cast<const MF::KeyframeVector<MF::ArbKeyframe>&>(*vector).mKeyframes)
            keyframes.emplace_back(each.GetPosition().ToSeconds(), each.GetValue());
        return keyframes;
    }
};

Param WithKeyframes()
{
    const Param param;
    param.change->AddKeyframe(MakeKeyframe(0, Bytes{1}), false);
    param.change->AddKeyframe(MakeKeyframe(2, Bytes{2, 3}), false);
    return param;
}

TEST(BinaryParam, OwnerBlendsValues)
{
    const Param param = WithKeyframes();
    EXPECT_THROW(param.At(0.5), ORX::NullInterfaceException);
    // Taken before the owner is set, to show that a new owner outdates earlier copies.
    const IComponentParamRef before = param.read->GetLightCopy();
    param.change->SetOwner(ORX::ORXUnknownRef(ORX::NewInstance<Owner>()));
    EXPECT_FALSE(KeyframedParamBase::IsCurrent(before, param.read));

    // Clones and light copies reach the owner too. At 0.5 s the ratio is 0.5 / 2, hence 25; past
    // the last keyframe its value is blended with itself at ratio 0.
    for (const Param& each : {param, Param(param.read->Clone()), Param(param.read->GetLightCopy())}) {
        EXPECT_EQ(each.At(0), (Bytes{1, 2, 3, 0}));
        EXPECT_EQ(each.At(0.5), (Bytes{1, 2, 3, 25}));
        EXPECT_EQ(each.At(5), (Bytes{2, 3, 2, 3, 0}));
    }
    EXPECT_EQ(param.read->GetSpeedAtTime(Seconds(1)), 0.0);
    EXPECT_TRUE(param.read->IsArbitraryDataType());
    param.change->SetParameterControlType(1);
    EXPECT_FALSE(param.read->IsInterpolationModeSupported(MF::kInterpolation_Linear));

    // These need no owner.
    param.change->SetOwner({});
    // A discontinuous parameter holds the keyframe before, {1}; a static one answers its start
    // value, which is still empty.
    param.change->SetDiscontinuousInterpolate(true);
    EXPECT_EQ(param.At(1), Bytes{1});
    param.change->SetTimeVarying(false, false);
    EXPECT_EQ(param.At(1), Bytes());
}

TEST(BinaryParam, KeyframesOfAMissingEffectCanBeEdited)
{
    const Param param = WithKeyframes();
    const IComponentParamEditorRef edit(param.read);
    const IExecutorRef executor(ORX::NewInstance<Executor>());
    const auto before = param.GetKeyframes();
    const auto transform = [](double inOrigin, double inRate) {
        return MF::CreateTimeTransform(Seconds(inOrigin), inRate, kTime_Min, kTime_Max);
    };
    // The negative rate turns the order around, so the bytes from 2 s come first.
    executor->ExecuteAction(edit->TransformKeyframes(transform(0, 1), transform(9, -2)));
    const auto reversed = param.GetKeyframes();
    ASSERT_EQ(reversed.size(), 2u);
    EXPECT_EQ(reversed.front().second, (Bytes{2, 3}));
    executor->ExecuteAction(edit->CreateRippleAction(Seconds(0), Seconds(1)));
    executor->ExecuteAction(edit->CreateMoveSegmentAction(Seconds(1), 1));
    // Keyframing goes off before the next action creates a keyframe at 1 s; a static parameter has
    // a value there without an owner, a keyframed one would throw.
    executor->ExecuteAction(edit->CreateSetTimeVaryingAction(false));
    executor->ExecuteAction(edit->CreateKeyframeAtTimeAction(Seconds(1)));
    while (executor->GetUndoCount()) executor->Undo();
    EXPECT_EQ(param.GetKeyframes(), before);
}

TEST(BinaryParam, StoredForm)
{
    Param param = WithKeyframes();
    // The zero in the middle would cut the value short if it were treated as text.
    param.change->SetValue(MakeKeyframe(0, Bytes{7, 0, 7}));
    param.change->AddKeyframe(MakeKeyframe(3, Bytes()), false);
    const auto tree = BE::Test::Write(param.read);
    const CompositeValue& record = BE::Test::RecordOf(*tree, 1);
    // This is 2 s at 254016000000 ticks a second, with a blank after the number.
    EXPECT_EQ(std::get<std::string_view>(*record.FindValue(Key("kf.1.position"))), "508032000000 ");
    EXPECT_EQ(std::get<std::string_view>(*record.FindValue(Key("KeyframeSetSize"))), "3");
    for (const IComponentParamRef& copy : ReadParam(*tree)) {
        EXPECT_EQ(copy->GetDebugString(), param.read->GetDebugString());
        EXPECT_EQ(BE::Test::Print(*BE::Test::Write(copy)), BE::Test::Print(*tree));
    }
    // The end of the range is included: the keyframes at 0 and 2 s go, and the empty one at 3 s
    // stays.
    param.change->RemoveKeyframeRange(Seconds(0), Seconds(2));
    EXPECT_TRUE(param.read->GetDebugString().ends_with(",BwAH\t762048000000,;\t"));
}

TEST(BinaryParam, ReadsOldAndDamagedFiles)
{
    const Bytes one{1}, two{2};
    const auto values = [&](std::string_view inFirst, std::string_view inSecond) {
        // The count claims far more keyframes than the two that follow, and reading gets by with
        // those.
        return std::map<const char*, StoredValue>{{"KeyframeSetSize", "4294967295"},
                                                  {"kf.0.position", inFirst},
                                                  {"kf.0.value", one},
                                                  {"kf.1.position", inSecond},
                                                  {"kf.1.value", two}};
    };
    using Keyframes = std::vector<std::pair<double, Bytes>>;
    for (const IComponentParamRef& param : ReadParam(*StoredParam(kType, 2, values("254016000000 ", "508032000000 "))))
        EXPECT_EQ(Param(param).GetKeyframes(), (Keyframes{{1, one}, {2, two}}));
    // Two records at one position leave one keyframe.
    for (const IComponentParamRef& param : ReadParam(*StoredParam(kType, 2, values("5 ", "5 "))))
        EXPECT_EQ(Param(param).GetKeyframes().size(), 1u);
    // Version 1 gives positions in seconds. The unreadable "x" becomes 0, so the second record
    // sorts in front.
    EXPECT_EQ(Param(ReadParam(*StoredParam(kType, 1, values("1.5", "x"))).front()).GetKeyframes(),
              (Keyframes{{0, two}, {1.5, one}}));
    EXPECT_THROW(ReadParam(*StoredParam(kType, 0, {})), exIncomingObjectVersionTooOld);
}

TEST(BinaryParam, TakesOverTheKeyframesOfOldProjects)
{
    const Param param;
    // {9} becomes the start value, and the pairs become keyframes.
    param.read->ApplyBinaryKeyframeInfo({Seconds(0), {9}, {{Seconds(1), {1}}, {Seconds(2), {2}}}});
    EXPECT_EQ(param.GetKeyframes(), (std::vector<std::pair<double, Bytes>>{{1, {1}}, {2, {2}}}));
    EXPECT_EQ(static_cast<const MF::ArbKeyframe&>(*param.read->GetStartKeyframe()).GetValue(), Bytes{9});
}

} // namespace
