#pragma once
#include <vector>

#include "BE/Export.h"
#include "BE/Media/IAudioStream.h"
#include "BE/Media/IMedia.h"
#include "BE/Media/IVideoStream.h"

namespace BE {

inline constexpr ORX::Result kResult_NoUsableStreams = ORX::Result(0xA00C01F4);

namespace Deprecated {

// Makes media that belong to no document yet. On failure outMedia stays as it is.
class BE_EXPORT MediaFactory {
public:
    struct OfflineMediaInfo {
        kelcore::UTF16String mFilePath = {};
        kelcore::utility::Guid mImplementationID = {};
        kelcore::UTF16String mTitle = {};
        kelmediatypes::TickTime mStart = {};
        bool mInfinite = false;
        std::vector<VideoStreamDescription> mVideoStreams = {}; // at most one of each kind, and one at least
        std::vector<AudioStreamDescription> mAudioStreams = {};
        MF::BinaryData mImporterPrefs = {};
        kelcore::UTF16String mTapeName = {};
        kelcore::UTF16String mLogComment = {};
    };

    // For an imported file. The rate has no effect.
    static ORX::Result CreateFileMedia(const IMediaInfoRef& inMediaInfo, const MF::BinaryData& inImporterPrefs,
                                       const PluginDependencyMap& inPluginDependencies,
                                       const kelmediatypes::FrameRate& inRate, bool inIgnoreVideo, bool inIgnoreAudio,
                                       ORX::SInt32 inSingleAudioChannel, ORX::UInt64 inStreamNumber,
                                       IMediaRef& outMedia);

    // The reason is kMediaOffline_FileNotFound or kMediaOffline_UserRequest.
    static ORX::Result CreateOfflineMedia(const OfflineMediaInfo& inOfflineMediaInfo, ORX::UInt32 inMediaOfflineReason,
                                          IMediaRef& outMedia);

    // Video alone, such as a title, from a source that also answers IMediaInfo. Its IMediaInfo::GetFilePath must not be
    // empty, or the media is offline after a load. The name has no effect.
    static ORX::Result CreateGeneratedMedia(const kelcore::UTF16String& inName, const IVideoSourceRef& inSource,
                                            IMediaRef& outMedia);
};

} // namespace Deprecated

} // namespace BE
