#include "Clip/SourceChange.h"

#include <algorithm>
#include <ranges>

#include "BE/Clip/IVideoClip.h"
#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/ClipSources.h"
#include "Clip/VideoClip.h"
#include "Component/Component.h"
#include "Core/Steps.h"
#include "Marker/Markers.h"

namespace BE {

using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// Of the items that it is on.
std::vector<IComponentRef> GetEffects(const Clip& inCut)
{
    std::vector<IComponentRef> effects;
    for (Node* const childClip : inCut.GetParents())
        for (Node* const item : childClip->GetParents())
            if (const IComponentOwnerRef owner{INodeRef(item)}) owner->GetComponentChain()->GetComponents(effects);
    return effects;
}

// They lie in the time of the source.
void OffsetKeyframesOfEffects(const Clip& inCut, const TickTime& inOffset)
{
    for (const IComponentRef& effect : GetEffects(inCut))
        for (const IComponentParamRef& param : ComponentRef(effect)->GetAllParams())
            if (!param->HasNoKeyframes()) IComponentParamPrivateRef(param)->OffsetKeyframes(inOffset);
}

// What lies in the time of the source besides the points and the speed curve.
void StretchMarks(ITransaction& transaction, const ClipRef& inClip, double inStretch)
{
    const MarkersRef markers(inClip->GetMarkers());
    const std::vector<TickTime> oldTimes = markers->GetNativeTimes();
    std::vector<TickTime> times = oldTimes;
    for (TickTime& time : times) time = time * inStretch;
    transaction.AddUndoable([=] { markers->SetNativeTimes(times); }, [=] { markers->SetNativeTimes(oldTimes); });
    if (const IVideoClipRef video{inClip})
        transaction.AddAction(video->CreateSetPosterFrameAction(video->GetPosterFrame() * inStretch));

    const auto from = MF::CreateTimeTransform(kTime_Zero, 1.0, kTime_Min, kTime_Max);
    const auto to = MF::CreateTimeTransform(kTime_Zero, inStretch, kTime_Min, kTime_Max);
    for (const IComponentRef& effect : GetEffects(*inClip)) transaction.AddAction(effect->TransformKeyframes(from, to));
}

using Keyframes = MF::KeyframeVector<SpeedCurve::value_type>;

IComponentParamPrivateRef SpeedParamOf(const Clip& inCut)
{
    return IComponentParamPrivateRef(inCut.GetTimeRemapping()->GetSpeedParam());
}

// A lock is against the user.
void ReplaceSpeedCurve(const Clip& inCut, const IComponentParamPrivate::SharedKeyframeVector& inKeyframes)
{
    const IComponentParamPrivateRef param = SpeedParamOf(inCut);
    const auto old = param->GetKeyframeVector(kTime_Min, kTime_Max);
    if (static_cast<Keyframes&>(*old).mKeyframes == static_cast<Keyframes&>(*inKeyframes).mKeyframes) return;
    const bool isLocked = IComponentParamRef(param)->IsLocked();
    if (isLocked) param->SetLocked(false);
    param->ReplaceKeyframes(inKeyframes);
    if (isLocked) param->SetLocked(true);
}

void SetPoints(Clip& ioClip, const TickTime& inIn, const TickTime& inOut)
{
    ioClip.SetNativeOutPointQuietly(inOut);
    ioClip.SetNativeInPoint(inIn);
}

struct DoneSteps {
    std::vector<IUndoableRef> steps;

    void Do() const { DoSteps(steps); }
    void Undo() const { UndoSteps(steps); }
};

SourceChange::Boundaries GetPiece(const Content& inContent)
{
    SourceChange::Boundaries piece;
    inContent.GetBoundaries(piece.start, piece.end);
    return piece;
}

void SetPiece(Content& ioContent, const SourceChange::Boundaries& inPiece)
{
    ioContent.ApplyBoundaries(inPiece.start, inPiece.end, false);
}

} // namespace

void SourceChange::AddSource(const Source& inSource)
{
    if (!mPlaces.emplace(inSource.old, mSources.size()).second) return;
    mPlaces.emplace(inSource.now, mSources.size());
    mSources.push_back({inSource});
}

void SourceChange::AddClip(const IClipRef& inClip, bool inIsFootage, const std::optional<Time>& inOffset)
{
    const auto source = mPlaces.find(ContentRef(inClip->GetContent()));
    if (source != mPlaces.end()) mClips.push_back({ClipRef(inClip), source->second, inIsFootage, inOffset});
}

void SourceChange::AddTo(ITransaction& transaction) const
{
    const auto change = std::make_shared<SourceChange>(*this);
    const auto tell = [=] {
        for (const NotedSource& source : change->mSources)
            source.now->ChangeOriginalDuration(source.now->GetOriginalDuration());
    };
    transaction.AddUndoable(
        [=] {
            change->Do();
            tell();
        },
        [=] {
            change->Undo();
            tell();
        });
    for (const NotedClip& each : mClips)
        if (const double stretch = mSources[each.source].stretch; stretch != 1.0)
            StretchMarks(transaction, each.clip, stretch);
}

IUndoableRef SourceChange::MakeAtOnce(std::vector<IUndoableRef> inFirstSteps)
{
    Do();
    for (const NotedClip& each : mClips) each.clip->NotifyClipChanged();
    // Marks that stay are left alone by an undo of an older edit: the user may have set them since, without undo.
    const bool moves = std::ranges::any_of(mSources, &NotedSource::MovesClips);
    if (!moves) std::erase_if(mClips, [](const NotedClip& each) { return each.isFootage; });
    inFirstSteps.push_back(new Undoable(SourceChange(*this)));
    return new Undoable(DoneSteps{std::move(inFirstSteps)});
}

