#include "Core/DataReaderImpl.h"

#include <functional>
#include <gtest/gtest.h>

#include "Core/UniqueSerializeableMixin.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using namespace BE::Test;

// Three classes of objects that hold others: plain, with an identity, and with a scope of its own.
template <class Self>
struct Holder : Stored<Self> {
    void Serialize(Archive& ar) override { ar.Items("Parts", "Part", parts); }
    std::vector<ISerializeableRef> parts;
};

constexpr kelcore::utility::Guid kPlainClassID{"7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d01"};
struct Plain final : Holder<Plain> {
    ORX_OBJECT(Plain, StoredObject, Plain)
    ORX_INTERFACE_ID(Plain, "7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d11")
    static constexpr StoredClass kClass{kPlainClassID, "Plain", 1};
};
constexpr kelcore::utility::Guid kUniqueClassID{"7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d02"};
struct Unique final : Holder<Unique>, UniqueSerializeableMixin {
    ORX_BROKERED_OBJECT(Unique, StoredObject, UniqueSerializeableMixin, Unique)
    ORX_INTERFACE_ID(Unique, "7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d12")
    static constexpr StoredClass kClass{kUniqueClassID, "Unique", 1};
};
constexpr kelcore::utility::Guid kScopedClassID{"7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d03"};
struct Scoped final : Holder<Scoped>, IScopedSerializeable {
    ORX_OBJECT(Scoped, StoredObject, IScopedSerializeable, Scoped)
    ORX_INTERFACE_ID(Scoped, "7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2d0d13")
    static constexpr StoredClass kClass{kScopedClassID, "Scoped", 1};
    bool UsesOwnScope(ORX::UInt32) const override { return true; }
};

using PlainRef = ORX::InterfaceRef<Plain>;
using UniqueRef = ORX::InterfaceRef<Unique>;
using ScopedRef = ORX::InterfaceRef<Scoped>;

struct Graphs : testing::Test {
    static void SetUpTestSuite()
    {
        using namespace ORX::ClassFactory;
        RegisterORXClass(kPlainClassID, "kPlainClassID", "Plain", CreateObject<Plain>);
        RegisterORXClass(kUniqueClassID, "kUniqueClassID", "Unique", CreateObject<Unique>);
        RegisterORXClass(kScopedClassID, "kScopedClassID", "Scoped", CreateObject<Scoped>);
    }
    static PlainRef Holding(std::vector<ISerializeableRef> inParts)
    {
        const PlainRef plain = ORX::NewInstance<Plain>();
        plain->parts = std::move(inParts);
        return plain;
    }
};

TEST_F(Graphs, NumberTheObjectsOfAScopeByThemselves)
{
    const ScopedRef scoped = ORX::NewInstance<Scoped>();
    const PlainRef shared = Holding({});
    scoped->parts = {Holding({shared}), shared};
    const auto tree = Write(Holding({scoped, shared}));
    EXPECT_EQ(Print(*tree), "Root -> 1\n"
                            "Plain #1 v1\n"
                            "  Parts v1\n"
                            "    [] Part -> 2\n"
                            "    [] Part -> 3\n"
                            "Scoped #2 v1\n"
                            "  Parts v1\n"
                            "    [] Part -> 1\n"
                            "    [] Part -> 2\n"
                            "  [] Plain #1 v1\n"
                            "  []   Parts v1\n"
                            "  []     [] Part -> 2\n"
                            "  [] Plain #2 v1\n"
                            "Plain #3 v1\n");

    const PlainRef copy(Read(*tree));
    const ScopedRef copiedScope(copy->parts[0]);
    EXPECT_TRUE(PlainRef(copiedScope->parts[0])->parts[0] == copiedScope->parts[1]);
    EXPECT_FALSE(copy->parts[1] == copiedScope->parts[1]);
}

TEST_F(Graphs, HandOutTheLivingUniqueObjectsOfATreeThatWasJustWritten)
{
    const UniqueRef unique = ORX::NewInstance<Unique>();
    unique->RegenerateUniqueID();
    ValueTree tree;
    DataWriterImpl(tree).WriteObjectRef(kRootKey, Holding({unique, unique}));
    EXPECT_TRUE(PlainRef(Read(tree))->parts[1] == unique);
}

TEST_F(Graphs, KeepApartWhatHasNoIdentityYet)
{
    const UniqueRef holder = ORX::NewInstance<Unique>();
    holder->parts = {Holding({})};
    const PlainRef copy(Read(*Write(Holding({ORX::NewInstance<Unique>(), holder}))));
    EXPECT_EQ(UniqueRef(copy->parts[0])->parts.size(), 0u);
    EXPECT_EQ(UniqueRef(copy->parts[1])->parts.size(), 1u);
}

TEST_F(Graphs, SurviveTheLossOfAnObjectThatNothingNeeds)
{
    const auto written = Write(Holding({Holding({Holding({})})}));
    ValueTree tree;
    tree.root.AddValue(kRootKey, ObjectRefValue{2}); // the first object is gone
    for (const auto& [key, value] : written->root.GetIndexedValues().subspan(1))
        tree.root.AddIndexedValue(1, key, value);
    EXPECT_EQ(PlainRef(PlainRef(Read(tree))->parts.at(0))->parts.size(), 0u);
}

