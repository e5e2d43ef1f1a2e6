/*
 * Writes small graphs of objects into a ValueTree and reads them back, either directly from the
 * tree or through the StreamLoader, as the test parameter says. Item refers to other objects
 * through an Archive, Foreign implements the storage interfaces by hand, and Box combines values
 * of many types with nested parts, a list and a map. Several tests build or alter the tree between
 * writing and reading, because the two roads differ in what they refuse. The classes are
 * registered for the whole suite first, since reading creates objects by their class ID.
 */
#include "Core/Archive.h"

#include <gtest/gtest.h>

#include "Core/StoredMap.h"
#include "Core/UniqueSerializeableMixin.h"
#include "Core/Unresolved.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using namespace BE::Test;

// The interface that lists and maps refer to, so that Item and Foreign can stand side by side in
// them. Blank does not offer it.
struct INamed : ORX::ORXUnknown {
    ORX_INTERFACE_ID(INamed, "0f0b3c5e-5d2b-4a53-8a53-9b0a3c1d7e01")
    virtual std::string GetName() const = 0;
};
using INamedRef = ORX::InterfaceRef<INamed>;

// The text, and "->" with the name of the object that it refers to.
constexpr kelcore::utility::Guid kItemClassID{"6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c01"};

struct Item final : INamed, Stored<Item> {
    ORX_OBJECT(Item, INamed, StoredObject, Item)
    ORX_INTERFACE_ID(Item, "6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c11")
    static constexpr StoredClass kClass{kItemClassID, "Item", 1};

    explicit Item(std::string inName = {}) : name(std::move(inName)) {}
    void Serialize(Archive& ar) override
    {
        ar.Value("Name", name);
        ar.Ref("Next", next);
        // Put off until reading is done, because next may not be there yet, or may have no name
        // yet, while this object is being read. This holds above all when two items refer to each
        // other. The counter shows that it runs once per object, however many references lead to
        // it.
        ar.AfterRead([this] {
            ++timesRead;
            if (next) nextName = next->GetName();
        });
    }
    std::string GetName() const override { return name; }

    std::string name, nextName;
    INamedRef next;
    int timesRead = 0;
};
using ItemRef = ORX::InterfaceRef<Item>;

// Has an identity of its own, and implements both interfaces by itself, as a host may.
constexpr kelcore::utility::Guid kForeignClassID{"6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c02"};

struct Foreign final : INamed, ISerializeable, IObjectSerializeable, UniqueSerializeableMixin {
    ORX_BROKERED_OBJECT(Foreign, INamed, ISerializeable, IObjectSerializeable, UniqueSerializeableMixin, Foreign)
    ORX_INTERFACE_ID(Foreign, "6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c12")

    std::string GetName() const override { return "foreign"; }
    // Used on the road through the tree, where the reader hands out the object at once.
    // ResolveObjectReferences then has no part in it, so nameBehindItem stays empty.
    void SerializeIn(ORX::UInt32, DataReader& inReader) override
    {
        item = INamedRef(inReader.ReadObjectRef(Key("Item")));
    }
    void SerializeOut(DataWriter& inWriter) const override
    {
        inWriter.WriteObjectRef(Key("Item"), ISerializeableRef(item));
    }
    ORX::UInt32 GetVersion() const override { return 7; }
    kelcore::utility::Guid GetClassID() const override { return kForeignClassID; }
    ORX::ImmutableString GetClassName() const override { return Key("Foreign"); }
    // Used on the road through the stream. The element holds just the ID of the object as text,
    // which is kept until there is a table to look it up in.
    void SerializeInFromObject(const Object& inElement) override { inElement.GetChildText(Key("Item"), mPendingID); }
    void ResolveObjectReferences(ObjectTable& inTable) override
    {
        ORX::ORXUnknownRef object;
        inTable.Find(mPendingID, object);
        item = INamedRef(object);
        // Looks one step further than its own reference: the item found must already have its
        // next. Otherwise "(nothing yet)" would be noted.
        if (const ItemRef stored{item}) nameBehindItem = stored->next ? stored->next->GetName() : "(nothing yet)";
    }

