#include "Core/Serializer.h"

#include <memory>

#include "BE/Core/SerializationErrors.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/ProgressStage.h"
#include "Core/ReplacementFile.h"
#include "Core/SerializerTraceScope.h"
#include "Core/Storage/LargePages.h"
#include "Core/StorageResults.h"
#include "Core/UnreadableObjects.h"
#include "XML/XMLParser.h"
#include "XML/XMLWriter.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;
using ORX::ImmutableString;
using ORX::ORXUnknownRef;
using ORX::Result;

namespace BE {

namespace {

// Makes room at once: growing step by step would copy a large document twice over, each time into fresh memory.
struct TextSink final : DataSink {
    static constexpr std::size_t kBytesPerObject = 640; // more than the objects of a time line take on average

    explicit TextSink(const ValueTree& inTree)
    {
        text.reserve(inTree.root.GetIndexedValues().size() * kBytesPerObject);
        AskForLargePages(text.data(), text.capacity());
    }
    Result Write(const void* inData, ORX::UInt32 inSize) override
    {
        text.append(static_cast<const char*>(inData), inSize);
        return ORX::kResult_Success;
    }

    std::string text;
};

Result ReadRootObject(ImmutableString inKey, const IProgressRef& inProgress, const ValueTree& inTree,
                      ORXUnknownRef& outObject)
{
    ProgressStage stage(inProgress, 1, inTree.root.GetKeyedValues().size() + inTree.root.GetIndexedValues().size());
    UnreadableObjects unreadable;
    const ORXUnknownRef object =
        unreadable.ReadWithout([&] { return DataReaderImpl(inTree, inProgress, &unreadable).ReadObjectRef(inKey); });
    if (stage.Step(1)) return kResult_OperationCanceled;
    if (!object) return kResult_BadObjectData;
    outObject = object;
    return 0;
}

// To a loader, damaged binary data is bad data like any other.
Result ResultOfLoad(Result inParseResult)
{
    switch (inParseResult) {
    case kResult_UnreadableBinary:
    case kResult_NotBase64:
    case kResult_WrongChecksum: return kResult_BadObjectData;
    case kResult_NoChecksum: return kResult_ObjectTooOld;
    }
    return inParseResult;
}

template <class Parse>
Result Load(ImmutableString inKey, const IProgressRef& inProgress, ORXUnknownRef& outObject, Parse inParse)
{
    KEL_REQUIRE(!inKey.empty());
    ORXUnknownRef object;
    const Result result = RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        const ProgressStage stage(progress, 1, 2);
        try {
            ValueTree tree;
            const Result parsed = inParse(progress, tree);
            return ORX::ResultSucceeded(parsed) ? ReadRootObject(inKey, progress, tree, object) : ResultOfLoad(parsed);
        } catch (...) {
            return ResultOfBadData();
        }
    });
    if (ORX::ResultSucceeded(result)) outObject = std::move(object);
    return result;
}

// False when the document could not be loaded again, or not whole. Other exceptions are the objects' own. A host may
// edit the document from its progress, so that hears of the objects when all of them are in the tree.
bool WriteToTree(const ORXUnknownRef& inObject, ImmutableString inKey, const IProgressRef& inProgress,
                 ValueTree& outTree)
{
    try {
        DataWriterImpl(outTree, {}).WriteObjectRef(inKey, ISerializeableRef(inObject));
    } catch (const exIllegalData&) {
        LogFault(DescribeBadData());
        return false;
    }
    std::size_t left = outTree.root.GetIndexedValues().size() + outTree.uniqueObjects.size();
    for (ProgressStage stage(inProgress, 1, left); left > 0; --left)
        if (stage.Step(1)) throw exOperationCanceled();
    return true;
}

Result WriteToFile(const ValueTree& inTree, const UTF16String& inFilePath, const IProgressRef& inProgress)
{
    ReplacementFile file;
    if (!ORX::ResultSucceeded(file.Create(inFilePath))) return kResult_FileNotCreated;
    const Result result = WriteXMLDocument(file.GetFile(), inProgress, inTree);
    return ORX::ResultSucceeded(result) ? file.Commit() : result;
}

} // namespace

Result Serializer::LoadFromFile(const UTF16String& inFilePath, ImmutableString inKey, const IProgressRef& inProgress,
                                ORXUnknownRef& outObject)
{
    KEL_REQUIRE(!inFilePath.empty());
    return Load(inKey, inProgress, outObject, [&](const IProgressRef& progress, ValueTree& tree) {
        return ParseXMLFile(inFilePath, progress, tree);
    });
}

Result Serializer::LoadFromString(const std::string& inText, ImmutableString inKey, const IProgressRef& inProgress,
                                  ORXUnknownRef& outObject)
{
    return Load(inKey, inProgress, outObject,
                [&](const IProgressRef&, ValueTree& tree) { return ParseXMLString(inText, tree); });
}

Result Serializer::SaveToFile(const ORXUnknownRef& inObject, ImmutableString inKey, const UTF16String& inFilePath,
                              const IProgressRef& inProgress)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    KEL_REQUIRE(!inKey.empty());
    KEL_REQUIRE(!inFilePath.empty());

    const auto traced = [&](const char* inText) {
        return inKey.View() == "Project" ? std::make_unique<SerializerTraceScope>("BE.Serializer.SaveObject", 6, inText)
                                         : nullptr;
    };
    return RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        ValueTree tree;
        {
            const auto trace = traced("Writing project to value map");
            if (!WriteToTree(inObject, inKey, progress, tree)) return kResult_BadObjectData;
        }
        const ProgressStage stage(progress, 1, tree.GetCompositeCount());
        const auto trace = traced("Writing project value map to XML file");
        return WriteToFile(tree, inFilePath, progress);
    });
}

Result Serializer::SaveToString(const ORXUnknownRef& inObject, ImmutableString inKey, const IProgressRef& inProgress,
                                std::string& outText)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    KEL_REQUIRE(!inKey.empty());

    return RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        ValueTree tree;
        if (!WriteToTree(inObject, inKey, progress, tree)) return kResult_BadObjectData;
        const ProgressStage stage(progress, 1, 1);
        TextSink sink(tree);
        const Result result = WriteXMLDocument({sink, {}}, tree);
        if (ORX::ResultSucceeded(result)) outText = std::move(sink.text);
        return result;
    });
}

Result Serializer::Clone(const ORXUnknownRef& inObject, const IProgressRef& inProgress, ORXUnknownRef& outObject)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    const auto key = ImmutableString::CreateStatic("Clone");
    std::string text;
    const Result result = RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        try {
            return SaveToString(inObject, key, progress, text);
        } catch (...) {
            return ResultOfBadData();
        }
    });
    return ORX::ResultSucceeded(result) ? LoadFromString(text, key, inProgress, outObject) : result;
}

} // namespace BE
