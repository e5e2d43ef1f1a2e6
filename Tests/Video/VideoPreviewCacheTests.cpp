/*
 * Tests the cache that maps a key and a time range to rendered preview files. Previews are added
 * under a project's name, looked up by key or by media, and removed by media, by name or all at
 * once. The tests follow what each removal does to the file, the media and the other previews, and
 * what becomes of renders that overlap. Real files in a temporary folder back most of the media,
 * so deletion can be seen on disk. The last tests share the cache between threads and fill it from
 * a saved project.
 */
#include <gmock/gmock.h>
#include <thread>

#include "BE/Backend.h"
#include "Core/PostProcessContext.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"
#include "Support/OwnRegistry.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Video/PreviewMediaSerializer.h"
#include "Video/VideoPreviewCache.h"

namespace BE::Test {

namespace {

using Deprecated::IMediaRef;
using kelcore::utility::Guid;
using kelmediatypes::TickTime;
using testing::ElementsAre;
using testing::IsEmpty;
using Range = std::pair<double, double>;

struct VideoPreviews : MediaHost, testing::Test {
    // Gives each preview a file of its own, so that deleting one cannot touch another. The file is
    // written before the range is checked, so it exists even when AddPreview throws.
    IMediaRef Add(const Guid& inKey, Range inRange, const kelcore::UTF16String& inName = u"A", bool inHasFlag = false)
    {
        const kelcore::UTF16String path = mFolder / Guid::CreateUnique().AsString();
        WriteWholeFile(path, "pictures");
        const IMediaRef media = MakeMedia({.path = path, .logging = Logging{.flag = inHasFlag}});
        mCache->AddPreview(inKey, TickTime(inRange.first), TickTime(inRange.second), media, inName);
        return media;
    }

    static std::vector<Range> RangesOf(const std::vector<MF::PreviewRecord>& inRecords)
    {
        std::vector<Range> ranges;
        for (const auto& record : inRecords) ranges.emplace_back(record.start.ToSeconds(), record.end.ToSeconds());
        return ranges;
    }
    // The records are taken by value and may come filled. GetPreviews keeps what is in them and
    // sorts its finds in.
    std::vector<Range> Find(const Guid& inKey, bool inIncludeAll = true, std::vector<MF::PreviewRecord> inRecords = {})
    {
        mCache->GetPreviews(inKey, inIncludeAll, inRecords);
        return RangesOf(inRecords);
    }
    std::vector<Range> Find(const IMediaRef& inMedia)
    {
        // Starts with one blank record, which the call has to clear away: a media without previews
        // must give an empty list.
        std::vector<MF::PreviewRecord> records(1);
        mCache->GetPreviewsForMedia(inMedia, records);
        return RangesOf(records);
    }
    static bool IsOnDisk(const IMediaRef& inMedia) { return ORX::PathUtils::ExistsOnDisk(inMedia->GetFilePath()); }

