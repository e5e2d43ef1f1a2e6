#include "SwitchCamera.h"

#include "BE/Content/ISequenceContent.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

// Empty for a gap, and for other shots.
static ISequenceContentRef CamerasOf(const ITrackItemRef& inPicture)
{
    if (!IClipTrackItemRef(inPicture)) return nullptr;
    const ISequenceContentRef scene(ClipOf(inPicture)->GetContent());
    return scene && scene->IsMulticam() ? scene : nullptr;
}

// The clip and its sound alone: on other tracks music and titles run on.
static void CutShot(ITransaction& transaction, const ISequenceRef& inFilm, TickTime inTime)
{
    inTime.AlignToFrame(inFilm->GetVideoFrameRate()); // a finger hits between two pictures
    const ITrackItemRef shot = PictureAt(inFilm, inTime);
    if (!CamerasOf(shot)) return;
    ExpectUnlocked(inFilm, {shot});
    transaction.AddAction(ISequenceEditorRef(inFilm)->CreateRazorTrackAction(kMediaType_Video, 0, inTime,
                                                                             /*linked items*/ true, kMediaType_Video));
}

void SwitchCamera::Commit(ITransaction& transaction) const
{
    const ITrackItemRef shot = PictureAt(mFilm, mTime);
    Expect(bool(CamerasOf(shot)), "a shot of several cameras");
    transaction.AddAction(KeepSwitches{mFilm, {{mTime, mCamera}}, shot->GetEnd()});
}

void KeepSwitches::Commit(ITransaction& transaction) const
{
    CutShot(transaction, mFilm, mStop);
    for (const auto& [time, camera] : mPresses) CutShot(transaction, mFilm, time);

    ITrackItemGroup::Items shots = ShotsOf(mFilm);
    std::erase_if(shots, [](const ITrackItemRef& shot) { return !CamerasOf(shot); });
    Expect(!shots.empty(), "a shot of several cameras");
    for (const ITrackItemRef& shot : shots) {
        const auto next = mPresses.lower_bound(shot->GetEnd()); // the one before it has chosen this shot
        if (next == mPresses.begin() || shot->GetEnd() > mStop) continue;
        const ISequenceContentRef scene = CamerasOf(shot);
        const ORX::UInt64 camera = std::prev(next)->second;
        Expect(camera < scene->GetSequence()->GetTrackGroup(kMediaType_Video)->GetClipTrackCount(),
               "a camera of the scene"); // or there would be black
        transaction.AddAction(scene->CreateSelectTrackIndexAction(camera));
    }
}

} // namespace Recipes
