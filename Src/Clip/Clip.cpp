#include "Clip/Clip.h"

#include "BE/Clip/ClipMessages.h"
#include "BE/Clip/MultiTimeTransform.h"
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Component/ITimeComponentParam.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Marker/MarkerMessages.h"
#include "Clip/ClipSources.h"
#include "Clip/TimeRemapping.h"
#include "Content/SequenceContent.h"
#include "Core/AnsweredEdit.h"
#include "MF/Control.h"
#include "Marker/Markers.h"

namespace BE {

using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Max, kelmediatypes::kTime_Min, kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

namespace {

// The curve of a clip on a track is bounded by the source that it was made for. It may well end before it, where it
// holds a frame or turns back. One without a bound was not looked at yet.
bool IsMadeFor(const ITimeRemapping& inRemapping, const TickTime& inSourceEnd)
{
    MF::ParamValue<double> bound;
    MF::IControlRef(inRemapping.GetSpeedParam())->GetUpperBound(bound);
    return bound.GetValue() < kTime_Max.ToSeconds() && inSourceEnd.ToSeconds() <= bound.GetValue();
}

} // namespace

Clip::Clip() : Node("Clip") {}

Clip::~Clip()
{
    DetachChildren();
    LeaveRegistry();
}

void Clip::Initialize(const IContentRef& inContent, const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inContent != NULL);
    CreateMarkers();
    mContent = inContent;
    mFrameRate = inFrameRate;
    mTimeRemapping = TimeRemapping::Create();
    RebuildTimeTransform();
    AttachChildren();
}

void Clip::CopyFrom(const Clip& inOther, bool inCloneContent, bool inContentFlag)
{
    CopyPersistentProperties(inOther);
    CopyMarkersFrom(inOther);

    // Each use of a sequence chooses its own camera.
    const bool isCloned = inOther.mContent->GetContentType() == kContentType_Sequence || inCloneContent;
    mContent = isCloned ? inOther.mContent->Clone(inContentFlag) : inOther.mContent;
    mFrameRate = inOther.mFrameRate;
    mSpeed = inOther.mSpeed;
    mPlayBackwards = inOther.mPlayBackwards;
    mMaintainAudioPitch = inOther.mMaintainAudioPitch;
    mTimeRemapping = inOther.mTimeRemapping->Clone();
    mInPoint = inOther.mInPoint;
    mOutPoint = inOther.mOutPoint;
    RebuildTimeTransform();
    AttachChildren();
}

void Clip::AttachChildren()
{
    AddChild(INodePrivateRef(mContent), false);
    AddChild(INodePrivateRef(mTimeRemapping), false);
}

void Clip::DetachChildren()
{
    RemoveChild(INodePrivateRef(mContent));
    RemoveChild(INodePrivateRef(mTimeRemapping));
    RemoveChild(INodePrivateRef(GetMarkers()));
}

void Clip::GetChildren(bool, NodeList& ioChildren) const
{
    ioChildren.insert(ioChildren.end(),
                      {INodePrivateRef(mContent), INodePrivateRef(mTimeRemapping), INodePrivateRef(GetMarkers())});
}

TickTime Clip::NativeToClipTime(const Time& inTime) const
{
    return mSpeed == 1.0 || inTime == kTime_Max || inTime == kTime_Min ? inTime : inTime / mSpeed;
}

TickTime Clip::ClipToNativeTime(const Time& inTime) const
{
    return mSpeed == 1.0 || inTime == kTime_Max || inTime == kTime_Min ? inTime : inTime * mSpeed;
}

TickTime Clip::GetOutPoint() const
{
    return IsOutPointSet() ? NativeToClipTime(mOutPoint) : GetCurrentSourceDuration();
}
TickTime Clip::GetNativeOutPoint() const { return IsOutPointSet() ? mOutPoint : mContent->GetDuration(); }
TickTime Clip::GetNativeSourceDuration() const { return mContent->GetDuration(); }

TickTime Clip::GetNativeSourceEnd() const
{
    return mTimeRemapping->IsIdentity() ? mContent->GetDuration() : mTimeRemapping->GetRemappedEnd();
}

TickTime Clip::GetSourceDuration() const { return ToSourceDuration(GetNativeSourceEnd()); }

TickTime Clip::GetCurrentSourceDuration() const
{
    return ToSourceDuration(mTimeRemapping->IsIdentity() ? mContent->GetCurrentDuration()
                                                         : mTimeRemapping->GetRemappedEnd());
}

TickTime Clip::ToSourceDuration(const Time& inNativeEnd) const
{
    return std::min(NativeToClipTime(inNativeEnd), kTime_Max);
}

void Clip::RebuildTimeTransform()
{
    const bool isRemapped = !mTimeRemapping->IsIdentity();
    const Time end = isRemapped ? mTimeRemapping->GetRemappedEnd() : mContent->GetDuration();
    BuildTimeTransform(end, isRemapped, ToSourceDuration(end));
}

void Clip::RebuildTimeTransform(const Time& inNativeSourceEnd)
{
    BuildTimeTransform(inNativeSourceEnd, !mTimeRemapping->IsIdentity(), GetSourceDuration());
}

