#include "Core/DataReaderImpl.h"

#include <unordered_map>

#include "Core/ReferenceDepth.h"
#include "Core/StorageResults.h"
#include "Core/Stored.h"
#include "Core/UnreadableObjects.h"
#include "ORX/ClassFactory.h"
#include "kelcore/Contract.h"

using ORX::ImmutableString;

namespace BE {

struct DataReaderImpl::Pass {
    struct Made {
        ISerializeableRef object;
        ReferenceDepth::Number number;
    };

    const ValueTree& tree;
    IProgressRef progress;
    std::unordered_map<const CompositeValue*, Made> objects; // by their records
    ReferenceDepth depth;
    UnreadableObjects* unreadable; // null when any fault ends the pass

    // The records of a scope by object ID, for documents that somebody has taken an object out of.
    std::unordered_map<const CompositeValue*, std::unordered_map<ORX::UInt32, const CompositeValue*>> records;

    const CompositeValue* FindRecord(const CompositeValue& inScope, ORX::UInt32 inObjectID);

    // What the document lacks, or holds in another form, counts as not there, as it does for the streaming loader. Only
    // the root has to be there.
    template <class Fault, class Where> std::nullptr_t Miss(const Where& inWhere) const
    {
        if (!unreadable || depth.GetDepth() == 0) throw Fault(inWhere);
        return nullptr;
    }
};

namespace {

const CompositeValue* AsRecord(const StoredValue& inValue)
{
    const auto* const record = std::get_if<const CompositeValue*>(&inValue);
    return record ? *record : nullptr;
}

} // namespace

// Objects stand in the order of their numbers.
const CompositeValue* DataReaderImpl::Pass::FindRecord(const CompositeValue& inScope, ORX::UInt32 inObjectID)
{
    if (inObjectID == 0) return nullptr;
    const StoredValue* const expected = inScope.GetIndexedValue(inObjectID - 1);
    const CompositeValue* const record = expected ? AsRecord(*expected) : nullptr;
    if (record && record->objectID == inObjectID) return record;

    const auto [entry, isNew] = records.try_emplace(&inScope);
    if (isNew) {
        for (const auto& [key, value] : inScope.GetIndexedValues())
            if (const CompositeValue* const object = AsRecord(value)) entry->second.emplace(object->objectID, object);
    }
    const auto found = entry->second.find(inObjectID);
    return found == entry->second.end() ? nullptr : found->second;
}

DataReaderImpl::DataReaderImpl(const ValueTree& inTree, const IProgressRef& inProgress, UnreadableObjects* ioUnreadable)
    : DataReaderImpl(inTree.root, inTree.root,
                     std::make_shared<Pass>(Pass{inTree, inProgress, {}, {}, ioUnreadable, {}}))
{}

DataReaderImpl::DataReaderImpl(const CompositeValue& inRecord, const CompositeValue& inScope,
                               ORX::ObjectPtr<Pass> inPass)
    : mRecord(inRecord), mScope(inScope), mPass(std::move(inPass))
{}

// The value when it is one of these, else null.
template <class T, class Fault, class Where>
const T* DataReaderImpl::Expect(const StoredValue* inValue, const Where& inWhere) const
{
    const T* const value = std::get_if<T>(inValue);
    return value || !inValue ? value : mPass->Miss<Fault>(inWhere);
}

ORX::Result DataReaderImpl::ReadValue(ImmutableString inKey, SerializeableValueBase& ioValue)
{
    const auto* const text = Expect<std::string_view, exInvalidDataFormat>(mRecord.FindValue(inKey), inKey);
    if (!text) return kResult_KeyNotFound;
    ioValue.FromText(*text);
    return 0;
}

ORX::Result DataReaderImpl::ReadValueAt(ORX::UInt32 inPosition, SerializeableValueBase& ioValue)
{
    const auto* const text =
        Expect<std::string_view, exObjectNotFound>(mRecord.GetIndexedValue(inPosition), inPosition);
    if (!text) return kResult_KeyNotFound;
    ioValue.FromText(*text);
    return ORX::kResult_Success;
}

ORX::Result DataReaderImpl::ReadBinary(ImmutableString inKey, MF::BinaryData& ioData)
{
    const auto* const bytes = Expect<std::span<const ORX::UInt8>, exInvalidDataFormat>(mRecord.FindValue(inKey), inKey);
    if (!bytes) return kResult_KeyNotFound;
    ioData.assign(bytes->begin(), bytes->end());
    return 0;
}

const StoredValue* DataReaderImpl::GetKeyAt(ORX::UInt32 inPosition, ImmutableString& outKey) const
{
    const auto values = mRecord.GetKeyedValues();
    if (inPosition >= values.size()) return nullptr;
    outKey = values[inPosition].key;
    return &values[inPosition].value;
}

const CompositeValue* DataReaderImpl::FindRecord(ImmutableString inKey) const
{
    const auto* const record = Expect<const CompositeValue*, exNestedDataNotFound>(mRecord.FindValue(inKey), inKey);
    return record ? *record : nullptr;
}

ORX::ObjectPtr<DataReader> DataReaderImpl::GetNestedReader(ImmutableString inKey)
{
    const CompositeValue* const record = FindRecord(inKey);
    return ORX::ObjectPtr<DataReader>(record ? new DataReaderImpl(*record, mScope, mPass) : nullptr);
}

ORX::ObjectPtr<DataReader> DataReaderImpl::GetNestedReader(ORX::UInt32 inPosition)
{
    const auto* const record =
        Expect<const CompositeValue*, exObjectNotFound>(mRecord.GetIndexedValue(inPosition), inPosition);
    return ORX::ObjectPtr<DataReader>(record ? new DataReaderImpl(**record, mScope, mPass) : nullptr);
}

ORX::ObjectPtr<DataReader> DataReaderImpl::GetPart(ImmutableString inKey, ORX::UInt32 inNewestVersion)
{
    if (auto reader = GetNestedReader(inKey)) return reader;
    mPass->Miss<exNestedDataNotFound>(inKey);
    const auto missing = std::make_shared<ValueTree>();
    missing->root.version = inNewestVersion;
    return {new DataReaderImpl(missing->root, mScope, mPass), [missing](DataReader* reader) { delete reader; }};
}

bool DataReaderImpl::ReadBase(ImmutableString inKey, bool inRequired, const InSerializerBase& inPart)
{
    const CompositeValue* const record = FindRecord(inKey);
    if (!record && inRequired) throw exNestedDataNotFound(inKey);
    if (!record) return false;
    DataReaderImpl reader(*record, mScope, mPass);
    inPart(record->version, reader);
    return true;
}

void DataReaderImpl::ReadItems(ImmutableString inKey, const InserterBase& inInserter)
{
    const CompositeValue* const record = FindRecord(inKey);
    if (!record) return;
    DataReaderImpl reader(*record, mScope, mPass);
    for (ORX::UInt32 position = 0; position < record->GetIndexedValues().size(); ++position)
        inInserter(reader.ReadIndexedObjectRef(position));
}

ISerializeableRef DataReaderImpl::ReadObjectRef(ImmutableString inKey) { return Follow(mRecord.FindValue(inKey), 0); }

ISerializeableRef DataReaderImpl::ReadIndexedObjectRef(ORX::UInt32 inPosition)
{
    return Follow(mRecord.GetIndexedValue(inPosition), inPosition);
}

ISerializeableRef DataReaderImpl::Follow(const StoredValue* inReference, ORX::UInt32 inPosition)
{
    if (!inReference) return {};
    const ISerializeableRef object = ReadObject(*inReference, inPosition);
    if (!object) LogFault("An object refers to one that is lost.");
    return object;
}

ISerializeableRef DataReaderImpl::ReadObject(const StoredValue& inReference, ORX::UInt32 inPosition)
{
    if (const auto* const reference = std::get_if<ObjectRefValue>(&inReference)) {
        const CompositeValue* const record = mPass->FindRecord(mScope, reference->objectID);
        return record ? MakeObject(*record) : mPass->Miss<exObjectNotFound>(reference->objectID);
    }
    const auto* const reference = std::get_if<UniqueObjectRefValue>(&inReference);
    if (!reference) return mPass->Miss<exObjectNotFound>(inPosition);
    const auto found = mPass->tree.uniqueObjects.find(reference->uniqueID);
    if (found == mPass->tree.uniqueObjects.end()) return mPass->Miss<exObjectNotFound>(0);
    if (!found->second.object) return found->second.value ? MakeObject(*found->second.value) : nullptr;
    const ISerializeableRef incomingObject(found->second.object);
    KEL_ENSURE(incomingObject != NULL);
    return incomingObject;
}

// The object is known before it reads itself, so that a reference from its own content finds it.
ISerializeableRef DataReaderImpl::MakeObject(const CompositeValue& inRecord)
{
    if (const auto known = mPass->objects.find(&inRecord); known != mPass->objects.end()) {
        if (known->second.object) mPass->depth.Reach(known->second.number);
        return known->second.object;
    }

    const ORX::ORXUnknownRef created = ORX::CreateClassInstanceRef(inRecord.classID);
    if (!created) return mPass->Miss<exClassIDNotFound>(inRecord.objectID);
    const ISerializeableRef object(created);
    if (!object) return mPass->Miss<exObjectNotFound>(inRecord.objectID);
    const bool isUnique = inRecord.uniqueID != kelcore::utility::Guid();
    if (isUnique) {
        const IUniqueSerializeableRef unique(object);
        if (!unique) return mPass->Miss<exObjectNotFound>(inRecord.objectID);
        unique->SetUniqueID(inRecord.uniqueID);
    }
    Pass::Made& made =
        mPass->objects.emplace(&inRecord, Pass::Made{object, mPass->depth.GetNextNumber()}).first->second;

    const StoredObjectRef stored(object);
    // Only what holds the work of many may lack something. Nobody would miss it in a smaller document until a save has
    // made the loss final.
    if (mPass->depth.GetDepth() == 0 && !(stored && stored->GetStoredClass().isVital)) mPass->unreadable = nullptr;
    const IScopedSerializeableRef scoped(object);
    const bool hasScope = !isUnique && scoped && scoped->UsesOwnScope(inRecord.version);
    DataReaderImpl reader(inRecord, isUnique ? mPass->tree.root : hasScope ? inRecord : mScope, mPass);
    const auto read = [&] { mPass->depth.Descend([&] { object->SerializeIn(inRecord.version, reader); }); };
    if (!mPass->unreadable)
        read();
    else if (!mPass->unreadable->Try(UnreadableObjects::Place(&inRecord), object, read))
        made.object = {};
    if (mPass->unreadable && mPass->depth.GetDepth() == 1) mPass->unreadable->ReadAgainIfAnyIsNew();
    if (mPass->progress && mPass->progress->Step(1)) throw exOperationCanceled();
    return made.object;
}

} // namespace BE
