#include "Core/Serializer.h"

#include <memory>
#include <sstream>

#include "BE/Core/SerializationErrors.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/ProgressStage.h"
#include "Core/SerializerTraceScope.h"
#include "ORX/Files.h"
#include "XML/XMLParser.h"
#include "XML/XMLWriter.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;
using ORX::ImmutableString;
using ORX::ORXUnknownRef;
using ORX::Result;

namespace BE {

namespace {

// What the exception being handled says about the data that an object was made from.
Result ResultOfBadData()
{
    try {
        throw;
    } catch (const exIncomingObjectVersionTooOld&) {
        return kResult_ObjectTooOld;
    } catch (const exIncomingObjectVersionUnsupported&) {
        return kResult_ObjectTooNew;
    } catch (const exOperationCanceled&) {
        return kResult_OperationCanceled;
    } catch (const std::bad_alloc&) {
        return ORX::kResult_OutOfMemory;
    } catch (const std::exception&) { // damaged data breaks contracts, too
        return kResult_BadObjectData;
    } catch (int) { // an effect has values of an unknown type
        return kResult_BadObjectData;
    }
}

Result ReadRootObject(ImmutableString inKey, const IProgressRef& inProgress, const ValueTree& inTree,
                      ORXUnknownRef& outObject)
{
    ProgressStage stage(inProgress, 1, inTree.root.GetKeyedValues().size() + inTree.root.GetIndexedValues().size());
    const ORXUnknownRef object = DataReaderImpl(inTree, inProgress).ReadObjectRef(inKey);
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
    const ProgressStage stage(inProgress, 1, 2);
    try {
        ValueTree tree;
        const Result result = inParse(tree);
        return ORX::ResultSucceeded(result) ? ReadRootObject(inKey, inProgress, tree, outObject) : ResultOfLoad(result);
    } catch (...) {
        return ResultOfBadData();
    }
}

void WriteToTree(const ORXUnknownRef& inObject, ImmutableString inKey, const IProgressRef& inProgress,
                 ORX::UInt64 inTotal, ValueTree& outTree)
{
    const ProgressStage stage(inProgress, 1, inTotal);
    DataWriterImpl(outTree, inProgress).WriteObjectRef(inKey, ISerializeableRef(inObject));
}

// What a save answers when it runs out of memory or is cancelled. Other exceptions are the objects' own.
template <class Save>
Result ResultOfSave(Save inSave)
try {
    return inSave();
} catch (const std::bad_alloc&) {
    return ORX::kResult_OutOfMemory;
} catch (const exOperationCanceled&) {
    return kResult_OperationCanceled;
}

// Deletes a file at the end of its scope, unless it is kept.
struct FileRemover {
    const UTF16String& path;
    bool isKept = false;
    ~FileRemover()
    {
        if (!isKept) ORX::File::Delete(path);
    }
};

Result WriteToFile(const ValueTree& inTree, const UTF16String& inFilePath, const IProgressRef& inProgress)
{
    const bool isReplacing = ORX::PathUtils::ExistsOnDisk(inFilePath);
    const UTF16String path = isReplacing ? ORX::File::MakeUniqueTempPath(inFilePath) : inFilePath;

    ORX::File file;
    if (!ORX::ResultSucceeded(file.Create(path, ORX::kFileMode_Write))) return kResult_FileNotCreated;
    FileRemover remover{path};

    Result result = WriteXMLDocument(file, inProgress, inTree);
    if (isReplacing && ORX::ResultSucceeded(result)) result = ORX::File::SwapTempFile(path, inFilePath);
    remover.isKept = ORX::ResultSucceeded(result);
    return result;
}

} // namespace

Result Serializer::LoadFromFile(const UTF16String& inFilePath, ImmutableString inKey, const IProgressRef& inProgress,
                                ORXUnknownRef& outObject)
{
    KEL_REQUIRE(!inFilePath.empty());
    return Load(inKey, inProgress, outObject,
                [&](ValueTree& tree) { return ParseXMLFile(inFilePath, inProgress, tree); });
}

Result Serializer::LoadFromString(const std::string& inText, ImmutableString inKey, const IProgressRef& inProgress,
                                  ORXUnknownRef& outObject)
{
    return Load(inKey, inProgress, outObject, [&](ValueTree& tree) { return ParseXMLString(inText, tree); });
}

Result Serializer::SaveToFile(const ORXUnknownRef& inObject, ImmutableString inKey, const UTF16String& inFilePath,
                              const IProgressRef& inProgress, ORX::UInt64 inTotal)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    KEL_REQUIRE(!inKey.empty());
    KEL_REQUIRE(!inFilePath.empty());

    const auto traced = [&](const char* inText) {
        return inKey.View() == "Project" ? std::make_unique<SerializerTraceScope>("BE.Serializer.SaveObject", 6, inText)
                                         : nullptr;
    };
    return ResultOfSave([&] {
        ValueTree tree;
        {
            const auto trace = traced("Writing project to value map");
            WriteToTree(inObject, inKey, inProgress, inTotal, tree);
        }
        const ProgressStage stage(inProgress, 1, inTotal);
        const auto trace = traced("Writing project value map to XML file");
        return WriteToFile(tree, inFilePath, inProgress);
    });
}

Result Serializer::SaveToString(const ORXUnknownRef& inObject, ImmutableString inKey, const IProgressRef& inProgress,
                                ORX::UInt64 inTotal, std::string& outText)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    KEL_REQUIRE(!inKey.empty());

    return ResultOfSave([&] {
        ValueTree tree;
        WriteToTree(inObject, inKey, inProgress, inTotal, tree);
        const ProgressStage stage(inProgress, 1, inTotal);
        std::ostringstream text;
        StreamDataSink sink(text);
        const Result result = WriteXMLDocument({sink, {}}, tree);
        if (ORX::ResultSucceeded(result)) outText = std::move(text).str();
        return result;
    });
}

Result Serializer::Clone(const ORXUnknownRef& inObject, const IProgressRef& inProgress, ORXUnknownRef& outObject)
{
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE(ISerializeableRef(inObject) != NULL);
    const auto key = ImmutableString::CreateStatic("Clone");
    try {
        std::string text;
        const Result result = SaveToString(inObject, key, inProgress, 1, text);
        return ORX::ResultSucceeded(result) ? LoadFromString(text, key, inProgress, outObject) : result;
    } catch (...) {
        return ResultOfBadData();
    }
}

} // namespace BE
