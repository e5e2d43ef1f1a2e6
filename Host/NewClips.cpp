#include "NewClips.h"

#include <stdexcept>

#include "BE/Clip/IAudioClip.h"
#include "BE/Component/IComponentChain.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Editing.h"
#include "IntrinsicEffects.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// The engine adds no effect by itself.
void AddIntrinsicEffects(const IComponentChainRef& inChain, const IClipRef& inClip)
{
    const auto effects = ORX::NewInstance<IntrinsicEffects>();
    const auto add = [&](const IComponentRef& effect) { inChain->AppendComponentPrimitive(effect, /*notify*/ false); };
    if (const IAudioClipRef sound{inClip}) {
        IComponentRef volume;
        effects->CreateDefaultVolumeComponent(volume, sound->GetChannelType(), inClip->GetFrameRate());
        return add(volume);
    }
    add(effects->CreateOpacityComponent());
    add(effects->CreateMotionComponent());
}

// Sets the points of the new items. In the master clip they would be marks of the user, and an out point there would
// stop a recording from growing.
ITrackItemSelectionRef Take(const IMasterClipRef& inFootage, const FrameRate& inRate, const TickTime& inIn,
                            const TickTime& inOut, bool inIncludePicture, bool inIncludeSound)
{
    const ITrackItemSelectionRef piece = TrackItemSelectionFactory::CreateSelection(
        inFootage, inRate, /*source factory*/ nullptr, kTime_Zero, inIncludePicture, inIncludeSound,
        /*native rate*/ false);
    ITrackItemGroup::Items items;
    ITrackItemGroupRef(piece)->GetItems(items);
    for (const ITrackItemRef& item : items) {
        const IClipRef clip = IClipTrackItemRef(item)->GetChildClip()->GetClip();
        if (inOut > clip->GetContent()->GetCurrentDuration() + TickTime(1, inRate))
            throw std::runtime_error("Expected: marks within the footage");
        for (const IActionRef& action :
             {clip->CreateSetInPointAction(inIn), clip->CreateSetOutPointAction(inOut),
              item->CreateSetStartAction(kTime_Zero), item->CreateSetEndAction(inOut - inIn)})
            ExecuteActionWithoutUndoOrNotification(action);
        AddIntrinsicEffects(IComponentOwnerRef(item)->GetComponentChain(), clip);
    }
    return piece->Clone(); // a selection finds its items by their starts, and those may be new
}

} // namespace

// Marks in footage of another rate lie between two pictures of the film. A cut there would begin with the picture
// before the mark, which can belong to another shot, and lack the last one.
ITrackItemSelectionRef TakePiece(const ISequenceRef& inFilm, const IMasterClipRef& inFootage, const TickTime& inIn,
                                 const TickTime& inOut, bool inIncludeSound)
{
    const FrameRate rate = inFilm->GetVideoFrameRate();
    const auto findPicture = [&](TickTime mark) {
        const TickTime picture = TickTime(mark).AlignToFrame(rate);
        return picture < mark ? picture + TickTime(1, rate) : picture;
    };
    const TickTime in = findPicture(inIn), out = findPicture(inOut);
    if (in >= out) throw std::runtime_error("Expected: a picture of the film between the marks");
    return Take(inFootage, rate, in, out, /*picture*/ true, inIncludeSound);
}

ITrackItemSelectionRef TakeSound(const ISequenceRef& inFilm, const IMasterClipRef& inFootage, const TickTime& inIn,
                                 const TickTime& inOut)
{
    return Take(inFootage, inFilm->GetAudioFrameRate(), inIn, inOut, /*picture*/ false, /*sound*/ true);
}

ITrackItemSelectionRef TakeSound(const ISequenceRef& inFilm, const IMasterClipRef& inFootage)
{
    const IClipRef sound = inFootage->GetClip(kMediaType_Audio, 0);
    return TakeSound(inFilm, inFootage, sound->GetInPoint(), sound->GetOutPoint());
}

ITrackItemSelectionRef TakeStill(const ISequenceRef& inFilm, const IMasterClipRef& inStill, const TickTime& inLength)
{
    const TickTime in = TickTime(3600.0).AlignToFrame(inFilm->GetVideoFrameRate()); // as in new stills of the engine
    return TakePiece(inFilm, inStill, in, in + inLength);
}
