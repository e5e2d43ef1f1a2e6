#pragma once
#include "ORX/Strings.h"

namespace BE {

// The base of whatever is wrong with stored data. A load that ends with one answers a failure code.
struct exDataReaderException : ORX::Exception {
    exDataReaderException() noexcept : Exception("Data Read Failed") {}
};

// An object that this version of its class cannot read.
struct exIncomingObjectVersion : exDataReaderException {
    exIncomingObjectVersion(ORX::StdConstString inClassName, ORX::UInt32 inVersion)
        : className(std::move(inClassName)), version(inVersion)
    {}
    ORX::StdConstString className;
    ORX::UInt32 version;
};
struct exIncomingObjectVersionTooOld : exIncomingObjectVersion {
    using exIncomingObjectVersion::exIncomingObjectVersion;
};
struct exIncomingObjectVersionUnsupported : exIncomingObjectVersion { // too new
    using exIncomingObjectVersion::exIncomingObjectVersion;
};

// A value under the key is of another kind, or its text has too few numbers.
struct exInvalidDataFormat : exDataReaderException {
    explicit exInvalidDataFormat(ORX::ImmutableString inKey, kelcore::UTF16String inText = {})
        : key(inKey), text(std::move(inText))
    {}
    ORX::ImmutableString key;
    kelcore::UTF16String text;
};

// A part that the object cannot do without is missing.
struct exNestedDataNotFound : exDataReaderException {
    explicit exNestedDataNotFound(ORX::ImmutableString inKey) : key(inKey) {}
    ORX::ImmutableString key;
};

// The name of a stored property is none that a property map writes.
struct exInvalidKey : exDataReaderException {
    explicit exInvalidKey(ORX::ImmutableString inKey) : key(inKey) {}
    ORX::ImmutableString key;
};

// The number is the object's ID, or its position in a list.
struct exObjectNotFound : exDataReaderException {
    explicit exObjectNotFound(ORX::UInt32 inNumber) : number(inNumber) {}
    ORX::UInt32 number;
};

// The object names no class, or one that is not registered.
struct exClassIDNotFound : exDataReaderException {
    explicit exClassIDNotFound(ORX::UInt32 inObjectID) : objectID(inObjectID) {}
    ORX::UInt32 objectID;
};

// Two items of a stored map have the same key.
struct exMapInsertionFailure : exDataReaderException {
    exMapInsertionFailure(ORX::ImmutableString inKey, ORX::UInt32 inIndex) : key(inKey), index(inIndex) {}
    ORX::ImmutableString key;
    ORX::UInt32 index;
};

// Each value can be read, but together they make no sense.
struct exIllegalData : exDataReaderException {
    explicit exIllegalData(kelcore::UTF16String inMessage) : message(std::move(inMessage)) {}
    kelcore::UTF16String message;
};

struct exSerializeableTypeMismatch : ORX::Exception {
    exSerializeableTypeMismatch() noexcept : Exception("SerializeableTypeMismatch") {}
};
struct exUnrecognizedSerializeableType : ORX::Exception {
    exUnrecognizedSerializeableType() noexcept : Exception("UnrecognizedSerializeableType") {}
};
struct exOperationCanceled : ORX::Exception {
    exOperationCanceled() noexcept : Exception("BE: Operation canceled.") {}
};

} // namespace BE
