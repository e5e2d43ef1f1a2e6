/*
 * Describes media files as plain values and supplies the objects that an engine needs to open
 * them. A MediaFile says which streams, properties and failures a file has; TestMediaInfo carries
 * a copy and answers the engine from it, while recording what it is told. TestMediaProvider opens
 * new infos by path, and a MediaHost must be alive for the engine to ask it. Work that the engine
 * posts is finished by DeliverUntil, which delivers messages on the calling thread.
 */
#pragma once
#include <optional>

#include "BE/Host/AudioPreview.h"
#include "BE/Host/SequenceReference.h"
#include "BE/Media/IMedia.h"
#include "Support/TestSound.h"

// Media files that exist only as descriptions, and the host that opens them:
//
//     MakeMedia()                                                   ten seconds of video and sound
//     MakeMedia({.duration = TickTime(2.0), .video = kNone, .audio = AudioFormat{.sound = Sine(440)}})
namespace BE::Test {

// MediaFile has video and audio unless told otherwise, so a file without one of them needs this
// value written out.
inline constexpr std::nullopt_t kNone = std::nullopt;

// The video source answers its getters from these values. Offline media take over only the rate,
// the frame, the pixel ratio and the two still flags, so the other fields have no effect there.
struct VideoFormat {
    kelmediatypes::FrameRate rate = kelmediatypes::kFrameRate_VideoPAL;
    ORX::ParamRect frameRect = {0, 0, 720, 576};
    kelmediatypes::PixelAspectRatio ratio = kelmediatypes::kPixelAspectRatio_Square;
    kelmediatypes::FieldType fieldType = {};
    ORX::UInt32 alphaType = 0;
    bool isStill = false, isNumberedStills = false, isContinuousTime = false, carriesPulldown = false;
};

// Its presence in a MediaFile decides whether the info answers IMediaLoggingInfo at all.
struct Logging {
    kelmediatypes::TickTime start = {}, alternateStart = {};
    kelcore::UTF16String comment = {}, tapeName = {}, alternateTapeName = {};
    bool isDropFrame = false, usesAlternateStart = false, flag = false;
};

// Callers name the fields in braces, and C++ wants such names in the order of declaration, so
// moving a field can break them.
struct MediaFile {
    kelcore::UTF16String path = {}; // empty: one of its own, which is not on the disk
    kelmediatypes::TickTime duration = kelmediatypes::TickTime(10.0);
    std::optional<VideoFormat> video = VideoFormat();
    std::optional<AudioFormat> audio = AudioFormat();
    // Has no effect when audio is empty.
    ORX::UInt32 audioStreamCount = 1; // the video goes with the first
    std::optional<Logging> logging = {};
    MF::BinaryData modificationState = {1};
    bool isCacheable = true;
    bool isGenerated = false; // answers no IMediaFile
    // When false, CreateImporterStream fails for audio although HasStream still reports the
    // stream, which plays a file whose sound is listed but cannot be opened.
    bool hasSoundThatOpens = true;
    bool canBeCopied = true; // the information of it
    std::optional<kelcore::utility::Guid> madeFromSequence = {};
};

// Both put the file where TestMediaProvider finds it again.
Deprecated::IMediaRef MakeMedia(const MediaFile& inFile = {});
// The reason is only what the media is told. The provider does find the file, so a test that wants
// it to stay missing needs a script that answers a failure.
Deprecated::IMediaRef MakeOfflineMedia(const MediaFile& inFile = {}, ORX::UInt32 inReason = kMediaOffline_FileNotFound);

// An opened file. Change `file` and call Announce to play the host that noticed.
class TestMediaInfo final : public Deprecated::IMediaInfo,
                            public Deprecated::IMediaFile,
                            public Deprecated::IMediaLoggingInfo,
                            public Deprecated::IMediaStreamSettingsSink,
                            public Deprecated::IImporterSettingsTarget,
                            public ISequenceReference {
    // QueryInterface answers this ID too, so that code holding one of the interfaces can ask for
    // the class itself and reach its fields.
    ORX_INTERFACE_ID(TestMediaInfo, "6f1f0a52-7c55-4f0e-9d0c-1b7a3e8c5d03")
    using Guid = kelcore::utility::Guid;
    using Text = kelcore::UTF16String;
    static constexpr Guid kImplementationID{"6f1f0a52-7c55-4f0e-9d0c-1b7a3e8c5d04"};

    explicit TestMediaInfo(const MediaFile& inFile);
    ~TestMediaInfo() override;
    // Reaches the listeners of this info's station only. A clone, or another info on the same
    // path, has a station of its own.
    void Announce(const ORX::Message& inMessage) const { ORX::StationUtils::BroadcastMessage(mStation, inMessage); }

    // A copy of the description. Changes here show in the next answers of this info, but the
    // provider goes on opening the file as it was filed.
    MediaFile file;
    ORX::Result refreshResult = 0;
    // Set by requests for audio only; a request for video leaves it as it was.
    Text toldConformedPath;
    Text pathAfterNewSettings;
    PluginDependencyMap toldDependencies;
    MF::BinaryData toldPrefs;
    // Holds the last call of SetStreamSettings. userRatio is empty when that call said that the
    // ratio was not overridden.
    struct StreamSettings {
        ORX::UInt64 value = 0;
        std::optional<kelmediatypes::PixelAspectRatio> userRatio;
        int videoDisplay = 0, audioDisplay = 0;
        bool carriesPulldown = false;
    } toldSettings;
    // Counts only the queries that were answered, not one that threw.
    std::atomic<int> modificationStateQueries{0};
    // Any negative value means no failure. Some methods use up more than one call, because they
    // ask HasStream, which counts too: GetStreamIndices takes two, and so does
    // CreateImporterStream when it gets as far as making a source.
    std::atomic<int> callsUntilFailure{-1}; // the importer then throws

    void AddRef() noexcept override { ++mRefCount; }
    void Release() noexcept override;
    ORX::Result QueryInterface(const ORX::InterfaceID& inID, void** outInterface) noexcept override;

    ORX::UInt32 HasStream(const Guid& inMediaType) override;
    void GetImporterStream(MF::ISourceRef& outSource, const Guid& inMediaType, ORX::SInt32 inIndex) override;
    Guid GetImplementationID() override { return kImplementationID; }
    void GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex, ORX::SInt32& outVideoIndex) override;
    Text GetFilePath() override { return file.path; }
    Text GetActualMediaFilePath(ORX::UInt64) override { return {}; }
    Text GetTitle(ORX::UInt64) override;
    ORX::ImmutableString GetStationName() override { return mStation; }
    void GetModificationState(MF::BinaryData& outState) override;
    ORX::Result CreateImporterStream(const Guid& inMediaType, ORX::SInt32 inIndex, const MF::BinaryData&,
                                     const kelmediatypes::FrameRate&, const Text&, MF::ISourceRef& outSource) override;
    ORX::Result CloneWithImporterPrefs(Deprecated::IMediaInfoRef& outInfo, const MF::BinaryData&) override;
    bool Flag15() override { return false; }
    bool Flag16() override { return false; }
    bool Flag17() override { return false; }
    ORX::Result ChangeImporterSettings(const ORX::ORXUnknownRef&, MF::BinaryData&, PluginDependencyMap&,
                                       Text& outPath) override;
    bool IsCacheable() override { return file.isCacheable; }
    bool Flag20() override { return false; }
    void GetImporterData(MF::BinaryData& outData) override { outData.clear(); }
    Text GetImporterText() override { return {}; }
    bool IsFilePending() override { return false; }

