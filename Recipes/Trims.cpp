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

// A silent picture has no sound of its own. What a shot says on under it stays when pictures of the shot go.
ITrackItemGroup::Items FindWordsBeside(const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                                       SequenceTrimType inSide)
{
    const TickTime edge = EdgeOf(inShot, inSide);
    const ITrackItemRef next = ItemBeside(inSequence, inShot, inSide);
    if (!IClipTrackItemRef(next) || Speaks(inSequence, next)) return {};
    ITrackItemGroup::Items words = ItemsOf(SelectShot(inSequence, inShot));
    std::erase_if(words, [&](const ITrackItemRef& item) { return item->GetStart() >= edge || item->GetEnd() <= edge; });
    return words;
}

// He speaks on under a silent picture, but not where a face comes to light.
void LiftWordsOfOthers(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inStart,
                       const TickTime& inEnd, const ITrackItemRef& inShot)
{
    const TickTime rounding(1, inSequence->GetAudioFrameRate());
    const ITrackItemGroupRef own(SelectShot(inSequence, inShot));
    for (const ITrackItemRef& clip : ClipsOf(inSequence, inStart + rounding, inEnd - rounding)) {
        if (clip->GetMediaType() != kMediaType_Audio || own->FindItem(clip) || !IsOfShot(inSequence, clip)) continue;
        Expect(FootageOf(clip) != FootageOf(inShot) || AreOneShot(inSequence, clip, inShot), // or his face would come
               "a roll of the other cut of this picture, since a sentence of " + NameOf(clip) + " was deleted here");
        transaction.AddAction(ISequenceEditorRef(inSequence)
                                  ->CreateLiftTrackAction(kMediaType_Audio, clip->GetTrackIndex(), inStart, inEnd));
    }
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

// What belongs to the clips stays on them. What lies over the cut between two shots hides it, and stays there.
void EditBelow(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroup::Items& inClips,
               const auto& inEdit)
{
    const auto [first, last] = std::ranges::minmax(inClips, {}, [](const auto& clip) { return clip->GetStart(); });
    const TickTime cut = last->GetStart();
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    const auto hidesCut = [&](const ITrackItemRef& item) {
        if (item->GetStart() + rounding < cut && item->GetEnd() - rounding > cut) return true;
        const SequenceTrimType side = item->GetEnd() == cut ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const ITrackItemRef next = ItemBeside(inSequence, item, side); // two photos meet there
        return EdgeOf(item, side) == cut && IClipTrackItemRef(next) && Hides(item) && Hides(next);
    };
    const bool isFilm = !ShotsOf(SelectOne(first)).empty(); // on anything else lie its titles alone
    ITrackItemGroup::Items companions = ClipsOf(inSequence, first->GetStart(), last->GetEnd());
    std::erase_if(companions, [&](const ITrackItemRef& item) {
        const bool isOnClips =
            isFilm ? IsCompanion(inSequence, item) : std::ranges::count(inClips, FindPhoto(inSequence, item)) > 0;
        return !isOnClips || std::ranges::count(inClips, item) > 0 || (first->GetStart() < cut && hidesCut(item));
    });
    ExpectUnlocked(inSequence, companions);
    const std::vector<Companion> lifted = LiftCompanions(transaction, inSequence, companions);
    inEdit();
    LandCompanions(transaction, inSequence, lifted);
}

// Two speakers can have two tracks of sound, and then each sound follows its own picture. A silent picture only covers
// and uncovers what is said: no sound moves, unless a face would have no words. Pictures or sounds alone take along
// what begins or ends there, such as a recorder.
void RollCut(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inClip,
             SequenceTrimType inSide, const TickTime& inWay, bool inIsAlone)
{
    const TickTime old = EdgeOf(inClip, inSide), cut = old + inWay,
                   rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2;
    const ITrackItemRef next = ItemBeside(inSequence, inClip, inSide);
    const ITrackItemRef& longer = (inSide == kSequenceTrimType_Tail) == (inWay > kTime_Zero) ? inClip : next;
    const bool isBesideSilence = !inIsAlone && !(Speaks(inSequence, inClip) && Speaks(inSequence, next));
    if (isBesideSilence && IClipTrackItemRef(longer)->IsLinked() && Speaks(inSequence, longer)) // it has lips
        LiftWordsOfOthers(transaction, inSequence, std::min(old, cut), std::max(old, cut), longer);
    const auto select = [&](const ITrackItemRef& shot, SequenceTrimType side) {
        ITrackItemGroup::Items items;
        if (IClipTrackItemRef(shot)) items = ItemsOf(SelectEdge(SelectShot(inSequence, shot), side, old));
        std::erase_if(items, [&](const ITrackItemRef& item) {
            const TickTime lag = EdgeOf(item, side) - old;
            if (inIsAlone) return item->GetMediaType() != inClip->GetMediaType() || std::max(lag, -lag) >= rounding;
            return isBesideSilence && item->GetMediaType() == kMediaType_Audio &&
                   (shot != longer || IClipTrackItemRef(item)->IsMuted());
        });
        return items;
    };
    const auto trim = [&](const ITrackItemRef& item, SequenceTrimType side) {
        const TickTime rest = cut - EdgeOf(item, side);
        const TickTime wish = isBesideSilence && item->GetMediaType() == kMediaType_Audio
                                  ? std::clamp(rest, std::min(inWay, kTime_Zero), std::max(inWay, kTime_Zero))
                                  : WayOf(item, side, old, inWay);
        const TickTime way = TrimOne(transaction, inSequence, item, side, wish);
        Expect(inIsAlone || std::abs((way - wish).ToSeconds()) < 0.02, "room, or more footage, for " + NameOf(item));
    };
    ITrackItemGroup::Items others = select(next, OtherSide(inSide));
    for (const ITrackItemRef& item : select(inClip, inSide))
        if (std::erase(others, ItemBeside(inSequence, item, inSide)) > 0) // they meet
            transaction.AddAction(ISequenceEditorRef(inSequence)->CreateRollAction(SelectOne(item), inSide, inWay));
        else
            trim(item, inSide);
    for (const ITrackItemRef& item : others) trim(item, OtherSide(inSide));
}

// Music, a label or a chapter that begins or ends at the cut still does, unless words stay there.
void RollWithMusic(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot,
                   SequenceTrimType inSide, const TickTime& inWay)
{
    const TickTime cut = EdgeOf(inShot, inSide), tick = TickTime::TicksToTime(1);
    const Change atCut{cut, cut, kTime_Zero};
    std::vector<Song> songs = LiftMusic(transaction, inSequence, atCut);
    for (Song& song : songs) song.isLast = false; // the film stays as long
    RollCut(transaction, inSequence, inShot, inSide, inWay, /*alone*/ false);
    const bool wordsStay = std::ranges::any_of(ClipsOf(inSequence, cut - tick, cut + tick), [&](const auto& words) {
        return IsHeard(inSequence, words) && (words->GetStart() == cut || words->GetEnd() == cut);
    });
    const IMarkerRef note = IMarkerOwnerRef(inSequence)->GetMarkers()->GetMarkerAtTime(cut);
    const bool isChapter = note && IsChapter(note); // which begins with its song
    for (Song& song : songs)
        if (song.isVoice || (wordsStay && !isChapter && song.clip->GetMediaType() == kMediaType_Audio))
            song.head = song.tail = {};
    if (isChapter) MoveNote(transaction, inSequence, note, cut + inWay);
    LandMusic(transaction, inSequence, songs, atCut, /*parted*/ false);
}

} // namespace

