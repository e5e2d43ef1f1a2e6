/*
 * Tests a video effect together with the plug-in behind it: how it takes its parameters from the
 * plug-in, shares them with renderers, and finds its plug-in again after loading. NewEffect makes
 * a live effect around a TestFilter, and FilterOf gives that filter back for inspection. Reload
 * writes an effect, reads it and runs PostLoad, which looks for the match name among the plug-ins
 * of mHost. Tests therefore change mHost->plugins between two reloads to play a missing, newer or
 * older plug-in. Values are read with StaticValue or ValueAt, whose type has to fit the parameter.
 */
#include "Component/VideoFilterComponent.h"

#include <thread>

#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "Component/ComponentRegistration.h"
#include "Component/TestEffect.h"
#include "Component/TestKeyframes.h"
#include "Core/PostProcessContext.h"
#include "Sequence/VideoClipTrackItem.h"
#include "Support/DocumentTest.h"
#include "Support/Documents.h"
#include "Support/VideoEffects.h"

namespace {

using namespace BE;
using namespace BE::Test;
using kelmediatypes::TickTime;

using Definitions = std::vector<ParamDefinition>;
using Point = ORX::ParamPoint<double>;

// Unlike the function of the same name in TestEffect.h, this one puts a filter behind the effect,
// with these definitions as its parameters.
VideoFilterComponentRef NewEffect(const std::string& inMatchName, const Definitions& inDefinitions)
{
    return VideoFilterComponent::CreateFromFilter(ORX::NewInstance<TestFilter>(inMatchName, inDefinitions));
}
TestFilterRef FilterOf(const IComponentRef& inEffect)
{
    return TestFilterRef(VideoFilterComponentRef(inEffect)->GetVideoFilter());
}

template <class T>
T StaticValue(const IComponentParamRef& inParam)
{
    // The cast is not checked, so T must be the value type of the parameter. A wrong T is
    // undefined behavior and not a failed test.
    return static_cast<const MF::Keyframe<T>&>(*inParam->GetStartKeyframe()).GetValue();
}

template <class T>
T ValueAt(const IComponentParamRef& inParam, double inSeconds)
{
    // The keyframe has to be of the parameter's own type as well, since GetValueAtTime fills it
    // with the value blended for that time.
    MF::Keyframe<T> value;
    inParam->GetValueAtTime(TickTime(inSeconds), nullptr, &value);
    return value.GetValue();
}

// The keyframes sit at 1 and 2 seconds and blend evenly, so the value at 1.5 is the mean of the
// two: 50 and 60 give 55.
void Animate(const IComponentParamRef& inParam, float inFirst, float inSecond)
{
    const IComponentParamPrivateRef param(inParam);
    param->SetTimeVarying(true, false);
    param->AddKeyframe(MakeKeyframe<float>(1, inFirst), false);
    param->AddKeyframe(MakeKeyframe<float>(2, inSecond), false);
}

struct VideoFilterComponentTests : DocumentTest {
    VideoFilterComponentTests()
    {
        RegisterComponentPoolers();
        RegisterComponentClasses();
        RegisterDependencyClass();
    }

    void PostLoad(const IComponentRef& inEffect) const
    {
        // The context is made for a single call, while mHost stays the same for the whole test, so
        // its plug-ins and status lines carry over from one load to the next.
        PostProcessContext context(nullptr, mHost->project);
        IComponentPrivateRef(inEffect)->PostLoad(mHost, context);
    }
    // As the next session sees it.
    VideoFilterComponentRef Reload(const IComponentRef& inEffect, bool inIsStreaming = false) const
    {
        const auto tree = Write(inEffect);
        const VideoFilterComponentRef effect(inIsStreaming ? StreamLoader().Read(*tree) : Read(*tree));
        // Reading alone connects no plug-in. An effect that skips this step has only what the
        // document says about it.
        PostLoad(effect);
        return effect;
    }

    // What its plugins map holds counts as installed, and its status collects the lines that
    // loading reports.
    const ORX::InterfaceRef<EffectLoadSupport> mHost = ORX::NewInstance<EffectLoadSupport>();
};

TEST_F(VideoFilterComponentTests, TakesItsParametersFromThePlugin)
{
    ParamDefinition amount = Define(150.0f, 3, 11);
    amount.lower = Fill(100.0f);
    amount.upper = Fill(200.0f);
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {amount, Define(true, 4)});
    EXPECT_EQ(effect->GetDisplayName(), u"Test QX.Blur");
    EXPECT_EQ(FilterOf(effect)->params.size(), 2u);

