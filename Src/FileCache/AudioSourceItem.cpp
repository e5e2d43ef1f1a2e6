#include "FileCache/AudioSourceItem.h"

#include "BE/Core/SerializationErrors.h"

namespace BE {

using kelcore::UTF16String;
using kelmediatypes::TickTime;

AudioSourceItemRef CreateAudioSourceItem(const TickTime& inStart, const TickTime& inEnd, ORX::UInt32 inTrackID,
                                         const UTF16String& inFilePath, const UTF16String& inPreviewID)
{
    return ORX::NewInstance<AudioSourceItem>(inStart, inEnd, inTrackID, inFilePath, inPreviewID);
}

AudioSourceItem::AudioSourceItem(const TickTime& inStart, const TickTime& inEnd, ORX::UInt32 inTrackID,
                                 const UTF16String& inFilePath, const UTF16String& inPreviewID)
    : mStart(inStart), mEnd(inEnd), mTrackID(inTrackID), mFilePath(inFilePath), mPreviewID(inPreviewID)
{}

AudioSourceItemRef AudioSourceItem::Clone() const
{
    const AudioSourceItemRef clone = CreateAudioSourceItem(mStart, mEnd, mTrackID, mFilePath, mPreviewID);
    clone->mPreviewSource = mPreviewSource;
    clone->mOwnerObject = mOwnerObject;
    return clone;
}

void AudioSourceItem::Serialize(Archive& ar)
{
    if (ar.Version() < 1) throw exIncomingObjectVersionTooOld("AudioSourceItem", ar.Version());
    ar.Value("Start", mStart);
    ar.Value("End", mEnd);
    ar.Value("TrackID", mTrackID);
    ar.Value("FilePath", mFilePath);
    ar.Value("PreviewID", mPreviewID);
}

} // namespace BE
