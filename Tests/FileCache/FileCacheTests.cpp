/*
 * Exercises the backend's file cache with small files in a temporary folder, then checks which
 * files are left and which owners were called, in which order. A path enters the cache with a key,
 * with an owner through AddFileOwner, or with a project context, whose PurgeContext deletes the
 * files that no save holds on to. Owners note their calls in the fixture's mCalls and may re-enter
 * the cache from onCall, in the middle of an operation. The cache does not keep owners alive, so a
 * test holds a reference to those that are to be called.
 */
#include "FileCache/FileCache.h"

#include <future>
#include <gmock/gmock.h>
#include <thread>

#include "BE/Backend.h"
#include "BE/Core/BackendLock.h"
#include "BE/Media/Relinking.h"
#include "Support/DocumentTest.h"
#include "Support/TemporaryFolder.h"

namespace BE {
namespace {

using kelcore::UTF16String;
using testing::ElementsAre;

// Notes its calls as "release a", "refresh a", "delete a".
struct Owner final : IFileOwner, ORX::IWeakReferenceCapable, TestNode {
    ORX_BROKERED_OBJECT(Owner, IFileOwner, ORX::IWeakReferenceCapable, TestNode)
public:
    Owner(std::string inName, std::vector<std::string>& outCalls) : TestNode(std::move(inName)), calls(outCalls) {}

    void ReleaseFile(const UTF16String&) override { Note("release "); }
    ORX::Result RefreshFromFile(const UTF16String&) override { return Note("refresh "), refreshResult; }
    ORX::Result DeleteFile(const UTF16String& inPath) override
    {
        Note("delete ");
        return deletes ? ORX::File::Delete(inPath) : ORX::kResult_Failure;
    }
    void Note(const std::string& inCall)
    {
        // The call is on the list before onCall runs, so a hook that looks at the size of the list
        // sees 1 during the first call.
        calls.push_back(inCall + GetName());
        if (onCall) onCall();
    }

    std::vector<std::string>& calls;
    std::function<void()> onCall;
    bool deletes = true;
    ORX::Result refreshResult = 0;
};
using OwnerRef = ORX::InterfaceRef<Owner>;

struct FileCacheTests : DocumentTest {
    OwnerRef NewOwner(const char* inName) { return ORX::NewInstance<Owner>(inName, mCalls); }
    OwnerRef AddOwner(const UTF16String& inPath, const char* inName)
    {
        const OwnerRef owner = NewOwner(inName);
        mCache->AddFileOwner(inPath, owner);
        return owner;
    }
    UTF16String NewFile(const UTF16String& inName)
    {
        WriteWholeFile(mFolder / inName, "data");
        return mFolder / inName;
    }
    UTF16String Register(const UTF16String& inPath, const UTF16String& inKey)
    {
        UTF16String key;
        mCache->RegisterFile(inPath, inKey, key);
        return key;
    }
    UTF16String FilesOnDisk() const
    {
        UTF16String names;
        for (const UTF16String& path : ORX::Directory(mFolder.GetPath()).GetContainedFilePaths())
            names += ORX::PathUtils::GetFilePart(path);
        return names;
    }
    // Each character of inFiles is a file name: u"ab" tags the files a and b under one new tag.
    // Reverting that tag plays a save that failed.
    void Save(const UTF16String& inProject, std::u16string_view inFiles, bool inSucceeds = true)
    {
        const ORX::UInt32 tag = mCache->CreateTag();
        for (const char16_t name : inFiles) mCache->TagFile(inProject, mFolder.GetPath() + name, tag);
        inSucceeds ? mCache->CommitTag(inProject, tag) : mCache->RevertTag(inProject, tag);
    }

