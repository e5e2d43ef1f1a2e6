#include <gmock/gmock.h>

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>

#include "ORX/Files.h"
#include "ORX/Registry.h"
#include "Support/TemporaryFolder.h"

namespace {

using namespace ORX;
using kelcore::UTF16String;

TEST(PathUtils, TakesPathsApart)
{
    const struct {
        UTF16String path, drive, directory, file, extension;
    } kCases[] = {{u"/home/anna/Film.ktproj", u"", u"/home/anna/", u"Film.ktproj", u".ktproj"},
                  {u"C:\\Films\\Film 1.2.ktproj", u"C:", u"\\Films\\", u"Film 1.2.ktproj", u".ktproj"},
                  {u"D:/Mixed\\folder.d/clip", u"D:", u"/Mixed\\folder.d/", u"clip", u""},
                  {u"clip.mov", u"", u"", u"clip.mov", u".mov"},
                  {u"C:clip.mov", u"C:", u"", u"clip.mov", u".mov"},
                  {u"/home/anna/", u"", u"/home/anna/", u"", u""},
                  {u"/home/.hidden", u"", u"/home/", u".hidden", u""},
                  {u"", u"", u"", u"", u""}};
    for (const auto& [path, drive, directory, file, extension] : kCases) {
        SCOPED_TRACE(NativePath(path));
        EXPECT_EQ(PathUtils::GetDrivePart(path), drive);
        EXPECT_EQ(PathUtils::GetDirectoryPart(path), directory);
        EXPECT_EQ(PathUtils::GetFullDirectoryPart(path), drive + directory);
        EXPECT_EQ(PathUtils::GetFullFilePart(path), file);
        EXPECT_EQ(PathUtils::GetExtensionPart(path), extension);
        EXPECT_EQ(PathUtils::ToNormalizedPath(path).size(), path.size());
    }
    EXPECT_EQ(PathUtils::AddTrailingSlash(u""), u"");
    EXPECT_EQ(PathUtils::AddTrailingSlash(u"C:\\Films\\"), u"C:\\Films\\");
    EXPECT_EQ(PathUtils::AddTrailingSlash(u"/films"), u"/films/");
}

TEST(PathUtils, FindsTheWayFromFolderToFolder)
{
    const struct {
        UTF16String from, to;
        bool isRelative;
        UTF16String folder;
    } kCases[] = {{u"/films/one/a.ktproj", u"/films/media/a.mov", true, u"../media"},
                  {u"/films/a.ktproj", u"/films/media/day 1/a.mov", true, u"media/day 1"},
                  {u"/films/a.ktproj", u"/films/a.mov", true, u""},
                  {u"/films/x/../a.ktproj", u"/a.mov", true, u".."},
                  {u"C:\\films\\a.ktproj", u"c:\\media\\a.mov", true, u"../media"},
                  {u"C:\\films\\a.ktproj", u"D:\\films\\a.mov", false, u"kept"},
                  {u"a.ktproj", u"/films/a.mov", false, u"kept"}};
    for (const auto& [from, to, isRelative, expected] : kCases) {
        UTF16String folder = u"kept";
        EXPECT_EQ(PathUtils::ArePathsRelative(from, to, folder), isRelative) << NativePath(to);
        EXPECT_EQ(folder, expected) << NativePath(to);
    }
}

TEST(File, IsWrittenPatchedAndReadBack)
{
    const TemporaryFolder folder;
    const UTF16String path = folder / u"t\u00f6ne.wav";
    File file;
    ASSERT_EQ(file.Create(path, kFileMode_Write), kResult_Success);
    EXPECT_EQ(file.Write("size....", 8), kResult_Success);
    EXPECT_EQ(file.Overwrite(4, "0004", 4), kResult_Success);
    EXPECT_EQ(file.GetPosition(), 8);
    EXPECT_EQ(file.Write("data", 4), kResult_Success);
    EXPECT_EQ(file.Flush(), kResult_Success);
    EXPECT_EQ(file.Close(), kResult_Success);

    UInt64 size = 0;
    EXPECT_EQ(File::SizeOnDisk(path, size), kResult_Success);
    EXPECT_EQ(size, 12u);
    ASSERT_EQ(file.Create(path, kFileMode_Read), kResult_Success);
    char data[20] = {};
    UInt32 count = 0;
    EXPECT_EQ(file.Read(data, 20, count), kResult_Success);
    EXPECT_EQ(std::string(data, count), "size0004data");
    EXPECT_EQ(file.Read(data, 20, count), kResult_Success);
    EXPECT_EQ(count, 0u);
}

TEST(File, SaysWhatIsMissing)
{
    const TemporaryFolder folder;
    File file;
    EXPECT_EQ(File::Delete(folder / u"none"), kResult_FileNotFound);
    EXPECT_EQ(File::Delete(folder / u"none/none"), kResult_PathNotFound);
    EXPECT_EQ(file.Create(folder / u"none", kFileMode_Read), kResult_FileNotFound);
    EXPECT_EQ(file.Create(folder.GetPath(), kFileMode_Read), kResult_Failure);
    EXPECT_FALSE(file.IsOpen());
    EXPECT_EQ(file.Write("x", 1), kResult_Failure);
    EXPECT_EQ(file.Flush(), kResult_Failure);
    EXPECT_EQ(File::GetLastModificationTime(folder / u"none"), 0u);
    EXPECT_EQ(file.Create(folder / UTF16String(u"a\0b", 3), kFileMode_Write), kResult_FileNotFound);
}

// The disk that is full in the middle of a block, in small.
TEST(File, FailsWhenNotEverythingCanBeWritten)
{
    const TemporaryFolder folder;
    File file;
    ASSERT_EQ(file.Create(folder / u"film", kFileMode_Write), kResult_Success);
    const auto previousHandler = std::signal(SIGXFSZ, SIG_IGN);
    rlimit previous;
    getrlimit(RLIMIT_FSIZE, &previous);
    const rlimit small{1000, previous.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const Result result = file.Write(std::string(1500, 'x').data(), 1500);
    setrlimit(RLIMIT_FSIZE, &previous);
    std::signal(SIGXFSZ, previousHandler);
    EXPECT_EQ(result, kResult_Failure);
}

TEST(File, TakesThePlaceOfAnOldOne)
{
    const TemporaryFolder folder;
    const UTF16String path = folder / (UTF16String(120, u'\u00e9') + u".ktproj");
    WriteWholeFile(path, "old");
    [[maybe_unused]] const int ignored = chown(NativePath(path).c_str(), uid_t(-1), 4321); // only root may
    chmod(NativePath(path).c_str(), 0640);
    struct stat old, info;
    ASSERT_EQ(stat(NativePath(path).c_str(), &old), 0);

    const UTF16String temporary = File::MakeUniqueTempPath(path);
    EXPECT_EQ(PathUtils::GetFullDirectoryPart(temporary), folder.GetPath());
    EXPECT_NE(temporary, File::MakeUniqueTempPath(path));
    EXPECT_EQ(File::SwapTempFile(temporary, path), kResult_FileNotFound);
    EXPECT_EQ(ReadWholeFile(path), "old");

    WriteWholeFile(temporary, "new");
    EXPECT_EQ(File::SwapTempFile(temporary, path), kResult_Success);
    EXPECT_EQ(ReadWholeFile(path), "new");
    ASSERT_EQ(stat(NativePath(path).c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0640u);
    EXPECT_EQ(info.st_gid, old.st_gid);
    EXPECT_FALSE(PathUtils::ExistsOnDisk(temporary));
}

// A file can only be renamed to one on the same disk, so what is to replace it has to be made beside it.
TEST(File, FindsATemporaryPlaceBesideANameWithoutFolder)
{
    const TemporaryFolder folder;
    const std::filesystem::path previous = std::filesystem::current_path();
    std::filesystem::current_path(NativePath(folder.GetPath()));
    WriteWholeFile(u"film", "old");
    const UTF16String beside = File::MakeUniqueTempPath(u"film"), elsewhere = File::MakeUniqueTempPath(u"Menu");
    std::filesystem::current_path(previous);
    EXPECT_EQ(PathUtils::GetDirectoryPart(beside), u"");
    EXPECT_NE(PathUtils::GetDirectoryPart(elsewhere), u"");
}

// The last three are no texts: a byte that is not UTF-8, and a "\\" that separates nothing.
TEST(File, TakesThePlaceOfWhatALinkLeadsTo)
{
    for (const char* const name : {"disk/film", "caf\xE9", "disk/a\\b", "disk\xE9/film"}) {
        SCOPED_TRACE(name);
        const TemporaryFolder folder;
        const UTF16String link = folder / u"film";
        const std::filesystem::path target = NativePath(folder.GetPath()) + name;
        std::filesystem::create_directory(target.parent_path());
        std::ofstream(target) << "old";
        ASSERT_EQ(symlink(name, NativePath(link).c_str()), 0);

        const UTF16String temporary = File::MakeUniqueTempPath(link);
        WriteWholeFile(temporary, "new");
        if (target.parent_path().filename() == "disk") {
            EXPECT_THAT(Directory(folder / u"disk").GetContainedFilePaths(u".tmp"), testing::SizeIs(1));
        }
        EXPECT_EQ(File::SwapTempFile(temporary, link), kResult_Success);
        EXPECT_TRUE(std::filesystem::is_symlink(NativePath(link)));
        std::string text;
        std::ifstream(target) >> text;
        EXPECT_EQ(text, "new");
    }
}

TEST(Directory, ListsItsFilesByName)
{
    const TemporaryFolder folder;
    EXPECT_EQ(Directory::CreateOnDisk(folder / u"deep\\deeper\\", false), kResult_PathNotFound);
    EXPECT_EQ(Directory::CreateOnDisk(folder / u"deep\\deeper\\", true), kResult_Success);
    EXPECT_EQ(Directory::CreateOnDisk(folder / u"deep", true), kResult_AlreadyExists);
    for (const char16_t* name : {u"b.xml", u"a.XML", u"c.txt", u"deep/d.xml"}) WriteWholeFile(folder / name, "x");
    EXPECT_EQ(Directory::CreateOnDisk(folder / u"c.txt", true), kResult_Failure);

    const Directory directory(folder.GetPath());
    EXPECT_THAT(directory.GetContainedFilePaths(u".xml"), testing::ElementsAre(folder / u"a.XML", folder / u"b.xml"));
    EXPECT_EQ(directory.GetContainedFilePaths().size(), 3u);
    EXPECT_TRUE(directory.IsDirectoryWriteable());
    EXPECT_THROW(Directory(folder / u"c.txt"), eNotADirectoryPath);

    EXPECT_EQ(PathUtils::MakeUniqueFilename(folder / u"new.xml"), folder / u"new.xml");
    WriteWholeFile(folder / u"b_1.xml", "x");
    EXPECT_EQ(PathUtils::MakeUniqueFilename(folder / u"b.xml"), folder / u"b_2.xml");
}

TEST(DirectoryRegistry, AnswersFoldersWithASeparator)
{
    DirectoryRegistry::RegisterDirectory("test.folder", u"/films");
    EXPECT_EQ(DirectoryRegistry::FindDirectory("test.folder"), u"/films/");
    EXPECT_EQ(DirectoryRegistry::FindDirectory("test.unknown"), u"");
    EXPECT_EQ(DirectoryRegistry::FindDirectory("plugins.localized"),
              Application::Instance()->GetApplicationDirectory() + u"plugins/");
    EXPECT_EQ(Application::Instance()->GetApplicationFilePath(),
              Application::Instance()->GetApplicationDirectory() + u"PlatformTests");
}

constexpr const char16_t* kFolderValue = u" C:\\new folder\n\u00e9 \"x\" ";

int CheckStoredValues()
{
    RegistryKey key;
    UInt32 number = 7;
    UTF16String text;
    const bool isStored = key.Open(GetRegistrySettingsKey()) == kResult_Success &&
                          key.GetUInt32Value("Depth", number) == kResult_Success && number == 4000000000 &&
                          key.GetStringValue("Folder", text) == kResult_Success && text == kFolderValue;
    return isStored ? 0 : 1;
}

// The second reader is another process: the file is read once in each.
TEST(Registry, KeepsValuesForTheNextProcess)
{
    testing::GTEST_FLAG(death_test_style) = "threadsafe";
    constexpr const char* kIsWritten = "VELMORA_TEST_REGISTRY_WRITTEN";
    if (std::getenv(kIsWritten)) {
        EXPECT_EXIT(std::exit(CheckStoredValues()), testing::ExitedWithCode(0), "");
        return;
    }
    const TemporaryFolder folder;
    setenv("XDG_CONFIG_HOME", NativePath(folder.GetPath()).c_str(), 1);
    RegistryKey key;
    EXPECT_FALSE(ResultSucceeded(key.Open(GetRegistrySettingsKey())));
    EXPECT_EQ(key.Create(GetRegistrySettingsKey()), kResult_Success);
    UInt32 number = 7;
    UTF16String text = u"kept";
    EXPECT_FALSE(ResultSucceeded(key.GetUInt32Value("Depth", number)));
    EXPECT_FALSE(ResultSucceeded(key.GetStringValue("Folder", text)));
    EXPECT_EQ(number, 7u);
    EXPECT_EQ(text, u"kept");
    EXPECT_EQ(key.SetUInt32Value("Depth", 4000000000), kResult_Success);
    EXPECT_EQ(key.SetStringValue("Folder", kFolderValue), kResult_Success);
    EXPECT_EQ(CheckStoredValues(), 0);

    setenv(kIsWritten, "1", 1);
    EXPECT_EXIT(std::exit(CheckStoredValues()), testing::ExitedWithCode(0), "");
    unsetenv(kIsWritten);
}

} // namespace
