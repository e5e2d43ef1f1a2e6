#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Export.h"

namespace BE {

struct ISequence;

// What a master clip was made from. The references are empty when it has no such thing.
namespace MasterClipUtils {

BE_EXPORT ORX::UInt32 GetContentType(const IMasterClipRef& inMasterClip); // of its first clip
BE_EXPORT ORX::InterfaceRef<Deprecated::IMedia> GetDeprecatedMedia(const IMasterClipRef& inMasterClip,
                                                                   ORX::UInt32 inClipIndex = 0);
BE_EXPORT IContentRef GetContent(const IMasterClipRef& inMasterClip, const kelcore::utility::Guid& inMediaType);
BE_EXPORT ORX::InterfaceRef<ISequence> GetSequence(const IMasterClipRef& inMasterClip);

} // namespace MasterClipUtils
} // namespace BE
