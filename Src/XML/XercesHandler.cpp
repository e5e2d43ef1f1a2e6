/*
 * Turns the events of a Xerces SAX parser into values of a ValueTree. The root element settles
 * which set of attribute names holds. After it, an element with a version attribute opens a
 * composite, and one without is a leaf whose text is gathered until its end tag stores it in the
 * innermost open composite; references are stored at their start tag already. All this hangs on a
 * composite apart from the tree's root until endDocument hands it over, and input that breaks a
 * rule ends the reading with a ParseException.
 */
#include "XML/XercesHandler.h"

#include <utility>

#include "BE/Core/DocumentResults.h"
#include "Core/ElementNames.h"
#include "MF/Base64.h"
#include "XML/Checksum.h"
#include "kelcore/Text.h"

using ORX::ImmutableString;
using ORX::UInt32;
using kelcore::utility::Guid;
using xercesc::Attributes;

namespace BE {

// The strings stand in the order of the fields of Names; a swapped pair would still compile and
// read the wrong attribute.
const XercesHandler::Names XercesHandler::kNames{u"ClassID",   u"Encoding",   u"ObjectID", u"ObjectRef",
                                                 u"ObjectUID", u"ObjectURef", u"Version"};
// In version 2 an object's own ID and a reference to it share one name. The version attribute,
// which startElement looks for first, tells them apart.
const XercesHandler::Names XercesHandler::kNamesOfVersion2{u"classid",   u"encoding",   u"objectid", u"objectid",
                                                           u"ObjectUID", u"ObjectURef", u"version"};

namespace {

// Far beyond every real document, and far below what the readers of nested values can descend.
constexpr std::size_t kDeepestElement = 1000;

constexpr UInt32 kNoNumber = 0xFFFFFFFF; // stands for a missing object ID or index

[[noreturn]] void Refuse(ORX::Result inResult = kResult_BadDocument) { throw ParseException{inResult}; }

// The digits at the front.
UInt32 ToNumber(const XMLCh* inText)
{
    ORX::UInt64 number = 0;
    for (; *inText >= u'0' && *inText <= u'9'; ++inText) {
        number = number * 10 + (*inText - u'0');
        // Checked after each digit, so the 64-bit number cannot overflow: 4294967295 passes,
        // 4294967296 is refused. Text without a digit in front gives 0.
        if (number > 0xFFFFFFFF) Refuse();
    }
    return UInt32(number);
}

Guid ToGuid(std::u16string_view inText)
{
    constexpr std::u16string_view kNone = u"00000000-0000-0000-0000-000000000000";
    inText = inText.substr(0, kNone.size());
    const Guid guid(inText);
    // A Guid equal to the empty one counts as unreadable, unless the text really spells the zeros.
    if (guid == Guid() && inText != kNone) Refuse();
    return guid;
}

} // namespace

void XercesHandler::startElement(const XMLCh*, const XMLCh*, const XMLCh* inName, const Attributes& inAttributes)
{
    if (!inName) Refuse();
    if (!mNames) return StartRoot(inName, inAttributes);
    // A leaf holds no elements. The count includes the root, so with 1000 composites open even one
    // more leaf is refused.
    if (mLeaf != Leaf::None || mOpen.size() >= kDeepestElement) Refuse();

    const ImmutableString key = KeyOf(inName);
    if (inAttributes.getLength() != 0 && inAttributes.getValue(mNames->version)) {
        mOpen.push_back(&CreateObjectValue(key, inAttributes));
        return;
    }
    mLeaf = StartLeaf(key, inAttributes);
    mLeafKey = key;
    mText.clear();
}

void XercesHandler::StartRoot(std::u16string_view inName, const Attributes& inAttributes)
{
    if (inName != u"KestraneData" && inName != u"kestrane.xml.root") Refuse();
    const XMLCh* text = inAttributes.getValue(kNames.version);
    // Either spelling is tried, since the set of names is known only after the version is read. A
    // missing version counts as 0 and is refused.
    if (!text) text = inAttributes.getValue(kNamesOfVersion2.version);
    const UInt32 version = text ? ToNumber(text) : 0;
    if (version < 2) Refuse(kResult_BadDocumentVersion);
    mNames = version == 2 ? &kNamesOfVersion2 : &kNames;
    // The root makes no value of its own: its children go straight into mDocument.
    mOpen.push_back(&mDocument);
}

void XercesHandler::endDocument()
{
    // A refusal throws before this point, so a bad document leaves the tree's root and unique
    // objects as they were.
    mTree.root.TakeValuesOf(mDocument);
    mTree.uniqueObjects.merge(mUniqueObjects);
}

XercesHandler::Leaf XercesHandler::StartLeaf(ImmutableString inKey, const Attributes& inAttributes)
{
    if (inAttributes.getLength() == 0) return Leaf::Text;
    if (const XMLCh* text = inAttributes.getValue(mNames->objectRef)) {
        const UInt32 objectID = ToNumber(text);
        // CreateObjectValue takes 0 for "no ID", so a reference to it could name no object.
        if (objectID == 0) Refuse();
        AddReference(inKey, ObjectRefValue{objectID}, inAttributes);
        return Leaf::Reference;
    }
    if (const XMLCh* text = inAttributes.getValue(mNames->uniqueRef)) {
        AddReference(inKey, UniqueObjectRefValue{ToGuid(text)}, inAttributes);
        return Leaf::Reference;
    }
    if (const XMLCh* encoding = inAttributes.getValue(mNames->encoding)) {
        if (std::u16string_view(encoding) != u"base64") Refuse(kResult_NotBase64);
        const XMLCh* checksum = inAttributes.getValue(u"Checksum");
        if (!checksum) Refuse(kResult_NoChecksum);
        // Kept for AddBinary, which has the whole text only at the end tag.
        mChecksum = ToNumber(checksum);
        return Leaf::Binary;
    }
    return Leaf::Text;
}

void XercesHandler::AddReference(ImmutableString inKey, const StoredValue& inReference, const Attributes& inAttributes)
{
    if (inAttributes.getValue(u"Index"))
        mOpen.back()->AddIndexedValue(0, inKey, inReference);
    else
        mOpen.back()->AddValue(inKey, inReference);
}

CompositeValue& XercesHandler::CreateObjectValue(ImmutableString inKey, const Attributes& inAttributes)
{
    const XMLCh* index = inAttributes.getValue(u"Index");
    const XMLCh* objectIDText = inAttributes.getValue(mNames->objectID);
    const XMLCh* uniqueIDText = objectIDText ? nullptr : inAttributes.getValue(mNames->uniqueID);
    const UInt32 objectID = objectIDText ? ToNumber(objectIDText) : 0;
    const Guid uniqueID = uniqueIDText ? ToGuid(uniqueIDText) : Guid();

    // What counts is that there is a number, not which one: Index 0 and Index 7 both give an
    // indexed composite. An object ID other than 0 goes before the Index.
    const bool isIndexed = (objectID != 0 ? objectID
                            : index       ? ToNumber(index)
                                          : kNoNumber) != kNoNumber ||
                           !(uniqueID == Guid());
    CompositeValue& value =
        isIndexed ? mOpen.back()->CreateIndexedComposite(inKey, 0) : mOpen.back()->CreateComposite(inKey);
    value.version = ToNumber(inAttributes.getValue(mNames->version));
    // A value without an ID is a plain composite and needs no class; one with an ID is refused if
    // it names none.
    if (objectID == 0 && !uniqueIDText) return value;

    const XMLCh* classID = inAttributes.getValue(mNames->classID);
    if (!classID) Refuse();
    value.classID = ToGuid(classID);
    value.objectID = objectID == kNoNumber ? 0 : objectID;
    value.uniqueID = uniqueID;
    // If a unique ID occurs twice, the first object keeps the entry.
    if (!(uniqueID == Guid())) mUniqueObjects.try_emplace(uniqueID, UniqueObjectValue{&value, inKey, {}});
    return value;
}

void XercesHandler::characters(const XMLCh* inText, XMLSize_t inLength)
{
    // The parser may deliver one text in several pieces, hence the append. Space between child
    // elements and text inside a reference are dropped.
    if (mLeaf == Leaf::Text || mLeaf == Leaf::Binary) mText.append(inText, inLength);
}

void XercesHandler::endElement(const XMLCh*, const XMLCh*, const XMLCh*)
{
    // Resets mLeaf along the way, or the next start tag would be refused as lying inside a leaf.
    switch (std::exchange(mLeaf, Leaf::None)) {
    case Leaf::None: return mOpen.pop_back();
    case Leaf::Text: return mOpen.back()->AddValue(mLeafKey, std::string_view(kelcore::utility::UTF16to8(mText)));
    case Leaf::Binary: return AddBinary();
    case Leaf::Reference: return;
    }
}

void XercesHandler::AddBinary()
{
    MF::BinaryData data;
    // An empty element gives empty data. Its checksum must be present but is not compared.
    if (!mText.empty()) {
        const ORX::Result result = MF::DecodeBinaryDataFromUTF8String(kelcore::utility::UTF16to8(mText), data);
        if (!ORX::ResultSucceeded(result)) Refuse(result);
        if (Checksum(data) != mChecksum) Refuse(kResult_WrongChecksum);
    }
    mOpen.back()->AddValue(mLeafKey, std::span<const ORX::UInt8>(data));
}

ImmutableString XercesHandler::KeyOf(std::u16string_view inName)
{
    // Looks up the raw name without building a string, so ToKey runs once for each different name.
    if (const auto known = mKeys.find(inName); known != mKeys.end()) return known->second;
    const std::u16string name(inName);
    return mKeys.emplace(name, ElementNames::ToKey(ImmutableString::CreateDynamic(name))).first->second;
}

// DefaultHandler would let an error pass in silence; here it ends the reading like a fatal one.
void XercesHandler::error(const xercesc::SAXParseException&) { Refuse(); }
void XercesHandler::fatalError(const xercesc::SAXParseException&) { Refuse(); }

} // namespace BE
