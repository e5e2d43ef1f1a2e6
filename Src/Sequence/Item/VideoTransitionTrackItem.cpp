#include "Sequence/VideoTransitionTrackItem.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Project/IProject.h"
#include "Core/PostProcessContext.h"
#include "Core/StorageResults.h"

namespace BE {

namespace {

using Item = VideoTransitionTrackItem;

using SetStartPositionAction = SetAction<&Item::GetStartPosition, &Item::SetStartPosition>;
using SetEndPositionAction = SetAction<&Item::GetEndPosition, &Item::SetEndPosition>;
using SetCenterPositionAction = SetAction<&Item::GetCenterPosition, &Item::SetCenterPosition>;
using SetBorderWidthAction = SetAction<&Item::GetBorderWidth, &Item::SetBorderWidth>;
using SetBorderColorAction = SetAction<&Item::GetBorderColor, &Item::SetBorderColor>;
using SetSwitchSourcesAction = SetAction<&Item::GetSwitchSources, &Item::SetSwitchSources>;
using SetReverseAction = SetAction<&Item::GetReverse, &Item::SetReverse>;
using SetDirectionAction = SetAction<&Item::GetDirection, &Item::SetDirection>;
using SetAntiAliasQualityAction = SetAction<&Item::GetAntiAliasQuality, &Item::SetAntiAliasQuality>;
using SetPrivateDataAction = SetAction<&Item::GetPrivateData, &Item::SetPrivateData>;
using SetTransitionSequenceAction = SetAction<&Item::GetSequence, &Item::SetSequence>;

// The start never lies behind the end, not even between two steps: the one that is pushed goes first.
struct SetStartPercentAction : SetAction<&Item::GetStartPercent, &Item::SetStartPercent> {
    void Commit(ITransaction& transaction) const
    {
        if (mNewValue > mObject->GetEndPercent()) transaction.AddAction(mObject->CreateSetEndPercentAction(mNewValue));
        SetAction::Commit(transaction);
    }
};

struct SetEndPercentAction : SetAction<&Item::GetEndPercent, &Item::SetEndPercent> {
    void Commit(ITransaction& transaction) const
    {
        if (mNewValue < mObject->GetStartPercent())
            transaction.AddAction(mObject->CreateSetStartPercentAction(mNewValue));
        SetAction::Commit(transaction);
    }
};

} // namespace

VideoTransitionTrackItem::VideoTransitionTrackItem() { SetMediaType(kMediaType_Video); }

ITrackItemRef VideoTransitionTrackItem::Clone()
{
    const auto copy = ORX::NewInstance<VideoTransitionTrackItem>();
    copy->CopyFrom(*this);
    copy->mSettings = mSettings;
    copy->mSequence = mSequence;
    return copy;
}

void VideoTransitionTrackItem::SetTransition(const ITransitionRef& inTransition)
{
    TransitionTrackItem::SetTransition(inTransition);
    if (const IVideoTransitionRef plugin{inTransition}) mSettings.direction = plugin->GetDirections();
}

void VideoTransitionTrackItem::SetStartPercent(float inStartPercent)
{
    KEL_REQUIRE(inStartPercent >= 0);
    KEL_REQUIRE(inStartPercent <= 1.0);
    KEL_REQUIRE_AS(inStartPercent <= mSettings.endPercent, "inStartPercent <= mEndPercent");
    Set(mSettings.startPercent, inStartPercent);
}

void VideoTransitionTrackItem::SetEndPercent(float inEndPercent)
{
    KEL_REQUIRE(inEndPercent >= 0);
    KEL_REQUIRE(inEndPercent <= 1.0);
    KEL_REQUIRE_AS(inEndPercent >= mSettings.startPercent, "inEndPercent >= mStartPercent");
    Set(mSettings.endPercent, inEndPercent);
}

IActionRef VideoTransitionTrackItem::CreateSetStartPositionAction(const Point& inPosition)
{
    return CreateAction(SetStartPositionAction{this, inPosition});
}

IActionRef VideoTransitionTrackItem::CreateSetEndPositionAction(const Point& inPosition)
{
    return CreateAction(SetEndPositionAction{this, inPosition});
}

IActionRef VideoTransitionTrackItem::CreateSetCenterPositionAction(const Point& inPosition)
{
    return CreateAction(SetCenterPositionAction{this, inPosition});
}

IActionRef VideoTransitionTrackItem::CreateSetStartPercentAction(float inStartPercent)
{
    return CreateAction(SetStartPercentAction{{this, inStartPercent}});
}

IActionRef VideoTransitionTrackItem::CreateSetEndPercentAction(float inEndPercent)
{
    return CreateAction(SetEndPercentAction{{this, inEndPercent}});
}

IActionRef VideoTransitionTrackItem::CreateSetBorderWidthAction(float inWidth)
{
    return CreateAction(SetBorderWidthAction{this, inWidth});
}

IActionRef VideoTransitionTrackItem::CreateSetBorderColorAction(const ORX::ParamColor& inColor)
{
    return CreateAction(SetBorderColorAction{this, inColor});
}

IActionRef VideoTransitionTrackItem::CreateSetSwitchSourcesAction(bool inSwitchSources)
{
    return CreateAction(SetSwitchSourcesAction{this, inSwitchSources});
}

IActionRef VideoTransitionTrackItem::CreateSetReverseAction(bool inReverse)
{
    return CreateAction(SetReverseAction{this, inReverse});
}

IActionRef VideoTransitionTrackItem::CreateSetDirectionAction(const Directions& inDirection)
{
    return CreateAction(SetDirectionAction{this, inDirection});
}

IActionRef VideoTransitionTrackItem::CreateSetAntiAliasQualityAction(ORX::SInt32 inQuality)
{
    return CreateAction(SetAntiAliasQualityAction{this, inQuality});
}

IActionRef VideoTransitionTrackItem::CreateSetPrivateDataAction(const MF::BinaryData& inData)
{
    return CreateAction(SetPrivateDataAction{this, inData});
}

ISequenceRef VideoTransitionTrackItem::GetSequence() const { return ISequenceRef(ORX::LockedWeakReference(mSequence)); }

void VideoTransitionTrackItem::SetSequence(const ISequenceRef& inSequence)
{
    mSequence = inSequence ? ORX::IWeakReferenceCapableRef(inSequence)->GetWeakReference() : nullptr;
    if (const IVideoTransitionRef plugin{GetTransition()}) plugin->SetSequence(inSequence);
}

IActionRef VideoTransitionTrackItem::CreateSetTransitionSequenceAction(const ISequenceRef& inSequence)
{
    return CreateAction(SetTransitionSequenceAction{this, inSequence});
}

void VideoTransitionTrackItem::PostProcess(PostProcessContext& ioContext) { ioContext.MarkVisited(GetSelfReference()); }

void VideoTransitionTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    KEL_REQUIRE(inLoadSupport != NULL);
    if (const ISequenceRef sequence = ioContext.FindSequence(std::exchange(mSequenceID, 0))) SetSequence(sequence);
    TransitionTrackItem::PostLoad(inLoadSupport, ioContext);
    if (const IVideoTransitionRef plugin{GetTransition()}) TryToAsk([&] { plugin->SetSequence(GetSequence()); });
}

