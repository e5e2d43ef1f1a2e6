#pragma once
#include "Clip/IClipPrivate.h"
#include "Content/IEndFollower.h"
#include "Core/Node.h"
#include "Marker/MarkerOwner.h"

namespace BE {

struct IMasterClipPrivate;

// What clips of pictures and of sound have in common. Its children are the content, the time remapping and the markers.
class Clip : public IClip,
             public IClipPrivate,
             public IEndFollower,
             public MarkerOwner,
             public Node,
             public ORX::IWeakReferenceCapable {
    ORX_PART(Clip, IClip, IClipPrivate, IEndFollower, Clip, MarkerOwner, Node, ORX::IWeakReferenceCapable)
    ORX_INTERFACE_ID(Clip, "47d0b1e6-83c9-4a2f-9b75-1ce6f4a8d309")
    using Time = kelmediatypes::TickTime;

    ~Clip() override;

    // Completes a new clip, unless it is read.
    void Initialize(const IContentRef& inContent, const kelmediatypes::FrameRate& inFrameRate);

    // The oldest living clip in use with this ID, or none. A master clip names itself, so as not to find the clips of
    // another copy of its project, which a thread may be reading just now.
    static IClipRef FindInUseClip(const kelcore::utility::Guid& inClipID,
                                  const IMasterClipPrivate* inMasterClip = nullptr);
    void SetCutFrom(const IMasterClipPrivate* inMasterClip) { mCutFrom = inMasterClip; }

    kelcore::utility::Guid GetClipID() const override { return mClipID; }
    kelmediatypes::FrameRate GetFrameRate() const override { return mFrameRate; }
    double GetPlaybackSpeed() const override { return mSpeed; }
    bool GetPlayBackwards() const override { return mPlayBackwards; }
    bool GetMaintainAudioPitch() const override { return mMaintainAudioPitch; }
    ITimeRemappingRef GetTimeRemapping() const override { return mTimeRemapping; }
    IContentRef GetContent() const override { return mContent; }
    virtual std::vector<IContentRef> ListContents() const { return {mContent}; } // and all others that it plays
    bool IsInUse() const override { return mIsInUse; }
    MF::ITimeTransformRef GetTimeTransform() const override { return mTimeTransform; }
    MF::ITimeTransformRef CopyTimeTransform() const; // which no later edit of the speed curve changes

    bool IsInPointSet() const override { return mInPoint != kelmediatypes::kTime_Invalid; }
    Time GetInPoint() const override { return NativeToClipTime(GetNativeInPoint()); }
    Time GetInPointOrInvalid() const { return IsInPointSet() ? GetInPoint() : mInPoint; }
    Time GetNativeInPoint() const override { return IsInPointSet() ? mInPoint : kelmediatypes::kTime_Zero; }
    bool IsOutPointSet() const override { return mOutPoint != kelmediatypes::kTime_Invalid; }
    Time GetOutPoint() const override;
    Time GetNativeOutPoint() const override;
    Time GetDuration() const override { return GetOutPoint() - GetInPoint(); }
    Time GetSourceDuration() const override;
    Time GetCurrentSourceDuration() const override;
    Time GetNativeSourceDuration() const override;
    Time GetNativeSourceEnd() const; // after the time remapping

    // The two ends of time pass unchanged. Test for kTime_Invalid first.
    Time NativeToClipTime(const Time& inTime) const;
    Time ClipToNativeTime(const Time& inTime) const;

    IActionRef CreateSetPlaybackSpeedAction(double inSpeed) override;
    IActionRef CreateSetPlayBackwardsAction(bool inPlayBackwards) override;
    IActionRef CreateSetMaintainAudioPitchAction(bool inMaintainPitch) override;
    IActionRef CreateSetInPointAction(const Time& inTime) override;
    IActionRef CreateClearInPointAction() override { return CreateSetInPointAction(kelmediatypes::kTime_Invalid); }
    IActionRef CreateSetOutPointAction(const Time& inTime) override;
    IActionRef CreateClearOutPointAction() override { return CreateSetOutPointAction(kelmediatypes::kTime_Invalid); }
    IActionRef CreateSetInUseAction(bool inIsInUse) override;
    // Moves the in point by a clip time, to the very frame that plays there.
    IActionRef CreateMoveInPointAction(const Time& inOffset);
    // So that older edits, which are undone later, find the clip where they left it.
    IActionRef CreateReplaceContentAction(const IContentRef& inContent);

    IClipRef Clone() override { return CreateCopy(true, false); }
    IClipRef CloneWithContentFlag() override { return CreateCopy(true, true); }
    IClipRef CloneSharingMediaContent(bool inContentFlag) override { return CreateCopy(false, inContentFlag); }

    // Direct setters that announce the change. kTime_Invalid clears a point.
    void SetPlaybackSpeed(double inSpeed);
    void SetPlayBackwards(bool inPlayBackwards);
    void SetMaintainAudioPitch(bool inMaintainPitch);
    void SetInPoint(const Time& inTime);
    void SetOutPoint(const Time& inTime);
    void SetNativeOutPoint(const Time& inTime);
    void NotifyClipChanged() override;

    void SetInUse(bool inIsInUse) override;
    void RegenerateClipIDIfNotInUse() override;
    void SetNativeInPoint(const Time& inTime) override;
    void SetNativeOutPointQuietly(const Time& inTime) override;
    void OnEndMoved(const Time& inOffset) override;
    void SetFrameRate(const kelmediatypes::FrameRate& inFrameRate) override;
    void ReplaceContent(const IContentRef& inContent) override;
    void SetMarkers(const ORX::InterfaceRef<IMarkers>& inMarkers) override;

    void OffsetNativeInOutPoints(const Time& inOffset); // those that are set
    void RebuildTimeTransform();
    void RebuildTimeTransform(const Time& inNativeSourceEnd);
    void BoundSpeedCurve() { BoundSpeedCurve(GetNativeSourceDuration()); } // to the source, without undo
    void BoundSpeedCurve(const Time& inSourceDuration);

    // Moves the markers, and the poster frame that a clip of pictures has.
    virtual void OffsetMarks(const Time& inNativeOffset);

    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void OnChildMessage(const ORX::Message& inMessage) override;
    void SerializePart(Archive& outer) override;

protected:
    Clip();

    void CopyFrom(const Clip& inOther, bool inCloneContent, bool inContentFlag); // in place of Initialize
    virtual IClipRef CreateCopy(bool inCloneContent, bool inContentFlag) const = 0;

    // Told of every change of what the clip plays, the quiet ones too.
    virtual void DropCaches() = 0;

private:
    struct SetPointAction;
    struct SetPlayBackwardsAction;
    struct ReplaceContentAction;

    void AttachChildren();
    void DetachChildren();
    void EnterRegistry();
    void LeaveRegistry();
    bool HasReversedRange() const { return IsInPointSet() && IsOutPointSet() && mOutPoint <= mInPoint; }
    Time ToSourceDuration(const Time& inNativeEnd) const;
    void BuildTimeTransform(const Time& inNativeSourceEnd, bool inIsRemapped, const Time& inSourceDuration);
    void MirrorPoints(const Time& inNativeEnd);
    void PlayContent(const IContentRef& inContent);
    void ExtendSpeedCurve(const Time& inSourceEnd);
    void SetNativeInPointWithinSource(const Time& inTime);
    struct SourceEnd {
        IContentRef source;
        Time end;
    };
    SourceEnd GetSourceEnd() const { return {mContent, GetNativeSourceEnd()}; }
    Time FollowEnd(const Time& inTime, const SourceEnd& inThen) const;
    void SerializeSpeed(Archive& ar);
    void FinishReading();

    kelcore::utility::Guid mClipID = kelcore::utility::Guid::CreateUnique();
    kelmediatypes::FrameRate mFrameRate;
    double mSpeed = 1.0;
    Time mInPoint = kelmediatypes::kTime_Invalid, mOutPoint = kelmediatypes::kTime_Invalid; // native
    IContentRef mContent;
    ITimeRemappingRef mTimeRemapping;
    MF::ITimeTransformRef mTimeTransform;
    std::atomic<const IMasterClipPrivate*> mCutFrom{nullptr}; // only compared
    bool mPlayBackwards = false;
    bool mMaintainAudioPitch = false;
    bool mIsInUse = false;
};
using ClipRef = ORX::InterfaceRef<Clip>;

} // namespace BE
