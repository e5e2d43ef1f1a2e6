#pragma once
#include <map>
#include <vector>

#include "ORX/Unknown.h"
#include "kelmediatypes/TickTime.h"

namespace MF {

inline constexpr ORX::Result kResult_NoCutlistFactory = ORX::Result(0xA0060004);

// A preview is found again after an edit by the ID of its segment, and by a range: that in the time of the source, or
// from zero to its length, wherever the segment lies by then. Without a flag it does not outlive the next edit.
inline constexpr std::uint32_t kSegmentFlag_PreviewBySourceTime = 4;
inline constexpr std::uint32_t kSegmentFlag_PreviewFromZero = 8;

struct ISegmentRenderable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(ISegmentRenderable, "93754a56-d768-4a3b-a0ca-c3e3374311d7")
    virtual std::uint32_t GetFlags() = 0;
};
using ISegmentRenderableRef = ORX::InterfaceRef<ISegmentRenderable>;

// Answered by a segment that plays a rendered preview.
struct IPreviewRenderable : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IPreviewRenderable, "1bb16b41-b609-4655-8cc3-652b439e220d")
    virtual ORX::ORXUnknownRef GetPreviewMedia() = 0;
};
using IPreviewRenderableRef = ORX::InterfaceRef<IPreviewRenderable>;

struct CutlistSegment {
    kelmediatypes::TickTime start, end;
    kelmediatypes::TickTime sourceTime; // what plays at the start
    kelcore::utility::Guid id;          // the same for the same content
};

// Video as the renderer sees it: a run of segments.
struct IRenderableCutlist : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRenderableCutlist, "18d69e78-7ea6-4c8e-af72-81a8de82e8fc")
    virtual kelcore::utility::Guid GetID() = 0;
    virtual ORX::Result GetSegment(std::uint32_t inIndex, CutlistSegment& outSegment) = 0; // negative past the last
    virtual ORX::Result GetSegmentAtTime(const kelmediatypes::TickTime& inTime, CutlistSegment& outSegment) = 0;
    virtual ISegmentRenderableRef GetSegmentRenderable(const kelcore::utility::Guid& inSegmentID) = 0;
};
using IRenderableCutlistRef = ORX::InterfaceRef<IRenderableCutlist>;

// Whatever can be rendered. The flag asks to make a cut list when there is none.
struct IRenderableCutlistProvider : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRenderableCutlistProvider, "52A4E49C-E8AB-488F-BEF6-EBE4DA165E38")
    virtual IRenderableCutlistRef GetRenderableCutlist(bool inCreate) = 0;
    virtual IRenderableCutlistRef GetRenderableCutlistWithPreviews(bool inCreate) = 0;
    virtual IRenderableCutlistRef GetRenderableCutlistWithMatchingPreviews(bool inCreate) = 0;
};
using IRenderableCutlistProviderRef = ORX::InterfaceRef<IRenderableCutlistProvider>;

// A rendered preview of a segment, with the times that it was filed under, or of a whole cut list.
struct PreviewRecord {
    kelmediatypes::TickTime start, end;
    kelcore::utility::Guid key;
    ORX::ORXUnknownRef media;
};

// Builds cut lists from the objects of a project, under the backend lock. The host's renderer brings it. An update
// may be given one reference as both the previous and the new cut list, hence the previous one by value.
struct IRenderableCutlistFactory : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IRenderableCutlistFactory, "d96fe63f-4357-4c62-bbcb-b0332ddd46b9")
    using Time = kelmediatypes::TickTime;

    virtual ORX::Result UpdateTrackGroupCutlist(const ORX::ORXUnknownRef& inTrackGroup, const Time& inStart,
                                                const Time& inEnd, IRenderableCutlistRef inPrevious,
                                                IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result UpdateClipTrackCutlist(const ORX::ORXUnknownRef& inClipTrack, const Time& inStart,
                                               const Time& inEnd, IRenderableCutlistRef inPrevious,
                                               IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result CreateMulticamCutlist(ORX::ORXUnknownRef& ioContext, const ORX::ORXUnknownRef& inTrackGroup,
                                              const ORX::ORXUnknownRef& inClipTrack,
                                              const std::map<Time, std::uint64_t>& inCameras, bool inIsDoubleWidth,
                                              bool inIsRecording, IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result
    CreateCutlistWithPreviews(const IRenderableCutlistRef& inCutlist,
                              const std::map<kelcore::utility::Guid, std::vector<PreviewRecord>>& inPreviews,
                              IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result CreateClipTrackItemCutlist(const ORX::ORXUnknownRef& inItem,
                                                   IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result CreateClipCutlist(const ORX::ORXUnknownRef& inClip, IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result CreateMediaContentCutlist(const ORX::ORXUnknownRef& inContent,
                                                  IRenderableCutlistRef& outCutlist) = 0;
    virtual ORX::Result CreateVideoStreamCutlist(const ORX::ORXUnknownRef& inStream,
                                                 IRenderableCutlistRef& outCutlist) = 0;
};
using IRenderableCutlistFactoryRef = ORX::InterfaceRef<IRenderableCutlistFactory>;

// The one factory of the process, empty until the host installs one.
IRenderableCutlistFactoryRef GetCutlistFactory();
void SetCutlistFactory(const IRenderableCutlistFactoryRef& inFactory);

} // namespace MF
