#include "Trims.h"

#include <algorithm>
#include <cmath>

#include "BE/Marker/IMarkers.h"
#include "Clips.h"
#include "Companions.h"
#include "Edges.h"
#include "Expect.h"
#include "Fades.h"
#include "MoveInTime.h"
#include "Music.h"
#include "PartShots.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// A silent picture has no sound of its own. What a shot says on under it stays there when pictures of the shot go. What
// others say goes with the silent pictures, and where a face comes to light.
ITrackItemGroup::Items FindWordsBeside(const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                                       SequenceTrimType inSide)
{
    const TickTime edge = EdgeOf(inShot, inSide);
    const ITrackItemRef next = ItemBeside(inSequence, inShot, inSide);
    if (!IClipTrackItemRef(next) || Speaks(inSequence, next)) return {};
    ITrackItemGroup::Items words = ItemsOf(SelectShot(inSequence, inShot));
    const TickTime soft(0.9); // so a cut can be softer
    std::erase_if(words, [&](const ITrackItemRef& item) {
        return item->GetStart() + soft >= edge || item->GetEnd() - soft <= edge;
    });
    return words;
}

// He runs on under a silent picture, but is cut with his own. The rest stays linked with that, his recorder too.
void LiftWords(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
               const ITrackItemGroup::Items& inWords, const TickTime& inStart, const TickTime& inEnd)
{
    for (const ITrackItemRef& sound : inWords)
        transaction.AddAction(ISequenceEditorRef(inSequence)
                                  ->CreateLiftTrackAction(kMediaType_Audio, sound->GetTrackIndex(), inStart, inEnd));
    if (inWords.size() < 2 || PictureAt(inSequence, inEnd) != inShot) return;
    const ITrackItemSelectionRef shot = SelectShot(inSequence, inShot);
    for (const ITrackItemRef& sound : inWords)
        shot->AddItem(IClipTrackRef(TrackOf(inSequence, sound))->GetItemAt(kTrackItemType_Clip, inEnd));
    transaction.AddAction(ISequenceEditorRef(inSequence)->CreateLinkAction(shot));
}

void LiftWordsOfOthers(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                       const TickTime& inEnd, const ITrackItemRef& inShot)
{
    const TickTime rounding(1, inSequence->GetAudioFrameRate());
    const ITrackItemGroupRef own(SelectShot(inSequence, inShot));
    ITrackItemGroup::Items words = ClipsOf(inSequence, inStart + rounding, inEnd - rounding);
    std::erase_if(words, [&](const ITrackItemRef& clip) {
        return clip->GetMediaType() != kMediaType_Audio || own->FindItem(clip) || !IsOfShot(inSequence, clip);
    });
    for (const ITrackItemRef& clip : words) // his face would come with what was cut out
        Expect(FootageOf(clip) != FootageOf(inShot) || AreOneShot(inSequence, clip, inShot),
               "a roll of the other cut of this picture, since a sentence of " + NameOf(clip) + " was deleted here");
    LiftWords(transaction, inSequence, /*shot*/ nullptr, words, inStart, inEnd);
}

// Sound alone goes by samples. If there are pictures among the clips, all go by these.
constexpr auto& kRate = kMediaType_Audio;

TickTime Possible(const TickTime& inWay)
{
    Expect(inWay != kTime_Zero, "more footage, or room beside the clip");
    return inWay;
}

// It asks when it is executed: edits before it in the same step can have changed the film, and moved the clips. Nobody
// comes to talk into a voice that spoke alone.
template <class Edit>
struct Later {
    ISequenceRef mSequence;
    ITrackItemSelectionRef mClips;
    TickTime mWish;
    Edit mEdit;

    void Commit(ITransaction& transaction) const
    {
        ExpectUnlocked(mSequence, ItemsOf(mClips));
        const ITrackItemGroupRef clips(mClips->Clone()); // their starts can be new
        Voices voices = FindVoices(mSequence, clips->GetStart(), clips->GetEnd());
        std::erase_if(voices, [&](const auto& voice) { return clips->FindItem(voice.clip); }); // he hears that one
        const TickTime beside(1.0); // the cut of another one can move along
        const std::vector<HeardWords> words =
            FindWords(mSequence, ClipsOf(mSequence, clips->GetStart() - beside, clips->GetEnd() + beside));
        mEdit(transaction, ITrackItemSelectionRef(clips));
        MoveFades(transaction, mSequence, words);
        KeepVoicesAlone(transaction, mSequence, voices);
    }
};

