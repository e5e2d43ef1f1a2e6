#pragma once
#include "BE/Host/ProjectLoadSupport.h"
#include "MF/PixelAspect.h"

namespace BE {

// For a ratio from an old project. The host decides, and hears of it when that made a difference.
inline void CorrectOldPixelAspectRatio(kelmediatypes::PixelAspectRatio& ioRatio, IProjectLoadSupport& inLoadSupport)
{
    if (!inLoadSupport.CorrectsPixelAspectRatios()) return;
    const auto old = std::exchange(ioRatio, MF::CorrectedPixelAspectRatio(ioRatio));
    if (ioRatio != old) inLoadSupport.GetProjectLoadStatus()->NotePixelAspectCorrected();
}

} // namespace BE
