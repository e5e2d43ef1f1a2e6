#pragma once
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "BE/Core/Object.h"
#include "Core/UnreadableObjects.h"
#include "ORX/ClassFactory.h"
#include "Project/Loader/ReferenceGraph.h"
#include "Project/Loader/Scanner.h"
#include "Project/Loader/Structure.h"

namespace BE::ProjectLoader {

// The first pass of a load. It gathers each object's element from the tokens, lets the object read itself from that,
// and enters it in the table. No element outlives its object's turn.
class ElementReader {
public:
    ElementReader(const Structure& inRoot, ObjectTable& ioTable, ReferenceGraph& ioGraph,
                  UnreadableObjects& ioUnreadable)
        : mRootStructure(inRoot), mTable(ioTable), mGraph(ioGraph), mUnreadable(ioUnreadable), mRoot(inRoot.name)
    {}

    // Answers the root element, without its objects. Throws exLoadFailed unless the document is whole.
    const Object& Read(Scanner& ioScanner);

private:
    // An open element that holds others.
    struct Record {
        Object* element;
        const Structure* structure; // none among properties, where the file alone says what is a record
        bool isInProperty = false;
    };
    // An open record that an object waits for.
    struct Waiting {
        const Object* element;
        ORX::ORXUnknownRef object; // empty when the class is unknown
        std::string id;
        bool isUnique;
        std::size_t firstReference;
    };
    // An open element that is a text. Of markup inside it, only what comes before the first end tag adds to that.
    struct Text {
        ORX::ImmutableString key;
        std::string content;
        std::vector<ORX::ImmutableString> open; // itself and that markup
        bool isComplete = false;
    };
    struct HashText : std::hash<std::string_view> {
        using is_transparent = void;
    };

    void Start(ORX::ImmutableString inName, std::string_view inAttributes);
    void StartRecord(const Structure& inStructure, const Attributes& inAttributes);
    void StartProperty(ORX::ImmutableString inName, const Attributes& inAttributes);
    void StartText(ORX::ImmutableString inName, ORX::ImmutableString inKey);
    void AddReference(ORX::ImmutableString inName, const Attributes& inAttributes);
    void AddText(std::string_view inText);
    void EndText(std::string_view inName);
    void EndRecord(std::string_view inName);
    void Finish(Waiting& ioWaiting);

    Object& AddElement(ORX::ImmutableString inName, const Attributes& inAttributes);
    ORX::ORXUnknownRef CreateObject(std::string_view inClassID);

    const Structure& mRootStructure;
    ObjectTable& mTable;
    ReferenceGraph& mGraph;
    UnreadableObjects& mUnreadable;

    Object mRoot;
    std::vector<Record> mRecords; // from the root to the innermost
    std::vector<Waiting> mWaiting;
    Text mText;

    std::vector<std::shared_ptr<Object>> mElements; // used again, with their memory, for each child of the root
    std::size_t mElementsInUse = 0;
    std::unordered_map<std::string, ORX::CreateFunction, HashText, std::equal_to<>> mCreators;
};

} // namespace BE::ProjectLoader
