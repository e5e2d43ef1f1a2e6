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
    kelmediatypes::TickTime block;
    bool hasLeadIn = true, hasLeadOut = true, extendsToStart = false;
    AutomationThinning thinning;
};

// Turns passes into keyframes. A lead-in and a lead-out, each a block away, keep the curve around a pass as it was:
//
//     o-----o                 o-----o        lead-in and lead-out
//            \               /
//             x---x-x-------x                recorded: where the value changes, and where a hold ends
template <class T>
struct AutomationWriter {
    using Time = kelmediatypes::TickTime;
    using Keyframe = MF::Keyframe<T>;
    using Set = std::set<Keyframe, MF::KeyframePositionLess>;

    struct Curve {
        const Set& keyframes;
        Time start; // nothing lies before it
        std::function<T(const Time&)> valueAt;
    };

    // Where a pass stopped. One that begins there goes on as if nothing had come between.
    struct Tail {
        Time nextBlock;
        Keyframe lastChange;
    };

    struct Segment {
        Time from, to; // both included
        std::vector<Keyframe> replaced, written;
        Tail tail;
    };

    // None for a pass of which nothing lies in the range.
    static std::optional<Segment> MakeSegment(AutomationPass<T> inPass, const Curve& inCurve,
                                              const std::optional<Tail>& inTail, const AutomationSettings& inSettings);

    static void PutIn(Segment& ioSegment, Set& ioKeyframes); // which learns what it replaces

    // Keyframes that were added meanwhile stay. The segment learns of such edits, so that it can bring them back.
    static void TakeOut(Segment& ioSegment, Set& ioKeyframes);
};

extern template struct AutomationWriter<float>;
extern template struct AutomationWriter<bool>;

} // namespace BE
