#include "PartShots.h"

#include <algorithm>
#include <cmath>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

static auto EdgeOf(const auto& inClip, bool inIsEnd) { return inIsEnd ? inClip->GetEnd() : inClip->GetStart(); }

bool IsSilent(const ISequenceRef& inSequence, const ITrackItemRef& inPicture)
{
    if (!IClipTrackItemRef(inPicture) || inSequence->GetLink(inPicture, /*search groups*/ true)) return false;
    const ITrackItemGroupRef group = inSequence->GetGroup(inPicture);
    return !group || !group->ContainsMediaType(kMediaType_Audio);
}

// The next shot that has sound, or a gap.
static ITrackItemRef FindSpeaker(const ISequenceRef& inSequence, const TickTime& inTime, bool inIsBehind)
{
    const TickTime before = TickTime::TicksToTime(inIsBehind ? 0 : 1);
    ITrackItemRef shot = PictureAt(inSequence, inTime - before);
    while (IsSilent(inSequence, shot)) shot = PictureAt(inSequence, EdgeOf(shot, inIsBehind) - before);
    return shot;
}

// Up to his picture, if he was cut off at the edge, where the other one was heard. His recorder can have been started
// late.
static void GiveSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inSpeaker,
                          bool inIsTail, const TickTime& inEdge)
{
    const ISequenceEditorRef editor(inSequence);
    const SequenceTrimType side = inIsTail ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
    const TickTime way = EdgeOf(inSpeaker, inIsTail) - inEdge;
    if (inIsTail ? way <= kTime_Zero : way >= kTime_Zero) return;
    for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, inSpeaker))) {
        if (EdgeOf(sound, inIsTail) != inEdge) continue;
        const TickTime possible = editor->QueryTrim(SelectOne(sound), side, way, {}, kMediaType_Audio, nullptr);
        if (std::abs((way - possible).ToSeconds()) < 0.001)
            transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), side, way, {}));
    }
}

//     V | A | B |          V | A | B |
//     A |  A  |B|    ->    A | A | B |
void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide, Words* outWords)
{
    if (!IClipTrackItemRef(inPicture)) return; // a gap
    const ISequenceEditorRef editor(inSequence);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const TickTime cut = EdgeOf(inPicture, isTail);
    const ITrackItemRef neighbour = FindSpeaker(inSequence, cut, isTail);
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime edge = EdgeOf(item, isTail), way = cut - edge;
        if (isTail ? way >= kTime_Zero : way <= kTime_Zero) continue;
        Expect(item->GetStart() < inPicture->GetEnd() && item->GetEnd() > inPicture->GetStart(),
               "sound that meets its picture");
        transaction.AddAction(editor->CreateTrimAction(SelectOne(item), inSide, way, {}));
        if (outWords) {
            const TickTime room = IClipTrackItemRef(neighbour) ? EdgeOf(neighbour, !isTail) - cut : -way;
            const TickTime alone = isTail ? std::min(-way, room) : std::max(-way, room);
            outWords->push_back({inPicture, item, -way, alone});
        }
        if (IClipTrackItemRef(neighbour)) GiveSoundBack(transaction, inSequence, neighbour, !isTail, edge);
    }
}

//     V | A | Photo | B |          V | A | Photo | B |
//     A | A |       | B |    ->    A |  A  |     | B |
void RunOn(ITransaction& transaction, const ISequenceRef& inSequence, const Words& inWords)
{
    const ISequenceEditorRef editor(inSequence);
    const TickTime rounding(1, inSequence->GetVideoFrameRate());
    for (const auto& [picture, sound, way, alone] : inWords) {
        const bool isTail = way > kTime_Zero;
        const ITrackItemRef next = FindSpeaker(inSequence, EdgeOf(picture, isTail), isTail);
        const TickTime room = (next ? EdgeOf(next, !isTail) : kTime_Zero) - EdgeOf(sound, isTail);
        const TickTime wish = isTail ? std::min(way, room) : std::max(way, room);
        const SequenceTrimType side = isTail ? kSequenceTrimType_Tail : kSequenceTrimType_Head;
        const TickTime possible = editor->QueryTrim(SelectOne(sound), side, wish, {}, kMediaType_Audio, nullptr);
        const TickTime lost = isTail ? alone - possible : possible - alone;
        Expect(lost <= rounding,
               "silent pictures beside " + NameOf(sound) + " for all of its words, or a shorter sound");
        transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), side, possible, {}));
    }
}

void TakeWordsBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inShot)
{
    const ITrackItemRef before = FindSpeaker(inSequence, inShot->GetStart(), /*behind*/ false);
    const ITrackItemRef behind = FindSpeaker(inSequence, inShot->GetEnd(), /*behind*/ true);
    if (!AreOneShot(inSequence, before, inShot)) RollSoundBack(transaction, inSequence, inShot, kSequenceTrimType_Head);
    if (!AreOneShot(inSequence, inShot, behind)) RollSoundBack(transaction, inSequence, inShot, kSequenceTrimType_Tail);
}

// The lowest track of pictures, and those where the sounds of shots lie. Music can lie there, too. It stays whole, and
// is known by its footage, which has no pictures.
static std::vector<ITrackRef> TracksOfShots(const ISequenceRef& inSequence, const TickTime& inTime)
{
    std::vector<ITrackRef> tracks;
    for (const ITrackItemRef& shot : ShotsOf(inSequence))
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, shot)))
            if (const ITrackRef track = TrackOf(inSequence, item); std::ranges::find(tracks, track) == tracks.end())
                tracks.push_back(track);
    std::erase_if(tracks, [&](const ITrackRef& track) {
        const ITrackItemRef clip = IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime);
        return IClipTrackItemRef(clip) && !FootageOf(clip)->ContainsMedia(kMediaType_Video);
    });
    return tracks;
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime, Words* outWords,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    const ITrackItemRef before = FindSpeaker(inSequence, inTime, /*behind*/ false);
    const ITrackItemRef behind = FindSpeaker(inSequence, inTime, /*behind*/ true);
    if (!AreOneShot(inSequence, before, behind)) {
        const bool runsOn = outWords != nullptr;
        if (runsOn || !before || !IsSilent(inSequence, PictureAt(inSequence, before->GetEnd())))
            RollSoundBack(transaction, inSequence, before, kSequenceTrimType_Tail, outWords);
        if (runsOn || !IsSilent(inSequence, PictureAt(inSequence, behind->GetStart() - TickTime::TicksToTime(1))))
            RollSoundBack(transaction, inSequence, behind, kSequenceTrimType_Head, outWords);
    }

    const std::vector<ITrackRef> tracks = TracksOfShots(inSequence, inTime);
    if (!tracks.empty()) return CutTracks(transaction, inSequence, tracks, inTime);
    for (const ITrackItemRef& sound : MusicOf(inSequence)) // or speech, in a film of sound alone
        Expect(sound->GetStart() >= inTime || sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

void CutTracks(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
               const TickTime& inTime)
{
    const TickTime rounding = TickTime(1, inSequence->GetVideoFrameRate()) / 2; // sound can end between two pictures
    for (const ITrackRef& track : inTracks) {
        const ITrackItemRef clip = IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime);
        if (clip->GetStart() + rounding < inTime && clip->GetEnd() - rounding > inTime)
            transaction.AddAction(ISequenceEditorRef(inSequence)
                                      ->CreateRazorTrackAction(track->GetMediaType(), track->GetIndex(), inTime,
                                                               /*linked items*/ true, kMediaType_Video));
    }
}

} // namespace Recipes
