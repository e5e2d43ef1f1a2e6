#pragma once
#include "BE/Editing.h"

namespace Recipes {

// Which time of its footage, or of its nested sequence, a clip shows or plays at a time of its sequence.
kelmediatypes::TickTime GetSourceTime(const BE::IClipTrackItemRef& inClip, const kelmediatypes::TickTime& inTime);

// The way back: when the clip comes to a time of its source. For a frozen picture this is the start of the freeze. What
// lies before the clip has its start, and what lies behind it its end. Not for a clip that plays backwards.
kelmediatypes::TickTime FindTime(const BE::ITrackItemRef& inClip, const kelmediatypes::TickTime& inSourceTime);

// From the time since the clip began to that of its source. During an edit only a copy knows a new speed curve.
MF::ITimeTransformRef CopyTimes(const BE::ITrackItemRef& inClip);

} // namespace Recipes
