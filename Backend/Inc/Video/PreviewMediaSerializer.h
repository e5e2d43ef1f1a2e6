#pragma once
#include "BE/Host/ProjectLoadSupport.h"
#include "BE/Media/IMedia.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class PostProcessContext;

// What a project remembers of a stretch of video that was rendered to a file.
class PreviewMediaSerializer final : public Stored<PreviewMediaSerializer> {
    ORX_OBJECT(PreviewMediaSerializer, StoredObject, PreviewMediaSerializer)
    ORX_INTERFACE_ID(PreviewMediaSerializer, "c52e7b19-60af-4d38-9e74-0d8b5a13f6c7")
    static constexpr StoredClass kClass{kPreviewMediaSerializerClassID, "PreviewMediaSerializer", 1};

    void Set(const Deprecated::IMediaRef& inMedia, const kelcore::utility::Guid& inID,
             const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd);
    Deprecated::IMediaRef GetMedia() const { return mMedia; }
    bool IsWhole() const { return mMedia && mStart < mEnd; } // a damaged record is to be dropped, not loaded

    void Serialize(Archive& ar) override;
    void PostProcess(PostProcessContext& ioContext);
    // Relinks the media and puts the preview back into the cache, under the name of the project that is loaded.
    void Load(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext);

private:
    Deprecated::IMediaRef mMedia;
    kelcore::utility::Guid mID;
    kelmediatypes::TickTime mStart, mEnd;
};
using PreviewMediaSerializerRef = ORX::InterfaceRef<PreviewMediaSerializer>;

} // namespace BE
