/*
 * Feeds made-up and damaged project files to the streaming loader and checks results, objects and
 * progress. Knot is registered as a class of its own under an element name the loader knows, so
 * small texts can build any web of references; Describe or a new save then shows what was read.
 * Knots share static records of who is alive and in which order they were completed, and the
 * fixture unties them after each test. Other tests pin the limits on nesting and on chains of
 * references, and the check that tells a file's version from its first bytes.
 */
#include "Project/Loader/ProjectLoader.h"

#include <gtest/gtest.h>

#include <map>
#include <random>
#include <set>

#include "BE/Core/ClassIDs.h"
#include "BE/Core/DocumentResults.h"
#include "Backend/Registration.h"
#include "Core/Node.h"
#include "Core/Serializer.h"
#include "ORX/Registry.h"
#include "Support/Documents.h"
#include "Support/OwnRegistry.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestProgress.h"
#include "kelcore/Contract.h"

namespace {

using namespace BE;
using namespace BE::Test;
using namespace BE::ProjectLoader;
using ORX::ORXUnknownRef;

// Registered for Knot when the suite is set up and written as ClassID by KnotText, which is how
// the loader comes to make Knots.
constexpr kelcore::utility::Guid kKnotClassID{"0b7c2c52-5a53-4d0e-9f0c-3a1d6e2f4c01"};

// A node that refers to others in any way. It stands in the place of a class with a list.
class Knot final : public NodeWithNoChildren, public Stored<Knot> {
    ORX_OBJECT(Knot, NodeWithNoChildren, StoredObject, Knot)
    ORX_INTERFACE_ID(Knot, "0b7c2c52-5a53-4d0e-9f0c-3a1d6e2f4c11")
    static constexpr StoredClass kClass{kKnotClassID, "MasterClip", 1};

    // The set holds plain pointers and keeps nobody alive. A test can tell from it whether a
    // failed load left objects behind.
    Knot() : NodeWithNoChildren("Knot") { sLiving.insert(this); }
    ~Knot() override { sLiving.erase(this); }

    void Serialize(Archive& ar) override
    {
        // The part of the base class goes first; the properties set in MakeSample are stored by
        // it.
        SerializePart(ar);
        ar.Value("Name", name);
        ar.Value("Data", data);
        ar.Ref("Next", next);
        ar.Items("Clips", "Clip", others);
        // Runs once the object has been read. A failed requirement here ends the load with
        // kResult_BadObjectData, and the names gathered in sResolved show the order of completion.
        ar.AfterRead([this] {
            KEL_REQUIRE(name != "illegal");
            sResolved += name;
        });
    }

    // Made-up files have rings.
    static void UntieAll()
    {
        // The references keep every knot alive until the loop is done. Cutting links while walking
        // the set itself would destroy knots, whose destructors erase entries from that set.
        const std::vector<ORX::InterfaceRef<Knot>> all(sLiving.begin(), sLiving.end());
        for (const auto& knot : all) knot->next = nullptr, knot->others.clear();
    }

