/*
 * Checks that a property container gives back what was put into it: at once, after undo and redo,
 * after a trip through a saved document, and from a clone. Each case starts with an empty
 * container of its own, so the cases share no state. Plain values mostly go through shared checks,
 * which get the container, a key and the values. Objects are read back into an object that the
 * caller supplies, and the save cases write the container to a string and look at the newly loaded
 * one.
 */
#include "TestCode/CoreTests.h"

#include "BE/Marker/MarkerFactory.h"
#include "Core/ClassIDs.h"
#include "Core/Serializer.h"
#include "Core/Stored.h"
#include "ORX/ClassFactory.h"
#include "TestCode/MethodSuite.h"
#include "TestCode/PropertyChecks.h"

namespace BE {

using kelcore::UTF16String;

namespace {

// The reading helper looks under this key alone, so a case that uses the helper has to store its
// object under the same key.
constexpr Key kOpaqueKey("opaque.prop");

// Has no way to serialize itself, so it serves the transient case alone, where the object only has
// to come back from memory.
struct TestOpaqueProperty final : ORX::ORXUnknown {
    ORX_OBJECT(TestOpaqueProperty, ORXUnknown, TestOpaqueProperty)
    ORX_INTERFACE_ID(TestOpaqueProperty, "6e0d8b35-a7c2-4f91-8c46-d3b19f52e7a0")
    ORX::SInt32 mValue = 0;
};

// Unknown to the class factory: a property is read into an object that the caller brings.
struct OpaquePersistentProperty final : Stored<OpaquePersistentProperty> {
    ORX_OBJECT(OpaquePersistentProperty, StoredObject, OpaquePersistentProperty)
    ORX_INTERFACE_ID(OpaquePersistentProperty, "1E606350-67C2-4f38-9A22-325F70F81E62")
    static constexpr StoredClass kClass{kInterfaceID, "OpaquePersistentProperty", 2};

    // Without a default constructor the maker has to choose a value, which lets a reader start
    // from a preset that it can recognise afterwards.
    explicit OpaquePersistentProperty(ORX::SInt32 inValue) : mValue(inValue) {}
    // This one call serves both directions: saving writes the member under this name, and loading
    // fills the member from it.
    void Serialize(Archive& ar) override { ar.Value("mValue", mValue); }

