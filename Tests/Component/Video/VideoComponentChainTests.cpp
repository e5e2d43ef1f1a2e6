/*
 * Tests how a chain of video effects is stored, read back and edited. Effects that equal what the
 * factory of the host makes can be left out of the record, and reading asks the registered factory
 * for them again, so many tests compare a chain with its reloaded form by way of Describe. That
 * factory is global state, which the fixture registers before each test and clears afterwards.
 * Other tests cover pasting, cancelled saves, the sequence of recreated effects and the tracks
 * that effects refer to.
 */
#include "Component/VideoComponentChain.h"

#include <gtest/gtest.h>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Core/SerializeableValue.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/ComponentRegistration.h"
#include "Component/TestKeyframes.h"
#include "Core/PostProcessContext.h"
#include "Core/Serializer.h"
#include "Support/Documents.h"
#include "Support/TestNode.h"
#include "Support/TestProgress.h"
#include "Support/VideoEffects.h"

namespace {

using namespace BE;
using namespace BE::Test;

using ChainRef = ORX::InterfaceRef<VideoComponentChain>;

// The last words of the match names with the IDs: "Motion:1 Blur:2".
std::string Describe(const IComponentChainRef& inChain)
{
    std::string text;
    for (std::size_t i = 0; i < inChain->GetComponentCount(); ++i) {
        const VideoFilterComponentRef effect(inChain->GetComponent(i));
        const std::string name(effect->GetMatchName().View());
        // For a name without a space rfind gives npos, and npos + 1 wraps to 0, so "Blur" stays
        // whole, while "QX.VRLK Motion" becomes "Motion".
        text += (i > 0 ? " " : "") + name.substr(name.rfind(' ') + 1) + ':' + std::to_string(effect->GetID());
    }
    return text;
}

struct VideoComponentChainTests : testing::Test {
    VideoComponentChainTests()
    {
        RegisterComponentPoolers();
        RegisterComponentClasses();
        ComponentFactory::RegisterIntrinsicVideoFilterFactory(mFactory);
    }
    // The registration is not tied to the fixture. Clearing it keeps the factory of one test, or
    // another that the test put in its place, out of the next.
    ~VideoComponentChainTests() override { ComponentFactory::RegisterIntrinsicVideoFilterFactory(nullptr); }

    IComponentRef Motion() const { return mFactory->CreateMotionComponent(); }
    IComponentRef Opacity() const { return mFactory->CreateOpacityComponent(); }
    static IComponentRef Effect(const char* inMatchName, const std::vector<ParamDefinition>& inParams = {})
    {
        return VideoFilterComponent::CreateFromFilter(ORX::NewInstance<TestFilter>(inMatchName, inParams));
    }
    static ChainRef Chain(const std::vector<IComponentRef>& inEffects)
    {
        const auto chain = ORX::NewInstance<VideoComponentChain>();
        for (const IComponentRef& effect : inEffects) chain->AppendComponentPrimitive(effect, false);
        return chain;
    }

