/*
 * Checks the preview cache that is shared through PreviewCache::Get(): which source and which
 * context an entry keeps, and that each source is deleted once while another thread adds more.
 * Source calls back into the cache from DeleteFile and from its destructor, so a cache that held a
 * non-recursive lock at those moments would hang these tests.
 */
#include "FileCache/PreviewCache.h"

#include <gtest/gtest.h>
#include <thread>

#include "BE/Backend.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Media/MediaMessages.h"

namespace BE {
namespace {

using kelcore::UTF16String;

// Asks the cache whenever it is called or goes, as a source may that holds a whole track.
struct Source final : IFileOwner, ORX::Listener {
    ORX_BROKERED_OBJECT(Source, IFileOwner)
public:
    ~Source() override { PreviewCache::Get()->RemoveEntry(u"nothing"); }
    void ReleaseFile(const UTF16String&) override {}
    ORX::Result RefreshFromFile(const UTF16String&) override { return 0; }
    ORX::Result DeleteFile(const UTF16String&) override { return ++deleteCount, PreviewCache::Get()->GetItemCount(); }
    void OnMessage(const ORX::Message& inMessage) override
    {
        messageCount += ORX::MessageAs<AllPreviewFilesDeletedMessage>(inMessage) != nullptr;
    }
    int deleteCount = 0, messageCount = 0;
};

struct PreviewCacheTests : testing::Test {
    // The cache outlives a test, so what is left is cleared for the next one.
    ~PreviewCacheTests() override { mCache->DeleteAllPreviewFiles(); }
    ORX::ORXUnknownRef Find(const UTF16String& inOuter, const UTF16String& inInner, const UTF16String& inContext)
    {
        ORX::ORXUnknownRef source;
        mCache->FindItem(source, inOuter, inInner, inContext);
        return source;
    }
    const PreviewCacheRef mCache = PreviewCache::Get();
};

TEST_F(PreviewCacheTests, TheFirstSourceAndTheFirstContextStay)
{
    // A is named only in lookups that find nothing, yet the entry for "track" becomes A's: it
    // survives RemoveContext(u"B"), although its source was added under B, and goes with A.
    EXPECT_FALSE(Find(u"track", u"1", u"A"));
    {
        const auto first = ORX::NewInstance<Source>();
        mCache->AddItem(u"track", u"1", u"B", first);
        mCache->AddItem(u"track", u"1", u"B", ORX::NewInstance<Source>());
        EXPECT_EQ(Find(u"track", u"1", u"C"), first);
    }
    EXPECT_FALSE(Find(u"track", u"2", u"A"));
    EXPECT_FALSE(Find(u"track", u"1", u""));

    mCache->AddItem(u"other", u"1", u"B", ORX::NewInstance<Source>());
    mCache->AddItem(u"third", u"1", u"C", ORX::NewInstance<Source>());
    mCache->RemoveContext(u"B");
    mCache->RemoveEntry(u"third");
    EXPECT_EQ(mCache->GetItemCount(), 1u);
    EXPECT_TRUE(GetBackend()->HasPreviewFiles(kMediaType_Any));
    EXPECT_FALSE(GetBackend()->HasPreviewFiles(kMediaType_Video));
    mCache->RemoveContext(u"A");
    EXPECT_FALSE(GetBackend()->HasPreviewFiles(kMediaType_Audio));
}

TEST_F(PreviewCacheTests, DeletesEachFileOnceWhileAnotherThreadAddsMore)
{
    // The vector keeps the sources alive after the cache has dropped them, so their counts can be
    // read at the end.
    std::vector<ORX::InterfaceRef<Source>> sources(500);
    for (auto& source : sources) source = ORX::NewInstance<Source>();
    ORX::StationUtils::AddListener(mCache->GetStationName(), sources[0].Get());
    std::thread renderer([&] {
        for (char16_t key = 1; const auto& source : sources) mCache->AddItem({key++}, u"1", u"A", source);
    });
    for (int i = 0; i < 49; ++i) mCache->DeleteAllPreviewFiles();
    renderer.join();
    // Takes what the renderer added after the last pass of the loop. That makes 49 + 1 = 50 calls,
    // and each sends one message, however few files it finds.
    mCache->DeleteAllPreviewFiles();
    for (const auto& source : sources) EXPECT_EQ(source->deleteCount, 1);
    EXPECT_EQ(sources[0]->messageCount, 50);
    EXPECT_EQ(mCache->GetItemCount(), 0u);
}

} // namespace
} // namespace BE