    const TemporaryFolder mFolder;
    const VideoPreviewCacheRef mCache{ORX::CreateClassInstanceRef(kVideoPreviewCacheClassID)};
    const Guid mKey = Guid::CreateUnique(), mOtherKey = Guid::CreateUnique();
};

TEST_F(VideoPreviews, AreFoundInTheOrderOfTime)
{
    const IMediaRef late = Add(mKey, {5, 6});
    Add(mKey, {1, 4}, u"A", true);
    Add(mKey, {1, 2});
    // Once its media is announced as deleted, the range from 0 to 9 is no longer found, although
    // the cache was not asked to remove it.
    InfoOf(Add(mKey, {0, 9}))->Announce(Deprecated::MediaInfoDeletedMessage());
    // The same media and range again under the same key. Both lookups below show it once.
    mCache->AddPreview(mKey, TickTime(5.0), TickTime(6.0), late, u"A");
    mCache->AddPreview(mOtherKey, TickTime(0.0), TickTime(1.0), late, u"A");
    EXPECT_THROW(Add(mKey, {3, 3}), kelcore::config::Error);

    EXPECT_EQ(mCache->GetCount(), 5u);
    EXPECT_THAT(Find(mKey), ElementsAre(Range(1, 2), Range(1, 4), Range(5, 6)));
    // Without inIncludeAll only the preview with the flag is found, from 1 to 4. The record from 3
    // to 4 was handed in and stays.
    EXPECT_THAT(Find(mKey, false, {{TickTime(3.0), TickTime(4.0), {}, {}}}), ElementsAre(Range(1, 4), Range(3, 4)));
    // For one media the ranges are not sorted by time, and they come from both keys.
    EXPECT_THAT(Find(late), ElementsAre(Range(5, 6), Range(0, 1)));
    EXPECT_TRUE(GetBackend()->HasPreviewFiles(kMediaType_Video) && GetBackend()->HasPreviewFiles(kMediaType_Any));
    EXPECT_FALSE(GetBackend()->HasPreviewFiles(kMediaType_Audio));
}

TEST_F(VideoPreviews, GoInFourWays)
{
    const struct {
        std::function<void(const IMediaRef&)> remove;
        // What is expected after each way: whether the file is still on disk, whether the media is
        // still online, and whether the preview named B survives. Deleting a file does not take
        // its media offline, but clearing the cache does, though it keeps the file.
        bool keepsFile, staysOnline, keepsOthers;
    } kCases[] = {{[](auto&) { GetBackend()->ClearVideoPreviewCache(); }, true, false, false},
                  {[&](auto&) { EXPECT_GE(mCache->DeleteAllPreviewFiles(), 0); }, false, true, false},
                  {[&](auto& media) { EXPECT_GE(mCache->RemovePreviewMedia(media), 0); }, false, true, true},
                  {[&](auto&) { mCache->RemovePreviewsNamed(u"A"); }, true, true, true}};
    for (const auto& [remove, keepsFile, staysOnline, keepsOthers] : kCases) {
        const IMediaRef media = Add(mKey, {0, 1}), other = Add(mOtherKey, {0, 1}, u"B");
        const ORX::UInt64 removals = mCache->GetRemovalCount();
        remove(media);
        EXPECT_NE(mCache->GetRemovalCount(), removals);
        EXPECT_FALSE(mCache->HasPreviews(mKey));
        EXPECT_THAT(Find(media), IsEmpty());
        EXPECT_EQ(IsOnDisk(media), keepsFile);
        EXPECT_EQ(media->IsOffline(), !staysOnline);
        EXPECT_EQ(mCache->GetCount(), keepsOthers ? 1u : 0u);
        // The other file is lost only when all files are deleted. Removing one media leaves it
        // alone.
        EXPECT_EQ(IsOnDisk(other), keepsFile || keepsOthers);
        // Two of the ways leave B in the cache, and it would be counted in the next round.
        mCache->RemovePreviewsNamed(u"B");
    }
}

TEST_F(VideoPreviews, LetNoOlderRenderComeUp)
{
    const IMediaRef older = Add(mKey, {0, 2}), newer = Add(mKey, {0, 1});
    mCache->RemovePreviewMedia(newer);
    // The older render overlaps the removed one and does not take its place. It is no longer
    // counted, but it can still be found by its media and keeps its file until its name is
    // removed.
    EXPECT_EQ(mCache->GetCount(), 0u);
    EXPECT_THAT(Find(older), ElementsAre(Range(0, 2)));
    EXPECT_TRUE(IsOnDisk(older));

    mCache->RemovePreviewsNamed(u"A");
    EXPECT_THAT(Find(older), IsEmpty());
}

TEST_F(VideoPreviews, GoWithoutTheirNeighbours)
{
    const IMediaRef first = Add(mKey, {0, 2});
    Add(mKey, {2, 4});
    mCache->RemovePreviewMedia(first);
    // The ranges only touch at 2, which is no overlap, so the second preview stays.
    EXPECT_THAT(Find(mKey), ElementsAre(Range(2, 4)));
}

// Another project has played both, and one of them was deleted.
TEST_F(VideoPreviews, AreHandedOnWithoutThoseThatLayUnderADeletedOne)
{
    const IMediaRef older = Add(mKey, {0, 2}), deleted = Add(mKey, {0, 2}, u"A");
    std::vector<MF::PreviewRecord> records;
    // Asking on behalf of B makes B a user of these previews too, so they do not depend on A
    // alone.
    mCache->GetPreviewsFor(u"B", mKey, true, records);
    mCache->RemovePreviewMedia(deleted);
    const IMediaRef newest = Add(mKey, {0, 1});
    mCache->GetPreviewsFor(u"B", mKey, true, records);
    // With A closed, the newest render is still there for B. The older one, which lay under the
    // deleted render, must not come back with it.
    mCache->CloseProject({u"A"});
    EXPECT_THAT(Find(mKey), ElementsAre(Range(0, 1)));
}

TEST_F(VideoPreviews, TellOfAFileThatCannotBeDeleted)
{
    const kelcore::UTF16String stuck = mFolder / u"Folder";
    // The path is a folder with another inside, so it cannot be deleted as a file.
    ORX::Directory::CreateOnDisk(stuck + u"/Inside", true);
    const IMediaRef before = Add(mKey, {0, 1});
    mCache->AddPreview(mKey, TickTime(1.0), TickTime(2.0), MakeMedia({.path = stuck}), u"A");
    const IMediaRef after = Add(mKey, {2, 3});
    // The failure in the middle is reported as a negative result, but it does not stop the work:
    // the files before and after it are deleted, and the cache forgets all three.
    EXPECT_LT(mCache->DeleteAllPreviewFiles(), 0);
    EXPECT_FALSE(IsOnDisk(before) || IsOnDisk(after) || mCache->HasPreviews(mKey));
}

TEST_F(VideoPreviews, AreLookedUpWhileAnotherProjectComesAndGoes)
{
    Add(mKey, {0, 1});
    // The thread is joined when it goes out of scope, also when an assertion leaves the test
    // early, so the cache outlives its use.
    std::jthread otherProject([&] {
        for (int i = 0; i < 200; ++i) {
            mCache->AddPreview(mKey, TickTime(1.0), TickTime(2.0), MakeMedia(), u"B");
            mCache->RemovePreviewsNamed(u"B");
        }
    });
    // The range of B may or may not be there at any moment. It starts at 1, so the range from 0 to
    // 1 has to come first either way.
    for (int i = 0; i < 2000; ++i) ASSERT_EQ(Find(mKey).front(), Range(0, 1));
}

TEST_F(VideoPreviews, ComeBackWithTheirProject)
{
    struct Project final : TestNode {
        // The previews are loaded under this name, as their removal by it below shows.
        ORX::ConstString GetRootString() override { return u"Loaded"; }
    };
    const PreviewMediaSerializerRef saved = ORX::NewInstance<PreviewMediaSerializer>();
    saved->Set(MakeMedia(), mKey, TickTime(1.0), TickTime(2.0));
    const auto tree = Write(saved);
    // Both ways of reading must give the same result. The two objects are read before the first
    // round begins.
    for (const ORX::ORXUnknownRef& read : {Read(*tree), StreamLoader().Read(*tree)}) {
        PostProcessContext context(nullptr, ORX::NewInstance<Project>());
        PreviewMediaSerializerRef(read)->Load(ORX::NewInstance<HostLoadSupport>(), context);
        EXPECT_THAT(Find(mKey), ElementsAre(Range(1, 2)));
        // Empties the cache, so that the second round cannot pass on what the first one loaded.
        mCache->RemovePreviewsNamed(u"Loaded");
        EXPECT_EQ(mCache->GetCount(), 0u);
    }
}

} // namespace

} // namespace BE::Test
