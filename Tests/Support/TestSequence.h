#pragma once
#include "BE/Host/AudioPreview.h"
#include "BE/Sequence/SequenceFactory.h"
#include "BE/Video/IVideoPreviewCompileSettings.h"

namespace BE::Test {

// 720 by 576 at 25 frames with stereo at 48 kHz, and no tracks yet.
inline ISequenceRef MakeSequence(const Deprecated::ISourceFactoryRef& inSourceFactory = {})
{
    return SequenceFactory::CreateSequence(
        u"Sequence", kelmediatypes::kFrameRate_VideoPAL, {0, 0, 720, 576}, kelmediatypes::kPixelAspectRatio_Square, {},
        kelmediatypes::kFrameRate_Audio48000, MF::kAudioChannelType_Stereo, inSourceFactory, {}, false);
}

} // namespace BE::Test
