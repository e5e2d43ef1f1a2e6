/*
 * Checks an effect chain through its edit actions, its direct primitives and its stored form. The
 * tests compare the text from Describe, which lists the components in chain order as name:ID, so
 * one string shows both order and numbering. The fixture adds a chain to a document, whose history
 * the undo tests walk. Tests that need other chains build them with NewChain, then run actions on
 * them without undo, or write them to a tree and read them back through two loaders.
 */
#include "Component/ComponentChain.h"

#include <random>

#include "Component/ComponentRegistration.h"
#include "Component/TestEffect.h"
#include "Component/TestKeyframes.h"
#include "Component/VideoComponentParamClasses.h"
#include "Core/PostProcessContext.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/LoadSupport.h"

namespace {

using namespace BE;
using namespace BE::Test;

// A stored object that is no effect.
struct Stranger final : Stored<Stranger> {
    // Lists StoredObject as its only interface, so a loader can create it but the chain cannot
    // take it as a component.
    ORX_OBJECT(Stranger, StoredObject)
public:
    // Shares the class ID of TestEffect, so once this class is registered, a record written for a
    // TestEffect is loaded as a Stranger.
    static constexpr StoredClass kClass{TestEffect::kClass.id, "TestEffect", 1};
    void Serialize(Archive&) override {}
};

struct ComponentChainTests : DocumentTest {
    ComponentChainTests()
    {
        RegisterComponentPoolers();
        RegisterTestClasses();
        RegisterVideoComponentParamClasses();
        // The chain has to be a child of the document for its messages to arrive at the handler
        // set next.
        mDocument->Add(INodePrivateRef(mChain));
        mDocument->onChildMessage = [this](const ORX::Message& inMessage) {
            mChangeCount += ORX::MessageAs<ComponentChainChangedMessage>(inMessage) != nullptr;
            mStructureChangeCount += ORX::MessageAs<ComponentChainStructureChangedMessage>(inMessage) != nullptr;
        };
    }

    // The same transform is passed twice, so source and target times are mapped alike.
    IActionRef PasteAttributes(const TestChainRef& inChain, const IComponentChainRef& inSource) const
    {
        return inChain->CreatePasteAttributesAction(inSource, mTransform, mTransform, nullptr, mItem);
    }
    IActionRef PasteFilters(const TestChainRef& inChain, const std::vector<IComponentRef>& inFilters) const
    {
        return inChain->CreatePasteFiltersAction(inFilters, mTransform, mTransform, nullptr, mItem);
    }

