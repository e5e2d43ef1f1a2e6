/*
 * Lets one piece of serializing code write to a DataWriter, read from a DataReader or read from an
 * Object element. Value overloads reduce richer types to a few stored ones and end in Atom or the
 * binary branch, which choose the source. Part, List and Item open nested archives that keep the
 * reader or writer they were given alive. References and list items come from a reader at once,
 * but from an element they are queued in the shared Unresolved and filled later, so their fields
 * must stay in place until then.
 */
#include "Core/Archive.h"

#include <algorithm>

#include "Core/Storage/Numbers.h"
#include "Core/StorageResults.h"
#include "Core/Unresolved.h"
#include "kelcore/Contract.h"

using ORX::ImmutableString;
using kelmediatypes::FrameRate;
using kelmediatypes::TickTime;

namespace BE {

namespace {

// One atomic value: a SerializeableValue towards the value tree, a typed getter of the element.
template <class T>
bool Atom(Archive& ar, ImmutableString inKey, T& ioValue, bool (Object::*inGetter)(ImmutableString, T&) const)
{
    if (ar.Element()) return (ar.Element()->*inGetter)(inKey, ioValue);
    SerializeableValue<T> value(ioValue);
    if (ar.Writer())
        ar.Writer()->WriteValue(inKey, value);
    else if (ar.Reader()->ReadValue(inKey, value) != 0)
        return false;
    else
        ioValue = value.GetValue();
    return true;
}

// Stores numbers as one text. Writing reports true; reading needs both the key and a text that
// Numbers::FromText accepts.
template <class T>
bool NumberText(Archive& ar, ImmutableString inKey, T& ioValue)
{
    auto text = ar.IsWriting() ? Numbers::ToText(ioValue) : kelcore::UTF16String();
    const bool isThere = ar.Value(inKey, text);
    return ar.IsWriting() || (isThere && Numbers::FromText(inKey, text, ioValue));
}

// A value that is stored as another one.
template <class Stored, class T, class ToStored, class FromStored>
bool Converted(Archive& ar, ImmutableString inKey, T& ioValue, ToStored inToStored, FromStored inFromStored)
{
    auto stored = ar.IsWriting() ? Stored(inToStored(ioValue)) : Stored();
    const bool isThere = ar.Value(inKey, stored);
    // Converts only a value that was found, so a missing key does not overwrite the default with
    // an empty Stored.
    if (ar.IsReading() && isThere) ioValue = inFromStored(stored);
    return isThere;
}

} // namespace

ORX::UInt32 Archive::StoredVersion() const
{
    // The weakest source comes first: mVersion, then the reader's version in its place, and last
    // the Version value of an element.
    ORX::UInt32 version = mReader ? mReader->GetVersion() : mVersion;
    if (mElement) mElement->GetUInt32(Key("Version"), version);
    return version;
}

bool Archive::Value(Key inKey, bool& v) { return Atom(*this, inKey, v, &Object::GetBool); }
bool Archive::Value(Key inKey, ORX::UInt8& v) { return Atom(*this, inKey, v, &Object::GetUInt8); }
bool Archive::Value(Key inKey, ORX::SInt32& v) { return Atom(*this, inKey, v, &Object::GetInt32); }
bool Archive::Value(Key inKey, ORX::UInt32& v) { return Atom(*this, inKey, v, &Object::GetUInt32); }
bool Archive::Value(Key inKey, ORX::SInt64& v) { return Atom(*this, inKey, v, &Object::GetInt64); }
bool Archive::Value(Key inKey, ORX::UInt64& v) { return Atom(*this, inKey, v, &Object::GetUInt64); }
bool Archive::Value(Key inKey, float& v) { return Atom(*this, inKey, v, &Object::GetFloat); }
bool Archive::Value(Key inKey, double& v) { return Atom(*this, inKey, v, &Object::GetDouble); }
bool Archive::Value(Key inKey, kelcore::UTF16String& v) { return Atom(*this, inKey, v, &Object::GetString); }
bool Archive::Value(Key inKey, kelcore::utility::Guid& v) { return Atom(*this, inKey, v, &Object::GetGuid); }

bool Archive::Value(Key inKey, kelcore::UTF8String& v)
{
    return Converted<kelcore::UTF16String>(*this, inKey, v, ORX::MakeString, ORX::MakeStdString);
}

bool Archive::Value(Key inKey, ImmutableString& v)
{
    // Passes through two conversions, since the UTF8String overload in turn stores a UTF16String.
    return Converted<kelcore::UTF8String>(
        *this, inKey, v, [](auto text) { return text.View(); },
        [](std::string_view text) { return ImmutableString::CreateDynamic(text); });
}

bool Archive::Value(Key inKey, TickTime& v)
{
    return Converted<ORX::SInt64>(*this, inKey, v, [](auto time) { return time.GetTicks(); }, TickTime::TicksToTime);
}

bool Archive::Value(Key inKey, FrameRate& v)
{
    // The whole number of ticks per frame is stored instead of frames per second.
    return Converted<ORX::SInt64>(
        *this, inKey, v, [](auto rate) { return rate.GetTicksPerFrame(); }, FrameRate::Create);
}

bool Archive::Value(Key inKey, MF::BinaryData& v)
{
    // Binary data has its own calls on all three sources and so bypasses Atom. The reader signals
    // success with 0.
    if (mElement) return mElement->GetBinaryData(inKey, v);
    if (mReader) return mReader->ReadBinary(inKey, v) == 0;
    mWriter->WriteBinary(inKey, v);
    return true;
}

bool Archive::Value(Key inKey, kelmediatypes::PixelAspectRatio& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::ParamRect& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::ParamPoint<ORX::SInt32>& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::ParamPoint<float>& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::ParamPoint<double>& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::ParamColor& v) { return NumberText(*this, inKey, v); }
bool Archive::Value(Key inKey, ORX::Date& v) { return NumberText(*this, inKey, v); }

Archive Archive::Nested(ORX::ObjectPtr<DataWriter> inWriter, ORX::UInt32 inVersion) const
{
    Archive nested(*inWriter, inVersion);
    // The archive already refers to the writer itself, so moving the pointer keeps that reference
    // valid. mOwner then holds the writer for as long as the archive needs it.
    nested.mOwner = std::move(inWriter);
    return nested;
}

Archive Archive::Nested(const ORX::ObjectPtr<DataReader>& inReader, ORX::UInt32 inVersion) const
{
    // A missing reader gives an empty Archive rather than an error.
    if (!inReader) return {};
    Archive nested(*inReader, inVersion);
    nested.mOwner = inReader;
    return nested;
}

Archive Archive::Nested(const Object* inElement, ORX::UInt32 inVersion) const
{
    // Passes on the same Unresolved, so references found at any depth end up in one queue. The
    // element is not owned here and must outlive the archive.
    return inElement ? Archive(*inElement, inVersion, *mUnresolved) : Archive();
}

// Opens the part of an object that has a version of its own. A writer is given that version, while
// a reader reports the stored one, which the nested archive then carries.
Archive Archive::Part(Key inKey, ORX::UInt32 inVersion, ORX::UInt32 inOldest)
{
    if (mWriter) {
        auto writer = mWriter->CreateNestedWriter(inKey);
        writer->SetVersion(inVersion);
        return Nested(std::move(writer), inVersion);
    }
    if (mReader) {
        const auto reader = mReader->GetPart(inKey, inVersion);
        const ORX::UInt32 version = reader->GetVersion();
        // With inOldest 3, a stored 2 throws and a stored 3 is read.
        if (version < inOldest) throw exIncomingObjectVersionTooOld(ImmutableString(inKey).c_str(), version);
        return Nested(reader, version);
    }
    if (const Object* const element = mElement->FindChild(inKey)) return Nested(element, inVersion);
    const auto missing = std::make_shared<const Object>(inKey);
    Archive nested = Nested(missing.get(), inVersion);
    nested.mOwner = missing;
    return nested;
}

Archive Archive::List(Key inKey)
{
    if (mWriter) return Nested(mWriter->CreateNestedWriter(inKey), mVersion);
    // Unlike Part, a missing list gives an empty Archive, which the caller can tell from a list
    // without items.
    return mReader ? Nested(mReader->GetNestedReader(inKey), mVersion) : Nested(mElement->FindChild(inKey), mVersion);
}

// The key matters only for writing. Reading goes by position, and in an element with 3 children
// index 3 already gives an empty Archive.
Archive Archive::Item(Key inKey, ORX::UInt32 inIndex)
{
    if (mWriter) return Nested(mWriter->CreateNestedWriter(inKey, inIndex), mVersion);
    if (mReader) return Nested(mReader->GetNestedReader(inIndex), mVersion);
    const auto& items = mElement->GetChildren();
    return Nested(inIndex < items.size() ? items[inIndex].object.get() : nullptr, mVersion);
}

// The stack grows down: what lies between this frame and the Unresolved of the object belongs to a function that will
// have returned when the field is filled.
static bool IsLocalVariable(const void* inField, const Unresolved* inUnresolved)
{
    // std::less orders unrelated pointers reliably, which the plain operator does not promise.
    const std::less<const void*> isBelow;
    return isBelow(__builtin_frame_address(0), inField) && isBelow(inField, inUnresolved);
}

// Fills the field at once from a reader. From an element it queues the ID, and an empty or missing
// ID leaves the field untouched. Not meant for a writing archive.
void Archive::ReadRef(Key inKey, void* inField, FillFunction inFill)
{
    if (mReader) return inFill(inField, mReader->ReadObjectRef(inKey));
    KEL_REQUIRE(!IsLocalVariable(inField, mUnresolved));
    const std::string_view id = mElement->FindChildText(inKey, 0);
    if (!id.empty()) mUnresolved->Add(Unresolved::Kind::Reference, inField, inFill, id);
}

void Archive::ReadItems(Key inList, Key inItem, void* inField, FillFunction inAppend)
{
    // Fits the plain function and its list pointer to the inserter interface that the reader
    // expects.
    struct Append final : DataReader::InserterBase {
        Append(void* inList, FillFunction inFill) : list(inList), fill(inFill) {}
        void operator()(const ISerializeableRef& inObject) const override { fill(list, inObject); }
        void* list;
        FillFunction fill;
    };
    if (mReader) return mReader->ReadItems(inList, Append(inField, inAppend));
    KEL_REQUIRE(!IsLocalVariable(inField, mUnresolved));
    const Object* const list = mElement->FindChild(inList);
    if (!list) return;

    // A damaged number costs an item its place, and no more.
    std::vector<std::pair<ORX::SInt32, std::string_view>> items;
    list->ForEachReference([&](const ObjectReference& each, std::string_view id) {
        // Leaves only this step of the loop: the item is logged and skipped, and the others are
        // still taken.
        if (each.name != inItem) return LogFault("A list holds an item by another name.");
        items.emplace_back(std::max(each.index, 0), id);
    });
    // Items A, B, C, D with the indices 2, -5, 0, 1 are queued as B, C, D, A: -5 counts as 0, and
    // the stable sort keeps B before C as they stood in the list.
    std::ranges::stable_sort(items, {}, [](const auto& item) { return item.first; });
    for (const auto& [index, id] : items) mUnresolved->Add(Unresolved::Kind::Item, inField, inAppend, id);
}

// Takes a bare pointer, so what inStep points to must live until the queue has run. The archive
// must have an Unresolved.
void Archive::Defer(void* inStep, FillFunction inRun) { mUnresolved->Add(Unresolved::Kind::Step, inStep, inRun); }

} // namespace BE
