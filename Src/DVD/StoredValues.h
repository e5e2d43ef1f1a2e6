#pragma once
#include "Core/Archive.h"
#include "Core/Unresolved.h"

namespace BE {

// Unlike other enumerations, those of discs are stored without a sign. A missing one is 0.
template <class Code>
void SerializeUnsignedCode(Archive& ar, Key inKey, Code& ioCode)
{
    ORX::UInt32 number = ar.IsWriting() ? ioCode : 0u;
    ar.Value(inKey, number);
    if (ar.IsReading()) ioCode = Code(number);
}

// For a host that stores a record by itself. The record holds no references, and has one form only.
template <class Record>
void SerializeWith(DataWriter& inWriter, const Record& inRecord)
{
    Archive ar(inWriter, 0);
    SerializeRecord(ar, const_cast<Record&>(inRecord));
}
template <class Record>
void SerializeWith(DataReader& inReader, Record& outRecord)
{
    Archive ar(inReader, 0);
    SerializeRecord(ar, outRecord);
}
template <class Record>
void SerializeWith(const Object& inElement, Record& outRecord)
{
    Unresolved none;
    Archive ar(inElement, 0, none);
    SerializeRecord(ar, outRecord);
}

} // namespace BE
