#pragma once
#include <map>
#include <sstream>
#include <string>

#include "BE/Core/ObjectTable.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/LoaderTokens.h"
#include "Core/Stored.h"
#include "MF/Base64.h"
#include "ORX/ClassFactory.h"

// Documents without files: an object graph as a tree of values, as a text to compare, and read back on both roads.
namespace BE::Test {

inline const ORX::ImmutableString kRootKey = ORX::ImmutableString::CreateStatic("Root");

using Bytes = std::span<const ORX::UInt8>;

inline std::string Base64Text(Bytes inBytes)
{
    std::string text;
    MF::EncodeBinaryDataToUTF8String({inBytes.begin(), inBytes.end()}, text);
    return text;
}

// A line for each value; a group is followed by what it holds.
inline void Print(std::ostream& out, const CompositeValue::Child& inChild, const std::string& inIndent)
{
    out << inIndent << inChild.key.c_str();
    if (const auto* text = std::get_if<std::string_view>(&inChild.value)) out << " = " << *text << '\n';
    if (const auto* bytes = std::get_if<Bytes>(&inChild.value)) out << " : " << Base64Text(*bytes) << '\n';
    if (const auto* number = std::get_if<ObjectRefValue>(&inChild.value)) out << " -> " << number->objectID << '\n';
    if (const auto* guid = std::get_if<UniqueObjectRefValue>(&inChild.value))
        out << " -> " << guid->uniqueID.AsUTF8String() << '\n';
    const auto* const record = std::get_if<const CompositeValue*>(&inChild.value);
    if (!record) return;
    if ((*record)->objectID) out << " #" << (*record)->objectID;
    out << " v" << (*record)->version << '\n';
    for (const auto& child : (*record)->GetKeyedValues()) Print(out, child, inIndent + "  ");
    for (const auto& child : (*record)->GetIndexedValues()) Print(out, child, inIndent + "  [] ");
}

inline std::string Print(const ValueTree& inTree)
{
    std::ostringstream out;
    for (const auto& child : inTree.root.GetKeyedValues()) Print(out, child, "");
    for (const auto& child : inTree.root.GetIndexedValues()) Print(out, child, "");
    for (const auto& [id, object] : inTree.uniqueObjects)
        Print(out, {object.className, object.value}, id.AsUTF8String() + " ");
    return out.str();
}

// The content of a document: unlike a tree that was just written, it knows no living objects.
inline std::unique_ptr<ValueTree> Write(const ORX::ORXUnknownRef& inObject)
{
    auto tree = std::make_unique<ValueTree>();
    DataWriterImpl(*tree).WriteObjectRef(kRootKey, ISerializeableRef(inObject));
    for (auto& [id, object] : tree->uniqueObjects) object.object = nullptr;
    return tree;
}

inline ORX::ORXUnknownRef Read(const ValueTree& inTree) { return DataReaderImpl(inTree).ReadObjectRef(kRootKey); }

// The record of the object with a number, to spoil it.
inline CompositeValue& RecordOf(ValueTree& ioTree, std::size_t inObjectID)
{
    return const_cast<CompositeValue&>(*std::get<const CompositeValue*>(*ioTree.root.GetIndexedValue(inObjectID - 1)));
}

// Reads a tree as the loader of recent project files reads the document made of it: each object alone from its element,
// then all references.
class StreamLoader {
public:
    ORX::ORXUnknownRef Read(const ValueTree& inTree)
    {
        const auto root = ElementOf({kRootKey, &inTree.root});
        for (const auto& [id, object] : inTree.uniqueObjects) ElementOf({object.className, object.value});
        for (const auto& object : mTable.loaded)
            if (const StoredObjectRef stored{object}) stored->FillReferences(mTable);
        for (const auto& object : mTable.loaded) IObjectSerializeableRef(object)->ResolveObjectReferences(mTable);
        ORX::ORXUnknownRef result;
        mTable.Find(root->FindChildText(kRootKey, 0), result);
        return result;
    }

private:
    static std::string Escape(std::string_view inText)
    {
        static const std::map<char, const char*> kEntities{
            {'&', "&amp;"}, {'<', "&lt;"}, {'>', "&gt;"}, {'\r', "&#13;"}, {'\n', "&#10;"}};
        std::string text;
        for (const char c : inText)
            if (const auto entity = kEntities.find(c); entity != kEntities.end())
                text += entity->second;
            else
                text += c;
        return text;
    }

