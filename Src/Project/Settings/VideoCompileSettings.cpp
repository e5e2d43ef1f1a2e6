/*
 * Stores, checks and copies the settings by which video is compiled. Serialize handles reading and
 * writing with the same calls, and asks the archive's version before it touches a value that came
 * later. CopyFrom takes the values through the getters of the interface, so the source can be
 * another implementation. A new member has to be added to both, with a version test in Serialize.
 */
#include "Project/Settings/VideoCompileSettings.h"

#include <algorithm>

#include "Project/Settings/OwnPart.h"
#include "kelcore/Contract.h"

namespace BE {

// DV for the television of the user's country.
FourCC VideoCompileSettings::GetDefaultCompressor()
{
    // Whole language strings are compared, so both language and country must match: de_DE gives
    // dsvp, while en_US is not in the list and gives dsvn.
    constexpr std::u16string_view kPALLanguages[] = {u"de_DE", u"fr_FR", u"it_IT", u"es_ES", u"nl_NL", u"sv_SE"};
    return MakeFourCC(std::ranges::count(kPALLanguages, ORX::GetLanguageString()) > 0 ? "dsvp" : "dsvn");
}

void VideoCompileSettings::Serialize(Archive& ar)
{
    // Version 3 is the oldest form that can be read. Throwing before the first value keeps the
    // object as it was.
    if (ar.Version() < 3) throw exIncomingObjectVersionTooOld("VideoCompileSettingsImpl", ar.Version());
    SerializeOwnPart(ar, "VideoSettings", mVideoSettings);
    if (ar.Version() >= 7) ar.Value("VideoCompilerClassIDFourCC", mVideoCompilerClassIDFourCC);
    ar.Value("VideoFileTypeFourCC", mVideoFileTypeFourCC);
    ar.Value("Compressor", mCompressor);
    ar.Value("Depth", mDepth);
    ar.Value("CodecPrivateData", mCodecPrivateData);
    ar.Value("Aspect43", mAspect43);
    ar.Value("Quality", mQuality);
    ar.Value("UseDataRate", mUseDataRate);
    ar.Value("DataRate", mDataRate);
    ar.Value("ForceRecompress", mForceRecompress);
    ar.Value("ForceRecompressValue", mForceRecompressValue);
    ar.Value("Deinterlace", mDeinterlace);
    ar.Value("IgnoreVideoFilters", mIgnoreVideoFilters);
    ar.Value("OptimizeStills", mOptimizeStills);
    ar.Value("FramesAtMarkers", mFramesAtMarkers);
    ar.Value("RealTimePreview", mRealTimePreview);
    ar.Value("VideoFieldType", mVideoFieldType);
    ar.Value("DoKeyframeEveryNFrames", mDoKeyframeEveryNFrames);
    ar.Value("DoKeyframeEveryNFramesValue", mDoKeyframeEveryNFramesValue);
    ar.Value("AddKeyframesAtMarkers", mAddKeyframesAtMarkers);
    ar.Value("AddKeyframesAtEdits", mAddKeyframesAtEdits);
    // Versions below 8 lack this value and those below 9 the next. A version 8 archive thus sets
    // the relative frame size but leaves the render depth alone.
    if (ar.Version() >= 8) ar.Value("RelativeFrameSize", mRelativeFrameSize);
    if (ar.Version() >= 9) ar.Value("RenderDepth", mRenderDepth);
}

void VideoCompileSettings::SetVideoSettings(const IVideoSettingsRef& inVideoSettings)
{
    // CopyFrom calls through mVideoSettings without testing it, so it must never become null.
    KEL_REQUIRE(inVideoSettings != NULL);
    mVideoSettings = inVideoSettings;
}

void VideoCompileSettings::SetVideoFieldType(kelmediatypes::FieldType inVideoFieldType)
{
    KEL_REQUIRE(inVideoFieldType != kelmediatypes::kFieldType_Invalid);
    mVideoFieldType = inVideoFieldType;
}

void VideoCompileSettings::CopyFrom(const IVideoCompileSettingsRef& inVideoCompileSettings)
{
    KEL_REQUIRE(inVideoCompileSettings != NULL);
    // Copies into the video settings already held. Taking over the reference instead would make
    // both objects share one part, and a later change to either would show in both.
    mVideoSettings->CopyFrom(inVideoCompileSettings->GetVideoSettings());
    mVideoCompilerClassIDFourCC = inVideoCompileSettings->GetVideoCompilerClassIDFourCC();
    mVideoFileTypeFourCC = inVideoCompileSettings->GetVideoFileTypeFourCC();
    mCompressor = inVideoCompileSettings->GetCompressor();
    mDepth = inVideoCompileSettings->GetDepth();
    mRenderDepth = inVideoCompileSettings->GetRenderDepth();
    mCodecPrivateData = inVideoCompileSettings->GetCodecPrivateData();
    mAspect43 = inVideoCompileSettings->GetAspect43();
    mQuality = inVideoCompileSettings->GetQuality();
    mUseDataRate = inVideoCompileSettings->GetUseDataRate();
    mDataRate = inVideoCompileSettings->GetDataRate();
    mForceRecompress = inVideoCompileSettings->GetForceRecompress();
    mForceRecompressValue = inVideoCompileSettings->GetForceRecompressValue();
    mDeinterlace = inVideoCompileSettings->GetDeinterlace();
    mIgnoreVideoFilters = inVideoCompileSettings->GetIgnoreVideoFilters();
    mOptimizeStills = inVideoCompileSettings->GetOptimizeStills();
    mFramesAtMarkers = inVideoCompileSettings->GetFramesAtMarkers();
    mRealTimePreview = inVideoCompileSettings->GetRealTimePreview();
    mVideoFieldType = inVideoCompileSettings->GetVideoFieldType();
    mDoKeyframeEveryNFrames = inVideoCompileSettings->GetDoKeyframeEveryNFrames();
    mDoKeyframeEveryNFramesValue = inVideoCompileSettings->GetDoKeyframeEveryNFramesValue();
    mAddKeyframesAtMarkers = inVideoCompileSettings->GetAddKeyframesAtMarkers();
    mAddKeyframesAtEdits = inVideoCompileSettings->GetAddKeyframesAtEdits();
    mRelativeFrameSize = inVideoCompileSettings->GetRelativeFrameSize();
}

} // namespace BE
