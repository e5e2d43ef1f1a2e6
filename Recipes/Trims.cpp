#include "Trims.h"

#include <cmath>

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

ITrackItemGroup::Items ShotsOf(const ITrackItemSelectionRef& inClips)
{
    ITrackItemGroup::Items shots;
    ITrackItemGroupRef(inClips)->GetItemsOnTrack(kTrackItemType_Clip, kMediaType_Video, 0, shots);
    return shots;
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
        ITrackItemGroup::Items left, right;
        ITrackItemGroupRef(SelectShot(mSequence, mLeft))->GetItemsOfMediaType(kMediaType_Audio, left);
        ITrackItemGroupRef(SelectShot(mSequence, mRight))->GetItemsOfMediaType(kMediaType_Audio, right);
        transaction.AddAction(editor->CreateRollAction(SelectOne(mLeft), kSequenceTrimType_Tail, mWay));
        const auto trim = [&](const ITrackItemRef& sound, SequenceTrimType side) {
            const TickTime way = editor->QueryTrim(SelectOne(sound), side, mWay, {}, kRate, /*feedback*/ nullptr);
            // Lips would have other words if it stayed behind.
            const bool reachesCut = side == kSequenceTrimType_Tail ? sound->GetEnd() + way >= mLeft->GetEnd()
                                                                   : sound->GetStart() + way <= mRight->GetStart();
            Expect(reachesCut || std::abs((way - mWay).ToSeconds()) < 0.02, "room for the sound of " + NameOf(sound));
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
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    const TickTime way = Possible(editor->QueryTrim(inClips, inSide, inWish, {}, kRate, /*feedback*/ nullptr));
    return CreateAction(EditShots{inSequence, ShotsOf(inClips), editor->CreateTrimAction(inClips, inSide, way, {})});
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
    const ITrackItemRef neighbour = beside < kTime_Zero ? nullptr : PictureAt(inSequence, beside);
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
