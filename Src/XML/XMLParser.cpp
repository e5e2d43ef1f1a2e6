/*
 * Parses XML from a file or a string into a ValueTree with the Xerces SAX2 parser. An input source
 * opens a stream, the parser pulls blocks from it, and XercesHandler receives the elements and
 * fills the tree. Each block passes a TagLimit before the parser sees it. Errors and cancellation
 * travel as exceptions through the parser and become result codes in ParseXML.
 */
#include "XML/XMLParser.h"

#include <xercesc/sax/InputSource.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>
#include <xercesc/util/BinInputStream.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLException.hpp>
#include <xercesc/util/XMLUni.hpp>

#include <algorithm>
#include <optional>

#include "BE/Core/DocumentResults.h"
#include "Core/ProgressStage.h"
#include "ORX/Files.h"
#include "XML/TagLimit.h"
#include "XML/XercesHandler.h"
#include "kelcore/Contract.h"

using kelcore::UTF16String;

namespace BE {

namespace {

// Starts the parser library on first use. It is never ended: others in the process may use it longer than we do.
xercesc::MemoryManager* ParserMemory()
{
    // The comma makes Initialize run first, as it is what sets fgMemoryManager. The static runs
    // both once, even with several threads.
    static xercesc::MemoryManager* const sMemory =
        (xercesc::XMLPlatformUtils::Initialize(), xercesc::XMLPlatformUtils::fgMemoryManager);
    return sMemory;
}

void ThrowIfFailed(ORX::Result inResult)
{
    if (!ORX::ResultSucceeded(inResult)) throw ParseException{inResult};
}

class DocumentStream : public xercesc::BinInputStream {
public:
    XMLSize_t readBytes(XMLByte* outBytes, XMLSize_t inMaximum) final
    {
        char* const bytes = reinterpret_cast<char*>(outBytes);
        // TagLimit does not measure a tag that lies within a single block, so no block may be
        // longer than the limit itself. This also keeps the size within 32 bits for the file
        // stream.
        const std::size_t count = Read(bytes, std::min<XMLSize_t>(inMaximum, TagLimit::kMaxBytes));
        if (!mTagLimit.Admits({bytes, count})) throw ParseException{kResult_BadDocument};
        mPosition += count;
        return count;
    }
    XMLFilePos curPos() const final { return mPosition; }
    const XMLCh* getContentType() const final { return nullptr; }

private:
    // Returns the number of bytes placed in outBytes, with 0 for the end of the input. Failures
    // are thrown.
    virtual std::size_t Read(char* outBytes, std::size_t inMaximum) = 0;

    TagLimit mTagLimit;
    XMLFilePos mPosition = 0;
};

class FileBinInputStream final : public DocumentStream {
public:
    FileBinInputStream(const UTF16String& inFilePath, const IProgressRef& inProgress)
    {
        ORX::UInt64 size = 0;
        ThrowIfFailed(mFile.Create(inFilePath, ORX::kFileMode_Read));
        ThrowIfFailed(ORX::File::SizeOnDisk(inFilePath, size));
        // The stage is optional only because its size is not known until the file has been opened
        // and measured.
        mStage.emplace(inProgress, 1, size);
    }

private:
    std::size_t Read(char* outBytes, std::size_t inMaximum) override
    {
        ORX::UInt32 count = 0;
        ThrowIfFailed(mFile.Read(outBytes, ORX::UInt32(inMaximum), count));
        // Step returns true when the user has cancelled. The exception is the only way out of the
        // running parser.
        if (mStage->Step(count)) throw ParseException{kResult_OperationCanceled};
        return count;
    }

