#pragma once
#include "BE/Core/MediaTypes.h"
#include "BE/Video/IVideoSegments.h"
#include "Content/SequenceContent.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

struct IVideoTrackGroup;
class VideoSequenceContent;
using VideoSequenceContentRef = ORX::InterfaceRef<VideoSequenceContent>;

// The pictures of a nested sequence.
class VideoSequenceContent final : public IVideoSegments,
                                   public ORX::IWeakReferenceCapable,
                                   public SequenceContent,
                                   public Stored<VideoSequenceContent> {
    ORX_BROKERED_OBJECT(VideoSequenceContent, IVideoSegments, StoredObject, ORX::IWeakReferenceCapable,
                        VideoSequenceContent, SequenceContent)
    ORX_INTERFACE_ID(VideoSequenceContent, "d916e869-5f0b-4da8-b778-b162f6ac8247")
    static constexpr StoredClass kClass{kVideoSequenceContentClassID, "VideoSequenceSource", 3};

    VideoSequenceContent() { ListenToProxyPool(); }
    static VideoSequenceContentRef Create(const ISequenceRef& inSequence,
                                          const ORX::InterfaceRef<IVideoTrackGroup>& inTrackGroup);

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Video; }
    IContentRef Clone(bool inQuiet) const override;
    double GetSpeedRatio(const kelmediatypes::FrameRate&) const override { return 1.0; }
    void Serialize(Archive& ar) override;

    ORX::ParamRect GetFrameRect() const override { return GetFormat()->GetFrameRect(); }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override { return GetFormat()->GetPixelAspectRatio(); }
    kelmediatypes::FieldType GetFieldType() const override { return GetFormat()->GetFieldType(); }

private:
    IVideoSegmentsRef GetFormat() const { return IVideoSegmentsRef(mTrackGroup); }
};

} // namespace BE
