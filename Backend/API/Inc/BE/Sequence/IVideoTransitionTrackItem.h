#pragma once
#include "BE/Core/Action.h"
#include "BE/Sequence/TrackItemFactory.h"

namespace BE {

struct ISequence;
using ISequenceRef = ORX::InterfaceRef<ISequence>;

// The settings of a video transition. What they mean is up to its plug-in.
struct IVideoTransitionTrackItem : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoTransitionTrackItem, "3f0170df-aa1a-42a9-98f7-45277c4c7fd3")
    using Point = ORX::ParamPoint<float>;
    using Directions = std::vector<ORX::UInt8>; // files keep which bits occur in them

    virtual Point GetStartPosition() const = 0;
    virtual IActionRef CreateSetStartPositionAction(const Point& inPosition) = 0;
    virtual Point GetEndPosition() const = 0;
    virtual IActionRef CreateSetEndPositionAction(const Point& inPosition) = 0;
    virtual Point GetCenterPosition() const = 0;
    virtual IActionRef CreateSetCenterPositionAction(const Point& inPosition) = 0;

    // 0 <= start <= end <= 1. One that passes the other takes it along.
    virtual float GetStartPercent() const = 0;
    virtual IActionRef CreateSetStartPercentAction(float inStartPercent) = 0;
    virtual float GetEndPercent() const = 0;
    virtual IActionRef CreateSetEndPercentAction(float inEndPercent) = 0;

    virtual float GetBorderWidth() const = 0;
    virtual IActionRef CreateSetBorderWidthAction(float inWidth) = 0;
    virtual ORX::ParamColor GetBorderColor() const = 0;
    virtual IActionRef CreateSetBorderColorAction(const ORX::ParamColor& inColor) = 0;
    virtual bool GetSwitchSources() const = 0;
    virtual IActionRef CreateSetSwitchSourcesAction(bool inSwitchSources) = 0;
    virtual bool GetReverse() const = 0;
    virtual IActionRef CreateSetReverseAction(bool inReverse) = 0;
    virtual Directions GetDirection() const = 0;
    virtual IActionRef CreateSetDirectionAction(const Directions& inDirection) = 0;
    virtual ORX::SInt32 GetAntiAliasQuality() const = 0;
    virtual IActionRef CreateSetAntiAliasQualityAction(ORX::SInt32 inQuality) = 0;
    virtual MF::BinaryData GetPrivateData() const = 0;
    virtual IActionRef CreateSetPrivateDataAction(const MF::BinaryData& inData) = 0;

    // Tells the plug-in where it is used.
    virtual IActionRef CreateSetTransitionSequenceAction(const ISequenceRef& inSequence) = 0;
    virtual ISequenceRef GetSequence() const = 0; // empty when there is none any more

    virtual void GetOfflineVideoTransitionData(TrackItemFactory::OfflineVideoTransitionData& outData) const = 0;
};
using IVideoTransitionTrackItemRef = ORX::InterfaceRef<IVideoTransitionTrackItem>;

} // namespace BE