    ORX::File mFile;
    std::optional<ProgressStage> mStage;
};

class FileInputSource final : public xercesc::InputSource {
public:
    FileInputSource(const UTF16String& inFilePath, const IProgressRef& inProgress)
        : InputSource(ParserMemory()), mFilePath(inFilePath), mProgress(inProgress)
    {}
    // The parser takes ownership of the stream and deletes it. If the file cannot be opened, the
    // constructor's exception leaves through here and ends up as the result of ParseXML.
    xercesc::BinInputStream* makeStream() const override { return new FileBinInputStream(mFilePath, mProgress); }

private:
    // References suffice because the source lives only as long as the call to ParseXML, and the
    // arguments outlive that.
    const UTF16String& mFilePath;
    const IProgressRef& mProgress;
};

class StringBinInputStream final : public DocumentStream {
public:
    explicit StringBinInputStream(const std::string& inText) : mText(inText) {}

private:
    std::size_t Read(char* outBytes, std::size_t inMaximum) override
    {
        // curPos still counts only the earlier blocks, as readBytes advances it after this call.
        // At the end of the text copy returns 0 and so ends the input.
        return mText.copy(outBytes, inMaximum, curPos());
    }

    const std::string& mText;
};

class StringInputSource final : public xercesc::InputSource {
public:
    explicit StringInputSource(const std::string& inText) : InputSource(ParserMemory()), mText(inText) {}
    xercesc::BinInputStream* makeStream() const override { return new StringBinInputStream(mText); }

private:
    const std::string& mText;
};

// Switches off validation, schemas and namespaces, so documents need only be well-formed and names
// arrive as they are written.
std::unique_ptr<xercesc::SAX2XMLReader> CreateReader()
{
    std::unique_ptr<xercesc::SAX2XMLReader> reader(xercesc::XMLReaderFactory::createXMLReader(ParserMemory()));
    for (const XMLCh* feature :
         {xercesc::XMLUni::fgSAX2CoreValidation, xercesc::XMLUni::fgSAX2CoreNameSpaces, xercesc::XMLUni::fgXercesSchema,
          xercesc::XMLUni::fgXercesSchemaFullChecking, xercesc::XMLUni::fgSAX2CoreNameSpacePrefixes})
        reader->setFeature(feature, false);

    // This scanner passes over document type declarations, so that no file can name others to be loaded or define
    // entities that grow without end. It is the fastest too.
    reader->setProperty(xercesc::XMLUni::fgXercesScannerName, const_cast<XMLCh*>(xercesc::XMLUni::fgWFXMLScanner));
    return reader;
}

// The tree may already hold part of the document when this fails, so callers must not use it
// unless the result is a success.
ORX::Result ParseXML(const xercesc::InputSource& inSource, ValueTree& ioTree)
try {
    const auto reader = CreateReader();
    XercesHandler handler(ioTree);
    reader->setContentHandler(&handler);
    reader->setErrorHandler(&handler);
    reader->parse(inSource);
    return ORX::kResult_Success;
} catch (const ParseException& refusal) {
    return refusal.result;
} catch (const xercesc::XMLException&) {
    return kResult_BadDocument;
} catch (const ORX::KELException&) {
    return kResult_BadDocument;
} catch (const xercesc::OutOfMemoryException&) {
    throw std::bad_alloc();
}

} // namespace

// An empty path is an error of the caller, while a path that is invalid comes back as a result.
ORX::Result ParseXMLFile(const UTF16String& inFilePath, const IProgressRef& inProgress, ValueTree& ioTree)
{
    KEL_REQUIRE(!inFilePath.empty());
    if (!ORX::PathUtils::IsValidPath(inFilePath)) return kResult_InvalidFilePath;
    if (!ORX::PathUtils::ExistsOnDisk(inFilePath) && !ORX::PathUtils::IsNormalizedPath(inFilePath))
        return kResult_NoFileToLoad;
    return ParseXML(FileInputSource(inFilePath, inProgress), ioTree);
}

ORX::Result ParseXMLString(const std::string& inText, ValueTree& ioTree)
{
    return ParseXML(StringInputSource(inText), ioTree);
}

} // namespace BE
