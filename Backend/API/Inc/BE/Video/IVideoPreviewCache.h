#pragma once
#include "BE/Media/IMedia.h"
#include "MF/Cutlist.h"

namespace BE {

// The rendered video of the process, by the ID of what was rendered. It lives for as long as somebody holds it, as
// every project does, and may be called from any thread.
struct IVideoPreviewCache : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoPreviewCache, "4f0b8c1e-93d7-4a62-b5e1-7c2a6d90f3b8")

    virtual ORX::UInt64 GetCount() = 0;

    // The name is the root string of the project. A preview that is there already is not added again.
    virtual void AddPreview(const kelcore::utility::Guid& inKey, const kelmediatypes::TickTime& inStartTime,
                            const kelmediatypes::TickTime& inEndTime, const Deprecated::IMediaRef& inPreviewMedia,
                            const ORX::ConstString& inName) = 0;

    virtual void GetPreviewsForMedia(const Deprecated::IMediaRef& inMedia,
                                     std::vector<MF::PreviewRecord>& outRecords) = 0;
    // Appends those that are not offline, and sorts the list by time. Unless all are wanted, a preview needs the flag
    // of IMediaLoggingInfo.
    virtual void GetPreviews(const kelcore::utility::Guid& inKey, bool inIncludeAll,
                             std::vector<MF::PreviewRecord>& ioRecords) = 0;
    virtual bool HasPreviews(const kelcore::utility::Guid& inKey) = 0;

    // The previews are forgotten, also when their files cannot be deleted; the answer is then negative.
    virtual void TakeAllOffline() = 0;
    virtual ORX::Result DeleteAllPreviewFiles() = 0;
    // Deletes its file. The other previews of its keys are forgotten too, so that no older one plays in its place.
    virtual ORX::Result RemovePreviewMedia(const Deprecated::IMediaRef& inMedia) = 0;
    virtual void RemovePreviewsNamed(const ORX::ConstString& inName) = 0; // leaves the files alone

    virtual ORX::ORXUnknownRef GetSelfReference() = 0;
};
using IVideoPreviewCacheRef = ORX::InterfaceRef<IVideoPreviewCache>;

} // namespace BE
