/*
 * Tests saving, loading and cloning of object graphs through Serializer, and the reader and writer
 * classes beneath it. The fixture makes two linked Knot objects and a folder of its own for every
 * test. Many tests break an operation at each possible point, by cancelling, by an exception or by
 * a full disk, and then check three things: the old file is whole, no extra file remains, and the
 * caller's object is untouched. Others feed handwritten documents to the loader and compare the
 * result codes.
 */
#include <gtest/gtest.h>

#include <sys/resource.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>

#include "BE/Core/DocumentResults.h"
#include "BE/Core/XMLDocuments.h"
#include "Core/Serializer.h"
#include "Core/Stored.h"
#include "ORX/ClassFactory.h"
#include "Support/TestProgress.h"
#include "XML/XMLClasses.h"
#include "kelcore/Contract.h"
#include "kelcore/Debug.h"

using namespace BE;
using namespace BE::Test;
using ORX::ImmutableString;
using ORX::ORXUnknownRef;

namespace {

constexpr kelcore::utility::Guid kKnotClassID{"6f0d1b9e-7c54-4c0d-9c55-0a8d3f3e7b11"};
const ImmutableString kProject = ImmutableString::CreateStatic("Project");

// Objects that refer to each other in any way.
class Knot final : public Stored<Knot> {
    ORX_OBJECT(Knot, StoredObject, Knot)
    ORX_INTERFACE_ID(Knot, "b1a3c0de-52f4-4c3a-8f6e-1d2c3b4a5968")
public:
    // The documents below give Version 3 where a knot should load and Version 1 where it should be
    // refused as too old.
    static constexpr StoredClass kClass{kKnotClassID, "Knot", 3, 2};

    // Serves reading and writing alike, so the names and their order are given only once.
    void Serialize(Archive& ar) override
    {
        // Thrown before any value of this object is written, and only in writing, so an object
        // with the flag set can still be read.
        if (throwsWhenWritten && ar.IsWriting()) throw std::logic_error("this object cannot be written");
        ar.Value("Name", name);
        ar.Value("Data", data);
        ar.Items("Others", "Other", others);
        ar.Ref("Next", next);
        // The check runs only if the archive reports a value. A stored limit of 100 breaks it,
        // which the loading tests use as an object that rejects its own data.
        if (ar.Value("Limit", limit)) KEL_REQUIRE(limit < 100);
    }

    kelcore::UTF16String name;
    MF::BinaryData data;
    std::vector<ORX::InterfaceRef<Knot>> others;
    ORX::InterfaceRef<Knot> next;
    ORX::SInt32 limit = 0;
    bool throwsWhenWritten = false;
};
using KnotRef = ORX::InterfaceRef<Knot>;

// Does something at every call, with the number of the call.
class Watcher final : public IProgress {
    ORX_OBJECT(Watcher, IProgress)
public:
    explicit Watcher(std::function<void(int)> inOnCall) : mOnCall(std::move(inOnCall)) {}

    void Begin(ORX::UInt64, ORX::UInt64) override
    {
        // The callback may throw. A stage counts as open only once Begin has returned, and End
        // counts it as closed before calling back, so openStages is 0 at the end exactly when each
        // completed Begin was matched by an End.
        mOnCall(++calls);
        ++openStages;
    }
    bool Step(ORX::UInt64) override
    {
        mOnCall(++calls);
        // Never asks for cancellation. A test that wants to stop the work throws from the
        // callback.
        return false;
    }
    void End() override
    {
        --openStages;
        mOnCall(++calls);
    }

    int calls = 0, openStages = 0;

private:
    std::function<void(int)> mOnCall;
};

// Gives an empty string for a missing file too. The cancellation test relies on this when there
// was no old file.
std::string ContentOf(const std::filesystem::path& inPath)
{
    std::ostringstream content;
    content << std::ifstream(inPath).rdbuf();
    return content.str();
}

// The first knot refers to the second, so saving the first always handles two objects. The folder
// is made before each test and removed with all its content afterwards.
class SerializerTests : public testing::Test {
protected:
    SerializerTests()
    {
        // Loading creates objects by the class ID in the document, so the factory has to know Knot
        // before any test loads or clones one.
        ORX::ClassFactory::RegisterORXClass(kKnotClassID, "kKnotClassID", "Knot",
                                            ORX::ClassFactory::CreateObject<Knot>);
        std::filesystem::create_directories(folder);
        first->name = u"first";
        first->data = {1, 2, 3};
        first->next = second;
        second->name = u"second";
    }
    ~SerializerTests() override { std::filesystem::remove_all(folder); }

