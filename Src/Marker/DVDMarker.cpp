#include "Marker/DVDMarker.h"

#include "BE/Marker/MarkerMessages.h"

using kelcore::UTF16String;

namespace BE {

namespace {

using SetDVDMarkerNameAction = SetAction<&DVDMarker::GetName, &DVDMarker::SetName>;
using SetDVDMarkerThumbnailOffsetAction = SetAction<&DVDMarker::GetThumbnailOffset, &DVDMarker::SetThumbnailOffset>;
using SetMotionInDVDButtonAction = SetAction<&DVDMarker::IsMotionButton, &DVDMarker::SetMotionButton>;

// The caller names the type to go back to: it may have shown the new one already, by the direct setter.
struct SetDVDMarkerTypeAction {
    IDVDMarkerRef mMarker;
    ORX::UInt32 mType, mTypeAfterUndo;

    void Do() const { mMarker->SetType(mType); }
    void Undo() const { mMarker->SetType(mTypeAfterUndo); }
};

} // namespace

void DVDMarker::Init(const UTF16String& inName, const Time& inTime, const MarkerClock& inClock, const Button& inButton)
{
    Place(inTime, inClock);
    mName = inName;
    mButton = inButton;
}

IActionRef DVDMarker::CreateSetNameAction(const UTF16String& inName)
{
    return CreateAction(SetDVDMarkerNameAction{this, inName});
}

IActionRef DVDMarker::CreateSetTypeAction(ORX::UInt32 inType, ORX::UInt32 inTypeAfterUndo)
{
    return CreateAction(SetDVDMarkerTypeAction{this, inType, inTypeAfterUndo});
}

IActionRef DVDMarker::CreateSetThumbnailOffsetAction(const Time& inOffset)
{
    return CreateAction(SetDVDMarkerThumbnailOffsetAction{this, inOffset});
}

IActionRef DVDMarker::CreateSetMotionInDVDButtonAction(bool inIsMotionButton)
{
    return CreateAction(SetMotionInDVDButtonAction{this, inIsMotionButton});
}

IDVDMarkerRef DVDMarker::Clone()
{
    const auto copy = ORX::NewInstance<DVDMarker>();
    copy->CopyFrom(*this);
    copy->mButton = mButton;
    return copy;
}

void DVDMarker::Serialize(Archive& ar)
{
    Node::SerializePart(ar);
    ar.Value("Name", mName);
    ar.Value("Time", mTime);
    ar.Value("DVDMarkerType", mButton.type);
    ar.Value("ThumbnailOffset", mButton.thumbnailOffset);
    if (ar.Version() >= 2) ar.Value("IsMotionButton", mButton.hasMotion);
}

void DVDMarker::NotifyChanged() { SendMessage(DVDMarkerChangedMessage(this)); }

} // namespace BE
