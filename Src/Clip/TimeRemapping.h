#pragma once
#include "BE/Clip/ITimeRemapping.h"
#include "BE/Component/IComponentParam.h"
#include "Core/ClassIDs.h"
#include "Core/Node.h"
#include "Core/Stored.h"
#include "MF/TimeTransform.h"

namespace BE {

// Its one child is the parameter that holds the curve.
class TimeRemapping final : public ITimeRemapping,
                            public MF::ITimeTransform,
                            public Stored<TimeRemapping>,
                            public ORX::IWeakReferenceCapable,
                            public Node {
    ORX_BROKERED_OBJECT(TimeRemapping, ITimeRemapping, MF::ITimeTransform, StoredObject, ORX::IWeakReferenceCapable,
                        Node)
public:
    using Time = kelmediatypes::TickTime;
    static constexpr StoredClass kClass{kTimeRemappingClassID, "TimeRemapping", 2};

    static ITimeRemappingRef Create(); // with a curve without keyframes

    TimeRemapping() : Node("TimeRemapping") {}
    ~TimeRemapping() override { RemoveChild(INodePrivateRef(mSpeedParam)); }

    bool IsIdentity() const override;
    Time GetRemappedEnd() const override;
    IComponentParamRef GetSpeedParam() const override { return mSpeedParam; }
    void InitDefaultKeyframes(const Time& inEnd) override;
    void ExtendToTime(const Time& inTime) override;
    ITimeRemappingRef Clone() override;

    Time MapTime(const Time& inTime, bool inFirstOnly) override;
    Time UnmapTime(const Time& inTime, bool) override { return inTime; } // a curve may pass one time twice
    double GetSpeedAtTime(const Time& inTime) override;                  // never zero

    // How far the source is played before and after a time, where the curve holds a frame or turns round.
    Time GetLowerBound(const Time& inTime) override;
    Time GetUpperBound(const Time& inTime) override;

    bool IsActive() const override { return IsIdentity(); }
    void GetChildren(bool, NodeList& ioChildren) const override { ioChildren.emplace_back(mSpeedParam); }
    void OnChildMessage(const ORX::Message& inMessage) override;
    void Serialize(Archive& ar) override;

private:
    void SetSpeedParam(const IComponentParamRef& inParam);

    IComponentParamRef mSpeedParam;
};

} // namespace BE
