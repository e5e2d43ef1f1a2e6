#pragma once
#include <vector>

#include "BE/Export.h"
#include "MF/TimeTransform.h"

namespace BE {

// Time transforms one after the other. Fill it before you hand it out; from then on any thread may use it.
class BE_EXPORT MultiTimeTransform final : public MF::ITimeTransform,
                                           public MF::ITimeTransformData,
                                           public ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(MultiTimeTransform, MF::ITimeTransform, MF::ITimeTransformData, ORX::IWeakReferenceCapable)
public:
    using Time = kelmediatypes::TickTime;

    void AddTimeTransform(MF::ITimeTransformRef inTransform);

    Time MapTime(const Time& inTime, bool inFirstOnly) override;
    Time UnmapTime(const Time& inTime, bool inFirstOnly) override;
    double GetSpeedAtTime(const Time& inTime) override;

    // The narrowest that any of them answers for this very time.
    Time GetLowerBound(const Time& inTime) override;
    Time GetUpperBound(const Time& inTime) override;

    // Those of the first transform that has such numbers.
    Time GetOrigin() override;
    double GetRate() override;
    Time GetLowerLimit() override;
    Time GetUpperLimit() override;

private:
    MF::ITimeTransformDataRef FindData() const;

    std::vector<MF::ITimeTransformRef> mChain;
};

} // namespace BE