void VideoTransitionTrackItem::Serialize(Archive& ar)
{
    const bool hasPositions = ar.Version() >= 5;
    SerializePart(ar);
    if (hasPositions) ar.Value("StartPosition", mSettings.startPosition);
    if (hasPositions) ar.Value("EndPosition", mSettings.endPosition);
    ar.Value("StartPercent", mSettings.startPercent);
    if (hasPositions) ar.Value("CenterPosition", mSettings.centerPosition);
    ar.Value("EndPercent", mSettings.endPercent);
    ar.Value("BorderWidth", mSettings.borderWidth);
    ar.Value("BorderColor", mSettings.borderColor);
    ar.Value("SwitchSources", mSettings.switchSources);
    ar.Value("Reverse", mSettings.reverse);
    SerializeDirection(ar);
    ar.Value("AntiAliasQuality", mSettings.antiAliasQuality);
    ar.Value("PrivateData", mSettings.privateData);

    const ISequenceRef sequence = GetSequence();
    ORX::UInt32 sequenceID = sequence ? sequence->GetID() : 0;
    ar.Value("SequenceID", sequenceID);
    if (ar.IsReading()) mSequenceID = sequenceID;
}

// One byte with the bits of all entries, which comes back as an entry for each bit.
void VideoTransitionTrackItem::SerializeDirection(Archive& ar)
{
    ORX::UInt8 bits = 0;
    for (const ORX::UInt8 entry : mSettings.direction) bits |= entry;
    ar.Value("Direction", bits);
    if (ar.IsWriting()) return;
    mSettings.direction.clear();
    for (unsigned bit = 1; bit <= bits; bit <<= 1)
        if (bits & bit) mSettings.direction.push_back(ORX::UInt8(bit));
}

} // namespace BE