void SourceChange::Do()
{
    for (NotedClip& clip : mClips) clip.NotePoints(); // first: they may follow the end of their source
    for (NotedSource& source : mSources) source.Do();
    for (NotedClip& clip : mClips) clip.Do(mSources[clip.source]);
}

void SourceChange::Undo()
{
    for (NotedSource& source : mSources | std::views::reverse) source.Undo();
    for (NotedClip& clip : mClips) clip.Undo(mSources[clip.source]);
}

void SourceChange::NotedSource::Do()
{
    const Time oldStart = GetStartOfPiece(*old);
    oldDuration = old->GetDuration();
    oldPiece = GetPiece(*now);
    oldLength = now->GetOriginalDuration();
    if (piece)
        SetPiece(*now, *piece);
    else if (now == old && now->HasBoundaries()) // else they are where they belong
        SetPiece(*now, {oldPiece.start * stretch + offset, oldPiece.end * stretch + offset});
    if (length) now->SetOriginalDuration(*length);
    duration = now->GetDuration();
    playedOffset = oldStart * stretch - GetStartOfPiece(*now);
}

void SourceChange::NotedSource::Undo()
{
    if (length) {
        length = now->GetOriginalDuration(); // it may have been found longer since
        now->SetOriginalDuration(oldLength);
    }
    SetPiece(*now, oldPiece);
}

bool SourceChange::NotedSource::MovesClips() const
{
    return now != old || offset != kTime_Zero || playedOffset != kTime_Zero || duration != oldDuration ||
           now->GetOriginalDuration() != oldLength || markEnd < duration;
}

void SourceChange::NotedClip::NotePoints()
{
    inPoint = clip->IsInPointSet() ? clip->GetNativeInPoint() : kTime_Invalid;
    outPoint = clip->IsOutPointSet() ? clip->GetNativeOutPoint() : kTime_Invalid;
}

void SourceChange::NotedClip::Do(const NotedSource& inSource)
{
    if (const VideoClipRef video{clip}) posterFrame = video->GetNativePosterFrame();
    offset = ownOffset.value_or(inSource.offset) + inSource.playedOffset;
    isFootage ? MoveMarks(inSource) : MoveCut(inSource);
}

void SourceChange::NotedClip::MoveMarks(const NotedSource& inSource)
{
    nativeOffset = offset;
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(nativeOffset);
    const auto move = [&](const Time& inPoint) {
        return inPoint == kTime_Invalid ? inPoint : inPoint * inSource.stretch + nativeOffset;
    };
    const Time in = move(inPoint), out = move(outPoint), end = inSource.markEnd;
    SetPoints(*clip, in >= kTime_Zero && in < end ? in : kTime_Invalid,
              out > kTime_Zero && out <= end ? out : kTime_Invalid);
}

// It begins with the same frame and lasts as long, also where its source plays at another rate. When it runs backwards
// its points count from the end of the source, and its first frame is the latest.
void SourceChange::NotedClip::MoveCut(const NotedSource& inSource)
{
    const Time oldEnd = GetNativeEnd(inSource.oldDuration);
    const Time in = inPoint == kTime_Invalid ? kTime_Zero : inPoint;
    const Time length = (outPoint == kTime_Invalid ? oldEnd : outPoint) - in;
    const bool isBackwards = clip->GetPlayBackwards();
    Time start = isBackwards ? (oldEnd - in) * inSource.stretch - length : in * inSource.stretch;

    if (ownOffset == kToFirstFrame) offset = -start;
    if (offset != kTime_Zero) OffsetKeyframesOfEffects(*clip, offset);
    nativeOffset = MoveSpeedCurve(start, start + length, inSource);
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(nativeOffset);
    start += nativeOffset;
    if (isBackwards) start = GetNativeEnd(inSource.duration) - (start + length);
    SetPoints(*clip, start, start + length);
}

TickTime SourceChange::NotedClip::GetNativeEnd(const Time& inDuration) const
{
    const ITimeRemappingRef curve = clip->GetTimeRemapping();
    return curve->IsIdentity() ? inDuration : curve->GetRemappedEnd();
}

// Answers by how much the native times have moved.
TickTime SourceChange::NotedClip::MoveSpeedCurve(const Time& inStart, const Time& inEnd, const NotedSource& inSource)
{
    const auto keyframes = SpeedParamOf(*clip)->GetKeyframeVector(kTime_Min, kTime_Max);
    SpeedCurve& curve = static_cast<Keyframes&>(*keyframes).mKeyframes;
    oldCurve = curve;
    if (curve.empty()) return offset;
    for (SpeedCurve::value_type& keyframe : curve) {
        keyframe.SetPosition(keyframe.GetPosition() * inSource.stretch);
        keyframe.SetValue(keyframe.GetValue() * inSource.stretch);
    }
    const Time moved = FitSpeedCurve(curve, inStart, inEnd, offset, inSource.duration);
    ReplaceSpeedCurve(*clip, keyframes);
    clip->BoundSpeedCurve(inSource.duration);
    return moved;
}

void SourceChange::NotedClip::Undo(const NotedSource& inSource)
{
    if (offset != kTime_Zero && !isFootage) OffsetKeyframesOfEffects(*clip, -offset);
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(-nativeOffset);
    if (const VideoClipRef video{clip}) video->RestorePosterFrame(posterFrame); // it may have met the start
    if (!oldCurve.empty()) {
        const auto keyframes = std::make_shared<Keyframes>();
        keyframes->mKeyframes = oldCurve;
        ReplaceSpeedCurve(*clip, keyframes);
        clip->BoundSpeedCurve(inSource.oldDuration); // older steps may bring keyframes from all over the old source
    }
    SetPoints(*clip, inPoint, outPoint);
}

} // namespace BE
