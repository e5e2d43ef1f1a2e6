#pragma once
#include "BE/Marker/ILumoCueMarker.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class LumoCueMarkerData final : public ILumoCueMarkerData, public Stored<LumoCueMarkerData> {
    ORX_OBJECT(LumoCueMarkerData, ILumoCueMarkerData, StoredObject)
public:
    static constexpr StoredClass kClass{kLumoCueMarkerDataClassID, "LumoCueMarkerData", 1, 1};

    bool IsNavigationType() const override { return mIsNavigationType; }
    void SetIsNavigationType(bool inIsNavigationType) override { mIsNavigationType = inIsNavigationType; }
    NameValuePairs GetNameValuePairs() const override { return mPairs; }
    void SetNameValuePairs(const NameValuePairs& inPairs) override { mPairs = inPairs; }
    ORX::ORXUnknownRef GetSelfReference() override { return ILumoCueMarkerDataRef(this); }

    void Serialize(Archive& ar) override;

private:
    bool mIsNavigationType = false;
    NameValuePairs mPairs;
};

} // namespace BE
