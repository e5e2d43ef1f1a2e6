/*
 * Edits a time-ordered map of camera switches: it drops switches to the camera already on air, and
 * overwrites a stretch while recording, then rejoins the earlier switches.
 */
#include "Video/CameraSwitches.h"

#include <utility>

namespace BE {

void CameraSwitches::RemoveRepeats()
{
    for (auto each = mCameras.begin(); each != mCameras.end();) {
        const bool isRepeat = each != mCameras.begin() && std::prev(each)->second == each->second;
        each = isRepeat ? mCameras.erase(each) : std::next(each);
    }
}

// A second start must not save again: the later switches are gone by then.
void CameraSwitches::StartRecording(const Time& inTime, std::uint64_t inCamera)
{
    if (!std::exchange(mIsRecording, true)) mSaved = mCameras;
    // A switch exactly at inTime survives this, but Set overwrites it.
    mCameras.erase(mCameras.upper_bound(inTime), mCameras.end());
    Set(inTime, inCamera);
}

void CameraSwitches::StopRecording(const Time& inTime)
{
    mIsRecording = false;
    const Cameras saved = std::exchange(mSaved, {});
    if (saved.empty()) return;

    // Finds the camera that was on air at inTime. With saved switches 0:1, 10:2, 20:1 and a stop
    // at 15, it sets 15:2 and then adds 20:1 again.
    auto onAir = saved.upper_bound(inTime);
    if (onAir != saved.begin()) --onAir;
    Set(inTime, onAir->second);
    mCameras.insert(std::next(onAir), saved.end());
}

} // namespace BE