    const IComponentParamRef param = effect->GetParam(0);
    EXPECT_EQ(param->GetName(), u"Parameter 1");
    EXPECT_FALSE(param->IsTimeVarying());
    EXPECT_EQ(param->GetControlSubType(), 7u);
    EXPECT_EQ(IComponentParamPrivateRef(param)->GetParameterID(), 3);
    EXPECT_EQ(StaticValue<float>(param), 150);
    // 500 lies above the upper bound of the definition, so the value stops at 200.
    IComponentParamEditorRef(param)->SetCurrentValue(MF::ParamValue<float>(500));
    EXPECT_EQ(StaticValue<float>(param), 200);
    EXPECT_TRUE(StaticValue<bool>(effect->GetParam(1)));

    const VideoFilterComponentRef toColor = NewEffect("QX.VRLK Change To Color", Definitions(9, Define(5.0f)));
    // For this effect the parameters at 5, 6 and 7 start with 1 instead of the 5 that the plug-in
    // defines. The others keep the plug-in's default.
    for (std::size_t i = 0; i < 9; ++i) EXPECT_EQ(StaticValue<float>(toColor->GetParam(i)), i < 5 || i > 7 ? 5 : 1);
}

TEST_F(VideoFilterComponentTests, KnowsWhereItIsUsed)
{
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {});
    const ISequenceRef sequence = AddNumberedSequence(mHost->project, 5);
    const IClipTrackItemRef item = ORX::NewInstance<VideoClipTrackItem>();
    CheckSetAction(*effect, &VideoFilterComponent::CreateSetSequenceAction, &VideoFilterComponent::GetSequence,
                   sequence);
    CheckSetAction(*effect, &VideoFilterComponent::CreateSetClipTrackItemAction,
                   &VideoFilterComponent::GetClipTrackItem, item);

    effect->SetSequence(sequence, false);
    effect->SetClipTrackItem(item);
    // The effect passes its sequence on to the plug-in. A clone keeps the sequence but belongs to
    // no clip item until it is given one.
    EXPECT_EQ(FilterOf(effect)->GetSequence(), sequence);
    const IComponentRef copy = effect->Clone();
    EXPECT_EQ(VideoFilterComponentRef(copy)->GetSequence(), sequence);
    EXPECT_EQ(VideoFilterComponentRef(copy)->GetClipTrackItem(), nullptr);
}

TEST_F(VideoFilterComponentTests, CloneHasAPluginOfItsOwn)
{
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {Define(5.0f)});
    FilterOf(effect)->privateData = {1, 2, 3};
    const IComponentRef copy = effect->Clone();
    EXPECT_NE(FilterOf(copy), FilterOf(effect));
    EXPECT_EQ(FilterOf(copy)->privateData, (MF::BinaryData{1, 2, 3}));
    // The plug-in of the copy has to hold the very parameters of the copy, not those of the effect
    // it came from, or edits of one would show in the other.
    EXPECT_EQ(FilterOf(copy)->params.at(0), copy->GetParam(0));
    EXPECT_NE(copy->GetParam(0), effect->GetParam(0));
}

TEST_F(VideoFilterComponentTests, GivesWayToItsDefaults)
{
    // Two parameters are animated and one is static, because a preset treats them differently: it
    // sets an animated one at the given time only, and a static one as a whole.
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {Define(5.0f), Define(6.0f), Define(ORX::SInt32(7))});
    IComponentParamEditorRef(effect->GetParam(2))->SetCurrentValue(MF::ParamValue<ORX::SInt32>(1));
    Animate(effect->GetParam(0), 50, 60);
    Animate(effect->GetParam(1), 50, 60);
    mDocument->Add(INodePrivateRef(effect));

    for (const double time : {1.0, 1.5}) { // on a keyframe, and between two
        mDocument->ExecuteAction(effect->CreateApplyPresetAction(TickTime(time), 0, false));
        EXPECT_EQ(ValueAt<float>(effect->GetParam(0), time), 5);
        EXPECT_EQ(ValueAt<float>(effect->GetParam(1), time), 6);
        // The keyframe at 2 seconds lies outside the time of the preset and keeps its 60.
        EXPECT_EQ(ValueAt<float>(effect->GetParam(1), 2), 60);
        EXPECT_EQ(StaticValue<ORX::SInt32>(effect->GetParam(2)), 7);
        mDocument->Undo();
        // 55 is the mean of 50 and 60 again, so undoing has restored the keyframe at 1 as well as
        // removed the effect of a preset set between the two.
        EXPECT_EQ(ValueAt<float>(effect->GetParam(0), 1.5), 55);
        EXPECT_EQ(StaticValue<ORX::SInt32>(effect->GetParam(2)), 1);
    }
}