    std::string name;
    MF::BinaryData data;
    ORX::InterfaceRef<Knot> next;
    // May hold nulls: an entry whose target is missing keeps its place in the list.
    std::vector<ORX::InterfaceRef<Knot>> others;
    static inline std::set<Knot*> sLiving;
    static inline std::string sResolved;
};
using KnotRef = ORX::InterfaceRef<Knot>;

std::string KnotText(const std::string& inID, const std::string& inContent)
{
    // The content goes in as it is, without escaping, so that a case can bring broken markup.
    return "<MasterClip ObjectID=\"" + inID + "\" ClassID=\"" + kKnotClassID.AsUTF8String() + "\" Version=\"1\">" +
           inContent + "</MasterClip>";
}

std::string Document(const std::string& inObjects)
{
    // The project refers to object 1, so a load returns the knot with that ID, wherever it stands.
    return "<KestraneData Version=\"3\"><Project ObjectRef=\"1\"/>" + inObjects + "</KestraneData>";
}

ORX::Result LoadText(const std::string& inText, ORXUnknownRef& outObject, std::size_t inBlockSize = 4096,
                     const IProgressRef& inProgress = {})
{
    std::istringstream stream(inText);
    // A small block size moves the ends of the blocks into the middle of tags, names and
    // characters.
    return Load({.stream = stream, .size = inText.size(), .blockSize = inBlockSize}, inProgress, outObject);
}

std::string Save(const ORXUnknownRef& inObject)
{
    std::string text;
    // A failed save is reported here, so callers need to compare only the text.
    EXPECT_EQ(Serializer::SaveToString(inObject, Key("Project"), {}, text), ORX::kResult_Success);
    return text;
}

// The names of a knot, of its next one behind ">", and of its list in brackets.
std::string Describe(const KnotRef& inKnot)
{
    // Looks no further than the direct neighbours, so a ring does no harm. The "-" for no knot is
    // also how the table of cases marks a failed load.
    if (!inKnot) return "-";
    std::string text = inKnot->name;
    if (inKnot->next) text += ">" + inKnot->next->name;
    for (const KnotRef& other : inKnot->others) text += "[" + (other ? other->name : "-") + "]";
    return text;
}

struct StreamedProjects : testing::Test {
    static void SetUpTestSuite()
    {
        RegisterClasses();
        ORX::ClassFactory::RegisterORXClass(kKnotClassID, "kKnotClassID", "Knot",
                                            ORX::ClassFactory::CreateObject<Knot>);
    }
    // Knots in a ring hold each other, so without this they would outlive the test and still be
    // counted in the next one.
    ~StreamedProjects() override { Knot::UntieAll(); }

