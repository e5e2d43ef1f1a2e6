/*
 * Keeps described media files in one table, keyed by path, and builds infos, sources and media
 * from them. MakeMediaInfo, MakeMedia and MakeOfflineMedia file a description first;
 * TestMediaProvider later looks it up by path and opens a new info on a copy. Sources are made
 * from an info's own copy of the description, so they follow changes to that copy and not to the
 * table. MediaHost starts the engine around all this and empties the table at its end.
 */
#include "Support/TestMedia.h"

#include <chrono>
#include <mutex>
#include <thread>
#include <unordered_map>

#include "BE/Backend.h"
#include "BE/Media/MediaFactory.h"
#include "BE/Media/Relinking.h"
#include "ORX/Files.h"
#include "kelcore/ProcessWide.h"
#include "kelcore/Text.h"

namespace BE::Test {

using namespace Deprecated;
using kelcore::UTF16String;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace {

class Files {
public:
    // Returns the description as stored, with its path filled in, so callers must go on with the
    // result and not with their argument. A second file under the same path replaces the first.
    MediaFile Put(MediaFile inFile)
    {
        const std::lock_guard lock(mLock);
        // The first file without a path becomes /media/Clip1.mov, the next /media/Clip2.mov.
        if (inFile.path.empty()) inFile.path = u"/media/Clip" + kelcore::utility::NumberToString(++mCount) + u".mov";
        return mFiles[inFile.path] = inFile;
    }
    // Hands out a copy, so the caller can use it after the lock is released, even while another
    // thread replaces the entry.
    std::optional<MediaFile> Find(const UTF16String& inPath)
    {
        const std::lock_guard lock(mLock);
        const auto found = mFiles.find(inPath);
        return found == mFiles.end() ? kNone : std::optional(found->second);
    }
    // Leaves mCount alone, so generated paths are not used twice: after Clip3 and a Clear, the
    // next one is Clip4.
    void Clear()
    {
        const std::lock_guard lock(mLock);
        mFiles.clear();
    }

private:
    std::mutex mLock;
    std::unordered_map<UTF16String, MediaFile> mFiles;
    int mCount = 0;
};

Files& GetFiles() { return kelcore::ProcessWide<Files>(); }

class VideoSource final : public IVideoSource, public MF::ISource {
public:
    VideoSource(const VideoFormat& inFormat, const TickTime& inDuration, const IMediaInfoRef& inInfo = nullptr)
        : mFormat(inFormat), mDuration(inDuration), mInfo(inInfo)
    {}

    void AddRef() noexcept override { ++mRefCount; }
    void Release() noexcept override
    {
        // The decrement and the test are one atomic step, so exactly one thread sees zero and
        // deletes.
        if (--mRefCount == 0) delete this;
    }
    ORX::Result QueryInterface(const ORX::InterfaceID& inID, void** outInterface) noexcept override
    {
        // A generated source passes this question on to its info, so the count that rises is the
        // info's. Sources from GetImporterStream have no info and fall through to the lookup
        // below.
        if (mInfo && inID == IMediaInfo::kInterfaceID) return mInfo.Get()->QueryInterface(inID, outInterface);
        *outInterface = ORX::FindAnswer<VideoSource, IVideoSource, MF::ISource>(this, inID);
        // The caller receives a raw pointer that owns one count, so the count must rise before it
        // is handed out.
        if (*outInterface) AddRef();
        return *outInterface ? 0 : ORX::kResult_NoInterface;
    }

    TickTime GetDuration() override { return mDuration; }
    ORX::UInt32 GetKind() override { return mFormat.isStill ? MF::kSourceKind_StillImage : 0; }
    FrameRate GetFrameRate() override { return mFormat.rate; }
    ORX::ParamRect GetFrameRect() override { return mFormat.frameRect; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() override { return mFormat.ratio; }
    bool IsPixelAspectRatioUncertain() override { return false; }
    kelmediatypes::FieldType GetFieldType() override { return mFormat.fieldType; }
    bool IsFieldTypeUncertain() override { return false; }
    ORX::UInt32 GetAlphaType() override { return mFormat.alphaType; }
    bool IsAlphaInverted() override { return false; }
    ORX::ParamColor GetAlphaMatteColor() override { return {}; }
    bool IsAlphaUncertain(ORX::UInt32) override { return false; }
    bool IsNumberedStills() override { return mFormat.isNumberedStills; }
    ORX::UInt32 GetCodecType() override { return 0; }
    bool IsContinuousTime() override { return mFormat.isContinuousTime; }
    bool CarriesPulldown() override { return mFormat.carriesPulldown; }

private:
    std::atomic<ORX::UInt32> mRefCount{0};
    const VideoFormat mFormat;
    const TickTime mDuration;
    const IMediaInfoRef mInfo;
};

} // namespace

// Builds the info from what Put returns, because only that has the generated path.
TestMediaInfoRef MakeMediaInfo(const MediaFile& inFile)
{
    return ORX::NewInstance<TestMediaInfo>(GetFiles().Put(inFile));
}

IMediaRef MakeMedia(const MediaFile& inFile)
{
    IMediaRef media;
    MediaFactory::CreateFileMedia(MakeMediaInfo(inFile), {}, {}, {}, false, false, kAllAudioChannels, 0, media);
    return media;
}

// Opens no info: the engine gets only a description. The file is filed all the same, so the
// provider can find it when the media is relinked.
IMediaRef MakeOfflineMedia(const MediaFile& inFile, ORX::UInt32 inReason)
{
    MediaFactory::OfflineMediaInfo description;
    description.mFilePath = GetFiles().Put(inFile).path;
    description.mTitle = ORX::PathUtils::GetFilePart(description.mFilePath);
    // Streams are described only where the file has them. There is one audio entry at most,
    // whatever audioStreamCount says.
    if (const auto& video = inFile.video)
        description.mVideoStreams = {
            {video->rate, inFile.duration, video->isStill, video->isNumberedStills, 0, video->frameRect, video->ratio}};
    if (const auto& audio = inFile.audio)
        description.mAudioStreams = {{audio->rate, inFile.duration, audio->channelType}};
    IMediaRef media;
    MediaFactory::CreateOfflineMedia(description, inReason, media);
    return media;
}

IVideoSourceRef MakeGeneratedSource(const UTF16String& inName, const VideoFormat& inFormat)
{
    const TestMediaInfoRef info =
        MakeMediaInfo({.path = inName, .video = inFormat, .audio = kNone, .isGenerated = true});
    // The source holds a reference to the info, which keeps it alive as long as the source. The
    // info does not point back, so there is no cycle.
    return new VideoSource(inFormat, info->file.duration, info);
}

TestMediaInfo::TestMediaInfo(const MediaFile& inFile) : file(inFile) {}
TestMediaInfo::~TestMediaInfo() { ORX::StationRegistry::DisposeStation(mStation); }

void TestMediaInfo::Release() noexcept
{
    if (--mRefCount == 0) delete this;
}

// What it answers depends on the file.
ORX::Result TestMediaInfo::QueryInterface(const ORX::InterfaceID& inID, void** outInterface) noexcept
{
    *outInterface = ORX::FindAnswer<TestMediaInfo, IMediaInfo, IImporterSettingsTarget, IMediaStreamSettingsSink,
                                    ISequenceReference, TestMediaInfo>(this, inID);
    // The casts matter: each base sits at its own place in the object, and a void pointer must
    // hold the address of the one that was asked for.
    if (inID == IMediaFile::kInterfaceID && !file.isGenerated) *outInterface = static_cast<IMediaFile*>(this);
    if (inID == IMediaLoggingInfo::kInterfaceID && file.logging) *outInterface = static_cast<IMediaLoggingInfo*>(this);
    if (*outInterface) AddRef();
    return *outInterface ? 0 : ORX::kResult_NoInterface;
}

ORX::UInt32 TestMediaInfo::HasStream(const Guid& inMediaType)
{
    CountCall();
    if (inMediaType == kMediaType_Video) return file.video ? 1 : 0;
    // The count applies only when audio is present; a file without audio answers 0, as does any
    // other media type.
    return inMediaType == kMediaType_Audio && file.audio ? file.audioStreamCount : 0;
}

void TestMediaInfo::GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex)
{
    // With video and two audio streams, stream 0 gives audio 0 and video 0, and stream 1 gives
    // audio 1 and video -1.
    outAudioIndex = inStreamNumber < HasStream(kMediaType_Audio) ? ORX::SInt32(inStreamNumber) : -1;
    outVideoIndex = inStreamNumber < HasStream(kMediaType_Video) ? 0 : -1;
}

void TestMediaInfo::GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32 inIndex)
{
    // The cast turns a negative index into a huge one, so -1 is refused too. Absent streams count
    // 0 and are refused here as well, which is why the branches below may dereference video and
    // audio.
    if (ORX::UInt32(inIndex) >= HasStream(inMediaType))
        outSource = nullptr;
    else if (inMediaType == kMediaType_Video)
        outSource = new VideoSource(*file.video, file.duration);
    else if (file.audio->needsConforming)
        outSource = new TestConformingSource(*file.audio, file.duration);
    else
        outSource = new TestAudioSource(*file.audio, file.duration);
}

