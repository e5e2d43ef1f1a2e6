/*
 * Holds what audio and video streams share: the importer's stream and the values that override its
 * properties. Edits start from a copy of those values and come back through an action, whose
 * setter stores them and announces the change.
 */
#include "Stream/MediaStream.h"

#include "BE/Media/MediaMessages.h"
#include "Stream/AudioMediaStream.h"
#include "Stream/OverriddenProperties.h"
#include "Stream/VideoMediaStream.h"

namespace BE {

using OverrideValueAction = SetAction<&MediaStream::GetOverriddenValues, &MediaStream::SetOverriddenValues>;

// The importer stream may be null, and then the type alone decides. If there is one, its type must
// match. A type other than audio or video gives an empty reference.
IMediaStreamRef CreateMediaStream(const kelcore::utility::Guid& inMediaType,
                                  const ImporterHost::IMediaStreamRef& inMediaStream)
{
    if (inMediaStream) KEL_REQUIRE(inMediaType == inMediaStream->GetType());
    if (inMediaType == kMediaType_Audio) return AudioMediaStream::Create(inMediaStream);
    if (inMediaType == kMediaType_Video) return VideoMediaStream::Create(inMediaStream);
    return {};
}

MediaStream::MediaStream(PropertiesRef inOverriddenValues)
    : NodeWithNoChildren("MediaStream2"), mOverriddenValues(std::move(inOverriddenValues))
{}

MediaStream::PropertiesRef MediaStream::GetImporterSourceProperties() const
{
    return mImporterStream ? mImporterStream->GetSourceProperties() : PropertiesRef();
}

// Answers a clone, so that a caller can edit it without changing the stream behind the back of the
// action.
MediaStream::PropertiesRef MediaStream::GetOverriddenValues() const
{
    return OverriddenPropertiesRef(mOverriddenValues)->Clone();
}

IActionRef MediaStream::CreateOverrideValuesAction(const PropertiesRef& inOverriddenValues)
{
    // GetOverriddenValues can clone only this class, so foreign property objects are refused
    // before they get into an action.
    KEL_REQUIRE(OverriddenPropertiesRef(inOverriddenValues));
    if (GetType() == kMediaType_Audio) KEL_REQUIRE(ImporterHost::IAudioMediaSourcePropertiesRef(inOverriddenValues));
    if (GetType() == kMediaType_Video) KEL_REQUIRE(ImporterHost::IVideoMediaSourcePropertiesRef(inOverriddenValues));
    return CreateAction(OverrideValueAction{this, inOverriddenValues});
}

// Sends no message, which suits a stream that is still being created. SetImporterStream is the one
// that tells listeners.
void MediaStream::AttachImporterStream(const ImporterHost::IMediaStreamRef& inStream)
{
    mImporterStream = inStream;
    mImporterStreamID = kelcore::utility::Guid::CreateUnique();
}

void MediaStream::SetImporterStream(const ImporterHost::IMediaStreamRef& inStream)
{
    AttachImporterStream(inStream);
    SendMessage(MediaStreamChangedMessage(this));
}

void MediaStream::SetOverriddenValues(const PropertiesRef& inValues)
{
    mOverriddenValues = inValues;
    SendMessage(MediaStreamChangedMessage(this));
}

} // namespace BE
