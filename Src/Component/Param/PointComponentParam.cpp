#include "Component/Param/PointComponentParam.h"

namespace BE {

MF::PointKeyframe PointKeyframeSerializer::ParseKeyframe(std::u16string_view inText, ORX::UInt32 /*inVersion*/)
{
    MF::PointKeyframe keyframe;
    KeyframeTextReader reader(inText);
    reader.ReadValue(keyframe);
    reader.ReadEase(keyframe);
    reader.ReadPath(keyframe);
    return keyframe;
}

void PointKeyframeSerializer::ParseKeyframes(std::u16string_view inText, ORX::UInt32 inVersion, Set& ioKeyframes)
{
    ReadKeyframeList(inText, ioKeyframes,
                     [&](std::u16string_view inKeyframe) { return ParseKeyframe(inKeyframe, inVersion); });
}

template class KeyframedParam<PointParamFamily>;

} // namespace BE
