/*
 * Moves persistent properties between the map of an object and a nested record named Properties.
 * Writing encodes the keys and passes on texts, bytes and records; reading decodes the keys and
 * makes a property of each value that can stand alone. Where the archive has an element in place
 * of a reader, its attributes, references and children are first converted into a ValueTree, which
 * then takes the same way as any other record.
 */
#include "BE/Core/Object.h"
#include "Core/Archive.h"
#include "Core/DataReaderImpl.h"
#include "Core/ElementNames.h"
#include "Core/LoaderTokens.h"
#include "Core/Node/Property.h"
#include "Core/Storage/Remembered.h"
#include "MF/Base64.h"

namespace BE {

namespace {

using ORX::ImmutableString;

constexpr ORX::UInt32 kNoNumber = 0xFFFFFFFF; // older files have it in place of no object ID

// The same few keys come again with every object.
constexpr auto EncodeKey = Remembered<ElementNames::Encode>;
constexpr auto DecodeKey = Remembered<ElementNames::Decode>;

// The result only points into the property, which has to outlive it. An UnknownProperty makes
// std::get throw, so only persistent properties may come here.
StoredValue ToStoredValue(const Property& inProperty)
{
    if (const auto* const text = std::get_if<AtomicProperty>(&inProperty.value)) return std::string_view(*text);
    if (const auto* const data = std::get_if<BinaryProperty>(&inProperty.value)) return std::span(*data);
    return &std::get<CompositeProperty>(inProperty.value)->root;
}

// An object with an identity of its own stands elsewhere in the document. Whoever reads the property gets nothing for
// it, but all the rest.
void NoteOutsiders(const CompositeValue& inRecord, ValueTree& outTree)
{
    for (const auto& children : {inRecord.GetKeyedValues(), inRecord.GetIndexedValues()})
        for (const CompositeValue::Child& child : children) {
            // Gives the ID a default entry in the tree; meeting it again changes nothing.
            if (const auto* const reference = std::get_if<UniqueObjectRefValue>(&child.value))
                outTree.uniqueObjects.try_emplace(reference->uniqueID);
            if (const auto* const record = std::get_if<const CompositeValue*>(&child.value))
                NoteOutsiders(**record, outTree);
        }
}

// Null for a mere reference, which means nothing outside its document.
PropertyPtr ToProperty(const StoredValue& inValue)
{
    if (const auto* const text = std::get_if<std::string_view>(&inValue))
        return CreateProperty(AtomicProperty(*text), true);
    if (const auto* const data = std::get_if<std::span<const ORX::UInt8>>(&inValue))
        return CreateProperty(BinaryProperty(data->begin(), data->end()), true);
    const auto* const record = std::get_if<const CompositeValue*>(&inValue);
    if (!record) return nullptr;
    const auto tree = std::make_shared<ValueTree>();
    // Copied, since the property outlives what it is read from, such as the local tree in
    // ReadPropertiesFromObject.
    tree->root.CopyFrom(**record);
    NoteOutsiders(tree->root, *tree);
    return CreateProperty(CompositeProperty(tree), true);
}

// The loader hands on what the file holds. A text that is no UTF-8 would spoil every document that it is written to.
std::string ToValidText(std::string_view inText)
{
    return ORX::MakeStdString(ORX::MakeString(UnescapeXMLEntities(inText)));
}

void AddText(ImmutableString inName, std::string_view inText, CompositeValue& outRecord)
{
    // Text goes in with its entities resolved. A name with the binary prefix stands for encoded
    // bytes, which go in decoded and under the name without the prefix.
    if (!inName.View().starts_with(LoaderToken::kBinaryPrefix))
        return outRecord.AddValue(ElementNames::ToKey(inName), std::string_view(ToValidText(inText)));
    MF::BinaryData data;
    MF::DecodeBinaryDataFromUTF8String(std::string(inText), data);
    const auto name = ImmutableString::CreateDynamic(inName.View().substr(LoaderToken::kBinaryPrefix.size()));
    outRecord.AddValue(ElementNames::ToKey(name), data);
}

StoredValue ToReference(const ObjectReference& inReference, std::string_view inID)
{
    if (inReference.isUnique) return UniqueObjectRefValue{kelcore::utility::Guid(inID)};
    ORX::UInt32 objectID = 0;
    Conversion::Result(inID, objectID);
    return ObjectRefValue{objectID};
}

void AddTexts(const Object& inElement, CompositeValue& outRecord)
{
    bool hadVersion = false; // of the element itself; a second one is a value
    inElement.ForEachAttribute([&](ImmutableString name, std::string_view text) {
        // The exchange gives false only the first time. Of Version 3 followed by Version 7, the 3
        // is passed over and the 7 becomes a value.
        if (name == Key("Version") && !std::exchange(hadVersion, true)) return;
        if (!name.View().starts_with(LoaderToken::kPrefix)) AddText(name, text, outRecord);
    });
}

// Makes the record that the document has in the place of the element.
void ConvertObjectToValue(const Object& inElement, CompositeValue& outRecord)
{
    inElement.GetUInt32(LoaderToken::kVersion, outRecord.version);
    inElement.GetUInt32(LoaderToken::kObjectID, outRecord.objectID);
    inElement.GetGuid(LoaderToken::kClassID, outRecord.classID);
    if (outRecord.objectID == kNoNumber) outRecord.objectID = 0;

    AddTexts(inElement, outRecord);
    inElement.ForEachReference([&](const ObjectReference& reference, std::string_view id) {
        const ImmutableString key = ElementNames::ToKey(reference.name);
        if (reference.index == ObjectReference::kNoIndex)
            outRecord.AddValue(key, ToReference(reference, id));
        else
            outRecord.AddIndexedValue(reference.index, key, ToReference(reference, id));
    });
    for (const auto& [name, child] : inElement.GetChildren()) {
        ORX::UInt32 number = 0;
        // The index comes first, and the object ID counts only if there is none. A child with
        // index 2 and object ID 5 goes to 2, and one with only the ID goes to 5. With neither,
        // with only an ID of 0, or with kNoNumber as the number found, it goes in by its key
        // alone.
        const bool hasNumber = child->GetUInt32(LoaderToken::kIndex, number) ||
                               (child->GetUInt32(LoaderToken::kObjectID, number) && number != 0);
        const bool isIndexed = hasNumber && number != kNoNumber;
        const ImmutableString key = ElementNames::ToKey(name);
        // The new record is filled in place, so records nest just as the elements do.
        ConvertObjectToValue(*child, isIndexed ? outRecord.CreateIndexedComposite(key, number)
                                               : outRecord.CreateComposite(key));
    }
}

} // namespace

void PropertiesImpl::SerializeProperties(Archive& ar)
{
    // The element is what remains, so an archive without a writer and a reader must have one.
    if (ar.Writer())
        WriteProperties(*ar.Writer());
    else if (ar.Reader())
        ReadProperties(*ar.Reader());
    else
        ReadPropertiesFromObject(*ar.Element());
}

void PropertiesImpl::WriteProperties(DataWriter& inWriter) const
{
    ORX::ObjectPtr<DataWriter> writer; // made for the first persistent property
    // The list keeps a share of each property, so what ToStoredValue points to stays alive during
    // the writing, even if another thread replaces the property.
    for (const auto& [key, property] : GetProperties()) {
        if (!property->isPersistent) continue;
        if (!writer) {
            writer = inWriter.CreateNestedWriter(Key("Properties"));
            writer->SetVersion(1);
        }
        writer->WriteValueCopy(EncodeKey(key), ToStoredValue(*property));
    }
}

void PropertiesImpl::ReadProperties(DataReader& inReader)
{
    const auto reader = inReader.GetNestedReader(Key("Properties"));
    if (!reader) return;
    ImmutableString name;
    // A null from GetKeyAt ends the loop. A null from ToProperty has to be skipped, since
    // PutProperty would take it as an order to clear the key.
    for (ORX::UInt32 position = 0; const StoredValue* const value = reader->GetKeyAt(position, name); ++position)
        if (PropertyPtr property = ToProperty(*value)) PutProperty(DecodeKey(name), std::move(property));
}

void PropertiesImpl::ReadPropertiesFromObject(const Object& inElement)
{
    const Object* const element = inElement.FindChild(Key("Properties"));
    if (!element) return;
    ValueTree tree;
    // Stands under the key that ReadProperties looks for, so that it can read this tree like a
    // stored one.
    CompositeValue& properties = tree.root.CreateComposite(Key("Properties"));
    AddTexts(*element, properties);
    // Each child is one property and goes in by its name, whatever index it bears. Indexes count
    // only for the levels below.
    for (const auto& [name, child] : element->GetChildren())
        ConvertObjectToValue(*child, properties.CreateComposite(name));
    DataReaderImpl reader(tree);
    ReadProperties(reader);
}

} // namespace BE
