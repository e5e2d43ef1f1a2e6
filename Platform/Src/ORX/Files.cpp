#include "ORX/Files.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <map>
#include <mutex>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "UserFolders.h"
#include "kelcore/ProcessWide.h"
#include "kelcore/Text.h"

namespace ORX {

using kelcore::UTF16String;
using kelcore::utility::FoldCase;
using kelcore::utility::UTF16to8;
using kelcore::utility::UTF8to16;

namespace {

// What the last system call said of the path.
Result ResultOfError(const UTF16String& inPath)
{
    switch (errno) {
    case ENOENT: {
        const UTF16String folder = PathUtils::GetFullDirectoryPart(inPath);
        return folder.empty() || PathUtils::IsDirectory(folder) ? kResult_FileNotFound : kResult_PathNotFound;
    }
    case ENOTDIR: return kResult_PathNotFound;
    case EEXIST: return kResult_AlreadyExists;
    default: return kResult_Failure;
    }
}

UInt64 InNanoseconds(const timespec& inTime) { return UInt64(inTime.tv_sec) * 1000000000 + UInt64(inTime.tv_nsec); }

// The file that a symbolic link leads to, which need not exist. To write to the link is to write there, perhaps on
// another disk. No text can say every such path: it may not be UTF-8, or hold a "\\" that is no separator.
std::filesystem::path FollowLink(const UTF16String& inPath)
{
    constexpr int kMostLinks = 40; // as many as the system follows
    std::error_code error;
    std::filesystem::path path = NativePath(inPath);
    for (int links = 0; links < kMostLinks && std::filesystem::is_symlink(path, error); ++links) {
        const auto target = std::filesystem::read_symlink(path, error);
        if (error) return NativePath(inPath);
        path = (path.has_parent_path() ? path.parent_path() : ".") / target;
    }
    return path;
}

// Makes a rename last through a power failure. Not every file system can, so nothing depends on it.
void FlushFolderOf(const std::filesystem::path& inPath)
{
    const std::filesystem::path folder = inPath.parent_path();
    const int descriptor = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0) return;
    fsync(descriptor);
    close(descriptor);
}

} // namespace

File& File::operator=(File&& inOther) noexcept
{
    std::swap(mDescriptor, inOther.mDescriptor);
    return *this;
}

Result File::Create(const UTF16String& inPath, FileMode inMode)
{
    Close();
    const int flags = inMode == kFileMode_Read ? O_RDONLY : O_WRONLY | O_CREAT | O_TRUNC;
    mDescriptor = open(NativePath(inPath).c_str(), flags | O_CLOEXEC, 0666);
    if (!IsOpen()) return ResultOfError(inPath);
    struct stat info;
    if (fstat(mDescriptor, &info) == 0 && !S_ISDIR(info.st_mode)) return kResult_Success;
    Close();
    return kResult_Failure;
}

Result File::Flush() { return fsync(mDescriptor) == 0 ? kResult_Success : kResult_Failure; }

Result File::Close()
{
    if (!IsOpen()) return kResult_Success;
    // The descriptor is gone even when the call was interrupted.
    const int result = close(std::exchange(mDescriptor, -1));
    return result == 0 || errno == EINTR ? kResult_Success : kResult_Failure;
}

File File::TryLock()
{
    File lock;
    if (flock(mDescriptor, LOCK_EX | LOCK_NB) == 0) lock.mDescriptor = fcntl(mDescriptor, F_DUPFD_CLOEXEC, 0);
    return lock;
}

Result File::Read(void* outData, UInt32 inSize, UInt32& outRead)
{
    outRead = 0;
    while (outRead < inSize) {
        const ssize_t count = read(mDescriptor, static_cast<char*>(outData) + outRead, inSize - outRead);
        if (count == 0) break;
        if (count > 0)
            outRead += UInt32(count);
        else if (errno != EINTR)
            return kResult_Failure;
    }
    return kResult_Success;
}

