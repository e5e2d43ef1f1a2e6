/*
 * Moves the clips of a trailer from an old film to a new one by a fixed shift in source time. A
 * clip and the rest of its shot are judged together: they share one offset and are replaced, or
 * the shot stays as it is. The replacements are gathered in one compound action without being run
 * here, and go back to the caller beside the clips that stay.
 */
#include "NewCut.h"

#include <algorithm>
#include <optional>
#include <set>

#include "BE/Core/ICompoundAction.h"
#include "Clips.h"
#include "Replace.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// How much later the new film shows what the clip plays of the old one. The clip of a subclip counts from its start.
std::optional<TickTime> FindOffset(const ITrackItemRef& inClip, const std::vector<Part>& inParts)
{
    constexpr TickTime kTick = TickTime::TicksToTime(1);
    TickTime start = GetSourceTime(IClipTrackItemRef(inClip), inClip->GetStart());
    // The end is exclusive, so a clip may end exactly with its part.
    TickTime last = GetSourceTime(IClipTrackItemRef(inClip), inClip->GetEnd() - kTick);
    if (last < start) std::swap(start, last); // it plays backwards
    TickTime subclipStart, subclipEnd;
    ClipOf(inClip)->GetContent()->GetBoundaries(subclipStart, subclipEnd);
    // One part has to hold the whole clip. With oldStart 10 s, newStart 14 s and length 5 s, a
    // clip that plays 11 to 13 s is shifted by 4 s.
    for (const auto& [oldStart, newStart, length] : inParts)
        if (start >= oldStart && last < oldStart + length) return newStart - oldStart + subclipStart;
    return {};
}

} // namespace

NewCut TakeNewCut(const ISequenceRef& inTrailer, const IMasterClipRef& inOldFilm, const IMasterClipRef& inNewFilm,
                  const std::vector<Part>& inParts)
{
    ITrackItemGroup::Items gone;
    std::set<ITrackItemRef> done; // the sound goes along with its picture
    const ICompoundActionRef edits = CreateCompoundAction();
    for (const ITrackItemRef& clip : ClipsOf(inTrailer)) {
        if (FootageOf(clip) != inOldFilm || done.contains(clip)) continue;
        const ITrackItemSelectionRef shot = SelectShot(inTrailer, clip);
        const ITrackItemGroup::Items items = ItemsOf(shot);
        done.insert(items.begin(), items.end());
        const std::optional<TickTime> offset = FindOffset(clip, inParts);
        // Two empty offsets are equal too, so the offset is tested again below.
        const bool isWhole = std::ranges::all_of(items, [&](const ITrackItemRef& item) {
            return FootageOf(item) == inOldFilm && FindOffset(item, inParts) == offset &&
                   ClipOf(item)->GetTimeRemapping()->IsIdentity();
        });
        // A locked item is missing from this copy, so the counts differ.
        const auto editable = ItemsOf(ISequenceEditorRef(inTrailer)->CopyEditableSelection(shot));
        if (offset && isWhole && editable.size() == items.size())
            edits->AddAction(CreateAction(Replace{inTrailer, clip, inNewFilm, *offset}));
        else
            gone.push_back(clip);
    }
    return {IActionRef(edits), gone};
}
