/*
 * Puts a clip on a video track, with a format of its own and segments for the renderer. Create and
 * CreateCopy make the objects, and the three clone methods are calls of CreateCopy with different
 * flags. Setters and notifications that alter the picture make the segments dirty, while the plain
 * format setters only store a value. The frame rectangle and pixel aspect ratio can fall back to
 * those of the child clip; the field type comes from the track instead.
 */
#pragma once
#include "BE/Sequence/IVideoClipTrackItem.h"
#include "Content/VideoSegmentsImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "MF/Cutlist.h"
#include "Sequence/ClipTrackItem.h"

namespace BE {

// Declared ahead because the static factories inside the class already return the reference type.
class VideoClipTrackItem;
using VideoClipTrackItemRef = ORX::InterfaceRef<VideoClipTrackItem>;

// A clip on a video track. Whatever changes what it shows makes all its segments dirty.
class VideoClipTrackItem final : public IVideoClipTrackItem,
                                 public ClipTrackItem,
                                 public VideoSegmentsImpl,
                                 public MF::IRenderableCutlistProvider,
                                 public Stored<VideoClipTrackItem> {
    ORX_BROKERED_OBJECT(VideoClipTrackItem, IVideoClipTrackItem, VideoClipTrackItem, ClipTrackItem, VideoSegmentsImpl,
                        MF::IRenderableCutlistProvider, StoredObject)
    ORX_INTERFACE_ID(VideoClipTrackItem, "35caf143-48b0-4a58-b47f-a32d05889668")
    using PixelAspectRatio = kelmediatypes::PixelAspectRatio;
    static constexpr StoredClass kClass{kVideoClipTrackItemClassID, "VideoClipTrackItem", 5, 4};

    static VideoClipTrackItemRef Create(const IChildClipRef& inChildClip, const Time& inStart, const Time& inEnd,
                                        ORX::UInt64 inTrackIndex);
    // Clone passes false and true, CloneDetached true and true, CloneDetachedWithNewChain true and
    // false. Only the last does without a clone of the source's chain.
    static VideoClipTrackItemRef CreateCopy(const VideoClipTrackItem& inSource, bool inDetach, bool inCloneChain);
    VideoClipTrackItem();

    ITrackItemRef Clone() override { return CreateCopy(*this, false, true); }
    ITrackItemRef CloneDetached() override { return CreateCopy(*this, true, true); }
    IClipTrackItemRef CloneDetachedWithNewChain() override { return CreateCopy(*this, true, false); }

    // Its own format or, while that is unset, the format of its clip. The setters tell nobody.
    ORX::ParamRect GetFrameRect() const override;
    // May be unset. It tells whether the item has a rectangle of its own, which GetFrameRect hides
    // by answering with the one of the clip.
    ORX::ParamRect GetOwnFrameRect() const { return mFrameRect; }
    void SetFrameRect(const ORX::ParamRect& inFrameRect) { mFrameRect = inFrameRect; }
    IActionRef CreateSetFrameRectAction(const ORX::ParamRect& inFrameRect) override;
    PixelAspectRatio GetPixelAspectRatio() const override;
    PixelAspectRatio GetOwnPixelAspectRatio() const { return mPixelAspectRatio; }
    void SetPixelAspectRatio(const PixelAspectRatio& inRatio) { mPixelAspectRatio = inRatio; }
    IActionRef CreateSetPixelAspectRatioAction(const PixelAspectRatio& inRatio) override;
    // Unlike the two getters above, this one does not fall back to the clip, so it answers
    // kFieldType_Invalid as long as no field type was set.
    kelmediatypes::FieldType GetFieldType() const override { return mFieldType; }
    void SetFieldType(kelmediatypes::FieldType inFieldType) { mFieldType = inFieldType; }

    // A new setter that alters the picture must make the segments dirty as this one does, or
    // renderers go on with the old ones.
    void SetChildClip(const IChildClipRef& inChildClip) override;
    void SetMuted(bool inIsMuted) override;
    void SetHeadTransition(const ITransitionTrackItemRef& inTransition) override;
    void SetTailTransition(const ITransitionTrackItemRef& inTransition) override;
    void NotifyChanged(const ORX::ORXUnknownRef& inSender) override;
    void NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender) override;
    void OnChildMessage(const ORX::Message& inMessage) override;

    MF::IRenderableCutlistRef GetRenderableCutlist(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) override;

    ORX::ORXUnknownRef GetSelfReference() override { return IVideoClipTrackItemRef(this); }
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    IComponentChainRef CreateChain() const override;

    ORX::ParamRect mFrameRect;
    PixelAspectRatio mPixelAspectRatio;
    kelmediatypes::FieldType mFieldType = kelmediatypes::kFieldType_Invalid; // of its track
    bool mHasOldPixelAspectRatio = false;                                    // as the file gave it
};

} // namespace BE
