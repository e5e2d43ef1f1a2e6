#pragma once
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "Content/Content.h"

namespace BE {

// A content of the tracks of one medium of a nested sequence.
class SequenceContent : public ISequenceContent, public Content {
    ORX_PART(SequenceContent, ISequenceContent, SequenceContent, Content)
    ORX_INTERFACE_ID(SequenceContent, "d87643bb-a7ff-40fe-b977-cc84f8718720")
    ~SequenceContent() override;

    ISequenceRef GetSequence() const override { return mSequence; }
    bool IsMulticam() const override { return mIsMulticam; }
    IActionRef CreateSetIsMulticamAction(bool inIsMulticam) override;
    void ApplyIsMulticam(bool inIsMulticam);
    ORX::SInt32 GetSelectedTrackIndex() const override { return *mSelectedTrackIndex; }
    ORX::ObjectPtr<ORX::AtomicValue> GetSelectedTrackIndexHandle() const override { return mSelectedTrackIndex; }
    IActionRef CreateSelectTrackIndexAction(ORX::SInt32 inIndex) override;
    // Without a message.
    void ApplySelectedTrackIndex(ORX::SInt32 inIndex) { *mSelectedTrackIndex = inIndex; }
    void TakeCamera(const SequenceContent& inOther);

    // On air in a multicam source, where it stays when other tracks come and go.
    struct Camera {
        ORX::SInt32 index;
        IClipTrackRef track; // or none
    };
    Camera GetCamera() const { return {GetSelectedTrackIndex(), mCamera}; }
    Camera FindCamera(ORX::SInt32 inIndex) const;
    void SetCamera(const Camera& inCamera); // tells of it

    void HandleSequenceChanged(const SequenceChangedMessage& inChange) override;
    void HandleSequenceInfoChanged() override;

    ContentType GetContentType() const override { return kContentType_Sequence; }
    kelcore::UTF16String GetName() const override;
    bool IsInfinite() const override { return false; }
    bool IsStandardRateVideo() const override { return false; }
    TickTime GetMediaStart() const override { return kelmediatypes::kTime_Zero; }

    void Retarget(const ORX::ORXUnknownRef& inNewTarget) override;
    void ClearSource() override;
    void PreProcess(PreProcessContext& ioContext) override;
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;

    void GetChildren(bool inOwnedOnly, NodeList& ioChildren) const override;
    void SerializePart(Archive& outer) override;
    void OnChildMessage(const ORX::Message& inMessage) override;

protected:
    void InitSequence(const ISequenceRef& inSequence, const ITrackGroupRef& inTrackGroup);
    void CopyFrom(const SequenceContent& inOther, bool inQuiet);
    void TakeTrackGroupOfReadSequence();
    TickTime GetSourceDuration() const override;

    virtual void OnTracksChanged() {} // something else is seen or heard now
    virtual void OnSequenceLoaded(const IProjectLoadSupportRef&) {}

    ISequenceRef mSequence;
    ITrackGroupRef mTrackGroup;

private:
    void KeepCamera();
    bool FindMovedCamera();
    void FollowCamera();

    bool mIsMulticam = false;
    IClipTrackRef mCamera;
    const ORX::ObjectPtr<ORX::AtomicValue> mSelectedTrackIndex = std::make_shared<ORX::AtomicValue>(0);
};
using SequenceContentRef = ORX::InterfaceRef<SequenceContent>;

} // namespace BE
