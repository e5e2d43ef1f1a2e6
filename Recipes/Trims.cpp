#include "Trims.h"

#include "Clips.h"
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

// The cut between two shots. Two speakers can have two tracks of sound, and then each sound follows its own picture.
struct RollCut {
    ISequenceRef mSequence;
    ITrackItemRef mLeft, mRight;
    TickTime mWay;

    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        ITrackItemGroup::Items left, right;
        ITrackItemGroupRef(SelectShot(mSequence, mLeft))->GetItemsOfMediaType(kMediaType_Audio, left);
        ITrackItemGroupRef(SelectShot(mSequence, mRight))->GetItemsOfMediaType(kMediaType_Audio, right);
        transaction.AddAction(editor->CreateRollAction(SelectOne(mLeft), kSequenceTrimType_Tail, mWay));
        const auto trim = [&](const ITrackItemRef& sound, SequenceTrimType side) {
            const TickTime way = editor->QueryTrim(SelectOne(sound), side, mWay, {}, kRate, /*feedback*/ nullptr);
            if (way != kTime_Zero) transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), side, way, {}));
        };
        for (const ITrackItemRef& sound : left) {
            const auto touches = [&](const ITrackItemRef& next) {
                return next->GetTrackIndex() == sound->GetTrackIndex() && next->GetStart() == sound->GetEnd();
            };
            if (std::erase_if(right, touches) > 0)
                transaction.AddAction(editor->CreateRollAction(SelectOne(sound), kSequenceTrimType_Tail, mWay));
            else
                trim(sound, kSequenceTrimType_Tail);
        }
        for (const ITrackItemRef& sound : right) trim(sound, kSequenceTrimType_Head);
    }
};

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
    const TickTime way = Possible(editor->QueryRoll(inClips, inSide, inWish, /*transitions*/ true, kRate, nullptr));
    ITrackItemGroup::Items pictures;
    ITrackItemGroupRef(inClips)->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, pictures);
    if (pictures.empty() || ItemsOf(inClips).size() < ItemsOf(SelectShot(inSequence, pictures.front())).size())
        return editor->CreateRollAction(inClips, inSide, way); // a picture or a sound alone
    const ITrackItemRef shot = pictures.front();
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime beside = isTail ? shot->GetEnd() : shot->GetStart() - TickTime::TicksToTime(1);
    const ITrackItemRef neighbour = beside < kTime_Zero ? nullptr : PictureAt(inSequence, beside);
    Expect(bool(IClipTrackItemRef(neighbour)), "a shot on each side of the cut"); // or there would be black
    return CreateAction(isTail ? RollCut{inSequence, shot, neighbour, way} : RollCut{inSequence, neighbour, shot, way});
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    return editor->CreateSlipAction(inClips, Possible(editor->QuerySlip(inClips, inWish, kRate, nullptr)));
}

} // namespace Recipes
