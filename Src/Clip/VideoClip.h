#pragma once
#include <mutex>

#include "BE/Clip/IVideoClip.h"
#include "Clip/Clip.h"
#include "Content/VideoSegmentsImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "MF/Cutlist.h"

namespace BE {

class VideoClip;
using VideoClipRef = ORX::InterfaceRef<VideoClip>;

// A clip of pictures. It keeps the renderer's cut list until it changes.
class VideoClip final : public Clip,
                        public IVideoClip,
                        public VideoSegmentsImpl,
                        public MF::IRenderableCutlistProvider,
                        public Stored<VideoClip> {
    ORX_BROKERED_OBJECT(VideoClip, Clip, IVideoClip, VideoSegmentsImpl, MF::IRenderableCutlistProvider, StoredObject,
                        VideoClip)
    ORX_INTERFACE_ID(VideoClip, "80c5e7d9-1b36-4f42-97ad-e4620b8f3c15")
    static constexpr StoredClass kClass{kVideoClipClassID, "VideoClip", 7, 5};

    static VideoClipRef Create(const IVideoSegmentsRef& inContent, const kelmediatypes::FrameRate& inFrameRate);

    kelcore::utility::Guid GetMediaType() const override { return MF::kMediaType_Video; }
    kelmediatypes::FrameRate GetFrameRate() const override { return Clip::GetFrameRate(); }
    ORX::ParamRect GetFrameRect() const override { return GetPictures()->GetFrameRect(); }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override
    {
        return GetPictures()->GetPixelAspectRatio();
    }
    kelmediatypes::FieldType GetFieldType() const override { return GetPictures()->GetFieldType(); }

    Time GetPosterFrame() const override { return NativeToClipTime(mSettings.posterFrame); }
    ORX::UInt32 GetFrameHold() const override { return mSettings.frameHold; }
    bool GetHoldFilters() const override { return mSettings.holdFilters; }
    bool GetDeinterlaceOnHold() const override { return mSettings.deinterlaceOnHold; }
    bool GetReverseFieldDominance() const override { return mSettings.reverseFieldDominance; }
    ORX::UInt32 GetFieldProcessing() const override { return mSettings.fieldProcessing; }
    bool GetFrameBlend() const override { return mSettings.frameBlend; }
    bool GetScaleToFrameSize() const override { return mSettings.scaleToFrameSize; }

    IActionRef CreateSetPosterFrameAction(const Time& inTime) override;
    IActionRef CreateSetFrameHoldAction(ORX::UInt32 inCode) override;
    IActionRef CreateSetHoldFiltersAction(bool inIsOn) override;
    IActionRef CreateSetDeinterlaceOnHoldAction(bool inIsOn) override;
    IActionRef CreateSetReverseFieldDominanceAction(bool inIsOn) override;
    IActionRef CreateSetFieldProcessingAction(ORX::UInt32 inCode) override;
    IActionRef CreateSetFrameBlendAction(bool inIsOn) override;
    IActionRef CreateSetScaleToFrameSizeAction(bool inIsOn) override;
    void SetFrameBlend(bool inIsOn) { Set(&Settings::frameBlend, inIsOn); }
    Time GetNativePosterFrame() const { return mSettings.posterFrame; }
    void RestorePosterFrame(const Time& inNativeTime) { mSettings.posterFrame = inNativeTime; } // without a message

    MF::IRenderableCutlistRef GetRenderableCutlist(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) override;

    void OffsetMarks(const Time& inNativeOffset) override;
    void NotifyClipChanged() override;
    ORX::ORXUnknownRef GetSelfReference() override { return Clip::GetSelfReference(); }
    void Serialize(Archive& ar) override;

private:
    struct Settings {
        Time posterFrame; // native
        ORX::UInt32 frameHold = 0, fieldProcessing = 0;
        bool holdFilters = false, deinterlaceOnHold = false, reverseFieldDominance = false;
        bool frameBlend = false, scaleToFrameSize = false;
    };
    template <class Value> struct SetSettingAction;
    struct SetPosterFrameAction;

    template <class Value> void Set(Value Settings::* inSetting, Value inValue)
    {
        mSettings.*inSetting = inValue;
        NotifyClipChanged();
    }
    void SetNativePosterFrame(const Time& inTime);
    IVideoSegmentsRef GetPictures() const { return IVideoSegmentsRef(GetContent()); }
    IClipRef CreateCopy(bool inCloneContent, bool inContentFlag) const override;
    void DropCaches() override;

    Settings mSettings;
    std::mutex mCutlistLock; // nothing is called or released under it
    MF::IRenderableCutlistRef mCutlist;
    ORX::UInt32 mChangeCount = 0;
};

} // namespace BE
