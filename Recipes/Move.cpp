#include "Move.h"

#include <algorithm>

#include "Clips.h"
#include "Companions.h"
#include "Fades.h"
#include "LayOver.h"
#include "Voices.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

void Move::Commit(ITransaction& transaction) const
{
    ExpectUnlocked(mSequence, ItemsOf(mClips));
    const ISequenceEditorRef editor(mSequence);
    const ITrackItemSelectionRef clips = editor->CopyExpandedSelection(mClips);
    const ITrackItemGroupRef piece(clips);
    const ITrackItemGroup::Items items = ItemsOf(clips);
    const TickTime start = StartOf(clips);
    TickTime time = std::max(start + mOffset, kTime_Zero); // a mouse lies between two pictures
    if (piece->ContainsMediaType(kMediaType_Video)) time.AlignToFrame(mSequence->GetVideoFrameRate());
    const auto clampTrack = [&](const kelcore::utility::Guid& mediaType, int offset) { // not below the lowest one
        return piece->ContainsMediaType(mediaType) ? std::max(offset, -int(piece->GetMinTrackIndex(mediaType))) : 0;
    };
    const int track = clampTrack(kMediaType_Video, mTrackOffset);
    const int soundTrack = clampTrack(kMediaType_Audio, mSoundTrackOffset);
    if (time == start && track == 0 && soundTrack == 0) return; // or its transitions would go

    const ITrackItemRef first = items.front();
    const bool changesShot = IsCompanion(mSequence, first);
    const TickTime end = piece->GetEnd();
    Voices voices; // he hears a sound that he drags
    if (!changesShot && piece->ContainsMediaType(kMediaType_Video))
        voices = FindVoices(mSequence, std::min(start, time), std::max(end, end + time - start));
    const ITrackItemSelectionRef shot = SelectShot(mSequence, first);
    ITrackItemGroup::Items rest; // titles can stay on another piece of it, or go along with words; music has none
    if (BelongsToShot(mSequence, first)) rest = ClipsOf(mSequence, start, end);
    std::erase_if(rest, [&](const ITrackItemRef& item) { return piece->FindItem(item) || IsVoice(mSequence, item); });
    const std::vector<Companion> others = LiftCompanions(transaction, mSequence, rest, kWithinDay);
    const std::vector<HeardWords> words = FindWords(mSequence, items);
    transaction.AddAction(editor->CreateRemoveItemsAction(clips, /*ripple*/ false));
    transaction.AddAction(LayOver{mSequence, clips, time, track, soundTrack});
    if (ItemsOf(shot).size() > items.size()) // a picture or a sound alone stays linked
        transaction.AddAction(editor->CreateLinkAction(shot->Clone()));
    for (const ITrackItemRef& item : items)
        if (changesShot && IClipTrackItemRef(item)) transaction.AddAction(GroupWithShot{mSequence, item});
    KeepVoicesAlone(transaction, mSequence, voices);
    LandCompanions(transaction, mSequence, others);
    MoveFades(transaction, mSequence, words);
}

} // namespace Recipes
