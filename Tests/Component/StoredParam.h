/*
 * Builds the stored form of a parameter by hand, with a chosen type, version and values, so that a
 * test can feed the readers any record it needs. ReadParam then returns one parameter per reader,
 * both from the same tree.
 */
#pragma once
#include "Component/VideoComponentParamClasses.h"
#include "Support/Documents.h"

// A document whose root is a parameter with these values.
inline std::unique_ptr<BE::ValueTree> StoredParam(ORX::UInt32 inType, ORX::UInt32 inVersion,
                                                  const std::map<const char*, BE::StoredValue>& inValues)
{
    // A throwaway parameter of the type, which only supplies the class name and ID for the record.
    const BE::ISerializeableRef model(BE::CreateParamForType(inType));
    auto tree = std::make_unique<BE::ValueTree>();
    BE::CompositeValue& record = tree->root.CreateIndexedComposite(model->GetClassName(), 1);
    // The reference under the root key names this ID, so the two must stay equal.
    record.objectID = 1;
    record.version = inVersion;
    record.classID = model->GetClassID();
    for (const auto& [key, value] : inValues) record.AddValue(ORX::ImmutableString::CreateStatic(key), value);
    record.CreateComposite(BE::Key("Node"));
    tree->root.AddValue(BE::Test::kRootKey, BE::ObjectRefValue{1});
    return tree;
}

// Read back on both roads.
inline std::vector<BE::IComponentParamRef> ReadParam(const BE::ValueTree& inTree)
{
    BE::RegisterVideoComponentParamClasses();
    return {BE::IComponentParamRef(BE::Test::Read(inTree)),
            BE::IComponentParamRef(BE::Test::StreamLoader().Read(inTree))};
}
