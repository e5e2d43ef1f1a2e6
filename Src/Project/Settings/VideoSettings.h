/*
 * Describes the picture of a video: rate, frame, pixel shape and bit depth choice. Values are
 * assigned as given, and Serialize and CopyFrom treat the four as a set.
 */
#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IVideoSettings.h"
#include "Core/Stored.h"

namespace BE {

class VideoSettings final : public IVideoSettings, public Stored<VideoSettings> {
    ORX_OBJECT(VideoSettings, IVideoSettings, StoredObject)
public:
    // Ratios stored below version 9 are corrected on reading, so this number also marks those that
    // need no correction.
    static constexpr StoredClass kClass{kVideoSettingsClassID, "VideoSettings", 9};
    void Serialize(Archive& ar) override;

    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    void SetFrameRate(const kelmediatypes::FrameRate& inRate) override { mFrameRate = inRate; }
    ORX::ParamRect GetFrameSize() const override { return mFrameSize; }
    void SetFrameSize(const ORX::ParamRect& inRect) override { mFrameSize = inRect; }
    kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const override { return mPixelAspectRatio; }
    void SetPixelAspectRatio(const kelmediatypes::PixelAspectRatio& inRatio) override { mPixelAspectRatio = inRatio; }
    bool GetMaximumBitDepth() const override { return mMaximumBitDepth; }
    void SetMaximumBitDepth(bool inValue) override { mMaximumBitDepth = inValue; }

    void CopyFrom(const IVideoSettingsRef& inVideoSettings) override;

private:
    // The first three defaults belong together as DV NTSC, 720 by 480; change them as a group.
    kelmediatypes::FrameRate mFrameRate = kelmediatypes::kFrameRate_VideoNTSC;
    ORX::ParamRect mFrameSize{0, 0, 720, 480};
    kelmediatypes::PixelAspectRatio mPixelAspectRatio = kelmediatypes::kPixelAspectRatio_DVNTSC;
    // Archives older than version 8 do not touch this.
    bool mMaximumBitDepth = false;
};

} // namespace BE
