#include "Trims.h"

#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// Sound alone goes by samples. If there are pictures among the clips, all go by these.
constexpr auto& kRate = kMediaType_Audio;

TickTime Possible(const TickTime& inWay)
{
    Expect(inWay != kTime_Zero, "more footage, or room beside the clip");
    return inWay;
}

} // namespace

IActionRef Trim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime way = Possible(editor->QueryTrim(inClips, inSide, inWish, {}, kRate, /*feedback*/ nullptr));
    return editor->CreateTrimAction(inClips, inSide, way, {});
}

IActionRef Roll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime way =
        Possible(editor->QueryRoll(inClips, inSide, inWish, /*check transitions*/ true, kRate, nullptr));
    return editor->CreateRollAction(inClips, inSide, way);
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    return editor->CreateSlipAction(inClips, Possible(editor->QuerySlip(inClips, inWish, kRate, nullptr)));
}

IActionRef Slide(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    return editor->CreateSlideAction(inClips, Possible(editor->QuerySlide(inClips, inWish, kRate, nullptr)));
}

} // namespace Recipes