    // Counts every entry, links included, so a temporary file left behind changes the number.
    std::size_t CountFiles() const
    {
        return std::size_t(
            std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator()));
    }

    // The process ID keeps test programs that run at the same time apart. The members must stay in
    // this order, as each path is built from the one before.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("Serializer" + std::to_string(getpid()));
    const std::filesystem::path file = folder / "Film.proj";
    const kelcore::UTF16String path = file.u16string();
    const KnotRef first = ORX::NewInstance<Knot>(), second = ORX::NewInstance<Knot>();
};

// An ASSERT leaves only this function, so the calling test goes on after a failure here.
void ExpectCopy(const KnotRef& inCopy)
{
    ASSERT_TRUE(inCopy);
    EXPECT_EQ(inCopy->name, u"first");
    EXPECT_EQ(inCopy->data, MF::BinaryData({1, 2, 3}));
    ASSERT_TRUE(inCopy->next);
    EXPECT_EQ(inCopy->next->name, u"second");
}

} // namespace

TEST_F(SerializerTests, SavesLoadsAndClones)
{
    KnotRef loaded, clone;
    EXPECT_EQ(Serializer::SaveToFile(first, kProject, path, {}), ORX::kResult_Success);
    EXPECT_EQ(Serializer::LoadFromFile(path, kProject, {}, loaded), 0);
    ExpectCopy(loaded);

    // Over the file that is there now.
    first->limit = 9;
    EXPECT_TRUE(ORX::ResultSucceeded(Serializer::SaveToFile(first, kProject, path, {})));
    EXPECT_EQ(CountFiles(), 1u);
    EXPECT_NE(ContentOf(file).find("<Limit>9</Limit>"), std::string::npos);

    const std::filesystem::path link = folder / "Link.proj";
    // Saving through a link must change the file it points to and leave the link as it is.
    create_symlink(file, link);
    first->limit = 10;
    EXPECT_TRUE(ORX::ResultSucceeded(Serializer::SaveToFile(first, kProject, link.u16string(), {})));
    EXPECT_TRUE(is_symlink(link));
    EXPECT_NE(ContentOf(file).find("<Limit>10</Limit>"), std::string::npos);

    EXPECT_EQ(Serializer::Clone(first, {}, clone), 0);
    EXPECT_FALSE(clone == first);
    ExpectCopy(clone);

    // Closes a ring of two. The clone must form a ring of its own that leads back to the clone and
    // not to the original.
    second->next = first;
    EXPECT_EQ(Serializer::Clone(first, {}, clone), 0);
    EXPECT_TRUE(clone->next->next == clone);
    // Opens both rings again, the original and the cloned one, so that the objects do not hold on
    // to each other.
    clone->next->next = second->next = nullptr;
}

TEST_F(SerializerTests, CancelledAnywhereLeavesNothingBehind)
{
    // The empty string stands for no old file, so both a first save and a replacement are
    // cancelled.
    for (const std::string old : {"", "the old film"}) {
        ORX::Result result = kResult_OperationCanceled;
        int step = 0;
        // Each round cancels one step later than the last, until a save gets through. The file is
        // put back before each try.
        while (result == kResult_OperationCanceled) {
            std::filesystem::remove(file);
            if (!old.empty()) std::ofstream(file) << old;
            const auto progress = ORX::NewInstance<TestProgress>(++step);
            result = Serializer::SaveToFile(first, kProject, path, progress);
            EXPECT_EQ(progress->openStages, 0);
            // The save that succeeds has changed the file, so the checks for an untouched folder
            // must not run after it.
            if (result != kResult_OperationCanceled) break;
            EXPECT_EQ(ContentOf(file), old);
            EXPECT_EQ(CountFiles(), old.empty() ? 0u : 1u);
        }
        EXPECT_TRUE(ORX::ResultSucceeded(result));
        EXPECT_EQ(step, 5); // two objects in each phase were cancelled before
    }

    // Holds a known object, so that a cancelled load which changes the caller's reference is
    // noticed. The file read here is the one that the loop above finally saved.
    KnotRef loaded = second;
    ORX::Result result = kResult_OperationCanceled;
    int step = 0;
    while (result == kResult_OperationCanceled) {
        EXPECT_TRUE(loaded == second);
        const auto progress = ORX::NewInstance<TestProgress>(++step);
        result = Serializer::LoadFromFile(path, kProject, progress, loaded);
        EXPECT_EQ(progress->openStages, 0);
    }
    EXPECT_EQ(result, 0);
    // At least four loads were cancelled before one succeeded.
    EXPECT_GE(step, 5);
    ExpectCopy(loaded);
}

