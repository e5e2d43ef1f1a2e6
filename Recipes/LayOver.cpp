#include "LayOver.h"

#include <algorithm>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Expect.h"
#include "MoveInTime.h"
#include "PartShots.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

static bool IsSpeech(const ITrackItemRef& inNewClip) // or other sound, but not only a ding
{
    return IClipTrackItemRef(inNewClip) && inNewClip->GetMediaType() == kMediaType_Audio && !IsDing(inNewClip);
}

bool IsLoud(const ITrackItemRef& inNewClip) { return IsSpeech(inNewClip) && !IClipTrackItemRef(inNewClip)->IsMuted(); }

TickTime StartOf(const ITrackItemSelectionRef& inPiece) // the sound of a copy, or a cutaway, can begin earlier
{
    Expect(!ItemsOf(inPiece).empty(), "a clip");
    const ITrackItemGroup::Items shots = ShotsOf(inPiece);
    return shots.empty() ? ITrackItemGroupRef(inPiece)->GetStart() : shots.front()->GetStart();
}

// On the tracks of the new ones.
static ITrackItemGroup::Items FindCovered(const ISequenceRef& inSequence, const ITrackItemGroup::Items& inNewClips)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 4; // sound can begin between two pictures
    const auto trackOf = [](const auto& clip) { return std::pair(clip->GetMediaType(), clip->GetTrackIndex()); };
    ITrackItemGroup::Items covered;
    for (const ITrackItemRef& clip : inNewClips)
        std::ranges::copy_if(ClipsOf(inSequence, clip->GetStart() + rounding, clip->GetEnd() - rounding),
                             std::back_inserter(covered),
                             [&](const ITrackItemRef& old) { return trackOf(old) == trackOf(clip); });
    return covered;
}

// | A |  B  | C |  ->  | A |B|   | C |        The words of B go on there if the new picture is silent.
static void MakeWay(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                    bool inSpeaks)
{
    const TickTime start = inPicture->GetStart(), end = inPicture->GetEnd();
    const bool isShot = inPicture->GetTrackIndex() == 0;
    ITrackItemGroup::Items clips; // what belongs to the covered pictures
    for (const ITrackItemRef& old : FindCovered(inSequence, {inPicture})) {
        if (IsOfShot(inSequence, old) != isShot) continue;                  // a recording is covered alone
        const bool isSeen = old->GetStart() < start || old->GetEnd() > end; // then his words stay under a photo
        if (old->GetEnd() > end) {                                          // what is left keeps its own sound
            ExpectUnlocked(inSequence, ItemsOf(SelectShot(inSequence, old)));
            if (inSpeaks || old->GetStart() < start) // otherwise it only begins later
                CutTracks(transaction, inSequence, {TrackOf(inSequence, old)}, end);
        }
        for (const SequenceTrimType side : {kSequenceTrimType_Head, kSequenceTrimType_Tail})
            if (const TickTime edge = EdgeOf(old, side);
                inSpeaks && edge >= start && edge <= end &&
                !(isSeen && IsSilent(inSequence, ItemBeside(inSequence, old, side))) &&
                !AreOneShot(inSequence, FindSpeaker(inSequence, edge, side), old))
                RollSoundBack(transaction, inSequence, old, side);
        std::ranges::copy(ItemsOf(SelectShot(inSequence, old)), std::back_inserter(clips));
    }
    for (const ITrackItemRef& clip : ClipsOf(inSequence, start, end)) // he can speak on under a photo beside him
        if (isShot && IsOfShot(inSequence, clip) && std::ranges::count(clips, FootageOf(clip), FootageOf) > 0)
            clips.push_back(clip);
    const ICompoundActionRef lift = CreateCompoundAction(); // the first one takes the link with it
    for (const ITrackItemRef& clip : clips) {
        const TickTime from = std::max(start, clip->GetStart()), to = std::min(end, clip->GetEnd());
        if (from >= to || (isShot && !inSpeaks && clip->GetMediaType() == kMediaType_Audio)) continue;
        ExpectUnlocked(inSequence, {clip});
        lift->AddAction(ISequenceEditorRef(inSequence)
                            ->CreateLiftTrackAction(clip->GetMediaType(), clip->GetTrackIndex(), from, to));
    }
    transaction.AddAction(IActionRef(lift));
}

