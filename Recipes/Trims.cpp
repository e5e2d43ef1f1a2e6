#include "Trims.h"

#include <algorithm>
#include <cmath>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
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

// What belongs to the shots stays on them.
struct EditShots {
    ISequenceRef mSequence;
    ITrackItemGroup::Items mShots;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& item : ItemsOf(SelectGroup(mSequence, shot)))
                if (IsCompanion(mSequence, item)) clips->AddItem(item);
        ExpectUnlocked(mSequence, ItemsOf(clips));
        const std::vector<Companion> companions = LiftCompanions(transaction, mSequence, ItemsOf(clips));
        transaction.AddAction(mEdit);
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, shot)))
                Expect(item->GetStart() < shot->GetEnd() && item->GetEnd() > shot->GetStart(),
                       "sound that meets its picture");
        LandCompanions(transaction, mSequence, companions, [](const TickTime& time) { return time; });
    }
};

// The cut between two shots. Two speakers can have two tracks of sound, and then each sound follows its own picture.
struct RollCut {
    ISequenceRef mSequence;
    ITrackItemRef mLeft, mRight;
    TickTime mWay;

    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        ITrackItemGroup::Items right = ItemsOf(SelectShot(mSequence, mRight));
        const TickTime old = mRight->GetStart(), cut = old + mWay;
        const auto trim = [&](const ITrackItemRef& item, SequenceTrimType side) {
            const TickTime wish = WayOf(item, side, old, mWay);
            const TickTime way = editor->QueryTrim(SelectOne(item), side, wish, {}, kRate, /*feedback*/ nullptr);
            // Lips would have other words if it stayed behind.
            const bool reachesCut =
                side == kSequenceTrimType_Tail ? item->GetEnd() + way >= cut : item->GetStart() + way <= cut;
            Expect(reachesCut || std::abs((way - wish).ToSeconds()) < 0.02,
                   "room, or more footage, for " + NameOf(item));
            if (way != kTime_Zero) transaction.AddAction(editor->CreateTrimAction(SelectOne(item), side, way, {}));
        };
        for (const ITrackItemRef& item : ItemsOf(SelectShot(mSequence, mLeft))) {
            const auto touches = [&](const ITrackItemRef& next) {
                return TrackOf(mSequence, next) == TrackOf(mSequence, item) && next->GetStart() == item->GetEnd();
            };
            if (std::erase_if(right, touches) > 0)
                transaction.AddAction(editor->CreateRollAction(SelectOne(item), kSequenceTrimType_Tail, mWay));
            else
                trim(item, kSequenceTrimType_Tail);
        }
        for (const ITrackItemRef& item : right) trim(item, kSequenceTrimType_Head);
    }
};

} // namespace

TickTime WayOf(const ITrackItemRef& inItem, SequenceTrimType inSide, const TickTime& inEdge, const TickTime& inWay)
{
    const bool isTail = inSide == kSequenceTrimType_Tail;
    if (isTail == (inWay > kTime_Zero)) return inWay;
    const TickTime edge = inEdge + inWay;
    return isTail ? std::clamp(edge - inItem->GetEnd(), inWay, kTime_Zero)
                  : std::clamp(edge - inItem->GetStart(), kTime_Zero, inWay);
}

IActionRef Trim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    const ITrackItemGroup::Items shots = ShotsOf(inClips);
    const TickTime way = Possible(editor->QueryTrim(inClips, inSide, inWish, {}, kRate, /*feedback*/ nullptr));
    if (shots.empty()) return editor->CreateTrimAction(inClips, inSide, way, {});
    const TickTime edge = inSide == kSequenceTrimType_Tail ? shots.front()->GetEnd() : shots.front()->GetStart();
    const ICompoundActionRef trim = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(inClips))
        if (const TickTime itemWay = WayOf(item, inSide, edge, way); itemWay != kTime_Zero)
            trim->AddAction(editor->CreateTrimAction(SelectOne(item), inSide, itemWay, {}));
    return CreateAction(EditShots{inSequence, shots, IActionRef(trim)});
}

IActionRef Roll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    const TickTime way = Possible(editor->QueryRoll(inClips, inSide, inWish, /*transitions*/ true, kRate, nullptr));
    const ITrackItemGroup::Items shots = ShotsOf(inClips);
    const IActionRef roll = editor->CreateRollAction(inClips, inSide, way);
    if (shots.empty()) return roll;
    const ITrackItemRef shot = shots.front();
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime beside = isTail ? shot->GetEnd() : shot->GetStart() - TickTime::TicksToTime(1);
    const ITrackItemRef neighbour = PictureAt(inSequence, beside);
    Expect(bool(IClipTrackItemRef(neighbour)), "a shot on each side of the cut"); // or there would be black
    const bool isAlone = ItemsOf(inClips).size() < ItemsOf(SelectShot(inSequence, shot)).size();
    if (!isAlone) ExpectUnlocked(inSequence, ItemsOf(SelectShot(inSequence, neighbour)));
    const RollCut cut = isTail ? RollCut{inSequence, shot, neighbour, way} : RollCut{inSequence, neighbour, shot, way};
    return CreateAction(EditShots{inSequence, {shot, neighbour}, isAlone ? roll : CreateAction(cut)});
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    return editor->CreateSlipAction(inClips, Possible(editor->QuerySlip(inClips, inWish, kRate, nullptr)));
}

} // namespace Recipes
