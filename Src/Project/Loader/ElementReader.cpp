/*
 * Turns the scanner's tokens into elements and lets an object read itself as soon as its element
 * closes. Read hands start tags to Start, which opens a record, a property or a text, and end tags
 * to EndRecord or EndText. mRecords is the path of open records from the root down, and mWaiting
 * holds those among them that an object waits for. Finish has the object read its element, enters
 * it in the table and tells the reference graph. Inner objects are thus finished before the outer
 * ones.
 */
#include "Project/Loader/ElementReader.h"

#include <algorithm>

#include "BE/Core/Serializeable.h"
#include "Core/LoaderTokens.h"
#include "Core/StorageResults.h"

using kelcore::utility::Guid;
using ORX::ImmutableString;

namespace BE::ProjectLoader {

namespace {

// Far beyond every real document, and far below what the readers of nested values can descend.
constexpr std::size_t kDeepestElement = 1000;

// An attribute that is there but empty counts as missing.
bool HasText(const std::optional<std::string_view>& inValue) { return inValue && !inValue->empty(); }

} // namespace

const Object& ElementReader::Read(Scanner& ioScanner)
{
    for (;;) {
        const bool isInText = !mText.open.empty();
        const auto [kind, text, attributes] = ioScanner.Next(isInText);
        switch (kind) {
        case Scanner::Kind::Text: AddText(text); break;
        case Scanner::Kind::StartTag: Start(ImmutableString::CreateDynamic(text), attributes); break;
        case Scanner::Kind::EmptyTag:
            // An empty tag inside a text, or outside the root, is dropped.
            if (!isInText && !mRecords.empty())
                AddReference(ImmutableString::CreateDynamic(text), Attributes(attributes));
            break;
        case Scanner::Kind::EndTag: isInText ? EndText(text) : EndRecord(text); break;
        case Scanner::Kind::EndOfInput:
            // Records still open here mean that the document was cut short.
            if (!mRecords.empty()) throw exLoadFailed();
            return mRoot;
        }
    }
}

void ElementReader::Start(ImmutableString inName, std::string_view inAttributes)
{
    // Records and markup within a text count together: with 1000 open, the next start tag is
    // refused.
    if (mRecords.size() + mText.open.size() >= kDeepestElement) throw exLoadFailed();
    // Within a text a start tag is mere markup. Its name is kept to match the end tag.
    if (!mText.open.empty()) return mText.open.push_back(inName);
    if (mRecords.empty()) {
        if (inName != mRootStructure.name) throw exLoadFailed();
        return mRecords.push_back({&mRoot, &mRootStructure});
    }
    const Structure* const parent = mRecords.back().structure;
    if (!parent) return StartProperty(inName, Attributes(inAttributes));
    if (const Structure* const structure = parent->FindChild(inName))
        return StartRecord(*structure, Attributes(inAttributes));
    // A name that the structure does not know becomes a text, and so an attribute of the open
    // record.
    StartText(inName, inName);
}

void ElementReader::StartRecord(const Structure& inStructure, const Attributes& inAttributes)
{
    static const ImmutableString kProperties = Key("Properties");
    Object& element = AddElement(inStructure.name, inAttributes);
    // The null structure sends the start tags below Properties to StartProperty.
    mRecords.push_back({&element, inStructure.name == kProperties ? nullptr : &inStructure});

    // An ObjectID with text goes before an ObjectUID. Only the latter is set on the object as its
    // unique ID in Finish.
    const bool isUnique = !HasText(inAttributes.objectID);
    const std::string_view id = isUnique ? inAttributes.objectUID.value_or("") : *inAttributes.objectID;
    // With neither an ID nor a class there is no object to make, and the record is just a part of
    // its parent's element.
    if (id.empty() && !HasText(inAttributes.classID)) return;
    // The count of references is taken before anything inside is read, so it marks where this
    // object's own begin.
    mWaiting.push_back({&element, CreateObject(inAttributes.classID.value_or("")), std::string(id), isUnique,
                        mGraph.GetReferenceCount()});
}

// Objects inside properties are not made. The property map keeps their values, with what is noted here.
void ElementReader::StartProperty(ImmutableString inName, const Attributes& inAttributes)
{
    // Without a version it is a plain value. If that has an encoding, the prefix on its key tells
    // binary content from text.
    if (!inAttributes.version) {
        if (!inAttributes.encoding) return StartText(inName, inName);
        return StartText(inName,
                         ImmutableString::CreateDynamic(std::string(LoaderToken::kBinaryPrefix).append(inName.View())));
    }
    Object& element = AddElement(inName, inAttributes);
    element.SetAttribute(LoaderToken::kVersion, *inAttributes.version);
    // Only one of the two is noted, and the index goes first.
    if (inAttributes.index)
        element.SetAttribute(LoaderToken::kIndex, *inAttributes.index);
    else if (inAttributes.objectID)
        element.SetAttribute(LoaderToken::kObjectID, *inAttributes.objectID);
    // Looks at the parent, as the new record is not pushed yet. A property directly under
    // Properties gets no ClassID noted.
    if (inAttributes.classID && mRecords.back().isInProperty)
        element.SetAttribute(LoaderToken::kClassID, *inAttributes.classID);
    mRecords.push_back({&element, nullptr, true});
}

void ElementReader::StartText(ImmutableString inName, ImmutableString inKey)
{
    mText.key = inKey;
    mText.content.clear();
    mText.open.push_back(inName);
    mText.isComplete = false;
}

void ElementReader::AddReference(ImmutableString inName, const Attributes& inAttributes)
{
    const bool isUnique = !HasText(inAttributes.objectRef);
    const std::string_view id = isUnique ? inAttributes.objectURef.value_or("") : *inAttributes.objectRef;
    // A reference without an ID is dropped, but it is logged only when it has an index and no
    // version.
    if (id.empty()) {
        if (inAttributes.index && !inAttributes.version) LogFault("An item of a list has lost its object.");
        return;
    }
    ORX::SInt32 index = ObjectReference::kNoIndex;
    if (inAttributes.index) Conversion::Result(*inAttributes.index, index);
    mRecords.back().element->AddReference({inName, index, isUnique}, id);
    if (mRecords.back().structure) mGraph.AddReference(id); // a property has numbers of its own
}

// The writer makes entities of line breaks, so those that stand here are layout. It leaves tabs as they are.
void ElementReader::AddText(std::string_view inText)
{
    // Text after the first inner end tag is dropped: ab, then c inside markup, then d gives abc.
    if (mText.isComplete) return;
    std::string& content = mText.content;
    content += inText;
    // The char must be unsigned. Where plain char is signed, the bytes of UTF-8 beyond ASCII would
    // be negative, count as less than a space and be lost.
    const auto isLayout = [](unsigned char c) { return c < ' ' && c != '\t'; };
    // Only the piece just added is searched, as the earlier ones have been through this.
    content.erase(std::remove_if(content.end() - std::ptrdiff_t(inText.size()), content.end(), isLayout),
                  content.end());
}

void ElementReader::EndText(std::string_view inName)
{
    if (inName != mText.open.back().View()) throw exLoadFailed();
    mText.open.pop_back();
    mText.isComplete = true;
    // The value goes to the innermost record once the outermost tag of the text has closed.
    if (mText.open.empty()) mRecords.back().element->SetAttribute(mText.key, mText.content);
}

void ElementReader::EndRecord(std::string_view inName)
{
    if (mRecords.empty() || inName != mRecords.back().element->GetName().View()) throw exLoadFailed();
    // Not every record has an object waiting. Comparing elements tells whether the last one
    // waiting belongs to this record.
    if (!mWaiting.empty() && mWaiting.back().element == mRecords.back().element) {
        Finish(mWaiting.back());
        mWaiting.pop_back();
    }
    mRecords.pop_back();
    // Only the root is left open, so a whole child of it is done and its elements can be used
    // again from the first.
    if (mRecords.size() == 1) mElementsInUse = 0;
}

void ElementReader::Finish(Waiting& ioWaiting)
{
    auto& [element, object, id, isUnique, firstReference] = ioWaiting;
    if (const IObjectSerializeableRef reading{object}) {
        // The size of the list is the place that the object is about to take, and it is the number
        // by which failures are noted.
        const bool isRead =
            mUnreadable.Try(mTable.loaded.size(), object, [&] { reading->SerializeInFromObject(*element); });
        // A failed object leaves an empty entry. Without it the later places would shift, and
        // ResolveLoadedObjects uses the same numbers.
        if (!isRead) object = {};
        mTable.loaded.push_back(object);
    }
    if (id.empty()) return;
    if (mTable.Register(id, object)) mGraph.AddObject(firstReference);
    if (!isUnique) return;
    // Set after the object has read itself, so the ID from the file replaces one made in a
    // constructor, as ProjectItem does.
    if (const IUniqueSerializeableRef unique{object}) unique->SetUniqueID(Guid(id));
}

// A parent stands before its children, so it has let go of them when their turn comes. An element that is still held
// then was kept by its object.
Object& ElementReader::AddElement(ImmutableString inName, const Attributes& inAttributes)
{
    static const ImmutableString kVersion = Key("Version");
    // The list holds pointers, so its growth does not move the elements that mRecords and mWaiting
    // point to.
    if (mElementsInUse == mElements.size()) mElements.emplace_back();
    std::shared_ptr<Object>& element = mElements[mElementsInUse++];
    if (element.use_count() == 1)
        element->Reset(inName);
    else
        element = std::make_shared<Object>(inName);

    // Always there, and first: a property may have that name too.
    element->SetAttribute(kVersion, inAttributes.version.value_or(""));
    // With only the root open the size is 1 and the element is not added to it. The root would
    // otherwise hold on to it, and it could not be used again.
    if (mRecords.size() > 1) mRecords.back().element->AddChild(inName, element);
    return *element;
}

ORX::ORXUnknownRef ElementReader::CreateObject(std::string_view inClassID)
{
    // Classes that are not found are remembered too, with an empty function, so the factory is
    // asked once for an ID. Their objects stay empty.
    auto known = mCreators.find(inClassID);
    if (known == mCreators.end())
        known = mCreators.emplace(inClassID, ORX::ClassFactory::FindCreateFunction(Guid(inClassID))).first;
    ORX::ORXUnknownRef object;
    if (known->second) known->second(object);
    return object;
}

} // namespace BE::ProjectLoader
