#pragma once
#include "BE/Core/Serializeable.h"
#include "BE/Core/SerializeableValue.h"
#include "MF/Types.h"
#include "ORX/Sharing.h"
#include "ORX/Values.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

struct StoredValue;

// Takes the state of an object, value by value. The first value of a key stays.
class BE_EXPORT DataWriter {
public:
    virtual ~DataWriter() = default;

    virtual void WriteValue(ORX::ImmutableString inKey, const SerializeableValueBase& inValue) = 0;
    virtual void WriteValueCopy(ORX::ImmutableString inKey, const StoredValue& inValue) = 0;
    virtual void WriteBinary(ORX::ImmutableString inKey, const MF::BinaryData& inData) = 0;
    virtual void WriteIndexedValue(ORX::ImmutableString inKey, ORX::UInt32 inIndex,
                                   const SerializeableValueBase& inValue) = 0;

    // An object is written once per document, when the first reference to it is. It must not be empty.
    virtual void WriteObjectRef(ORX::ImmutableString inKey, const ISerializeableRef& inObject) = 0;
    virtual void WriteIndexedObjectRef(ORX::ImmutableString inKey, ORX::UInt32 inIndex,
                                       const ISerializeableRef& inObject) = 0;

    // The record of a base class, or a list, with a writer of its own.
    struct SerializeOutBase {
        virtual void operator()(DataWriter& inWriter) const = 0;
        virtual ~SerializeOutBase() = default;
    };
    struct WriteItemsBase : SerializeOutBase {};
    virtual void WriteBase(ORX::ImmutableString inKey, const SerializeOutBase& inPart) = 0;
    virtual void WriteItems(ORX::ImmutableString inKey, const WriteItemsBase& inItems) = 0;
    virtual ORX::ObjectPtr<DataWriter> CreateNestedWriter(ORX::ImmutableString inKey, ORX::UInt32 inIndex) = 0;
    virtual ORX::ObjectPtr<DataWriter> CreateNestedWriter(ORX::ImmutableString inKey) = 0;

    virtual void SetVersion(ORX::UInt32 inVersion) = 0; // of the record being written

    // Writes what the base class T of an object writes.
    template <class T>
    struct SerializeOutFunc final : SerializeOutBase {
        explicit SerializeOutFunc(const T* inObject) : mObject(inObject) {}
        void operator()(DataWriter& inWriter) const override
        {
            inWriter.SetVersion(mObject->T::GetVersion());
            mObject->T::SerializeOut(inWriter);
        }
        const T* mObject;
    };

    // Writes the references of a container in their order.
    template <class Container>
    struct WriteItemsFunc final : WriteItemsBase {
        WriteItemsFunc(const Container& inItems, ORX::ImmutableString inItemKey) : mItems(inItems), mItemKey(inItemKey)
        {}
        void operator()(DataWriter& inWriter) const override
        {
            ORX::UInt32 index = 0;
            for (const auto& item : mItems) inWriter.WriteIndexedObjectRef(mItemKey, index++, ISerializeableRef(item));
        }
        const Container& mItems;
        ORX::ImmutableString mItemKey;
    };

    void WriteString(ORX::ImmutableString inKey, const kelcore::UTF16String& inText);
    void WriteRect(ORX::ImmutableString inKey, const ORX::ParamRect& inRect);
    void WriteByteTriple(ORX::ImmutableString inKey, const ORX::ParamColor& inColor); // red, green, blue
};

BE_EXPORT void WritePixelAspectRatio(DataWriter& inWriter, ORX::ImmutableString inKey,
                                     const kelmediatypes::PixelAspectRatio& inRatio);

} // namespace BE