IActionRef Trim(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return CreateAction(Later{
        inSequence, inClips, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
            const ITrackItemGroup::Items shots = ShotsOf(clips), all = shots.empty() ? ItemsOf(clips) : shots;
            const ITrackItemRef& clip = all.front();
            const TickTime edge = EdgeOf(clip, inSide);
            const ITrackItemSelectionRef atEdge = SelectEdge(clips, inSide, edge);
            const ISequenceEditorRef editor(inSequence);
            const TickTime way = Possible(editor->QueryTrim(atEdge, inSide, inWish, {}, kRate, /*feedback*/ nullptr));
            const ITrackItemGroup::Items words = FindWordsBeside(inSequence, clip, inSide);
            EditBelow(transaction, inSequence, all, [&] {
                if (shots.empty()) return transaction.AddAction(editor->CreateTrimAction(atEdge, inSide, way, {}));
                const bool isTail = inSide == kSequenceTrimType_Tail;
                LiftAngles(transaction, inSequence, clip, isTail ? edge + way : edge, isTail ? edge : edge + way);
                for (const ITrackItemRef& item : ItemsOf(atEdge))
                    if (std::ranges::count(words, item) == 0)
                        TrimOne(transaction, inSequence, item, inSide, WayOf(item, inSide, edge, way));
            });
        }});
}

IActionRef Roll(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, SequenceTrimType inSide,
                const TickTime& inWish)
{
    return CreateAction(Later{
        inSequence, inClips, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
            const ITrackItemGroup::Items shots = ShotsOf(clips);
            const bool isFilm = !shots.empty();
            const ITrackItemRef clip = isFilm ? shots.front() : ItemsOf(clips).front(),
                                next = ItemBeside(inSequence, clip, inSide);
            Expect(!isFilm || IClipTrackItemRef(next), "a shot on each side of the cut"); // or there would be black
            const bool isAlone = !isFilm || ItemsOf(clips).size() < ItemsOf(SelectShot(inSequence, clip)).size();
            if (!isAlone) ExpectUnlocked(inSequence, ItemsOf(SelectShot(inSequence, next)));
            const TickTime cut = EdgeOf(clip, inSide),
                           way = Possible(ISequenceEditorRef(inSequence)
                                              ->QueryRoll(SelectOne(clip), inSide, inWish, /*transitions*/ true, kRate,
                                                          /*feedback*/ nullptr));
            const bool isLonger = (inSide == kSequenceTrimType_Tail) == (way > kTime_Zero);
            EditBelow(transaction, inSequence, isFilm ? ITrackItemGroup::Items{clip, next} : ItemsOf(clips), [&] {
                if (isFilm)
                    LiftAngles(transaction, inSequence, isLonger ? next : clip, std::min(cut, cut + way),
                               std::max(cut, cut + way));
                if (isAlone)
                    RollCut(transaction, inSequence, clip, inSide, way, /*alone*/ true);
                else
                    RollWithMusic(transaction, inSequence, clip, inSide, way);
            });
        }});
}

IActionRef Slip(const ISequenceRef& inSequence, const ITrackItemSelectionRef& inClips, const TickTime& inWish)
{
    return CreateAction(Later{inSequence, inClips, [=](ITransaction& transaction, const ITrackItemSelectionRef& clips) {
                                  const ISequenceEditorRef editor(inSequence);
                                  const TickTime way = Possible(editor->QuerySlip(clips, inWish, kRate, nullptr));
                                  EditBelow(transaction, inSequence, ItemsOf(clips),
                                            [&] { transaction.AddAction(editor->CreateSlipAction(clips, way)); });
                              }});
}

} // namespace Recipes
