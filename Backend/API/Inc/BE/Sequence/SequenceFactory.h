#pragma once
#include "BE/Export.h"
#include "BE/Sequence/ISequence.h"

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}
struct IVideoPreviewCompileSettings;

// A new sequence has a video and an audio track group, and no track but the audio master. One that is a root stands
// outside any project and still sends messages.
namespace SequenceFactory {

// The preview settings are not used.
BE_EXPORT ISequenceRef
CreateSequence(const kelcore::UTF16String& inName, const kelmediatypes::FrameRate& inVideoFrameRate,
               const ORX::ParamRect& inFrameRect, const kelmediatypes::PixelAspectRatio& inPixelAspectRatio,
               kelmediatypes::FieldType inFieldType, const kelmediatypes::FrameRate& inAudioFrameRate,
               MF::AudioChannelType inChannelType, const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
               const ORX::InterfaceRef<IVideoPreviewCompileSettings>& inPreviewSettings, bool inIsRoot);

// With the settings of another sequence, and nothing else of it.
BE_EXPORT ISequenceRef CreateSequence(const kelcore::UTF16String& inName, const ISequenceRef& inSequence,
                                      const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
                                      bool inIsRoot);

} // namespace SequenceFactory

} // namespace BE
