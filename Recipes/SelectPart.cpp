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
    const TickTime picture = TickTime(inMark).AlignToFrame(rate), rounding(0.001);
    const auto endsThere = [&](const ITrackItemRef& clip) { return clip->GetEnd() <= inMark + rounding; };
    return inMark > picture + rounding && std::ranges::any_of(ClipsOf(inSequence, inMark - rounding, inMark), endsThere)
               ? picture + TickTime(1, rate)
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
    ITrackItemGroup::Items words = ClipsOf(inSequence, inStart, inStart + frame);
    std::ranges::copy(ClipsOf(inSequence, inEnd - frame, inEnd), std::back_inserter(words));
    for (const ITrackItemRef& sound : words) {
        if (ITrackItemGroupRef(SelectShot(inSequence, sound))->ContainsMediaType(kMediaType_Video) ||
            IClipTrackItemRef(sound)->IsMuted() || !IsOfShot(inSequence, sound))
            continue;
        int here = 0, elsewhere = 0;
        for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
            if (const ITrackItemRef next = ItemBeside(inSequence, sound, side); HaveOneSource(next, sound)) {
                const bool isSeen =
                    ITrackItemGroupRef(SelectShot(inSequence, next))->ContainsMediaType(kMediaType_Video);
                ++(isSeen && next->GetStart() + frame > inStart && next->GetEnd() < inEnd + frame ? here : elsewhere);
            }
        Expect(here > 0 || elsewhere == 0, "a picture under which " + NameOf(sound) + " does not speak");
    }
}

void ExpectNoWords(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    const ITrackItemRef picture = PictureAt(inSequence, inStart);
    for (const ITrackItemRef& sound : ClipsOf(inSequence, inStart, inEnd))
        if (sound->GetMediaType() == kMediaType_Audio && !IClipTrackItemRef(sound)->IsMuted() &&
            IsOfShot(inSequence, sound) && !ITrackItemGroupRef(SelectShot(inSequence, sound))->FindItem(picture))
            Expect(GetShared(sound, inStart, inEnd) <= rounding,
                   "a roll of this cut, or another picture over it, since " + NameOf(sound) + " is heard there");
}

} // namespace Recipes