ORX::Result TestMediaInfo::CreateImporterStream(const Guid& inMediaType, ORX::SInt32 inIndex, const MF::BinaryData&,
                                                const FrameRate&, const Text& inConformedPath,
                                                MF::ISourceRef& outSource)
{
    CountCall();
    // Noted before the failure below, so a test can see the path even when the sound does not
    // open.
    if (inMediaType == kMediaType_Audio) toldConformedPath = inConformedPath;
    if (inMediaType == kMediaType_Audio && !file.hasSoundThatOpens) return ORX::kResult_Failure;
    GetImporterStream(outSource, inMediaType, inIndex);
    return outSource ? 0 : ORX::kResult_Failure;
}

UTF16String TestMediaInfo::GetTitle(ORX::UInt64)
{
    CountCall();
    return ORX::PathUtils::GetFilePart(file.path);
}

void TestMediaInfo::CountCall()
{
    // With 2, two calls pass and the third throws. That third call also takes the value to -1, so
    // later calls pass again until a test sets it anew.
    if (callsUntilFailure >= 0 && callsUntilFailure-- == 0) throw std::runtime_error("The importer fails.");
}

void TestMediaInfo::GetModificationState(MF::BinaryData& outState)
{
    CountCall();
    ++modificationStateQueries;
    outState = file.modificationState;
}

