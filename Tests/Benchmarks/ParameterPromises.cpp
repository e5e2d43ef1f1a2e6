/*
 * Measures component parameters: the time to read a value, the memory of an idle one, the cost of
 * adding many keyframes, and the undo steps that a ripple leaves. Reads are set against a double
 * under an uncontended lock. Memory and undo steps are plain counts divided by their allowance, so
 * these two need no yardstick benchmark.
 */
#include <malloc.h>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/Transaction.h"
#include "MF/KeyframeContainers.h"
#include "ORX/Sharing.h"
#include "Promise.h"

namespace {

using namespace BE;
using Keyframe = MF::Keyframe<double>;
constexpr ORX::UInt32 kType = MF::ParamType<double>::kCode;

void ReadLockedDouble(benchmark::State& ioState)
{
    ORX::CriticalSection lock;
    double value = 1.0;
    for (auto _ : ioState) {
        const ORX::CriticalSectionLock hold(lock);
        benchmark::DoNotOptimize(value);
    }
}

void ReadParameter(benchmark::State& ioState, const IComponentParamRef& inParam)
{
    const kelmediatypes::TickTime time(1.25);
    Keyframe value;
    for (auto _ : ioState) {
        inParam->GetValueAtTime(time, nullptr, &value);
        benchmark::DoNotOptimize(value);
    }
}

void ReadStaticParameter(benchmark::State& ioState) { ReadParameter(ioState, CreateParamForType(kType)); }
void ReadBezierValue(benchmark::State& ioState)
{
    const IComponentParamRef param = CreateParamForType(kType);
    // Keyframes at seconds 0 to 99 with values from 0 to 6. ReadParameter asks for 1.25, which
    // falls between the keyframes at 1 and 2, so each read has to work out a point on a curve.
    for (int second = 0; second < 100; ++second) {
        Keyframe keyframe;
        keyframe.SetPosition(kelmediatypes::TickTime(double(second)));
        keyframe.SetValue(second % 7);
        keyframe.SetTemporalInterpolationMode(MF::kInterpolation_Bezier);
        keyframe.GetTemporalEase(MF::kfDirection_Incoming).SetInfluence(0.3);
        keyframe.GetTemporalEase(MF::kfDirection_Outgoing).SetInfluence(0.3);
        IComponentParamPrivateRef(param)->AddKeyframe(keyframe, false);
    }
    ReadParameter(ioState, param);
}
const Promise sStatic{"read a static parameter / a double under a lock", ReadStaticParameter, ReadLockedDouble, 2.5};
const Promise sBezier{"read a value on a Bezier curve / a double under a lock", ReadBezierValue, ReadLockedDouble,
                      12.0};

// A large project has a million parameters, most of them idle.
double GetParameterSize()
{
    std::vector<IComponentParamRef> params(10000);
    // Taken after the vector has its memory, so only what the parameters allocate is counted.
    const auto before = mallinfo2().uordblks;
    for (IComponentParamRef& param : params) param = CreateParamForType(kType);
    return double(mallinfo2().uordblks - before) / double(params.size());
}
const Promise sSize{"memory of an idle parameter / a kilobyte", [] { return GetParameterSize() / 1024; }, 0.5};

// Keyframes added one by one in a single transaction. Each brings the ease of its neighbours up to date.
TransactionRef AddKeyframes(const IComponentParamEditorRef& inEditor, int inCount)
{
    const TransactionRef transaction = ORX::NewInstance<Transaction>();
    for (int i = 0; i < inCount; ++i) {
        Keyframe keyframe;
        // Visits the positions out of order but each only once, as 7,919 shares no factor with
        // 1,000 or 10,000. With 10,000 keyframes, number 1 goes to 791.9 and number 2 to 583.8.
        // The product stays below 80 million and fits an int.
        keyframe.SetPosition(kelmediatypes::TickTime(i * 7919 % inCount / 10.0));
        keyframe.SetValue(i % 7);
        transaction->AddAction(inEditor->CreateAddKeyframeAction(keyframe));
    }
    return transaction;
}
void AddKeyframes(benchmark::State& ioState, int inCount)
{
    // Each round starts with a new parameter, since a second pass over the same one would meet
    // keyframes at every position.
    for (auto _ : ioState) AddKeyframes(IComponentParamEditorRef(CreateParamForType(kType)), inCount);
}
void Add10000Keyframes(benchmark::State& ioState) { AddKeyframes(ioState, 10000); }
void Add1000Keyframes(benchmark::State& ioState) { AddKeyframes(ioState, 1000); }
const Promise sAddition{"add 10,000 keyframes in one transaction / 1,000", Add10000Keyframes, Add1000Keyframes, 15.0};

double CountStepsOfRipple()
{
    const IComponentParamEditorRef editor(CreateParamForType(kType));
    AddKeyframes(editor, 10000);
    const TransactionRef transaction = ORX::NewInstance<Transaction>();
    transaction->AddAction(editor->CreateRippleAction(kelmediatypes::TickTime(5.0), kelmediatypes::TickTime(-1.0)));
    return double(transaction->GetUndoables().size());
}
// Up to five steps keep the promise, while six would give 1.2. A step for each keyframe would give
// a ratio in the thousands.
const Promise sRipple{"undo steps of a ripple of 10,000 keyframes / a handful", [] { return CountStepsOfRipple() / 5; },
                      1.0};

} // namespace
