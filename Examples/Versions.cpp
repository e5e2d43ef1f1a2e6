#include "Versions.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <set>

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "Bins.h"
#include "Clipboard.h"
#include "Clips.h"
#include "Delete.h"
#include "Expect.h"
#include "Mixer.h"
#include "Replace.h"
#include "RippleWithAll.h"
#include "Sound.h"
#include "SoundPreviews.h"
#include "Source.h"
#include "SourceTime.h"
#include "Steps.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

using Pictures = std::vector<std::pair<std::size_t, ORX::SInt64>>; // source, and time in it; zeros are black
using Sources = std::map<std::pair<Source, double>, std::size_t>;  // with the speed at which each plays

Pictures ReadPictures(const ISequenceRef& inCut, const TickTime& inEnd, bool inCamerasCount, Sources& ioSources)
{
    const FrameRate rate = inCut->GetVideoFrameRate();
    const TickTime frame(1, rate);
    Pictures pictures(std::size_t(std::ceil(inEnd / frame)));
    for (const ITrackItemRef& clip : ClipsOf(inCut)) {
        if (clip->GetMediaType() != kMediaType_Video || clip->GetTrackIndex() > 0) continue;
        Source source = SourceOf(clip);
        if (!inCamerasCount) source.camera = 0;
        const std::size_t id =
            ioSources.try_emplace({source, ClipOf(clip)->GetPlaybackSpeed()}, ioSources.size() + 1).first->second;
        for (auto i = std::llround(clip->GetStart() / frame); i < std::llround(clip->GetEnd() / frame); ++i) {
            const TickTime time = GetSourceTime(IClipTrackItemRef(clip), TickTime(i, rate));
            pictures.at(i) = {id, std::llround(time / frame * 4)}; // slow motion shows each picture several times
        }
    }
    return pictures;
}

// The curve holds up to both ends of a part.
void CopyAutomation(const IComponentParamRef& inFrom, const IComponentParamRef& inTo, const std::vector<Part>& inParts)
{
    if (inFrom->HasNoKeyframes()) return;
    const IComponentParamEditorRef editor(inTo);
    ExecuteActionWithoutUndoOrNotification(editor->CreateRemoveKeyframeRangeAction(kTime_Min, kTime_Max));
    for (const auto& [oldStart, newStart, length] : inParts) {
        const TickTime last = oldStart + length - TickTime(1, kAudioRate);
        std::vector<TickTime> times;
        inFrom->GetKeyframeTimes(oldStart, last, times);
        times.insert(times.end(), {oldStart, last});
        for (const TickTime& time : times) {
            const auto keyframe = inFrom->HasKeyframeAt(time) ? inFrom->GetKeyframeRefAtTime(time)->Clone()
                                                              : inFrom->GetStartKeyframe(); // it has the right type
            if (!inFrom->HasKeyframeAt(time)) inFrom->GetValueAtTime(time, nullptr, keyframe.get());
            keyframe->SetPosition(time + newStart - oldStart);
            ExecuteActionWithoutUndoOrNotification(editor->CreateAddKeyframeAction(keyframe));
        }
    }
}

// Sound that is added together with pictures would lose its place between two of them. So it comes alone, and is linked
// and grouped afterwards.
void Add(const ISequenceRef& inFilm, const ITrackItemSelectionRef& inPart, const TickTime& inOffset,
         const std::function<void(const IActionRef&)>& inExecute)
{
    std::map<kelcore::utility::Guid, ITrackItemSelectionRef> kinds;
    std::vector<ITrackItemSelectionRef> links, groups;
    for (const ITrackItemRef& item : ItemsOf(inPart)) {
        kinds.try_emplace(item->GetMediaType(), TrackItemSelectionFactory::CreateSelection());
        kinds[item->GetMediaType()]->AddItem(item);
        if (item->GetType() != kTrackItemType_Clip) continue; // a dissolve finds its clips by itself
        for (const auto& [partners, list] : {std::pair(inPart->FindLink(item, /*search groups*/ true), &links),
                                             std::pair(inPart->FindGroup(item), &groups)}) {
            ITrackItemGroup::Items items;
            if (partners) partners->GetItems(items);
            if (items.empty() || items.front() != item) continue; // once for all of them
            list->push_back(TrackItemSelectionFactory::CreateSelection());
            list->back()->AddItems(items);
        }
    }
    const ISequenceEditorRef editor(inFilm);
    for (const auto& [mediaType, items] : kinds)
        inExecute(editor->CreateAddItemsActionWithoutTargets(items, inOffset, 0, 0, /*insert*/ false, false, false,
                                                             mediaType));
    for (const ITrackItemSelectionRef& link : links) inExecute(editor->CreateLinkAction(link));
    for (const ITrackItemSelectionRef& group : groups) inExecute(editor->CreateGroupAction(group));
}

struct InsertScene {
    ISequenceRef mFilm;
    ITrackItemSelectionRef mClips;
    TickTime mStart, mLength;

