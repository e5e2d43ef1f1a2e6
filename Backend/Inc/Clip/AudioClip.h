#pragma once
#include <mutex>
#include <optional>

#include "AR/AudioWaveform.h"
#include "BE/Audio/IAudioRenderable.h"
#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IChildClip.h"
#include "Clip/Clip.h"
#include "Clip/IMasterClipPrivate.h"
#include "Clip/SecondaryContent.h"

namespace BE {

class AudioClip;
using AudioClipRef = ORX::InterfaceRef<AudioClip>;

// A clip of sound. Each of its channels may come from another content.
class AudioClip final : public IAudioClip,
                        public IAudioRenderable,
                        public AR::IAudioWaveformGenerator,
                        public Stored<AudioClip>,
                        public Clip {
    ORX_BROKERED_OBJECT(AudioClip, Clip, IAudioClip, IAudioRenderable, AR::IAudioWaveformGenerator, StoredObject,
                        AudioClip)
    ORX_INTERFACE_ID(AudioClip, "d84a6c31-f2b7-4e95-8063-a19b5e7c20df")
    using Time = kelmediatypes::TickTime;
    static constexpr StoredClass kClass{kAudioClipClassID, "AudioClip", 7, 1};

    // With the channels of the content.
    static AudioClipRef Create(const IAudioRenderableRef& inContent, const kelmediatypes::FrameRate& inFrameRate);
    // A copy that plays all channels of another content, in the same range and way.
    AudioClipRef CloneFor(const IContentRef& inContent);

    kelcore::utility::Guid GetMediaType() const override { return MF::kMediaType_Audio; }
    kelmediatypes::FrameRate GetFrameRate() const override { return Clip::GetFrameRate(); }
    double GetEffectiveSpeed() const override;
    float GetGain() const override { return mGain; }
    IActionRef CreateSetGainAction(float inGain) override;
    void SetGain(float inGain);
    void SetSecondaryIndex(ORX::UInt64 inIndex) override;
    ORX::UInt64 GetSecondaryIndex() const override { return mSecondaryIndex; }

    std::vector<IContentRef> ListContents() const override;
    ORX::UInt64 GetChannelCount() const { return mSecondaryContent.size(); }
    std::vector<ChannelSource> GetChannels() const;
    void ChangeChannels(const std::vector<ChannelSource>& inChannels); // announces the change
    MF::AudioChannelType GetChannelType() const override;
    void SetChannelType(MF::AudioChannelType inType) override;
    ChannelSource GetChannelSource(ORX::UInt64 inClipChannel) const; // which the content may not have for now
    void GetSecondaryContent(IContentRef& outContent, ORX::UInt64 inClipChannel,
                             ORX::UInt64& outChannelIndex) const override;
    IActionRef CreateAssignSecondaryContentAction(const IContentRef& inContent, ORX::UInt64 inChannelIndex,
                                                  ORX::UInt64 inChannelToReplace) override;
    void AssignSecondaryContent(const IContentRef& inContent, ORX::UInt64 inChannelIndex,
                                ORX::UInt64 inChannelToReplace); // announces the change

    // For the owners of the clip, who keep its channels in line with their contents.
    void ResetSecondaryContents(); // the channels of its own content
    void SyncChannelsToContent();  // the same when their number has changed, in answer to an edit
    bool CanRemapSecondaryContents(const ContentIndexMap& inMap) const;
    struct FollowContentsAction;
    bool CollapseMonoAsStereo();                          // whether two channels with one source became one
    bool BorrowsFrom(const IContentRef& inContent) const; // a channel plays it, though it is not the clip's own
    bool TakeContentChange() { return mHasContentChanged.exchange(false); } // whether there was one since the last call

    void GetFrameRate(kelmediatypes::FrameRate& outRate) const override { outRate = GetFrameRate(); }
    ORX::UInt32 GetDelay() const override { return 0; }
    void GetName(kelcore::UTF16String& outName) override { outName.clear(); }
    void GatherSequenceReferences(NestedSequences& ioSequences) override;
    ORX::UInt32 CountPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                                     CountedSequences& ioCounted) override;
    void RenderPendingPreviews(PreviewMode inMode, const NestedSequences& inSequences,
                               const IRenderProgressRef& inProgress) override;
    ORX::UInt64 GetPreviewFilesSize(NestedSequences& ioSequences) override;
    ORX::Result CopyPreviewFiles(NestedSequences& ioSequences, const kelcore::UTF16String& inFolder) override;
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioGeneratorRef& outGenerator) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    // Whether this one plays on when it comes in after so much of the other. It may be louder.
    bool GoesOnFrom(AudioClip& inBefore, const Time& inPlayed);

    float ComputePeakAmplitude(const IProgressRef& inProgress) override;
    void RequestConformedAudio() override;

    void CreateWaveformBuffer(AR::IAudioWaveformBufferRef& outBuffer, ORX::UInt64 inEntryCount,
                              ORX::UInt64 inCreationValue) override;
    void RequestWaveform(const Time& inStart, const Time& inEnd, const AR::IAudioWaveformBufferRef& inBuffer) override;
    void RequestWaveform(const Time& inStart, const Time& inEnd, const AR::IAudioWaveformBufferRef& inBuffer,
                         const AR::IAudioWaveformWaitableGateHolderRef& inGate) override;
    ORX::Result GenerateWaveform(const Time& inStart, const Time& inEnd, ORX::UInt64 inEntryCount,
                                 const AR::IAudioWaveformBufferRef& inBuffer, bool inFlag,
                                 const AR::IAudioWaveformWaitableGateHolderRef& inGate, Time& outReadUntil) override;
    void Reserved() override {}

    void OnChildMessage(const ORX::Message& inMessage) override;
    void Serialize(Archive& ar) override;

