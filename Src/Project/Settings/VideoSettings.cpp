/*
 * Stores and copies frame rate, frame size, pixel aspect ratio and bit depth choice, and brings
 * the ratios of older archives up to date as they are read.
 */
#include "Project/Settings/VideoSettings.h"

#include "MF/PixelAspect.h"
#include "kelcore/Contract.h"

namespace BE {

// What the oldest files took for the ratios of DV.
static kelmediatypes::PixelAspectRatio FromOldestForm(const kelmediatypes::PixelAspectRatio& inRatio)
{
    using namespace kelmediatypes;
    // Only these two exact ratios are replaced: 948/1000 becomes the DV NTSC constant and
    // 1896/1000 the wide one. Others pass unchanged.
    if (inRatio == PixelAspectRatio(948, 1000)) return kPixelAspectRatio_DVNTSC;
    return inRatio == PixelAspectRatio(1896, 1000) ? kPixelAspectRatio_DVNTSCWide : inRatio;
}

void VideoSettings::Serialize(Archive& ar)
{
    if (ar.Version() < 6) throw exIncomingObjectVersionTooOld("VideoSettingsImpl", ar.Version());
    ar.Value("FrameRate", mFrameRate);
    ar.Value("FrameSize", mFrameSize);
    ar.Value("PixelAspectRatio", mPixelAspectRatio);
    if (ar.Version() >= 8) ar.Value("MaximumBitDepth", mMaximumBitDepth);
    // The order counts: a version 6 ratio is first replaced here, and the result then goes through
    // the correction for everything below version 9.
    if (ar.Version() < 7) mPixelAspectRatio = FromOldestForm(mPixelAspectRatio);
    if (ar.Version() < 9) mPixelAspectRatio = MF::CorrectedPixelAspectRatio(mPixelAspectRatio);
}

void VideoSettings::CopyFrom(const IVideoSettingsRef& inVideoSettings)
{
    KEL_REQUIRE(inVideoSettings != NULL);
    mFrameRate = inVideoSettings->GetFrameRate();
    mFrameSize = inVideoSettings->GetFrameSize();
    mPixelAspectRatio = inVideoSettings->GetPixelAspectRatio();
    mMaximumBitDepth = inVideoSettings->GetMaximumBitDepth();
}

} // namespace BE