static MF::ITimeTransformRef Remap(const MF::ITimeTransformRef& inSpeed, const ITimeRemappingRef& inCurve)
{
    const auto chain = ORX::NewInstance<MultiTimeTransform>();
    chain->AddTimeTransform(inSpeed);
    chain->AddTimeTransform(MF::ITimeTransformRef(inCurve));
    return chain;
}

MF::ITimeTransformRef Clip::CopyTimeTransform() const
{
    if (MF::IsLinear(mTimeTransform)) return mTimeTransform;
    const MF::ITimeTransformDataRef speed(mTimeTransform);
    return Remap(MF::CreateTimeTransform(speed->GetOrigin(), speed->GetRate(), kTime_Min, kTime_Max),
                 mTimeRemapping->Clone());
}

void Clip::BuildTimeTransform(const Time& inNativeSourceEnd, bool inIsRemapped, const Time& inSourceDuration)
{
    const Time start = mPlayBackwards ? inNativeSourceEnd - GetNativeInPoint() : GetNativeInPoint();
    const double rate = mPlayBackwards ? -mSpeed : mSpeed;
    mTimeTransform = MF::CreateTimeTransform(start, rate, kTime_Min, kTime_Max);
    if (inIsRemapped) mTimeTransform = Remap(mTimeTransform, mTimeRemapping);
    MarkersRef(GetMarkers())->SetSpeedAndEnd(rate, inSourceDuration);
    DropCaches();
}

// A bound that cuts off a part of the curve would bend the rest.
void Clip::BoundSpeedCurve(const Time& inSourceDuration)
{
    const IComponentParamRef curve = mTimeRemapping->GetSpeedParam();
    const double sourceEnd = inSourceDuration.ToSeconds();
    ITimeComponentParam::KeyframeRange range;
    curve->GetKeyframeList(kTime_Min, kTime_Max, range);
    double lower = 0.0, upper = sourceEnd;
    for (const auto& keyframe : range.mKeyframes.mKeyframes) {
        lower = std::min(lower, keyframe.GetValue());
        upper = std::max(upper, keyframe.GetValue());
    }

    const IComponentParamEditorRef editor(curve);
    editor->SetRangeLowerBound(MF::ParamValue<double>(0.0));
    editor->SetRangeUpperBound(MF::ParamValue<double>(sourceEnd));
    const IComponentParamPrivateRef bounded(curve);
    bounded->SetLowerBound(MF::ParamValue<double>(lower));
    bounded->SetUpperBound(MF::ParamValue<double>(upper));
}

void Clip::SetPlaybackSpeed(double inSpeed)
{
    KEL_REQUIRE(inSpeed > 0);
    mSpeed = inSpeed;
    RebuildTimeTransform();
    NotifyClipChanged();
}

// The points count from the other end now:  |--[in  out]------|  ->  |------[in  out]--|
void Clip::SetPlayBackwards(bool inPlayBackwards)
{
    if (inPlayBackwards == mPlayBackwards) return;
    MirrorPoints(GetNativeSourceEnd());
    // A range that lay behind the end of the source would be left with nothing, and be loaded as the whole source.
    if (IsInPointSet() && IsOutPointSet() && mOutPoint <= kTime_Zero) mOutPoint -= mInPoint;
    if (IsInPointSet()) mInPoint = std::max(mInPoint, kTime_Zero);
    mPlayBackwards = inPlayBackwards;
    RebuildTimeTransform();
    NotifyClipChanged();
}

void Clip::MirrorPoints(const Time& inNativeEnd)
{
    const auto mirror = [&](const Time& inPoint) { return inPoint == kTime_Invalid ? inPoint : inNativeEnd - inPoint; };
    mInPoint = mirror(std::exchange(mOutPoint, mirror(mInPoint)));
}

void Clip::SetMaintainAudioPitch(bool inMaintainPitch)
{
    mMaintainAudioPitch = inMaintainPitch;
    NotifyClipChanged();
}

void Clip::SetInPoint(const Time& inTime)
{
    SetNativeInPointWithinSource(inTime == kTime_Invalid ? inTime : ClipToNativeTime(inTime));
}

// A clip that plays backwards counts from the end of its source, and a file may have grown since the time was noted.
TickTime Clip::FollowEnd(const Time& inTime, const SourceEnd& inThen) const
{
    const bool hasMoved = mPlayBackwards && inTime != kTime_Invalid && inThen.source == mContent;
    return hasMoved ? inTime + GetNativeSourceEnd() - inThen.end : inTime;
}

// A clip that plays backwards may begin behind the end of a source that has become shorter.
void Clip::SetNativeInPointWithinSource(const Time& inTime)
{
    const Time earliest = mPlayBackwards && IsInPointSet() ? std::min(mInPoint, kTime_Zero) : kTime_Zero;
    SetNativeInPoint(inTime == kTime_Invalid ? inTime : std::max(inTime, earliest));
    NotifyClipChanged();
}

