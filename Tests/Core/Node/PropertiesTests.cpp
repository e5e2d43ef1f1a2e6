/*
 * Checks the properties that nodes keep under keys, from the bare map up to stored documents.
 * Properties works on a PropertyMap alone, PropertyEdits runs undoable actions on a node and notes
 * the messages that reach the document, and StoredProperties saves a Pin as text and loads it
 * again through one of two loaders, chosen by the test parameter. Cue is the object that gets
 * stored, and Describe turns it with all it refers to into a text that can be compared. Objects
 * are created by class ID on loading, so the fixtures that load them register their classes first.
 */
#include <thread>

#include "BE/Core/ICompoundAction.h"
#include "BE/Core/Keys.h"
#include "Core/LoaderTokens.h"
#include "Core/MessagePoolers.h"
#include "Core/PropertyActions.h"
#include "Core/PropertyActionsProxy.h"
#include "Core/PropertyMap.h"
#include "Core/Serializer.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "XML/XMLParser.h"

namespace BE {
namespace {

using ORX::ImmutableString;

const Key kKey("key"), kOther("other");

// A name, a nested record and references to two more of its kind, one of them in a list.
constexpr kelcore::utility::Guid kCueClassID{"3f0c8a51-7f2e-4a0e-9d3b-5c1f6a2b7e01"};
class Cue;
using CueRef = ORX::InterfaceRef<Cue>;

class Cue final : public Stored<Cue> {
    ORX_OBJECT(Cue, StoredObject, Cue)
    ORX_INTERFACE_ID(Cue, "3f0c8a51-7f2e-4a0e-9d3b-5c1f6a2b7e02")
    static constexpr StoredClass kClass{kCueClassID, "Cue", 3};

    explicit Cue(const kelcore::UTF16String& inName = {}) : name(inName) {}
    void Serialize(Archive& ar) override
    {
        // Keeps the version found in the stored data, which lets a test see that it was passed on.
        if (ar.IsReading()) readVersion = ar.StoredVersion();
        ar.Value("Name", name);
        // Writing a cue with this name works and reading it fails, so a test can produce a stored
        // state that cannot be read back.
        KEL_REQUIRE(ar.IsWriting() || name != u"damaged");
        Archive part = ar.Part("Part", 5);
        part.Value("Data", data);
        // The nested record has a version of its own, 5, apart from the 3 of the class. Data built
        // by hand must give the part this version or reading ends here.
        if (part.Version() != 5) throw exIncomingObjectVersionUnsupported("Cue", part.Version());
        ar.Ref("Next", next);
        ar.Items("Cues", "Cue", cues);
    }