// The parameter then holds the plug-in, which holds the parameter.
TEST_F(VideoFilterComponentTests, PluginBlendsItsBinaryValues)
{
    const struct {
        const char* matchName;
        // Whether the plug-in blends depends on the family in front of the name and on the control
        // type together: 10 counts for QX but not for KT, 8 does not count for QX, and a name
        // without a family does not count even with 9.
        ORX::UInt32 controlType;
        bool isOwner;
    } kCases[] = {{"QX.Curves", 9, true},   {"QX.Curves", 10, true}, {"QX.Curves", 8, false}, {"KT.Curves", 9, true},
                  {"KT.Curves", 10, false}, {"ZF.Curves", 9, true},  {"Curves", 9, false}};
    for (const auto& [matchName, controlType, isOwner] : kCases) {
        SCOPED_TRACE(matchName + std::to_string(controlType));
        VideoFilterComponentRef effect = NewEffect(matchName, {Define(MF::BinaryData{10}, 1, controlType)});
        const IComponentParamPrivateRef param(effect->GetParam(0));
        param->SetTimeVarying(true, false);
        param->AddKeyframe(MakeKeyframe(1, MF::BinaryData{10}), false);
        param->AddKeyframe(MakeKeyframe(2, MF::BinaryData{20}), false);

        const IComponentRef copy = effect->Clone();
        // Only a weak reference, to see whether the plug-in goes away. The effect has been cloned
        // by then, so the copy must blend with a plug-in of its own.
        const ORX::WeakReference filter = FilterOf(effect)->GetWeakReference();
        effect = nullptr;
        // The plug-in and its parameter hold each other, so releasing the effect has to break that
        // circle. Otherwise neither would ever be destroyed.
        EXPECT_FALSE(ORX::LockedWeakReference(filter));
        // Halfway between 10 and 20 the plug-in gives 15. A parameter without a plug-in to ask
        // cannot blend binary values and throws instead.
        if (isOwner)
            EXPECT_EQ(ValueAt<MF::BinaryData>(copy->GetParam(0), 1.5), MF::BinaryData{15});
        else
            EXPECT_THROW(ValueAt<MF::BinaryData>(copy->GetParam(0), 1.5), ORX::NullInterfaceException);
    }
}

TEST_F(VideoFilterComponentTests, PluginBlendsParametersThatAnotherEffectTookOver)
{
    const Definitions definitions{Define(MF::BinaryData{10}, 1, 9)};
    VideoFilterComponentRef source = NewEffect("QX.Curves", definitions), target = NewEffect("QX.Curves", definitions);
    const ORX::WeakReference filter = FilterOf(source)->GetWeakReference();
    const IComponentParamPrivateRef param(source->GetParam(0));
    param->SetTimeVarying(true, false);
    param->AddKeyframe(MakeKeyframe(1, MF::BinaryData{10}), false);
    param->AddKeyframe(MakeKeyframe(2, MF::BinaryData{20}), false);
    // From here on the parameter belongs to the target and must still blend to 15 after its first
    // effect is gone.
    target->SetParams({source->GetParam(0)});
    source = nullptr;
    EXPECT_EQ(ValueAt<MF::BinaryData>(target->GetParam(0), 1.5), MF::BinaryData{15});
    target = nullptr;
    // Checked after both effects are gone, for the plug-in of the source: by then the parameter
    // that moved may no longer keep it alive.
    EXPECT_FALSE(ORX::LockedWeakReference(filter));
}

