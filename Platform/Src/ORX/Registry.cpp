/*
 * Keeps registry values in one INI file in the user's configuration folder. A RegistryKey holds no
 * more than a section name; the values sit in a process-wide Store, which reads the file once when
 * it is made and answers lookups from memory. A write changes a copy of the tree, puts the whole
 * copy into a new file and swaps that into place. Strings are stored quoted and numbers as bare
 * digits.
 */
#include "ORX/Registry.h"

#include <boost/property_tree/ini_parser.hpp>
#include <boost/property_tree/ptree.hpp>
#include <mutex>
#include <optional>
#include <sstream>

#include "ORX/Files.h"
#include "UserFolders.h"
#include "kelcore/ProcessWide.h"
#include "kelcore/Text.h"

namespace ORX {

using boost::property_tree::ptree;
using kelcore::UTF16String;

namespace {

// The file keeps one line for each value and drops blanks at its ends. Quotes and escapes protect both.
std::string Quoted(const std::string& inText)
{
    std::string quoted = "\"";
    for (const char c : inText) {
        if (c == '\n')
            quoted += "\\n";
        else if (c == '\r')
            quoted += "\\r";
        else if (c == '\\')
            quoted += "\\\\";
        else
            quoted += c;
    }
    return quoted + '"';
}

std::string Unquoted(const std::string& inText)
{
    // Text that lacks a quote at either end comes back unchanged, so a number read as a string
    // gives its digits.
    if (inText.size() < 2 || inText.front() != '"' || inText.back() != '"') return inText;
    std::string text;
    for (std::size_t at = 1; at + 1 < inText.size(); ++at) {
        // A backslash right before the closing quote has nothing to escape and stays a plain
        // character. Inner quotes are not escaped either, as only the outermost pair is taken off.
        const bool isEscape = inText[at] == '\\' && at + 2 < inText.size();
        // Adding the bool steps over the backslash of an escape, so c is the character behind it.
        const char c = inText[at += isEscape];
        text += isEscape && c == 'n' ? '\n' : isEscape && c == 'r' ? '\r' : c;
    }
    return text;
}

class Store {
public:
    Store() : mPath(GetUserFolder("XDG_CONFIG_HOME", ".config") + u"velmora/registry.ini")
    {
        try {
            read_ini(NativePath(mPath), mTree);
        } catch (const boost::property_tree::ini_parser_error&) {
            mTree.clear(); // no such file yet, or no use
        }
    }

    std::optional<std::string> Find(const std::string& inSection, const char* inName)
    {
        const std::lock_guard lock(mLock);
        // find takes the name as one whole key. A path lookup of the tree would split it at dots.
        const auto section = mTree.find(inSection);
        if (section == mTree.not_found()) return {};
        const auto value = section->second.find(inName);
        return value == section->second.not_found() ? std::nullopt : std::optional(value->second.data());
    }

    bool HasValues(const std::string& inSection)
    {
        const std::lock_guard lock(mLock);
        const auto section = mTree.find(inSection);
        return section != mTree.not_found() && !section->second.empty();
    }

    // The old value holds until the new one is on the disk.
    Result Set(const std::string& inSection, const char* inName, const std::string& inValue)
    {
        const std::lock_guard lock(mLock);
        ptree tree = mTree;
        ChildOf(ChildOf(tree, inSection), inName).data() = inValue;
        const Result result = Write(tree);
        if (ResultSucceeded(result)) mTree.swap(tree);
        return result;
    }

private:
    static ptree& ChildOf(ptree& ioTree, const std::string& inKey)
    {
        const auto found = ioTree.find(inKey);
        // push_back would happily add a second child of the same name, so it runs only when the
        // search found none.
        return found == ioTree.not_found() ? ioTree.push_back({inKey, ptree()})->second : found->second;
    }

    Result Write(const ptree& inTree) const
    {
        std::ostringstream text;
        write_ini(text, inTree);
        // The folder may not exist before the first write, and the swap below needs it.
        Directory::CreateOnDisk(PathUtils::GetFullDirectoryPart(mPath), true);
        const UTF16String temporary = File::MakeUniqueTempPath(mPath);
        File file;
        Result result = file.Create(temporary, kFileMode_Write);
        if (!ResultSucceeded(result)) return result;
        result = file.Write(text.str().data(), text.str().size());
        // Close runs even after a failed write, but its result counts only when the write went
        // well, so the first failure is the one reported.
        if (const Result closed = file.Close(); ResultSucceeded(result)) result = closed;
        if (ResultSucceeded(result)) result = File::SwapTempFile(temporary, mPath);
        if (!ResultSucceeded(result)) File::Delete(temporary);
        return result;
    }

    // Guards mTree. Set holds it during the disk write too, so lookups wait until that is over.
    std::mutex mLock;
    const UTF16String mPath;
    ptree mTree;
};

Store& GetStore() { return kelcore::ProcessWide<Store>(); }

} // namespace

Result RegistryKey::Open(const UTF16String& inPath)
{
    // The section name is kept even when Open then fails for want of values, so a later Set on
    // this key still has its target.
    Create(inPath);
    return GetStore().HasValues(mSection) ? kResult_Success : kResult_Failure;
}

Result RegistryKey::Create(const UTF16String& inPath)
{
    mSection = kelcore::utility::UTF16to8(inPath);
    // Names with and without backslashes at the end mean the same section. If there is nothing
    // else, find_last_not_of gives npos, and npos + 1 is 0, which leaves the name empty.
    mSection.resize(mSection.find_last_not_of('\\') + 1);
    return kResult_Success;
}

Result RegistryKey::GetUInt32Value(const char* inName, UInt32& ioValue) const
{
    const auto text = GetStore().Find(mSection, inName);
    // ReadNumber sets its output to zero when it fails. The local variable keeps that away from
    // ioValue, which callers may have filled with a default.
    UInt32 value = 0;
    if (!text || !kelcore::utility::ReadNumber(std::string_view(*text), value)) return kResult_Failure;
    ioValue = value;
    return kResult_Success;
}

Result RegistryKey::GetStringValue(const char* inName, UTF16String& ioValue) const
{
    const auto text = GetStore().Find(mSection, inName);
    if (!text) return kResult_Failure;
    ioValue = kelcore::utility::UTF8to16(Unquoted(*text));
    return kResult_Success;
}

Result RegistryKey::SetUInt32Value(const char* inName, UInt32 inValue)
{
    return GetStore().Set(mSection, inName, std::to_string(inValue));
}

Result RegistryKey::SetStringValue(const char* inName, const UTF16String& inValue)
{
    return GetStore().Set(mSection, inName, Quoted(kelcore::utility::UTF16to8(inValue)));
}

UTF16String GetRegistryBaseKey() { return u"Software\\Vorlak\\Velmora\\"; }

UTF16String GetRegistrySettingsKey() { return GetRegistryBaseKey() + u"Settings\\"; }

} // namespace ORX
