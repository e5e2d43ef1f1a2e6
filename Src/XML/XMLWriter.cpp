/*
 * Writes a ValueTree as an indented XML document. WriteXMLDocument writes the frame, the children
 * of the root and then the unique objects, while ElementWriter descends through the tree and picks
 * the form of each element from the type of its value. All output goes through an XMLOutputBuffer
 * to the sink. A failing sink, failed encoding or cancellation throws WriteException, which
 * unwinds the recursion and becomes the result.
 */
#include "XML/XMLWriter.h"

#include <charconv>

#include "BE/Core/DocumentResults.h"
#include "Core/ElementNames.h"
#include "MF/Base64.h"
#include "XML/Checksum.h"
#include "XML/XMLOutputBuffer.h"

using ORX::ImmutableString;
using kelcore::utility::Guid;

namespace BE {

namespace {

// Means that no Index attribute is written. It must differ from the value below, which does appear
// in the document, as Index="4294967295".
constexpr std::size_t kNoIndex = ~std::size_t(0);
constexpr std::size_t kIndexOfUniqueObjects = 0xFFFFFFFF; // readers take it for none

// The tree of a project is far larger than any cache. An object's parts lie right behind it.
constexpr std::size_t kLookAhead = 4;
// Asks for the first 12 lines of 64 bytes, 768 bytes in all. Reaching past the end of a small
// object does no harm, as a prefetch never faults.
void Prefetch(const StoredValue& inValue)
{
    constexpr std::size_t kCacheLine = 64, kLineCount = 12;
    if (const auto* const composite = std::get_if<const CompositeValue*>(&inValue))
        for (std::size_t line = 0; line < kLineCount; ++line)
            __builtin_prefetch(reinterpret_cast<const char*>(*composite) + line * kCacheLine);
}

// Writes one element for each value that it visits.
class ElementWriter {
public:
    ElementWriter(XMLOutputBuffer& ioOutput, const IProgressRef& inProgress) : mOutput(ioOutput), mProgress(inProgress)
    {}

    // Keyed values come first and without an index. Indexed ones count up from GetFirstIndex: if
    // that is 3, the first two get 3 and 4.
    void WriteChildren(const CompositeValue& inParent)
    {
        for (const auto& [key, value] : inParent.GetKeyedValues())
            WriteElement(ElementNames::FromKey(key), kNoIndex, value);
        std::size_t index = inParent.GetFirstIndex();
        for (auto rest = inParent.GetIndexedValues(); !rest.empty(); rest = rest.subspan(1)) {
            // The object four places ahead is fetched while the current one is written. The size
            // check keeps the last four rounds from reading past the end.
            if (rest.size() > kLookAhead) Prefetch(rest[kLookAhead].value);
            WriteElement(ElementNames::FromKey(rest.front().key), index++, rest.front().value);
        }
    }

    void WriteObjectElement(ImmutableString inName, std::size_t inIndex, const CompositeValue& inValue);

private:
    void WriteElement(ImmutableString inName, std::size_t inIndex, const StoredValue& inValue);
    void WriteBinaryElement(ImmutableString inName, std::span<const ORX::UInt8> inData);

    void BeginStartTag(ImmutableString inName)
    {
        mOutput.Write(mIndentation);
        mOutput.Write("<");
        mOutput.Write(inName.View());
    }
    void WriteEndTag(ImmutableString inName)
    {
        mOutput.Write("</");
        mOutput.Write(inName.View());
        mOutput.Write(">\n");
    }

    // The name comes with the blank before it and the quotation mark behind it.
    void WriteAttribute(std::string_view inName, std::string_view inValue)
    {
        mOutput.Write(inName);
        mOutput.Write(inValue);
        mOutput.Write("\"");
    }
    void WriteAttribute(std::string_view inName, ORX::UInt64 inNumber)
    {
        // The largest 64-bit number, 18446744073709551615, has exactly 20 digits. No terminator is
        // needed, as the view ends where to_chars stopped.
        char digits[20];
        WriteAttribute(inName, {digits, std::to_chars(digits, std::end(digits), inNumber).ptr});
    }
    void WriteIndex(std::size_t inIndex)
    {
        if (inIndex != kNoIndex) WriteAttribute(" Index=\"", inIndex);
    }