    Guid GetFirstID() override { return {}; }
    Guid GetSecondID() override { return {}; }
    void ReleaseFile(const Text&, const MF::BinaryData&) override {}
    // Leaves file untouched. To play a file that changed on refresh, a test must change file as
    // well.
    ORX::Result RefreshFile(const Text&, const MF::BinaryData&, const PluginDependencyMap&) override
    {
        CountCall();
        return refreshResult;
    }
    ORX::Result DeleteFile(const Text& inPath, const MF::BinaryData&) override; // for real
    bool Flag10() override { return false; }

    // The logging getters read the optional without a check. They rely on QueryInterface, which
    // gives out this interface only while logging is present, so do not empty it while somebody
    // still holds the interface.
    bool GetLoggingFlag() override { return file.logging->flag; }
    kelmediatypes::TickTime GetStart() override { return file.logging->start; }
    kelmediatypes::TickTime GetAlternateStart() override { return file.logging->alternateStart; }
    Text GetLogComment() override { return file.logging->comment; }
    Text GetTapeName() override { return file.logging->tapeName; }
    Text GetAlternateTapeName() override { return file.logging->alternateTapeName; }
    bool IsDropFrame() override { return file.logging->isDropFrame; }
    bool UsesAlternateStart() override { return file.logging->usesAlternateStart; }

    void SetDependencies(const PluginDependencyMap& inDependencies, const MF::BinaryData& inPrefs) override;
    // An empty optional equals no ID, so a file that was not made from a sequence answers false
    // even for an all-zero one.
    bool RefersToSequence(const Guid& inUniqueID) override { return file.madeFromSequence == inUniqueID; }
    void SetStreamSettings(const MF::BinaryData&, ORX::UInt64, const kelmediatypes::TickTime&,
                           const kelmediatypes::FrameRate&, ORX::UInt64 inValue, bool inIsRatioOverridden,
                           const kelmediatypes::PixelAspectRatio& inRatio, kelmediatypes::TimeDisplay inVideoDisplay,
                           kelmediatypes::TimeDisplay inAudioDisplay, bool inCarriesPulldown) override
    {
        toldSettings = {inValue, inIsRatioOverridden ? std::optional(inRatio) : kNone, int(inVideoDisplay),
                        int(inAudioDisplay), inCarriesPulldown};
    }

private:
    // Comes first in the methods that can play a failing importer, before they record or change
    // anything. A new method that should be able to fail this way must call it too.
    void CountCall();