    kelcore::UTF16String name;
    MF::BinaryData data;
    CueRef next;
    std::vector<CueRef> cues;
    ORX::UInt32 readVersion = 0;
};

// What the object under a key holds, with all that it refers to.
std::string Describe(const CueRef& inCue)
{
    // The dash stands for a missing cue and ends the recursion: a cue "a" whose next is "b" gives
    // "a(b(-))". Cues that refer to each other in a circle would recurse without end, so tests
    // must not describe such.
    if (!inCue) return "-";
    std::string text =
        ORX::MakeStdString(inCue->name) + BE::Test::Base64Text(inCue->data) + '(' + Describe(inCue->next);
    for (const CueRef& cue : inCue->cues) text += ' ' + Describe(cue);
    return text + ')';
}
std::string DescribeObject(const IPropertiesRef& inProperties, ImmutableString inKey = kKey)
{
    // GetObject reads a stored state into the object that it is given. A fresh cue is therefore
    // passed in through a second reference and described afterwards, which makes this a helper for
    // stored states and not for objects that are held themselves.
    const CueRef cue = ORX::NewInstance<Cue>();
    ORX::ORXUnknownRef object(cue);
    return inProperties->GetObject(inKey, object) ? Describe(cue) : "none";
}

template <class T>
void Set(const IPropertiesRef& inProperties, ImmutableString inKey, const T& inValue, bool inPersistent = true)
{
    inProperties->SetValue(inKey, SerializeableValue<T>(inValue), inPersistent);
}
template <class T>
T Get(const IPropertiesRef& inProperties, ImmutableString inKey, const T& inDefault)
{
    SerializeableValue<T> value(inDefault);
    // A false answer means that the key is missing or holds something that is not an atom. A
    // caller cannot tell the default from an equal stored value, which is why the tests pass
    // defaults such as 17 that are never stored.
    const bool isThere = inProperties->GetValue(inKey, value);
    return isThere ? value.GetValue() : inDefault;
}

void RegisterCue()
{
    // Runs once for Properties and once for each suite of StoredProperties, so registering the
    // same class again has to be harmless.
    ORX::ClassFactory::RegisterORXClass(kCueClassID, "kCueClassID", "Cue", ORX::ClassFactory::CreateObject<Cue>);
}

class Properties : public testing::Test {
protected:
    static void SetUpTestSuite() { RegisterCue(); }
    // Both members refer to one object. The map itself is needed for calls such as
    // CopyPersistentProperties, which take the implementation and not the interface.
    const ORX::InterfaceRef<PropertyMap> mMap = ORX::NewInstance<PropertyMap>();
    const IPropertiesRef mProperties{mMap};
};

TEST_F(Properties, ReadAnAtomAsAnyTypeThatUnderstandsItsText)
{
    EXPECT_EQ(Get(mProperties, kKey, 17), 17);
    Set(mProperties, kKey, true);
    // Replaces the flag by a number: a key is not bound to the type of its first value. Reading
    // goes through the text "42", so a double and a string can be had from it as well.
    Set(mProperties, kKey, 42);
    EXPECT_EQ(Get(mProperties, kKey, 0.0), 42.0);
    EXPECT_EQ(Get(mProperties, kKey, kelcore::UTF16String()), u"42");

    // Derives from the base class directly and is none of the types that the map accepts. SetValue
    // must throw and leave the 42 where it is.
    struct ForeignValue final : SerializeableValueBase {
        ForeignValue() : SerializeableValueBase(14) {}
        void FromText(std::string_view) override {}
        void Assign(const SerializeableValueBase&) override {}
        std::string GetText() const override { return "foreign"; }
        std::unique_ptr<SerializeableValueBase> Clone() const override { return nullptr; }
        ORX::ConstString GetTypeName() const override { return u"foreign"; }
    };
    EXPECT_THROW(mProperties->SetValue(kKey, ForeignValue(), true), exUnrecognizedSerializeableType);
    EXPECT_EQ(Get(mProperties, kKey, 0), 42);

    mProperties->RemoveProperty(kKey);
    // Removing a key that is gone already is no error.
    mProperties->RemoveProperty(kKey);
    EXPECT_EQ(Get(mProperties, kKey, 17), 17);
}

TEST_F(Properties, AnswerOnlyTheirOwnKind)
{
    Set(mProperties, kKey, 1);
    mProperties->SetBinary(kOther, {1, 2}, true);
    std::vector<ORX::UInt8> data;
    ORX::ORXUnknownRef object;
    // Binary data and objects are not converted as atoms are. A key that is taken by another kind
    // answers false, just like a missing one.
    EXPECT_FALSE(mProperties->GetBinary(kKey, data));
    EXPECT_FALSE(mProperties->GetObject(kKey, object));
    EXPECT_EQ(Get(mProperties, kOther, 17), 17);
    EXPECT_TRUE(mProperties->GetBinary(kOther, data));
    EXPECT_EQ(data, (std::vector<ORX::UInt8>{1, 2}));
}

TEST_F(Properties, HoldAnObjectItselfOrItsState)
{
    const CueRef cue = ORX::NewInstance<Cue>(u"a");
    cue->next = ORX::NewInstance<Cue>(u"b");
    mProperties->SetObject(kKey, cue, false);
    // With false the map holds the cue itself, with true it stores the state at this moment,
    // including what the cue refers to. The new name set below is therefore seen through kKey,
    // while kOther still gives "a(b(-))".
    mProperties->SetObject(kOther, cue, true);
    cue->name = u"changed";

    ORX::ORXUnknownRef object;
    EXPECT_TRUE(mProperties->GetObject(kKey, object));
    EXPECT_TRUE(object == cue);
    EXPECT_EQ(DescribeObject(mProperties, kOther), "a(b(-))");

    EXPECT_THROW(mProperties->SetObject(kKey, nullptr, false), kelcore::config::Error);
    EXPECT_THROW(mProperties->SetObject(kKey, ORX::NewInstance<TestNode>(), true), kelcore::config::Error);

    ORX::ORXUnknownRef none;
    // A stored state needs an object to be read into, so an empty reference is refused here,
    // although it was fine for kKey, where the held object is handed out.
    EXPECT_THROW(mProperties->GetObject(kOther, none), kelcore::config::Error);
    // Storing succeeds because Cue checks its name on reading alone. GetObject catches that
    // failure and answers false instead of passing the exception on.
    mProperties->SetObject(kOther, ORX::NewInstance<Cue>(u"damaged"), true);
    EXPECT_EQ(DescribeObject(mProperties, kOther), "none");
}

TEST_F(Properties, AreCopiedInThreeWays)
{
    Set(mProperties, kKey, 1);
    Set(mProperties, kOther, 2, false);

    // The clone takes persistent and other properties alike and is independent from then on: the
    // 10 set below does not reach it.
    const IPropertiesRef clone = mProperties->CloneProperties();
    Set(mProperties, kKey, 10);
    EXPECT_EQ(Get(clone, kKey, 0), 1);
    EXPECT_EQ(Get(clone, kOther, 0), 2);

    const auto other = ORX::NewInstance<PropertyMap>();
    other->CopyPersistentProperties(*mMap);
    EXPECT_EQ(Get(other, kKey, 0), 10);
    EXPECT_EQ(Get(other, kOther, 0), 0);
    // Copying persistent properties does not overwrite: the target has 10 under kKey already and
    // keeps it, though the clone holds 1. CopyAllProperties below does overwrite.
    other->CopyPersistentProperties(*PropertiesImplRef(clone));
    EXPECT_EQ(Get(other, kKey, 0), 10);
    other->CopyAllProperties(*PropertiesImplRef(clone));
    EXPECT_EQ(Get(other, kKey, 0), 1);

    EXPECT_TRUE(mProperties->CopyProperty(clone, kKey));
    EXPECT_FALSE(mProperties->CopyProperty(clone, Key("missing")));
    EXPECT_EQ(Get(mProperties, kKey, 0), 1);
}

TEST_F(Properties, MayBeCopiedEitherWayWhileTheyChange)
{
    std::vector<ORX::InterfaceRef<PropertyMap>> maps; // 65 of them, so two have the same lock
    for (int i = 0; i < 65; ++i) maps.push_back(ORX::NewInstance<PropertyMap>());
    const auto work = [&](std::size_t inFirst, std::size_t inSecond) {
        for (int i = 0; i < 300; ++i) {
            const ImmutableString key = CreateKeyWithIndex(kKey, i % 20);
            for (const auto& map : maps) Set(map, key, i);
            // Copies from the second map into the first, so both are in use at once. One thread
            // does this for 0 and 64 while another does it for 64 and 0; locks taken simply in the
            // order of the arguments could leave each waiting for the other.
            maps[inFirst]->CopyAllProperties(*maps[inSecond]);
            // Source and target are the same map here, so its lock must not be taken twice.
            maps[inFirst]->CopyPersistentProperties(*maps[inFirst]);
            maps[inSecond]->CloneProperties();
            maps[inSecond]->RemoveProperty(key);
        }
    };
    std::thread one(work, 0, 64), another(work, 64, 0), third(work, 0, 1);
    one.join(), another.join(), third.join();
    // Map 5 is never copied to or removed from. The last number that each thread writes under
    // index 19 is 299, since 299 % 20 = 19, so 299 remains whichever thread ends last.
    EXPECT_EQ(Get(maps[5], CreateKeyWithIndex(kKey, 19), 0), 299);
}

// Older files number the parts of an object as if they were objects themselves, and an object may stand in a list.
TEST_F(Properties, TakeWronglyNumberedElementsForWhatTheyAre)
{
    const auto part = std::make_shared<Object>(Key("Part")), cue = std::make_shared<Object>(kKey),
               properties = std::make_shared<Object>(Key("Properties"));
    part->SetAttribute(LoaderToken::kVersion, "5");
    // Gives the part an object ID, and the cue below gets a list index, as if they were an object
    // and a list entry. Reading must pass over both and still find the name and the part.
    part->SetAttribute(LoaderToken::kObjectID, "4294967295");
    cue->SetAttribute(Key("Name"), "a");
    cue->SetAttribute(LoaderToken::kIndex, "4");
    cue->AddChild(Key("Part"), part);
    properties->AddChild(kKey, cue);
    Object element{Key("Node")};
    element.AddChild(Key("Properties"), properties);
    mMap->ReadPropertiesFromObject(element);
    EXPECT_EQ(DescribeObject(mProperties), "a(-)");
}

// The stream does not check texts, but the reader of documents does.
TEST_F(Properties, CanBeReadAgainAfterADamagedText)
{
    const auto properties = std::make_shared<Object>(Key("Properties"));
    // The last byte, E9, opens a sequence of three bytes in UTF-8, but nothing follows it. Written
    // out unchanged it would make the whole document unreadable, so one replacement character
    // takes its place.
    properties->SetAttribute(kKey, "caf\xE9");
    Object element{Key("Node")};
    element.AddChild(Key("Properties"), properties);
    mMap->ReadPropertiesFromObject(element);

    std::string document;
    ValueTree tree;
    Serializer::SaveToString(mMap, kOther, {}, document);
    EXPECT_EQ(ParseXMLString(document, tree), ORX::kResult_Success);
    EXPECT_EQ(Get(mProperties, kKey, kelcore::UTF16String()), u"caf\uFFFD");
}

// A host may save its preferences when the tables of the main thread are gone already.
TEST(PropertyMap, IsStoredByExitHandlers)
{
    // Static, so that the destructor of the local class below can call it without a capture.
    static const auto isStored = [] {
        const auto map = ORX::NewInstance<PropertyMap>();
        map->SetValue(kKey, SerializeableValue<ORX::SInt32>(7), true);
        std::string text;
        return Serializer::SaveToString(map, kOther, {}, text) >= 0 && text.find("<key>7</key>") != std::string::npos;
    };
    struct AtExit {
        // Leaves the process from within the destructor with the verdict as its code: 0 if the map
        // could still be stored.
        ~AtExit() { std::_Exit(isStored() ? 0 : 1); }
    };
    const auto exit = [] {
        static const AtExit sAtExit;
        // Saves once before the exit, so that this thread has already used whatever saving needs.
        // The standard has the thread's own objects destroyed before static ones, so sAtExit then
        // saves without them. Codes 2 and 3 could be seen only if its destructor did not end the
        // process.
        std::exit(isStored() ? 2 : 3);
    };
    EXPECT_EXIT(exit(), testing::ExitedWithCode(0), "");
}

// Hears what becomes of the property changes of a node.
struct PropertyEdits : DocumentTest {
    std::string mHeard;
    const TestNodeRef mNode = ORX::NewInstance<TestNode>();
    const IPropertiesRef mProperties{mNode};
    const IPropertyActionsRef mActions{mNode};

