#pragma once
#include "BE/Export.h"
#include "BE/Host/MediaInfo.h"

// The media of a project that was opened find their files again in the background. The provider is asked on other
// threads. Its answers are taken in, and the status handler is told, on the user-interface thread. Each media then
// sends MediaOnlineMessage. It means that the file has been looked for: the media may be offline.
namespace BE {

// Failures of a provider, named after the offline reasons that they lead to. Any other counts as unreadable.
inline constexpr ORX::Result kResult_MediaNoImporter = ORX::Result(0xA00C012C);
inline constexpr ORX::Result kResult_MediaFileNotFound = ORX::Result(0xA00C012D);
inline constexpr ORX::Result kResult_MediaUnreadable = ORX::Result(0xA00C012E);
inline constexpr ORX::Result kResult_MediaPathNotFound = ORX::Result(0xA00C0130);
inline constexpr ORX::Result kResult_MediaRefused = ORX::Result(0xA00C0131);
inline constexpr ORX::Result kResult_MediaLeftAlone = ORX::Result(0xA00F0007); // the reason stays as it is

// An empty reference removes the one before.
BE_EXPORT void SetMediaInfoProvider(const IMediaInfoProviderRef& inProvider);
BE_EXPORT IMediaInfoProviderRef GetMediaInfoProvider();
BE_EXPORT void SetMediaInfoStatusHandler(const IMediaInfoStatusHandlerRef& inHandler);

BE_EXPORT void PauseMediaInfoRelinking();
BE_EXPORT void ResumeMediaInfoRelinking();
// Drops what waits, and resumes. Those media stay pending until somebody asks for them.
BE_EXPORT void FlushMediaInfoRelinking();
// The status handler is told only of what is requested from now on, and both its numbers start anew.
BE_EXPORT void ResetMediaInfoRelinkingCount();
// From now on, until the process ends, PostLoad asks the provider itself, on the thread that has called it. When it
// returns, no media is pending.
BE_EXPORT void DisableAsyncMediaRelinking();

} // namespace BE
