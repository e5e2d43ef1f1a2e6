/*
 * Checks how a run of project structure messages is merged into one. Each test sends messages that
 * carry a single placement, an item with its bin, and compares the added and removed lists that
 * remain. The items sit in a real tree under a root, while the messages are made by hand and need
 * not match it.
 */
#include "Project/ProjectItemMessagePoolers.h"

#include <ctime>

#include "BE/Project/ProjectItemFactory.h"
#include "Project/Item/RootProjectItem.h"
#include "Support/MergedMessage.h"

namespace BE {

struct ProjectStructureTests : testing::Test {
    using Placements = ProjectStructureChangedMessage::Placements;

    static IProjectItemRef PutInto(const IProjectItemRef& inBin, const IProjectItemRef& inItem)
    {
        BinRef(inBin)->AddItem(inItem);
        return inItem;
    }
    static IProjectItemRef NewBin(const IProjectItemRef& inParent)
    {
        return PutInto(inParent, ProjectItemFactory::CreateBinProjectItem(u"Bin"));
    }
    static IProjectItemRef NewFile(const IProjectItemRef& inParent)
    {
        return PutInto(inParent, ProjectItemFactory::CreateFileProjectItem(u"/Notes.txt"));
    }
    static MessagePtr Added(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
    {
        return std::make_shared<ProjectStructureChangedMessage>(Placements{{inItem, inBin}}, Placements{});
    }
    static MessagePtr Removed(const IProjectItemRef& inItem, const IProjectItemRef& inBin)
    {
        return std::make_shared<ProjectStructureChangedMessage>(Placements{}, Placements{{inItem, inBin}});
    }

    // The merge must yield a message even when everything cancels, since kept is read without a
    // null check.
    void Expect(std::vector<MessagePtr> inSent, const Placements& inAdded, const Placements& inRemoved) const
    {
        const auto kept = Merge<ProjectStructureChangedMessage>(mPooler, inSent);
        EXPECT_TRUE(kept->added == inAdded);
        EXPECT_TRUE(kept->removed == inRemoved);
    }

    const ProjectStructureChangedMessagePooler mPooler;
    const IProjectItemRef root = ORX::NewInstance<RootProjectItem>();
    // Declaration order matters here: root comes before its bins, and bin before the files put
    // into it.
    const IProjectItemRef bin = NewBin(root), other = NewBin(root);
    const IProjectItemRef note = NewFile(bin), file = NewFile(bin);
};

TEST_F(ProjectStructureTests, ChangesCancelAndBinsStandForTheirItems)
{
    Expect({Added(note, bin), Removed(note, bin)}, {}, {});
    // A move keeps both halves, because the bins differ and nothing cancels.
    Expect({Removed(note, other), Added(note, bin)}, {{note, bin}}, {{note, other}});
    Expect({Added(note, bin), Added(file, bin)}, {{note, bin}, {file, bin}}, {});
    Expect({Added(bin, root), Added(note, bin)}, {{bin, root}}, {});
    // The note's entry goes even though its bin is added two messages later.
    Expect({Added(note, bin), Added(other, root), Added(bin, root)}, {{other, root}, {bin, root}}, {});
    Expect({Removed(note, bin), Removed(file, bin), Removed(bin, root)}, {}, {{bin, root}});
    Expect({Added(note, bin), Added(note, bin)}, {{note, bin}}, {});
    Expect({Removed(note, other), Added(note, bin), Removed(bin, root)}, {{note, bin}}, {{note, other}, {bin, root}});
    // The note really sits in bin, yet its removal stays: what counts is the bin named in the
    // message, here other.
    Expect({Removed(bin, root), Removed(note, other)}, {}, {{bin, root}, {note, other}});
}

TEST_F(ProjectStructureTests, TenThousandItemsComeAtOnce)
{
    std::vector<MessagePtr> sent;
    std::vector<IProjectItemRef> items(10000);
    // The assignment inside the call fills the vector, and the next loop relies on it.
    for (IProjectItemRef& item : items) sent.push_back(Added(item = NewFile(bin), bin));
    for (const IProjectItemRef& item : items) sent.push_back(Removed(item, other)); // as if from a bin each

    const std::clock_t start = std::clock(); // of the processor: other tests run beside this one
    const auto kept = Merge<ProjectStructureChangedMessage>(mPooler, sent);
    // The limit is one second for 20000 messages. Comparing each with all earlier ones would take
    // about 200 million comparisons.
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC);
    // Nothing cancels, as the additions name bin and the removals name other.
    EXPECT_EQ(kept->added.size(), items.size());
    EXPECT_EQ(kept->removed.size(), items.size());
}

} // namespace BE