    void Commit(ITransaction& transaction) const
    {
        transaction.AddAction(
            ISequenceEditorRef(mFilm)->CreateInsertAction(mStart, mStart + mLength, kMediaType_Video));
        Add(mFilm, mClips, mStart, [&](const IActionRef& action) { transaction.AddAction(action); });
    }
};

void CopyNotes(const IMarkersRef& inFrom, const IMarkersRef& inTo, const std::vector<Part>& inParts)
{
    constexpr TickTime kAway = 1'000'000_s; // no two may ever begin at the same time
    std::vector<IMarkerRef> notes;
    inFrom->GetMarkers(notes);
    ExecuteActionWithoutUndoOrNotification(inTo->CreateRemoveMarkersAction());
    for (const auto& [oldStart, newStart, length] : inParts)
        for (const IMarkerRef& note : notes) {
            if (note->GetTime() < oldStart || note->GetTime() >= oldStart + length) continue;
            const IMarkerRef copy = note->Clone();
            const TickTime time = note->GetTime() + newStart - oldStart;
            ExecuteActionWithoutUndoOrNotification(inTo->CreateAddMarkerAction(copy));
            ExecuteActionWithoutUndoOrNotification(inTo->CreateMoveMarkerAction(copy, time + kAway));
        }
    ExecuteActionWithoutUndoOrNotification(inTo->CreateOffsetMarkersWithNativeTimeAction(0_s - kAway));
}

ISequenceRef CopyUnlocked(const ISequenceRef& inSequence)
{
    const ISequenceRef copy = inSequence->CreateCopy();
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : copy->GetTrackGroup(mediaType)->CopyClipTracks())
            ExecuteActionWithoutUndoOrNotification(ITrackRef(track)->CreateSetLockedAction(false));
    return copy;
}

// It is in no project yet.
ISequenceRef JoinParts(const ISequenceRef& inFilm, const std::vector<Part>& inParts)
{
    std::vector<Part> parts = inParts; // marks that were set by ear lie between two pictures
    for (Part& part : parts)
        for (TickTime* time : {&part.oldStart, &part.newStart, &part.length})
            time->AlignToFrame(inFilm->GetVideoFrameRate());
    const ISequenceRef pieces = CopyUnlocked(inFilm), film = CopyUnlocked(inFilm);
    const ISequenceEditorRef knife(pieces), editor(film);
    ExecuteActionWithoutUndoOrNotification(editor->CreateLiftAction(0_s, film->GetEnd()));
    ExecuteActionWithoutUndoOrNotification(IDVDMarkerOwnerRef(film)->GetDVDMarkers()->CreateRemoveDVDMarkersAction());
    for (const auto& [oldStart, newStart, length] : parts) {
        const TickTime oldEnd = oldStart + length;
        for (const TickTime& time : {oldStart, oldEnd})
            ExecuteActionWithoutUndoOrNotification(knife->CreateRazorAction(time, kMediaType_Video));
        const ITrackItemSelectionRef part = TrackItemSelectionFactory::CreateSelection();
        for (const ITrackItemRef& clip : ClipsOf(pieces))
            if (clip->GetStart() >= oldStart && clip->GetEnd() <= oldEnd) part->AddItem(clip);
        Add(film, Copy(pieces, part), newStart - oldStart, ExecuteActionWithoutUndoOrNotification);
    }
    CopyNotes(IMarkerOwnerRef(inFilm)->GetMarkers(), IMarkerOwnerRef(film)->GetMarkers(), parts);
    const std::vector<IAudioTrackRef> from = TracksOf(inFilm), to = TracksOf(film);
    for (std::size_t track = 0; track < from.size(); ++track) {
        const std::vector<IComponentParamRef> old = ControlsOf(from[track]), copies = ControlsOf(to[track]);
        for (std::size_t i = 0; i < old.size(); ++i) CopyAutomation(old[i], copies[i], parts);
    }
    return film;
}

} // namespace

ISequenceRef MakeVersion(Document& ioDocument, const ISequenceRef& inSequence, const UTF16String& inName)
{
    const ISequenceRef version = inSequence->CreateCopy();
    ExecuteActionWithoutUndoOrNotification(version->CreateSetNameAction(inName));
    ioDocument.AddSequence(version);
    RenderPreviews(version);
    return version;
}

void Separate(Document& ioDocument, const ISequenceRef& inSequence, const ITrackItemRef& inClip)
{
    const IMasterClipRef shared = FootageOf(inClip), own = shared->Clone();
    if (const ISequenceRef scene = MasterClipUtils::GetSequence(own))
        IPropertiesRef(scene)->SetValue(kOriginalScene, SerializeableValue(SourceOf(inClip).scene),
                                        /*persistent*/ true);

    const ICompoundActionRef separate = CreateCompoundAction();
    std::set<ITrackItemRef> done; // the sound goes along with its picture
    for (const ITrackItemRef& clip : ClipsOf(inSequence)) {
        if (FootageOf(clip) != shared || done.contains(clip)) continue;
        const ITrackItemSelectionRef shot = SelectShot(inSequence, clip);
        const ITrackItemGroup::Items items = ItemsOf(shot);
        Expect(ItemsOf(ISequenceEditorRef(inSequence)->CopyEditableSelection(shot)).size() == items.size(),
               "clips that are not locked");
        done.insert(items.begin(), items.end());
        separate->AddAction(CreateAction(Replace{inSequence, clip, own}));
    }
    separate->AddAction(AddToBin(ioDocument.GetProject(), ProjectItemFactory::CreateClipProjectItem(own),
                                 ioDocument.GetProject()->GetRootItem()));
    ioDocument.Do(IActionRef(separate));
}