Result File::Write(const void* inData, std::size_t inSize)
{
    const char* data = static_cast<const char*>(inData);
    while (inSize > 0) {
        const ssize_t count = write(mDescriptor, data, inSize);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return kResult_Failure;
        data += count;
        inSize -= std::size_t(count);
    }
    return kResult_Success;
}

Result File::Overwrite(SInt64 inPosition, const void* inData, std::size_t inSize)
{
    return pwrite(mDescriptor, inData, inSize, inPosition) == ssize_t(inSize) ? kResult_Success : kResult_Failure;
}

SInt64 File::GetPosition() const { return lseek(mDescriptor, 0, SEEK_CUR); }

Result File::SetSize(UInt64 inSize)
{
    return ftruncate(mDescriptor, off_t(inSize)) == 0 ? kResult_Success : kResult_Failure;
}

Result File::Delete(const UTF16String& inPath)
{
    return unlink(NativePath(inPath).c_str()) == 0 ? kResult_Success : ResultOfError(inPath);
}

Result File::SizeOnDisk(const UTF16String& inPath, UInt64& outSize)
{
    struct stat info;
    if (stat(NativePath(inPath).c_str(), &info) != 0) return ResultOfError(inPath);
    outSize = UInt64(info.st_size);
    return kResult_Success;
}

UInt64 File::GetLastModificationTime(const UTF16String& inPath)
{
    struct stat info;
    return stat(NativePath(inPath).c_str(), &info) == 0 ? InNanoseconds(info.st_mtim) : 0;
}

// The system stamps files by its coarse clock, which is up to a tick behind the exact one.
UInt64 File::GetCurrentTime()
{
    timespec now{};
    clock_gettime(CLOCK_REALTIME_COARSE, &now);
    return InNanoseconds(now);
}

UTF16String File::MakeUniqueTempPath(const UTF16String& inPrefix)
{
    UTF16String folder = PathUtils::GetFullDirectoryPart(inPrefix);
    UTF16String name = PathUtils::GetFilePart(inPrefix);
    if (const std::filesystem::path target = FollowLink(inPrefix); target != NativePath(inPrefix)) {
        const std::string linked = target.parent_path().string() + '/';
        if (const UTF16String text = UTF8to16(linked); NativePath(text) == linked) folder = text;
    }
    if (folder.empty() && !PathUtils::ExistsOnDisk(inPrefix)) {
        std::error_code error;
        const auto temporary = std::filesystem::temp_directory_path(error);
        folder = PathUtils::AddTrailingSlash(error ? u"/tmp" : UTF8to16(temporary.string()));
    }
    // A name has at most 255 bytes, of which the ending takes 40. A unit becomes at most three bytes.
    if (UTF16to8(name).size() > 215) name.resize(70);
    return folder + name + kelcore::utility::Guid::CreateUnique().AsString() + u".tmp";
}

Result File::SwapTempFile(const UTF16String& inTempPath, const UTF16String& inPath)
{
    const std::filesystem::path path = FollowLink(inPath);
    struct stat old;
    const bool isReplacing = stat(path.c_str(), &old) == 0;
    if (!isReplacing && errno != ENOENT) return ResultOfError(inPath);
    // Renaming would pass over the protection of the old file, and would put a file in the place of a device.
    if (isReplacing && (!S_ISREG(old.st_mode) || access(path.c_str(), W_OK) != 0)) return kResult_Failure;

    File file;
    if (const Result result = file.Create(inTempPath, kFileMode_Read); !ResultSucceeded(result)) return result;
    if (isReplacing) {
        // A team shares it by its group, which only a member can hand on.
        [[maybe_unused]] const int ignored = fchown(file.mDescriptor, uid_t(-1), old.st_gid);
        fchmod(file.mDescriptor, old.st_mode & 07777); // some file systems have no permissions
    }
    if (const Result result = file.Flush(); !ResultSucceeded(result)) return result;
    if (std::rename(NativePath(inTempPath).c_str(), path.c_str()) != 0) return ResultOfError(inPath);
    FlushFolderOf(path);
    return kResult_Success;
}