// Titles keep to what is left of their pictures, and a voice to what is seen there now.
static void Overwrite(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemGroup::Items& inPiece,
                      const ITrackItemGroupRef& inNewClips, const IActionRef& inAdd)
{
    const bool speaks = std::ranges::any_of(inPiece, IsSpeech);
    const auto isSeen = [](const auto& item) { return IClipTrackItemRef(item) && Hides(item); };
    ITrackItemGroup::Items pictures, sounds;
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Video, pictures);
    inNewClips->GetItemsOfType(kTrackItemType_Clip, kMediaType_Audio, sounds);
    const ITrackItemGroup::Items shots = ShotsOf(inNewClips), covered = FindCovered(inSequence, pictures);
    const TickTime start = inNewClips->GetStart(), end = inNewClips->GetEnd();
    const Change change =
        shots.empty() ? Change{} : Change{shots.front()->GetStart(), shots.back()->GetEnd(), kTime_Zero};
    for (const TickTime& time : {change.start, change.end})
        if (speaks) CutAbove(transaction, inSequence, time); // a slide would hide his face
    ITrackItemGroup::Items titles, voices;
    if (!covered.empty())
        for (const ITrackItemRef& clip : ClipsOf(inSequence, start, end)) {
            if (!IsCompanion(inSequence, clip)) continue;
            const ITrackItemRef photo = FindPhoto(inSequence, clip);
            if (IsVoice(inSequence, clip) || (IsDing(clip) && !speaks)) // it goes on under another photo
                voices.push_back(clip);
            else if (!shots.empty() || (photo != clip && std::ranges::count(covered, photo) > 0))
                titles.push_back(clip);
        }
    ExpectUnlocked(inSequence, titles);
    const std::vector<Companion> companions = LiftCompanions(transaction, inSequence, titles);
    for (const ITrackItemRef& picture : pictures) MakeWay(transaction, inSequence, picture, speaks);
    for (const ITrackItemRef& old : FindCovered(inSequence, sounds)) {
        Expect(pictures.empty(), "a track for its sound without " + NameOf(old) +
                                     (std::ranges::any_of(inPiece, isSeen) ? ", or its picture alone" : ""));
        for (const TickTime& time : {start, end}) // or what is left has no link
            if (IClipTrackItemRef(old)->IsLinked())
                CutTracks(transaction, inSequence, {TrackOf(inSequence, old)}, time);
    }
    transaction.AddAction(inAdd);
    LandCompanions(transaction, inSequence, companions, change);
    for (const ITrackItemRef& voice : voices)
        if (IsThere(inSequence, voice)) transaction.AddAction(GroupWithShot{inSequence, voice});
}

// The engine would take the next one in place of a higher one.
static void AddTracksBelow(ITransaction& transaction, const ITrackGroupRef& inTracks, const ITrackItemRef& inClip,
                           ORX::UInt64 inIndex)
{
    while (inTracks->GetClipTrackCount() < inIndex) {
        const ITrackItemGroup::Items copy = ItemsOf(SelectOne(inClip)->DeepClone()), none;
        const std::vector<int> next{int(inTracks->GetClipTrackCount())};
        const bool isPicture = inClip->GetMediaType() == kMediaType_Video;
        transaction.AddAction(inTracks->CreateAutoAddTracksAction(TrackItemSelectionFactory::CreateLinkedSelection(
            isPicture ? copy : none, isPicture ? none : copy, next, next)));
    }
}

// Every edit goes this way: ask whether it can be made, have the action made, execute it.
void LayOver::Commit(ITransaction& transaction) const
{
    for (const ITrackItemRef& clip : ItemsOf(mPiece)) {
        const ITrackGroupRef tracks = mSequence->GetTrackGroup(clip->GetMediaType());
        const int track = clip->GetMediaType() == kMediaType_Video ? mTrack : mSoundTrack;
        const ORX::UInt64 index = clip->GetTrackIndex() + track;
        if (track > 0 && IClipTrackItemRef(clip)) AddTracksBelow(transaction, tracks, clip, index);
        if (index < tracks->GetClipTrackCount() && ITrackRef(tracks->GetClipTrack(index))->IsLocked())
            Expect(false, "an unlocked track for " + NameOf(clip)); // the engine would take another one
    }
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemGroupRef piece(mPiece);
    TickTime time = mTime;
    if (piece->ContainsMediaType(kMediaType_Video)) // the mouse lies on a picture, and not between two of them
        time.AlignToFrame(mSequence->GetVideoFrameRate());
    const TickTime offset = time - StartOf(mPiece);
    Expect(piece->GetStart() + offset >= kTime_Zero, "titles and sound that begin with their picture, or a later time");
    const auto& rate = kMediaType_Audio; // sound alone lies on its sample; pictures keep to their own rate
    ITrackItemGroupRef newClips;
    const SequenceResult answer = editor->QueryAddItems(mPiece, offset, mTrack, mSoundTrack, /*insert*/ false, false,
                                                        rate, /*check nesting*/ true, nullptr, &newClips);
    Expect(answer == kSequenceResult_Ok, "room for the piece");
    const IActionRef add = editor->CreateAddItemsAction(mPiece, offset, mTrack, mSoundTrack, {},
                                                        /*insert*/ false, false, false, rate);
    Overwrite(transaction, mSequence, ItemsOf(mPiece), newClips, add);
    AlignSound(transaction, mSequence, mPiece, mTime);
    const TickTime frame(1, mSequence->GetVideoFrameRate());
    for (const ITrackItemRef& rest : ClipsOf(mSequence, piece->GetStart() - frame, piece->GetEnd() + frame))
        if (rest->GetDuration() < frame) // of what it covers
            transaction.AddAction(editor->CreateRemoveItemsAction(SelectOne(rest), /*ripple*/ false));
}

} // namespace Recipes
