/*
 * Tests the XML form of a ValueTree in both directions: the exact text that WriteXMLDocument
 * produces, and the tree or result code that ParseXMLString gives back. Most round trips build a
 * tree, write it through Written, compare the text with one framed by InRoot, and parse it again.
 * Older, faulty and hostile documents are spelled out by hand and go to the parser alone.
 */
#include <gtest/gtest.h>

#include <sstream>

#include "BE/Core/DocumentResults.h"
#include "ORX/Hash.h"
#include "Support/TestProgress.h"
#include "XML/XMLParser.h"
#include "XML/XMLWriter.h"

using namespace BE;
using namespace BE::Test;
using ORX::ImmutableString;
using kelcore::utility::Guid;

namespace {

ImmutableString Key(std::string_view inText) { return ImmutableString::CreateDynamic(inText); }

std::string Written(const ValueTree& inTree)
{
    std::ostringstream text;
    StreamDataSink sink(text);
    // A failed write is reported here, but the text so far is still returned, so the caller's own
    // comparison will fail too.
    EXPECT_EQ(WriteXMLDocument({sink, {}}, inTree), ORX::kResult_Success);
    return text.str();
}

// Puts the elements in the frame that the writer gives every document. For a comparison with
// written text, each line must bring its own tab and line break.
std::string InRoot(std::string_view inElements)
{
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<KestraneData Version=\"3\">\n" + std::string(inElements) +
           "</KestraneData>\n";
}

std::string TextOf(const ValueTree& inTree, std::string_view inKey)
{
    const StoredValue* const value = inTree.root.FindValue(Key(inKey));
    // A value that is not text makes std::get throw, so a wrong kind is not mistaken for a missing
    // one. The copy into a string lets the result outlive the tree.
    return value ? std::string(std::get<std::string_view>(*value)) : "no value";
}

constexpr Guid kClassID{"aaaaaaaa-0000-0000-0000-000000000001"}, kUniqueID{"bbbbbbbb-0000-0000-0000-000000000002"};

} // namespace

TEST(Document, HoldsEveryKindOfValueAndReadsBack)
{
    ValueTree tree;
    // The key is used twice, first for a reference to object 1 and then for the object itself,
    // which gives two Project elements in the document.
    tree.root.AddValue(Key("Project"), ObjectRefValue{1});
    CompositeValue& object = tree.root.CreateIndexedComposite(Key("Project"), 1);
    object.objectID = 1;
    object.classID = kClassID;
    object.version = 12;
    object.AddValue(Key("Name"), std::string_view("Holiday"));
    // An empty text is written as an empty element, but the empty data two lines below leaves no
    // element at all.
    object.AddValue(Key("Comment"), std::string_view());
    object.AddValue(Key("Settings"), std::span<const ORX::UInt8>(reinterpret_cast<const ORX::UInt8*>("A"), 1));
    object.AddValue(Key("NoSettings"), std::span<const ORX::UInt8>());
    object.AddValue(Key("Media"), UniqueObjectRefValue{kUniqueID});
    CompositeValue& items = object.CreateComposite(Key("Items"));
    // The object refers to itself. That is harmless in the tree, as a reference holds only the
    // number.
    items.AddIndexedValue(0, Key("Item"), ObjectRefValue{1});
    items.AddIndexedValue(1, Key("Item"), UniqueObjectRefValue{kUniqueID});
    items.CreateIndexedComposite(Key("Item"), 2);
    // This composite is not placed under the root. The writer finds it through uniqueObjects and
    // writes it after the root's own values.
    CompositeValue& media = tree.CreateComposite();
    media.classID = kClassID;
    media.uniqueID = kUniqueID;
    tree.uniqueObjects[kUniqueID] = {&media, Key("Media"), {}};

    // The data is the single byte 0x41, so the table is read at 0x41 ^ 0xFF = 0xBE. The OR sets
    // the upper 24 bits, so only the low byte of the entry can make a difference.
    const std::string checksum = std::to_string(0xFFFFFF00 | ORX::CRCHashValue::sCRCTable['A' ^ 0xFF]);
    const std::string expected = InRoot(
        "\t<Project ObjectRef=\"1\"/>\n"
        "\t<Project ObjectID=\"1\" ClassID=\"aaaaaaaa-0000-0000-0000-000000000001\" Version=\"12\">\n"
        "\t\t<Name>Holiday</Name>\n"
        "\t\t<Comment></Comment>\n"
        "\t\t<Settings Encoding=\"base64\" Checksum=\"" +
        checksum +
        "\">QQ==</Settings>\n"
        "\t\t<Media ObjectURef=\"bbbbbbbb-0000-0000-0000-000000000002\"/>\n"
        "\t\t<Items Version=\"1\">\n"
        "\t\t\t<Item Index=\"0\" ObjectRef=\"1\"/>\n"
        "\t\t\t<Item Index=\"1\" ObjectURef=\"bbbbbbbb-0000-0000-0000-000000000002\"/>\n"
        "\t\t\t<Item Version=\"1\" Index=\"2\">\n"
        "\t\t\t</Item>\n"
        "\t\t</Items>\n"
        "\t</Project>\n"
        "\t<Media ObjectUID=\"bbbbbbbb-0000-0000-0000-000000000002\" ClassID=\"aaaaaaaa-0000-0000-0000-000000000001\" "
        "Version=\"1\" Index=\"4294967295\">\n"
        "\t</Media>\n");
    EXPECT_EQ(Written(tree), expected);
    EXPECT_EQ(Written(ValueTree()), InRoot(""));

    // What was read is the same again, with the unique object listed among the others.
    ValueTree copy;
    ASSERT_EQ(ParseXMLString(expected, copy), ORX::kResult_Success);
    // One is the project and the other the unique object, which the parser lists under the root as
    // well as in the map. Both places must point to the same composite.
    EXPECT_EQ(copy.root.GetIndexedValues().size(), 2u);
    ASSERT_EQ(copy.uniqueObjects.size(), 1u);
    EXPECT_EQ(std::get<const CompositeValue*>(*copy.root.GetIndexedValue(1)), copy.uniqueObjects[kUniqueID].value);
    // Takes over only the project's two values, leaving out the unique object that the root now
    // also lists, and gets that one through the map alone. The tree points to composites of the
    // copy, which must therefore outlive it.
    ValueTree project;
    project.root.AddValue(Key("Project"), *copy.root.FindValue(Key("Project")));
    project.root.AddIndexedValue(1, Key("Project"), *copy.root.GetIndexedValue(0));
    project.uniqueObjects = copy.uniqueObjects;
    EXPECT_EQ(Written(project), expected);
}

