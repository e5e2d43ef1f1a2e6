#pragma once
#include "BE/Core/MediaTypes.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Stream/MediaStream.h"

namespace BE {

class VideoMediaStream final : public MediaStream,
                               public ImporterHost::IVideoMediaSourceProperties,
                               public Stored<VideoMediaStream> {
    ORX_OBJECT(VideoMediaStream, IVideoMediaSourceProperties, MediaStream, StoredObject, VideoMediaStream)
    ORX_INTERFACE_ID(VideoMediaStream, "6063686f-386e-4c74-9d35-f71fa35c541a")
    static constexpr StoredClass kClass{kVideoMediaStreamClassID, "VideoMediaStream", 1};
    using Video = IVideoMediaSourceProperties;
    using Size = std::pair<ORX::SInt32, ORX::SInt32>;

    VideoMediaStream();
    static IMediaStreamRef Create(const ImporterHost::IMediaStreamRef& inStream);

    kelcore::utility::Guid GetType() const override { return kMediaType_Video; }
    IMediaStreamRef Clone() const override { return Create(mImporterStream); }
    void Serialize(Archive& ar) override { Node::SerializePart(ar); } // files have no place for the user's values

    Property<Size> GetFrameDimensions() override { return GetInForce(&Video::GetFrameDimensions); }
    Property<Size> GetFrameAspect() override { return GetInForce(&Video::GetFrameAspect); }
    Property<kelmediatypes::PixelAspectRatio> GetPixelAspectRatio() override
    {
        return GetInForce(&Video::GetPixelAspectRatio);
    }
    Property<ORX::SInt32> GetAlpha() override { return GetInForce(&Video::GetAlpha); }
    Property<ORX::SInt32> GetFields() override { return GetInForce(&Video::GetFields); }
};

} // namespace BE