Directory::Directory(const UTF16String& inPath) : mPath(inPath)
{
    if (!IsDirectory(inPath)) throw eNotADirectoryPath();
}

bool Directory::IsDirectoryWriteable() const { return access(NativePath(mPath).c_str(), W_OK | X_OK) == 0; }

std::vector<UTF16String> Directory::GetContainedFilePaths(std::u16string_view inEnding) const
{
    const UTF16String folder = PathUtils::AddTrailingSlash(mPath), ending = FoldCase(inEnding);
    std::vector<UTF16String> paths;
    std::error_code error;
    for (std::filesystem::directory_iterator at(NativePath(mPath), error), end; !error && at != end;
         at.increment(error)) {
        std::error_code ignored;
        const UTF16String name = UTF8to16(at->path().filename().string());
        if (FoldCase(name).ends_with(ending) && at->is_regular_file(ignored)) paths.push_back(folder + name);
    }
    std::ranges::sort(paths);
    return paths;
}

Result Directory::CreateOnDisk(const UTF16String& inPath, bool inWithParents)
{
    std::filesystem::path path = NativePath(inPath);
    if (!path.has_filename()) path = path.parent_path(); // a separator at the end
    std::error_code ignored;                             // the last step tells
    if (inWithParents) std::filesystem::create_directories(path.parent_path(), ignored);
    if (mkdir(path.c_str(), 0777) == 0) return kResult_Success;
    const Result result = ResultOfError(inPath);
    return result == kResult_AlreadyExists && !IsDirectory(inPath) ? kResult_Failure : result;
}

UTF16String GetUserFolder(const char* inVariable, const char* inBelowHome)
{
    const char* const folder = inVariable ? std::getenv(inVariable) : nullptr;
    if (folder && *folder == '/') return PathUtils::AddTrailingSlash(UTF8to16(folder));
    const char* const home = std::getenv("HOME");
    if (!home || !*home) return {};
    return PathUtils::AddTrailingSlash(PathUtils::AddTrailingSlash(UTF8to16(home)) + UTF8to16(inBelowHome));
}

namespace {

struct Folders {
    std::mutex lock;
    std::map<std::string, UTF16String, std::less<>> byName;
};

} // namespace

UTF16String DirectoryRegistry::FindDirectory(const char* inName)
{
    const std::string_view name(inName);
    {
        auto& folders = kelcore::ProcessWide<Folders>();
        const std::lock_guard lock(folders.lock);
        if (const auto found = folders.byName.find(name); found != folders.byName.end()) return found->second;
    }
    if (name == "userdocuments") return GetUserFolder(nullptr, "Documents");
    if (name == "plugins.localized") return Application::Instance()->GetApplicationDirectory() + u"plugins/";
    if (name != "velmora.base.intermediate.path") return {};
    const UTF16String data = GetUserFolder("XDG_DATA_HOME", ".local/share"); // no cache: recorded sound lies here
    return data.empty() ? data : data + u"velmora/";
}

void DirectoryRegistry::RegisterDirectory(const char* inName, const UTF16String& inPath)
{
    auto& folders = kelcore::ProcessWide<Folders>();
    const std::lock_guard lock(folders.lock);
    folders.byName.insert_or_assign(inName, PathUtils::AddTrailingSlash(inPath));
}

Application* Application::Instance()
{
    static Application sApplication;
    return &sApplication;
}

UTF16String Application::GetApplicationFilePath() const
{
    std::error_code ignored;
    return UTF8to16(std::filesystem::read_symlink("/proc/self/exe", ignored).string());
}

UTF16String Application::GetApplicationDirectory() const
{
    return PathUtils::GetFullDirectoryPart(GetApplicationFilePath());
}

} // namespace ORX