    INamedRef item;
    std::string mPendingID, nameBehindItem;
};
using ForeignRef = ORX::InterfaceRef<Foreign>;

// Has a value of every type, and lists.
constexpr kelcore::utility::Guid kBoxClassID{"6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c03"};
// Has a negative value, so the test notices if an enumeration is stored without its sign.
enum Colour : ORX::SInt32 { kColour_Red = -3 };

struct Box final : Stored<Box> {
    ORX_OBJECT(Box, StoredObject, Box)
    ORX_INTERFACE_ID(Box, "6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c13")
    static constexpr StoredClass kClass{kBoxClassID, "Box", 5, 3};

    // The order of the fields matters: a test fills them from one braced list, so a new field
    // needs its value at the same place there.
    struct Values {
        bool flag = false;
        ORX::UInt8 byte = 0;
        ORX::SInt32 int32 = 0;
        ORX::UInt32 uint32 = 0;
        ORX::SInt64 int64 = 0;
        ORX::UInt64 uint64 = 0;
        float float32 = 0;
        double float64 = 0;
        kelcore::UTF16String text;
        kelcore::UTF8String utf8;
        ORX::ImmutableString name;
        kelcore::utility::Guid guid;
        MF::BinaryData bytes;
        kelmediatypes::TickTime time;
        kelmediatypes::FrameRate rate;
        kelmediatypes::PixelAspectRatio ratio;
        ORX::ParamRect rect;
        ORX::ParamPoint<ORX::SInt32> point;
        ORX::ParamPoint<float> point32;
        ORX::ParamPoint<double> point64;
        ORX::ParamColor color;
        ORX::Date date;
        Colour colour{};
        bool operator==(const Values&) const = default;

        void Serialize(Archive& ar)
        {
            ar.Value("Flag", flag);
            ar.Value("Byte", byte);
            ar.Value("Int32", int32);
            ar.Value("UInt32", uint32);
            ar.Value("Int64", int64);
            ar.Value("UInt64", uint64);
            ar.Value("Float32", float32);
            ar.Value("Float64", float64);
            ar.Value("Text", text);
            ar.Value("UTF8", utf8);
            ar.Value("Name", name);
            ar.Value("Guid", guid);
            ar.Value("Bytes", bytes);
            ar.Value("Time", time);
            ar.Value("Rate", rate);
            ar.Value("Ratio", ratio);
            ar.Value("Rect", rect);
            ar.Value("Point", point);
            ar.Value("Point32", point32);
            ar.Value("Point64", point64);
            ar.Value("Color", color);
            ar.Value("Date", date);
            ar.Value("Colour", colour);
        }
    };

    void Serialize(Archive& ar) override
    {
        // The part is at version 4 and accepts stored forms from 2 on, independently of the class
        // with its 5 and 3.
        Archive part = ar.Part("Base", 4, 2);
        Archive inner = part.Part("Inner", 9);
        innerVersion = inner.Version();
        // Writing can leave out all values, but reading always asks for them. Those that are
        // missing must then stay as they are.
        if (hasValues || ar.IsReading()) values.Serialize(part);
        // Equal to the default 11 the level is not written at all, and a missing level is read as
        // 11.
        ar.ValueOr("Level", level, 11);
        ar.Items("Items", "Item", items);
        SerializeMap(ar, "Map", "Entry", map);
        // Records the length of the list at that moment, to show that the list is filled before
        // this is called.
        ar.AfterRead([this] { itemsAfterRead = items.size(); });
    }

    bool hasValues = true;
    Values values;
    int level = 11;
    ORX::UInt32 innerVersion = 0;
    std::vector<INamedRef> items;
    std::map<ORX::SInt32, INamedRef> map;
    std::size_t itemsAfterRead = 0;
};
using BoxRef = ORX::InterfaceRef<Box>;