// Renderers must see every change, also one that sends no message, and pay for nothing else.
TEST_F(VideoFilterComponentTests, LightCopiesFollowEveryChange)
{
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {Define(5.0f), Define(6.0f)});
    const auto lightCopies = [&] {
        std::vector<IComponentParamRef> copies;
        effect->GetParamLightCopies(copies);
        return copies;
    };
    const auto before = lightCopies();
    // With nothing changed the same objects come back, so asking for every frame makes no new
    // copies.
    EXPECT_EQ(lightCopies(), before);

    const IComponentParamPrivateRef param(effect->GetParam(0));
    param->SetTimeVarying(true, false);
    param->AddKeyframe(MakeKeyframe<float>(1, 70), false);
    EXPECT_EQ(ValueAt<float>(lightCopies()[0], 1), 70);
    // Only the changed parameter gets a new light copy. The other one is still the object handed
    // out before.
    EXPECT_EQ(lightCopies()[1], before[1]);
    // A copy that a renderer already holds does not change under it: it still has 5, while the new
    // one has 70.
    EXPECT_EQ(ValueAt<float>(before[0], 1), 5);

    effect->SetParams({effect->GetParam(1)});
    EXPECT_EQ(lightCopies().size(), 1u);
}

TEST_F(VideoFilterComponentTests, RenderersReadWhileParametersAreEdited)
{
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {Define(1.0f), Define(1.0f)});
    mDocument->Add(INodePrivateRef(effect));
    std::atomic<bool> isDone = false;
    const auto render = [&] {
        for (float last = 1; !isDone;) {
            std::vector<IComponentParamRef> copies;
            effect->GetParamLightCopies(copies);
            const float value = StaticValue<float>(copies.at(0));
            // The editing thread only raises the value, so a renderer that sees it drop has been
            // given an outdated copy. exchange returns the value of the last round and stores this
            // one. A failed ASSERT leaves the lambda and so ends that thread.
            ASSERT_GE(value, std::exchange(last, value));
        }
    };
    std::thread first(render), second(render);
    const IComponentParamEditorRef param(effect->GetParam(0));
    for (int i = 2; i < 500; ++i) {
        param->SetCurrentValue(MF::ParamValue<float>(float(i)));
        // Every tenth round also replaces the list of parameters, to catch a renderer in the
        // middle of reading it. The first parameter stays the same object, so its value never goes
        // back.
        if (i % 10 == 0) effect->SetParams({effect->GetParam(0), effect->GetParam(1)->Clone()});
    }
    // Has to come before the joins, because the threads loop until they see it.
    isDone = true;
    first.join();
    second.join();
}

// Without its plug-in an effect survives any number of sessions. Then it finds it, also under a name with a family.
TEST_F(VideoFilterComponentTests, OfflineEffectIsKeptUntilThePluginAppears)
{
    const Definitions definitions{Define(5.0f, 1), Define(true, 2)};
    // The document says "Blur" in both rounds. In the second only "KT.Blur" is installed, and the
    // effect has to find it under that name.
    for (const std::string installed : {"Blur", "KT.Blur"}) {
        const VideoFilterComponentRef effect = NewEffect("Blur", definitions);
        Animate(effect->GetParam(0), 50, 60);
        FilterOf(effect)->privateData = {1, 2, 3};
        // Only the first can be missing: its path does not exist, while the second has no path and
        // the third names the root directory. That is why the status below speaks of the font
        // alone.
        FilterOf(effect)->SetPluginDependencies({{u"font", u"/no/such/file"}, {u"none", u""}, {u"there", u"/"}});
        const ISequenceRef sequence = AddNumberedSequence(mHost->project, 5);
        effect->SetSequence(sequence, false);
        // Nothing is installed from here on, so both reloads that follow leave the effect offline.
        mHost->plugins.clear();
        mHost->status->lines.clear();

        const std::string document = Print(*Write(effect));
        const IComponentRef offline = Reload(effect, false);
        EXPECT_TRUE(offline->IsOffline());
        // An offline effect must write exactly what it has read, so that no session without the
        // plug-in loses anything. The next check repeats this for a clone and the streaming
        // reader.
        EXPECT_EQ(Print(*Write(offline)), document);
        EXPECT_EQ(Print(*Write(Reload(offline->Clone(), true))), document);
        // One line for each of the two reloads.
        EXPECT_EQ(mHost->status->lines, std::vector<std::string>(2, "Holidays: 200C0160 Blur"));

        mHost->status->lines.clear();
        mHost->plugins[installed] = definitions;
        const VideoFilterComponentRef live = Reload(offline);
        ASSERT_FALSE(live->IsOffline());
        EXPECT_EQ(live->GetMatchName().View(), installed);
        EXPECT_EQ(ValueAt<float>(live->GetParam(0), 1.5), 55);
        // The plug-in that was found must be given the effect's own parameters, which came from
        // the document, and not a set of its own.
        EXPECT_EQ(FilterOf(live)->params.at(0), live->GetParam(0));
        EXPECT_EQ(FilterOf(live)->privateData, (MF::BinaryData{1, 2, 3}));
        EXPECT_EQ(FilterOf(live)->GetSequence(), sequence);
        const bool isAlias = installed != "Blur";
        EXPECT_EQ(live->GetVideoFilterType(), isAlias ? kVideoFilterType_KT : 0);
        // A plug-in found under its own name gets its dependencies checked, which gives one line
        // about the font. One found under a name with a family reports nothing.
        EXPECT_EQ(mHost->status->lines, std::vector<std::string>(isAlias ? 0 : 1, "Blur needs font"));
    }
}

