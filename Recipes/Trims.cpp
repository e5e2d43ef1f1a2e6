#include "Trims.h"

#include <algorithm>
#include <cmath>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Companions.h"
#include "Edges.h"
#include "Expect.h"
#include "PartShots.h"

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

// What belongs to the shots stays on them. What lies over the cut between two hides it, and stays there.
struct EditShots {
    ISequenceRef mSequence;
    ITrackItemGroup::Items mShots;
    IActionRef mEdit;

    void Commit(ITransaction& transaction) const
    {
        const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
        const TickTime cut = std::max(mShots.front()->GetStart(), mShots.back()->GetStart());
        const TickTime rounding = TickTime(1, mSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
        for (const ITrackItemRef& shot : mShots)
            for (const ITrackItemRef& item : ItemsOf(SelectGroup(mSequence, shot)))
                if (IsCompanion(mSequence, item) &&
                    (mShots.size() == 1 || item->GetStart() + rounding >= cut || item->GetEnd() - rounding <= cut))
                    clips->AddItem(item);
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

// The cut between two shots. Two speakers can have two tracks of sound, and then each sound follows its own picture. A
// silent picture only covers and uncovers what is said: no sound moves, unless a face would have no words.
struct RollCut {
    ISequenceRef mSequence;
    ITrackItemRef mLeft, mRight;
    TickTime mWay;
    bool mIsBesideSilence;

    void Commit(ITransaction& transaction) const
    {
        const ISequenceEditorRef editor(mSequence);
        const TickTime old = mRight->GetStart(), cut = old + mWay;
        const ITrackItemRef& longer = mWay > kTime_Zero ? mLeft : mRight;
        if (mIsBesideSilence && !IsSilent(mSequence, longer))
            LiftWordsOfOthers(transaction, mSequence, std::min(old, cut), std::max(old, cut), longer);
        const auto trim = [&](const ITrackItemRef& item, SequenceTrimType side) {
            const TickTime rest = cut - EdgeOf(item, side);
            const TickTime wish = mIsBesideSilence
                                      ? std::clamp(rest, std::min(mWay, kTime_Zero), std::max(mWay, kTime_Zero))
                                  : MeetsWords(mSequence, item, side) ? mWay
                                                                      : WayOf(item, side, old, mWay);
            // A picture can begin between two samples, and its sound begins with it.
            const TickTime way = editor->QueryTrim(SelectOne(item), side, wish, {}, kMediaType_Any, nullptr);
            // Lips would have other words if it stayed behind.
            const bool reachesCut = side == kSequenceTrimType_Tail ? way >= rest : way <= rest;
            Expect(reachesCut || std::abs((way - wish).ToSeconds()) < 0.02,
                   "room, or more footage, for " + NameOf(item));
            if (way != kTime_Zero) transaction.AddAction(editor->CreateTrimAction(SelectOne(item), side, way, {}));
        };
        ITrackItemGroup::Items left = ItemsOf(SelectShot(mSequence, mLeft)),
                               right = ItemsOf(SelectShot(mSequence, mRight));
        if (mIsBesideSilence)
            std::erase_if(longer == mLeft ? right : left,
                          [](const ITrackItemRef& item) { return item->GetMediaType() == kMediaType_Audio; });
        for (const ITrackItemRef& item : left) {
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

IActionRef MakeTrim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                    const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    const ITrackItemGroup::Items shots = ShotsOf(inClips);
    const TickTime way = Possible(editor->QueryTrim(inClips, inSide, inWish, {}, kRate, /*feedback*/ nullptr));
    if (shots.empty()) return editor->CreateTrimAction(inClips, inSide, way, {});
    const TickTime edge = EdgeOf(shots.front(), inSide), end = edge + way;
    const ITrackItemGroup::Items words = FindWordsBeside(inSequence, shots.front(), inSide);
    const ICompoundActionRef trim = CreateCompoundAction();
    for (const ITrackItemRef& item : ItemsOf(inClips))
        if (std::ranges::count(words, item) > 0)
            trim->AddAction(editor->CreateLiftTrackAction(item->GetMediaType(), item->GetTrackIndex(),
                                                          std::min(edge, end), std::max(edge, end)));
        else if (const TickTime itemWay = WayOf(item, inSide, edge, way); itemWay != kTime_Zero)
            trim->AddAction(editor->CreateTrimAction(SelectOne(item), inSide, itemWay, {}));
    return CreateAction(EditShots{inSequence, shots, IActionRef(trim)});
}

IActionRef MakeRoll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                    const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    const auto query = [&](const ITrackItemSelectionRef& clips) {
        return Possible(editor->QueryRoll(clips, inSide, inWish, /*transitions*/ true, kRate, /*feedback*/ nullptr));
    };
    const ITrackItemGroup::Items shots = ShotsOf(inClips);
    if (shots.empty()) return editor->CreateRollAction(inClips, inSide, query(inClips));
    const ITrackItemRef shot = shots.front();
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime beside = isTail ? shot->GetEnd() : shot->GetStart() - TickTime::TicksToTime(1);
    const ITrackItemRef neighbour = PictureAt(inSequence, beside);
    Expect(bool(IClipTrackItemRef(neighbour)), "a shot on each side of the cut"); // or there would be black
    const bool isAlone = ItemsOf(inClips).size() < ItemsOf(SelectShot(inSequence, shot)).size();
    if (!isAlone) ExpectUnlocked(inSequence, ItemsOf(SelectShot(inSequence, neighbour)));
    const bool isBesideSilence = IsSilent(inSequence, shot) || IsSilent(inSequence, neighbour);
    const TickTime way = query(isBesideSilence ? SelectOne(shot) : inClips);
    const RollCut cut(inSequence, isTail ? shot : neighbour, isTail ? neighbour : shot, way, isBesideSilence);
    const IActionRef roll = isAlone ? editor->CreateRollAction(inClips, inSide, way) : CreateAction(cut);
    return CreateAction(EditShots{inSequence, {shot, neighbour}, roll});
}

IActionRef MakeSlip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    const ISequenceEditorRef editor(inSequence);
    ExpectUnlocked(inSequence, ItemsOf(inClips));
    return editor->CreateSlipAction(inClips, Possible(editor->QuerySlip(inClips, inWish, kRate, nullptr)));
}

// It asks when it is executed: edits before it in the same step can have changed the film, and moved the clips.
template <class Make>
struct Later {
    Make mMake;

    void Commit(ITransaction& transaction) const { transaction.AddAction(mMake()); }
};

template <class Make, class... T>
IActionRef AskLater(Make inMake, const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips,
                    const T&... inRest)
{
    return CreateAction(Later{[=] { return inMake(inSequence, inClips->Clone(), inRest...); }});
}

} // namespace

IActionRef Trim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return AskLater(MakeTrim, inSequence, inClips, inSide, inWish);
}

IActionRef Roll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return AskLater(MakeRoll, inSequence, inClips, inSide, inWish);
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    return AskLater(MakeSlip, inSequence, inClips, inWish);
}

} // namespace Recipes
