#include "SwitchCamera.h"

#include <algorithm>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Marker/IMarkers.h"
#include "CameraShot.h"
#include "Clips.h"
#include "Effects.h"
#include "Expect.h"
#include "SetTitle.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// The clip and its sound alone: on other tracks music and titles run on.
void CutShot(ITransaction& transaction, const ISequenceRef& inFilm, const TickTime& inTime)
{
    Expect(!TrackOf(inFilm, PictureAt(inFilm, inTime))->IsLocked(), "cameras that are not locked");
    if (CamerasOf(PictureAt(inFilm, inTime)))
        transaction.AddAction(ISequenceEditorRef(inFilm)->CreateRazorTrackAction(
            kMediaType_Video, 0, inTime, /*linked items*/ true, kMediaType_Video));
}

bool HaveSameValues(const IComponentRef& inFirst, const IComponentRef& inSecond)
{
    std::vector<IComponentParamRef> firsts, seconds;
    inFirst->GetParams(firsts);
    inSecond->GetParams(seconds);
    return std::ranges::equal(firsts, seconds, [](const IComponentParamRef& first, const IComponentParamRef& second) {
        std::vector<TickTime> times, others;
        first->GetKeyframeTimes(kTime_Min, kTime_Max, times);
        second->GetKeyframeTimes(kTime_Min, kTime_Max, others);
        return times == others && (!times.empty() || *first->GetStartKeyframe() == *second->GetStartKeyframe()) &&
               std::ranges::all_of(times, [&](const TickTime& time) {
                   return *first->GetKeyframeRefAtTime(time) == *second->GetKeyframeRefAtTime(time);
               });
    });
}

bool HaveSameNotes(const ITrackItemRef& inFirst, const ITrackItemRef& inSecond)
{
    std::vector<IMarkerRef> firsts, seconds;
    IMarkerOwnerRef(ClipOf(inFirst))->GetMarkers()->GetMarkers(firsts);
    IMarkerOwnerRef(ClipOf(inSecond))->GetMarkers()->GetMarkers(seconds);
    return std::ranges::equal(firsts, seconds, [](const IMarkerRef& first, const IMarkerRef& second) {
        return first->GetTime() == second->GetTime() && first->GetComments() == second->GetComments();
    });
}

// As after a cut. A name that was silenced, or a blur, would be lost in a longer shot.
bool AreFinishedAlike(const ITrackItemRef& inFirst, const ITrackItemRef& inSecond)
{
    const IAudioClipRef first(ClipOf(inFirst)), second(ClipOf(inSecond));
    const ISequenceContentRef scene = CamerasOf(inFirst), next = CamerasOf(inSecond); // or the chosen microphone
    return (!scene || (next && scene->GetSelectedTrackIndex() == next->GetSelectedTrackIndex())) &&
           IClipTrackItemRef(inFirst)->IsMuted() == IClipTrackItemRef(inSecond)->IsMuted() &&
           (!first || first->GetGain() == second->GetGain()) && HaveSameNotes(inFirst, inSecond) &&
           std::ranges::equal(EffectsOf(inFirst), EffectsOf(inSecond), [](const auto& effect, const auto& other) {
               return effect->GetDisplayName() == other->GetDisplayName() &&
                      effect->IsBypassed() == other->IsBypassed() && HaveSameValues(effect, other);
           });
}

// Whether the second one plays on where the first one ends, as after a cut.
bool GoesOn(const ITrackItemRef& inFirst, const ITrackItemRef& inSecond)
{
    const IClipRef first = ClipOf(inFirst), second = ClipOf(inSecond);
    return FootageOf(inFirst) == FootageOf(inSecond) && inFirst->GetEnd() == inSecond->GetStart() &&
           first->GetOutPoint() == second->GetInPoint() && first->GetPlaybackSpeed() == second->GetPlaybackSpeed() &&
           !first->GetPlayBackwards() && !second->GetPlayBackwards() && first->GetTimeRemapping()->IsIdentity() &&
           second->GetTimeRemapping()->IsIdentity() && AreFinishedAlike(inFirst, inSecond);
}