    ORX::SInt32 mValue;
};

// The factory makes the object from its class ID, and the conversion asks it for the properties
// interface. A null reference from either step is caught here and not at the first use in a case.
IPropertiesRef CreateProperties()
{
    const IPropertiesRef properties(ORX::CreateClassInstanceRef(kPropertyActionsClassID));
    ORX_CHECK(properties != NULL);
    return properties;
}

// Goes through a string in memory, so no file is involved. Saving and loading name the root by the
// same key; change both together. The result is a container built from the text, so what a case
// finds in it must have been written to the document.
IPropertiesRef SaveAndLoad(const IPropertiesRef& inProperties)
{
    std::string document;
    ORX::ORXUnknownRef loaded;
    ORX_CHECK(ORX::ResultSucceeded(Serializer::SaveToString(inProperties, Key("Map"), nullptr, document)));
    ORX_CHECK(ORX::ResultSucceeded(Serializer::LoadFromString(document, Key("Map"), nullptr, loaded)));
    return IPropertiesRef(loaded);
}

// Gives the stored number, or nothing if the key is absent. With 40809 stored and a preset of
// 11111 the answer is 40809; with nothing stored it is empty, and the object brought along must
// still hold 11111.
std::optional<ORX::SInt32> GetOpaqueValue(const IPropertiesRef& inProperties, ORX::SInt32 inPreset)
{
    // The reference is not const because the call below may fill this object or put another in its
    // place. The value is therefore read through the reference after the call.
    ORX::ORXUnknownRef object = ORX::NewInstance<OpaquePersistentProperty>(inPreset);
    const bool found = inProperties->GetObject(kOpaqueKey, object);
    const ORX::SInt32 value = ORX::InterfaceRef<OpaquePersistentProperty>(object)->mValue;
    if (found) return value;
    // A lookup that finds nothing must leave the caller's object untouched.
    ORX_CHECK(value == inPreset);
    return std::nullopt;
}

} // namespace

// Each name is that of the method without its prefix. A new method has to be entered here as well:
// declaring it is not enough to make it part of the suite.
ORX::TestSuite* CoreTests::CreateSuite()
{
    // clang-format off
    return MakeMethodSuite<CoreTests>("core", {
        {"SetATransientProperty", &CoreTests::Test_SetATransientProperty},
        {"SetAPersistentProperty", &CoreTests::Test_SetAPersistentProperty},
        {"SetATransientStringProperty", &CoreTests::Test_SetATransientStringProperty},
        {"SetAPersistentStringProperty", &CoreTests::Test_SetAPersistentStringProperty},
        {"SetAnORXFrameRateProperty", &CoreTests::Test_SetAnORXFrameRateProperty},
        {"SetAnOpaqueTransientProperty", &CoreTests::Test_SetAnOpaqueTransientProperty},
        {"SetAnOpaquePersistentProperty", &CoreTests::Test_SetAnOpaquePersistentProperty},
        {"SetAnOpaquePropertyAcrossSave", &CoreTests::Test_SetAnOpaquePropertyAcrossSave},
        {"SetANestedOpaquePropertyAcrossSave", &CoreTests::Test_SetANestedOpaquePropertyAcrossSave},
        {"SetAnOpaqueVectorAcrossSave", &CoreTests::Test_SetAnOpaqueVectorAcrossSave},
        {"StoreBinary", &CoreTests::Test_StoreBinary},
        {"CloneProperties", &CoreTests::Test_CloneProperties},
        {"ClonedPropertiesAreDistinct", &CoreTests::Test_ClonedPropertiesAreDistinct},
    });
    // clang-format on
}

void CoreTests::Test_SetATransientProperty()
{
    CheckTransientValue<ORX::UInt32>(CreateProperties(), "long.property", 1500);
}

void CoreTests::Test_SetAPersistentProperty()
{
    CheckUndoableValue<ORX::UInt32>(CreateProperties(), "long.prop", 66, {17, 33, 44, 55});
}

void CoreTests::Test_SetATransientStringProperty()
{
    CheckTransientValue<UTF16String>(CreateProperties(), "string.property", u"Fish Stix");
}

void CoreTests::Test_SetAPersistentStringProperty()
{
    CheckUndoableValue<UTF16String>(CreateProperties(), "string.prop", u"unagi",
                                    {u"teka maki", u"maguro", u"hamachi", u"ebi"});
}

// Stores each rate in two forms, as whole ticks per frame and as frames per second, and rebuilds
// it from either one. The stored number must lead back to an equal rate, so neither form may lose
// anything that tells two rates apart.
void CoreTests::Test_SetAnORXFrameRateProperty()
{
    using namespace kelmediatypes;
    constexpr Key kAsTicks("framerate.property"), kAsFloat("framerate_as_float64.property");
    const IPropertiesRef properties = CreateProperties();
    // The zero rate at the end is the edge case: it has to survive both conversions too.
    for (const FrameRate rate :
         {kFrameRate_Video10,    kFrameRate_Video12,     kFrameRate_Video12_5,    kFrameRate_Video15,
          kFrameRate_23976,      kFrameRate_Film24,      kFrameRate_VideoPAL,     kFrameRate_VideoNTSC,
          kFrameRate_Video30,    kFrameRate_VideoPAL_HD, kFrameRate_VideoNTSC_HD, kFrameRate_Video60,
          kFrameRate_Video100,   kFrameRate_Video1000,   kFrameRate_Audio8000,    kFrameRate_Audio11025,
          kFrameRate_Audio22050, kFrameRate_Audio32000,  kFrameRate_Audio44100,   kFrameRate_Audio48000,
          kFrameRate_Audio88200, kFrameRate_Audio96000,  kFrameRate_Audio192000,  kFrameRate_Zero}) {
        SetProperty<ORX::SInt64>(properties, kAsTicks, rate.GetTicksPerFrame(), kTransient);
        const auto ticks = GetProperty<ORX::SInt64>(properties, kAsTicks);
        // The first operand asks whether a value was found, not whether it is nonzero, and keeps
        // an empty result from being dereferenced.
        ORX_CHECK(ticks && FrameRate::Create(*ticks) == rate);

        SetProperty<double>(properties, kAsFloat, rate.GetValue(), kTransient);
        const auto framesPerSecond = GetProperty<double>(properties, kAsFloat);
        ORX_CHECK(framesPerSecond && FrameRate(*framesPerSecond) == rate);

        // Both keys serve again for the next rate. Removing them first means that the next pass
        // can read only what it has set itself.
        for (const Key key : {kAsTicks, kAsFloat}) {
            properties->RemoveProperty(key);
            ORX_CHECK(!GetProperty<ORX::SInt64>(properties, key));
        }
    }
}

void CoreTests::Test_SetAnOpaqueTransientProperty()
{
    const IPropertiesRef properties = CreateProperties();
    const auto opaqueProperty = ORX::NewInstance<TestOpaqueProperty>();
    opaqueProperty->mValue = 1570;
    properties->SetObject(Key("opaque.property"), opaqueProperty, kTransient);

    // Starts null, unlike in the persistent cases: a transient object needs no receiver, as the
    // stored one itself is handed back.
    ORX::ORXUnknownRef object;
    ORX_CHECK(properties->GetObject(Key("opaque.property"), object));
    const ORX::InterfaceRef<TestOpaqueProperty> outOpaqueProperty(object);
    // Compares the references and not the values, so a copy that also holds 1570 would fail.
    ORX_CHECK(outOpaqueProperty == opaqueProperty);
    ORX_CHECK(outOpaqueProperty->mValue == 1570);
}

void CoreTests::Test_SetAnOpaquePersistentProperty()
{
    const IPropertiesRef properties = CreateProperties();
    const IActionRef action =
        IPropertyActionsRef(properties)
            ->CreateSetObjectPropertyAction(kOpaqueKey, ORX::NewInstance<OpaquePersistentProperty>(40809));
    // The action was only created above and is run by the check. Its reader hands each preset on
    // to the helper; all four differ from 40809, so a number left over from the caller's object
    // cannot pass for the stored one.
    CheckDoUndoAndRedo<ORX::SInt32>(action, 40809, {11111, 22222, 33333, 44444},
                                    [&](ORX::SInt32 preset) { return GetOpaqueValue(properties, preset); });
}

void CoreTests::Test_SetAnOpaquePropertyAcrossSave()
{
    const IPropertiesRef properties = CreateProperties();
    properties->SetObject(kOpaqueKey, ORX::NewInstance<OpaquePersistentProperty>(40809), kPersistent);
    // The preset of 0 differs from the stored number, and an empty optional is unequal to it as
    // well, so only a value that was really loaded passes.
    ORX_CHECK(GetOpaqueValue(SaveAndLoad(properties), 0) == 40809);
}

void CoreTests::Test_SetANestedOpaquePropertyAcrossSave()
{
    const IPropertiesRef outer = CreateProperties(), inner = CreateProperties();
    inner->SetObject(kOpaqueKey, ORX::NewInstance<OpaquePersistentProperty>(40809), kPersistent);
    outer->SetObject(Key("nested.prop"), inner, kPersistent);

    // Starts as an empty container, so the 40809 expected below can come only from the loaded
    // document.
    ORX::ORXUnknownRef loadedInner = CreateProperties();
    ORX_CHECK(SaveAndLoad(outer)->GetObject(Key("nested.prop"), loadedInner));
    ORX_CHECK(GetOpaqueValue(IPropertiesRef(loadedInner), 0) == 40809);
}

void CoreTests::Test_SetAnOpaqueVectorAcrossSave()
{
    // The name "fish" occurs twice and one value is empty. A store keyed by name would lose a
    // pair, and one that skips empty texts would lose "rice"; the comparison below asks for the
    // same pairs in the same order.
    const ILumoCueMarkerData::NameValuePairs pairs{{u"fish", u"unagi"}, {u"rice", u""}, {u"fish", u"ebi"}};
    const IPropertiesRef properties = CreateProperties();
    properties->SetObject(kOpaqueKey, MarkerFactory::CreateLumoCueMarkerData(false, pairs), kPersistent);

    // The receiver begins without pairs, so the ones compared below must have been loaded.
    ORX::ORXUnknownRef loaded = MarkerFactory::CreateLumoCueMarkerData(false, {});
    ORX_CHECK(SaveAndLoad(properties)->GetObject(kOpaqueKey, loaded));
    ORX_CHECK(ILumoCueMarkerDataRef(loaded)->GetNameValuePairs() == pairs);
}

void CoreTests::Test_StoreBinary()
{
    // Bytes that are awkward inside a text: zeros at both ends, which would cut a C string short,
    // a character that opens a tag in markup, a value that never occurs in UTF-8, and a line
    // break.
    const std::vector<ORX::UInt8> bytes{0, '<', 0xff, '\n', 0};
    const IPropertiesRef properties = CreateProperties();
    properties->SetBinary(Key("binary.prop"), bytes, kPersistent);

    std::vector<ORX::UInt8> loadedBytes;
    ORX_CHECK(SaveAndLoad(properties)->GetBinary(Key("binary.prop"), loadedBytes));
    ORX_CHECK(loadedBytes == bytes);
}

void CoreTests::Test_CloneProperties()
{
    const IPropertiesRef properties = CreateProperties();
    SetProperty<UTF16String>(properties, "string", u"value", kPersistent);
    SetProperty<UTF16String>(properties, "string2", u"value2", kTransient);
    const IPropertiesRef clonedProperties = properties->CloneProperties();
    ORX_CHECK(clonedProperties != NULL);
    // The original is read again too, since cloning must not disturb its source. One value is
    // persistent and one transient, and the clone has to carry both.
    for (const IPropertiesRef& each : {properties, clonedProperties}) {
        ORX_CHECK(GetProperty<UTF16String>(each, "string") == u"value");
        ORX_CHECK(GetProperty<UTF16String>(each, "string2") == u"value2");
    }
}

void CoreTests::Test_ClonedPropertiesAreDistinct()
{
    const IPropertiesRef properties = CreateProperties();
    SetProperty<UTF16String>(properties, "string", u"value", kPersistent);
    ORX_CHECK(GetProperty<UTF16String>(properties, "string") == u"value");
    const IPropertiesRef clonedProperties = properties->CloneProperties();
    ORX_CHECK(clonedProperties != NULL);
    ORX_CHECK(GetProperty<UTF16String>(clonedProperties, "string") == u"value");

    // Changed only after the clone was made. If the two shared their storage, the clone would now
    // answer "new.value" as well.
    SetProperty<UTF16String>(properties, "string", u"new.value", kPersistent);
    ORX_CHECK(GetProperty<UTF16String>(properties, "string") == u"new.value");
    ORX_CHECK(GetProperty<UTF16String>(clonedProperties, "string") == u"value");
}

} // namespace BE
