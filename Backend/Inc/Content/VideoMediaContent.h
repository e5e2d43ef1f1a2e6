#pragma once
#include "BE/Core/MediaTypes.h"
#include "BE/Media/IVideoStream.h"
#include "BE/Video/IVideoSegments.h"
#include "Content/MediaContent.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "MF/Cutlist.h"

namespace BE {

class VideoMediaContent;
using VideoMediaContentRef = ORX::InterfaceRef<VideoMediaContent>;

// The pictures of a file. Their format is that of the source, even while a proxy plays.
class VideoMediaContent final : public IVideoSegments,
                                public MF::IRenderableCutlistProvider,
                                public ORX::IWeakReferenceCapable,
                                public MediaContent,
                                public Stored<VideoMediaContent> {
    ORX_BROKERED_OBJECT(VideoMediaContent, IVideoSegments, StoredObject, MF::IRenderableCutlistProvider,
                        ORX::IWeakReferenceCapable, MediaContent)
public:
    static constexpr StoredClass kClass{kVideoMediaContentClassID, "VideoMediaSource", 2};

    VideoMediaContent() { ListenToProxyPool(); }
    static VideoMediaContentRef Create(const Deprecated::IMediaRef& inMedia,
                                       const Deprecated::IVideoStreamRef& inStream);
    static VideoMediaContentRef CreateFromMediaStream(const IMediaStreamRef& inMediaStream);

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Video; }
    IContentRef Clone(bool inQuiet) const override;
    double GetSpeedRatio(const kelmediatypes::FrameRate&) const override { return 1.0; }
    void PrepareProxy() override;
    void Serialize(Archive& ar) override { SerializeWithDuration(ar, "VideoMediaContent"); }

    ORX::ParamRect GetFrameRect() const override;
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override;
    kelmediatypes::FieldType GetFieldType() const override;

    using Cutlist = MF::IRenderableCutlistRef;
    Cutlist GetRenderableCutlist(bool) override;
    Cutlist GetRenderableCutlistWithPreviews(bool inCreate) override { return GetRenderableCutlist(inCreate); }
    Cutlist GetRenderableCutlistWithMatchingPreviews(bool inCreate) override { return GetRenderableCutlist(inCreate); }

private:
    TickTime GetSourceDuration() const override;
    Deprecated::IMediaStreamRef CreateMissingStream() const override;
    kelcore::UTF16String DescribeMissingStream() const override;
};

} // namespace BE