    const TemporaryFolder mFolder;
    const IBackendRef mBackend = GetBackend();
    const IFileCacheRef mCache = mBackend->GetFileCache();
    std::vector<std::string> mCalls;
};

TEST_F(FileCacheTests, APathKeepsItsFirstKey)
{
    EXPECT_EQ(Register(u"/a", u"first"), u"first");
    EXPECT_EQ(Register(u"/a", u"second"), u"first");
    AddOwner(u"/b", "b");
    EXPECT_EQ(Register(u"/b", u"late").size(), 36u);
    EXPECT_NE(Register(u"/c", u""), mCache->GetFileKey(u"/b"));
    mCache->ClearRegisteredFiles();
    EXPECT_EQ(mCache->GetFileKey(u"/a"), u"");
}

TEST_F(FileCacheTests, AKeyThatTwoPathsShareDeletesOnlyTheNamedOne)
{
    const UTF16String a = NewFile(u"a"), b = NewFile(u"b"), c = NewFile(u"c");
    for (const UTF16String& path : {a, b}) Register(path, u"key");
    // With two paths under the key and none named, nothing is deleted. Once b is gone the key
    // stands for a alone, and the same call succeeds.
    EXPECT_LT(mCache->DeleteFileWithKey(u"key"), 0);
    EXPECT_EQ(mCache->DeleteFileWithKey(u"other", a), 0);
    EXPECT_EQ(mCache->DeleteFileWithKey(u"", c), 0);
    EXPECT_EQ(FilesOnDisk(), u"abc");
    EXPECT_GE(mCache->DeleteFileWithKey(u"key", b), 0);
    EXPECT_EQ(FilesOnDisk(), u"ac");
    EXPECT_GE(mCache->DeleteFileWithKey(u"key"), 0);
    EXPECT_EQ(FilesOnDisk(), u"c");
}

TEST_F(FileCacheTests, LivingOwnersLetGoAndTakeTurnsToDelete)
{
    const UTF16String path = NewFile(u"a");
    // The returned reference is dropped at once, so this owner is gone before DeleteFile runs and
    // must not show up among the calls.
    AddOwner(path, "dead");
    const OwnerRef a = AddOwner(path, "a"), b = AddOwner(path, "b"), c = AddOwner(path, "c"), d = NewOwner("d");
    mCache->AddContextFile(u"Project", path, d);
    a->deletes = false;
    a->onCall = [&] { AddOwner(path, "passing"); };
    // All four let go first. Then a refuses, b deletes, and the asking ends there, so c and d note
    // no "delete". The refresh goes to a, b and c, which were added for the path, but not to d,
    // which came with the context.
    EXPECT_GE(mCache->DeleteFile(path), 0);
    EXPECT_THAT(mCalls, ElementsAre("release a", "release b", "release c", "release d", "delete a", "delete b",
                                    "refresh a", "refresh b", "refresh c"));
    EXPECT_EQ(mCache->GetFileKey(path), u"");

    // The deletion also took the path out of the context: a new file of the same name outlives the
    // purge.
    NewFile(u"a");
    mCache->PurgeContext(u"Project");
    EXPECT_EQ(FilesOnDisk(), u"a");
}

TEST_F(FileCacheTests, DeletesWhatNoOwnerDoesAndKeepsTrackOfWhatStays)
{
    const OwnerRef owner = AddOwner(NewFile(u"a"), "a");
    owner->deletes = false;
    // The owner refuses, yet the file goes, so the cache deletes it itself. A path where no file
    // was counts as deleted too.
    EXPECT_EQ(mCache->DeleteFile(mFolder / u"a"), ORX::kResult_Success);
    EXPECT_EQ(mCache->DeleteFile(mFolder / u"never"), ORX::kResult_Success);
    EXPECT_EQ(FilesOnDisk(), u"");

    NewFile(u"b");
    Register(mFolder.GetPath(), u"folder");
    EXPECT_LT(mCache->DeleteFile(mFolder.GetPath()), 0);
    EXPECT_EQ(mCache->GetFileKey(mFolder.GetPath()), u"folder");
}

TEST_F(FileCacheTests, ClosingDeletesWhatNoSaveRefersTo)
{
    const OwnerRef owner = NewOwner("owner"), offline = NewOwner("offline");
    offline->deletes = false;
    for (const char16_t* name : {u"a", u"b", u"c", u"d", u"e"}) mCache->AddContextFile(u"A", NewFile(name), owner);
    mCache->AddContextFile(u"A", NewFile(u"f"), offline);
    mCache->AddContextFile(u"A", NewFile(u"g"), NewOwner("dead"));
    mCache->AddContextFile(u"Other", mFolder / u"e", owner);

    // The second save replaces the first, so a is no longer held, while c stays although its save
    // was reverted. With b from the last good save and e, which Other still claims, that leaves
    // "bce". The rest goes, even f, whose owner refuses, and g, whose owner is dead.
    Save(u"A", u"ab");
    Save(u"A", u"b");
    Save(u"A", u"bc", false);
    mCache->PurgeContext(u"A");
    EXPECT_EQ(FilesOnDisk(), u"bce");
    mCache->PurgeContext(u"Other");
    EXPECT_EQ(FilesOnDisk(), u"bc");
}

TEST_F(FileCacheTests, ClosingLeavesWhatAnOwnerTakesUpMeanwhile)
{
    const OwnerRef owner = NewOwner("owner");
    for (const char16_t* name : {u"a", u"b", u"c"}) mCache->AddContextFile(u"A", NewFile(name), owner);
    // Runs inside the purge of A, during the first deletion. It claims b for B, makes d, and
    // purges A once more. The check of the size keeps that nested purge from starting the hook
    // over; a and c must still be deleted just once each.
    owner->onCall = [&] {
        if (mCalls.size() > 1) return;
        mCache->AddContextFile(u"B", mFolder / u"b", owner);
        mCache->AddContextFile(u"B", NewFile(u"d"), owner);
        mCache->PurgeContext(u"A");
    };
    mCache->PurgeContext(u"A");
    EXPECT_EQ(FilesOnDisk(), u"bd");
    EXPECT_THAT(mCalls, ElementsAre("delete owner", "delete owner"));
}

TEST_F(FileCacheTests, AProjectSavedUnderANewNameKeepsItsFiles)
{
    const OwnerRef owner = NewOwner("owner");
    for (const char16_t* name : {u"a", u"b"}) mCache->AddContextFile(u"Old", NewFile(name), owner);
    NewFile(u"x");
    // Tagging a for New is enough to keep it when Old closes, though it was added under Old; b has
    // no tag and goes. The empty save below lets a go again.
    Save(u"New", u"ax");
    mCache->PurgeContext(u"Old");
    EXPECT_EQ(FilesOnDisk(), u"ax");

    Save(u"New", u"");
    mCache->PurgeContext(u"New");
    EXPECT_EQ(FilesOnDisk(), u"x"); // was never registered
}

// The disk of last week's film takes the place of today's, or a link leads there by now.
TEST_F(FileCacheTests, ClosingFindsOnlyTheFilesThatWereMade)
{
    namespace fs = std::filesystem;
    const fs::path folder = ORX::NativePath(mFolder.GetPath()), link = folder / "link", today = folder / "today",
                   lastWeek = folder / "last week";
    const OwnerRef owner = NewOwner("owner");
    for (const bool isLink : {true, false}) {
        for (const fs::path& disk : {today, lastWeek}) create_directories(disk);
        if (isLink) create_directory_symlink(today, link);
        const UTF16String path = (isLink ? link : today).u16string() + u"/render";
        WriteWholeFile(path, "today's");
        mCache->AddContextFile(u"Project", path, owner);

        const fs::path users = lastWeek / "render";
        WriteWholeFile(users.u16string(), "last week's");
        last_write_time(users, fs::file_time_type::clock::now() - std::chrono::hours(24 * 7));
        if (isLink) {
            remove(link);
            create_directory_symlink(lastWeek, link);
        } else {
            remove_all(today);
            rename(lastWeek, today);
        }
        // The path now leads to a file that the cache was not told of, which must stay. In the
        // round with the link, the file that was added still lies in today and has to be deleted
        // there.
        mCache->PurgeContext(u"Project");
        EXPECT_EQ(ReadWholeFile(path), "last week's");
        EXPECT_EQ(exists(today / "render"), !isLink);
    }
}

TEST_F(FileCacheTests, RefreshingTellsOnceAndNamesTheFailures)
{
    const OwnerRef a = AddOwner(u"/a", "a"), again = AddOwner(u"/a", "again"), b = AddOwner(u"/b", "b");
    a->refreshResult = kResult_MediaUnreadable;
    b->refreshResult = ORX::kResult_Failure;
    mDocument->Add(INodePrivateRef(a));
    a->onCall = again->onCall = [&] { a->SetValue(1); };
    mDocument->onChildMessage = [&](const ORX::Message&) { mCalls.push_back("told"); };

    bool hasFailed = false;
    mCache->RefreshFile(u"/a", hasFailed);
    EXPECT_FALSE(hasFailed);
    // Both owners change a, but the document hears of it once, after the last refresh. The
    // unreadable media that a reports does not count as a failure, unlike b's result below.
    EXPECT_THAT(mCalls, ElementsAre("refresh a", "refresh again", "told"));

    std::vector<UTF16String> failed{u"earlier"};
    mBackend->RefreshFiles(mDocument->GetExecutor(), failed);
    EXPECT_THAT(failed, ElementsAre(u"/b"));
    EXPECT_FALSE(mDocument->CanUndo());
}

TEST_F(FileCacheTests, DeletingAndEditingDoNotWaitForEachOther)
{
    const OwnerRef owner = NewOwner("owner");
    // Takes the backend lock while the cache is calling. The editor holds that lock as it enters
    // the cache, so if the cache kept a lock of its own during the call, each thread could wait
    // for the other and the test would hang.
    owner->onCall = [] { const ORX::CriticalSectionLock telling(GetBackendLock()); };
    std::jthread editor([&](const std::stop_token& inStop) {
        for (; !inStop.stop_requested(); std::this_thread::yield()) {
            const ORX::CriticalSectionLock editing(GetBackendLock());
            Register(u"/edited", u"");
        }
    });
    // Whether the threads meet at the critical moment is chance, hence the many rounds. Afterwards
    // the jthread stops and joins the editor before owner is destroyed.
    for (int i = 0; i < 300; ++i) {
        mCache->AddFileOwner(NewFile(u"a"), owner);
        EXPECT_GE(mCache->DeleteFile(mFolder / u"a"), 0);
        mCache->AddContextFile(u"A", NewFile(u"a"), owner);
        mCache->PurgeContext(u"A");
    }
}

} // namespace
} // namespace BE
