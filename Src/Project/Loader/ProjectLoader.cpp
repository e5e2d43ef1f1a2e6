/*
 * Loads a project from a stream and answers its root object. ReadObjects has the objects read
 * themselves into a table, and ResolveLoadedObjects then lets them find one another in it.
 * ParseRoot runs both, from the same place in the stream if they must be repeated. Load stands
 * around that and turns exceptions into results, and LoadProject opens a file for it.
 * SniffProjectVersion looks only at the beginning of a file, to tell whether its version is one
 * for this loader.
 */
#include "Project/Loader/ProjectLoader.h"

#include <algorithm>
#include <fstream>

#include "Content/IContentPrivate.h"
#include "Core/ClassIDs.h"
#include "Core/ProgressStage.h"
#include "Core/Steps.h"
#include "Core/StorageResults.h"
#include "Core/Stored.h"
#include "Core/UnreadableObjects.h"
#include "ORX/Files.h"
#include "ORX/Registry.h"
#include "Project/Loader/ElementReader.h"

using kelcore::UTF16String;
using ORX::ORXUnknownRef;
using ORX::Result;

namespace BE::ProjectLoader {

namespace {

constexpr ORX::SInt32 kFirstStreamedVersion = 22;
constexpr std::size_t kSniffedSize = 1024; // shorter files are not worth it

// For a path that is not valid the stream comes back unopened, so callers must test it.
std::ifstream Open(const UTF16String& inFilePath)
{
    std::ifstream file;
    if (ORX::PathUtils::IsValidPath(inFilePath)) file.open(ORX::NativePath(inFilePath), std::ios::binary);
    return file;
}

// The text between the quotation marks behind "Version=" in the start tag of the project.
std::optional<std::string_view> FindProjectVersion(std::string_view inText)
{
    constexpr auto kNone = std::string_view::npos;
    // If the first search fails, start is npos and the second fails too, so testing end is enough.
    const std::size_t start = inText.find("Project ObjectID"), end = inText.find('>', start);
    if (end == kNone) return std::nullopt;
    const std::string_view tag = inText.substr(start, end - start);
    // A missing Version= gives npos in the same way, and then close is npos as well.
    const std::size_t open = tag.find('"', tag.find("Version="));
    const std::size_t close = open == kNone ? kNone : tag.find('"', open + 1);
    if (close == kNone) return std::nullopt;
    return tag.substr(open + 1, close - open - 1);
}

// Answers the ID that stands under the key.
std::string ReadObjects(const Source& inSource, const IProgressRef& inProgress, ObjectTable& ioTable,
                        UnreadableObjects& ioUnreadable)
{
    // The 3 here and the 1 in ResolveLoadedObjects make up the 4 of the stage in ParseRoot.
    const ProgressStage pass(inProgress, 3, 1);
    // The division rounds down. The 1 covers the rest and keeps the count above zero for a small
    // source.
    ProgressStage bytes(inProgress, 1, inSource.size / Scanner::kBytesPerStep + 1);
    Scanner scanner(inSource.stream, inSource.blockSize, bytes);
    ReferenceGraph graph;
    ElementReader reader(inSource.structure, ioTable, graph, ioUnreadable);
    const Object& root = reader.Read(scanner);
    if (graph.HasOverlongChain(ioTable)) throw exLoadFailed();
    // Copied, because the root element belongs to the reader, which ends with this function.
    return std::string(root.FindChildText(inSource.rootKey, 0));
}

// Our own objects all have their references before the first of them looks at one. As in the value tree the root comes
// last, when all that it holds is linked. It is too late to cancel.
void ResolveLoadedObjects(ObjectTable& ioTable, const ORXUnknownRef& inRoot, const IProgressRef& inProgress,
                          UnreadableObjects& ioUnreadable)
{
    const ProgressStage pass(inProgress, 1, 1);
    ProgressStage objects(inProgress, 1, ioTable.loaded.size());
    for (const ORXUnknownRef& object : ioTable.loaded) {
        const StoredObjectRef stored(object);
        // Passes over empty entries and objects of other kinds. The latter get their turn in the
        // loop below.
        if (!stored) continue;
        // Any project but the root would claim nodes that are not linked yet, and those could outlive it.
        if (stored->GetStoredClass().id == kProjectClassID && object != inRoot) throw exLoadFailed();
        stored->FillReferences(ioTable);
    }
    const auto resolve = [&](std::size_t place) {
        const ORXUnknownRef& object = ioTable.loaded[place];
        if (object)
            ioUnreadable.Try(place, object, [&] { IObjectSerializeableRef(object)->ResolveObjectReferences(ioTable); });
        // Empty entries count as steps too, since the stage was set up with the size of the whole
        // list.
        objects.Step(1);
    };
    const std::size_t count = ioTable.loaded.size();
    // If the root is not in the list, this equals count: the loop then leaves nothing out, and the
    // last line does nothing.
    const std::size_t root = std::size_t(std::ranges::find(ioTable.loaded, inRoot) - ioTable.loaded.begin());
    for (std::size_t place = 0; place < count; ++place)
        if (place != root) resolve(place);
    // Stands before the root's turn, so that failures among the other objects are dealt with
    // before the root takes them up.
    ioUnreadable.ReadAgainIfAnyIsNew();
    if (root < count) resolve(root);
}

// A refused document may hold a sequence that plays itself, which nobody could let go of any more.
void BreakRings(const ObjectTable& inTable) noexcept
{
    // The step is tried for one object at a time, so a failure does not keep the rest from being
    // cleared. Nothing may escape from here, as the function is noexcept.
    for (const ORXUnknownRef& object : inTable.loaded)
        if (const IContentPrivateRef content{object}) TryStep([&] { content->ClearSource(); });
}

ORXUnknownRef ReadOnce(const Source& inSource, const IProgressRef& inProgress, UnreadableObjects& ioUnreadable)
{
    // A new table for every reading, so nothing from an earlier one is found in it.
    ObjectTable table;
    ORXUnknownRef root;
    table.Find(ReadObjects(inSource, inProgress, table, ioUnreadable), root);
    if (!root) return root;
    try {
        ResolveLoadedObjects(table, root, inProgress, ioUnreadable);
    } catch (...) {
        // Done while the table still holds the objects; after that the same exception goes on.
        BreakRings(table);
        throw;
    }
    return root;
}

} // namespace

bool IsNewSerializationDisabled()
{
    ORX::RegistryKey key;
    // Stays 0 when the key cannot be opened, which means not disabled.
    ORX::UInt32 value = 0;
    if (ORX::ResultSucceeded(key.Open(ORX::GetRegistryBaseKey()))) key.GetUInt32Value("DisableNewSerialization", value);
    return value != 0;
}

bool SniffProjectVersion(const UTF16String& inFilePath, ORX::UInt32& outVersion)
{
    // The extra byte stays zero and ends the text for the conversion to a string view.
    char beginning[kSniffedSize + 1] = {};
    // read fails if it gets fewer than 1024 bytes, so a shorter file, or one that did not open,
    // answers false.
    if (IsNewSerializationDisabled() || !Open(inFilePath).read(beginning, kSniffedSize)) return false;
    const std::optional<std::string_view> text = FindProjectVersion(beginning);
    if (!text) return false;
    ORX::SInt32 version = 0;
    Conversion::Result(*text, version);
    outVersion = ORX::UInt32(version);
    // Version 22 gives true and 21 gives false, but outVersion is set in both cases.
    return version >= kFirstStreamedVersion;
}

Result LoadProject(const UTF16String& inFilePath, const IProgressRef& inProgress, ORXUnknownRef& outObject)
{
    std::ifstream file = Open(inFilePath);
    if (!file.is_open()) return kResult_LoadFailed;
    Source source{file};
    // ReadObjects uses the size only to work out the number of progress steps.
    ORX::File::SizeOnDisk(inFilePath, source.size);
    return Load(source, inProgress, outObject);
}

Result Load(const Source& inSource, const IProgressRef& inProgress, ORXUnknownRef& outObject)
{
    ORXUnknownRef object;
    const Result result = RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        // Exceptions end inside this function, so RunWithProgress gets a plain result from it.
        try {
            object = ParseRoot(inSource, progress);
            return 0;
        } catch (const exLoadFailed&) {
            return kResult_LoadFailed;
        } catch (...) {
            return ResultOfBadData();
        }
    });
    // On failure outObject keeps what it had.
    if (ORX::ResultSucceeded(result)) outObject = std::move(object);
    return result;
}

ORXUnknownRef ParseRoot(const Source& inSource, const IProgressRef& inProgress)
{
    const ProgressStage load(inProgress, 1, 4);
    // The document need not begin at the start of the stream, so its place is noted for further
    // readings.
    const std::istream::pos_type start = inSource.stream.tellg();
    UnreadableObjects unreadable;
    const ORXUnknownRef root = unreadable.ReadWithout([&] {
        // Must come before seekg: a reading that ran to the end may leave the stream in a failed
        // state, in which seekg does nothing.
        inSource.stream.clear();
        inSource.stream.seekg(start);
        return ReadOnce(inSource, inProgress, unreadable);
    });
    // The table had no object under the root's ID, or only an empty entry.
    if (!root) throw exLoadFailed();
    return root;
}

} // namespace BE::ProjectLoader