struct Progress final : IProgress {
    ORX_OBJECT(Progress, IProgress)
public:
    void Begin(ORX::UInt64, ORX::UInt64) override {}
    bool Step(ORX::UInt64 inCount) override { return (steps += inCount) == cancelAt; }
    void End() override {}
    ORX::UInt64 steps = 0, cancelAt = 0;
};

TEST_F(Graphs, StepOncePerObjectAndStopWhenAsked)
{
    const PlainRef object = Holding({Holding({}), Holding({})});
    const ORX::InterfaceRef<Progress> progress = ORX::NewInstance<Progress>();
    ValueTree tree;
    DataWriterImpl(tree, progress).WriteObjectRef(kRootKey, object);
    EXPECT_EQ(progress->steps, 3u);
    DataReaderImpl(tree, progress).ReadObjectRef(kRootKey);
    EXPECT_EQ(progress->steps, 6u);

    progress->cancelAt = 7;
    EXPECT_THROW(DataReaderImpl(tree, progress).ReadObjectRef(kRootKey), exOperationCanceled);
    progress->cancelAt = 8;
    ValueTree other;
    EXPECT_THROW(DataWriterImpl(other, progress).WriteObjectRef(kRootKey, object), exOperationCanceled);
}

TEST_F(Graphs, OfDamagedDocumentsAreRefused)
{
    ValueTree tree;
    CompositeValue& root = tree.root;
    const auto addObject = [&](ORX::UInt32 inID, const kelcore::utility::Guid& inClassID) {
        CompositeValue& record = root.CreateIndexedComposite(Key("Object"), 1);
        record.objectID = inID;
        record.classID = inClassID;
    };
    addObject(1, {});
    addObject(2, kelcore::utility::Guid("7d2f5f4e-0d0a-4b0e-8a58-4f4e1e2dffff"));
    addObject(4000000000, kPlainClassID); // makes no room for all the numbers before it
    root.AddIndexedValue(1, Key("Text"), std::string_view("text"));
    root.AddValue(Key("Text"), std::string_view("text"));
    root.AddValue(Key("Bytes"), MF::BinaryData{1});
    root.CreateComposite(Key("Group")).AddIndexedValue(0, Key("Item"), std::string_view("no object"));
    root.AddValue(Key("WithoutClass"), ObjectRefValue{1});
    root.AddValue(Key("UnknownClass"), ObjectRefValue{2});
    root.AddValue(Key("Far"), ObjectRefValue{4000000000});
    root.AddValue(Key("Beyond"), ObjectRefValue{4000000001});
    root.AddValue(Key("Zero"), ObjectRefValue{0});
    root.AddValue(Key("Nobody"), UniqueObjectRefValue{kPlainClassID});

    DataReaderImpl reader(tree);
    SerializeableValue<ORX::SInt32> number(5);
    MF::BinaryData data;
    std::vector<ISerializeableRef> list;
    const DataReader::Inserter inserter(list);
    struct : DataReader::InSerializerBase {
        void operator()(ORX::UInt32, DataReader&) const override {}
    } part;

    EXPECT_THROW(reader.ReadValue(Key("Bytes"), number), exInvalidDataFormat);
    EXPECT_THROW(reader.ReadValue(Key("Group"), number), exInvalidDataFormat);
    EXPECT_THROW(reader.ReadValueAt(0, number), exObjectNotFound);
    EXPECT_THROW(reader.ReadBinary(Key("Text"), data), exInvalidDataFormat);
    EXPECT_THROW(reader.ReadBase(Key("Text"), false, part), exNestedDataNotFound);
    EXPECT_THROW(reader.ReadBase(Key("Missing"), true, part), exNestedDataNotFound);
    EXPECT_THROW(reader.GetNestedReader(Key("Zero")), exNestedDataNotFound);
    EXPECT_THROW(reader.GetNestedReader(3), exObjectNotFound);
    EXPECT_THROW(reader.ReadItems(Key("Bytes"), inserter), exNestedDataNotFound);
    EXPECT_THROW(reader.ReadItems(Key("Group"), inserter), exObjectNotFound);
    EXPECT_THROW(reader.ReadIndexedObjectRef(0), exObjectNotFound);
    EXPECT_THROW(reader.ReadObjectRef(Key("WithoutClass")), exClassIDNotFound);
    EXPECT_THROW(reader.ReadObjectRef(Key("UnknownClass")), exClassIDNotFound);
    for (const char* key : {"Text", "Group", "Beyond", "Zero", "Nobody"})
        EXPECT_THROW(reader.ReadObjectRef(ORX::ImmutableString::CreateStatic(key)), exObjectNotFound) << key;
    EXPECT_TRUE(reader.ReadObjectRef(Key("Far")));

    EXPECT_EQ(reader.ReadValue(Key("Missing"), number), kResult_KeyNotFound);
    EXPECT_EQ(reader.ReadValueAt(99, number), kResult_KeyNotFound);
    EXPECT_EQ(number.GetValue(), 5);
    EXPECT_FALSE(reader.ReadObjectRef(Key("Missing")));
    EXPECT_FALSE(reader.ReadBase(Key("Missing"), false, part));
}