TEST(Document, KeepsTextsThatXMLCanHold)
{
    // Line breaks are written as character references, because an XML parser would turn a plain CR
    // LF or CR into LF. Characters that XML 1.0 forbids become U+FFFD, so those texts do not come
    // back as they were. The neighbours U+FFFC and U+FF5E and the character 0x7F must stay. The
    // text with a zero in it is given its length of 8, as it would otherwise end after "end".
    const struct {
        std::string text, written, read;
    } cases[] = {
        {"a & b < c > d", "a &amp; b &lt; c &gt; d", "a & b < c > d"},
        {"one\r\ntwo\rthree\n", "one&#13;&#10;two&#13;three&#10;", "one\r\ntwo\rthree\n"},
        {" \t\"it's\" ", " \t\"it's\" ", " \t\"it's\" "},
        {"&amp;]]>", "&amp;amp;]]&gt;", "&amp;]]>"},
        {"\x01 \x1F\x7F", "\uFFFD \uFFFD\x7F", "\uFFFD \uFFFD\x7F"},
        {"\uFFFC\uFFFD\uFFFE\uFFFF\uFF5E", "\uFFFC\uFFFD\uFFFD\uFFFD\uFF5E", "\uFFFC\uFFFD\uFFFD\uFFFD\uFF5E"},
        {"grün 漢字 \U0001F600", "grün 漢字 \U0001F600", "grün 漢字 \U0001F600"},
        {std::string("end\0rest", 8), "end\uFFFDrest", "end\uFFFDrest"},
    };
    for (const auto& [text, written, read] : cases) {
        ValueTree tree, copy;
        tree.root.AddValue(Key("Text"), std::string_view(text));
        const std::string document = Written(tree);
        EXPECT_EQ(document, InRoot("\t<Text>" + written + "</Text>\n"));
        EXPECT_EQ(ParseXMLString(document, copy), ORX::kResult_Success);
        EXPECT_EQ(TextOf(copy, "Text"), read);
    }
}

