#include "Component/KeyframeData.h"

namespace BE {

void ParamSettings::SerializeSettings(Archive& ar)
{
    if (ar.IsReading()) name = {};
    ar.Value("Name", name);
    ar.Value("IsTimeVarying", isTimeVarying);
    ar.Value("IsLocked", isLocked);
    ar.Value("DiscontinuousInterpolate", isDiscontinuous);

    auto type = ORX::SInt32(controlType);
    ar.Value("ParameterControlType", type);
    if (ar.IsReading()) controlType = ORX::UInt32(type);
}

bool ParamSettings::CanBeAnimated() const
{
    switch (controlType) {
    case 1:
    case 2:
    case 3:
    case 5:
    case 6:
    case 8: return true;
    default: return false;
    }
}

void ParamSettings::RequirePosition(const kelmediatypes::TickTime& inPosition, const kelmediatypes::TickTime& inOffset)
{
    using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
    KEL_REQUIRE(inPosition >= kTime_Min && inPosition <= kTime_Max);
    KEL_REQUIRE(inOffset >= kTime_Min - inPosition && inOffset <= kTime_Max - inPosition); // a sum could overflow
}

} // namespace BE