constexpr kelcore::utility::Guid kBlankClassID{"6c0f4f0e-0d0a-4b0e-8a58-4f4e1e2d0c04"};

// Can be stored but is not an INamed, which makes it the wrong kind for the lists of Box.
struct Blank final : Stored<Blank> {
    ORX_OBJECT(Blank, StoredObject)
public:
    static constexpr StoredClass kClass{kBlankClassID, "Blank", 1};
    void Serialize(Archive&) override {}
};

// Each test reads what it wrote on both roads.
class Archives : public testing::TestWithParam<bool> {
protected:
    static void SetUpTestSuite()
    {
        using namespace ORX::ClassFactory;
        RegisterORXClass(kItemClassID, "kItemClassID", "Item", CreateObject<Item>);
        RegisterORXClass(kForeignClassID, "kForeignClassID", "Foreign", CreateObject<Foreign>);
        RegisterORXClass(kBoxClassID, "kBoxClassID", "Box", CreateObject<Box>);
        RegisterORXClass(kBlankClassID, "kBlankClassID", "Blank", CreateObject<Blank>);
    }
    static bool IsStreaming() { return GetParam(); }
    static ORX::ORXUnknownRef ReadBack(const ValueTree& inTree)
    {
        return IsStreaming() ? StreamLoader().Read(inTree) : Read(inTree);
    }
    template <class T> static ORX::InterfaceRef<T> Copy(const ORX::InterfaceRef<T>& inObject)
    {
        // The round trip in one step: the tree lives until the reading is done, and the result is
        // asked for the type of the original.
        return ORX::InterfaceRef<T>(ReadBack(*Write(inObject)));
    }
};
INSTANTIATE_TEST_SUITE_P(Roads, Archives, testing::Bool(),
                         [](const auto& info) { return info.param ? "Stream" : "Tree"; });

TEST_P(Archives, BringBackAValueOfEachType)
{
    const BoxRef box = ORX::NewInstance<Box>();
    Box::Values& values = box->values;
    // Several values sit beyond the range of a narrower type: 4000000000 does not fit a signed
    // number of 32 bits, -9000000000 needs 64, and 18000000000000000000 fits 64 bits only without
    // a sign.
    values = {true,
              200,
              -5,
              4000000000u,
              -9000000000,
              18000000000000000000u,
              0.1f,
              0.1,
              u"a <b> & \"c\"\r\n\u00e9\U0001F3AC",
              "caf\u00e9",
              ORX::ImmutableString::CreateStatic("interned"),
              kBoxClassID,
              {0, 255, 7},
              kelmediatypes::TickTime::TicksToTime(-42),
              kelmediatypes::kFrameRate_VideoNTSC,
              {10, 11},
              {1, -2, 3, 4},
              {-5, 6},
              {0.5f, 0.25f},
              {1e6, -0.125},
              {0x00030201},
              {},
              kColour_Red};
    ORX::Date& date = values.date;
    std::tm day{};
    // Years count from 1900 and months from 0, so 109 and 11 mean December 2009. The time of day
    // stays at local midnight, because the text holds the day alone and the copy must compare
    // equal.
    day.tm_year = 109, day.tm_mon = 11, day.tm_mday = 31;
    date.seconds = std::mktime(&day);

    const auto tree = Write(box);
    const std::string text = Print(*tree);
    // Fixes the written form. The float gets enough digits to come back exactly, and the colour
    // 0x00030201 is printed from its lowest byte up, as 1,2,3.
    for (const char* line :
         {"Byte = 200\n", "Float32 = 0.10000000149\n", "Rect = 1,-2,3,4\n", "Point64 = 1e+06,-0.125\n",
          "Color = 1,2,3\n", "Date = 2009,12,31\n", "Time = -42\n", "Ratio = 10,11\n", "Colour = -3\n"})
        EXPECT_NE(text.find(line), std::string::npos) << line << text;

    const BoxRef copy(ReadBack(*tree));
    EXPECT_TRUE(copy->values == values) << Print(*Write(copy));
    EXPECT_EQ(Print(*Write(copy)), text);
}

