#pragma once
#include <mutex>
#include <optional>

#include "AR/AudioSource.h"
#include "Audio/SilentRenderable.h"
#include "BE/Host/AudioPreview.h"
#include "BE/Media/IAudioStream.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Media/MediaStreamOld.h"

namespace BE {

// The sound of a media: what is known of it, and the host's source while it can be heard. As a file it stands for
// the conformed sound.
class AudioStream final : public MediaStreamOld,
                          public Deprecated::IAudioStream,
                          public SilentRenderable,
                          public Deprecated::IMediaFile,
                          public Stored<AudioStream> {
    ORX_OBJECT(AudioStream, Deprecated::IAudioStream, AudioStream, MediaStreamOld, SilentRenderable,
               Deprecated::IMediaFile, StoredObject)
    ORX_INTERFACE_ID(AudioStream, "2a1c8086-9eae-4300-816e-669868be4046")
    static constexpr StoredClass kClass{kAudioStreamClassID, "AudioStream", 5, 2};

    struct State {
        ORX::UInt32 sampleType = 0xFFFFFFFF;
        kelmediatypes::FrameRate frameRate;
        MF::AudioChannelType channelType = MF::kAudioChannelType_Mono;       // of the file
        MF::AudioChannelType channelTypeOfUser = MF::kAudioChannelType_None; // goes before that
        ORX::UInt32 codecType = 0;
        kelmediatypes::TickTime duration; // at the original rate
        ORX::SInt32 singleChannel = Deprecated::kAllAudioChannels;
        double speedOfPictures = 1.0;
        std::optional<double> speedOfUser; // goes before that
        bool isConformDeferred = false;    // a refresh of the file does not start it
        kelcore::UTF16String conformedPath;
        AR::IAudioSourceRef source;
        AR::IAudioWaveformSourceRef waveformSource;
    };

    static ORX::InterfaceRef<AudioStream> CreateInstance();
    void Serialize(Archive& ar) override;

    kelcore::utility::Guid GetMediaType() const override { return kMediaType_Audio; }
    MF::ISourceRef GetSourceRef() const override { return MF::ISourceRef(GetSource()); }
    kelmediatypes::TickTime GetDuration() const override { return ToPlayedTime(GetStoredDuration()); }
    Deprecated::IMediaStreamRef Clone() const override;
    bool IsFrameRateOverridden() const override { return GetSpeed() != 1.0; }
    kelmediatypes::FrameRate GetOverriddenFrameRate() const override;
    kelmediatypes::FrameRate GetOriginalFrameRate() const override { return Get(&State::frameRate); }
    IActionRef CreateOverrideFrameRateAction(bool inIsOverridden, const kelmediatypes::FrameRate& inRate) override;
    IActionRef CreateSetDurationAction(const kelmediatypes::TickTime& inDuration) override;
    kelmediatypes::TickTime ToPlayedTime(const kelmediatypes::TickTime& inTime) const override;
    void PreSave(PreProcessContext& ioContext) override;

    ORX::UInt32 GetCodecType() const override { return Get(&State::codecType); }
    ORX::UInt32 GetSampleType() const override { return Get(&State::sampleType); }
    MF::AudioChannelType GetChannelType() const override;
    kelmediatypes::FrameRate GetFrameRate() const override { return Get(&State::frameRate); }
    double GetSpeed() const override;
    AR::IAudioWaveformSourceRef GetWaveformSource() const override { return Get(&State::waveformSource); }
    void SetConformedAudioPath(const kelcore::UTF16String& inPath) override;
    IActionRef CreateSetChannelTypeAction(MF::AudioChannelType inChannelType) override;

    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    kelcore::UTF16String GetFilePath() override { return Get(&State::conformedPath); }
    kelcore::utility::Guid GetFirstID() override { return {}; }
    kelcore::utility::Guid GetSecondID() override { return {}; }
    void ReleaseFile(const kelcore::UTF16String& inPath, const MF::BinaryData&) override;
    ORX::Result RefreshFile(const kelcore::UTF16String& inPath, const MF::BinaryData&,
                            const PluginDependencyMap&) override;
    ORX::Result DeleteFile(const kelcore::UTF16String& inPath, const MF::BinaryData&) override;
    bool Flag10() override { return false; }

    // For the media and the edits. Only those of the edits, OverrideSpeed, SetChannelType and ChangeDuration, tell.
    void Initialize(const Deprecated::AudioStreamDescription& inDescription, ORX::SInt32 inSingleChannel);
    void CopyFrom(const AudioStream& inSource);
    void SetAudioSource(const AR::IAudioSourceRef& inSource, ORX::SInt32 inSingleChannel);
    void SetWaveformSource(const AR::IAudioWaveformSourceRef& inSource);
    void ReleaseSource();
    void FallSilent(const kelmediatypes::TickTime& inDurationOfPictures, ORX::SInt32 inSingleChannel);
    void LetGoOfFile(const MF::BinaryData& inPrefs) const; // another source will take the place of this one
    void SetConformDeferred(bool inIsDeferred) { Set(&State::isConformDeferred, inIsDeferred); }
    void StoreConformedAudioPath(const kelcore::UTF16String& inPath) { Set(&State::conformedPath, inPath); }
    void FollowPictures(); // unless the user gave the sound a rate of its own
    std::optional<double> GetSpeedOfUser() const { return Get(&State::speedOfUser); }
    void OverrideSpeed(std::optional<double> inSpeed);
    MF::AudioChannelType GetChannelTypeOfUser() const { return Get(&State::channelTypeOfUser); }
    void SetChannelType(MF::AudioChannelType inChannelType);
    void ForgetChannelType() { Set(&State::channelTypeOfUser, MF::kAudioChannelType_None); }
    kelmediatypes::TickTime GetStoredDuration() const { return Get(&State::duration); }
    void ChangeDuration(const kelmediatypes::TickTime& inDuration);
    State GetState() const;
    void SetState(State inState);

    // The source while it has sound left to conform, else empty.
    IAudioPreviewSourceRef GetUnfinishedConform() const;
    void StartConform() const;

private:
    void TellSpeed() const;
    AR::IAudioSourceRef GetSource() const { return Get(&State::source); }

    template <class T> T Get(T State::* inField) const
    {
        const std::lock_guard lock(mLock);
        return mState.*inField;
    }
    // The old value goes after the lock: it may be the last reference to an object of the host.
    template <class T> void Set(T State::* inField, std::type_identity_t<T> inValue)
    {
        const std::lock_guard lock(mLock);
        std::swap(mState.*inField, inValue);
    }

    mutable std::mutex mLock; // render threads read while the media goes online or offline
    State mState;
};
using AudioStreamRef = ORX::InterfaceRef<AudioStream>;

} // namespace BE
