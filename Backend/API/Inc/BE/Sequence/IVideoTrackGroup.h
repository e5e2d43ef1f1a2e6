#pragma once
#include <vector>

#include "BE/Video/IVideoSegments.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

namespace Deprecated {
struct IMedia;
}

// The codes of a render status that the group itself has a use for.
inline constexpr ORX::UInt32 kRenderStatus_Unknown = 1;     // nothing has been reported, or a media is still pending
inline constexpr ORX::UInt32 kRenderStatus_RealTime = 2;    // plays as it is
inline constexpr ORX::UInt32 kRenderStatus_NeedsRender = 4; // answered as real time while a preview backs it

// What the tracks of pictures have besides ITrackGroup. The group also answers IVideoSegments and
// MF::IRenderableCutlistProvider.
struct IVideoTrackGroup : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoTrackGroup, "cceff26c-5014-467a-8bea-9fedd1f58153")
    using Time = kelmediatypes::TickTime;

    virtual ORX::ParamRect GetFrameRect() const = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() const = 0;
    virtual kelmediatypes::FieldType GetFieldType() const = 0;
    virtual bool GetEnablePT() const = 0;

    // Answers the format of the group for one of its tracks.
    virtual IVideoSegmentsRef CreateTrackVideoSegments(ORX::UInt64 inTrackIndex) = 0;

    virtual void InvalidateAllSegments() = 0; // the next cut list is built anew
    virtual void RebuildAllSegments() = 0;    // nothing to do: the segments are the host's

    // Previews and status may be used from any thread. Without a cut-list factory nothing is filed and nothing found.
    using MediaList = std::vector<ORX::InterfaceRef<Deprecated::IMedia>>;

    // Files a render under the ID of the segment where it starts, and plays it wherever that ID comes up again. So make
    // one for each segment, in a file whose name has never been used: backups may still name the older file. A save
    // keeps those of the segments that there are now, and not those of another frame size or language.
    virtual void AddPreviewMedia(const Time& inStart, const Time& inEnd,
                                 const ORX::InterfaceRef<Deprecated::IMedia>& inMedia) = 0;

    // These append an entry for each segment; a range takes in the segments that only touch it.
    virtual void GetPreviewMedia(MediaList& ioMedia) = 0;
    virtual void GetPreviewMediaInRange(const Time& inStart, const Time& inEnd, MediaList& ioMedia) = 0;
    virtual void GetPreviewIDsInRange(const Time& inStart, const Time& inEnd,
                                      std::vector<kelcore::utility::Guid>& ioIDs) = 0; // those of the segments

    // Appends what IVideoSegments::UpdateRenderStatus was told, cut along the segments, and a last range of unknown
    // status up to kTime_Max. A status does not move with edits.
    virtual void GetRenderStatus(const Time& inStart, const Time& inEnd, std::vector<RenderStatusRange>& ioRanges) = 0;
};
using IVideoTrackGroupRef = ORX::InterfaceRef<IVideoTrackGroup>;

} // namespace BE
