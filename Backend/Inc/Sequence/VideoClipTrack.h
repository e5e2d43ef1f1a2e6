/*
 * Gives a clip track the format of its group and a cut list that renderers can ask for. The group
 * passes its frame rectangle, pixel aspect ratio and field type down through the setters. Changes
 * to items mark a range of time as dirty, and the cut list is brought up to date over that range
 * alone. The list and the range belong together, so both are touched only under the lock of the
 * track.
 */
#pragma once
#include "BE/Sequence/IVideoTrack.h"
#include "BE/Video/IVideoSegments.h"
#include "Core/ClassIDs.h"
#include "Core/TimeSpan.h"
#include "MF/Cutlist.h"
#include "Sequence/ClipTrack.h"

namespace BE {

// A track of pictures. It keeps its cut list, and has it rebuilt only where it has changed.
class VideoClipTrack final : public ClipTrack,
                             public IVideoTrack,
                             public IVideoSegments,
                             public ORX::IWeakReferenceCapable,
                             public MF::IRenderableCutlistProvider,
                             public Stored<VideoClipTrack> {
    ORX_BROKERED_OBJECT(VideoClipTrack, IVideoTrack, VideoClipTrack, ClipTrack, IVideoSegments,
                        ORX::IWeakReferenceCapable, MF::IRenderableCutlistProvider, StoredObject)
    ORX_INTERFACE_ID(VideoClipTrack, "a24d3ee4-7070-46a9-9f6b-322489d6a045")
    using PixelAspectRatio = kelmediatypes::PixelAspectRatio;
    static constexpr StoredClass kClass{kVideoClipTrackClassID, "VideoClipTrack", 1, 1, true};

    VideoClipTrack();
    ITrackRef Clone() override;

    // The format of the group. A clip has its own, and only the field type of the track; nobody is told.
    ORX::ParamRect GetFrameRect() const override { return mFrameRect; }
    // Only stores the value: the cut list is neither marked dirty nor rebuilt here, so a caller
    // that changes the format of a track in use must see to that itself.
    void SetFrameRect(const ORX::ParamRect& inFrameRect) { mFrameRect = inFrameRect; }
    PixelAspectRatio GetPixelAspectRatio() const override { return mPixelAspectRatio; }
    void SetPixelAspectRatio(const PixelAspectRatio& inRatio) { mPixelAspectRatio = inRatio; }
    kelmediatypes::FieldType GetFieldType() const override { return mFieldType; }
    // Clips keep a copy of this value, see VideoClipTrackItem::mFieldType, so the two have to stay
    // equal.
    void SetFieldType(kelmediatypes::FieldType inFieldType);

    void AddItem(const ITrackItemRef& inItem) override;
    void RemapCopiedItems(const ORX::InterfaceRef<ITrackItemGroup>& inCopiedItems,
                          const ISequenceRef& inSequence) override;
    // Both bounds are read and may be moved in place; the track itself stays as it is.
    void ExpandChangedRange(Time& ioStart, Time& ioEnd) const override;
    void NotifyItemChanged(const ITrackItemRef& inItem) override;

    void InvalidateCutlistRange(Time inStart, Time inEnd);
    MF::IRenderableCutlistRef GetRenderableCutlist(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) override;

    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override { SerializePart(ar); }

private:
    void OnItemsShifted(Items inClips, Items inTransitions) override;

    ORX::ParamRect mFrameRect;
    PixelAspectRatio mPixelAspectRatio;
    kelmediatypes::FieldType mFieldType = kelmediatypes::kFieldType_Invalid;

    // Under the lock of the track.
    MF::IRenderableCutlistRef mCutlist;
    // Clearing this without updating mCutlist would leave old pictures in the range.
    TimeSpan mDirty;
};
using VideoClipTrackRef = ORX::InterfaceRef<VideoClipTrack>;

} // namespace BE
