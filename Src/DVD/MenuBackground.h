#pragma once
#include "BE/Clip/IMasterClip.h"
#include "BE/Host/DVDData.h"

namespace BE {

class Archive;

// All that there is to know about what plays behind the items of a menu.
struct MenuBackground {
    using TickTime = kelmediatypes::TickTime;
    static constexpr TickTime kDefaultDuration{30.0};

    struct Timing {
        TickTime inPoint, duration;
        bool operator==(const Timing&) const = default;
    };

    static MenuBackground Of(IDVDMenuData& inData);
    static Timing GetVideoTiming(IDVDMenuData& inData);
    static Timing GetAudioTiming(IDVDMenuData& inData);
    void PushTiming(IDVDMenuData& ioData) const;

    // In a file the items of the menu stand between the two.
    void SerializeTimingAndClips(Archive& ar);
    void SerializeFlags(Archive& ar);

    IMasterClipRef defaultClip, defaultAudioClip; // of the template
    IMasterClipRef videoClip, audioClip;
    Timing video{{}, kDefaultDuration}, audio;
    TickTime motionButtonDuration = kDefaultDuration;
    bool videoDissolves = false, audioDissolves = false;
    bool isSynched = false, usesStillFrame = false;
};

} // namespace BE