std::vector<Part> CompareCuts(const ISequenceRef& inOld, const ISequenceRef& inNew, bool inCamerasCount)
{
    const FrameRate rate = inNew->GetVideoFrameRate();
    const TickTime end = std::max(inOld->GetEnd(), inNew->GetEnd()); // with the black after the last picture
    Sources sources;
    const Pictures before = ReadPictures(inOld, end, inCamerasCount, sources),
                   now = ReadPictures(inNew, end, inCamerasCount, sources);
    std::map<Pictures::value_type, std::vector<std::size_t>> places;
    for (std::size_t i = 0; i < before.size(); ++i) places[before[i]].push_back(i);

    // Under a new speed curve single pictures are the same by chance. What is really the same ends at a cut.
    constexpr std::size_t kShortest = 6;
    const auto isCut = [&](std::size_t oldTime, std::size_t newTime) {
        return PictureAt(inOld, TickTime(oldTime, rate))->GetStart() == TickTime(oldTime, rate) ||
               PictureAt(inNew, TickTime(newTime, rate))->GetStart() == TickTime(newTime, rate);
    };
    std::vector<Part> parts;
    std::size_t oldEnd = 0, newEnd = 0; // of the part before
    for (std::size_t i = 0; i < now.size(); i = std::max(i + 1, newEnd)) {
        if (now[i] == Pictures::value_type() || !places.contains(now[i])) continue;
        // A picture can be seen twice in a film. The longest part counts, and of two the next one.
        std::vector<std::size_t> candidates = places[now[i]];
        std::ranges::rotate(candidates, std::ranges::lower_bound(candidates, oldEnd));
        std::size_t start = 0, length = 0;
        for (const std::size_t candidate : candidates) {
            const auto differ = std::mismatch(now.begin() + i, now.end(), before.begin() + candidate, before.end());
            const std::size_t same = differ.first - now.begin() - i;
            if (same > length) start = candidate, length = same;
        }
        const bool isShot = (i == newEnd || isCut(start, i)) && isCut(start + length, i + length);
        if (length < kShortest && !isShot) continue;
        std::size_t lead = 0; // the black before it
        while (i - lead > newEnd && start > lead && now[i - lead - 1] == before[start - lead - 1]) ++lead;
        parts.push_back({TickTime(start - lead, rate), TickTime(i - lead, rate), TickTime(length + lead, rate)});
        oldEnd = start + length;
        newEnd = i + length;
    }
    return parts;
}

ISequenceRef TakeParts(Document& ioDocument, const ISequenceRef& inFilm, const std::vector<Part>& inParts,
                       const UTF16String& inName)
{
    const ISequenceRef film = JoinParts(inFilm, inParts);
    ExecuteActionWithoutUndoOrNotification(film->CreateSetNameAction(inName));
    ioDocument.AddSequence(film);
    RenderPreviews(film);
    return film;
}

void RestoreScene::Commit(ITransaction& transaction) const
{
    TickTime start = mStart, end = mEnd, oldStart = mOldStart, oldEnd = mOldEnd; // marks lie between two pictures
    for (TickTime* time : {&start, &end, &oldStart, &oldEnd}) time->AlignToFrame(mFilm->GetVideoFrameRate());
    const TickTime length = oldEnd - oldStart;
    const ISequenceRef scene = JoinParts(mOldFilm, {{oldStart, 0_s, length}});
    std::vector<ITrackRef> tracks; // what runs across the scene is cut on all of them, or it would be heard twice
    for (const auto& mediaType : {kMediaType_Video, kMediaType_Audio})
        for (const IClipTrackRef& track : mFilm->GetTrackGroup(mediaType)->CopyClipTracks()) tracks.emplace_back(track);
    const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection();
    for (const ITrackItemRef& clip : ClipsOf(scene))
        if (std::ranges::none_of(tracks, [&](const ITrackRef& track) {
                return track->IsLocked() && track->GetMediaType() == clip->GetMediaType() &&
                       track->GetIndex() == clip->GetTrackIndex();
            }))
            clips->AddItem(clip);

    transaction.AddAction(DeleteAndCloseUp{mFilm, start, end, tracks});
    const InsertScene insert{mFilm, Copy(scene, clips), start, length};
    transaction.AddAction(RippleWithAll{mFilm, CreateAction(insert), start});
}
