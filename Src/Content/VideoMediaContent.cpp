#include "Content/VideoMediaContent.h"

#include "BE/Core/BackendLock.h"
#include "BE/Stream/IMediaStream.h"
#include "MF/PixelAspect.h"
#include "Media/VideoStream.h"

namespace BE {

namespace {

constexpr ORX::UInt32 kUnknownCodec = 0x3F3F3F3F; // "????"

template <class T>
T GetValueOrDefault(const IMediaStreamRef& inStream,
                    ImporterHost::SourceProperty<T> (ImporterHost::IVideoMediaSourceProperties::*inGetter)())
{
    const auto property =
        std::invoke(inGetter, *ImporterHost::IVideoMediaSourcePropertiesRef(inStream->GetSourceProperties()));
    return property.mIsSet ? property.mValue : T();
}

} // namespace

VideoMediaContentRef VideoMediaContent::Create(const Deprecated::IMediaRef& inMedia,
                                               const Deprecated::IVideoStreamRef& inStream)
{
    const auto content = ORX::NewInstance<VideoMediaContent>();
    content->InitMedia(inMedia, Deprecated::IMediaStreamRef(inStream));
    return content;
}

VideoMediaContentRef VideoMediaContent::CreateFromMediaStream(const IMediaStreamRef& inMediaStream)
{
    const auto content = ORX::NewInstance<VideoMediaContent>();
    content->InitMediaStream(inMediaStream);
    return content;
}

IContentRef VideoMediaContent::Clone(bool inQuiet) const
{
    const auto clone = ORX::NewInstance<VideoMediaContent>();
    clone->CopyFrom(*this, inQuiet);
    return clone;
}

kelmediatypes::TickTime VideoMediaContent::GetSourceDuration() const
{
    return mStream || mMediaStream ? MediaContent::GetSourceDuration() : mOriginalDuration;
}

ORX::ParamRect VideoMediaContent::GetFrameRect() const
{
    if (mStream) return IVideoSegmentsRef(mStream)->GetFrameRect();
    const auto [width, height] =
        GetValueOrDefault(mMediaStream, &ImporterHost::IVideoMediaSourceProperties::GetFrameDimensions);
    return {0, 0, width, height};
}

kelmediatypes::PixelAspectRatio VideoMediaContent::GetPixelAspectRatio() const
{
    if (mStream) return IVideoSegmentsRef(mStream)->GetPixelAspectRatio();
    return GetValueOrDefault(mMediaStream, &ImporterHost::IVideoMediaSourceProperties::GetPixelAspectRatio);
}

kelmediatypes::FieldType VideoMediaContent::GetFieldType() const
{
    if (mStream) return IVideoSegmentsRef(mStream)->GetFieldType();
    return kelmediatypes::FieldType(
        GetValueOrDefault(mMediaStream, &ImporterHost::IVideoMediaSourceProperties::GetFields));
}

// Whatever its size, the proxy has to fill the frame of the source.
void VideoMediaContent::PrepareProxy()
{
    const VideoStreamRef proxy(GetProxyMedia()->GetStream(kMediaType_Video));
    const ORX::ParamRect frame = MF::AdjustPixelAspectRectToSquarePixelRect(GetFrameRect(), GetPixelAspectRatio());
    proxy->SetFrameRectOverride(MF::AdjustSquarePixelRectToPixelAspectRect(frame, proxy->GetPixelAspectRatio()));
}

MF::IRenderableCutlistRef VideoMediaContent::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    Cutlist cutlist;
    if (const auto factory = MF::GetCutlistFactory()) factory->CreateMediaContentCutlist(IContentRef(this), cutlist);
    return cutlist;
}

Deprecated::IMediaStreamRef VideoMediaContent::CreateMissingStream() const
{
    Deprecated::VideoStreamDescription description;
    description.mCodecType = kUnknownCodec;
    description.mFrameRect = {0, 0, 720, 480};
    description.mPixelAspectRatio = kelmediatypes::kPixelAspectRatio_Square;
    const VideoStreamRef stream = VideoStream::CreateInstance();
    stream->Initialize(description);
    return stream;
}

kelcore::UTF16String VideoMediaContent::DescribeMissingStream() const
{
    return u"VideoMediaContent did not find a needed video stream object.";
}

} // namespace BE
