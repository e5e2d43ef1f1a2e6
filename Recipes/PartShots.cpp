#include "PartShots.h"

#include <algorithm>
#include <cmath>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide)
{
    if (!IClipTrackItemRef(inPicture)) return; // a gap
    const ISequenceEditorRef editor(inSequence);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const auto getEdge = [](const auto& item, bool isEnd) { return isEnd ? item->GetEnd() : item->GetStart(); };
    const TickTime cut = getEdge(inPicture, isTail);
    const ITrackItemRef neighbour = PictureAt(inSequence, isTail ? cut : cut - TickTime::TicksToTime(1));
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime edge = getEdge(item, isTail), way = cut - edge;
        if (isTail ? way >= kTime_Zero : way <= kTime_Zero) continue;
        Expect(item->GetStart() < inPicture->GetEnd() && item->GetEnd() > inPicture->GetStart(),
               "sound that meets its picture");
        transaction.AddAction(editor->CreateTrimAction(SelectOne(item), inSide, way, {}));
        if (!IClipTrackItemRef(neighbour)) continue;
        const SequenceTrimType side = isTail ? kSequenceTrimType_Head : kSequenceTrimType_Tail;
        for (const ITrackItemRef& sound : ItemsOf(SelectShot(inSequence, neighbour))) {
            if (getEdge(sound, !isTail) != edge) continue;
            const TickTime possible = editor->QueryTrim(SelectOne(sound), side, way, {}, kMediaType_Audio, nullptr);
            if (std::abs((way - possible).ToSeconds()) < 0.001)
                transaction.AddAction(editor->CreateTrimAction(SelectOne(sound), side, way, {}));
        }
    }
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime,
               const std::vector<ITrackRef>& inAlong)
{
    CutTracks(transaction, inSequence, inAlong, inTime);
    if (const ITrackItemRef next = PictureAt(inSequence, inTime); next->GetStart() == inTime) {
        const ITrackItemRef previous = PictureAt(inSequence, inTime - TickTime::TicksToTime(1));
        const auto isSilent = [&](auto& shot) { return IClipTrackItemRef(shot) && !inSequence->GetLink(shot, true); };
        if (!isSilent(previous)) RollSoundBack(transaction, inSequence, next, kSequenceTrimType_Head);
        if (!isSilent(next)) RollSoundBack(transaction, inSequence, previous, kSequenceTrimType_Tail);
    }

    // The shots are cut on the lowest track of pictures and on those where their sounds lie. Music can lie there, too.
    // It stays whole, and is known by its footage, which has no pictures.
    std::vector<ITrackRef> tracks;
    for (const ITrackItemRef& shot : ShotsOf(inSequence))
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, shot)))
            if (const ITrackRef track = TrackOf(inSequence, item); std::ranges::find(tracks, track) == tracks.end())
                tracks.push_back(track);
    std::erase_if(tracks, [&](const ITrackRef& track) {
        const IClipTrackItemRef clip(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime));
        return clip && !clip->GetChildClip()->GetMasterClip()->ContainsMedia(kMediaType_Video);
    });
    if (!tracks.empty()) return CutTracks(transaction, inSequence, tracks, inTime);
    for (const ITrackItemRef& sound : MusicOf(inSequence)) // or speech, in a film of sound alone
        Expect(sound->GetStart() >= inTime || sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

void CutTracks(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
               const TickTime& inTime)
{
    for (const ITrackRef& track : inTracks)
        transaction.AddAction(ISequenceEditorRef(inSequence)
                                  ->CreateRazorTrackAction(track->GetMediaType(), track->GetIndex(), inTime,
                                                           /*linked items*/ true, kMediaType_Video));
}

ITrackItemSelectionRef SelectPart(const ISequenceRef& inSequence, const TickTime& inStart, const TickTime& inEnd)
{
    const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
    const TickTime frame(1, inSequence->GetVideoFrameRate()); // sound can end a little behind its last picture
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetStart() >= inStart && clip->GetStart() < inEnd && clip->GetEnd() < inEnd + frame &&
            !IsCompanion(inSequence, clip)) {
            if (const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true))
                part->AddLink(link);
            else if (clip->GetMediaType() == kMediaType_Video || TrackOf(inSequence, clip)->IsSyncLocked())
                part->AddItem(clip);
        }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

} // namespace Recipes