// Another angle alone goes as far as its shot. Behind that it would show other words.
TickTime WithinShot(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                    const TickTime& inWish)
{
    const ITrackItemRef clip = ItemsOf(inClips).front();
    const ITrackItemGroup::Items shots = ShotsOf(SelectShot(inSequence, clip));
    if (clip->GetMediaType() != kMediaType_Video || shots.empty()) return inWish;
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime room = EdgeOf(isTail ? shots.back() : shots.front(), inSide) - EdgeOf(clip, inSide);
    return isTail ? std::min(inWish, std::max(room, kTime_Zero)) : std::max(inWish, std::min(room, kTime_Zero));
}

// These stay on what lies below them.
void EditBelow(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroup::Items& inTitles,
               const auto& inEdit)
{
    ExpectUnlocked(inSequence, inTitles);
    const std::vector<Companion> companions = LiftCompanions(transaction, inSequence, inTitles);
    inEdit();
    LandCompanions(transaction, inSequence, companions);
}

// What belongs to the shots stays on them. What lies over the cut between two hides it, and stays there.
void EditShots(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroup::Items& inShots,
               const auto& inEdit)
{
    const auto [first, last] = std::ranges::minmax(inShots, {}, [](const auto& shot) { return shot->GetStart(); });
    const TickTime cut = last->GetStart();
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    const auto hidesCut = [&](const ITrackItemRef& item) {
        if (IsVoice(inSequence, item)) return false;
        if (item->GetStart() + rounding < cut && item->GetEnd() - rounding > cut) return true;
        const SequenceTrimType side = item->GetEnd() == cut ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const ITrackItemRef next = ItemBeside(inSequence, item, side); // two photos meet there
        return EdgeOf(item, side) == cut && IClipTrackItemRef(next) && Hides(item) && Hides(next);
    };
    ITrackItemGroup::Items companions = ClipsOf(inSequence, first->GetStart(), last->GetEnd());
    std::erase_if(companions, [&](const ITrackItemRef& item) {
        return !IsCompanion(inSequence, item) || (inShots.size() > 1 && hidesCut(item));
    });
    EditBelow(transaction, inSequence, companions, [&] {
        inEdit();
        for (const ITrackItemRef& shot : inShots)
            for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, shot)))
                Expect(item->GetStart() < shot->GetEnd() && item->GetEnd() > shot->GetStart(),
                       "sound that meets its picture");
    });
}

ITrackItemGroup::Items TitlesOn(const ISequenceRef& inSequence, const ITrackItemGroup::Items& inPhotos)
{
    ITrackItemGroup::Items titles;
    for (const ITrackItemRef& photo : inPhotos)
        for (const ITrackItemRef& title : ClipsOf(inSequence, photo->GetStart(), photo->GetEnd()))
            if (title != photo && FindPhoto(inSequence, title) == photo) titles.push_back(title);
    return titles;
}

// A muted piece of the same speaker still has his lips.
bool IsBesideSilence(const ISequenceRef& inSequence, const ITrackItemRef& inShot, const ITrackItemRef& inOther)
{
    const bool isHisOwn = FootageOf(inShot) == FootageOf(inOther) && IClipTrackItemRef(inShot)->IsLinked() &&
                          IClipTrackItemRef(inOther)->IsLinked();
    return !isHisOwn && !(Speaks(inSequence, inShot) && Speaks(inSequence, inOther));
}

// Where two clips meet, their cut moves. Any other edge goes alone.
void RollEdges(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroup::Items& inLeft,
               ITrackItemGroup::Items inRight, const TickTime& inWay, const auto& inTrim)
{
    for (const ITrackItemRef& item : inLeft) {
        const ITrackItemRef next = ItemBeside(inSequence, item, kSequenceTrimType_Tail);
        if (std::erase(inRight, next) > 0)
            transaction.AddAction(
                ISequenceEditorRef(inSequence)->CreateRollAction(SelectOne(item), kSequenceTrimType_Tail, inWay));
        else
            inTrim(item, kSequenceTrimType_Tail);
    }
    for (const ITrackItemRef& item : inRight) inTrim(item, kSequenceTrimType_Head);
}

