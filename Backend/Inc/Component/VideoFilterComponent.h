#pragma once
#include <mutex>

#include "BE/Component/ComponentFactory.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "Component/Component.h"
#include "Component/IVideoFilterComponentPrivate.h"
#include "Component/PluginData.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "Utils/StoredDependencies.h"

namespace BE {

class VideoFilterComponent;
using VideoFilterComponentRef = ORX::InterfaceRef<VideoFilterComponent>;

// An effect of a plug-in. The plug-in defines the parameters; a document keeps them, and the plug-in's own data, while
// the plug-in is missing. After a load the effect looks for its plug-in by the match name.
class VideoFilterComponent final : public IVideoFilterComponent,
                                   public IVideoFilterComponentPrivate,
                                   public Component,
                                   public Stored<VideoFilterComponent> {
    ORX_OBJECT(VideoFilterComponent, IVideoFilterComponent, IVideoFilterComponentPrivate, StoredObject, Component,
               VideoFilterComponent)
    ORX_INTERFACE_ID(VideoFilterComponent, "96c4554a-50a7-48d5-881d-061fff6ddf5c")
    static constexpr StoredClass kClass{kVideoFilterComponentClassID, "VideoFilterComponent", 7, 3};

    static VideoFilterComponentRef CreateFromFilter(const IVideoFilterRef& inFilter);
    static VideoFilterComponentRef CreateOffline(const ORX::ImmutableString& inMatchName, ORX::SInt32 inVideoFilterType,
                                                 const std::vector<OfflineComponentParam>& inParams);
    VideoFilterComponent() = default;
    ~VideoFilterComponent() override;

    IVideoFilterRef GetVideoFilter() const override { return mFilter; }
    ORX::ImmutableString GetMatchName() const override { return mMatchName; }
    ORX::SInt32 GetVideoFilterType() const override { return mVideoFilterType; }
    void GetParamLightCopies(ParamList& ioParams) override;
    void CollectTrackReferences(std::set<ORX::UInt64>& ioTracks) const;

    ISequenceRef GetSequence() const override { return ISequenceRef(ORX::LockedWeakReference(mSequence)); }
    void SetSequence(const ISequenceRef& inSequence, bool inNotify);
    void SetSequenceID(ORX::UInt32 inID) { mSequenceID = inID; } // PostLoad finds the sequence
    IActionRef CreateSetSequenceAction(const ISequenceRef& inSequence) override;

    IClipTrackItemRef GetClipTrackItem() const;
    void SetClipTrackItem(const IClipTrackItemRef& inClipTrackItem) override;
    IActionRef CreateSetClipTrackItemAction(const IClipTrackItemRef& inClipTrackItem) override;

    kelcore::utility::Guid GetMediaType() const override;
    bool IsOffline() const override { return !mFilter; }
    bool QueryFilterFlag(ORX::UInt32 inFlag) const override { return mFilter && mFilter->QueryFilterFlag(inFlag); }
    void SetPrivateData(const MF::BinaryData& inData) override;
    bool HasOnlyValues() override { return Component::HasOnlyValues() && GetPrivateData().empty(); }
    IComponentRef Clone() override;

    void SetParams(const ParamList& inParams) override;
    void NotifyParamChanged(const IComponentParamRef& inParam) override;

    // There is one preset: the default values.
    ORX::UInt32 GetPresetCount() const override { return 1; }
    IActionRef CreateApplyPresetAction(const Time& inTime, ORX::UInt32 inPreset, bool inAlwaysAddKeyframes) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

    // Makes an offline effect live. Its parameters stay as far as the plug-in still has them. A match name that is not
    // empty replaces the one that it has.
    void BindVideoFilter(const IVideoFilterRef& inFilter, const ORX::ImmutableString& inNewMatchName);

private:
    void AttachFilter(const IVideoFilterRef& inFilter);
    void FindVideoFilter(const IProjectLoadSupportRef& inLoadSupport, const PostProcessContext& inContext);
    bool FindVideoFilterByName(const IProjectLoadSupportRef& inLoadSupport);
    bool FindVideoFilterByAlias(const IProjectLoadSupportRef& inLoadSupport);

    MF::BinaryData GetPrivateData();
    void SerializePrivateData(Archive& ar);
    void ConvertLegacyPoints();

    ORX::ImmutableString mMatchName;
    ORX::SInt32 mVideoFilterType = 0;
    IVideoFilterRef mFilter; // empty while offline
    ORX::WeakReference mSequence;
    ORX::UInt32 mSequenceID = 0; // of a file, until PostLoad

    PluginData mPrivateData;
    StoredDependencies mDependencies;

    std::mutex mLightCopiesLock; // renderers ask while parameters are edited
    ParamList mLightCopies;      // some may be out of date
};

} // namespace BE
