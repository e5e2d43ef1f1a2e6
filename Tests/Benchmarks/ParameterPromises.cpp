#include <malloc.h>

#include "BE/Component/ComponentParamPrivate.h"
#include "Component/VideoComponentParamClasses.h"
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
const Promise sStatic{"read a static parameter / a double under a lock", ReadStaticParameter, ReadLockedDouble, 5.0};
const Promise sBezier{"read a value on a Bezier curve / a double under a lock", ReadBezierValue, ReadLockedDouble, 40.0};

// A large project has a million parameters, most of them idle.
double GetParameterSize()
{
    std::vector<IComponentParamRef> params(10000);
    const auto before = mallinfo2().uordblks;
    for (IComponentParamRef& param : params) param = CreateParamForType(kType);
    return double(mallinfo2().uordblks - before) / double(params.size());
}
const Promise sSize{"memory of an idle parameter / a kilobyte", [] { return GetParameterSize() / 1024; }, 1.0};

} // namespace
