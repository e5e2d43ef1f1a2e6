#pragma once
#include <cstdint>
#include <map>

#include "kelmediatypes/TickTime.h"

namespace BE {

// From each time on, a camera is on air.
class CameraSwitches {
public:
    using Time = kelmediatypes::TickTime;
    using Cameras = std::map<Time, std::uint64_t>;

    const Cameras& Get() const { return mCameras; }
    void Set(const Time& inTime, std::uint64_t inCamera) { mCameras[inTime] = inCamera; }
    void RemoveRepeats();

    //   | 1 | 2 | 1 |  ->  |1| 3        while recording
    //                  ->  |1| 3 |2| 1 |  once it has stopped
    bool IsRecording() const { return mIsRecording; }
    void StartRecording(const Time& inTime, std::uint64_t inCamera);
    void StopRecording(const Time& inTime);

private:
    Cameras mCameras;
    Cameras mSaved; // as they were before the recording
    bool mIsRecording = false;
};

} // namespace BE
