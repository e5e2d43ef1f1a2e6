#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Export.h"

namespace ImporterHost {
struct IMediaStream;
}

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}
struct ISequence;

// Where footage enters a document. A new master clip belongs to no project yet.
namespace MasterClipFactory {

// A clip for each stream; empty when there is none, or more than one of video. The first media gives the name and
// what is logged. The time display is for rates that have no timecode of their own. By default all channel groups have
// the layout of the first sound. Set others for files that differ: behind a stereo one, mono is heard only on the left.
BE_EXPORT IMasterClipRef CreateMasterClip(const std::vector<ORX::InterfaceRef<Deprecated::IMedia>>& inMedia,
                                          const kelmediatypes::TimeDisplay& inTimeDisplay);

// The same for what has been logged but not captured. The record is completed and becomes that of the master clip.
BE_EXPORT IMasterClipRef CreateOfflineClip(const std::vector<ORX::InterfaceRef<Deprecated::IMedia>>& inOfflineMedia,
                                           const kelmediatypes::TimeDisplay& inTimeDisplay,
                                           const ORX::InterfaceRef<IClipLoggingInfo>& inLoggingInfo);

// The same for the streams of an importer, without a name and with nothing logged.
BE_EXPORT IMasterClipRef
CreateMasterClip(const std::vector<ORX::InterfaceRef<ImporterHost::IMediaStream>>& inMediaStreams,
                 const kelmediatypes::TimeDisplay& inTimeDisplay);

// A sequence as a source of others.
BE_EXPORT IMasterClipRef CreateMasterClip(const ORX::InterfaceRef<ISequence>& inSequence,
                                          const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory);

// Copies of the clips of two child clips, of which one may be empty. Sound of another source than the picture is left
// out.
BE_EXPORT IMasterClipRef CreateMasterClip(const IChildClipRef& inVideoChildClip, const IChildClipRef& inAudioChildClip);

} // namespace MasterClipFactory
} // namespace BE