    void AddTo(Object& ioElement, const CompositeValue::Child& inChild, ORX::SInt32 inIndex, bool inIsProperty)
    {
        if (const auto* text = std::get_if<std::string_view>(&inChild.value))
            ioElement.SetAttribute(inChild.key, Escape(*text));
        if (const auto* bytes = std::get_if<Bytes>(&inChild.value))
            ioElement.SetAttribute(inIsProperty ? BinaryKey(inChild.key) : inChild.key, Base64Text(*bytes));
        if (const auto* reference = std::get_if<ObjectRefValue>(&inChild.value))
            ioElement.AddReference({inChild.key, inIndex, false}, std::to_string(reference->objectID));
        if (const auto* reference = std::get_if<UniqueObjectRefValue>(&inChild.value))
            ioElement.AddReference({inChild.key, inIndex, true}, reference->uniqueID.AsUTF8String());
        if (std::holds_alternative<const CompositeValue*>(inChild.value))
            ioElement.AddChild(inChild.key, inIsProperty ? PropertyElementOf(inChild, inIndex) : ElementOf(inChild));
    }
    static ORX::ImmutableString BinaryKey(ORX::ImmutableString inKey)
    {
        return ORX::ImmutableString::CreateDynamic(std::string(LoaderToken::kBinaryPrefix).append(inKey.View()));
    }

    std::shared_ptr<Object> ContentOf(const CompositeValue::Child& inChild, bool inHasProperties)
    {
        const CompositeValue& record = *std::get<const CompositeValue*>(inChild.value);
        const auto element = std::make_shared<Object>(inChild.key);
        element->SetAttribute(Key("Version"), std::to_string(record.version));
        for (const auto& child : record.GetKeyedValues())
            AddTo(*element, child, ObjectReference::kNoIndex, inHasProperties);
        ORX::SInt32 index = 0;
        for (const auto& child : record.GetIndexedValues()) AddTo(*element, child, index++, inHasProperties);
        return element;
    }

    // An object in a property is not made yet. What its element says of it goes to the property map.
    std::shared_ptr<Object> PropertyElementOf(const CompositeValue::Child& inChild, ORX::SInt32 inIndex)
    {
        const CompositeValue& record = *std::get<const CompositeValue*>(inChild.value);
        const auto element = ContentOf(inChild, true);
        element->SetAttribute(LoaderToken::kVersion, std::to_string(record.version));
        if (record.objectID)
            element->SetAttribute(LoaderToken::kObjectID, std::to_string(record.objectID));
        else if (inIndex != ObjectReference::kNoIndex)
            element->SetAttribute(LoaderToken::kIndex, std::to_string(inIndex));
        if (record.objectID) element->SetAttribute(LoaderToken::kClassID, record.classID.AsUTF8String());
        return element;
    }

    std::shared_ptr<Object> ElementOf(const CompositeValue::Child& inChild)
    {
        const CompositeValue& record = *std::get<const CompositeValue*>(inChild.value);
        const auto element = ContentOf(inChild, inChild.key == Key("Properties"));
        if (record.classID == kelcore::utility::Guid()) return element;

        const ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(record.classID);
        if (const IObjectSerializeableRef reading{object}) {
            reading->SerializeInFromObject(*element);
            mTable.loaded.push_back(object);
        }
        if (const IUniqueSerializeableRef unique{object}; unique && !record.objectID)
            unique->SetUniqueID(record.uniqueID);
        mTable.Register(record.objectID ? std::to_string(record.objectID) : record.uniqueID.AsUTF8String(), object);
        return element;
    }

    ObjectTable mTable;
};

} // namespace BE::Test
