#include "Core/DataWriterImpl.h"

#include <unordered_map>

#include "Core/ReferenceDepth.h"
#include "Core/VisitedObjects.h"
#include "kelcore/Contract.h"

using kelcore::utility::Guid;
using ORX::ImmutableString;

namespace BE {

// Numbers objects from 1 in the order in which they are reached, and keeps their records side by side.
struct DataWriterImpl::Scope {
    explicit Scope(CompositeValue& ioRecords) : records(ioRecords) {}

    CompositeValue& records;
    VisitedObjects objects;
    std::vector<ReferenceDepth::Number> numbers; // of each, among those of all scopes
};

struct DataWriterImpl::Pass {
    struct UniqueObject {
        const ORX::ORXUnknown* object; // the tree holds it
        ReferenceDepth::Number number;
    };

    ValueTree& tree;
    IProgressRef progress;
    ORX::ObjectPtr<Scope> documentScope;
    ReferenceDepth depth = {};
    // Also tells which unique objects are written, faster than the tree's list.
    std::unordered_map<Guid, UniqueObject> uniqueObjects = {};
    std::unordered_map<const ORX::ORXUnknown*, Guid> newIDs = {};

    // The ID of the object in the document, and whether it is to be written. What came from a copy of this project has
    // the ID of what it was copied from, but neither may be lost for the other: the later one gets a new ID.
    std::pair<Guid, bool> Enter(const ORX::ORXUnknownRef& inObject, const Guid& inOwnID)
    {
        const UniqueObject entered{inObject.Get(), depth.GetNextNumber()};
        const auto [known, isNew] = uniqueObjects.try_emplace(inOwnID, entered);
        if (isNew) return {inOwnID, true};
        if (known->second.object == inObject.Get()) {
            depth.Reach(known->second.number);
            return {inOwnID, false};
        }
        Guid& newID = newIDs[inObject.Get()];
        if (newID == Guid()) newID = Guid::CreateUnique();
        return Enter(inObject, newID);
    }
};

namespace {

// As the document shows it: without the zeros at the end of a fraction.
std::string DocumentText(const SerializeableValueBase& inValue)
{
    std::string text = GetTextToStore(inValue);
    const ORX::UInt32 code = inValue.GetTypeCode();
    const bool hasFraction =
        code == SerializeableTypeInfo<float>::kCode || code == SerializeableTypeInfo<double>::kCode;
    return hasFraction ? ORX::StringUtils::TrimTrailingZeros(std::move(text)) : text;
}

} // namespace

DataWriterImpl::DataWriterImpl(ValueTree& ioTree, const IProgressRef& inProgress)
    : mRecord(ioTree.root), mScope(std::make_shared<Scope>(ioTree.root)),
      mPass(std::make_shared<Pass>(Pass{ioTree, inProgress, mScope}))
{}

DataWriterImpl::DataWriterImpl(CompositeValue& ioRecord, ORX::ObjectPtr<Scope> inScope, ORX::ObjectPtr<Pass> inPass)
    : mRecord(ioRecord), mScope(std::move(inScope)), mPass(std::move(inPass))
{}

void DataWriterImpl::WriteValue(ImmutableString inKey, const SerializeableValueBase& inValue)
{
    mRecord.AddValue(inKey, DocumentText(inValue));
}

void DataWriterImpl::WriteValueCopy(ImmutableString inKey, const StoredValue& inValue)
{
    mRecord.AddValue(inKey, inValue);
}

void DataWriterImpl::WriteBinary(ImmutableString inKey, const MF::BinaryData& inData)
{
    mRecord.AddValue(inKey, inData);
}

void DataWriterImpl::WriteIndexedValue(ImmutableString inKey, ORX::UInt32 inIndex,
                                       const SerializeableValueBase& inValue)
{
    mRecord.AddIndexedValue(inIndex, inKey, DocumentText(inValue));
}

void DataWriterImpl::WriteObjectRef(ImmutableString inKey, const ISerializeableRef& inObject)
{
    KEL_REQUIRE(!inKey.empty());
    KEL_REQUIRE(inObject != NULL);
    KEL_REQUIRE_AS(inObject->GetClassID() != Guid(), "inObject->GetClassID() != ORX::Guid()");
    mRecord.AddValue(inKey, WriteObject(inObject));
}

void DataWriterImpl::WriteIndexedObjectRef(ImmutableString inKey, ORX::UInt32 inIndex,
                                           const ISerializeableRef& inObject)
{
    mRecord.AddIndexedValue(inIndex, inKey, WriteObject(inObject));
}

void DataWriterImpl::WriteBase(ImmutableString inKey, const SerializeOutBase& inPart)
{
    DataWriterImpl writer(mRecord.CreateComposite(inKey), mScope, mPass);
    inPart(writer);
}

void DataWriterImpl::WriteItems(ImmutableString inKey, const WriteItemsBase& inItems) { WriteBase(inKey, inItems); }

ORX::ObjectPtr<DataWriter> DataWriterImpl::CreateNestedWriter(ImmutableString inKey, ORX::UInt32 inIndex)
{
    return std::make_shared<DataWriterImpl>(mRecord.CreateIndexedComposite(inKey, inIndex), mScope, mPass);
}

ORX::ObjectPtr<DataWriter> DataWriterImpl::CreateNestedWriter(ImmutableString inKey)
{
    return std::make_shared<DataWriterImpl>(mRecord.CreateComposite(inKey), mScope, mPass);
}

// Answers the reference. The object is known before it writes itself, so that a cycle ends here.
StoredValue DataWriterImpl::WriteObject(const ISerializeableRef& inObject)
{
    const ImmutableString className = inObject->GetClassName(); // an empty reference ends here
    const IUniqueSerializeableRef unique(inObject);
    if (unique && unique->GetUniqueID() != Guid()) return WriteUniqueObject(unique, inObject);

    const auto [position, isWritten] = mScope->objects.Visit(inObject);
    const auto id = ORX::UInt32(position + 1);
    if (isWritten) {
        mPass->depth.Reach(mScope->numbers[position]);
    } else {
        mScope->numbers.push_back(mPass->depth.GetNextNumber());
        CompositeValue& record = mScope->records.CreateIndexedComposite(className, id);
        record.objectID = id;
        const bool hasScope = bool(IScopedSerializeableRef(inObject));
        WriteContent(inObject, record, hasScope ? std::make_shared<Scope>(record) : mScope);
    }
    return ObjectRefValue{id};
}

StoredValue DataWriterImpl::WriteUniqueObject(const IUniqueSerializeableRef& inUnique,
                                              const ISerializeableRef& inObject)
{
    const auto [id, isNew] = mPass->Enter(inObject, inUnique->GetUniqueID());
    if (isNew) {
        CompositeValue& record = mPass->tree.CreateComposite();
        mPass->tree.uniqueObjects.emplace(id, UniqueObjectValue{&record, inObject->GetClassName(), inObject});
        record.uniqueID = id;
        WriteContent(inObject, record, mPass->documentScope);
    }
    return UniqueObjectRefValue{id};
}

void DataWriterImpl::WriteContent(const ISerializeableRef& inObject, CompositeValue& outRecord,
                                  const ORX::ObjectPtr<Scope>& inScope)
{
    outRecord.version = inObject->GetVersion();
    outRecord.classID = inObject->GetClassID();
    DataWriterImpl writer(outRecord, inScope, mPass);
    mPass->depth.Descend([&] { inObject->SerializeOut(writer); });
    if (mPass->progress && mPass->progress->Step(1)) throw exOperationCanceled();
}

} // namespace BE
