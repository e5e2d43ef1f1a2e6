#include "Clip/SourceChange.h"

#include <algorithm>

#include "BE/Component/IComponentOwner.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Clip/ChildClip.h"
#include "Content/Content.h"

namespace BE {

using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

void OffsetKeyframes(const IComponentChain& inEffects, const TickTime& inOffset)
{
    std::vector<IComponentRef> effects;
    inEffects.GetComponents(effects);
    for (const IComponentRef& effect : effects) {
        std::vector<IComponentParamRef> params;
        effect->GetParams(params);
        for (const IComponentParamRef& param : params) IComponentParamPrivateRef(param)->OffsetKeyframes(inOffset);
    }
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

struct MoveCutsStep {
    std::function<std::vector<SourceChange>()> mMove;
    std::vector<SourceChange> mMoved = {};

    void Do() { mMoved = mMove(); }
    void Undo() const
    {
        for (const SourceChange& each : mMoved) each.MoveBack();
    }
};

} // namespace

IUndoableRef MoveCuts(std::function<std::vector<SourceChange>()> inMove)
{
    MoveCutsStep step{std::move(inMove)};
    step.Do();
    if (!step.mMoved.empty() && std::ranges::none_of(step.mMoved, &SourceChange::HasMoved)) return {};
    return new Undoable(std::move(step));
}

SourceChange::SourceChange(const IClipRef& inCut, const Time& inOldDuration)
    : mCut(inCut), mOldDuration(inOldDuration), mStart(mCut->GetNativeInPoint()),
      mInPoint(mCut->IsInPointSet() ? mStart : kTime_Invalid)
{
    const ITimeRemappingRef curve = mCut->GetTimeRemapping();
    const Time sourceEnd = curve->IsIdentity() ? inOldDuration : curve->GetRemappedEnd();
    mCut->GetContent()->GetBoundaries(mStartBoundary, mEndBoundary);
    mOutPoint = mCut->IsOutPointSet() ? mCut->GetNativeOutPoint() : kTime_Invalid;
    mEnd = mCut->IsOutPointSet() ? mOutPoint : sourceEnd;
    if (mCut->GetPlayBackwards()) mStart = sourceEnd - std::exchange(mEnd, sourceEnd - mStart);
}

void SourceChange::MoveCut(const Time& inOffset)
{
    mOffset = inOffset;
    if (mOffset != kTime_Zero) OffsetKeyframesOfEffects(*mCut, mOffset);
    mNativeOffset = MoveSpeedCurve();
    if (mNativeOffset != kTime_Zero) mCut->OffsetMarks(mNativeOffset);
    const Time start = mStart + mNativeOffset, end = mEnd + mNativeOffset, sourceEnd = mCut->GetNativeSourceEnd();
    mCut->SetNativeInPoint(mCut->GetPlayBackwards() ? sourceEnd - end : start);
    mCut->SetNativeOutPoint(mCut->GetPlayBackwards() ? sourceEnd - start : end); // tells of all this
}

void SourceChange::MoveMarks(const Time& inOffset)
{
    if (inOffset == kTime_Zero) return;
    if (mCut->GetContent()->HasBoundaries()) {
        SetBoundaries(mStartBoundary + inOffset, mEndBoundary + inOffset);
    } else {
        mNativeOffset = inOffset;
        mCut->OffsetMarks(mNativeOffset);
        mCut->OffsetNativeInOutPoints(mNativeOffset);
    }
    mCut->NotifyClipChanged();
}

void SourceChange::MoveMarksAndClearRange(const Time& inOffset)
{
    mNativeOffset = inOffset;
    if (mNativeOffset != kTime_Zero) mCut->OffsetMarks(mNativeOffset);
    SetBoundaries(kTime_Invalid, kTime_Invalid);
    mCut->SetNativeInPoint(kTime_Invalid);
    mCut->SetNativeOutPoint(kTime_Invalid);
}

void SourceChange::SetBoundaries(const Time& inStart, const Time& inEnd)
{
    mHasNewRange = true;
    ContentRef(mCut->GetContent())->ApplyBoundaries(inStart, inEnd, false);
}

bool SourceChange::HasMoved() const
{
    const bool hadRange = mStartBoundary != kTime_Invalid || mInPoint != kTime_Invalid || mOutPoint != kTime_Invalid;
    return mNativeOffset != kTime_Zero || !mOldCurve.empty() || (mHasNewRange && hadRange);
}

void SourceChange::MoveBack() const
{
    if (mHasNewRange) ContentRef(mCut->GetContent())->ApplyBoundaries(mStartBoundary, mEndBoundary, false);
    if (mOffset != kTime_Zero) OffsetKeyframesOfEffects(*mCut, -mOffset);
    if (mNativeOffset != kTime_Zero) mCut->OffsetMarks(-mNativeOffset);
    if (!mOldCurve.empty()) {
        const auto keyframes = std::make_shared<Keyframes>();
        keyframes->mKeyframes = mOldCurve;
        ReplaceSpeedCurve(*mCut, keyframes);
        mCut->BoundSpeedCurve(mOldDuration); // older steps may bring keyframes from all over the old source
    }
    mCut->SetNativeInPoint(mInPoint);
    mCut->SetNativeOutPoint(mOutPoint);
}

// Answers by how much the native times have moved.
SourceChange::Time SourceChange::MoveSpeedCurve()
{
    const auto keyframes = SpeedParamOf(*mCut)->GetKeyframeVector(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    SpeedCurve& curve = static_cast<Keyframes&>(*keyframes).mKeyframes;
    if (curve.empty()) return mOffset;
    SpeedCurve oldCurve = curve;
    const Time moved = FitSpeedCurve(curve, mStart, mEnd, mOffset, mCut->GetContent()->GetDuration());
    if (curve != oldCurve) {
        mOldCurve = std::move(oldCurve);
        ReplaceSpeedCurve(*mCut, keyframes);
    }
    mCut->BoundSpeedCurve();
    return moved;
}

} // namespace BE
