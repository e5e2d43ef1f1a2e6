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

// Two speakers can have two tracks of sound. There the sound of a neighbour has nothing to roll with, and follows its
// picture here.
struct MoveCuts {
    ISequenceRef mSequence;
    ITrackItemRef mPicture; // on the lowest track
    bool mMovesStart, mMovesEnd;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        const auto trim = [&](const ITrackItemRef& sound, SequenceTrimType side, const TickTime& way) {
            const ISequenceEditorRef editor(mSequence);
            const TickTime possible = editor->QueryTrim(SelectOne(sound), side, way, {}, kRate, nullptr);
            if (possible != kTime_Zero)
                transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), side, possible, {}));
        };
        struct Edge {
            ITrackItemRef picture, sound;
            SequenceTrimType side;
            TickTime ofPicture, ofSound;
        };
        const auto getEdge = [](const ITrackItemRef& item, SequenceTrimType side) {
            return side == kSequenceTrimType_Head ? item->GetStart() : item->GetEnd();
        };
        std::vector<Edge> edges;
        const auto add = [&](const ITrackItemRef& neighbour, SequenceTrimType side) {
            Expect(bool(IClipTrackItemRef(neighbour)), "a shot on each side of the cut"); // or there would be black
            for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, neighbour)))
                if (item != neighbour)
                    edges.push_back({neighbour, item, side, getEdge(neighbour, side), getEdge(item, side)});
        };
        constexpr TickTime kTick = TickTime::TicksToTime(1);
        const TickTime start = mPicture->GetStart();
        if (mMovesStart)
            add(start > kTime_Zero ? PictureAt(mSequence, start - kTick) : nullptr, kSequenceTrimType_Tail);
        if (mMovesEnd) add(PictureAt(mSequence, mPicture->GetEnd()), kSequenceTrimType_Head);
        transaction.AddAction(mEdit);
        for (const auto& [picture, sound, side, ofPicture, ofSound] : edges)
            if (getEdge(sound, side) == ofSound) trim(sound, side, getEdge(picture, side) - ofPicture);
    }
};

// The sound of a shot alone, or its picture alone, leaves the others where they are.
IActionRef WithNeighbours(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, bool inMovesStart,
                          bool inMovesEnd, const IActionRef& inEdit)
{
    ITrackItemGroup::Items pictures;
    ITrackItemGroupRef(inClips)->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, pictures);
    const bool isShot =
        !pictures.empty() && ItemsOf(SelectShot(inSequence, pictures.front())).size() <= ItemsOf(inClips).size();
    return isShot ? CreateAction(MoveCuts{inSequence, pictures.front(), inMovesStart, inMovesEnd, inEdit}) : inEdit;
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
    const bool isHead = inSide == kSequenceTrimType_Head;
    return WithNeighbours(inSequence, inClips, isHead, !isHead, editor->CreateRollAction(inClips, inSide, way));
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    return editor->CreateSlipAction(inClips, Possible(editor->QuerySlip(inClips, inWish, kRate, nullptr)));
}

IActionRef Slide(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime way = Possible(editor->QuerySlide(inClips, inWish, kRate, nullptr));
    return WithNeighbours(inSequence, inClips, true, true, editor->CreateSlideAction(inClips, way));
}

} // namespace Recipes