private:
    // A content, and which of its channels each of the clip's that it feeds plays. It is empty for the silent ones.
    struct Feed {
        IContentRef content;
        std::map<ORX::UInt64, ORX::UInt64> channels;
    };
    std::vector<Feed> GetFeeds() const; // in the order of their first channels; for any thread
    static bool IsMonoAsStereo(const std::vector<Feed>& inFeeds);
    IAudioRenderableRef GetRenderableContent() const { return IAudioRenderableRef(GetContent()); }

    struct Cut { // in which the pieces of a clip differ
        float gain = 0;
        Time in = {}, out = {};
    };
    AudioHashAccumulator CollectRenderHash(const Cut& inCut, bool inForce);
    std::optional<float> ScanPeak(const IProgressRef& inProgress);

    struct MissingSound;
    struct Sketch;
    Sketch MakeSketch() const;
    ORX::Result DrawWaveform(const Time& inStart, const Time& inEnd, ORX::UInt64 inEntryCount,
                             const AR::IAudioWaveformBufferRef& inBuffer, bool inFlag,
                             const AR::IAudioWaveformWaitableGateHolderRef& inGate,
                             std::optional<MissingSound>& outMissing);

    IClipRef CreateCopy(bool inCloneContent, bool inContentFlag) const override;
    void DropCaches() override;
    std::vector<ChannelSource> ListOwnChannels() const;
    void SetChannels(std::vector<ChannelSource> inChannels);
    void SerializeChannels(Archive& ar);

    std::vector<ChannelSource> mSecondaryContent;
    std::vector<SecondaryContentRef> mReadRecords; // until all of the file is there
    ORX::UInt64 mSecondaryIndex = 0;
    float mGain = 1.0f;
    std::atomic<ORX::UInt32> mWaveformsUnderWay{0};
    std::atomic<bool> mHasContentChanged{false};

    mutable std::mutex mLock; // for changing the channels, for reading them on other threads, and for the peak
    std::optional<float> mPeak;
    ORX::UInt32 mChangeCount = 0;
};

using ChangeChannelsAction = SetAction<&AudioClip::GetChannels, &AudioClip::ChangeChannels>;

// Lets the channels of cuts play other contents, and leaves it to those to tell of it. Undo and redo give each cut back
// what it had. One that an older edit has changed in between follows anew.
struct AudioClip::FollowContentsAction {
    std::vector<AudioClipRef> mCuts;
    std::function<ChannelSource(const ChannelSource&)> mFindAgain;
    std::vector<std::vector<ChannelSource>> mOldChannels = {}, mNewChannels = {};

    void Do();
    void Undo();
};

} // namespace BE