// The reader of the tree and the element of the stream.
TEST(NumberTexts, ReadAlikeOnBothRoads)
{
    const struct {
        const char* text;
        std::optional<ORX::ParamRect> rect;
    } cases[] = {
        {"10,20,30,40", ORX::ParamRect{10, 20, 30, 40}},
        {"10,,20,30,40,", ORX::ParamRect{10, 20, 30, 40}},
        {"10,x,-30.9, 40 px,50", ORX::ParamRect{10, 0, -30, 40}},
        {"10,20,30", {}},
        {",10,20,30,40", {}},
    };
    const ORX::ParamRect before{1, 1, 1, 1};
    for (const auto& [text, expected] : cases) {
        ValueTree tree;
        Object element{Key("Element")};
        tree.root.AddValue(Key("Rect"), std::string_view(text));
        element.SetAttribute(Key("Rect"), text);
        ORX::ParamRect read = before, got = before;
        if (expected) {
            EXPECT_EQ(DataReaderImpl(tree).ReadRect(Key("Rect"), read), 0);
            EXPECT_TRUE(element.GetRect(Key("Rect"), got));
        } else {
            EXPECT_THROW(DataReaderImpl(tree).ReadRect(Key("Rect"), read), exInvalidDataFormat) << text;
            EXPECT_THROW(element.GetRect(Key("Rect"), got), exInvalidDataFormat) << text;
        }
        EXPECT_TRUE(read == expected.value_or(before) && got == read) << text;
    }

    ORX::ParamColor color;
    Object element{Key("Element")};
    element.SetAttribute(Key("Color"), "300,128,0");
    element.SetAttribute(Key("Color"), "1,2,3"); // the first one stays
    element.SetAttribute(Key("Empty"), "");
    EXPECT_TRUE(element.GetColor(Key("Color"), color));
    EXPECT_EQ(color.value, 44u + 128 * 256);
    EXPECT_FALSE(element.GetColor(Key("Empty"), color));
}

// Also where the standard time is that of summer, as in Ireland.
TEST(NumberTexts, KeepTheDayOfADate)
{
    for (const char* zone : {"UTC0", "CET-1CEST,M3.5.0,M10.5.0/3", "IST-1GMT0,M10.5.0,M3.5.0/1"}) {
        setenv("TZ", zone, true);
        tzset();
        for (const char* text : {"2009,1,1", "2009,7,1", "2009,12,31"}) {
            Object element{Key("Element")};
            element.SetAttribute(Key("Date"), text);
            ORX::Date date;
            EXPECT_TRUE(element.GetDate(Key("Date"), date));
            ValueTree tree;
            DataWriterImpl writer(tree);
            Archive(writer, 1).Value("Date", date);
            EXPECT_EQ(std::get<std::string_view>(*tree.root.FindValue(Key("Date"))), text) << zone;
        }
    }
    unsetenv("TZ");
    tzset();
}

TEST(Object, ResolvesEntitiesAndKeepsWhatIsNone)
{
    const struct {
        const char *text, *result;
    } cases[] = {
        {"a &lt;b&gt; &amp; c&#10;d&#13;", "a <b> & c\nd\r"},
        {"&quot;x&quot; &apos;y&apos; &amp;lt;", "\"x\" 'y' &lt;"},
        {"&#xE9;&#x1F3AC;&#233;", "\u00e9\U0001F3AC\u00e9"},
        {"AT&T; &nbsp; &; &#0; &#xD800; &#x110000; &#12a; &", "AT&T; &nbsp; &; &#0; &#xD800; &#x110000; &#12a; &"},
        {"&&lt;", "&<"},
    };
    for (const auto& [text, result] : cases) EXPECT_EQ(UnescapeXMLEntities(text), result);
}

TEST(Object, FindsReferencesByNameAndIndex)
{
    const auto list = std::make_shared<Object>(Key("List"));
    for (int i = 0; i < 40; ++i) list->AddReference({Key("Item"), i, false}, std::to_string(i + 100));
    list->AddReference({Key("Item"), 41, false}, "141");
    list->AddReference({Key("Single"), ObjectReference::kNoIndex, false}, "7");
    Object element{Key("Element")};
    element.AddChild(Key("List"), list);

    std::vector<std::string> ids;
    element.GetStringList(Key("List"), Key("Item"), ids);
    ASSERT_EQ(ids.size(), 40u); // ends at the gap
    EXPECT_EQ(ids[39], "139");
    EXPECT_EQ(list->FindChildText(Key("Single"), 0), "7");
    EXPECT_EQ(list->FindChildText(Key("Single"), 1), "");
}

} // namespace
