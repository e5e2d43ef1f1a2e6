#pragma once
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "Core/ValueTree.h"

namespace BE {

// Ends the reading of a document from any depth.
struct ParseException {
    ORX::Result result;
};

// Makes a value of each element of a document. The tree gets them when the document has come to its end.
class XercesHandler final : public xercesc::DefaultHandler {
public:
    explicit XercesHandler(ValueTree& ioTree) : mTree(ioTree) {}

    void startElement(const XMLCh* inURI, const XMLCh* inLocalName, const XMLCh* inName,
                      const xercesc::Attributes& inAttributes) override;
    void characters(const XMLCh* inText, XMLSize_t inLength) override;
    void endElement(const XMLCh* inURI, const XMLCh* inLocalName, const XMLCh* inName) override;
    void endDocument() override;

    void error(const xercesc::SAXParseException&) override;
    void fatalError(const xercesc::SAXParseException&) override;

private:
    // The attributes of a document's version.
    struct Names {
        const XMLCh *classID, *encoding, *objectID, *objectRef, *uniqueID, *uniqueRef, *version;
    };
    static const Names kNames, kNamesOfVersion2;

    // An element that holds no others.
    enum class Leaf { None, Text, Binary, Reference };

    struct HashName {
        using is_transparent = void;
        std::size_t operator()(std::u16string_view inName) const noexcept
        {
            return std::hash<std::u16string_view>()(inName);
        }
    };

    void StartRoot(std::u16string_view inName, const xercesc::Attributes& inAttributes);
    Leaf StartLeaf(ORX::ImmutableString inKey, const xercesc::Attributes& inAttributes);
    CompositeValue& CreateObjectValue(ORX::ImmutableString inKey, const xercesc::Attributes& inAttributes);
    void AddReference(ORX::ImmutableString inKey, const StoredValue& inReference,
                      const xercesc::Attributes& inAttributes);
    void AddBinary();
    ORX::ImmutableString KeyOf(std::u16string_view inName);

    ValueTree& mTree;
    CompositeValue& mDocument = mTree.CreateComposite();
    decltype(ValueTree::uniqueObjects) mUniqueObjects;
    const Names* mNames = nullptr;      // none before the root element
    std::vector<CompositeValue*> mOpen; // from the root to the innermost

    Leaf mLeaf = Leaf::None;
    ORX::ImmutableString mLeafKey;
    ORX::UInt32 mChecksum = 0;
    std::u16string mText;

    std::unordered_map<std::u16string, ORX::ImmutableString, HashName, std::equal_to<>> mKeys;
};

} // namespace BE