// The cut between two shots. Two speakers can have two tracks of sound, and then each sound follows its own picture. A
// silent picture only covers and uncovers what is said: no sound moves, unless a face would have no words.
void RollCut(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inLeft,
             const ITrackItemRef& inRight, const TickTime& inWay)
{
    const TickTime old = inRight->GetStart(), cut = old + inWay;
    const ITrackItemRef& longer = inWay > kTime_Zero ? inLeft : inRight;
    const bool isBesideSilence = IsBesideSilence(inSequence, inLeft, inRight);
    if (isBesideSilence && IClipTrackItemRef(longer)->IsLinked() && Speaks(inSequence, longer)) // it has lips
        LiftWordsOfOthers(transaction, inSequence, std::min(old, cut), std::max(old, cut), longer);
    ITrackItemGroup::Items meeting; // the first edge that moves can come to lie at another one
    const auto trim = [&](const ITrackItemRef& item, SequenceTrimType side) {
        const TickTime rest = cut - EdgeOf(item, side);
        const TickTime wish = isBesideSilence && item->GetMediaType() == kMediaType_Audio
                                  ? std::clamp(rest, std::min(inWay, kTime_Zero), std::max(inWay, kTime_Zero))
                              : std::ranges::count(meeting, item) > 0 ? inWay
                                                                      : WayOf(item, side, old, inWay);
        const TickTime way = TrimOne(transaction, inSequence, item, side, wish);
        // Lips would have other words if it stayed behind.
        const bool reachesCut = side == kSequenceTrimType_Tail ? way >= rest : way <= rest;
        Expect(reachesCut || std::abs((way - wish).ToSeconds()) < 0.02, "room, or more footage, for " + NameOf(item));
    };
    const auto select = [&](const ITrackItemRef& shot, SequenceTrimType side) {
        const ITrackItemGroup::Items items = ItemsOf(SelectEdge(SelectShot(inSequence, shot), side, old, inWay));
        std::ranges::copy_if(items, std::back_inserter(meeting),
                             [&](const ITrackItemRef& item) { return MeetsWords(inSequence, item, side); });
        return items;
    };
    ITrackItemGroup::Items left = select(inLeft, kSequenceTrimType_Tail),
                           right = select(inRight, kSequenceTrimType_Head);
    for (ITrackItemGroup::Items* items : {&left, &right})
        std::erase_if(*items, [&](const ITrackItemRef& item) {
            const bool isShorter = (items == &left) != (longer == inLeft);
            return isBesideSilence && item->GetMediaType() == kMediaType_Audio &&
                   (isShorter || IClipTrackItemRef(item)->IsMuted());
        });
    RollEdges(transaction, inSequence, left, right, inWay, trim);
}

// Music, a label or a chapter that begins or ends at the cut still does, unless words stay there. But what cannot get
// longer does not begin earlier, or the last of its pictures would be without it.
void RollWithMusic(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inLeft,
                   const ITrackItemRef& inRight, const TickTime& inWay)
{
    const Change atCut{inRight->GetStart(), inRight->GetStart(), kTime_Zero};
    std::vector<Song> songs = LiftMusic(transaction, inSequence, atCut);
    for (Song& song : songs) {
        song.isLast = false; // the film stays as long
        if (song.head.shot == inRight && FindRest(song.clip) < -inWay) song.head = {};
    }
    RollCut(transaction, inSequence, inLeft, inRight, inWay);
    const TickTime cut = atCut.start, tick = TickTime::TicksToTime(1);
    const bool wordsStay = std::ranges::any_of(ClipsOf(inSequence, cut - tick, cut + tick), [&](const auto& words) {
        return IsHeard(inSequence, words) && (words->GetStart() == cut || words->GetEnd() == cut);
    });
    for (Song& song : songs)
        if (song.isVoice || (wordsStay && song.clip->GetMediaType() == kMediaType_Audio)) song.head = song.tail = {};
    const IMarkerRef note = IMarkerOwnerRef(inSequence)->GetMarkers()->GetMarkerAtTime(cut);
    if (note && IsChapter(note) && !wordsStay) MoveNote(transaction, inSequence, note, cut + inWay);
    LandMusic(transaction, inSequence, songs, atCut, /*parted*/ false);
}

// Pictures or sounds alone: a speaker can be heard before he is seen, or run on. Other recordings of both shots that
// begin or end there come along.
void RollAlone(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
               SequenceTrimType inSide, const TickTime& inWay)
{
    const TickTime cut = EdgeOf(inClip, inSide), rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2;
    const auto select = [&](const ITrackItemRef& clip, SequenceTrimType side) {
        ITrackItemGroup::Items items;
        if (IClipTrackItemRef(clip)) items = ItemsOf(SelectShot(inSequence, clip));
        std::erase_if(items, [&](const ITrackItemRef& item) {
            const TickTime lag = EdgeOf(item, side) - cut;
            return item->GetMediaType() != inClip->GetMediaType() || std::max(lag, -lag) >= rounding;
        });
        return items;
    };
    const ITrackItemRef next = ItemBeside(inSequence, inClip, inSide);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    RollEdges(
        transaction, inSequence, select(isTail ? inClip : next, kSequenceTrimType_Tail),
        select(isTail ? next : inClip, kSequenceTrimType_Head), inWay,
        [&](const ITrackItemRef& item, SequenceTrimType side) { TrimOne(transaction, inSequence, item, side, inWay); });
}

} // namespace

