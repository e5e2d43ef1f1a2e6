#include "Project/ProjectItemMessagePoolers.h"

#include <ctime>

#include "Support/MergedMessage.h"

namespace BE {

class TestItem final : public IProjectItem {
    ORX_OBJECT(TestItem, IProjectItem)
public:
    explicit TestItem(ProjectItemType inType, IProjectItem* inParent = nullptr) : mType(inType), mParent(inParent) {}

    ProjectItemType GetType() const override { return mType; }
    kelcore::UTF16String GetName() const override { return {}; }
    kelcore::UTF16String GetPath() const override { return {}; }
    IProjectItemRef GetParent() const override { return mParent; }
    bool Contains(const IProjectItemRef& inItem) const override
    {
        for (IProjectItemRef item = inItem; item; item = item->GetParent())
            if (item.Get() == this) return true;
        return false;
    }
    IProjectItemRef Clone() override { return {}; }

private:
    const ProjectItemType mType;
    IProjectItem* const mParent;
};

struct ProjectStructureTests : testing::Test {
    using Placements = ProjectStructureChangedMessage::Placements;

    static IProjectItemRef NewItem(ProjectItemType inType, const IProjectItemRef& inParent)
    {
        return ORX::NewInstance<TestItem>(inType, inParent.Get());
    }
    static MessagePtr Added(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
    {
        return std::make_shared<ProjectStructureChangedMessage>(Placements{{inItem, inBin}}, Placements{});
    }
    static MessagePtr Removed(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
    {
        return std::make_shared<ProjectStructureChangedMessage>(Placements{}, Placements{{inItem, inBin}});
    }

    void Expect(std::vector<MessagePtr> inSent, const Placements& inAdded, const Placements& inRemoved) const
    {
        const auto kept = Merge<ProjectStructureChangedMessage>(mPooler, inSent);
        EXPECT_TRUE(kept->added == inAdded);
        EXPECT_TRUE(kept->removed == inRemoved);
    }

    const ProjectStructureChangedMessagePooler mPooler;
    const IProjectItemRef root = ORX::NewInstance<TestItem>(kProjectItemType_Root);
    const IProjectItemRef bin = NewItem(kProjectItemType_Bin, root), other = NewItem(kProjectItemType_Bin, root);
    const IProjectItemRef clip = NewItem(kProjectItemType_Clip, bin), file = NewItem(kProjectItemType_File, bin);
};

TEST_F(ProjectStructureTests, ChangesCancelAndBinsStandForTheirItems)
{
    Expect({Added(clip, bin), Removed(clip, bin)}, {}, {});
    Expect({Removed(clip, other), Added(clip, bin)}, {{clip, bin}}, {{clip, other}});
    Expect({Added(clip, bin), Added(file, bin)}, {{clip, bin}, {file, bin}}, {});
    Expect({Added(bin, root), Added(clip, bin)}, {{bin, root}}, {});
    Expect({Added(clip, bin), Added(other, root), Added(bin, root)}, {{other, root}, {bin, root}}, {});
    Expect({Removed(clip, bin), Removed(file, bin), Removed(bin, root)}, {}, {{bin, root}});
    Expect({Added(clip, bin), Added(clip, bin)}, {{clip, bin}}, {});
}

TEST_F(ProjectStructureTests, TenThousandItemsComeAtOnce)
{
    std::vector<MessagePtr> sent;
    std::vector<IProjectItemRef> items(10000);
    for (IProjectItemRef& item : items) sent.push_back(Added(item = NewItem(kProjectItemType_Clip, bin), bin));
    for (const IProjectItemRef& item : items) sent.push_back(Removed(item, other)); // as if from a bin each

    const std::clock_t start = std::clock(); // of the processor: other tests run beside this one
    const auto kept = Merge<ProjectStructureChangedMessage>(mPooler, sent);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
    EXPECT_EQ(kept->added.size(), items.size());
    EXPECT_EQ(kept->removed.size(), items.size());
}

} // namespace BE
