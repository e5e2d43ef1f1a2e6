#pragma once
#include <map>
#include <sstream>
#include <string>

#include "BE/Core/ObjectTable.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/Stored.h"
#include "MF/Base64.h"
#include "ORX/ClassFactory.h"
#include "Project/Loader/ProjectLoader.h"
#include "XML/XMLWriter.h"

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

// Reads the document of a tree with the loader of recent project files. Classes that project files do not hold get the
// structure that the tree shows; for the others, a record that the loader's table lacks is an error.
class StreamLoader {
public:
    ORX::ORXUnknownRef Read(const ValueTree& inTree)
    {
        for (const auto& object : inTree.root.GetIndexedValues()) AddObject(object);
        for (const auto& [id, object] : inTree.uniqueObjects) AddObject({object.className, object.value});
        std::stringstream text;
        StreamDataSink sink(text);
        WriteXMLDocument({sink, {}}, inTree);
        return ProjectLoader::ParseRoot({.stream = text, .rootKey = kRootKey, .structure = mRoot}, {});
    }

private:
    void AddObject(const CompositeValue::Child& inObject)
    {
        AddRecord(mRoot, inObject, !ProjectLoader::GetProjectStructure().FindChild(inObject.key));
    }

    static void AddRecord(ProjectLoader::Structure& ioParent, const CompositeValue::Child& inChild, bool inMayAdd)
    {
        const auto* const record = std::get_if<const CompositeValue*>(&inChild.value);
        if (!record) return;
        auto* structure = const_cast<ProjectLoader::Structure*>(ioParent.FindChild(inChild.key));
        if (!structure && !inMayAdd)
            throw std::logic_error(std::string("Src/Project/Loader/Structure.cpp lacks ") + inChild.key.c_str() +
                                   " among the children of " + ioParent.name.c_str());
        if (!structure) structure = &ioParent.children.emplace_back(ProjectLoader::Structure{inChild.key, {}});
        if (inChild.key == Key("Properties")) return;
        for (const auto& child : (*record)->GetKeyedValues()) AddRecord(*structure, child, inMayAdd);
        for (const auto& child : (*record)->GetIndexedValues()) AddRecord(*structure, child, inMayAdd);
    }

    ProjectLoader::Structure mRoot = ProjectLoader::GetProjectStructure();
};

} // namespace BE::Test
