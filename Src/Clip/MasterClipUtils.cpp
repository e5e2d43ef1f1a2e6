#include "BE/Clip/MasterClipUtils.h"

#include "BE/Sequence/ISequence.h"
#include "Clip/ClipSources.h"
#include "Clip/IMasterClipPrivate.h"
#include "kelcore/Contract.h"

namespace BE {

namespace {

IContentRef FindContent(const IMasterClipRef& inMasterClip, const kelcore::utility::Guid& inMediaType,
                        ORX::UInt32 inIndex)
{
    KEL_REQUIRE(inMasterClip != NULL);
    KEL_REQUIRE(IMasterClipPrivateRef(inMasterClip) != NULL);
    return IMasterClipPrivateRef(inMasterClip)->GetContent(inMediaType, inIndex);
}

} // namespace

ORX::UInt32 MasterClipUtils::GetContentType(const IMasterClipRef& inMasterClip)
{
    return FindContent(inMasterClip, kMediaType_Any, 0)->GetContentType();
}

Deprecated::IMediaRef MasterClipUtils::GetDeprecatedMedia(const IMasterClipRef& inMasterClip, ORX::UInt32 inClipIndex)
{
    return GetMediaOf(FindContent(inMasterClip, kMediaType_Any, inClipIndex));
}

IContentRef MasterClipUtils::GetContent(const IMasterClipRef& inMasterClip, const kelcore::utility::Guid& inMediaType)
{
    return FindContent(inMasterClip, inMediaType, 0);
}

ISequenceRef MasterClipUtils::GetSequence(const IMasterClipRef& inMasterClip)
{
    return GetSequenceOf(FindContent(inMasterClip, kMediaType_Any, 0));
}

} // namespace BE
