#pragma once
#include "BE/Marker/IDVDMarker.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Marker/MarkerBase.h"

namespace BE {

class DVDMarker final : public IDVDMarker, public MarkerBase, public Stored<DVDMarker> {
    ORX_BROKERED_OBJECT(DVDMarker, IDVDMarker, StoredObject, MarkerBase)
public:
    static constexpr StoredClass kClass{kDVDMarkerClassID, "DVDMarker", 2, 1};

    struct Button {
        Time thumbnailOffset;
        ORX::UInt32 type = DVDMarkerTypes::kDVDMarkerType_Scene;
        bool hasMotion = false;
    };

    DVDMarker() : MarkerBase("DVDMarker") {}
    void Init(const kelcore::UTF16String& inName, const Time& inTime, const MarkerClock& inClock,
              const Button& inButton);

    Time GetTime() const override { return mClock.ToClipTime(mTime); }
    kelcore::UTF16String GetName() const override { return mName; }
    void SetName(const kelcore::UTF16String& inName) override { Change(mName, inName); }
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;
    ORX::UInt32 GetType() const override { return mButton.type; }
    void SetType(ORX::UInt32 inType) override { Change(mButton.type, inType); }
    IActionRef CreateSetTypeAction(ORX::UInt32 inType, ORX::UInt32 inTypeAfterUndo) override;
    Time GetThumbnailOffset() const override { return mButton.thumbnailOffset; }
    void SetThumbnailOffset(const Time& inOffset) override { Change(mButton.thumbnailOffset, inOffset); }
    IActionRef CreateSetThumbnailOffsetAction(const Time& inOffset) override;
    bool IsMotionButton() const override { return mButton.hasMotion; }
    void SetMotionButton(bool inIsMotionButton) override { Change(mButton.hasMotion, inIsMotionButton); }
    IActionRef CreateSetMotionInDVDButtonAction(bool inIsMotionButton) override;
    IDVDMarkerRef Clone() override;

    Time GetNativeDuration() const override { return Time(1, kelmediatypes::kFrameRate_VideoNTSC); }

    void Serialize(Archive& ar) override;

private:
    void NotifyChanged() override;

    Button mButton;
};

} // namespace BE