TEST_F(SerializerTests, FailedSaveKeepsTheOldFile)
{
    std::ofstream(file) << "the old film";
    // A million bytes become about 1.33 million characters in base64, far more than the limit of
    // 500,000 set below.
    first->data.assign(1'000'000, 7);

    RegisterXMLClasses();
    const IXMLFileWriterRef writer(ORX::CreateClassInstanceRef(kXMLFileWriterClassID));
    // The writer takes in the object before the limit applies, so only writing the file can fail
    // later.
    writer->GetDataWriter()->WriteObjectRef(kProject, first);

    // A limit on the size of files stands for a full disk.
    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // Only the soft limit is lowered. The hard one is kept, as a process without privileges could
    // not raise it again.
    const rlimit limited{500'000, unlimited.rlim_max};
    // Going over the limit raises SIGXFSZ, which ends the process by default. When it is ignored,
    // the write fails with an error instead.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &limited);
    const auto progress = ORX::NewInstance<TestProgress>();
    const ORX::Result replaced = Serializer::SaveToFile(first, kProject, path, progress);
    // No file has this name yet, so the failed attempt must leave none behind.
    const ORX::Result created = Serializer::SaveToFile(first, kProject, path + u"2", progress);
    const ORX::Result written = writer->Write(path);
    // Restored before any expectation, so that reporting a failure does not run into the limit
    // itself.
    setrlimit(RLIMIT_FSIZE, &unlimited);
    std::signal(SIGXFSZ, handler);
    EXPECT_LT(replaced, 0);
    EXPECT_LT(created, 0);
    EXPECT_LT(written, 0);

    // The first knot is serialized normally and the exception comes from the one it refers to. It
    // must reach the caller with the old file still intact.
    second->throwsWhenWritten = true;
    EXPECT_THROW(Serializer::SaveToFile(first, kProject, path, progress), std::logic_error);
    second->throwsWhenWritten = false;
    EXPECT_EQ(Serializer::SaveToFile(first, kProject, (folder / "missing" / "Film.proj").u16string(), progress),
              kResult_FileNotCreated);
    EXPECT_EQ(progress->openStages, 0);
    EXPECT_EQ(ContentOf(file), "the old film");
    // Neither the second name nor any temporary file may be left beside the old film.
    EXPECT_EQ(CountFiles(), 1u);
}

TEST_F(SerializerTests, FirstSaveGrowsBesideItsTargetAndTakesTheNameWhenWhole)
{
    const std::filesystem::path before = std::filesystem::current_path(), link = folder / "Link.proj";
    // One target below is a bare file name, which needs this folder as the current one. The
    // setting holds for the whole process and is put back after the loop.
    std::filesystem::current_path(folder);
    for (const kelcore::UTF16String& target : {path, file.filename().u16string(), link.u16string()}) {
        std::filesystem::remove(file);
        std::filesystem::remove(link);
        // The link leads to a file that does not exist yet, so saving through it has to create the
        // file and keep the link.
        create_symlink(file.filename(), link);
        std::size_t mostFiles = 0;
        const auto progress = ORX::NewInstance<Watcher>([&](int) {
            // At every call the file is either absent or complete to its last line, so nobody can
            // find half a document under the final name.
            EXPECT_TRUE(!exists(file) || ContentOf(file).ends_with("</KestraneData>\n"));
            if (!exists(file)) mostFiles = std::max(mostFiles, CountFiles());
        });
        EXPECT_EQ(Serializer::SaveToFile(first, kProject, target, progress), ORX::kResult_Success);
        // The link and one growing file beside it. If the document were held back until the end,
        // only the link would be counted.
        EXPECT_EQ(mostFiles, 2u);
        EXPECT_EQ(CountFiles(), 2u);
        EXPECT_TRUE(exists(file) && is_symlink(link));
    }
    std::filesystem::current_path(before);

    // What cannot be examined is not taken for missing.
    const std::filesystem::path ring = folder / "Ring.proj";
    // A link to itself cannot be resolved, which is an error and not the same as a missing file.
    // The save must fail and must not put a file in place of the link.
    create_symlink(ring, ring);
    EXPECT_LT(Serializer::SaveToFile(first, kProject, ring.u16string(), {}), 0);
    EXPECT_TRUE(is_symlink(ring));
    EXPECT_EQ(CountFiles(), 3u);
}

TEST_F(SerializerTests, ExceptionOfTheProgressReachesTheCaller)
{
    ASSERT_EQ(Serializer::SaveToFile(first, kProject, path, {}), ORX::kResult_Success);
    KnotRef object;
    const std::function<ORX::Result(const IProgressRef&)> operations[] = {
        [&](const IProgressRef& progress) { return Serializer::LoadFromFile(path, kProject, progress, object); },
        [&](const IProgressRef& progress) { return Serializer::Clone(first, progress, object); },
        [&](const IProgressRef& progress) { return Serializer::SaveToFile(first, kProject, path, progress); },
    };
    for (const auto& operation : operations) {
        // A first run without trouble counts the calls, and the loop below then lets each of them
        // throw once, from the first to the last.
        const auto counter = ORX::NewInstance<Watcher>([](int) {});
        ASSERT_GE(operation(counter), 0);
        // Cleared so that an object set by a failed operation is noticed. Saving never touches it.
        object = nullptr;
        for (int failing = 1; failing <= counter->calls; ++failing) {
            const auto progress = ORX::NewInstance<Watcher>([&](int call) {
                if (call == failing) throw std::domain_error("the host's own");
            });
            ASSERT_THROW(operation(progress), std::domain_error) << failing;
            EXPECT_EQ(progress->openStages, 0);
            EXPECT_FALSE(object);
        }
        // This one exception is turned into a result code, while any other passes through to the
        // caller.
        EXPECT_EQ(operation(ORX::NewInstance<Watcher>([](int call) {
                      if (call == 2) throw exOperationCanceled();
                  })),
                  kResult_OperationCanceled);
    }
}

TEST_F(SerializerTests, RefusesLongChainsHoweverTheyAreListed)
{
    // Each knot refers to the next. A list in the first makes the reader meet them from the far end.
    const auto chain = [](int inLength, bool inFromFarEnd) {
        // Writes documents by hand, as the chains that are too long could not be saved by the
        // serializer.
        std::ostringstream text;
        text << "<KestraneData Version='3'><Project ObjectRef='1'/>";
        for (int id = 1; id <= inLength; ++id) {
            text << "<Knot ObjectID='" << id << "' ClassID='" << kKnotClassID.AsUTF8String() << "' Version='3'>";
            if (id == 1 && inFromFarEnd) {
                text << "<Others Version='1'>";
                // Lists the knots from the last down to the second. Each one is then read after
                // its successor, so counting nested reads would never see a long chain, and the
                // length itself has to be limited.
                for (int other = inLength; other > 1; --other) text << "<Other Index='0' ObjectRef='" << other << "'/>";
                text << "</Others>";
            }
            if (id < inLength) text << "<Next ObjectRef='" << id + 1 << "'/>";
            text << "</Knot>";
        }
        return text.str() + "</KestraneData>";
    };
    for (const bool fromFarEnd : {false, true}) {
        ORXUnknownRef object;
        // The limit is 1000 knots in a row: 1001 are refused, 1000 load in either order. The
        // 20,000 show that a chain far beyond the limit is also refused in an orderly way.
        ASSERT_EQ(Serializer::LoadFromString(chain(1001, fromFarEnd), kProject, {}, object), kResult_BadObjectData);
        EXPECT_EQ(Serializer::LoadFromString(chain(20'000, fromFarEnd), kProject, {}, object), kResult_BadObjectData);
        ASSERT_EQ(Serializer::LoadFromString(chain(1000, fromFarEnd), kProject, {}, object), 0);

        // What could not be opened again does not replace the old file.
        EXPECT_EQ(Serializer::SaveToFile(object, kProject, path, {}), ORX::kResult_Success);
        // Puts one more knot before the 1000 loaded ones, and the save refuses these 1001 just as
        // loading would.
        second->next = KnotRef(object);
        EXPECT_EQ(Serializer::SaveToFile(second, kProject, path, {}), kResult_BadObjectData);
    }
}

TEST_F(SerializerTests, AnswersWhyItCannotLoad)
{
    const auto knot = [](const std::string& inVersion, const std::string& inContent,
                         const std::string& inClass = kKnotClassID.AsUTF8String()) {
        return "<KestraneData Version=\"3\"><Project ObjectRef=\"1\"/><Knot ObjectID=\"1\" ClassID=\"" + inClass +
               "\" Version=\"" + inVersion + "\">" + inContent + "</Knot></KestraneData>";
    };
    const auto next = [&](const std::string& inVersion, const std::string& inContent) {
        // The content closes the first knot and opens a second one, which is closed by the end tag
        // that knot() adds.
        return knot("3", "<Next ObjectRef=\"2\"/></Knot><Knot ObjectID=\"2\" ClassID=\"" + kKnotClassID.AsUTF8String() +
                             "\" Version=\"" + inVersion + "\">" + inContent);
    };
    // A missing second knot or a value of the wrong kind counts as bad data, in the first knot as
    // well as in one it refers to. Text that is no class ID spoils the whole document, while a
    // valid ID of a class that is not stored is only bad object data. A wrong checksum means bad
    // data, but a missing one means an object that is too old.
    const struct {
        std::string document;
        ORX::Result result;
    } cases[] = {
        {knot("3", "<Name>x</Name>"), 0},
        {knot("1", ""), kResult_ObjectTooOld},
        {knot("3", "<Limit>100</Limit>"), kResult_BadObjectData}, // breaks a contract of the object
        {knot("3", "<Next ObjectRef=\"2\"/>"), kResult_BadObjectData},
        {knot("3", "<Name Version=\"1\"/>"), kResult_BadObjectData},
        {next("3", "<Name>y</Name>"), 0},
        {next("1", ""), kResult_ObjectTooOld},
        {next("3", "<Limit>100</Limit>"), kResult_BadObjectData}, // no knot is loaded without the next one
        {next("3", "<Next ObjectRef=\"3\"/>"), kResult_BadObjectData},
        {next("3", "<Name Version=\"1\"/>"), kResult_BadObjectData},
        {knot("3", "", kProject.c_str()), kResult_BadDocument},
        {knot("3", "", kXMLFileReaderClassID.AsUTF8String()), kResult_BadObjectData},
        {knot("3", "<Data Encoding=\"base64\" Checksum=\"1\">QQ==</Data>"), kResult_BadObjectData},
        {knot("3", "<Data Encoding=\"base64\">QQ==</Data>"), kResult_ObjectTooOld},
        {knot("3", "<Data"), kResult_BadDocument},
        {"<KestraneData Version=\"3\"/>", kResult_BadObjectData},
        {"<KestraneData Version=\"1\"/>", kResult_BadDocumentVersion},
    };
    for (const auto& [document, result] : cases) {
        ORXUnknownRef object;
        EXPECT_EQ(Serializer::LoadFromString(document, kProject, {}, object), result) << document;
        // The object is set exactly when the load succeeds.
        EXPECT_EQ(bool(object), result == 0);
    }

    KnotRef object = first;
    EXPECT_EQ(Serializer::LoadFromFile(path, kProject, {}, object), kResult_NoFileToLoad);
    // Without this refusal, the zero would end the path early for the system, which would then
    // look for another file.
    EXPECT_EQ(Serializer::LoadFromFile(path + u'\0', kProject, {}, object), kResult_InvalidFilePath);
    EXPECT_TRUE(object == first);
    ASSERT_TRUE(ORX::ResultSucceeded(Serializer::SaveToFile(first, kProject, path, {})));
    IXMLFileReaderRef other;
    // The document itself loads, but a Knot does not have the interface asked for.
    EXPECT_EQ(Serializer::LoadFromFile(path, kProject, {}, other), ORX::kResult_NoInterface);
}

TEST_F(SerializerTests, TracesHowLongProjectsTake)
{
    std::ostringstream trace;
    kelcore::debug::SetTraceOutput(&trace);
    kelcore::debug::SetTraceLevel("BE.Serializer.SaveObject", 6);
    Serializer::SaveToFile(first, ImmutableString::CreateStatic("Preset"), path, {});
    // Only saving under the key Project is traced, so a preset leaves nothing.
    EXPECT_EQ(trace.str(), "");
    Serializer::SaveToFile(first, kProject, path, {});
    // Both settings are global and the stream is local to this test, so they are reset before
    // anything can leave the function.
    kelcore::debug::SetTraceLevel("BE.Serializer.SaveObject", 0);
    kelcore::debug::SetTraceOutput(nullptr);

    std::string lines = trace.str();
    // Times and numbers vary from run to run. Turning each digit into 0 keeps their width and lets
    // fixed lines be searched for.
    for (char& c : lines)
        if (c >= '0' && c <= '9') c = '0';
    EXPECT_NE(lines.find("> <BE.Serializer.SaveObject> <0> Begin - Writing project to value map\n"), std::string::npos)
        << lines;
    EXPECT_NE(lines.find("End - Writing project value map to XML file [00:00:00.000000 elapsed]\n"), std::string::npos)
        << lines;
}

TEST_F(SerializerTests, ClassFactoryMakesReadersAndWriters)
{
    RegisterXMLClasses();
    const IXMLFileWriterRef writer(ORX::CreateClassInstanceRef(kXMLFileWriterClassID));
    writer->GetDataWriter()->WriteString(ImmutableString::CreateStatic("Mode"), u"24p & more");
    writer->GetDataWriter()->WriteObjectRef(kProject, first);
    const kelcore::UTF16String other = path + u"2";
    EXPECT_EQ(writer->Write(path), ORX::kResult_Success);
    // A writer can be used again: the first Write does not use up its values, and both files must
    // be equal.
    EXPECT_EQ(writer->Write(other), ORX::kResult_Success);
    EXPECT_EQ(ContentOf(file), ContentOf(other));
    EXPECT_LT(writer->Write((folder / "missing" / "file").u16string()), 0);

    const IXMLFileReaderRef reader(ORX::CreateClassInstanceRef(kXMLFileReaderClassID));
    // Breaks off inside an attribute, after a complete Mode element. The temporary stream closes
    // at the end of the statement, so the text is in the file before it is read.
    std::ofstream(std::filesystem::path(other)) << "<KestraneData Version=\"3\"><Mode>half</Mode><Late ObjectURef=\"";
    EXPECT_EQ(reader->Read(other), kResult_BadDocument);
    // Nothing of the half document may be offered, not even the Mode that was complete.
    EXPECT_FALSE(reader->GetDataReader());
    EXPECT_EQ(reader->Read(path), ORX::kResult_Success);
    const auto values = reader->GetDataReader();
    EXPECT_EQ(reader->Read(other), kResult_BadDocument);
    // A failed read keeps the data of the last one that succeeded.
    EXPECT_EQ(reader->GetDataReader(), values);
    kelcore::UTF16String mode;
    EXPECT_EQ(values->ReadString(ImmutableString::CreateStatic("Mode"), mode), 0);
    EXPECT_EQ(mode, u"24p & more");
    ExpectCopy(KnotRef(values->ReadObjectRef(kProject)));

    std::string text;
    ORXUnknownRef object;
    EXPECT_EQ(IXMLStringWriterRef(ORX::CreateClassInstanceRef(kXMLStringWriterClassID))->Write(first, kProject, text),
              ORX::kResult_Success);
    EXPECT_EQ(IXMLStringReaderRef(ORX::CreateClassInstanceRef(kXMLStringReaderClassID))->Read(text, kProject, object),
              0);
    ExpectCopy(KnotRef(object));
}
