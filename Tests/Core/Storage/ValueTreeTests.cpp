/*
 * Fills value trees through their root composite, which holds values by key and a list by index,
 * and reads them back. Text goes in as a string or a view and comes out as a view, so a tree has
 * to keep what it shows. The tests build trees of their own and share only the two small helpers.
 */
#include "Core/ValueTree.h"

#include <gtest/gtest.h>

#include "kelcore/Contract.h"

namespace {

using namespace BE;

ORX::ImmutableString Key(std::string_view inText) { return ORX::ImmutableString::CreateDynamic(inText); }

std::string TextOf(const StoredValue* inValue)
{
    const auto* const text = inValue ? std::get_if<std::string_view>(inValue) : nullptr;
    return text ? std::string(*text) : "(no text)";
}

TEST(ValueTree, KeepsTheFirstValueOfAKeyAndTheOrderOfAddition)
{
    ValueTree tree;
    EXPECT_EQ(tree.root.FindValue(Key("k0")), nullptr);
    EXPECT_EQ(tree.root.GetIndexedValue(0), nullptr);

    // The second round adds the same 40 keys again, which must neither grow the list nor replace a
    // value. Keys run from k39 down to k0, so k39 comes first by addition, though not by name.
    for (int round = 0; round < 2; ++round)
        for (int i = 0; i < 40; ++i)
            tree.root.AddValue(Key("k" + std::to_string(39 - i)), std::string_view(round ? "second" : "first"));

    ASSERT_EQ(tree.root.GetKeyedValues().size(), 40u);
    EXPECT_EQ(tree.root.GetKeyedValues()[0].key, Key("k39"));
    EXPECT_EQ(TextOf(tree.root.FindValue(Key("k0"))), "first");
    EXPECT_EQ(tree.root.FindValue(Key("k40")), nullptr);
    EXPECT_THROW(tree.root.AddValue({}, std::string_view()), kelcore::config::Error);
}

TEST(ValueTree, CountsAListFromTheFirstIndexAskedFor)
{
    // Only a list that begins with index 1 counts from 1; one that begins with 2 counts from 0.
    // GetIndexedValue takes a position, so 1 is the second item in all three cases.
    const struct {
        std::size_t asked, first;
    } cases[] = {{0, 0}, {1, 1}, {2, 0}};
    for (const auto& [asked, first] : cases) {
        ValueTree tree;
        tree.root.AddIndexedValue(asked, Key("Item"), ObjectRefValue{7});
        tree.root.AddIndexedValue(1, Key("Item"), ObjectRefValue{8});
        EXPECT_EQ(tree.root.GetFirstIndex(), first);
        EXPECT_EQ(std::get<ObjectRefValue>(*tree.root.GetIndexedValue(1)).objectID, 8u);
    }
}

TEST(ValueTree, CopiesOutliveTheirSource)
{
    ValueTree copy;
    {
        ValueTree source;
        CompositeValue& part = source.root.CreateComposite(Key("Part"));
        part.version = 3;
        part.AddValue(Key("Name"), std::string("a name that is long enough to live on the heap"));
        part.CreateIndexedComposite(Key("Item"), 1).AddValue(Key("Data"), std::vector<ORX::UInt8>{1, 2, 3});
        copy.root.AddValue(Key("Old"), std::string_view());
        // CopyFrom replaces what the target held, so "Old" is gone afterwards.
        copy.root.CopyFrom(source.root);
    }
    EXPECT_EQ(copy.root.FindValue(Key("Old")), nullptr);
    const auto& part = *std::get<const CompositeValue*>(*copy.root.FindValue(Key("Part")));
    EXPECT_EQ(part.version, 3u);
    EXPECT_EQ(part.GetFirstIndex(), 1u);
    EXPECT_EQ(TextOf(part.FindValue(Key("Name"))), "a name that is long enough to live on the heap");
    const auto& item = *std::get<const CompositeValue*>(*part.GetIndexedValue(0));
    EXPECT_EQ(std::get<std::span<const ORX::UInt8>>(*item.FindValue(Key("Data")))[2], 3);
}

} // namespace