    const TestChainRef mChain = ORX::NewInstance<TestChain>();
    const MF::ITimeTransformRef mTransform =
        MF::CreateTimeTransform({}, 1.0, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    const ITrackItemRef mItem = ORX::NewInstance<VideoClipTrackItem>();
    int mChangeCount = 0, mStructureChangeCount = 0;
};

TEST_F(ComponentChainTests, RandomEditsAreUndoneAndRedone)
{
    const IComponentRef motion = NewEffect(u"Motion", true), blur = NewEffect(u"Blur");
    const TestChainRef source = NewChain({motion, blur, NewEffect(u"Glow")});
    std::mt19937 random(20);
    // Gives 0 to inLimit - 1. The limit must be at least 1, since 0 - 1 wraps round to the largest
    // size_t.
    const auto below = [&](std::size_t inLimit) {
        return std::uniform_int_distribution<std::size_t>(0, inLimit - 1)(random);
    };
    // Needs a chain that is not empty; createEdit sees to that by drawing only cases 0 to 3 when
    // the count is 0.
    const auto anyOfChain = [&] { return mChain->GetComponent(below(mChain->GetComponentCount())); };

    // states[0] is the chain before the first edit and states[n] the chain after n edits. The walk
    // back and forth below relies on this.
    std::vector<std::string> states{Describe(mChain)};
    std::vector<IComponentRef> removed; // some come back
    const auto takeComponent = [&] {
        // With removed components at hand, about half the calls bring back the latest one, which
        // tests giving an ID again to a component that has been in the chain before. New effects
        // are named after the number of states, which grows with each edit, so their names differ.
        if (removed.empty() || below(2)) return NewEffect(ORX::MakeString(std::to_string(states.size())));
        const IComponentRef component = removed.back();
        removed.pop_back();
        return component;
    };
    const auto createEdit = [&]() -> IActionRef {
        const std::size_t count = mChain->GetComponentCount();
        switch (below(count == 0 ? 4 : 12)) {
        case 0: return mChain->CreateAppendAction(takeComponent());
        case 1:
        // Draws 0 to count + 1, thus also one past the append position. That must be accepted
        // here, as an exception would end the test.
        case 2: return mChain->CreateInsertAction(takeComponent(), below(count + 2));
        case 3: return below(2) ? PasteAttributes(mChain, source) : PasteFilters(mChain, {blur, blur});
        case 4: return mChain->CreateMoveAction(anyOfChain(), nullptr);
        case 5: return below(4) ? mChain->CreateMoveAction(anyOfChain(), anyOfChain()) : mChain->CreateClearAction();
        // Clearing has a chance of only 1 in 48, so that the chain has time to grow between two
        // clears.
        case 6:
        case 7:
        case 8: return mChain->CreateMoveAction(anyOfChain(), anyOfChain());
        default: break;
        }
        // Draws 9 to 11 remove a component. The reference is kept before the action runs, so that
        // takeComponent can insert the same object again.
        const std::size_t index = below(count);
        removed.push_back(mChain->GetComponent(index));
        return mChain->CreateRemoveAction(index);
    };
    for (int i = 0; i < 300; ++i) {
        mDocument->ExecuteAction(createEdit());
        states.push_back(Describe(mChain));
    }

    // The state is compared before each undo: the first round checks states[300], the next
    // states[299]. After n undos, state is 301 - n and the chain stands at states[state - 1],
    // which is where the redo loop starts comparing.
    std::size_t state = states.size();
    for (; mDocument->CanUndo(); mDocument->Undo()) ASSERT_EQ(Describe(mChain), states[--state]);
    // Asks for more than 20 undo steps rather than all 300, so a history of limited depth passes
    // too.
    EXPECT_LT(state, states.size() - 20);
    for (; mDocument->CanRedo(); mDocument->Redo()) ASSERT_EQ(Describe(mChain), states[state++ - 1]);
    EXPECT_EQ(Describe(mChain), states.back());
}

TEST_F(ComponentChainTests, GivesNewIDsThatUndoDoesNotTakeBack)
{
    const IComponentRef effect = NewEffect(u"A");
    // An ID from elsewhere. The append action must replace it with the chain's next one, 4, and
    // undo must put 9 back.
    IComponentPrivateRef(effect)->SetID(9);
    for (const char16_t* name : {u"X", u"Y", u"Z"}) mChain->AppendComponentPrimitive(NewEffect(name), false);

    mDocument->ExecuteAction(mChain->CreateAppendAction(effect));
    EXPECT_EQ(Describe(mChain), "X:1 Y:2 Z:3 A:4");
    mDocument->Undo();
    EXPECT_EQ(effect->GetID(), 9u);
    mDocument->Redo();
    EXPECT_EQ(effect->GetID(), 4u);
    // Redo has used 4 again instead of drawing a new ID, and undo has not set the counter back, so
    // 5 is next.
    EXPECT_EQ(mChain->TakeNextComponentID(), 5u);

    mDocument->ExecuteAction(mChain->CreateRemoveAction(3));
    EXPECT_EQ(effect->GetID(), 0u);
}

TEST_F(ComponentChainTests, MovesBehindTheTarget)
{
    // A target means the place right behind it, and a null target means the front. Moving A behind
    // C also shifts C from index 2 to 1, so A has to land at 2. IDs stay with their components.
    const IComponentRef a = NewEffect(u"A"), b = NewEffect(u"B"), c = NewEffect(u"C");
    for (const IComponentRef& each : {a, b, c}) mChain->AppendComponentPrimitive(each, false);

    const struct {
        IComponentRef component, target;
        const char* result;
    } kCases[] = {
        {c, a, "A:1 C:3 B:2"},
        {a, c, "B:2 C:3 A:1"},
        {b, nullptr, "B:2 A:1 C:3"},
        {b, b, "A:1 B:2 C:3"},
    };
    for (const auto& each : kCases) {
        mDocument->ExecuteAction(mChain->CreateMoveAction(each.component, each.target));
        EXPECT_EQ(Describe(mChain), each.result);
        mDocument->Undo();
        EXPECT_EQ(Describe(mChain), "A:1 B:2 C:3");
    }
}

// A refused edit leaves the chain as it was and no entry in the history.
TEST_F(ComponentChainTests, RefusesWhatItDoesNotHold)
{
    const IComponentRef effect = NewEffect(u"A"), stranger = NewEffect(u"B");
    mChain->AppendComponentPrimitive(effect, false);
    // The lambda-free one-line form covers both creating and executing the action, so the test
    // holds whichever of the two throws.
    EXPECT_THROW(mDocument->ExecuteAction(mChain->CreateMoveAction(effect, stranger)), exInvalidComponentIndex);
    EXPECT_THROW(mDocument->ExecuteAction(mChain->CreateMoveAction(stranger, effect)), exInvalidComponentIndex);
    EXPECT_THROW(mDocument->ExecuteAction(mChain->CreateInsertAction(stranger, 3)), exInvalidComponentIndex);
    EXPECT_THROW(mDocument->ExecuteAction(mChain->CreateRemoveAction(1)), kelcore::config::Error);
    EXPECT_THROW(mDocument->ExecuteAction(mChain->CreateAppendAction(nullptr)), ORX::NullInterfaceException);
    EXPECT_THROW(mChain->InsertComponentPrimitive(nullptr, 0, false), ORX::NullInterfaceException);
    EXPECT_THROW(NewChain({})->RemoveLastComponentPrimitive(), exInvalidComponentIndex);
    // The primitive append above makes no history entry either, so an entry found here could only
    // come from a refused edit.
    EXPECT_FALSE(mDocument->CanUndo());
    EXPECT_EQ(Describe(mChain), "A:1");
}

TEST_F(ComponentChainTests, PastesBehindTheFixedEffects)
{
    const IComponentRef motion = NewEffect(u"Motion", true), opacity = NewEffect(u"Opacity", true);
    const IComponentRef blur = NewEffect(u"Blur"), glow = NewEffect(u"Glow"), sharpen = NewEffect(u"Sharpen");
    // Clones the components, so the chains built from the same effects do not share objects and
    // number them from 1 again.
    const auto copy = [](const std::vector<IComponentRef>& inComponents) {
        std::vector<IComponentRef> copies;
        for (const IComponentRef& each : inComponents) copies.push_back(each->Clone());
        return NewChain(copies);
    };

    const TestChainRef source = copy({motion, opacity, blur, sharpen});
    const struct {
        std::vector<IComponentRef> components;
        TestChainRef source;
        const char* result;
    } kAttributes[] = {
        {{motion, opacity}, source, "Motion:3 Opacity:4 Blur:6 Sharpen:5"},
        {{motion, opacity, glow}, source, "Motion:4 Opacity:5 Blur:7 Sharpen:6 Glow:3"},
        {{}, copy({blur, sharpen}), "Blur:2 Sharpen:1"},
    };
    for (const auto& each : kAttributes) {
        const TestChainRef chain = copy(each.components);
        ExecuteActionWithoutUndoOrNotification(PasteAttributes(chain, each.source));
        EXPECT_EQ(Describe(chain), each.result);
    }

    // Source and target are the same chain. The paste must not pick up what it has just inserted,
    // so exactly one more Blur appears.
    const TestChainRef own = copy({motion, opacity, blur});
    ExecuteActionWithoutUndoOrNotification(PasteAttributes(own, own));
    EXPECT_EQ(Describe(own), "Motion:4 Opacity:5 Blur:6 Blur:3");

    const struct {
        std::vector<IComponentRef> components, filters;
        const char* result;
    } kFilters[] = {
        {{motion, opacity}, {blur, glow, opacity}, "Motion:1 Opacity:5 Glow:4 Blur:3"},
        {{}, {blur, glow}, "Glow:2 Blur:1"},
    };
    for (const auto& each : kFilters) {
        const TestChainRef chain = copy(each.components);
        ExecuteActionWithoutUndoOrNotification(PasteFilters(chain, each.filters));
        EXPECT_EQ(Describe(chain), each.result);
        // The last component is the pasted Blur in both cases, and it must know the clip item
        // given to the action.
        EXPECT_EQ(TestEffectRef(chain->GetComponent(chain->GetComponentCount() - 1))->clipTrackItem,
                  IClipTrackItemRef(mItem));
    }
    // A fixed effect can only replace its counterpart, and this chain has no Opacity.
    EXPECT_THROW(ExecuteActionWithoutUndoOrNotification(PasteFilters(copy({motion}), {opacity})),
                 kelcore::config::Error);
}

// A save that leaves components out of the record does not touch the chain.
TEST_F(ComponentChainTests, IsStoredOnBothRoads)
{
    const auto effect = ORX::NewInstance<TestEffect>(u"Blur");
    effect->AddParam(CreateParamForType(MF::ParamType<float>::kCode));
    effect->AddParam(CreateParamForType(MF::ParamType<bool>::kCode));
    effect->SetBypass(true);
    const TestChainRef chain = NewChain({NewEffect(u"Motion", true), effect, NewEffect(u"Glow")});
    // NewChain gave this effect the ID 2. Setting it to 0 makes a record with a component that has
    // no ID yet.
    effect->SetID(0);
    chain->leftOut = {chain->GetComponent(0)};

    const auto tree = Write(chain);
    EXPECT_EQ(Describe(chain), "Motion:1 Blur:0 Glow:3");
    for (const ORX::ORXUnknownRef& object : {Read(*tree), StreamLoader().Read(*tree)}) {
        const TestChainRef copy(object);
        ASSERT_EQ(Describe(copy), "Blur:0 Glow:3");
        EXPECT_TRUE(copy->GetComponent(0)->IsBypassed());
        EXPECT_EQ(copy->GetComponent(0)->GetParam(1)->GetType(), MF::ParamType<bool>::kCode);
        // The chain, two effects and the two parameters of Blur make 5.
        EXPECT_EQ(copy->GetSubtreeNodeCount(false), 5u);

        PostProcessContext context;
        copy->PostLoad(ORX::NewInstance<LoadSupport>(), context);
        // PostLoad numbers only the component with ID 0. It gets 4, as 3 is taken by Glow.
        EXPECT_EQ(Describe(copy), "Blur:4 Glow:3");
    }
}

// What is no component, and a component that is listed twice, would harm every pass over the chain.
TEST_F(ComponentChainTests, DropsUselessEntriesOfAFile)
{
    const auto tree = Write(NewChain({NewEffect(u"Blur")}));
    // Takes over the class ID after the tree was written, so the Blur entry now loads as an object
    // that is no component.
    ORX::ClassFactory::RegisterORXClass(TestEffect::kClass.id, "", "TestEffect",
                                        ORX::ClassFactory::CreateObject<Stranger>);
    EXPECT_EQ(Describe(TestChainRef(Read(*tree))), "");
    EXPECT_EQ(Describe(TestChainRef(StreamLoader().Read(*tree))), "");
    // Puts TestEffect back under its class ID; the registration outlasts a single read, and the
    // reads below need real effects.
    RegisterTestClasses();

    const IComponentRef blur = NewEffect(u"Blur");
    const auto twice = Write(NewChain({blur, NewEffect(u"Glow"), blur}));
    // The first of the two entries is kept, so Blur stays before Glow.
    EXPECT_EQ(Describe(TestChainRef(Read(*twice))), "Blur:1 Glow:2");
    EXPECT_EQ(Describe(TestChainRef(StreamLoader().Read(*twice))), "Blur:1 Glow:2");
}

} // namespace
