/*
 * Makes video streams, which start with an empty set of video overrides. All other behavior shown
 * here comes from MediaStream.
 */
#include "Stream/VideoMediaStream.h"

#include "Stream/OverriddenProperties.h"

namespace BE {

VideoMediaStream::VideoMediaStream() : MediaStream(ORX::NewInstance<OverriddenVideoProperties>()) {}

IMediaStreamRef VideoMediaStream::Create(const ImporterHost::IMediaStreamRef& inStream)
{
    const auto stream = ORX::NewInstance<VideoMediaStream>();
    stream->AttachImporterStream(inStream);
    return stream;
}

} // namespace BE
