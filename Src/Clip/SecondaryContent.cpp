#include "Clip/SecondaryContent.h"

namespace BE {

void SecondaryContent::Serialize(Archive& ar)
{
    if (ar.IsWriting() && !mSource.content) return;
    ar.Ref("Content", mSource.content);
    ar.Value("ChannelIndex", mSource.channelIndex);
}

} // namespace BE