TEST_F(VideoFilterComponentTests, OfflineEffectAnswersForItself)
{
    const auto matchName = ORX::ImmutableString::CreateStatic("QX.Blur");
    // An offline effect knows only what it is told, here the types of two parameters.
    const std::vector<OfflineComponentParam> params{{MF::ParamType<float>::kCode}, {MF::ParamType<bool>::kCode}};
    const VideoFilterComponentRef effect(ComponentFactory::CreateOfflineVideoFilterComponent(matchName, 0, params));
    EXPECT_EQ(effect->GetParam(1)->GetType(), MF::ParamType<bool>::kCode);
    EXPECT_EQ(effect->GetClipTrackItem(), nullptr);
    EXPECT_FALSE(effect->QueryFilterFlag(kFilterFlag_UnboundedMedia));
    effect->SetClipTrackItem(nullptr);
    // The call fails for want of a plug-in, but only after the effect has dropped its parameters,
    // so the count is 0 afterwards.
    EXPECT_THROW(effect->SetParams({}), ORX::NullInterfaceException);
    EXPECT_EQ(effect->GetParamCount(), 0u);

    // An effect cannot be made for a type that stands for any, without a match name, or from a
    // null filter.
    EXPECT_THROW(ComponentFactory::CreateOfflineVideoFilterComponent(matchName, kVideoFilterType_Any, {}),
                 kelcore::config::Error);
    EXPECT_THROW(ComponentFactory::CreateOfflineVideoFilterComponent({}, 0, {}), kelcore::config::Error);
    EXPECT_THROW(ComponentFactory::CreateVideoFilterComponent(nullptr), kelcore::config::Error);
}

