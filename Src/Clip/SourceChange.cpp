#include "Clip/SourceChange.h"

#include <algorithm>
#include <ranges>

#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/ClipSources.h"
#include "Component/Component.h"

namespace BE {

using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

void OffsetKeyframes(const IComponentChain& inEffects, const TickTime& inOffset)
{
    std::vector<IComponentRef> effects;
    inEffects.GetComponents(effects);
    for (const IComponentRef& effect : effects)
        for (const IComponentParamRef& param : ComponentRef(effect)->GetAllParams())
            if (!param->HasNoKeyframes()) IComponentParamPrivateRef(param)->OffsetKeyframes(inOffset);
}

// They lie in the time of the source.
void OffsetKeyframesOfEffects(const Clip& inCut, const TickTime& inOffset)
{
    for (Node* const childClip : inCut.GetParents())
        for (Node* const item : childClip->GetParents())
            if (const IComponentOwnerRef owner{INodeRef(item)}) OffsetKeyframes(*owner->GetComponentChain(), inOffset);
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

IUndoableRef SourceChange::Make(SourceChange inChange)
{
    inChange.Do();
    for (const NotedClip& each : inChange.mClips) each.clip->NotifyClipChanged();
    const bool hasMoved =
        std::ranges::any_of(inChange.mSources, &NotedSource::MovesClips) ||
        std::ranges::any_of(inChange.mClips, [](const NotedClip& each) { return each.offset != kTime_Zero; });
    return hasMoved ? new Undoable(std::move(inChange)) : nullptr;
}

void SourceChange::Do()
{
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
    else if (now->HasBoundaries())
        SetPiece(*now, {oldPiece.start + offset, oldPiece.end + offset});
    if (length) now->SetOriginalDuration(*length);
    duration = now->GetDuration();
    playedOffset = oldStart - GetStartOfPiece(*now);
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
    return offset != kTime_Zero || playedOffset != kTime_Zero || duration != oldDuration ||
           now->GetOriginalDuration() != oldLength || markEnd < duration;
}

void SourceChange::NotedClip::Do(const NotedSource& inSource)
{
    inPoint = clip->IsInPointSet() ? clip->GetNativeInPoint() : kTime_Invalid;
    outPoint = clip->IsOutPointSet() ? clip->GetNativeOutPoint() : kTime_Invalid;
    offset = ownOffset.value_or(inSource.offset) + inSource.playedOffset;
    isFootage ? MoveMarks(inSource) : MoveCut(inSource);
}

void SourceChange::NotedClip::MoveMarks(const NotedSource& inSource)
{
    nativeOffset = offset;
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(nativeOffset);
    const auto move = [&](const Time& inPoint) { return inPoint == kTime_Invalid ? inPoint : inPoint + nativeOffset; };
    const Time in = move(inPoint), out = move(outPoint);
    SetPoints(*clip, in < inSource.markEnd ? in : kTime_Invalid, out <= inSource.markEnd ? out : kTime_Invalid);
}

// A point of a cut that plays backwards counts from the end of the source.
void SourceChange::NotedClip::MoveCut(const NotedSource& inSource)
{
    const ITimeRemappingRef curve = clip->GetTimeRemapping();
    const auto getEnd = [&](const Time& inDuration) {
        return curve->IsIdentity() ? inDuration : curve->GetRemappedEnd();
    };
    const auto turn = [&](const Time& inEnd, Time& ioStart, Time& ioStop) {
        if (clip->GetPlayBackwards()) ioStart = inEnd - std::exchange(ioStop, inEnd - ioStart);
    };
    const Time oldEnd = getEnd(inSource.oldDuration);
    Time start = clip->GetNativeInPoint(), end = outPoint == kTime_Invalid ? oldEnd : outPoint;
    turn(oldEnd, start, end);

    if (ownOffset == kelmediatypes::kTime_Min) offset = -start;
    if (offset != kTime_Zero) OffsetKeyframesOfEffects(*clip, offset);
    nativeOffset = MoveSpeedCurve(start, end, inSource.duration);
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(nativeOffset);
    start += nativeOffset;
    end += nativeOffset;
    turn(getEnd(inSource.duration), start, end);
    SetPoints(*clip, start, end);
}

// Answers by how much the native times have moved.
TickTime SourceChange::NotedClip::MoveSpeedCurve(const Time& inStart, const Time& inEnd, const Time& inDuration)
{
    oldCurve.clear();
    const auto keyframes = SpeedParamOf(*clip)->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    SpeedCurve& curve = static_cast<Keyframes&>(*keyframes).mKeyframes;
    if (curve.empty()) return offset;
    SpeedCurve before = curve;
    const Time moved = FitSpeedCurve(curve, inStart, inEnd, offset, inDuration);
    if (curve != before) {
        oldCurve = std::move(before);
        ReplaceSpeedCurve(*clip, keyframes);
    }
    clip->BoundSpeedCurve(inDuration);
    return moved;
}

void SourceChange::NotedClip::Undo(const NotedSource& inSource)
{
    if (offset != kTime_Zero && !isFootage) OffsetKeyframesOfEffects(*clip, -offset);
    if (nativeOffset != kTime_Zero) clip->OffsetMarks(-nativeOffset);
    if (!oldCurve.empty()) {
        const auto keyframes = std::make_shared<Keyframes>();
        keyframes->mKeyframes = oldCurve;
        ReplaceSpeedCurve(*clip, keyframes);
        clip->BoundSpeedCurve(inSource.oldDuration); // older steps may bring keyframes from all over the old source
    }
    SetPoints(*clip, inPoint, outPoint);
}

} // namespace BE
