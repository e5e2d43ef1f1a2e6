/*
 * Puts the reading and writing of XML behind four classes that the class factory creates. The file
 * classes work on a ValueTree of their own: the reader parses a file into it and then offers a
 * DataReader, while the writer offers a DataWriter first and writes the tree out on request. The
 * string classes keep no state and pass straight on to Serializer.
 */
#include "XML/XMLClasses.h"

#include "BE/Core/XMLDocuments.h"
#include "Core/DataReaderImpl.h"
#include "Core/DataWriterImpl.h"
#include "Core/ReplacementFile.h"
#include "Core/Serializer.h"
#include "ORX/ClassFactory.h"
#include "XML/XMLParser.h"
#include "XML/XMLWriter.h"

using kelcore::UTF16String;
using ORX::ImmutableString;
using ORX::ORXUnknownRef;
using ORX::Result;

namespace BE {

namespace {

class XMLFileReader final : public IXMLFileReader {
    ORX_OBJECT(XMLFileReader, IXMLFileReader)
public:
    Result Read(const UTF16String& inFilePath) override
    {
        const Result result = ParseXMLFile(inFilePath, {}, mTree);
        // GetDataReader returns null until a Read has succeeded, so callers must look at the
        // result first.
        if (ORX::ResultSucceeded(result)) mReader = std::make_shared<DataReaderImpl>(mTree);
        return result;
    }
    ORX::ObjectPtr<DataReader> GetDataReader() const override { return mReader; }

private:
    ValueTree mTree;
    ORX::ObjectPtr<DataReader> mReader;
};

class XMLFileWriter final : public IXMLFileWriter {
    ORX_OBJECT(XMLFileWriter, IXMLFileWriter)
public:
    ORX::ObjectPtr<DataWriter> GetDataWriter() const override { return mWriter; }
    // Call this after the values have gone in through GetDataWriter.
    Result Write(const UTF16String& inFilePath) override
    {
        ReplacementFile file;
        Result result = file.Create(inFilePath);
        if (ORX::ResultSucceeded(result)) result = WriteXMLDocument(file.GetFile(), {}, mTree);
        // WriteXMLDocument has flushed and closed the file by now. After any failure Commit is not
        // reached, and the first error is returned.
        return ORX::ResultSucceeded(result) ? file.Commit() : result;
    }

private:
    // Must stay ahead of mWriter, whose initializer uses it: members are initialized in the order
    // of their declaration.
    ValueTree mTree;
    ORX::ObjectPtr<DataWriter> mWriter = std::make_shared<DataWriterImpl>(mTree);
};

class XMLStringReader final : public IXMLStringReader {
    ORX_OBJECT(XMLStringReader, IXMLStringReader)
public:
    Result Read(const std::string& inText, ImmutableString inKey, ORXUnknownRef& outObject) override
    {
        return Serializer::LoadFromString(inText, inKey, {}, outObject);
    }
};

class XMLStringWriter final : public IXMLStringWriter {
    ORX_OBJECT(XMLStringWriter, IXMLStringWriter)
public:
    Result Write(const ORXUnknownRef& inObject, ImmutableString inKey, std::string& outText) override
    {
        return Serializer::SaveToString(inObject, inKey, {}, outText);
    }
};

} // namespace

// The classes are local to this source file, so the factory is the only way for others to create
// them.
void RegisterXMLClasses()
{
    using namespace ORX::ClassFactory;
    RegisterORXClass(kXMLFileReaderClassID, "kXMLFileReaderClassID", "XMLFileReader", CreateObject<XMLFileReader>);
    RegisterORXClass(kXMLFileWriterClassID, "kXMLFileWriterClassID", "XMLFileWriter", CreateObject<XMLFileWriter>);
    RegisterORXClass(kXMLStringReaderClassID, "kXMLStringReaderClassID", "XMLStringReader",
                     CreateObject<XMLStringReader>);
    RegisterORXClass(kXMLStringWriterClassID, "kXMLStringWriterClassID", "XMLStringWriter",
                     CreateObject<XMLStringWriter>);
}

} // namespace BE
