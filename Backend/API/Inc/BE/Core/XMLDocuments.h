#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Core/DataReader.h"
#include "BE/Core/DataWriter.h"

// Documents without a project around them. The objects are made by their class IDs.
namespace BE {

// Gives access to the values of a document.
struct IXMLFileReader : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IXMLFileReader, "FBAB9A58-CF8E-4D98-866F-E9DEDB679CE9")
    // A second document adds its values to those of the first.
    virtual ORX::Result Read(const kelcore::UTF16String& inFilePath) = 0;
    // Empty until a document was read. For use while this object lives.
    virtual ORX::ObjectPtr<DataReader> GetDataReader() const = 0;
};
using IXMLFileReaderRef = ORX::InterfaceRef<IXMLFileReader>;

// Takes values, then writes them to any number of files.
struct IXMLFileWriter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IXMLFileWriter, "85B98C96-459C-45D5-B532-DFDD3E94E246")
    virtual ORX::ObjectPtr<DataWriter> GetDataWriter() const = 0;          // for use while this object lives
    virtual ORX::Result Write(const kelcore::UTF16String& inFilePath) = 0; // in place of what is there
};
using IXMLFileWriterRef = ORX::InterfaceRef<IXMLFileWriter>;

// Makes the object that a document holds under a key.
struct IXMLStringReader : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IXMLStringReader, "2C1D61EA-B171-4B8D-8CFB-E8B278EB957F")
    virtual ORX::Result Read(const std::string& inText, ORX::ImmutableString inKey, ORX::ORXUnknownRef& outObject) = 0;
};
using IXMLStringReaderRef = ORX::InterfaceRef<IXMLStringReader>;

// Makes a document that holds an object under a key.
struct IXMLStringWriter : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IXMLStringWriter, "4D0616E0-13A7-4231-9988-4ABB89173208")
    virtual ORX::Result Write(const ORX::ORXUnknownRef& inObject, ORX::ImmutableString inKey, std::string& outText) = 0;
};
using IXMLStringWriterRef = ORX::InterfaceRef<IXMLStringWriter>;

} // namespace BE
