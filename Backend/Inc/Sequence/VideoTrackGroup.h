/*
 * Keeps the picture format, cut list, previews and render status for the video tracks of a
 * sequence. Edits arrive as ranges of time, and SegmentsChanged gathers them in mPending until the
 * next request for the cut list. The format flows the other way: the group owns it and passes it
 * down to its clip tracks. When a project is saved or loaded, previews travel through a list of
 * items that serves this passage only. The cut lists and the pending range are shared state under
 * the backend lock.
 */
#pragma once
#include "BE/Sequence/IVideoTrackGroup.h"
#include "Content/VideoSegmentsImpl.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"
#include "MF/Cutlist.h"
#include "Sequence/TrackGroup.h"
#include "Video/KnownPreviews.h"
#include "Video/PreviewCutlists.h"
#include "Video/RenderStatusMap.h"

namespace BE {

// Enough for PassFormatTo, which takes a reference, so the header need not include
// VideoClipTrack.h.
class VideoClipTrack;
class VideoTrackGroup;
using VideoTrackGroupRef = ORX::InterfaceRef<VideoTrackGroup>;

// The pictures of a sequence. An edit only widens the range that has changed; the factory of the host updates the cut
// list over that range when a renderer asks for it.
class VideoTrackGroup final : public TrackGroup,
                              public IVideoTrackGroup,
                              public VideoSegmentsImpl,
                              public MF::IRenderableCutlistProvider,
                              public Stored<VideoTrackGroup> {
    ORX_BROKERED_OBJECT(VideoTrackGroup, IVideoTrackGroup, VideoTrackGroup, TrackGroup, VideoSegmentsImpl,
                        MF::IRenderableCutlistProvider, StoredObject)
    ORX_INTERFACE_ID(VideoTrackGroup, "c1384354-be4a-4a2d-9da2-1621e06d2f84")
    using Time = kelmediatypes::TickTime;
    using PixelAspectRatio = kelmediatypes::PixelAspectRatio;
    static constexpr StoredClass kClass{kVideoTrackGroupClassID, "VideoTrackGroup", 8, 3, true};

    static VideoTrackGroupRef Create(const kelmediatypes::FrameRate& inFrameRate, const ORX::ParamRect& inFrameRect,
                                     const PixelAspectRatio& inPixelAspectRatio, kelmediatypes::FieldType inFieldType);
    ITrackGroupRef Clone() override;

    Guid GetMediaType() const override;
    ORX::ParamRect GetFrameRect() const override { return mFrameRect; }
    PixelAspectRatio GetPixelAspectRatio() const override { return mPixelAspectRatio; }
    kelmediatypes::FieldType GetFieldType() const override { return mFieldType; }
    bool GetEnablePT() const override { return mEnablePT; }
    IVideoSegmentsRef CreateTrackVideoSegments(ORX::UInt64 inTrackIndex) override;

    void InsertClipTrack(const IClipTrackRef& inTrack, ORX::UInt64 inIndex) override;
    void RemoveClipTrack(ORX::UInt64 inIndex) override;
    IActionRef CreateAutoAddTracksAction(const ITrackItemSelectionRef& inSelection) override;
    void MapSelectionTracks(const ITrackItemSelectionRef& inSelection, const ORX::ORXUnknownRef& inLinks,
                            ORX::SInt64 inTrackOffset, TrackIndexMap& outIndexMap) override;

    void NotifyChanged(const ITrackRef& inTrack, const Time& inStart, const Time& inEnd) override;
    void InvalidateAllSegments() override { InvalidateAll(); }
    // Nothing is built ahead of need: the pending range is dealt with when a renderer next asks
    // for the cut list.
    void RebuildAllSegments() override {}
    MF::IRenderableCutlistRef GetRenderableCutlist(bool inCreate) override;

    // Previews and render status: VideoTrackGroupPreviews.cpp.
    MF::IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) override;
    MF::IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) override;
    void SetSequenceID(const Guid& inID) override;
    void SetPreviewFormatIdentifier(const Guid& inIdentifier) override;
    void AddPreviewMedia(const Time& inStart, const Time& inEnd, const Deprecated::IMediaRef& inMedia) override;
    void GetPreviewMedia(MediaList& ioMedia) override;
    void GetPreviewMediaInRange(const Time& inStart, const Time& inEnd, MediaList& ioMedia) override;
    void GetPreviewIDsInRange(const Time& inStart, const Time& inEnd, std::vector<Guid>& ioIDs) override;
    void GetRenderStatus(const Time& inStart, const Time& inEnd, std::vector<RenderStatusRange>& ioRanges) override;
    void UpdateRenderStatus(const std::vector<RenderStatusRange>& inRanges) override;
    void RefreshRTStatus(const Time& inStart, const Time& inEnd) override;
    void RefreshPreviewStatus(); // tells the listeners that previews came or went
    void PreProcess(PreProcessContext& ioContext) override;

    ORX::ORXUnknownRef GetSelfReference() override { return IVideoTrackGroupRef(this); }
    void PostProcess(PostProcessContext& ioContext) override;
    void PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext) override;
    void Serialize(Archive& ar) override;

private:
    // The format setters of the track tell nobody and the track does not ask the group, so a track
    // that misses this call keeps its former format.
    void PassFormatTo(VideoClipTrack& ioTrack) const;
    void OnTracksChanged();
    // mPending is one span, not a list: changes at 2 to 3 and at 8 to 9 leave 2 to 9, with the
    // unchanged stretch between them. No lock is taken here, so the caller must hold the backend
    // lock.
    void SegmentsChanged(const Time& inStart, const Time& inEnd) override { mPending.Widen(inStart, inEnd); }
    void SerializeFieldType(Archive& ar);

    void FilePreview(MF::IRenderableCutlist& inCutlist, const Time& inStart, const Time& inEnd,
                     const Deprecated::IMediaRef& inMedia);
    void PostPreviewStatus(const TimeSpan& inRange, bool inIsReported);
    // No value means that no keys could be given, so test the result before use.
    std::optional<KnownPreviews::Keys> FindPreviewKeys(PreProcessContext& ioContext);
    // On saving, the items are collected here, with the context of PreProcess, and then written by
    // SerializePreviewItems. On loading, SerializePreviewItems reads them and LoadPreviewItems
    // takes them over. The order matters, since mPreviewItems is all that links the steps.
    void CollectPreviewItems(PreProcessContext& ioContext);
    void SerializePreviewItems(Archive& ar);
    void LoadPreviewItems(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext);

    ORX::ParamRect mFrameRect;
    PixelAspectRatio mPixelAspectRatio;
    kelmediatypes::FieldType mFieldType = kelmediatypes::kFieldType_Invalid;
    bool mEnablePT = true;
    // Serialize can only note these, since it gets no load support and PostLoad does. Both start
    // as false, so a group that did not come from an old file leaves PostLoad nothing to make up
    // for.
    bool mLacksFieldType = false, mHasOldPixelAspectRatio = false; // what an old file leaves for PostLoad to do

    // Under the backend lock.
    MF::IRenderableCutlistRef mCutlist;
    TimeSpan mPending; // where the cut list is out of date
    PreviewCutlists mPreviews;
    KnownPreviews mKnownPreviews;

    RenderStatusMap mRenderStatus;
    std::vector<PreviewMediaSerializerRef> mPreviewItems; // on their way into a file or out of one
};

} // namespace BE
