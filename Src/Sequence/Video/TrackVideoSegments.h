#pragma once
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Content/VideoSegmentsImpl.h"
#include "kelcore/Contract.h"

namespace BE {

// Stands for one track of a video track group, and has the format of the group.
class TrackVideoSegments final : public VideoSegmentsImpl {
    ORX_BROKERED_OBJECT(TrackVideoSegments, VideoSegmentsImpl)
public:
    TrackVideoSegments(const IVideoTrackGroupRef& inTrackGroup, ORX::UInt64 inTrackIndex)
        : mTrackGroup(inTrackGroup), mTrackIndex(inTrackIndex)
    {
        KEL_REQUIRE(inTrackGroup != NULL);
    }

    ORX::UInt64 GetTrackIndex() const { return mTrackIndex; }
    ORX::ParamRect GetFrameRect() const override { return mTrackGroup->GetFrameRect(); }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override { return mTrackGroup->GetPixelAspectRatio(); }
    kelmediatypes::FieldType GetFieldType() const override { return mTrackGroup->GetFieldType(); }
    ORX::ORXUnknownRef GetSelfReference() override { return IVideoSegmentsRef(this); }

private:
    const IVideoTrackGroupRef mTrackGroup;
    const ORX::UInt64 mTrackIndex;
};

} // namespace BE
