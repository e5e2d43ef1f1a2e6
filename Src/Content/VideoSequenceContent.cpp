#include "Content/VideoSequenceContent.h"

#include "BE/Core/SerializationErrors.h"
#include "BE/Sequence/IVideoTrackGroup.h"

namespace BE {

VideoSequenceContentRef VideoSequenceContent::Create(const ISequenceRef& inSequence,
                                                     const IVideoTrackGroupRef& inTrackGroup)
{
    const auto content = ORX::NewInstance<VideoSequenceContent>();
    content->InitSequence(inSequence, ITrackGroupRef(inTrackGroup));
    return content;
}

IContentRef VideoSequenceContent::Clone(bool inQuiet) const
{
    const auto clone = ORX::NewInstance<VideoSequenceContent>();
    clone->CopyFrom(*this, inQuiet);
    return clone;
}

void VideoSequenceContent::Serialize(Archive& ar)
{
    if (ar.Version() < 1) throw exIncomingObjectVersionTooOld("VideoSequenceContent", ar.Version());
    SerializePart(ar);
    ar.Value("OriginalDuration", mOriginalDuration);
    ar.AfterRead([this] { TakeTrackGroupOfReadSequence(); });
}

} // namespace BE
