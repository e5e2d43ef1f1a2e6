#include "PartShots.h"

#include <algorithm>
#include <cmath>

#include "Clips.h"
#include "Companions.h"
#include "Expect.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

static constexpr TickTime kTick = TickTime::TicksToTime(1);

void RollSoundBack(ITransaction& transaction, const ISequenceRef& inSequence, const ITrackItemRef& inPicture,
                   SequenceTrimType inSide)
{
    const ISequenceEditorRef editor(inSequence);
    const bool isTail = inSide == kSequenceTrimType_Tail;
    const auto getEdge = [&](const ITrackItemRef& item) { return isTail ? item->GetEnd() : item->GetStart(); };
    for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, inPicture))) {
        const TickTime way = getEdge(inPicture) - getEdge(item);
        if (isTail ? way >= kTime_Zero : way <= kTime_Zero) continue;
        Expect(item->GetStart() < inPicture->GetEnd() && item->GetEnd() > inPicture->GetStart(),
               "sound that meets its picture");
        const auto getNeighbour = [&](const IClipTrackRef& track, const TickTime& edge) {
            return edge > kTime_Zero ? track->GetItemAt(kTrackItemType_Clip, isTail ? edge : edge - kTick) : nullptr;
        };
        const ITrackItemRef neighbour = getNeighbour(IClipTrackRef(TrackOf(inSequence, inPicture)), getEdge(inPicture));
        const ITrackItemGroupRef link = inSequence->GetLink(neighbour, /*search groups*/ true);
        if (IClipTrackItemRef(neighbour) && !link) continue; // it has no sound that could come back
        const ITrackItemRef sound = getNeighbour(IClipTrackRef(TrackOf(inSequence, item)), getEdge(item));
        const TickTime possible = editor->QueryRoll(SelectOne(item), inSide, way, false, kMediaType_Audio, nullptr);
        const bool hasSound = link && sound && link->FindItem(sound) && std::abs((way - possible).ToSeconds()) < 0.001;
        transaction.AddAction(hasSound ? editor->CreateRollAction(SelectOne(item), inSide, way)
                                       : editor->CreateTrimAction(SelectOne(item), inSide, way, {}));
    }
}

void PartShots(ITransaction& transaction, const ISequenceRef& inSequence, const TickTime& inTime)
{
    if (const ITrackItemRef next = PictureAt(inSequence, inTime); next->GetStart() == inTime) {
        if (IClipTrackItemRef(next)) RollSoundBack(transaction, inSequence, next, kSequenceTrimType_Head);
        const ITrackItemRef previous = inTime > kTime_Zero ? PictureAt(inSequence, inTime - kTick) : nullptr;
        if (IClipTrackItemRef(previous)) RollSoundBack(transaction, inSequence, previous, kSequenceTrimType_Tail);
    }

    // The shots are cut on the lowest track of pictures and on those where their sounds lie. Music can lie there, too.
    // It stays whole, and is known by its footage, which has no pictures.
    std::vector<ITrackRef> tracks;
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (clip->GetMediaType() != kMediaType_Video || clip->GetTrackIndex() > 0) continue;
        for (const ITrackItemRef& item : ItemsOf(SelectShot(inSequence, clip)))
            if (const ITrackRef track = TrackOf(inSequence, item); std::ranges::find(tracks, track) == tracks.end())
                tracks.push_back(track);
    }
    std::erase_if(tracks, [&](const ITrackRef& track) {
        const IClipTrackItemRef clip(IClipTrackRef(track)->GetItemAt(kTrackItemType_Clip, inTime));
        return clip && !clip->GetChildClip()->GetMasterClip()->ContainsMedia(kMediaType_Video);
    });
    CutAlong(transaction, inSequence, tracks, inTime);
    for (const ITrackItemRef& sound : tracks.empty() ? MusicOf(inSequence) : ITrackItemGroup::Items()) // or speech
        Expect(sound->GetStart() >= inTime || sound->GetEnd().AlignToFrame(inSequence->GetVideoFrameRate()) <= inTime,
               "a cut here in " + NameOf(sound) + ", or its track locked");
}

void CutAlong(ITransaction& transaction, const ISequenceRef& inSequence, const std::vector<ITrackRef>& inTracks,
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
    for (const ITrackItemRef& clip : ClipsOf(inSequence))
        if (clip->GetStart() >= inStart && clip->GetEnd() <= inEnd && !IsCompanion(inSequence, clip)) {
            if (const ITrackItemGroupRef link = inSequence->GetLink(clip, /*search groups*/ true))
                part->AddLink(link);
            else if (clip->GetMediaType() == kMediaType_Video || TrackOf(inSequence, clip)->IsSyncLocked())
                part->AddItem(clip);
        }
    return ISequenceEditorRef(inSequence)->CopyExpandedSelection(part);
}

} // namespace Recipes