    PropertyEdits()
    {
        // Gathers the single property changes of an execution into one message with a list of
        // subjects.
        AddPooler<VectorMessagePooler<PropertyChangedMessage, PropertiesChangedMessage>>();
        mDocument->Add(mNode);
        mDocument->onChildMessage = [this](const ORX::Message& message) {
            const auto* const changed = ORX::MessageAs<PropertiesChangedMessage>(message);
            if (!changed) return;
            // Each subject adds its key and a space, and the dot closes the message: "key other ."
            // is one message about two keys. A question mark would show that the message names
            // something other than mNode.
            for (const auto& [properties, key] : changed->subjects)
                mHeard += properties == mNode ? key.c_str() : "?", mHeard += ' ';
            mHeard += '.';
        };
    }
};

TEST_F(PropertyEdits, AreUndoneAndAnnounced)
{
    const CueRef cue = ORX::NewInstance<Cue>(u"a");
    const IActionRef set = mActions->CreateSetPropertyAction(kKey, SerializeableValue<int>(5));
    // Takes the state of the cue now. The new name that it gets below must not show up when the
    // action is executed, undone or redone.
    const IActionRef setObject = mActions->CreateSetObjectPropertyAction(kKey, ISerializeableRef(cue));
    const IActionRef clear = mActions->CreateClearPropertyAction(kKey);
    cue->name = u"changed since";
    EXPECT_TRUE(set->GetDataLockFlag() && clear->GetDataLockFlag());
    // Joins both views of the one key: "5none" is an atom and no object, "0a(-)" an object and no
    // atom.
    const auto state = [&] { return std::to_string(Get(mProperties, kKey, 0)) + DescribeObject(mProperties); };
    EXPECT_EQ(state(), "0none");

    // Entry i is the state after i actions. The first action clears a key that is not there, so
    // entries 0 and 1 are equal, yet it counts as a step of its own in undo and redo.
    const std::string states[] = {"0none", "0none", "5none", "0a(-)", "0none"};
    for (const IActionRef& action : {clear, set, setObject, clear}) mDocument->ExecuteAction(action);
    for (int i = 4; i > 0; --i) {
        EXPECT_EQ(state(), states[i]);
        mDocument->Undo();
    }
    EXPECT_EQ(state(), states[0]);
    for (int i = 1; i <= 4; ++i) {
        mDocument->Redo();
        EXPECT_EQ(state(), states[i]);
    }
    // Four executions, four undos and four redos make twelve messages, including those for the
    // clear that changed nothing.
    EXPECT_EQ(mHeard, "key .key .key .key .key .key .key .key .key .key .key .key .");

    mHeard.clear();
    // Both changes run as one action and so arrive in one message, even though kOther had nothing
    // to clear.
    const ICompoundActionRef both = CreateCompoundAction();
    both->AddAction(set);
    both->AddAction(mActions->CreateClearPropertyAction(kOther));
    mDocument->ExecuteAction(IActionRef(both));
    EXPECT_EQ(mHeard, "key other .");
}

TEST_F(PropertyEdits, OfABagOrThroughAProxy)
{
    // This bag is not a node and has no parent. Its actions can be executed by the document all
    // the same, but nobody hears of them.
    const auto bag = ORX::NewInstance<PropertyActions>();
    mDocument->ExecuteAction(bag->CreateSetPropertyAction(kKey, SerializeableValue<int>(5)));
    EXPECT_EQ(Get(bag, kKey, 0), 5);
    EXPECT_EQ(mHeard, "");

    struct Proxy final : PropertyActionsProxy {
        ORX_OBJECT(Proxy, PropertyActionsProxy)
    };
    const auto proxy = ORX::NewInstance<Proxy>();
    // Until SetTarget is called every request goes to an empty reference and throws. An empty
    // target is refused, so a proxy that has a target cannot lose it that way.
    EXPECT_THROW(Get(proxy, kKey, 0), ORX::NullInterfaceException);
    EXPECT_THROW(proxy->CreateClearPropertyAction(kKey), ORX::NullInterfaceException);
    EXPECT_THROW(proxy->SetTarget(nullptr), kelcore::config::Error);
    proxy->SetTarget(mActions);
    mDocument->ExecuteAction(proxy->CreateSetPropertyAction(kKey, SerializeableValue<int>(6)));
    EXPECT_EQ(Get(proxy, kKey, 0), 6);
    // Reads "key" and not "?", so the message names the target and not the proxy through which the
    // action was made.
    EXPECT_EQ(mHeard, "key .");
}

constexpr kelcore::utility::Guid kPinClassID{"3f0c8a51-7f2e-4a0e-9d3b-5c1f6a2b7e03"};

class Pin final : public NodeWithNoChildren, public Stored<Pin> {
    ORX_OBJECT(Pin, NodeWithNoChildren, StoredObject)
public:
    static constexpr StoredClass kClass{kPinClassID, "Pin", 1};
    Pin() : NodeWithNoChildren("Pin") {}
    // Adds nothing of its own to what SerializePart stores.
    void Serialize(Archive& ar) override { SerializePart(ar); }
};

// Each test stores and loads on both roads.
class StoredProperties : public testing::TestWithParam<bool> {
protected:
    static void SetUpTestSuite()
    {
        RegisterCue();
        ORX::ClassFactory::RegisterORXClass(kPinClassID, "kPinClassID", "Pin", ORX::ClassFactory::CreateObject<Pin>);
    }
    static std::string Save(const IPropertiesRef& inNode)
    {
        std::string text;
        EXPECT_EQ(Serializer::SaveToString(inNode, BE::Test::kRootKey, {}, text), ORX::kResult_Success);
        return text;
    }
    static IPropertiesRef Load(const std::string& inText)
    {
        ValueTree tree;
        EXPECT_EQ(ParseXMLString(inText, tree), ORX::kResult_Success) << inText;
        // The parameter picks the road: true sends the parsed tree through the stream loader,
        // false reads it directly. The same expectations hold for both.
        return IPropertiesRef(GetParam() ? BE::Test::StreamLoader().Read(tree) : BE::Test::Read(tree));
    }
};
INSTANTIATE_TEST_SUITE_P(Roads, StoredProperties, testing::Bool(),
                         [](const auto& info) { return info.param ? "Stream" : "Tree"; });

TEST_P(StoredProperties, KeepTheirContentHoweverOftenTheyAreSaved)
{
    // A plain carriage return would be lost, since an XML parser turns it into a line feed or
    // drops it before one. Together with the markup characters it comes back only if it is
    // escaped.
    const CueRef cue = ORX::NewInstance<Cue>(u"a <b> & \"c\"\r\n"), next = ORX::NewInstance<Cue>(u"next"),
                 last = ORX::NewInstance<Cue>(u"last");
    cue->data = {0, 255, 7};
    cue->next = next;
    // The same cues occur several times, in the list and as next, so they are stored once and
    // referred to by number.
    cue->cues = {last, next, last};
    const std::string description = Describe(cue);

    IPropertiesRef node(ORX::NewInstance<Pin>());
    INodePrivateRef(node)->SetNodeID(12);
    Set(node, Key("Text"), kelcore::UTF16String(u"<&amp;>\r"));
    Set(node, Key("Flag"), true);
    // Not persistent, so it is gone after the first round and the default 17 comes back.
    Set(node, kOther, 5, false);
    node->SetBinary(Key("Bytes"), {1, 2, 3}, true);
    node->SetObject(kKey, cue, true);
    // Each round saves what the round before has loaded, so anything that loading drops or alters
    // shows up in the following round at the latest.
    for (int i = 0; i < 3; ++i) {
        node = Load(Save(node));
        EXPECT_EQ(DescribeObject(node), description) << i;
        EXPECT_EQ(Get(node, Key("Text"), kelcore::UTF16String()), u"<&amp;>\r");
        EXPECT_TRUE(Get(node, Key("Flag"), false));
        EXPECT_EQ(Get(node, kOther, 17), 17);
        std::vector<ORX::UInt8> data;
        EXPECT_TRUE(node->GetBinary(Key("Bytes"), data));
        EXPECT_EQ(data, (std::vector<ORX::UInt8>{1, 2, 3}));
        EXPECT_EQ(INodePrivateRef(node)->PeekID(), 12);

        const CueRef read = ORX::NewInstance<Cue>();
        ORX::ORXUnknownRef object(read);
        node->GetObject(kKey, object);
        EXPECT_EQ(read->readVersion, 3u);
    }
}

TEST_P(StoredProperties, KeepReferencesToUniqueObjects)
{
    const CueRef cue = ORX::NewInstance<Cue>(u"a");
    cue->next = ORX::NewInstance<Cue>(u"b");
    const IPropertiesRef node(ORX::NewInstance<Pin>());
    node->SetObject(kKey, cue, true);
    std::string text = Save(node);
    const std::string plain = "<Next ObjectRef=\"1\"/>",
                      unique = "<Next ObjectURef=\"" + kCueClassID.AsUTF8String() + "\"/>";
    // Stops here if the text has no such reference, because replacing at npos would throw.
    ASSERT_NE(text.find(plain), std::string::npos) << text;
    text.replace(text.find(plain), plain.size(), unique);
    // The GUID need not lead to an object in this text. The reference itself has to survive
    // loading and be written again in the same form.
    EXPECT_NE(Save(Load(text)).find(unique), std::string::npos);
}

TEST_P(StoredProperties, HaveKeysOfAnyText)
{
    // Pairs of key and element name. A character that cannot stand in a name becomes its UTF-16
    // code in decimal between underscores: the space turns into _32_, and a character beyond 16
    // bits into two codes, 55356 and 57260. A digit or dot is escaped just at the start. The
    // underscore is always escaped, as _95_, since a key that looks like an escape could not be
    // told from one otherwise.
    static constexpr std::pair<const char*, const char*> kKeys[] = {
        {"BE.Prefs.Undo.MaxLevels", "BE.Prefs.Undo.MaxLevels"},
        {"a b_c", "a_32_b_95_c"},
        {"1st", "_49_st"},
        {".net", "_46_net"},
        {"a1.", "a1."},
        {"Version", "Version"},
        {"\u00e9\U0001F3AC", "_233__55356__57260_"},
        {"<&>", "_60__38__62_"},
        {"_95_", "_95_95_95_"}};
    const IPropertiesRef node(ORX::NewInstance<Pin>());
    for (const auto& [key, name] : kKeys)
        Set(node, ImmutableString::CreateStatic(key), kelcore::UTF16String(ORX::MakeString(name)));
    const std::string text = Save(node);
    const IPropertiesRef copy = Load(text);
    for (const auto& [key, name] : kKeys) {
        EXPECT_EQ(Get(copy, ImmutableString::CreateStatic(key), kelcore::UTF16String()), ORX::MakeString(name));
        EXPECT_NE(text.find('<' + std::string(name) + '>'), std::string::npos) << name << text;
    }
    EXPECT_EQ(Save(copy), text);
}

TEST_P(StoredProperties, RefuseNamesThatAreNoKeys)
{
    const IPropertiesRef node(ORX::NewInstance<Pin>());
    Set(node, Key("good"), 1);
    const std::string text = Save(node);
    for (const std::string name :
         {"a__b", "a_32", "a_", "a_3x_", "a_65536_", "a_99999999999999999999_", "a-b", "\u00e9"}) {
        std::string damaged = text;
        // Replaces the name in the opening and in the closing tag. The loop ends because none of
        // the new names contains "good".
        for (std::size_t at; (at = damaged.find("good")) != std::string::npos;) damaged.replace(at, 4, name);
        EXPECT_THROW(Load(damaged), exInvalidKey) << name;
    }
}

TEST_P(StoredProperties, TakeNoPlaceWithoutPersistentOnes)
{
    const IPropertiesRef node(ORX::NewInstance<Pin>());
    Set(node, kKey, 1, false);
    const std::string text = Save(node);
    // A property that is not persistent must not even leave an empty element behind, and an ID of
    // 0 is not written either.
    EXPECT_EQ(text.find("Properties"), std::string::npos);
    EXPECT_EQ(text.find("<ID>"), std::string::npos);
    EXPECT_EQ(INodePrivateRef(Load(text))->PeekID(), 0);
}

} // namespace
} // namespace BE