    const IIntrinsicVideoFilterFactoryRef mFactory = ORX::NewInstance<IntrinsicEffects>();
};

// Effects that are as the host makes them are not in the document. They come back in front and with new IDs.
TEST_F(VideoComponentChainTests, LeavesOutWhatTheHostCanMakeAgain)
{
    // The named Motion effects each depart from a fresh one of the host in one respect, which is
    // enough to have them stored: a value, a keyframe, a flag, a lock, one more parameter, a
    // property or private data.
    const IComponentRef scaled = Motion(), animated = Motion(), added = Motion(), blur = Effect("Blur");
    IComponentParamEditorRef(scaled->GetParam(1))->SetCurrentValue(MF::ParamValue<float>(99));
    IComponentParamPrivateRef(animated->GetParam(1))->SetTimeVarying(true, false);
    IComponentParamPrivateRef(animated->GetParam(1))->AddKeyframe(MakeKeyframe<float>(1, 100), false);
    added->SetIntrinsic(false);
    const IComponentRef bypassed = Motion(), locked = Motion(), longer = Motion(), noted = Motion(), told = Motion();
    ComponentRef(bypassed)->SetBypass(true);
    IComponentParamPrivateRef(locked->GetParam(0))->SetLocked(true);
    ComponentRef(longer)->AddParam(Opacity()->GetParam(0));
    IPropertiesRef(noted)->SetValue(Key("Note"), SerializeableValue(1), true);
    IVideoFilterComponentRef(told)->SetPrivateData({1});
    const IComponentRef keyframed = Motion(), blended = Opacity(); // though all their keyframes are gone
    IComponentParamPrivateRef(keyframed->GetParam(0))->SetTimeVarying(true, false);
    IComponentParamPrivateRef(blended->GetParam(1))->SetTimeVarying(true, false);
    const IComponentRef newer = Opacity(); // from a host that gives it one more parameter
    ComponentRef(newer)->AddParam(Motion()->GetParam(1));
    ComponentRef(newer)->LayDormantBehind(2);

    // In the first row the chain numbers its effects 1 to 3. Only Blur is stored and keeps its 3,
    // so the new Opacity and Motion get 4 and 5. In the second row Opacity is stored with its 2,
    // and Motion comes back behind it as 3, although it stood in front before.
    const struct {
        std::vector<IComponentRef> effects;
        std::size_t storedCount;
        const char* result;
    } kCases[] = {
        {{Opacity(), Motion(), blur}, 1, "Opacity:4 Motion:5 Blur:3"},
        {{Motion(), Opacity()}, 1, "Opacity:2 Motion:3"},
        {{Motion()}, 0, "Motion:2"},
        {{Opacity(), scaled}, 1, "Opacity:3 Motion:2"},
        {{animated}, 1, "Motion:1"},
        {{added}, 1, "Motion:1"},
        {{bypassed}, 1, "Motion:1"},
        {{locked}, 1, "Motion:1"},
        {{longer}, 1, "Motion:1"},
        {{noted}, 1, "Motion:1"},
        {{told}, 1, "Motion:1"},
        {{keyframed}, 1, "Motion:1"},
        {{blended}, 1, "Opacity:1"},
        {{newer}, 1, "Opacity:1"},
        {{Motion(), blur}, 2, "Motion:1 Blur:2"}, // they would come back in another order
        {{Opacity(), blur, Motion()}, 2, "Opacity:4 Blur:2 Motion:3"},
        {{blur, Opacity(), Motion()}, 3, "Blur:1 Opacity:2 Motion:3"},
    };
    for (const auto& each : kCases) {
        SCOPED_TRACE(each.result);
        const ChainRef chain = Chain(each.effects);
        const std::string before = Describe(chain);
        const auto tree = Write(chain);
        // Writing must decide what to leave out without touching the chain itself.
        EXPECT_EQ(Describe(chain), before);

        std::size_t storedCount = 0;
        for (const auto& entry : tree->root.GetIndexedValues()) storedCount += entry.key == Key("VideoFilterComponent");
        EXPECT_EQ(storedCount, each.storedCount);
        EXPECT_EQ(Describe(IComponentChainRef(Read(*tree))), each.result);
        EXPECT_EQ(Describe(IComponentChainRef(StreamLoader().Read(*tree))), each.result);
        // Some effects, such as blur, are part of several rows. The ID is cleared so that the next
        // chain numbers them afresh: blur is 3 in the first row and 1 in the last.
        for (const IComponentRef& effect : each.effects) IComponentPrivateRef(effect)->SetID(0);
    }
}

TEST_F(VideoComponentChainTests, RefusesEffectsOfSoundAndStaysAsItWas)
{
    const ChainRef pictures = Chain({Opacity(), Motion()});
    const auto document = ORX::NewInstance<TestDocument>();
    document->Add(INodePrivateRef(pictures));
    const auto sound = AudioComponentChain::Create(MF::kAudioChannelType_Stereo, kelmediatypes::kFrameRate_Audio48000);
    sound->AppendComponentPrimitive(AudioFader::Create(1), false);
    sound->GetComponent(0)->SetIntrinsic(true);

    const auto transform = MF::CreateTimeTransform({}, 1.0, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max);
    // Creating the action succeeds. Only when it runs does the fader turn out to be no video
    // effect, and the chain must then be as it was.
    const IActionRef paste = pictures->CreatePasteAttributesAction(sound, transform, transform, nullptr, nullptr);
    EXPECT_THROW(document->ExecuteAction(paste), ORX::NullInterfaceException);
    EXPECT_EQ(Describe(pictures), "Opacity:1 Motion:2");
}

TEST_F(VideoComponentChainTests, RestoredEffectsBelongToTheSequence)
{
    const auto host = ORX::NewInstance<EffectLoadSupport>();
    const ISequenceRef sequence = AddNumberedSequence(host->project, 5);
    const ChainRef chain = Chain({Opacity(), Motion()});
    // Both effects are otherwise as the host makes them, so the ones checked after loading are new
    // and have to get this sequence from what the chain has stored.
    for (int i = 0; i < 2; ++i) VideoFilterComponentRef(chain->GetComponent(i))->SetSequence(sequence, false);

    const IComponentChainRef loaded(Read(*Write(chain)));
    PostProcessContext context(nullptr, host->project);
    // The project comes in only here, through the host and the context, so the sequence is checked
    // after this call and not right after reading.
    IComponentChainPrivateRef(loaded)->PostLoad(host, context);
    for (int i = 0; i < 2; ++i) EXPECT_EQ(VideoFilterComponentRef(loaded->GetComponent(i))->GetSequence(), sequence);
    EXPECT_TRUE(loaded->GetComponent(0)->GetParam(0)->IsTimeVarying());
}

// They come with the next load, unless the user has given the clip others by then.
TEST_F(VideoComponentChainTests, WaitsForEffectsThatTheHostFailsToMake)
{
    const auto tree = Write(Chain({Opacity(), Motion()}));
    // Without a factory the reading still succeeds and gives an empty chain, which keeps a note of
    // the effects it lacks.
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(nullptr);
    const IComponentChainRef waiting(Read(*tree));
    EXPECT_EQ(Describe(waiting), "");
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(mFactory);
    const auto reload = [](const IComponentChainRef& inChain) {
        return IComponentChainRef(Read(*Write(ORX::ORXUnknownRef(inChain))));
    };
    // IDs 1 and 2 went to the effects of the first chain, so those made now get 3 and 4. The note
    // also has to survive Clone.
    EXPECT_EQ(Describe(reload(waiting)), "Opacity:3 Motion:4");
    EXPECT_EQ(Describe(reload(waiting->Clone())), "Opacity:3 Motion:4");

    const IComponentRef scaled = Motion();
    IComponentParamEditorRef(scaled->GetParam(1))->SetCurrentValue(MF::ParamValue<float>(99));
    for (const std::vector<IComponentRef>& own : {std::vector{scaled}, {Effect("Blur"), scaled}}) {
        const IComponentChainRef chain = waiting->Clone();
        for (const IComponentRef& effect : own) chain->AppendComponentPrimitive(effect->Clone(), false);
        const IComponentChainRef loaded = reload(chain);
        // The user's own Motion takes the place of the awaited one, so only Opacity is added, in
        // front. The last effect is then the scaled Motion, as its 99 shows.
        ASSERT_EQ(loaded->GetComponentCount(), own.size() + 1) << Describe(loaded);
        const auto value = loaded->GetComponent(own.size())->GetParam(1)->GetStartKeyframe();
        EXPECT_EQ(static_cast<const MF::Keyframe<float>&>(*value).GetValue(), 99);
    }
}

TEST_F(VideoComponentChainTests, StoresTheSequenceOfTheMotionOrElseOfTheLastEffect)
{
    const auto host = ORX::NewInstance<EffectLoadSupport>();
    const auto in = [&](ORX::UInt32 inSequenceID, const IComponentRef& inEffect) {
        VideoFilterComponentRef(inEffect)->SetSequence(AddNumberedSequence(host->project, inSequenceID), false);
        return inEffect;
    };
    // Changed so that Motion is stored itself and only Opacity is made anew.
    const IComponentRef scaled = Motion();
    IComponentParamEditorRef(scaled->GetParam(1))->SetCurrentValue(MF::ParamValue<float>(99));

    // Opacity is left out in both rows. In the first it gets 5 from Motion, although Blur comes
    // later. The second has no Motion, so the 8 of Blur counts and not the 7 that Opacity had
    // itself.
    const std::pair<ChainRef, ORX::UInt32> kCases[] = {
        {Chain({Opacity(), in(5, scaled), in(6, Effect("Blur"))}), 5},
        {Chain({in(7, Opacity()), in(8, Effect("Blur"))}), 8},
    };
    for (const auto& [chain, sequenceID] : kCases) {
        const IComponentChainRef loaded(Read(*Write(chain)));
        const VideoFilterComponentRef opacity(loaded->GetComponent(0));
        PostProcessContext context(nullptr, host->project);
        IComponentPrivateRef(opacity)->PostLoad(host, context);
        EXPECT_EQ(opacity->GetSequence(), host->project->FindSequence(sequenceID)) << sequenceID;
    }
}

// What then leaves the maker of the effect is no exception like others.
TEST_F(VideoComponentChainTests, OpensWithoutAnEffectOfTheHostThatHasValuesOfAnUnknownType)
{
    struct StrangeEffects final : IIntrinsicVideoFilterFactory {
        ORX_OBJECT(StrangeEffects, IIntrinsicVideoFilterFactory)
    public:
        IComponentRef CreateMotionComponent() override
        {
            // The single parameter has the type 99, which is unknown, so the effect cannot be made
            // and the exception leaves through the factory.
            return Effect("QX.VRLK Motion", {ParamDefinition{99, {}, {}, {}}});
        }
        IComponentRef CreateOpacityComponent() override { return CreateMotionComponent(); }
    };
    ComponentFactory::RegisterIntrinsicVideoFilterFactory(ORX::NewInstance<StrangeEffects>());
    ORX::ORXUnknownRef copy;
    // Motion() uses the factory of the fixture, so the source chain holds a normal effect. Only
    // the copy asks StrangeEffects, and it has to succeed with that effect missing.
    EXPECT_EQ(Serializer::Clone(ORX::ORXUnknownRef(Chain({Motion()})), nullptr, copy), 0);
    EXPECT_EQ(Describe(IComponentChainRef(copy)), "");
}

TEST_F(VideoComponentChainTests, SurvivesASaveThatIsCancelled)
{
    const ChainRef chain = Chain({Opacity(), Motion(), Effect("Blur", {Define(1.0f), Define(true)})});
    int cancelled = 0;
    for (bool isDone = false; !isDone;) {
        ValueTree tree;
        // Each pass cancels one step later than the one before, until the writing reaches its end,
        // so every step at which it can be cancelled gets its turn.
        const auto progress = ORX::NewInstance<TestProgress>(cancelled + 1);
        try {
            DataWriterImpl(tree, progress).WriteObjectRef(kRootKey, ISerializeableRef(chain));
            isDone = true;
        } catch (const exOperationCanceled&) {
            ++cancelled;
        }
        ASSERT_EQ(Describe(chain), "Opacity:1 Motion:2 Blur:3");
    }
    // Opacity and Motion add nothing to the count, because they are left out of the document.
    EXPECT_EQ(cancelled, 4); // the chain, the effect and its parameters
}

TEST_F(VideoComponentChainTests, CollectsTheTracksOfItsEffects)
{
    // The parameter holds the number of a track counted from one, while the collected numbers
    // count from zero: 3 gives 2, 8 gives 7, and -1 gives none.
    const auto track = [](auto inNumber) { return std::vector{Define(inNumber, 1, 13)}; };
    const IComponentRef matte = Effect("QX.VRLK Legacy Key Track Matte", track(ORX::SInt32(3)));
    const ChainRef chain =
        Chain({Effect("Blur", track(ORX::UInt32(8))), Effect("Glow", track(ORX::SInt32(-1))), matte});
    for (const bool isBypassed : {false, true}) {
        // A bypassed matte no longer counts among the matte tracks, but its track 2 remains among
        // all references.
        ComponentRef(matte)->SetBypass(isBypassed);
        std::set<ORX::UInt64> tracks, matteTracks;
        chain->CollectTrackReferences(tracks, matteTracks);
        EXPECT_EQ(tracks, (std::set<ORX::UInt64>{2, 7}));
        EXPECT_EQ(matteTracks, isBypassed ? std::set<ORX::UInt64>() : std::set<ORX::UInt64>{2});
    }
    const IComponentChainRef copy = chain->Clone();
    EXPECT_TRUE(IVideoComponentChainRef(copy));
    EXPECT_EQ(Describe(copy), Describe(chain));
}

} // namespace
