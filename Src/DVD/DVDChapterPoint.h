/*
 * Holds one chapter point: its times, type, text and motion flag, which the setters store as
 * given. It can also be the target of a button link, and gives out weak references because such a
 * link must not keep it alive.
 */
#pragma once
#include "BE/DVD/IDVDChapterPoints.h"
#include "BE/DVD/IDVDLinkableItem.h"
#include "BE/Marker/IDVDMarker.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class DVDChapterPoint final : public IDVDChapterPoint,
                              public IDVDLinkableItem,
                              public ORX::IWeakReferenceCapable,
                              public Stored<DVDChapterPoint> {
    ORX_BROKERED_OBJECT(DVDChapterPoint, IDVDChapterPoint, StoredObject, IDVDLinkableItem, ORX::IWeakReferenceCapable)
public:
    static constexpr StoredClass kClass{kDVDChapterPointClassID, "DVDChapterPoint", 1};

    ORX::UInt32 GetType() const override { return mType; }
    kelcore::UTF16String GetText() const override { return mText; }
    TickTime GetTime() const override { return mTime; }
    TickTime GetEndTime() const override { return mEndTime; }
    TickTime GetPlaybackTime() const override { return mPlaybackTime; }
    TickTime GetThumbnailOffsetTime() const override { return mThumbnailOffsetTime; }
    bool GetHasMotion() const override { return mHasMotion; }

    void SetHasMotion(bool inHasMotion) override { mHasMotion = inHasMotion; }
    // A list that already holds the point goes on selecting it by the type it had when it was
    // added.
    void SetType(ORX::UInt32 inType) override { mType = inType; }
    void SetText(const kelcore::UTF16String& inText) override { mText = inText; }
    // Sets the playback time too, so a differing playback time has to be set afterwards.
    // SetPlaybackTime with 12 and then SetTime with 10 leaves both at 10.
    void SetTime(const TickTime& inTime) override { mTime = mPlaybackTime = inTime; }
    void SetEndTime(const TickTime& inTime) override { mEndTime = inTime; }
    void SetPlaybackTime(const TickTime& inTime) override { mPlaybackTime = inTime; }
    void SetThumbnailOffsetTime(const TickTime& inTime) override { mThumbnailOffsetTime = inTime; }

    // The point is its own owner.
    ORX::ORXUnknownRef GetOwnerObject() override { return IDVDChapterPointRef(this); }
    void Serialize(Archive& ar) override;

private:
    TickTime mTime, mEndTime, mPlaybackTime, mThumbnailOffsetTime;
    ORX::UInt32 mType = DVDMarkerTypes::kDVDMarkerType_Scene;
    kelcore::UTF16String mText;
    bool mHasMotion = false;
};

} // namespace BE
