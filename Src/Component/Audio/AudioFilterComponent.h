/*
 * Declares the effect component, which is live or offline according to whether mFilter is set.
 * Offline it keeps match name, index, opaque data and parameters, enough to be saved again or
 * bound later through BindFilter or PostLoad. GetPresetCount and GetDelay then answer 0 and
 * QueryFilter false, while GetPresetName, ApplyPreset and CreateApplyPresetAction go straight to
 * the plug-in and need one.
 */
#pragma once
#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IAudioProcessor.h"
#include "Component/AudioComponentImpl.h"
#include "Component/PluginData.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

// An audio effect of the host. Its first parameter is "Bypass"; those of the plug-in follow, each from 0 to 1.
class AudioFilterComponent final : public IAudioFilterComponent,
                                   public IAudioProcessor,
                                   public Stored<AudioFilterComponent>,
                                   public AudioComponentImpl {
    ORX_OBJECT(AudioFilterComponent, IAudioFilterComponent, IAudioProcessor, StoredObject, AudioComponentImpl)
public:
    using Ref = ORX::InterfaceRef<AudioFilterComponent>;
    static constexpr StoredClass kClass{kAudioFilterClassID, "AudioFilterComponent", 2, 2};

    static Ref Create(const AR::IAudioFilterRef& inFilter, ORX::SInt32 inFilterIndex,
                      MF::AudioChannelType inChannelType, const kelmediatypes::FrameRate& inFrameRate);
    static Ref CreateOffline(const ORX::ImmutableString& inMatchName, ORX::SInt32 inFilterIndex,
                             MF::AudioChannelType inChannelType, const kelmediatypes::FrameRate& inFrameRate,
                             const std::vector<OfflineComponentParam>& inParams);
    ~AudioFilterComponent() override;

    // Whether a component is the host's volume of a clip, and changes nothing.
    static bool IsNeutralVolume(const IComponentRef& inComponent);

    // Names, units and bounds then follow the plug-in; values and keyframes stay. Parameters that it has got since join
    // them.
    void BindFilter(const AR::IAudioFilterRef& inAudioFilter);

    AR::IAudioFilterRef GetFilter() const override { return mFilter; }
    ORX::ImmutableString GetMatchName() const override { return mFilterMatchName; }
    ORX::SInt32 GetFilterIndex() const override { return mFilterIndex; }
    bool QueryFilter(ORX::UInt32 inQuery) const override { return mFilter && mFilter->QueryFilter(inQuery); }
    MF::AudioChannelType GetChannelType() const override { return AudioComponentImpl::GetChannelType(); }
    kelmediatypes::FrameRate GetFrameRate() const override { return AudioComponentImpl::GetFrameRate(); }
    bool IsOffline() const override { return !mFilter; }
    kelcore::UTF16String GetDisplayName() const override;

    ORX::UInt32 GetPresetCount() const override { return mFilter ? mFilter->GetPresetCount() : 0; }
    ORX::UInt32 GetPreset() const override { return mPreset; }
    // Only records the number that Serialize stores; the plug-in is not told.
    void SetPreset(ORX::UInt32 inPreset) override { mPreset = inPreset; }
    kelcore::UTF16String GetPresetName(ORX::UInt32 inPreset) const override;
    std::vector<kelcore::UTF16String> GetPresetNames() const override;
    // Goes to the plug-in alone and leaves mPreset as it is.
    void ApplyPreset(ORX::UInt32 inPreset) override { mFilter->SelectPreset(inPreset, true); }
    // The plug-in selects the preset at once, because only then does it tell the values.
    IActionRef CreateApplyPresetAction(const Time& inTime, ORX::UInt32 inPreset, bool inAlwaysAddKeyframes) override;

    ORX::UInt32 GetDelay() override { return mFilter ? mFilter->GetDelay() : 0; }
    ORX::Result CreateRenderer(const AR::IAudioRenderContextRef& inContext,
                               AR::IAudioProcessorRef& outProcessor) override;
    void AppendToRenderHash(AudioHashAccumulator& ioHash, bool inForce) override;

    IComponentRef Clone() override { return CreateCopy(); }
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    // A live original binds the copy to a clone of its plug-in, not to the same instance.
    Ref CreateCopy();
    void DetachFilter();
    bool CanBind(AR::IAudioFilter& inFilter) const;
    void AddMissingParams();
    bool IsInverted(ORX::UInt32 inPluginParam) const;
    // To be called again whenever a plug-in has been set or parameters have been added, as the
    // plug-in receives the list as a whole.
    void HandControlsToFilter() const;
    MF::BinaryData GetOpaqueData();

    // Says which plug-in belongs here: BindFilter accepts no other name, and PostLoad searches by
    // it.
    ORX::ImmutableString mFilterMatchName;
    // Counts from 0; a negative index leaves the "Effect" number out of the display name.
    ORX::SInt32 mFilterIndex = kNoFilterIndex;
    // The plug-in's own data, kept for the time without it and handed over on binding.
    PluginData mOpaqueData;
    ORX::UInt32 mPreset = 0;
    // Null while offline. Create and BindFilter set it, DetachFilter empties it.
    AR::IAudioFilterRef mFilter;
};

} // namespace BE