    XMLOutputBuffer& mOutput;
    const IProgressRef& mProgress;
    // One tab per level. It starts with one because the outermost elements already stand inside
    // the KestraneData element.
    std::string mIndentation = "\t";
};

void ElementWriter::WriteElement(ImmutableString inName, std::size_t inIndex, const StoredValue& inValue)
{
    if (const auto* composite = std::get_if<const CompositeValue*>(&inValue))
        return WriteObjectElement(inName, inIndex, **composite);
    if (const auto* data = std::get_if<std::span<const ORX::UInt8>>(&inValue)) return WriteBinaryElement(inName, *data);

    BeginStartTag(inName);
    if (const auto* text = std::get_if<std::string_view>(&inValue)) {
        mOutput.Write(">");
        mOutput.WriteEscaped(*text);
        return WriteEndTag(inName);
    }
    WriteIndex(inIndex);
    if (const auto* object = std::get_if<ObjectRefValue>(&inValue))
        WriteAttribute(" ObjectRef=\"", object->objectID);
    else
        WriteAttribute(" ObjectURef=\"", std::get<UniqueObjectRefValue>(inValue).uniqueID.AsUTF8String());
    mOutput.Write("/>\n");
}

void ElementWriter::WriteBinaryElement(ImmutableString inName, std::span<const ORX::UInt8> inData)
{
    // An empty value leaves no element at all.
    if (inData.empty()) return;
    std::string text;
    const ORX::Result result = MF::EncodeBinaryDataToUTF8String({inData.begin(), inData.end()}, text);
    if (!ORX::ResultSucceeded(result)) throw WriteException{result};

    BeginStartTag(inName);
    WriteAttribute(" Encoding=\"", "base64");
    // Computed from the raw bytes rather than from their base64 text, so a reader has to decode
    // before comparing.
    WriteAttribute(" Checksum=\"", Checksum(inData));
    mOutput.Write(">");
    // Base64 uses no character that XML gives a meaning to, so the slower escaping is not needed.
    mOutput.Write(text);
    WriteEndTag(inName);
}

// Three forms are possible. An object with an ID gets ObjectID, ClassID and Version but no Index.
// One with only a unique ID gets ObjectUID, ClassID, Version and Index. One with neither gets just
// Version and Index.
void ElementWriter::WriteObjectElement(ImmutableString inName, std::size_t inIndex, const CompositeValue& inValue)
{
    const bool isUnique = inValue.objectID == 0 && !(inValue.uniqueID == Guid());
    BeginStartTag(inName);
    if (inValue.objectID != 0) WriteAttribute(" ObjectID=\"", inValue.objectID);
    if (isUnique) WriteAttribute(" ObjectUID=\"", inValue.uniqueID.AsUTF8String());
    if (inValue.objectID != 0 || isUnique) WriteAttribute(" ClassID=\"", inValue.classID.AsUTF8String());
    WriteAttribute(" Version=\"", inValue.version);
    if (inValue.objectID == 0) WriteIndex(inIndex);
    mOutput.Write(">\n");

    // The children stand one tab deeper, and the tab must be gone again before the end tag is
    // indented.
    mIndentation.push_back('\t');
    WriteChildren(inValue);
    mIndentation.pop_back();

    mOutput.Write(mIndentation);
    WriteEndTag(inName);
    // Counts an object once it is complete, so the objects inside it are counted before it.
    if (mProgress && mProgress->Step(1)) throw WriteException{kResult_OperationCanceled};
}

} // namespace

ORX::Result WriteXMLDocument(const XMLWriterTarget& inTarget, const ValueTree& inTree)
try {
    XMLOutputBuffer output(inTarget.sink);
    ElementWriter elements(output, inTarget.progress);
    output.Write("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<KestraneData Version=\"3\">\n");
    elements.WriteChildren(inTree.root);
    for (const auto& [id, object] : inTree.uniqueObjects)
        elements.WriteObjectElement(ElementNames::FromKey(object.className), kIndexOfUniqueObjects, *object.value);
    output.Write("</KestraneData>\n");
    // The buffer does not flush when it is destroyed, so without this call the last block would be
    // lost.
    output.Flush();
    return ORX::kResult_Success;
} catch (const WriteException& stop) {
    return stop.result;
}

ORX::Result WriteXMLDocument(ORX::File& ioFile, const IProgressRef& inProgress, const ValueTree& inTree)
{
    FileDataSink sink(ioFile);
    const ORX::Result written = WriteXMLDocument({sink, inProgress}, inTree);
    // The file is left open here, and closing it is up to its owner.
    if (!ORX::ResultSucceeded(written)) return written;
    // Both calls run before the loop looks at either result, so the file is closed even when
    // flushing failed. The error from flushing is returned first.
    for (const ORX::Result ended : {ioFile.Flush(), ioFile.Close()}) // a full disk may show only now
        if (!ORX::ResultSucceeded(ended)) return ended;
    return written;
}

} // namespace BE