void Clip::SetOutPoint(const Time& inTime)
{
    SetNativeOutPoint(inTime == kTime_Invalid ? inTime : ClipToNativeTime(inTime));
}

void Clip::SetNativeOutPoint(const Time& inTime)
{
    mOutPoint = inTime;
    RebuildTimeTransform();
    NotifyClipChanged();
}

void Clip::SetNativeInPoint(const Time& inTime)
{
    mInPoint = inTime;
    RebuildTimeTransform();
}

void Clip::SetNativeOutPointQuietly(const Time& inTime)
{
    mOutPoint = inTime;
    DropCaches();
}

void Clip::OffsetNativeInOutPoints(const Time& inOffset)
{
    if (IsInPointSet()) mInPoint += inOffset;
    if (IsOutPointSet()) mOutPoint += inOffset;
    RebuildTimeTransform();
}

// The end of a speed curve stays where it is.
void Clip::OnEndMoved(const Time& inOffset)
{
    if (mPlayBackwards && mTimeRemapping->IsIdentity()) OffsetNativeInOutPoints(inOffset);
}

void Clip::OffsetMarks(const Time& inNativeOffset) { MarkersRef(GetMarkers())->OffsetNativeTimes(inNativeOffset); }

void Clip::SetFrameRate(const kelmediatypes::FrameRate& inFrameRate)
{
    mFrameRate = inFrameRate;
    DropCaches();
}

void Clip::SetInUse(bool inIsInUse)
{
    if (inIsInUse == mIsInUse) return;
    // Outside the document nobody has told of the speed ramps that came or went.
    if (inIsInUse && !(mTimeRemapping->IsIdentity() && MF::IsLinear(mTimeTransform))) RebuildTimeTransform();
    LeaveRegistry();
    mIsInUse = inIsInUse;
    EnterRegistry();
    SendMessage(ClipInfoChangedMessage(this));
}

void Clip::RegenerateClipIDIfNotInUse()
{
    if (!mIsInUse) mClipID = kelcore::utility::Guid::CreateUnique();
}

void Clip::ReplaceContent(const IContentRef& inContent)
{
    KEL_REQUIRE(inContent != NULL);
    KEL_REQUIRE(mContent != NULL);
    const ORX::ORXUnknownRef newTarget = GetSourceOf(inContent);
    KEL_ENSURE(newTarget != NULL);
    IContentPrivateRef(inContent)->Retarget(newTarget);

    const SequenceContentRef oldNest(mContent), newNest(inContent);
    const IContentRef content = newNest ? inContent->Clone(false) : inContent;
    if (oldNest && newNest) SequenceContentRef(content)->TakeCamera(*oldNest);
    PlayContent(content);
}

void Clip::PlayContent(const IContentRef& inContent)
{
    if (inContent == mContent) return;
    RemoveChild(INodePrivateRef(mContent));
    mContent = inContent;
    AddChild(INodePrivateRef(mContent), false);
    DropCaches();
}

void Clip::SetMarkers(const IMarkersRef& inMarkers)
{
    MarkerOwner::SetMarkers(inMarkers);
    RebuildTimeTransform(); // they may come from a clip at another speed
}

void Clip::NotifyClipChanged()
{
    DropCaches();
    SendMessage(ClipChangedMessage(this, kTime_Min, kTime_Max));
}

// A clip that plays backwards counts from the end of the curve, wherever an undo or a redo finds and leaves that.
void Clip::ExtendSpeedCurve(const Time& inSourceEnd)
{
    if (IsMadeFor(*mTimeRemapping, inSourceEnd)) return;
    if (!mPlayBackwards || mTimeRemapping->IsIdentity()) return mTimeRemapping->ExtendToTime(inSourceEnd);

    const auto end = std::make_shared<Time>();
    const auto noteEnd = [=, clip = ClipRef(this)] { *end = clip->GetNativeSourceEnd(); };
    const auto followEnd = [=, clip = ClipRef(this)] {
        clip->OffsetNativeInOutPoints(clip->GetNativeSourceEnd() - *end);
    };
    const TransactionRef edit = AnsweredEdit::Get();
    edit->AddUndoable(noteEnd, followEnd);
    mTimeRemapping->ExtendToTime(inSourceEnd);
    edit->AddUndoable(followEnd, noteEnd);
}

void Clip::OnChildMessage(const ORX::Message& inMessage)
{
    if (ORX::MessageAs<ContentInfoChangedMessage>(inMessage)) return SendMessage(ClipInfoChangedMessage(this));
    if (ORX::MessageAs<MarkersChangedMessage>(inMessage)) return NotifyClipChanged();

    const auto* const contentChange = ORX::MessageAs<ContentChangedMessage>(inMessage);
    if (!contentChange && !ORX::MessageAs<ParamChangedMessage>(inMessage)) return;
    if (contentChange && !AnsweredEdit::IsReplay()) // else the steps bring back the curve themselves
        ExtendSpeedCurve(contentChange->subject->GetCurrentDuration());
    RebuildTimeTransform();
    NotifyClipChanged();
}

} // namespace BE
