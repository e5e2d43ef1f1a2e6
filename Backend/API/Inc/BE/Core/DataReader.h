#pragma once
#include "BE/Core/Serializeable.h"
#include "BE/Core/SerializeableValue.h"
#include "MF/Types.h"
#include "ORX/Sharing.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

struct StoredValue;

inline constexpr ORX::Result kResult_KeyNotFound = ORX::Result(0xA00C006B);

// Gives the stored state of an object back. Where there is nothing under a key, the caller's value stays as it is. A
// value of another kind than asked for is an error (exDataReaderException); a text that is no number reads as 0.
class BE_EXPORT DataReader {
public:
    virtual ~DataReader() = default;

    virtual ORX::Result ReadValue(ORX::ImmutableString inKey, SerializeableValueBase& ioValue) = 0;
    virtual ORX::Result ReadBinary(ORX::ImmutableString inKey, MF::BinaryData& ioData) = 0;

    // The same object for every reference to it; empty when there is no reference. It may still be reading itself.
    virtual ISerializeableRef ReadObjectRef(ORX::ImmutableString inKey) = 0;
    virtual ISerializeableRef ReadIndexedObjectRef(ORX::UInt32 inPosition) = 0;

    // Empty when there is no such record.
    virtual ORX::ObjectPtr<DataReader> GetNestedReader(ORX::UInt32 inPosition) = 0;
    virtual ORX::ObjectPtr<DataReader> GetNestedReader(ORX::ImmutableString inKey) = 0;

    // The record of a base class: calls the function with it, or answers false. A required one throws when missing.
    struct InSerializerBase {
        virtual void operator()(ORX::UInt32 inVersion, DataReader& inReader) const = 0;
        virtual ~InSerializerBase() = default;
    };
    virtual bool ReadBase(ORX::ImmutableString inKey, bool inRequired, const InSerializerBase& inPart) = 0;

    // A list: calls the function with each object.
    struct InserterBase {
        virtual void operator()(const ISerializeableRef& inObject) const = 0;
        virtual ~InserterBase() = default;
    };
    virtual void ReadItems(ORX::ImmutableString inKey, const InserterBase& inInserter) = 0;

    // The value at a position among those with keys, or null.
    virtual const StoredValue* GetKeyAt(ORX::UInt32 inPosition, ORX::ImmutableString& outKey) const = 0;
    virtual ORX::UInt32 GetVersion() const = 0; // of the record being read
    virtual ORX::Result ReadValueAt(ORX::UInt32 inPosition, SerializeableValueBase& ioValue) = 0;

    // The record of a base class that every object has. Throws when it is missing; but what a damaged document is
    // opened without is an empty one of the newest version.
    virtual ORX::ObjectPtr<DataReader> GetPart(ORX::ImmutableString inKey, ORX::UInt32 inNewestVersion) = 0;

    // Reads what the base class T of an object wrote.
    template <class T>
    struct InSerializer final : InSerializerBase {
        explicit InSerializer(T* inObject) : mObject(inObject) {}
        void operator()(ORX::UInt32 inVersion, DataReader& inReader) const override
        {
            mObject->T::SerializeIn(inVersion, inReader);
        }
        T* mObject;
    };

    // Appends to a container of references. An object without their interface becomes an empty one.
    template <class Container>
    struct Inserter final : InserterBase {
        explicit Inserter(Container& ioItems) : mItems(ioItems) {}
        void operator()(const ISerializeableRef& inObject) const override
        {
            mItems.insert(mItems.end(), typename Container::value_type(inObject));
        }
        Container& mItems;
    };

    // Values of several numbers. Too few of them are an error.
    ORX::Result ReadRect(ORX::ImmutableString inKey, ORX::ParamRect& ioRect);
    ORX::Result ReadPoint(ORX::ImmutableString inKey, ORX::ParamPoint<ORX::SInt32>& ioPoint);
    ORX::Result ReadDimension(ORX::ImmutableString inKey, ORX::ParamDimension& ioDimension);
    ORX::Result ReadFPoint32(ORX::ImmutableString inKey, ORX::ParamPoint<float>& ioPoint);
    ORX::Result ReadFPoint64(ORX::ImmutableString inKey, ORX::ParamPoint<double>& ioPoint);
    ORX::Result ReadColor(ORX::ImmutableString inKey, ORX::ParamColor& ioColor);
    ORX::Result ReadPAR(ORX::ImmutableString inKey, kelmediatypes::PixelAspectRatio& ioRatio);
    ORX::Result ReadPixelAspectRatio(ORX::ImmutableString inKey,
                                     kelmediatypes::PixelAspectRatio& ioRatio); // 16 bits below
    ORX::Result ReadDate(ORX::ImmutableString inKey, ORX::Date& ioDate);        // midnight, local standard time

    ORX::Result ReadString(ORX::ImmutableString inKey, kelcore::UTF16String& ioText);
    ORX::Result ReadTime(ORX::ImmutableString inKey, kelmediatypes::TickTime& ioTime);
};

} // namespace BE