// What becomes of the old parameters when the plug-in has changed. They had the values 10, 20 and so on.
TEST_F(VideoFilterComponentTests, NewerPluginKeepsWhatItStillHas)
{
    // The second argument of Define is the ID of the parameter, and none has no ID. The defaults
    // 1, 2, 3 and 4 differ from the old values 10 and 20, so each result tells where it came from.
    const ParamDefinition first = Define(1.0f, 1), second = Define(2.0f, 2), third = Define(3.0f, 3),
                          none = Define(4.0f);
    // Neither has an ID, so these two can only be matched by their position. One is a number and
    // the other a choice between true and false.
    const ParamDefinition number = Define(ORX::SInt32(10), -1, 10), choice = Define(false, -1, 10);
    // IDs decide first: in the second row third is new and starts with 3, while second and first
    // bring along 20 and 10. Without old IDs the position decides, but only if the number of
    // parameters is the same: two onto two give 10 and 20, and two onto three give the defaults 1,
    // 2 and 3. In the sixth row first keeps its 20 although it has moved to the front.
    const struct {
        const char* matchName;
        Definitions oldDefinitions, newDefinitions;
        // Motion and Opacity are exceptions. When no ID fits, Motion still takes its first two
        // parameters by position and Opacity its first, as 10, 20, 3 and 10, 3, 3 show. For
        // "KT.VRLK Extract" the old number 10 turns into true, which counts as 1 here, while
        // "QX.Blur" leaves the choice at its default false, which counts as 0.
        std::vector<float> values;
    } kCases[] = {
        {"QX.Blur", {first, second}, {first, second}, {10, 20}},
        {"QX.Blur", {first, second}, {third, second, first}, {3, 20, 10}},
        {"QX.Blur", {first, second}, {none, second, third}, {4, 20, 3}},
        {"QX.Blur", {none, none}, {first, second}, {10, 20}},
        {"QX.Blur", {none, none}, {first, second, third}, {1, 2, 3}},
        {"QX.Blur", {none, first}, {first, second}, {20, 2}},
        {"QX.VRLK Motion", {first, second}, {third, third, third}, {10, 20, 3}},
        {"QX.VRLK Motion", {first, second}, {third, first, second}, {3, 10, 20}},
        {"QX.VRLK Motion", {none, second}, {first, third, second}, {10, 3, 20}},
        {"QX.VRLK Opacity", {first, second}, {third, third, third}, {10, 3, 3}},
        {"QX.VRLK Opacity", {first, second}, {first, third, second}, {10, 3, 20}},
        {"KT.VRLK Extract", {first, number}, {third, choice}, {10, 1}},
        {"QX.Blur", {first, number}, {first, choice}, {10, 0}},
    };
    for (const auto& each : kCases) {
        // Several rows share a match name, so the index of the row is added to tell them apart in
        // a failure.
        SCOPED_TRACE(each.matchName + std::string(" ") + std::to_string(&each - kCases));
        const VideoFilterComponentRef effect = NewEffect(each.matchName, each.oldDefinitions);
        for (std::size_t i = 0; i < effect->GetParamCount(); ++i)
            if (effect->GetParam(i)->GetType() == MF::ParamType<float>::kCode)
                IComponentParamEditorRef(effect->GetParam(i))
                    ->SetCurrentValue(MF::ParamValue<float>(10.0f * float(i + 1)));
        // Installed after the effect was made with the old definitions, so Reload is the first to
        // meet the new ones.
        mHost->plugins = {{each.matchName, each.newDefinitions}};
        const VideoFilterComponentRef newer = Reload(effect);
        ASSERT_EQ(newer->GetParamCount(), each.values.size());
        for (std::size_t i = 0; i < each.values.size(); ++i) {
            const IComponentParamRef param = newer->GetParam(i);
            const bool isFloat = param->GetType() == MF::ParamType<float>::kCode;
            EXPECT_EQ(isFloat ? StaticValue<float>(param) : StaticValue<bool>(param), each.values[i]) << i;
        }
    }
}

// The second parameter came with the first update, and is told from the third by its ID alone.
TEST_F(VideoFilterComponentTests, ParametersOfAnUpdateOutliveTheNextOne)
{
    const ParamDefinition first = Define(1.0f, 1), second = Define(2.0f, 2), third = Define(3.0f, 3);
    mHost->plugins = {{"QX.Blur", {first, second}}};
    // The stored effect knows only first, so second is added on loading. The effect has to write
    // it with its ID from then on.
    const VideoFilterComponentRef updated = Reload(NewEffect("QX.Blur", {first}));
    Animate(updated->GetParam(1), 5, 6);
    mHost->plugins = {{"QX.Blur", {first, third}}};
    // third stands at the place where second was and has the same type. It must not inherit the
    // keyframes of second because of that.
    EXPECT_TRUE(Reload(updated)->GetParam(1)->HasNoKeyframes());
    mHost->plugins = {{"QX.Blur", {third, first, second}}};
    // Reload starts from updated again, not from the reload with third. second is now at index 2
    // and has its keyframe of 6 at 2 seconds.
    EXPECT_EQ(ValueAt<float>(Reload(updated)->GetParam(2), 2), 6);
}

