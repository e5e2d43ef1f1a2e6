#include "Marker/Marker.h"

#include "BE/Marker/MarkerMessages.h"
#include "Marker/LumoCueMarkerData.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;
using kelmediatypes::TickTime;

namespace BE {

namespace {

using SetMarkerNameAction = SetAction<&Marker::GetName, &Marker::SetName>;
using SetMarkerCommentsAction = SetAction<&Marker::GetComments, &Marker::SetComments>;

// Undo goes by native time: the old duration may be zero, negative for a clip that plays backwards, or rounded.
struct SetMarkerDurationAction {
    ORX::InterfaceRef<Marker> mMarker;
    TickTime mDuration;

    void Commit(ITransaction& transaction) const
    {
        const TickTime oldDuration = mMarker->GetNativeDuration();
        transaction.AddUndoable([=, *this] { mMarker->SetDuration(mDuration); },
                                [=, *this] { mMarker->SetNativeDuration(oldDuration); });
    }
};

} // namespace

void Marker::Init(const UTF16String& inName, const Time& inTime, const Time& inDuration, const MarkerClock& inClock,
                  const UTF16String& inComments)
{
    Place(inTime, inClock);
    mName = inName;
    mDuration = inDuration;
    mComments = inComments;
}

IActionRef Marker::CreateSetNameAction(const UTF16String& inName)
{
    return CreateAction(SetMarkerNameAction{this, inName}, kKeepDataLock);
}

IActionRef Marker::CreateSetDurationAction(const Time& inDuration)
{
    return CreateAction(SetMarkerDurationAction{this, inDuration});
}

IActionRef Marker::CreateSetCommentsAction(const UTF16String& inComments)
{
    return CreateAction(SetMarkerCommentsAction{this, inComments});
}

IMarkerRef Marker::Clone()
{
    const auto copy = ORX::NewInstance<Marker>();
    copy->CopyFrom(*this);
    copy->mDuration = mDuration;
    copy->mComments = mComments;
    return copy;
}

ILumoCueMarkerDataRef Marker::GetCueMarkerData()
{
    ORX::ORXUnknownRef data = ORX::NewInstance<LumoCueMarkerData>();
    return GetObject(kPropertyKey_LumoCueMarkerData, data) ? ILumoCueMarkerDataRef(data) : nullptr;
}

IActionRef Marker::CreateSetCueMarkerDataAction(const ILumoCueMarkerDataRef& inLumoCueMarkerData)
{
    KEL_REQUIRE(inLumoCueMarkerData != NULL);
    return CreateSetObjectPropertyAction(kPropertyKey_LumoCueMarkerData, ISerializeableRef(inLumoCueMarkerData));
}

IActionRef Marker::CreateClearCueMarkerDataAction()
{
    return CreateClearPropertyAction(kPropertyKey_LumoCueMarkerData);
}

void Marker::SetDuration(const Time& inDuration)
{
    KEL_REQUIRE(inDuration > kelmediatypes::kTime_Zero);
    SetNativeDuration(mClock.ToNativeDuration(inDuration));
}

void Marker::Serialize(Archive& ar)
{
    if (ar.Version() >= 2) Node::SerializePart(ar);
    ar.Value("Name", mName);
    ar.Value("Time", mTime);
    ar.Value("Duration", mDuration);
    ar.Value("Comments", mComments);
}

void Marker::NotifyChanged() { SendMessage(MarkerChangedMessage(this)); }

} // namespace BE