TEST_P(Archives, LeaveFieldsWithoutAValueAsTheyAre)
{
    ValueTree tree;
    CompositeValue& record = tree.root.CreateIndexedComposite(Key("Box"), 1);
    tree.root.AddValue(kRootKey, ObjectRefValue{1});
    // The record is built by hand, so its ID has to match the reference under the root key. The
    // versions must be acceptable to Box, or the direct road would refuse it.
    record.objectID = 1, record.classID = kBoxClassID, record.version = 5;
    CompositeValue& part = record.CreateComposite(Key("Base"));
    part.version = 4;
    // An older number than the 9 that Box writes, so the test can tell a version that was read
    // from the current one.
    part.CreateComposite(Key("Inner")).version = 6;
    record.AddValue(Key("Level"), std::string_view("7"));

    BoxRef copy(ReadBack(tree));
    EXPECT_TRUE(copy->values == Box::Values());
    EXPECT_EQ(copy->level, 7);
    EXPECT_EQ(copy->innerVersion, IsStreaming() ? 9u : 6u); // the stream has the newest form alone

    copy->hasValues = false;
    // Back to the default, so the next text must not mention the level and the copy must still
    // arrive at 11.
    copy->level = 11;
    EXPECT_EQ(Print(*Write(copy)).find("Level"), std::string::npos);
    EXPECT_EQ(Copy(copy)->level, 11);
}

TEST_P(Archives, KeepTheIdentityOfObjects)
{
    const ItemRef a = ORX::NewInstance<Item>("a"), b = ORX::NewInstance<Item>("b");
    const ForeignRef foreign = ORX::NewInstance<Foreign>();
    foreign->RegenerateUniqueID();
    const BoxRef box = ORX::NewInstance<Box>();
    a->next = b, b->next = a, foreign->item = a;
    // The same objects stand in the list twice, and a and b refer to each other. Reading has to
    // yield one copy of each and not one per reference.
    box->items = {INamedRef(b), INamedRef(foreign), INamedRef(a), INamedRef(b), INamedRef(foreign)};
    box->map = {{-1, INamedRef(a)}, {2, nullptr}, {5, INamedRef(foreign)}};

    const BoxRef copy = Copy(box);
    ASSERT_EQ(copy->items.size(), 5u);
    EXPECT_EQ(copy->itemsAfterRead, 5u);
    const ItemRef copiedA(copy->items[2]), copiedB(copy->items[0]);
    const ForeignRef copiedForeign(copy->items[1]);
    EXPECT_TRUE(copy->items[3] == copiedB && copy->items[4] == copiedForeign);
    // Three entries went in, but the one under 2 has no object and is not kept.
    EXPECT_EQ(copy->map.size(), 2u);
    EXPECT_TRUE(copy->map[-1] == copiedA && copy->map[5] == copiedForeign);
    EXPECT_TRUE(copiedA->next == copiedB);
    EXPECT_TRUE(copiedB->next == copiedA);
    EXPECT_TRUE(copiedForeign->item == copiedA);
    EXPECT_EQ(copiedForeign->GetUniqueID(), foreign->GetUniqueID());
    EXPECT_EQ(copiedA->timesRead, 1);
    EXPECT_EQ(copiedB->timesRead, 1);
    EXPECT_EQ(copiedForeign->nameBehindItem, IsStreaming() ? "b" : ""); // the others are complete when its turn comes
    a->next = b->next = copiedA->next = copiedB->next = nullptr;        // breaks the cycles
}