// An older plug-in shows only what it knows. The rest follows the clip, and comes back with a plug-in that has it.
TEST_F(VideoFilterComponentTests, OlderPluginKeepsWhatItLacks)
{
    const ParamDefinition first = Define(1.0f, 1), second = Define(2.0f, 2), third = Define(3.0f, 3);
    // The first parameter has no ID in either version and is matched by its place at the front.
    // The older plug-in lacks second and third.
    const Definitions older{Define(4.0f), first}, today{Define(4.0f), first, second, third};
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", today);
    IComponentParamEditorRef(effect->GetParam(0))->SetCurrentValue(MF::ParamValue<float>(40));
    Animate(effect->GetParam(2), 5, 6);
    mHost->plugins = {{"QX.Blur", older}};
    VideoFilterComponentRef found = Reload(effect);
    // Each round stores the effect again without the parameters being visible, through Clone and
    // once through the streaming reader, so they must not get lost on either way.
    for (int day = 0; day < 3; ++day) {
        ASSERT_EQ(found->GetParamCount(), 2u);
        // The older plug-in is given only the parameters it knows, not the ones that are kept for
        // later.
        EXPECT_EQ(FilterOf(found)->params.size(), 2u);
        EXPECT_EQ(StaticValue<float>(found->GetParam(0)), 40);
        found = Reload(found->Clone(), day == 1);
    }
    mDocument->Add(INodePrivateRef(found));
    // Moves the hidden keyframes too: those of second go from 1 and 2 to 11 and 12, so the value
    // at 11.5 is the mean of 5 and 6 once a plug-in shows it again.
    mDocument->ExecuteAction(found->CreateOffsetKeyframesAction(TickTime(10.0)));

    mHost->plugins = {{"QX.Blur", {third, second, first}}};
    found = Reload(found);
    ASSERT_EQ(found->GetParamCount(), 3u);
    // third was never animated, so it comes back without keyframes, although it now stands first.
    EXPECT_TRUE(found->GetParam(0)->HasNoKeyframes());
    EXPECT_EQ(ValueAt<float>(found->GetParam(1), 11.5), 5.5);
}

TEST_F(VideoFilterComponentTests, AParameterThatChangedItsTypeHasAValueOfEach)
{
    const Definitions number{Define(1.0f, 1)}, choice{Define(true, 1)};
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", number);
    IComponentParamEditorRef(effect->GetParam(0))->SetCurrentValue(MF::ParamValue<float>(10));
    mHost->plugins = {{"QX.Blur", choice}};
    const VideoFilterComponentRef newer = Reload(effect);
    // The ID is the same but the type is not, so the choice starts with its own default, and the
    // number 10 is kept beside it in the document.
    EXPECT_TRUE(StaticValue<bool>(newer->GetParam(0)));
    mHost->plugins = {{"QX.Blur", number}};
    // With the old type back, the kept 10 is found again instead of the default 1.
    EXPECT_EQ(StaticValue<float>(Reload(newer)->GetParam(0)), 10);
}

TEST_F(VideoFilterComponentTests, PrivateDataReachThePluginAndTheFile)
{
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {});
    effect->SetPrivateData({1, 2, 3});
    // Empty data does not erase what was set before, neither in the plug-in nor in the document.
    effect->SetPrivateData({});
    mHost->plugins = {{"QX.Blur", {}}};
    for (const IComponentRef& each : {IComponentRef(effect), IComponentRef(Reload(effect))})
        EXPECT_EQ(FilterOf(each)->privateData, (MF::BinaryData{1, 2, 3}));
}

// A bound stops at the other one, so the order in which the new ones are set matters.
TEST_F(VideoFilterComponentTests, NewBoundsReplaceTheStoredOnes)
{
    // The default is the lower bound, so it lies within the range whatever the two numbers are.
    const auto within = [](float inLower, float inUpper) {
        ParamDefinition definition = Define(inLower, 1);
        definition.lower = Fill(inLower);
        definition.upper = Fill(inUpper);
        return Definitions{definition};
    };
    // Both ranges replace 0 to 1, and no fixed order fits both. Going up, a lower bound of 50 set
    // first would stop at the old upper bound of 1. Going down, an upper bound of -50 set first
    // would stop at the old lower bound of 0.
    for (const auto& [lower, upper] : {std::pair(50.0f, 100.0f), std::pair(-100.0f, -50.0f)}) {
        mHost->plugins = {{"QX.Blur", within(lower, upper)}};
        const VideoFilterComponentRef effect = Reload(NewEffect("QX.Blur", within(0, 1)));
        const IComponentParamEditorRef param(effect->GetParam(0));
        for (const auto& [value, clamped] : {std::pair(-500.0f, lower), std::pair(500.0f, upper)}) {
            param->SetCurrentValue(MF::ParamValue<float>(value));
            EXPECT_EQ(StaticValue<float>(effect->GetParam(0)), clamped);
        }
    }
}

