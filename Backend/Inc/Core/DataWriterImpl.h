#pragma once
#include "BE/Core/DataWriter.h"
#include "BE/Host/Progress.h"
#include "Core/ValueTree.h"

namespace BE {

// Writes a graph of objects into a value tree, which must outlive it. Progress advances by one for each object; when it
// asks to cancel, exOperationCanceled leaves the writer and the tree is of no use.
class DataWriterImpl final : public DataWriter {
    struct Scope;
    struct Pass;

public:
    explicit DataWriterImpl(ValueTree& ioTree, const IProgressRef& inProgress = nullptr);
    DataWriterImpl(CompositeValue& ioRecord, ORX::ObjectPtr<Scope> inScope, ORX::ObjectPtr<Pass> inPass); // nested

    void WriteValue(ORX::ImmutableString inKey, const SerializeableValueBase& inValue) override;
    void WriteValueCopy(ORX::ImmutableString inKey, const StoredValue& inValue) override;
    void WriteBinary(ORX::ImmutableString inKey, const MF::BinaryData& inData) override;
    void WriteIndexedValue(ORX::ImmutableString inKey, ORX::UInt32 inIndex,
                           const SerializeableValueBase& inValue) override;
    void WriteObjectRef(ORX::ImmutableString inKey, const ISerializeableRef& inObject) override;
    void WriteIndexedObjectRef(ORX::ImmutableString inKey, ORX::UInt32 inIndex,
                               const ISerializeableRef& inObject) override;
    void WriteBase(ORX::ImmutableString inKey, const SerializeOutBase& inPart) override;
    void WriteItems(ORX::ImmutableString inKey, const WriteItemsBase& inItems) override;
    ORX::ObjectPtr<DataWriter> CreateNestedWriter(ORX::ImmutableString inKey, ORX::UInt32 inIndex) override;
    ORX::ObjectPtr<DataWriter> CreateNestedWriter(ORX::ImmutableString inKey) override;
    void SetVersion(ORX::UInt32 inVersion) override { mRecord.version = inVersion; }

private:
    StoredValue WriteObject(const ISerializeableRef& inObject);
    StoredValue WriteUniqueObject(const IUniqueSerializeableRef& inUnique, const ISerializeableRef& inObject);
    void WriteContent(const ISerializeableRef& inObject, CompositeValue& outRecord,
                      const ORX::ObjectPtr<Scope>& inScope);

    CompositeValue& mRecord;      // where the values go
    ORX::ObjectPtr<Scope> mScope; // where the objects go that the values refer to
    ORX::ObjectPtr<Pass> mPass;
};

} // namespace BE