TEST_P(Archives, MakeAnEmptyEntryOfAnObjectOfAnotherKind)
{
    const BoxRef box = ORX::NewInstance<Box>();
    box->items = {INamedRef(ORX::NewInstance<Item>("a")), INamedRef(ORX::NewInstance<Item>("b"))};
    const auto tree = Write(box);
    // Record 1 is the box itself and 2 the first item. As a Blank it is read without complaint but
    // does not fit the list; its entry stays, empty, so that "b" keeps its place.
    RecordOf(*tree, 2).classID = kBlankClassID;
    const BoxRef copy(ReadBack(*tree));
    ASSERT_EQ(copy->items.size(), 2u);
    EXPECT_FALSE(copy->items[0]);
    EXPECT_EQ(copy->items[1]->GetName(), "b");
}

TEST_P(Archives, RefuseMapsWithATakenKeyOrAMissingObjectWhereTheyCan)
{
    for (const char* key : {"2", "3"}) {
        const BoxRef box = ORX::NewInstance<Box>();
        box->map = {{1, INamedRef(ORX::NewInstance<Item>("a"))}, {2, INamedRef(ORX::NewInstance<Item>("b"))}};
        const auto tree = Write(box);
        const auto* const map = std::get<const CompositeValue*>(*RecordOf(*tree, 1).FindValue(Key("Map")));
        // Adds a third entry with a key and no object. Key 2 is taken already and fails as a
        // duplicate, while key 3 is free and fails for want of its object. The stream drops the
        // entry in both cases and keeps the two good ones.
        const_cast<CompositeValue*>(map)
            ->CreateIndexedComposite(Key("Entry"), 2)
            .AddValue(Key("First"), std::string_view(key));
        if (IsStreaming()) {
            EXPECT_EQ(BoxRef(ReadBack(*tree))->map.size(), 2u);
        } else if (*key == '2') {
            EXPECT_THROW(ReadBack(*tree), exMapInsertionFailure);
        } else {
            EXPECT_THROW(ReadBack(*tree), exObjectNotFound);
        }
    }
}

TEST_P(Archives, RefuseFormsThatAreTooOldWhereTheyOccur)
{
    // Spoils a freshly written box and tries to read it. The second argument is there for its type
    // alone, the exception expected on the direct road; the stream accepts all of these forms.
    const auto refuses = [](auto inSpoil, auto inException) {
        const auto tree = Write(ORX::NewInstance<Box>());
        CompositeValue& box = RecordOf(*tree, 1);
        inSpoil(box, const_cast<CompositeValue&>(*std::get<const CompositeValue*>(*box.FindValue(Key("Base")))));
        if (IsStreaming())
            EXPECT_NO_THROW(ReadBack(*tree));
        else
            EXPECT_THROW(ReadBack(*tree), decltype(inException));
    };
    // One below the oldest form that the class accepts, 3. The next case does the same to the
    // part, whose limit is 2.
    refuses([](CompositeValue& box, CompositeValue&) { box.version = 2; }, exIncomingObjectVersionTooOld({}, 0));
    refuses([](CompositeValue&, CompositeValue& base) { base.version = 1; }, exIncomingObjectVersionTooOld({}, 0));
    refuses(
        [](CompositeValue&, CompositeValue& base) {
            // Empties the part, so that Inner is missing in it. The version is then set back to 4,
            // or the part would be refused for its age and not for the gap.
            base.CopyFrom(ValueTree().root);
            base.version = 4;
        },
        exNestedDataNotFound({}));
}

TEST(Archive, RefusesToReadAReferenceFromTheStreamIntoALocalVariable)
{
    const auto readIntoLocal = [] {
        Unresolved unresolved;
        Object element{Key("Item")};
        // The inner function ends the life of local while unresolved still exists. A reference
        // from the stream is filled in later, when this variable would be gone, so the attempt has
        // to throw instead of keeping its address.
        [&] {
            Archive ar(element, 1, unresolved);
            INamedRef local;
            ar.Ref("Next", local);
        }();
    };
    EXPECT_THROW(readIntoLocal(), kelcore::config::Error);
}

} // namespace