    // Starts at zero, so the first reference that takes the object brings it to one. Letting that
    // reference go deletes the object.
    std::atomic<ORX::UInt32> mRefCount{0};
    // Registered once for each info and given up in the destructor, so listeners can tell two
    // infos on one path apart.
    const ORX::ImmutableString mStation = ORX::StationRegistry::RegisterUniqueStation();
};
using TestMediaInfoRef = ORX::InterfaceRef<TestMediaInfo>;

TestMediaInfoRef MakeMediaInfo(const MediaFile& inFile = {}); // the provider finds it too
inline TestMediaInfoRef InfoOf(const Deprecated::IMediaRef& inMedia)
{
    // Dereferences the media, so it must not be null. It is meant for media whose info is a
    // TestMediaInfo.
    return TestMediaInfoRef(inMedia->GetMediaInfo());
}

// A video source that is its own information, as generated media need it.
Deprecated::IVideoSourceRef MakeGeneratedSource(const kelcore::UTF16String& inName, const VideoFormat& inFormat = {});

// The sound of a file whose conforming ends when the test says so.
class TestConformingSource final : public AudioSourceBase, public IAudioPreviewSource {
    // Start only notes that it runs; the conform is complete once a test sets isComplete or
    // something calls Render. The fields are plain, not atomic, so threads must not touch them at
    // the same time.
    ORX_OBJECT(TestConformingSource, AudioSourceBase, IAudioPreviewSource, TestConformingSource)
    ORX_INTERFACE_ID(TestConformingSource, "6f1f0a52-7c55-4f0e-9d0c-1b7a3e8c5d05")
    using AudioSourceBase::AudioSourceBase;

    bool IsComplete(bool) override { return isComplete; }
    ORX::Result GetStatus() override { return 0; }
    kelmediatypes::TickTime GetConformedTime() override { return conformedTime; }
    void PrepareForSave(const ORX::ConstString&, ORX::UInt32 inSaveTag) override { saveTag = inSaveTag; }
    kelcore::UTF16String GetFilePath() override { return u"/conformed/sound.pcm"; }
    void Render(const IRenderProgressRef&, const ORX::ImmutableString&) override { isComplete = true; }
    void Start(bool) override { isRunning = true; }
    void Stop() override
    {
        isRunning = false;
        // Called after isRunning is cleared, so the callback already sees a stopped source.
        if (onStop) onStop();
    }
    // This and RequestConform raise the same flag, and nothing here lowers it. A test that wants
    // to see a second request must reset it.
    void NoteRenderContext(const ORX::ImmutableString&) override { isAwaited = true; }
    ORX::UInt64 GetFileSize() override { return 0; }
    ORX::Result CopyTo(const kelcore::UTF16String&, const kelcore::UTF16String&) override { return 0; }
    void CompleteConform() override {}
    void RequestConform() override { isAwaited = true; }

    bool isComplete = false, isRunning = false, isAwaited = false;
    std::function<void()> onStop;
    // Not tied to isComplete: a test that plays progress sets both.
    kelmediatypes::TickTime conformedTime;
    ORX::UInt32 saveTag = 0;
};
using TestConformingSourceRef = ORX::InterfaceRef<TestConformingSource>;

// Opens the files that were described last under each path. Any other is not found.
class TestMediaProvider final : public IMediaInfoProvider {
    ORX_OBJECT(TestMediaProvider, IMediaInfoProvider)
public:
    // Reads script and correctedPrefs without a lock, so set them before another thread can ask.
    ORX::Result GetMediaInfo(kelcore::utility::Guid&, kelcore::UTF16String& ioFilePath, kelcore::UTF16String&,
                             MF::BinaryData&, PluginDependencyMap&, bool, const kelmediatypes::FrameRate&,
                             const kelmediatypes::PixelAspectRatio&, const ORX::ParamRect&,
                             const kelmediatypes::FrameRate&, Deprecated::IMediaInfoRef& outInfo) override;

    MF::BinaryData correctedPrefs; // what it makes of the importer's preferences, unless empty

    // Comes first, on any thread. It may change the path, answer a failure or throw.
    std::function<ORX::Result(kelcore::UTF16String& ioPath)> script;
    // Includes the requests that failed or whose script threw.
    std::atomic<int> askedCount{0};
};

// A started engine with a provider. At its end the files are forgotten.
class MediaHost {
public:
    // Installs the provider for the whole process, and the destructor removes whichever is
    // installed and forgets all files. Two hosts must therefore not overlap.
    MediaHost();
    ~MediaHost();
    MediaHost(const MediaHost&) = delete;
    MediaHost& operator=(const MediaHost&) = delete;

    const ORX::InterfaceRef<TestMediaProvider> provider = ORX::NewInstance<TestMediaProvider>();
};

// Plays the user-interface thread until the condition holds. False after a minute.
bool DeliverUntil(const std::function<bool()>& inIsDone);
// True for any state other than pending, so a relink that failed counts as finished. Check the
// state of the media afterwards.
bool AwaitRelink(const Deprecated::IMediaRef& inMedia);

} // namespace BE::Test