// The parser hands out long texts in pieces, and may cut one between the halves of a character.
TEST(Document, JoinsLongTexts)
{
    std::string text;
    // Every seventh character has one byte and the others have four, so the pattern repeats every
    // 25 bytes. Cuts at regular distances thus fall at changing places within a character. The
    // whole text has 1,071,426 bytes.
    for (int i = 0; i < 300'000; ++i) text += i % 7 ? "\U0001F600" : "x";
    ValueTree tree, copy;
    tree.root.AddValue(Key("Text"), std::string_view(text));
    ASSERT_EQ(ParseXMLString(Written(tree), copy), ORX::kResult_Success);
    // Compared without EXPECT_EQ, which would print both texts of a megabyte on failure.
    EXPECT_TRUE(TextOf(copy, "Text") == text);
}

TEST(Document, ReachesTheSinkInFullBlocks)
{
    struct BlockSink : DataSink {
        std::vector<ORX::UInt32> blocks;
        std::size_t blocksThatFit = 100;
        ORX::Result Write(const void*, ORX::UInt32 inLength) override
        {
            // The check comes before the block is counted, so exactly blocksThatFit writes succeed
            // and the next one fails.
            if (blocks.size() == blocksThatFit) return -77;
            blocks.push_back(inLength);
            return 0;
        }
    };
    // The number of bytes around the text. Taking it from the wanted size gives a document of
    // exactly that size.
    const std::size_t frame = InRoot("\t<T></T>\n").size();
    // A block has 131072 bytes. One byte more makes a second block of 1, and exactly twice the
    // size makes two blocks with no empty one after them.
    for (const auto& [size, blocks] : std::map<std::size_t, std::vector<ORX::UInt32>>{
             {131071, {131071}}, {131072, {131072}}, {131073, {131072, 1}}, {262144, {131072, 131072}}}) {
        ValueTree tree;
        const std::string text(size - frame, 'x');
        tree.root.AddValue(Key("T"), std::string_view(text));
        BlockSink sink;
        EXPECT_EQ(WriteXMLDocument({sink, {}}, tree), ORX::kResult_Success);
        EXPECT_EQ(sink.blocks, blocks);

        BlockSink fullSink;
        // With room for one block less, the last write fails, even when it is the only one. The
        // sink's own code must come back unchanged.
        fullSink.blocksThatFit = blocks.size() - 1;
        EXPECT_EQ(WriteXMLDocument({fullSink, {}}, tree), -77);
    }
}

TEST(Document, ReadsOlderForms)
{
    ValueTree tree;
    // The older form has another root element, lower-case attribute names and here a class ID in
    // capitals, which must equal kClassID. Data without content is valid with a checksum of 0 and
    // reads as empty.
    ASSERT_EQ(ParseXMLString("<kestrane.xml.root version=\"2\">"
                             "<Root objectid=\"7\"/><Part version=\"4\"><Name>old</Name></Part>"
                             "<Thing objectid=\"7\" classid=\"AAAAAAAA-0000-0000-0000-000000000001\" version=\"3\"/>"
                             "<Data encoding=\"base64\" Checksum=\"0\"/>"
                             "</kestrane.xml.root>",
                             tree),
              ORX::kResult_Success);
    EXPECT_EQ(std::get<ObjectRefValue>(*tree.root.FindValue(Key("Root"))).objectID, 7u);
    EXPECT_EQ(std::get<const CompositeValue*>(*tree.root.FindValue(Key("Part")))->version, 4u);
    EXPECT_TRUE(std::get<std::span<const ORX::UInt8>>(*tree.root.FindValue(Key("Data"))).empty());
    // An element with an object ID is found among the indexed values although it has no Index,
    // while Root and Part above are found by their keys.
    const CompositeValue& thing = *std::get<const CompositeValue*>(*tree.root.GetIndexedValue(0));
    EXPECT_EQ(thing.objectID, 7u);
    EXPECT_EQ(thing.classID, kClassID);
    EXPECT_EQ(thing.version, 3u);
}

TEST(Document, IsRefusedWhenItIsFaulty)
{
    // Nests 100,000 elements and closes none. The document is bad in any case, but the parser must
    // live to say so at such a depth.
    const std::string manyOpen = [] {
        std::string text;
        for (int i = 0; i < 100'000; ++i) text += "<a Version=\"1\">";
        return text;
    }();
    // The cases also fix which result wins. The name of the root counts before its version, where
    // 1 is too old but 4, newer than what the writer makes, is accepted. An object with ID 1 needs
    // a class ID, yet an ID of 0 passes without one. Text that is not base64 is reported as such
    // even if its checksum is also wrong.
    const struct {
        std::string document;
        ORX::Result result;
    } cases[] = {
        {"", kResult_BadDocument},
        {"no document", kResult_BadDocument},
        {"<Other Version=\"3\"/>", kResult_BadDocument},
        {"<KestraneData/>", kResult_BadDocumentVersion},
        {"<KestraneData Version=\"1\"/>", kResult_BadDocumentVersion},
        {"<KestraneData Version=\"x\"/>", kResult_BadDocumentVersion},
        {"<KestraneData Version=\"4\"/>", ORX::kResult_Success},
        {"<KestraneData Version=\"3\">", kResult_BadDocument},
        {InRoot("<a>&other;</a>"), kResult_BadDocument},
        {InRoot("<a>\x01</a>"), kResult_BadDocument},
        {InRoot("<1a>digit</1a>"), kResult_BadDocument},
        {InRoot("<a><b/></a>"), kResult_BadDocument},
        {InRoot("<a ObjectRef=\"1\"><b/></a>"), kResult_BadDocument},
        {InRoot("<a ObjectRef=\"0\"/>"), kResult_BadDocument},
        {InRoot("<a ObjectRef=\"99999999999999999999999\"/>"), kResult_BadDocument},
        {InRoot("<a ObjectURef=\"short\"/>"), kResult_BadDocument},
        {InRoot("<a ObjectURef=\"bbbbbbbb-0000-0000-0000-00000000000x\"/>"), kResult_BadDocument},
        {InRoot("<a ObjectID=\"1\" Version=\"1\"/>"), kResult_BadDocument},
        {InRoot("<a ObjectID=\"0\" Version=\"1\"/>"), ORX::kResult_Success},
        {InRoot("<a Encoding=\"hex\" Checksum=\"1\">00</a>"), kResult_NotBase64},
        {InRoot("<a Encoding=\"base64\">QQ==</a>"), kResult_NoChecksum},
        {InRoot("<a Encoding=\"base64\" Checksum=\"1\">QQ==</a>"), kResult_WrongChecksum},
        {InRoot("<a Encoding=\"base64\" Checksum=\"1\">Q*==</a>"), kResult_NotBase64},
        {InRoot(manyOpen), kResult_BadDocument},
    };
    for (const auto& [document, result] : cases) {
        ValueTree tree;
        // The message is cut, as one of the documents has 1.5 million characters.
        EXPECT_EQ(ParseXMLString(document, tree), result) << document.substr(0, 200);
    }
}

// The parser compares each attribute with all before it.
TEST(Document, HasNoEndlessTagsButMayHaveLongTexts)
{
    std::string attributes;
    // Each value is a ">", so a search for the end of the tag must heed the quotes. If 20,000
    // attributes reached the parser in one tag, it would make about 200 million comparisons.
    for (int i = 0; i < 20'000; ++i) attributes += " a" + std::to_string(i) + "=\">\"";
    // The same characters are refused inside a tag but allowed as text or in a comment. The lone
    // quotes before them, one within other quotes and one in a comment, must not be taken for the
    // start of an attribute value.
    const std::pair<std::string, ORX::Result> cases[] = {
        {"<a" + attributes + "/>", kResult_BadDocument},
        {"<a b='\"'>" + attributes + "</a>", ORX::kResult_Success},
        {"<!--'" + attributes + "-->", ORX::kResult_Success},
    };
    for (const auto& [elements, result] : cases) {
        ValueTree tree;
        EXPECT_EQ(ParseXMLString(InRoot(elements), tree), result) << elements.substr(0, 20);
    }
}

TEST(Document, LoadsNoOtherFileAndExpandsNoEntities)
{
    const auto parse = [](const std::string& inDeclaration, const std::string& inText) {
        ValueTree tree;
        const ORX::Result result =
            ParseXMLString("<!DOCTYPE KestraneData " + inDeclaration + "><KestraneData Version=\"3\"><a>" + inText +
                               "</a></KestraneData>",
                           tree);
        // Any failure counts as refused, whatever its code.
        return ORX::ResultSucceeded(result) ? TextOf(tree, "a") : "refused";
    };
    // The file does not exist, so success here and in the next case shows that a missing external
    // declaration does not stop the reading. Declaring an entity is not refused by itself, but
    // using one is.
    EXPECT_EQ(parse("SYSTEM \"file:///no/such/file.dtd\"", "text"), "text");
    EXPECT_EQ(parse("[<!ENTITY % more SYSTEM \"file:///no/such/file.dtd\"> %more;]", "text"), "text");
    EXPECT_EQ(parse("[<!ENTITY host SYSTEM \"file:///etc/hostname\">]", "&host;"), "refused");
    // Full expansion would give only 16 letters, so it is refused for being an entity and not for
    // its size.
    EXPECT_EQ(parse("[<!ENTITY a \"aaaa\"><!ENTITY b \"&a;&a;&a;&a;\">]", "&b;"), "refused");
}
