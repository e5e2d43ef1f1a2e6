#pragma once
#include <functional>

#include "BE/Audio/IAudioRenderable.h"
#include "Core/StorageResults.h"
#include "FileCache/AudioSourceItem.h"

namespace BE {

class PreProcessContext;
using AudioSourceItems = std::vector<AudioSourceItemRef>;

inline bool IsComplete(const IAudioPreviewSourceRef& inSource) { return inSource && inSource->IsComplete(false); }
inline bool IsCancelled(const IRenderProgressRef& inProgress) { return inProgress && inProgress->IsCancelled(); }
kelcore::UTF16String GetRenderIdentity(IAudioRenderable& inRenderable);
void PreparePreviewForSave(IAudioPreviewSource& ioSource, const PreProcessContext& inContext); // its file is named then

// What goes into a file is not played in real time, so the changes of speed within it need their previews too.
constexpr PreviewMode GetModeWithin(PreviewMode inMode, bool inGoesIntoFile)
{
    return inMode == kPreviewMode_Costly && inGoesIntoFile ? kPreviewMode_WithinCostly : inMode;
}

// The preview that an item, a track or a camera would have as it sounds now. The host's source for it may not exist
// yet, or not be rendered.
struct AudioPreview {
    IAudioRenderableRef renderable;
    kelcore::UTF16String identity;
    ORX::ConstString context;              // the root string of its tree
    kelmediatypes::TickTime start, length; // in the time of the renderable
    kelmediatypes::FrameRate rate;

    // These answer an empty reference when there is no such source.
    IAudioPreviewSourceRef Find() const;
    IAudioPreviewSourceRef FindComplete() const;
    IAudioPreviewSourceRef FindOrCreate(const Deprecated::ISourceFactoryRef& inFactory) const; // which may be empty

    // These count only a complete preview.
    ORX::UInt64 GetFileSize() const;
    void PrepareForSave(const PreProcessContext& inContext) const;
    AudioSourceItemRef CreateItem(const kelmediatypes::TickTime& inStart, const kelmediatypes::TickTime& inEnd,
                                  ORX::UInt32 inTrackID) const; // or an empty reference
    void AppendItem(AudioSourceItems& ioItems, const kelmediatypes::TickTime& inStart,
                    const kelmediatypes::TickTime& inEnd, ORX::UInt32 inTrackID) const;

    // Takes the file that a project remembers into the cache, under its old identity. It plays once the sound has that.
    void TakeUp(const AudioSourceItem& inItem, Deprecated::ISourceFactory& inFactory) const;
    // For a project that keeps its items: a copy of this one with source and renderable attached, if the sound is that.
    AudioSourceItemRef Keep(const AudioSourceItem& inItem, Deprecated::ISourceFactory& inFactory) const;
};

// An owner that has kept no items writes those of the previews that are complete now. They can be rendered again, so a
// host that fails to answer for them costs no more than these.
template <class Collect>
void SerializePreviewItems(Archive& ar, Key inList, Key inItem, AudioSourceItems& ioKept, Collect inCollect)
{
    if (ar.IsReading() || !ioKept.empty()) return ar.Items(inList, inItem, ioKept);
    AudioSourceItems current;
    TryToAsk([&] { current = inCollect(); });
    ar.Items(inList, inItem, current);
}

// Copies the files of kept items into a folder, up to the first failure, and lets the items name the copies. Their
// media may have moved too, so each gets its identity anew: without a function, from the attached renderable.
using GetItemIdentity = std::function<kelcore::UTF16String(const AudioSourceItem&)>;
ORX::Result CopyKeptPreviews(const AudioSourceItems& inItems, const kelcore::UTF16String& inFolder,
                             const GetItemIdentity& inGetIdentity = {});

} // namespace BE
