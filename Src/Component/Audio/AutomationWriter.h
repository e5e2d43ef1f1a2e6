#pragma once
#include <functional>
#include <set>

#include "Component/Audio/AutomationRecorder.h"
#include "MF/Keyframe.h"

namespace BE {

// How the keyframes of a recorded fader become fewer. Straight stretches go first.
struct AutomationThinning {
    bool isLinear = false;
    std::optional<kelmediatypes::TickTime> interval;

    void Apply(std::vector<MF::Keyframe<float>>& ioKeyframes) const;
};

struct AutomationSettings {
    kelmediatypes::TickTime start, end; // what was recorded outside is dropped
    bool hasLeadIn = true, hasLeadOut = true, extendsToStart = false;
    AutomationThinning thinning;
};

// Writes passes into the keyframes of a curve. A lead-in and a lead-out, each a block away, keep the curve around a
// pass as it was:
//
//     o-----o                 o-----o        lead-in and lead-out
//            \               /
//             x---x-x-------x                recorded: where the value changes, and where a hold ends
template <class T>
class AutomationWriter {
public:
    using Time = kelmediatypes::TickTime;
    using Keyframe = MF::Keyframe<T>;
    using Set = std::set<Keyframe, MF::KeyframePositionLess>;

    struct Curve {
        Set& keyframes;
        Time start; // nothing lies before it
        std::function<T(const Time&)> valueAt;
    };

    // Answers whether anything of the pass lies in the range.
    bool Write(AutomationPass<T> inPass, const Curve& ioCurve, const AutomationSettings& inSettings);

private:
    // Where a segment begins, and the keyframe from which its pass goes on.
    struct Beginning {
        Time from;
        Keyframe before;
        bool isLeadIn; // whether that one is still to be written
    };
    Beginning Begin(const AutomationPass<T>& inPass, const Curve& inCurve, const AutomationSettings& inSettings) const;

    // Where the last pass stopped. One that begins there goes on as if nothing had come between. So does one that
    // begins within its last level, as the pieces of a retimed sequence do: each reads ahead, by up to a block.
    struct Tail {
        Time end;
        Keyframe lastChange;
    };
    std::optional<Tail> mTail;
};

extern template class AutomationWriter<float>;
extern template class AutomationWriter<bool>;

} // namespace BE