// Makes one shot of two, if nothing is lost: pictures and sound go on, and the second one does not end in a dissolve.
void Join(ITransaction& transaction, const ISequenceRef& inFilm, const ITrackItemRef& inFirst,
          const ITrackItemRef& inSecond)
{
    if (GetTitle(inFirst) != GetTitle(inSecond) || inFilm->GetGroup(inFirst) != inFilm->GetGroup(inSecond)) return;
    const ISequenceEditorRef editor(inFilm);
    const auto getParts = [&](const ITrackItemRef& picture) {
        return ItemsOf(editor->CopyEditableSelection(SelectShot(inFilm, picture)));
    };
    std::vector<std::pair<ITrackItemRef, TickTime>> longer;
    const ITrackItemGroup::Items firsts = getParts(inFirst), seconds = getParts(inSecond);
    for (const ITrackItemRef& second : seconds) {
        const auto first = std::ranges::find_if(
            firsts, [&](const ITrackItemRef& item) { return TrackOf(inFilm, item) == TrackOf(inFilm, second); });
        if (first == firsts.end() || !GoesOn(*first, second) || IClipTrackItemRef(second)->GetTailTransition()) return;
        longer.emplace_back(*first, second->GetDuration());
    }
    const ITrackItemSelectionRef rest = SelectOne(inSecond);
    for (const ITrackItemRef& item : seconds) rest->AddItem(item);
    transaction.AddAction(editor->CreateRemoveItemsAction(rest, /*ripple*/ false));
    for (const auto& [item, length] : longer)
        transaction.AddAction(editor->CreateTrimAction(SelectOne(item), kSequenceTrimType_Tail, length, {}));
}

} // namespace

IActionRef ShowOneCamera(const IMasterClipRef& inScene)
{
    const IClipRef pictures = inScene->GetClip(kMediaType_Video, 0);
    const ICompoundActionRef show = CreateCompoundAction();
    show->AddAction(ISequenceContentRef(pictures->GetContent())->CreateSetIsMulticamAction(true));
    show->AddAction(IVideoClipRef(pictures)->CreateSetScaleToFrameSizeAction(true));
    return IActionRef(show);
}

// The second half is there only after the cut, so this is one action of two edits.
void SwitchCamera::Commit(ITransaction& transaction) const
{
    CutShot(transaction, mFilm, mTime);
    const ISequenceContentRef cameras = CamerasOf(PictureAt(mFilm, mTime));
    Expect(bool(cameras), "a shot of several cameras");
    transaction.AddAction(cameras->CreateSelectTrackIndexAction(mCamera));
}

void KeepSwitches::Commit(ITransaction& transaction) const
{
    const auto toPicture = [&](TickTime time) { // a finger hits between two of them
        time.AlignToFrame(mFilm->GetVideoFrameRate());
        return time;
    };
    std::map<TickTime, int> presses;
    for (const auto& [time, camera] : mPresses) presses[toPicture(time)] = camera;
    Expect(!presses.empty(), "a camera that the user has chosen");
    const TickTime start = presses.begin()->first, stop = toPicture(mStop);
    CutShot(transaction, mFilm, stop);
    for (const auto& [time, camera] : presses) CutShot(transaction, mFilm, time);

    IClipTrack::ItemList shots;
    const IClipTrackRef track = mFilm->GetTrackGroup(kMediaType_Video)->GetClipTrack(0);
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    track->GetItemsInRange(kTrackItemType_Clip, std::max(kTime_Zero, start - kTick), stop + kTick,
                           shots); // with neighbours
    std::erase_if(shots, [](const ITrackItemRef& shot) { return !CamerasOf(shot); });
    for (const ITrackItemRef& shot : shots) {
        if (shot->GetStart() < start || shot->GetStart() >= stop) continue;
        const int camera = std::prev(presses.upper_bound(shot->GetStart()))->second;
        transaction.AddAction(CamerasOf(shot)->CreateSelectTrackIndexAction(camera));
    }

    // From the last to the first, so each cut is still there when its turn comes.
    for (std::size_t i = shots.size(); i-- > 1;)
        if (CamerasOf(shots[i - 1])->GetSelectedTrackIndex() == CamerasOf(shots[i])->GetSelectedTrackIndex())
            Join(transaction, mFilm, shots[i - 1], shots[i]);
}