// Points were stored as numbers once. One that does not move may still have keyframes, which must not touch its value.
TEST_F(VideoFilterComponentTests, ReadsOldForms)
{
    // Each half of the number is one coordinate, in hundredths and with 16 bits of fraction. The
    // upper half 0x00640000 is 100 and gives x = 1, and the lower half 0x00C80000 is 200 and gives
    // y = 2.
    const auto number = Define(ORX::SInt64(0x0064000000C80000));
    const VideoFilterComponentRef effect = NewEffect("QX.Blur", {number, number});
    const auto keyframes = std::make_shared<MF::KeyframeVector<MF::Keyframe<ORX::SInt64>>>();
    // Packed the same way with a sign: 0xFF6A0000 is -150 and gives -1.5, and 0x00190000 is 25 and
    // gives 0.25.
    keyframes->mKeyframes = {MakeKeyframe(1, ORX::SInt64(0xFF6A000000190000), MF::kInterpolation_Hold)};
    // Both parameters get the keyframe, but only the second is made to vary with time. The first
    // has to keep its static value and lose the keyframe when it turns into a point.
    for (int i = 0; i < 2; ++i) IComponentParamPrivateRef(effect->GetParam(i))->AddKeyframeVector(keyframes);
    IComponentParamPrivateRef(effect->GetParam(1))->SetTimeVarying(true, false);
    FilterOf(effect)->privateData = {1, 2, 3};
    FilterOf(effect)->SetPluginDependencies({{u"font", u"path"}});

    const auto tree = Write(effect);
    // One tree serves all rounds, and only the version of its record changes. So the reader has to
    // decide by the version what to take: dependencies from 7 on, private data from 5 on, and
    // numbers as points below 6.
    for (const ORX::UInt32 version : {7, 6, 5, 4, 3}) {
        SCOPED_TRACE(version);
        RecordOf(*tree, 1).version = version;
        const VideoFilterComponentRef old(Read(*tree));
        // The effect is written again without PostLoad, so the text shows what the reader itself
        // has kept.
        const std::string document = Print(*Write(old));
        EXPECT_EQ(document.find("KestraneFilterPrivateData") != std::string::npos, version >= 5);
        EXPECT_EQ(document.find("PluginDependencyMap") != std::string::npos, version >= 7);
        if (version >= 6) {
            EXPECT_EQ(StaticValue<ORX::SInt64>(old->GetParam(0)), 0x0064000000C80000);
            continue;
        }
        EXPECT_EQ(StaticValue<Point>(old->GetParam(0)), (Point{1, 2}));
        EXPECT_TRUE(old->GetParam(0)->HasNoKeyframes());
        const auto moved = old->GetParam(1)->GetKeyframeRefAtTime(TickTime(1.0));
        EXPECT_EQ(static_cast<const MF::PointKeyframe&>(*moved).GetValue(), (Point{-1.5, 0.25}));
        // Turning the value into a point must not change how the keyframe blends.
        EXPECT_EQ(moved->GetTemporalInterpolationMode(), MF::kInterpolation_Hold);
    }
    // 3 is the oldest version that is read. Below it the reader refuses the record with an
    // exception.
    RecordOf(*tree, 1).version = 2;
    EXPECT_THROW(Read(*tree), exIncomingObjectVersionTooOld);
}

TEST_F(VideoFilterComponentTests, LensFlareChangedItsFamily)
{
    const VideoFilterComponentRef effect = NewEffect("ZF.VRLKKT Lens Flare", {});
    FilterOf(effect)->privateData = {1, 2, 3};
    const auto tree = Write(effect);
    // Both readers put the effect under its new name, but they differ in the private data: reading
    // from the tree drops it, and streaming keeps it.
    for (const bool isStreaming : {false, true}) {
        const VideoFilterComponentRef read(isStreaming ? StreamLoader().Read(*tree) : Read(*tree));
        EXPECT_STREQ(read->GetMatchName().c_str(), "QX.VRLK Lens Flare");
        EXPECT_EQ(Print(*Write(read)).find("KestraneFilterPrivateData") != std::string::npos, isStreaming);
    }
}

} // namespace
