#include <gtest/gtest.h>

#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"

namespace {

using namespace BE;

struct Steps final : IProgress, ORX::IWeakReferenceCapable {
    ORX_BROKERED_OBJECT(Steps, IProgress, ORX::IWeakReferenceCapable)
public:
    void Begin(ORX::UInt64, ORX::UInt64) override {}
    bool Step(ORX::UInt64 inCount) override
    {
        count += inCount;
        return false;
    }
    void End() override {}
    ORX::UInt64 count = 0;
};

TEST(PostProcessContext, MarksAnObjectOnceInEachPassWhateverFaceItShows)
{
    const ORX::InterfaceRef<Steps> object = ORX::NewInstance<Steps>();
    const IProgressRef oneFace(object);
    const ORX::IWeakReferenceCapableRef otherFace(object);
    PostProcessContext context(object);
    EXPECT_FALSE(context.MarkVisitedAndStep(oneFace));
    EXPECT_TRUE(context.MarkVisitedAndStep(otherFace));
    EXPECT_FALSE(context.MarkVisited(otherFace));
    EXPECT_TRUE(context.MarkVisited(oneFace));
    EXPECT_EQ(object->count, 1u);
    EXPECT_THROW(context.MarkVisited(nullptr), kelcore::config::Error);
}

TEST(PreProcessContext, KnowsTheFolderOfTheFile)
{
    EXPECT_EQ(PreProcessContext(u"name", 1, u"/projects/film.ktel").GetFolder(), u"/projects/");
}

} // namespace
