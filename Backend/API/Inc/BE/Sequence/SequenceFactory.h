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

// With the settings of another sequence, and nothing else of it. To nest some of its clips, first put a DeepClone of
// their CopyExpandedSelection at the start of the new one, without undo. Then one compound action adds the new sequence
// to the project, removes the clips, and puts a clip of it on tracks with room for picture and sound.
BE_EXPORT ISequenceRef CreateSequence(const kelcore::UTF16String& inName, const ISequenceRef& inSequence,
                                      const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
                                      bool inIsRoot);

} // namespace SequenceFactory

} // namespace BE