IActionRef Trim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return CreateAction(Later{
        inSequence, inClips, inWish, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
            const ISequenceEditorRef editor(inSequence);
            const ITrackItemGroup::Items shots = ShotsOf(clips);
            const auto query = [&](const ITrackItemSelectionRef& trimmed, const TickTime& wish) {
                return Possible(editor->QueryTrim(trimmed, inSide, wish, {}, kRate, /*feedback*/ nullptr));
            };
            if (shots.empty()) {
                const TickTime way = query(clips, WithinShot(inSequence, clips, inSide, inWish));
                return EditBelow(transaction, inSequence, TitlesOn(inSequence, ItemsOf(clips)), [&] {
                    transaction.AddAction(editor->CreateTrimAction(clips->Clone(), inSide, way, {}));
                });
            }
            const TickTime edge = EdgeOf(shots.front(), inSide);
            const ITrackItemSelectionRef atEdge = SelectEdge(clips, inSide, edge, inWish);
            const TickTime way = query(atEdge, inWish), end = edge + way;
            const ITrackItemGroup::Items words = FindWordsBeside(inSequence, shots.front(), inSide);
            EditShots(transaction, inSequence, shots, [&] {
                const bool isTail = inSide == kSequenceTrimType_Tail;
                LiftAngles(transaction, inSequence, shots.front(), isTail ? end : edge, isTail ? edge : end);
                for (const ITrackItemRef& item : ItemsOf(atEdge))
                    if (std::ranges::count(words, item) == 0)
                        TrimOne(transaction, inSequence, item, inSide, WayOf(item, inSide, edge, way));
                LiftWords(transaction, inSequence, shots.front(), words, std::min(edge, end), std::max(edge, end));
            });
        }});
}

IActionRef Roll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return CreateAction(Later{
        inSequence, inClips, inWish, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
            const ISequenceEditorRef editor(inSequence);
            const ITrackItemGroup::Items shots = ShotsOf(clips);
            const auto query = [&](const ITrackItemSelectionRef& rolled, const TickTime& wish) {
                return Possible(editor->QueryRoll(rolled, inSide, wish, /*transitions*/ true, kRate, nullptr));
            };
            if (shots.empty()) {
                ITrackItemGroup::Items photos = ItemsOf(clips);
                if (const ITrackItemRef next = ItemBeside(inSequence, photos.front(), inSide); IClipTrackItemRef(next))
                    photos.push_back(next);
                const TickTime way = query(clips, WithinShot(inSequence, clips, inSide, inWish));
                return EditBelow(transaction, inSequence, TitlesOn(inSequence, photos), [&] {
                    if (ItemsOf(clips).size() > 1) // a cutaway, with its own sound
                        return transaction.AddAction(editor->CreateRollAction(clips, inSide, way));
                    RollAlone(transaction, inSequence, ItemsOf(clips).front(), inSide, way);
                });
            }
            const ITrackItemRef shot = shots.front();
            const ITrackItemRef neighbour = ItemBeside(inSequence, shot, inSide);
            Expect(bool(IClipTrackItemRef(neighbour)), "a shot on each side of the cut"); // or there would be black
            const bool isAlone = ItemsOf(clips).size() < ItemsOf(SelectShot(inSequence, shot)).size();
            if (!isAlone) ExpectUnlocked(inSequence, ItemsOf(SelectShot(inSequence, neighbour)));
            const TickTime cut = EdgeOf(shot, inSide);
            const TickTime way = query(
                IsBesideSilence(inSequence, shot, neighbour) ? SelectOne(shot) : SelectEdge(clips, inSide, cut, inWish),
                inWish);
            const bool isTail = inSide == kSequenceTrimType_Tail, isLonger = isTail == (way > kTime_Zero);
            EditShots(transaction, inSequence, {shot, neighbour}, [&] {
                LiftAngles(transaction, inSequence, isLonger ? neighbour : shot, std::min(cut, cut + way),
                           std::max(cut, cut + way));
                if (isAlone) return RollAlone(transaction, inSequence, shot, inSide, way);
                RollWithMusic(transaction, inSequence, isTail ? shot : neighbour, isTail ? neighbour : shot, way);
            });
        }});
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    return CreateAction(
        Later{inSequence, inClips, inWish, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
                  const ISequenceEditorRef editor(inSequence);
                  const TickTime way = Possible(editor->QuerySlip(clips, inWish, kRate, nullptr));
                  EditBelow(transaction, inSequence, TitlesOn(inSequence, ItemsOf(clips)),
                            [&] { transaction.AddAction(editor->CreateSlipAction(clips, way)); });
              }});
}

} // namespace Recipes
