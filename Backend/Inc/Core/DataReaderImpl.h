#pragma once
#include "BE/Core/DataReader.h"
#include "BE/Host/Progress.h"
#include "Core/ValueTree.h"

namespace BE {

class UnreadableObjects;

// Makes a graph of objects from a value tree, which must outlive it and stays as it is. An object is made when the
// first reference to it is read. Progress advances by one for each; when it asks to cancel, exOperationCanceled is
// thrown.
class DataReaderImpl final : public DataReader {
public:
    explicit DataReaderImpl(const ValueTree& inTree, const IProgressRef& inProgress = nullptr,
                            UnreadableObjects* ioUnreadable = nullptr); // without one, the first fault is thrown

    ORX::Result ReadValue(ORX::ImmutableString inKey, SerializeableValueBase& ioValue) override;
    ORX::Result ReadBinary(ORX::ImmutableString inKey, MF::BinaryData& ioData) override;
    ISerializeableRef ReadObjectRef(ORX::ImmutableString inKey) override;
    ISerializeableRef ReadIndexedObjectRef(ORX::UInt32 inPosition) override;
    ORX::ObjectPtr<DataReader> GetNestedReader(ORX::UInt32 inPosition) override;
    ORX::ObjectPtr<DataReader> GetNestedReader(ORX::ImmutableString inKey) override;
    bool ReadBase(ORX::ImmutableString inKey, bool inRequired, const InSerializerBase& inPart) override;
    void ReadItems(ORX::ImmutableString inKey, const InserterBase& inInserter) override;
    const StoredValue* GetKeyAt(ORX::UInt32 inPosition, ORX::ImmutableString& outKey) const override;
    ORX::UInt32 GetVersion() const override { return mRecord.version; }
    ORX::Result ReadValueAt(ORX::UInt32 inPosition, SerializeableValueBase& ioValue) override;
    ORX::ObjectPtr<DataReader> GetPart(ORX::ImmutableString inKey, ORX::UInt32 inNewestVersion) override;

private:
    struct Pass;

    DataReaderImpl(const CompositeValue& inRecord, const CompositeValue& inScope, ORX::ObjectPtr<Pass> inPass);
    template <class T, class Fault, class Where>
    const T* Expect(const StoredValue* inValue, const Where& inWhere) const;
    const CompositeValue* FindRecord(ORX::ImmutableString inKey) const;
    ISerializeableRef Follow(const StoredValue* inReference, ORX::UInt32 inPosition);
    ISerializeableRef ReadObject(const StoredValue& inReference, ORX::UInt32 inPosition);
    ISerializeableRef MakeObject(const CompositeValue& inRecord);

    const CompositeValue& mRecord; // where the values are
    const CompositeValue& mScope;  // holds the objects that the values refer to
    ORX::ObjectPtr<Pass> mPass;
};

} // namespace BE
