#pragma once
#include "BE/Marker/ILumoCueMarker.h"
#include "BE/Marker/IMarker.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Marker/MarkerBase.h"

namespace BE {

class Marker final : public IMarker, public ILumoCueMarker, public MarkerBase, public Stored<Marker> {
    ORX_BROKERED_OBJECT(Marker, IMarker, ILumoCueMarker, StoredObject, MarkerBase)
public:
    static constexpr StoredClass kClass{kMarkerClassID, "Marker", 2, 1};

    Marker() : MarkerBase("Marker") {}
    void Init(const kelcore::UTF16String& inName, const Time& inTime, const Time& inDuration,
              const MarkerClock& inClock, const kelcore::UTF16String& inComments);

    kelcore::UTF16String GetName() const override { return mName; }
    IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) override;
    Time GetTime() const override { return mClock.ToClipTime(mTime); }
    Time GetDuration() const override { return mClock.ToClipTime(mTime + mDuration) - GetTime(); }
    IActionRef CreateSetDurationAction(const Time& inDuration) override;
    kelcore::UTF16String GetComments() const override { return mComments; }
    IActionRef CreateSetCommentsAction(const kelcore::UTF16String& inComments) override;
    IMarkerRef Clone() override;

    bool HasCueMarkerData() override { return bool(GetCueMarkerData()); }
    ILumoCueMarkerDataRef GetCueMarkerData() override;
    IActionRef CreateSetCueMarkerDataAction(const ILumoCueMarkerDataRef& inLumoCueMarkerData) override;
    IActionRef CreateClearCueMarkerDataAction() override;

    void SetName(const kelcore::UTF16String& inName) { Change(mName, inName); }
    void SetComments(const kelcore::UTF16String& inComments) { Change(mComments, inComments); }
    void SetDuration(const Time& inDuration);
    Time GetNativeDuration() const override { return mDuration; }
    void SetNativeDuration(const Time& inDuration) { Change(mDuration, inDuration); }

    void Serialize(Archive& ar) override;

private:
    void NotifyChanged() override;

    Time mDuration;
    kelcore::UTF16String mComments;
};

} // namespace BE
