#pragma once
#include <map>
#include <mutex>
#include <optional>
#include <unordered_map>

#include "BE/Video/IVideoPreviewCache.h"
#include "Core/Singleton.h"
#include "Core/Transaction.h"

namespace BE {

// Its lock is the innermost one: media are called and released without it.
class VideoPreviewCache final : public IVideoPreviewCache {
    ORX_ANSWERS(VideoPreviewCache, IVideoPreviewCache, VideoPreviewCache)
    ORX_INTERFACE_ID(VideoPreviewCache, "a87d2c40-1e6b-4f93-8d05-b3f41c7e92a6")
    static ORX::InterfaceRef<VideoPreviewCache> Get() { return Singleton<VideoPreviewCache>::Get(); }
    void AddRef() noexcept override { Singleton<VideoPreviewCache>::AddRef(); }
    void Release() noexcept override { Singleton<VideoPreviewCache>::Release(); }

    ORX::UInt64 GetCount() override { return mCount; }
    void AddPreview(const kelcore::utility::Guid& inKey, const kelmediatypes::TickTime& inStartTime,
                    const kelmediatypes::TickTime& inEndTime, const Deprecated::IMediaRef& inPreviewMedia,
                    const ORX::ConstString& inName) override;
    void GetPreviewsForMedia(const Deprecated::IMediaRef& inMedia, std::vector<MF::PreviewRecord>& outRecords) override;
    void GetPreviews(const kelcore::utility::Guid& inKey, bool inIncludeAll,
                     std::vector<MF::PreviewRecord>& ioRecords) override;
    bool HasPreviews(const kelcore::utility::Guid& inKey) override;
    void TakeAllOffline() override;
    ORX::Result DeleteAllPreviewFiles() override;
    ORX::Result RemovePreviewMedia(const Deprecated::IMediaRef& inMedia) override;
    void RemovePreviewsNamed(const ORX::ConstString& inName) override;
    ORX::ORXUnknownRef GetSelfReference() override { return this; }

    struct PreviewEntry {
        kelcore::utility::Guid key;
        kelmediatypes::TickTime start, end;
        Deprecated::IMediaRef media;
        ORX::ConstString name;
        bool isCovered = false;                                 // its key does not lead to it any more
        std::optional<kelmediatypes::FieldType> fieldType = {}; // that the project had when it was stored first

        MF::PreviewRecord GetRecord() const { return {start, end, key, media}; }
        bool IsSameAs(const PreviewEntry& inOther) const
        {
            return key == inOther.key && start == inOther.start && end == inOther.end &&
                   media.Get() == inOther.media.Get();
        }
    };
    void Store(PreviewEntry inEntry); // also one that a project has named

    // For a project, which claims those that another one has rendered. When that is closed, they are its own.
    void GetPreviewsFor(const ORX::ConstString& inName, const kelcore::utility::Guid& inKey, bool inIncludeAll,
                        std::vector<MF::PreviewRecord>& ioRecords);
    void CloseProject(const std::vector<ORX::ConstString>& inNames);
    TransactionRef TakeOffline(const std::vector<ORX::ConstString>& inNames); // to undo its steps brings them back

    // Pictures are rendered for one field type, so other projects play them only if they have the same one. A name
    // without a field type shares with all.
    void SetFieldType(const ORX::ConstString& inName, kelmediatypes::FieldType inFieldType);
    void ForgetFieldType(const ORX::ConstString& inName);

    // What a file shows, and where. Projects that are open together may each have media of it.
    using Render =
        std::tuple<kelcore::utility::Guid, kelmediatypes::TickTime, kelmediatypes::TickTime, kelcore::UTF16String>;
    static Render GetRender(const MF::PreviewRecord& inRecord);

    // For a project, without those that lay under a preview that was deleted.
    std::vector<MF::PreviewRecord> GetPlayablePreviews(const ORX::ConstString& inName,
                                                       const Deprecated::IMediaRef& inMedia);

    // Whoever keeps what it has looked up reads this first, and looks again when the number has moved.
    ORX::UInt64 GetRemovalCount() const { return mRemovalCount; }

private:
    friend class Singleton<VideoPreviewCache>;
    VideoPreviewCache() = default;

    using Entries = std::vector<PreviewEntry>;
    using EntriesByKey = std::unordered_map<kelcore::utility::Guid, Entries>;
    using EntriesByMedia = std::unordered_map<const Deprecated::IMedia*, Entries>;

    template <class Map>
    Entries CopyOf(const Map& inMap, const typename Map::key_type& inKey, const ORX::ConstString& inName = {});
    bool CanPlay(const ORX::ConstString& inName, const PreviewEntry& inEntry) const; // under the lock
    Entries GetAll();
    std::vector<Deprecated::IMediaRef> GetAllMedia();
    void ForgetAll();
    void TakeOverlapping(const PreviewEntry& inEntry, Entries& ioTaken);
    Entries TakePreviewsNamed(const ORX::ConstString& inName);

    std::mutex mLock;
    EntriesByKey mByKey; // no list of either is empty
    EntriesByMedia mByMedia;
    std::map<ORX::ConstString, kelmediatypes::FieldType> mFieldTypes; // of the open projects
    std::atomic<ORX::UInt64> mCount{0}, mRemovalCount{0};
};
using VideoPreviewCacheRef = ORX::InterfaceRef<VideoPreviewCache>;

} // namespace BE
