#include "SelectPart.h"

#include <algorithm>

#include "Belonging.h"
#include "Clips.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

TickTime FindEndOfPart(const ISequenceRef& inSequence, const TickTime& inMark)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    const TickTime picture = TickTime(inMark).AlignToFrame(rate), next = picture + TickTime(1, rate), rounding(0.001);
    const auto endsThere = [&](const ITrackItemRef& clip) { return clip->GetEnd() <= next + rounding; };
    return inMark > picture + rounding && std::ranges::any_of(ClipsOf(inSequence, inMark - rounding, inMark), endsThere)
               ? next
               : picture;
}

ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    const TickTime frame(1, inSequence->GetVideoFrameRate()); // sound can end a little behind its last picture
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inStart, inEnd)) {
        if (clip->GetStart() + frame / 2 < inStart || clip->GetEnd() >= inEnd + frame) continue;
        const ITrackItemSelectionRef shot = SelectShot(inSequence, clip);
        const bool isPicture = clip->GetMediaType() == kMediaType_Video && clip->GetTrackIndex() == 0;
        const bool isCutOff = !ITrackItemGroupRef(shot)->ContainsMediaType(kMediaType_Video);
        if (isPicture || (isCutOff && IsOfShot(inSequence, clip))) part->AddItems(ItemsOf(shot));
    }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

void ExpectWholeWords(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime frame(1, inSequence->GetVideoFrameRate());
    const ITrackItemGroup::Items shots = ShotsOf(SelectPart(inSequence, inStart, inEnd));
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inStart + frame, inEnd - frame))
        Expect(ITrackItemGroupRef(SelectShot(inSequence, sound))->ContainsMediaType(kMediaType_Video) ||
                   IClipTrackItemRef(sound)->IsMuted() || !IsOfShot(inSequence, sound) ||
                   std::ranges::count(shots, FootageOf(sound), FootageOf) > 0,
               "the picture deleted here and placed there, since " + NameOf(sound) + " speaks on under it");
}

void ExpectNoWords(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    const ITrackItemRef picture = PictureAt(inSequence, inStart);
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inStart + rounding, inEnd - rounding))
        Expect(sound->GetMediaType() != kMediaType_Audio || IClipTrackItemRef(sound)->IsMuted() ||
                   !IsOfShot(inSequence, sound) || ITrackItemGroupRef(SelectShot(inSequence, sound))->FindItem(picture),
               "a roll of this cut, or another picture over it, since " + NameOf(sound) + " is heard there");
}

} // namespace Recipes
