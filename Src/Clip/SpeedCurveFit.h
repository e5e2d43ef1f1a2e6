#pragma once
#include <vector>

#include "MF/Keyframe.h"

namespace BE {

using SpeedCurve = std::vector<MF::Keyframe<double>>;

// Takes the keyframes of a speed curve to another source, in which all lies later by the offset:
//
//     old source   |-----------/~~~\--------------|
//     new source        |------/~~~\-----|
//
// What they play between two times of their own stays as it is. Around that they reach as far as the new source does.
// Answers by how much their own times have moved.
kelmediatypes::TickTime FitSpeedCurve(SpeedCurve& ioCurve, const kelmediatypes::TickTime& inStart,
                                      const kelmediatypes::TickTime& inEnd, const kelmediatypes::TickTime& inOffset,
                                      const kelmediatypes::TickTime& inSourceEnd);

} // namespace BE