    // Some of everything that the writer makes.
    static std::string MakeSample(std::size_t inDataSize = 100)
    {
        const KnotRef first = ORX::NewInstance<Knot>(), second = ORX::NewInstance<Knot>(),
                      third = ORX::NewInstance<Knot>();
        // Holds white space at both ends, the characters that markup must escape, and characters
        // of several bytes, which small blocks cut apart.
        first->name = "\ta\t&<>\r\n \u00e9\U0001F3AC ";
        first->data.assign(inDataSize, 7);
        first->next = second;
        // The second knot is referred to twice, as next and in the list, and must still come back
        // as one object.
        first->others = {third, second};
        const IPropertiesRef map(ORX::CreateClassInstanceRef(kPropertyMapClassID));
        // The keys here and below are words that the format uses itself, so data and structure
        // could be mistaken for each other.
        map->SetValue(Key("Properties"), SerializeableValue<int>(1), true);
        map->SetBinary(Key("Version"), {1, 2}, true);
        second->SetValue(Key("Version"), SerializeableValue<int>(2), true);
        second->SetValue(Key("Properties"), SerializeableValue<kelcore::UTF16String>(u"\t"), true);
        third->SetObject(Key("Properties"), map, true);
        second->name = "second";
        third->name = "third";
        return Save(first);
    }
};

TEST_F(StreamedProjects, ComeBackWholeWhereverTheBlocksEnd)
{
    const std::string saved = MakeSample();
    std::string text = saved;
    // None of this may leave a trace in the result. The comment holds a tag and a lone dash, and
    // the CDATA part ends in three brackets, which are near misses of the real ends.
    text.insert(text.find("<Project"), "<!-- <a> - --><![CDATA[</b>]]]><!DOCTYPE c><?d e?>");
    for (std::size_t blockSize = 1; blockSize <= 64; ++blockSize) {
        ORXUnknownRef object;
        ASSERT_EQ(LoadText(text, object, blockSize), 0) << blockSize;
        ASSERT_EQ(Save(object), saved) << blockSize;
    }
}

TEST_F(StreamedProjects, ThatAreCutOffAreNeverLoaded)
{
    const std::string text = MakeSample();
    // The longest text tried lacks just the final ">", so even a document complete but for that
    // must fail.
    for (std::size_t size = 0; size <= text.rfind('>'); ++size) {
        ORXUnknownRef object;
        ASSERT_EQ(LoadText(text.substr(0, size), object), kResult_LoadFailed) << size;
        ASSERT_FALSE(object);
    }
    // The failed loads must have released each knot they had made by then.
    EXPECT_TRUE(Knot::sLiving.empty());
}

TEST_F(StreamedProjects, ThatAreSpoiltAtRandomGiveAResult)
{
    // The zero byte is added as a character, because a literal would end at it. With three bytes
    // of data instead of a hundred, more of the changes hit the markup.
    const std::string sample = MakeSample(3), bytes = std::string("<>/\"'=&!-[? 0123") + '\0' + '\xFF';
    std::mt19937 random(14);
    for (int round = 0; round < 3000; ++round) {
        std::string text = sample;
        // Three erasures take 117 bytes at most, far less than the sample, so the text cannot
        // become empty and the remainders stay defined.
        for (auto changes = 1 + random() % 3; changes > 0; --changes) {
            const std::size_t at = random() % text.size(), id = text.find("Ref=\"", at);
            switch (random() % 4) {
            case 0: text[at] = bytes[random() % bytes.size()]; break;
            case 1: text.erase(at, random() % 40); break;
            case 2: text.insert(at, sample, random() % sample.size(), random() % 200); break;
            default:
                // Changes the first digit of the next reference, which may then lead to another
                // object, back to its own or nowhere.
                if (id != text.npos && id + 5 < text.size()) text[id + 5] = char('0' + random() % 5);
            }
        }
        ORXUnknownRef object;
        const ORX::Result result = LoadText(text, object, 1 + random() % 300);
        // Whatever the damage, there is an object exactly when the result is 0.
        ASSERT_EQ(bool(object), result == 0) << text;
        // Changed references can close rings, which would otherwise pile up over the 3000 rounds.
        Knot::UntieAll();
    }
}

TEST_F(StreamedProjects, AreReadByTheRulesOfTheirMarkup)
{
    const auto named = [](const std::string& id, const std::string& name) {
        return KnotText(id, "<Name>" + name + "</Name>");
    };
    // Takes the index as text, so that a case can give one that is no number.
    const auto item = [](const char* index, const char* id) {
        return std::string("<Clip Index=\"") + index + "\" ObjectRef=\"" + id + "\"/>";
    };
    const auto listing = [&](const std::string& items) {
        return KnotText("1", "<Clips Version=\"1\">" + items + "</Clips>") + named("2", "b") + named("3", "c");
    };
    // Four elements lie around the innermost ones: the document, the knot, Node and Properties.
    // With 996 more, 1000 are open at once, which still loads; 997 are one too many.
    const auto nested = [](int depth) {
        std::string text;
        for (int i = 0; i < depth; ++i) text = "<P Version=\"1\">" + text + "</P>";
        return "<Node Version=\"1\"><Properties Version=\"1\">" + text + "</Properties></Node><Name>deep</Name>";
    };
    const std::string toTwo = "<Name>a</Name><Next ObjectRef=\"2\"/>", failed = "-";
    // Line breaks in text vanish, tabs stay. CDATA is dropped, and a comment with "--" inside does
    // not end at the next "-->", which is why the z is missing in "abcd". Text goes on into a
    // nested element and stops at that one's end: "ab" without the c. The first of two elements
    // with one name counts, and so does the first of two objects with one ID, even when its class
    // is unknown. "02" is not the same ID as "2".
    const std::pair<std::string, std::string> cases[] = {
        {named("1", "a > b\r\n\tc"), "a > b\tc"},
        {named("1", "a<!-- x -->b<![CDATA[x]]>c<!-- x -- y -->z<!---->d"), "abcd"},
        {KnotText("1", "<Name\n\tx='>/'>a</Name\n><Name>second</Name>"), "a"},
        {KnotText("1", "<Name>a<B>b</B>c<Next ObjectRef=\"1\"/></Name>"), "ab"},
        {KnotText("1", "<New Version=\"1\"><A>x</A><Name>inner</Name></New><Name>a</Name>"), "a"},
        {KnotText("1", "<Name>a</Name><Next\tObjectRef = '2' />") + named("2", "b"), "a>b"},
        {KnotText("1", toTwo), "a"},
        {KnotText("1", toTwo) + named("02", "b"), "a"},
        {KnotText("1", toTwo) + named("2", "b") + named("2", "c"), "a>b"},
        {named("2", "b") + KnotText("1", toTwo) + named("2", "c"), "a>b"},
        {KnotText("1", toTwo) + "<Media ObjectID=\"2\" ClassID=\"unknown\" Version=\"1\"></Media>" + named("2", "b"),
         "a"},
        {KnotText("1", "<Next ObjectRef=\"4000000000\"/>") + named("4000000000", "b"), ">b"},
        {listing(item("2", "2") + item("x", "3") + item("1", "9")), "[c][-][b]"},
        {listing(item("0", "2") + item("0", "3")), "[b][c]"},
        {listing(item("2000000000", "2") + item("0", "3")), "[c][b]"},
        {KnotText("1", nested(996)), "deep"},
        {KnotText("1", nested(997)), failed},
        {KnotText("1", "<Name>a</Nome>"), failed},
        {KnotText("1", "<Clips Version=\"1\">"), failed},
        {KnotText("1", "<<Name>a</Name>"), failed},
        {named("2", "b"), failed},
    };
    // Lists are ordered by index, not by place: "x" counts as 0, so 2, x, 1 become x, 1, 2, or
    // "[c][-][b]", where 9 does not exist. Equal indices keep the order of the file, and a huge
    // index leaves no gap. A reference to a missing object is just null, unless it is the one to
    // the root.
    for (const auto& [objects, expected] : cases) {
        ORXUnknownRef object;
        EXPECT_EQ(LoadText(Document(objects), object), expected == failed ? kResult_LoadFailed : 0)
            << objects.substr(0, 300);
        EXPECT_EQ(Describe(KnotRef(object)), expected);
    }

    ORXUnknownRef object;
    // The data element must be the outermost one. Broken markup and broken content give different
    // results, and neither leaves an object.
    EXPECT_EQ(LoadText("<Other>" + Document(named("1", "a")) + "</Other>", object), kResult_LoadFailed);
    EXPECT_EQ(LoadText(Document(named("1", "illegal")), object), kResult_BadObjectData);
    EXPECT_FALSE(object);
}

TEST_F(StreamedProjects, ResolveTheirRootLast)
{
    Knot::sResolved.clear();
    ORXUnknownRef object;
    LoadText(
        Document(KnotText("1", "<Name>a</Name>") + KnotText("2", "<Name>b</Name>") + KnotText("3", "<Name>c</Name>")),
        object);
    // Objects 2 and 3 are completed in the order of the file although nothing refers to them; the
    // root is listed first and still comes last.
    EXPECT_EQ(Knot::sResolved, "bca");
}

TEST_F(StreamedProjects, WithLongChainsAreRefusedHoweverTheyAreListed)
{
    const auto load = [](int length, bool isBackwards, bool isRing) {
        std::string objects;
        for (int i = 1; i <= length; ++i) {
            // Without a ring, the last knot refers to an ID that does not exist and so ends the
            // chain. With length 3 backwards, the file lists 3, 2, 1, and 3 refers to 4.
            const int id = isBackwards ? length + 1 - i : i, next = isRing && id == length ? 1 : id + 1;
            objects += KnotText(std::to_string(id), "<Next ObjectRef=\"" + std::to_string(next) + "\"/>");
        }
        ORXUnknownRef object;
        return LoadText(Document(objects), object);
    };
    for (const bool isBackwards : {false, true}) {
        for (const bool isRing : {false, true}) {
            // The limit counts knots: 1000 in a row are fine and 1001 are not, whichever end comes
            // first and whether or not the chain closes.
            EXPECT_EQ(load(1000, isBackwards, isRing), 0);
            EXPECT_EQ(load(1001, isBackwards, isRing), kResult_LoadFailed);
        }
    }
    // Backwards, each knot's target has already been read. A chain this long must come back as a
    // result, not exhaust the stack.
    EXPECT_EQ(load(20'000, true, false), kResult_LoadFailed);
}

// A walk that meets a ring at one place sees little of it, and the next walk may come in at another.
TEST_F(StreamedProjects, CannotHideLongChainsBehindRings)
{
    using Links = std::map<int, std::vector<int>>;
    // Each gate opens on a chain that ends at the back door of the gate before it.
    const auto gates = [](int count) {
        Links links;
        for (int gate = 1000; gate <= 1000 * count; gate += 1000) {
            links[1].push_back(gate);
            // The gate leads to its back door, gate + 1, which leads back to it, and to a chain
            // from gate + 2 to gate + 400.
            links[gate] = {gate + 1, gate + 2};
            links[gate + 1] = {gate};
            for (int id = gate + 2; id < gate + 400; ++id) links[id] = {id + 1};
            // 2400 leads to 1001, from there to 1000 and on down to 1400. Two gates thus make a
            // path of 802 knots, which is allowed, and thirty make one of about twelve thousand.
            links[gate + 400] = {gate == 1000 ? gate + 1 : gate - 999};
        }
        return links;
    };
    // Pages that lead to their neighbours and to the first one, each way through a button.
    const auto disc = [](int pageCount) {
        Links links;
        // A page takes four IDs: itself and its buttons to the first, the previous and the next
        // page. A path that repeats nothing alternates between pages and buttons, so 450 pages
        // give 900 knots at most, though the file has 1800.
        for (int page = 1; page < 4 * pageCount; page += 4) {
            links[page] = {page + 1, page + 2, page + 3};
            links[page + 1] = {1};
            links[page + 2] = {std::max(page - 4, 1)};
            // For the last page, 1797, this is 1801 % 1800 = 1, back to the first; smaller numbers
            // are unchanged.
            links[page + 3] = {(page + 4) % (4 * pageCount)};
        }
        return links;
    };
    // One chain, of which the walk takes every hundredth first, and then the pieces between them.
    const auto shortCuts = [](int length) {
        Links links;
        // 1 leads to 101, then 201 and so on, while 2 leads to 3. The loop below adds the way from
        // 1 to 2, so the whole chain 1, 2, 3 ... 12,000 exists as well.
        for (int id = 1; id < length; ++id) links[id] = {id % 100 == 1 ? id + 100 : id + 1};
        links[length] = {length + 1};
        for (int id = 1; id < length; id += 100) {
            links[id].push_back(id + 1);
            // The knot behind the end opens each piece again at 2, 102, 202 and so on. Entered
            // there, a piece soon meets a knot already seen and looks short.
            links[length + 1].push_back(id + 1);
        }
        return links;
    };
    const std::tuple<const char*, Links, bool> cases[] = {
        {"two gates", gates(2), true},
        {"thirty gates", gates(30), false},
        {"a disc", disc(450), true},
        {"short cuts", shortCuts(12'000), false},
    };
    for (const auto& [what, links, opens] : cases) {
        std::string objects;
        for (const auto& [id, targets] : links) {
            std::string list;
            for (int index = 0; const int target : targets)
                list +=
                    "<Clip Index=\"" + std::to_string(index++) + "\" ObjectRef=\"" + std::to_string(target) + "\"/>";
            objects +=
                KnotText(std::to_string(id), "<Node Version=\"1\"></Node><Clips Version=\"1\">" + list + "</Clips>");
        }
        ORXUnknownRef streamed, parsed;
        // The streaming loader and the one that parses the whole text must agree on what is too
        // long.
        LoadText(Document(objects), streamed);
        Serializer::LoadFromString(Document(objects), Key("Project"), {}, parsed);
        EXPECT_EQ(bool(streamed), opens) << what;
        EXPECT_EQ(bool(parsed), opens) << what;
        // Saving must also come to an end on a web full of rings.
        if (opens && streamed) Save(streamed);
    }
}

// Writes the calls down as text: "(weight,steps" for a begun stage, a dot for each call of Step
// whatever its count, and ")" for the end. On demand, Step throws instead, as a host's own code
// might.
struct Recorder final : IProgress {
    ORX_OBJECT(Recorder, IProgress)
public:
    void Begin(ORX::UInt64 inWeight, ORX::UInt64 inSteps) override
    {
        calls += '(' + std::to_string(inWeight) + ',' + std::to_string(inSteps);
    }
    bool Step(ORX::UInt64) override
    {
        if (isFailing) throw std::domain_error("the host's own");
        calls += '.';
        return false;
    }
    void End() override { calls += ')'; }

    std::string calls;
    bool isFailing = false;
};

TEST_F(StreamedProjects, ReportTheirProgressAndStopWhenAsked)
{
    const TemporaryFolder folder;
    std::string text = MakeSample();
    // Pads the file to 3073 bytes, one more than three times 1024. The line breaks after the last
    // tag must not disturb the load.
    text.resize(3 * 1024 + 1, '\n');
    WriteWholeFile(folder / u"Film", text);

    ORXUnknownRef object;
    // A stop at any of the first four steps fails the load, and each stage that was begun must
    // still be ended.
    for (int step = 1; step <= 4; ++step) {
        const auto progress = ORX::NewInstance<TestProgress>(step);
        EXPECT_EQ(LoadProject(folder / u"Film", progress, object), kResult_LoadFailed);
        EXPECT_EQ(progress->openStages, 0);
    }
    EXPECT_EQ(LoadProject(folder / u"missing", {}, object), kResult_LoadFailed);
    EXPECT_EQ(LoadProject(folder.GetPath(), {}, object), kResult_LoadFailed);
    const auto recorder = ORX::NewInstance<Recorder>();
    recorder->isFailing = true;
    // An exception from the host's progress comes through unchanged, and no object is handed out.
    EXPECT_THROW(LoadProject(folder / u"Film", recorder, object), std::domain_error);
    EXPECT_FALSE(object);

    recorder->isFailing = false;
    recorder->calls.clear();
    EXPECT_EQ(LoadProject(folder / u"Film", recorder, object), 0);
    // The outer stage has four steps, filled by the weights 3 and 1 of the two stages in it.
    // Reading the padded file takes four steps of its own.
    EXPECT_EQ(recorder->calls, "(1,4(3,1(1,4....))(1,1(1,3...)))");
}

TEST_F(StreamedProjects, AreToldFromOldOnesByTheirBeginning)
{
    constexpr ORX::UInt32 kUntouched = 77;
    // The version stays untouched when the beginning is not recognised, and becomes 0 when it is
    // no number. A file of 1023 bytes is too short, a version on an inner element does not count,
    // and behind a thousand spaces the tag ends only at byte 1035, past the first 1024.
    const struct {
        std::string text;
        std::size_t size;
        ORX::UInt32 version;
    } cases[] = {
        {"<Project ObjectID=\"1\" ClassID=\"x\" Version=\"22\">", 1024, 22},
        {"<Project ObjectID=\"1\" Version=\"21\">", 1024, 21},
        {"<Project ObjectID=\"1\" Version=\"new\">", 1024, 0},
        {"<Project ObjectID=\"1\" Version=\"23\">", 1023, kUntouched},
        {"<Project ObjectID=\"1\"><Node Version=\"23\">", 1024, kUntouched},
        {"<Project ObjectID=\"1\" Version=\"23>\"", 1024, kUntouched},
        {'\0' + std::string("<Project ObjectID=\"1\" Version=\"23\">"), 1024, kUntouched},
        {std::string(1000, ' ') + "<Project ObjectID=\"1\" Version=\"23\">", 2000, kUntouched},
    };
    const TemporaryFolder folder;
    for (const auto& [text, size, expected] : cases) {
        WriteWholeFile(folder / u"Film", text + std::string(size - text.size(), ' '));
        ORX::UInt32 version = kUntouched;
        // A version of 21 is reported too, but the answer is true for 22 alone among these cases.
        EXPECT_EQ(SniffProjectVersion(folder / u"Film", version), expected == 22) << text;
        EXPECT_EQ(version, expected) << text;
    }

    WriteWholeFile(folder / u"Film", cases[0].text + std::string(1024, ' '));
    ORX::RegistryKey key;
    key.Create(ORX::GetRegistryBaseKey());
    // The 1 comes first, so that the setting is back at 0 when the test ends.
    for (const ORX::UInt32 isDisabled : {1, 0}) {
        key.SetUInt32Value("DisableNewSerialization", isDisabled);
        ORX::UInt32 version = 0;
        EXPECT_EQ(SniffProjectVersion(folder / u"Film", version), !isDisabled);
        EXPECT_EQ(version, isDisabled ? 0u : 22u);
    }
}

} // namespace
