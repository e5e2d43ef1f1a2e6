/*
 * Checks how the owner of a component chain replaces, copies, stores and equips it, with a small
 * track node as the owner. Replacing a chain must also update the node tree, which the tests see
 * through the chain's parents and the subtree count. A last test covers the registry of factories
 * for intrinsic effects, which is shared state and is therefore emptied again at its end.
 */
#include "Component/ComponentOwner.h"

#include <gtest/gtest.h>

#include "Component/IntrinsicFilterFactories.h"
#include "Component/TestEffect.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Support/Documents.h"

namespace {

using namespace BE;
using namespace BE::Test;

// Has a chain from the start, as a track does.
struct TestTrack final : Node, ComponentOwner, Stored<TestTrack> {
    ORX_OBJECT(TestTrack, StoredObject, Node, ComponentOwner, TestTrack)
    ORX_INTERFACE_ID(TestTrack, "2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a05")
    static constexpr StoredClass kClass{kelcore::utility::Guid("2c1c1b0e-7b7c-4f8e-8a5d-0b1f6e6b0a06"), "TestTrack", 1};

    TestTrack() : Node("TestTrack") { SetComponentChain(NewChain({})); }
    // A test may still hold the chain when the track goes, so the link to this parent has to be
    // cut first.
    ~TestTrack() override { RemoveChild(INodePrivateRef(GetComponentChain())); }
    // Reporting the chain as a child is what brings it and its effects into the subtree count.
    void GetChildren(bool, NodeList& ioChildren) const override { ioChildren.emplace_back(GetComponentChain()); }
    void Serialize(Archive& ar) override { ComponentOwner::SerializePart(ar); }
};
using TestTrackRef = ORX::InterfaceRef<TestTrack>;

bool HasParent(const TestChainRef& inChain)
{
    // The list is kept in a variable so that begin and end belong to the same one.
    const ParentList parents = inChain->GetParents();
    return parents.begin() != parents.end();
}

TEST(ComponentOwner, TakesTheOldChainOutOfTheTree)
{
    const auto track = ORX::NewInstance<TestTrack>();
    const TestChainRef oldChain(track->GetComponentChain());
    ASSERT_TRUE(HasParent(oldChain));
    const TestChainRef chain = NewChain({NewEffect(u"Blur")});
    track->SetComponentChain(chain);
    EXPECT_FALSE(HasParent(oldChain));
    EXPECT_TRUE(HasParent(chain));
    // An owner must have a chain, so null is refused.
    EXPECT_THROW(track->SetComponentChain(nullptr), kelcore::config::Error);
}

TEST(ComponentOwner, CopiesAndStoresItsChain)
{
    RegisterTestClasses();
    // The loaders create objects by class ID, so the track must be registered before it is read
    // back.
    ORX::ClassFactory::RegisterORXClass(TestTrack::kClass.id, "", "TestTrack",
                                        ORX::ClassFactory::CreateObject<TestTrack>);
    const auto track = ORX::NewInstance<TestTrack>(), copy = ORX::NewInstance<TestTrack>();
    const IComponentRef effect = NewEffect(u"Blur");
    // NewChain keeps an ID that is already set, so 7 rather than 1 shows that copying and loading
    // preserve it.
    IComponentPrivateRef(effect)->SetID(7);
    track->SetComponentChain(NewChain({effect}));
    copy->CopyFrom(*track);

    const auto tree = Write(track);
    // A copied track and two loaded ones, one from each loader, have to pass the same checks.
    for (const TestTrackRef& each : {copy, TestTrackRef(Read(*tree)), TestTrackRef(StreamLoader().Read(*tree))}) {
        const IComponentChainRef chain = each->GetComponentChain();
        EXPECT_EQ(Describe(chain), "Blur:7");
        // The effect must be a new object, not one shared with the first track.
        EXPECT_FALSE(chain->GetComponent(0) == effect);
        // The track, its chain and one effect.
        EXPECT_EQ(each->GetSubtreeNodeCount(false), 3u);

        const IClipTrackItemRef item = ORX::NewInstance<VideoClipTrackItem>();
        // The owner passes the clip item on to the effects in its chain.
        each->SetFilterHost(item);
        EXPECT_EQ(TestEffectRef(chain->GetComponent(0))->clipTrackItem, item);
    }
}

TEST(ComponentFactory, KeepsTheMakerOfIntrinsicEffects)
{
    struct Factory final : IIntrinsicVideoFilterFactory {
        ORX_OBJECT(Factory, IIntrinsicVideoFilterFactory)
    public:
        IComponentRef CreateMotionComponent() override { return NewEffect(u"Motion", true); }
        IComponentRef CreateOpacityComponent() override { return NewEffect(u"Opacity", true); }
    };
    EXPECT_EQ(ComponentFactory::GetIntrinsicVideoFilterFactory(), nullptr);
    const IIntrinsicVideoFilterFactoryRef factory = ORX::NewInstance<Factory>();
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(factory);
    EXPECT_EQ(ComponentFactory::GetIntrinsicVideoFilterFactory(), factory);
    // Video and audio factories are held apart, so registering one leaves the other null.
    EXPECT_EQ(ComponentFactory::GetIntrinsicAudioFilterFactory(), nullptr);
    // Registering null clears the entry; otherwise the factory would remain for later tests in the
    // same process.
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(nullptr);
    EXPECT_EQ(ComponentFactory::GetIntrinsicVideoFilterFactory(), nullptr);
}

} // namespace