ORX::Result TestMediaInfo::CloneWithImporterPrefs(IMediaInfoRef& outInfo, const MF::BinaryData&)
{
    CountCall();
    if (!file.canBeCopied) return ORX::kResult_Failure;
    // The copy starts from the file as it is now, with its own station and empty records. It is
    // not filed in the table.
    outInfo = ORX::NewInstance<TestMediaInfo>(file);
    return 0;
}

ORX::Result TestMediaInfo::ChangeImporterSettings(const ORX::ORXUnknownRef&, MF::BinaryData&, PluginDependencyMap&,
                                                  Text& outPath)
{
    outPath = pathAfterNewSettings;
    return 0;
}

ORX::Result TestMediaInfo::DeleteFile(const Text& inPath, const MF::BinaryData&)
{
    CountCall();
    return ORX::File::Delete(inPath);
}

void TestMediaInfo::SetDependencies(const PluginDependencyMap& inDependencies, const MF::BinaryData& inPrefs)
{
    CountCall();
    toldDependencies = inDependencies;
    toldPrefs = inPrefs;
}

ORX::Result TestMediaProvider::GetMediaInfo(kelcore::utility::Guid&, UTF16String& ioFilePath, UTF16String&,
                                            MF::BinaryData& ioPrefs, PluginDependencyMap&, bool, const FrameRate&,
                                            const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                                            const FrameRate&, IMediaInfoRef& outInfo)
{
    ++askedCount;
    // Runs before the lookup, so a path it changes is the one looked up. No lock is held here, so
    // it may describe files itself. Only negative results stop the search.
    if (const ORX::Result result = script ? script(ioFilePath) : 0; result < 0) return result;
    const std::optional<MediaFile> file = GetFiles().Find(ioFilePath);
    if (!file) return kResult_MediaFileNotFound;
    if (!correctedPrefs.empty()) ioPrefs = correctedPrefs;
    outInfo = ORX::NewInstance<TestMediaInfo>(*file);
    return 0;
}

MediaHost::MediaHost()
{
    Initialize();
    SetMediaInfoProvider(provider);
}

MediaHost::~MediaHost()
{
    // The engine shuts down while the provider is still installed. The rest then resets what
    // outlives this object, so that the next host starts without handlers, counts or files from
    // this one.
    Shutdown();
    SetMediaInfoProvider(nullptr);
    SetMediaInfoStatusHandler(nullptr);
    ResetMediaInfoRelinkingCount();
    GetFiles().Clear();
}

bool DeliverUntil(const std::function<bool()>& inIsDone)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    // The condition is tested first, so one that already holds returns true without delivering
    // anything. The thread sleeps only when no message was waiting.
    while (!inIsDone()) {
        if (std::chrono::steady_clock::now() > end) return false;
        if (ORX::Messaging::DeliverPosted() == 0) std::this_thread::sleep_for(std::chrono::microseconds(200));
    }
    return true;
}

bool AwaitRelink(const IMediaRef& inMedia)
{
    return DeliverUntil([&] { return inMedia->GetMediaState(true) != kMediaState_Pending; });
}

} // namespace BE::Test
