/*
 * Plays moves of a fader or a switch into an automation recording and checks the curve, the undo
 * steps, the hash and the messages that come of it. A Desk holds one parameter in the document:
 * Start sets the mode and opens a render, Play asks it for one block after another, which is also
 * what records a held control, and Write turns the recording into one undoable action. A flush
 * shows the recording in the curve without an undo step. EndRender drops a recording that was not
 * written, so Write has to come before it.
 */
#include <future>
#include <random>

#include "BE/Component/IAudioComponentParamEditor.h"
#include "BE/Core/ICompoundAction.h"
#include "Component/Audio/AudioTest.h"
#include "Component/Audio/AutomationWriter.h"
#include "Core/PreferenceAccess.h"
#include "Support/DocumentTexts.h"

namespace BE::Test {
namespace {

using kelmediatypes::kTime_Max, kelmediatypes::kTime_Min;
using kelmediatypes::TickTime;

constexpr ORX::UInt32 kBlockFrames = 512;
constexpr ORX::UInt32 kOff = kAutomationMode_Off, kRead = kAutomationMode_Read, kLatch = kAutomationMode_Latch,
                      kTouch = kAutomationMode_Touch, kWrite = kAutomationMode_Write;

constexpr TickTime Block(int inNumber) { return TickTime(ORX::SInt64(inNumber) * kBlockFrames, kRate); }

// "99=1 100=0.2", in blocks.
template <class T>
std::string Describe(const std::vector<MF::Keyframe<T>>& inKeyframes)
{
    std::ostringstream text;
    for (const auto& keyframe : inKeyframes) {
        // tellp is 0 before the first keyframe, so spaces stand just between them. Dividing by the
        // length of one block turns a time into a block number.
        text << (text.tellp() > 0 ? " " : "") << keyframe.GetPosition() / Block(1) << '=' << keyframe.GetValue();
        if (keyframe.GetTemporalInterpolationMode() != MF::kInterpolation_Linear) text << "(not linear)";
    }
    return text.str();
}

// One control of a mixing desk, with the render that plays it.
template <class T>
struct Desk {
    Desk(const TestDocumentRef& inDocument, const std::string& inCurve = "") : document(inDocument)
    {
        document->Add(INodePrivateRef(param));
        // stoi stops at the equals sign, so 900=0 gives block 900 and value 0. An empty curve
        // leaves the parameter without keyframes, at its static value.
        std::istringstream words(inCurve);
        for (std::string word; words >> word;)
            change->AddKeyframe(At(std::stoi(word), std::stof(word.substr(word.find('=') + 1))), false);
    }

    static MF::Keyframe<T> At(int inBlock, float inValue)
    {
        MF::Keyframe<T> keyframe;
        keyframe.SetPosition(Block(inBlock));
        keyframe.SetValue(T(inValue));
        return keyframe;
    }

    void Start(ORX::UInt32 inMode, bool inIsReadOnly = false) const
    {
        IAudioComponentParamPrivateRef(param)->SetAutomationMode(inMode);
        render->PrepareRender(kBlockFrames, kRate, inIsReadOnly);
    }
    // The value returned is what is heard in the block: the curve, or the control while it is
    // held. The cache goes along from call to call.
    T Play(int inBlock)
    {
        MF::Keyframe<T> keyframe;
        render->GetRenderKeyframe(Block(inBlock), &cache, &keyframe);
        return keyframe.GetValue();
    }
    void Write(const TickTime& inStart = kTime_Min, const TickTime& inEnd = kTime_Max) const
    {
        // The parts go into one compound action, so one Undo takes the whole recording back.
        const ICompoundActionRef action = CreateCompoundAction();
        edit->WriteAutomation(action, inStart, inEnd);
        document->ExecuteAction(IActionRef(action));
    }

    // "5-9" plays these blocks, "=0.2" moves the control, "up" lets it go, "flush" and "write" do that.
    void Run(const std::string& inScript)
    {
        std::istringstream words(inScript);
        // A word that is none of the commands is a range of blocks, both ends included. Without a
        // hyphen find gives npos, npos + 1 is 0, and the word serves as its own end, so 30 would
        // play block 30 alone.
        for (std::string word; words >> word;) {
            if (word == "up")
                MF::IControlRef(param)->CommitControlValue();
            else if (word == "flush")
                edit->FlushAutomation(kTime_Min, kTime_Max);
            else if (word == "write")
                Write();
            else if (word[0] == '=')
                MoveControl(param, T(std::stof(word.substr(1))));
            else
                for (int block = std::stoi(word); block <= std::stoi(word.substr(word.find('-') + 1)); ++block)
                    Play(block);
        }
    }
    std::string GetCurve() const { return Describe(KeyframesOf<T>(param)); }

    const TestDocumentRef document;
    // Declared ahead of change, edit and render, because members are initialized in this order and
    // those three are taken from it.
    const IComponentParamRef param = MakeAudioParam<T>();
    const IComponentParamPrivateRef change{param};
    const IComponentParamEditorRef edit{param};
    const AR::IRenderableAudioComponentParamRef render{param};
    MF::KeyframeCache<MF::Keyframe<T>> cache;
};

struct Take {
    ORX::UInt32 mode;
    const char *before, *script, *after;
};

struct AutomationTests : AudioTest {
    AutomationTests() { SetAutomatch(4); }
    // A test may turn thinning on, and the preference would otherwise reach the tests after it.
    ~AutomationTests() override { WritePreference(kPrefsAudioAutomationThinningUseInterval, false); }

    // Half a frame more, so that no rounding takes one away.
    static void SetAutomatch(int inBlocks)
    {
        // Four blocks are 2048 frames or 0.042667 seconds at 48 kHz, and the 0.00001 added are
        // 0.48 of a frame.
        WritePreference(kPrefsAudioMixerAutomatchTimeRate, float(Block(inBlocks).ToSeconds() + 0.00001));
    }

    template <class T> void Check(const Take& inTake)
    {
        SCOPED_TRACE(testing::Message() << "mode " << inTake.mode << ": " << inTake.script);
        Desk<T> desk(mDocument, inTake.before);
        const ORX::HashValue hash = HashOf(desk.param);
        desk.Start(inTake.mode);
        desk.Run(inTake.script);
        desk.Write();
        desk.render->EndRender();
        EXPECT_EQ(desk.GetCurve(), inTake.after);
        // A take that leaves the curve as it was, like one in read mode, proves nothing about the
        // hash and is not held to it.
        if (desk.GetCurve() != inTake.before) {
            EXPECT_NE(HashOf(desk.param), hash);
        }
        mDocument->Undo();
        EXPECT_EQ(desk.GetCurve(), inTake.before);
        mDocument->Redo();
        EXPECT_EQ(desk.GetCurve(), inTake.after);
    }
};

TEST_F(AutomationTests, WhatTheMovesOfAFaderBecome)
{
    // The control is held at 0.2 from block 100 to 499. One block before the pass stands an anchor
    // with the old value, 1. The last block begins at 499 and ends at 500, and the second anchor
    // stands a block later, at 501. Flushes in between must leave no mark.
    const char* const kHeld = "99=1 100=0.2 499=0.2 501=1";
    // In the old curve 0=0 50=2 100=0 the anchors take the values it has there: 25 / 50 * 2 = 1 at
    // 25 and again 1 at 75, while 50=2 goes under the pass. A pass from block 0 has no room for a
    // first anchor. The way back in touch mode climbs from 0.2 to 1 in four blocks, 0.2 a block. A
    // jump ahead closes one pass and opens another, and a loop lays 0.4 over the middle of what
    // was recorded before.
    const Take kTakes[] = {
        {kWrite, "", "=0.2 100-499", kHeld},
        {kWrite, "", "=0.2 100-100 flush 101-499", kHeld},
        {kWrite, "", "=0.2 100-101 flush 102-499", kHeld},
        {kWrite, "", "=0.2 100-299 flush 300-499", kHeld},
        {kWrite, "", "=0.2 100-499 flush", kHeld},
        {kTouch, "", "0-99 =0.2 100-101 flush 102-299 flush flush 300-499", kHeld},
        {kLatch, "", "0-99 =0.2 100-199 up 200-499", kHeld},
        {kLatch, "", "0-99 =0.2 100-499 flush 500-600", kHeld},
        {kRead, "0=1 900=0", "0-99 =0.2 100-499", "0=1 900=0"},
        {kOff, "0=1 900=0", "0-99 =0.2 100-499", "0=1 900=0"},
        {77, "0=1 900=0", "0-99 =0.2 100-499", "0=1 900=0"},

        // The old curve goes on around the pass.
        {kWrite, "0=0 50=2 100=0", "=0.2 26-73", "0=0 25=1 26=0.2 73=0.2 75=1 100=0"},
        {kWrite, "", "10-19 =0.2 20-20 =0.3 21-21 =1 22-29", "9=1 19=1 20=0.2 21=0.3 22=1 29=1"},
        {kWrite, "", "=0.2 0-9", "0=0.2 9=0.2 11=1"},

        // The way back is recorded too, also after a flush and for a mere click.
        {kTouch, "", "=0.2 10-19 up 20-40", "9=1 10=0.2 20=0.2 21=0.4 22=0.6 23=0.8 24=1"},
        {kTouch, "", "=0.2 10-19 flush up 20-40", "9=1 10=0.2 20=0.2 21=0.4 22=0.6 23=0.8 24=1"},
        {kTouch, "", "=0.2 up 10-40", "9=1 10=0.2 12=0.4 13=0.6 14=0.8 15=1"},
        {kTouch, "", "=0.2 10-10 up 11-29 =0.6 30-30 up 31-50",
         "9=1 10=0.2 12=0.4 13=0.6 14=0.8 15=1 29=1 30=0.6 32=0.7 33=0.8 34=0.9 35=1"},

        // A seek, and a loop.
        {kWrite, "", "=0.2 10-19 =0.4 50-59", "9=1 10=0.2 19=0.2 21=1 49=1 50=0.4 59=0.4 61=1"},
        {kWrite, "", "=0.2 10-39 =0.4 20-29", "9=1 10=0.2 19=0.2 20=0.4 29=0.4 31=0.2 39=0.2 41=1"},
    };
    for (const Take& take : kTakes) Check<float>(take);
}

// A switch has no ramps, so a change needs no anchor before it: 10=1 stands alone. After a pass
// that ends with block 19, the old value returns at 21.
TEST_F(AutomationTests, WhatTheTogglesOfASwitchBecome)
{
    // The old 30=1 vanishes under a pass that is on from 10 to 50, and as the old curve is on
    // afterwards too, nothing has to switch back. In the last two takes the recording says what
    // the curve says already, so no keyframe is added.
    const Take kTakes[] = {
        {kWrite, "", "0-9 =1 10-19 =0 20-29", "10=1 20=0"},
        {kWrite, "", "0-9 =1 10-10 flush 11-19", "10=1 21=0"},
        {kLatch, "", "0-9 =1 10-19", "10=1 21=0"},
        {kTouch, "30=1", "0-9 =1 10-50", "10=1"},
        {kTouch, "", "0-9 =1 10-19 =0 20-29 =1 up 30-39 =0 40-49", "10=1 21=0 30=1 41=0"},
        {kWrite, "0=1 50=0", "=1 0-9", "0=1 50=0"},
        {kWrite, "9=1 50=0", "=1 10-19", "9=1 50=0"},
    };
    for (const Take& take : kTakes) Check<bool>(take);
}

TEST_F(AutomationTests, AReturnWithoutTimeMakesNoSpike)
{
    SetAutomatch(0);
    Check<float>({kTouch, "", "=0.2 10-10 up 11-20", "9=1 10=0.2 12=1"});
}

TEST_F(AutomationTests, PlaybackFollowsTheCurveUnlessTheControlIsHeld)
{
    Desk<float> desk(mDocument, "0=0 8=2 100=2");
    desk.Start(kWrite, true);
    EXPECT_EQ(desk.Play(2), 0.5f);
    EXPECT_EQ(ControlOf<float>(desk.param), 0.5f);
    desk.Run("=0 3-20");
    EXPECT_EQ(desk.Play(21), 0.0f);
    desk.Run("up 22-23");
    // The way back leads from 0 to the curve's 2 in four blocks, 0.5 a block: 0 at 22, 0.5 at 23,
    // 1 here.
    EXPECT_EQ(desk.Play(24), 1.0f);
    desk.Run("25-30");

    // Edits are heard at once, and none of them counts as a touch.
    desk.change->SetValue(desk.At(0, 0.1f));
    desk.change->AddKeyframe(desk.At(31, 1.5f), true);
    EXPECT_EQ(desk.Play(31), 1.5f);
    EXPECT_FALSE(desk.render->IsWritingAutomation());
}

TEST_F(AutomationTests, WithoutKeyframesTheControlSetsTheStaticValue)
{
    Desk<float> desk(mDocument);
    desk.Start(kRead);
    EXPECT_FALSE(desk.param->HasNoKeyframes());
    desk.Run("=0.5 0-0");
    EXPECT_EQ(StaticValueOf<float>(desk.param), 0.5f);
    desk.Run("=0.25 up");
    // Ends the render on another thread. The change message is posted there and not sent at once:
    // the count stays 0 until DeliverPosted runs on this thread. get waits for the end before
    // anything is checked.
    std::async(std::launch::async, [&] { desk.render->EndRender(); }).get();
    EXPECT_EQ(StaticValueOf<float>(desk.param), 0.25f);
    EXPECT_TRUE(desk.param->HasNoKeyframes());
    EXPECT_EQ(TakeMessageCount(), 0);
    ORX::Messaging::DeliverPosted();
    EXPECT_EQ(TakeMessageCount(), 1);
}

// Playback plays the control and an export the static value, so nothing may leave them apart.
TEST_F(AutomationTests, AMoveThatIsNotWrittenLeavesTheControlAtItsStaticValue)
{
    for (const ORX::UInt32 mode : {kOff, kRead, kLatch, kTouch, kWrite})
        for (const char* const script : {"0-9 =0.25 10-19", "0-9 =0.25 10-19 up", "0-9 =0.25 10-19 flush 20-29"}) {
            SCOPED_TRACE(testing::Message() << "mode " << mode << ": " << script);
            Desk<float> desk(mDocument, "");
            const ORX::HashValue hash = HashOf(desk.param);
            desk.Start(mode);
            desk.Run(script);
            const IComponentParamRef copy = desk.param->Clone(), loaded(FromXML(ToXML(desk.param)));
            desk.render->EndRender();
            for (const IComponentParamRef& param : {desk.param, copy, loaded}) {
                const float control = ControlOf<float>(param);
                // A parameter with keyframes is compared with itself and passes, since the rule is
                // about those without any.
                EXPECT_EQ(control, param->HasNoKeyframes() ? StaticValueOf<float>(param) : control);
            }
            // In these two modes a move is an edit of the static value, which ends at 0.25 and
            // changes the hash. In the others the unwritten move is dropped, and the value stays
            // 1.
            const bool isStaticEdit = mode == kOff || mode == kRead;
            EXPECT_EQ(StaticValueOf<float>(desk.param), isStaticEdit ? 0.25f : 1.0f);
            EXPECT_EQ(HashOf(desk.param) == hash, !isStaticEdit);
        }
}

TEST_F(AutomationTests, TheLastOfSeveralRendersEndsTheRecording)
{
    Desk<float> desk(mDocument);
    desk.Start(kWrite);
    desk.Run("=0.2 10-14");
    // A second render joins the recording instead of starting a new one: blocks 10 to 14 from
    // before it are still there when the curve is written.
    desk.Start(kWrite);
    desk.render->EndRender();
    desk.Run("15-19 write");
    EXPECT_EQ(desk.GetCurve(), "9=1 10=0.2 19=0.2 21=1");
    desk.render->EndRender();
    EXPECT_FALSE(desk.render->IsWritingAutomation());
    desk.Run("flush write");
}

TEST_F(AutomationTests, ARecordingGoesOnAfterItWasWritten)
{
    Desk<float> desk(mDocument);
    desk.Start(kWrite);
    desk.Run("=0.2 10-11 write 12-29 write");
    EXPECT_EQ(desk.GetCurve(), "9=1 10=0.2 29=0.2 31=1");
    mDocument->Undo();
    // Two blocks are less than the four that count as a hold, so the first write has no 11=0.2 and
    // goes from 10 to the anchor at 13. The second write replaced it with the whole pass, and is
    // an undo step of its own.
    EXPECT_EQ(desk.GetCurve(), "9=1 10=0.2 13=1");
}

TEST_F(AutomationTests, EditsBetweenFlushAndWriteStay)
{
    for (const bool isWritten : {true, false}) {
        Desk<float> desk(mDocument, "0=1 15=1 50=1");
        desk.Start(kWrite);
        desk.Run("=0.2 10-19 flush");
        EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 19=0.2 21=1 50=1");
        TakeMessageCount();
        // Lands within the flushed pass, and the next one outside it. Both go into the user's
        // curve, so they are still there when the recording is gone, next to the 15=1 that the
        // pass had covered.
        desk.change->AddKeyframe(desk.At(12, 2), true);
        desk.change->AddKeyframe(desk.At(90, 2), true);
        EXPECT_EQ(TakeMessageCount(), 2);

        if (isWritten) desk.Write();
        desk.render->EndRender();
        if (isWritten) {
            EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 12=2 19=0.2 21=1 50=1 90=2");
            mDocument->Undo();
        }
        EXPECT_EQ(desk.GetCurve(), "0=1 12=2 15=1 50=1 90=2");
    }
}

// The sound that is rendered meanwhile is filed under the hash, and a project that is saved meanwhile keeps both.
TEST_F(AutomationTests, AFlushHasAHashOfItsOwn)
{
    Desk<float> desk(mDocument, "0=1 50=1");
    const ORX::HashValue hash = HashOf(desk.param);
    desk.Start(kWrite);
    desk.Run("=0.2 10-19 flush");
    EXPECT_NE(HashOf(desk.param), hash);
    EXPECT_EQ(HashOf(FromXML(ToXML(desk.param))), HashOf(desk.param));
    desk.render->EndRender();
    EXPECT_EQ(HashOf(desk.param), hash);
}

TEST_F(AutomationTests, AnEditBetweenFlushAndWriteIsUndoneWithoutATraceOfTheRecording)
{
    using Editor = IComponentParamEditor;
    const auto at = Desk<float>::At;
    const auto line = [](double inRate) { return MF::CreateTimeTransform({}, inRate, kTime_Min, kTime_Max); };
    const std::vector<std::function<IActionRef(Editor&)>> kEdits = {
        [&](Editor& e) { return e.CreateAddKeyframeAction(at(12, 2)); },
        [&](Editor& e) { return e.CreateAddKeyframeAction(at(30, 2)); },
        [&](Editor& e) { return e.CreateUpdateKeyframeAction(at(10, 0.5f), false); },
        [&](Editor& e) { return e.CreateMoveKeyframeAction(at(21, 1), Block(25), 0.5); },
        [&](Editor& e) { return e.CreateMoveSegmentAction(Block(15), 0.5); },
        [&](Editor& e) { return e.CreateRemoveKeyframeAction(Block(19)); },
        [&](Editor& e) { return e.CreateRemoveKeyframeRangeAction(Block(10), Block(60)); },
        [&](Editor& e) { return e.CreateRippleAction(Block(5), Block(3)); },
        [&](Editor& e) { return e.CreateOffsetKeyframesAction(Block(7)); },
        [&](Editor& e) { return e.TransformKeyframes(line(1), line(2)); },
        [&](Editor& e) { return e.CreateSetTimeVaryingAction(false); },
    };
    for (const auto& edit : kEdits) {
        SCOPED_TRACE(&edit - kEdits.data());
        Desk<float> desk(mDocument, "0=1 15=1 50=1");
        const auto before = KeyframesOf<float>(desk.param);
        desk.Start(kWrite);
        desk.Run("=0.2 10-14 flush 15-19 flush");
        mDocument->ExecuteAction(edit(*desk.edit));
        const std::string edited = desk.GetCurve();
        desk.Write();
        desk.render->EndRender();
        EXPECT_EQ(desk.GetCurve(), edited);

        // The keyframes themselves are compared, as the text rounds their values. The first Undo
        // takes back the write and the second the edit, which must lead exactly to the curve from
        // before the recording.
        const auto after = KeyframesOf<float>(desk.param);
        mDocument->Undo();
        const auto between = KeyframesOf<float>(desk.param);
        mDocument->Undo();
        EXPECT_EQ(KeyframesOf<float>(desk.param), before) << desk.GetCurve();
        mDocument->Redo();
        EXPECT_EQ(KeyframesOf<float>(desk.param), between) << desk.GetCurve();
        mDocument->Redo();
        EXPECT_EQ(KeyframesOf<float>(desk.param), after) << desk.GetCurve();
    }
}

TEST_F(AutomationTests, AnEditThatIsUndoneBeforeTheWriteLeavesTheRecordingWhole)
{
    Desk<float> desk(mDocument, "0=1 15=1 50=1");
    desk.Start(kWrite);
    desk.Run("=0.2 10-14 flush");
    mDocument->ExecuteAction(desk.edit->CreateAddKeyframeAction(desk.At(12, 2)));
    mDocument->Undo();
    desk.Run("15-19 write");
    EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 19=0.2 21=1 50=1");
    mDocument->Undo();
    EXPECT_EQ(desk.GetCurve(), "0=1 15=1 50=1");
}

// As if it had been undone before the recording.
TEST_F(AutomationTests, AnEarlierEditCanBeUndoneBetweenFlushAndWrite)
{
    const auto at = Desk<float>::At;
    using Editor = IComponentParamEditor;
    const std::function<IActionRef(Editor&)> kEdits[] = {
        [&](Editor& e) { return e.CreateAddKeyframeAction(at(15, 2)); },
        [&](Editor& e) { return e.CreateRemoveKeyframeAction(Block(12)); },
        [&](Editor& e) { return e.CreateRippleAction(Block(5), Block(3)); },
        [&](Editor& e) { return e.CreateRemoveKeyframeRangeAction(Block(0), Block(60)); },
    };
    const char* const kBefore = "0=1 12=1 50=1";
    for (const auto& edit : kEdits) {
        SCOPED_TRACE(&edit - kEdits);
        Desk<float> desk(mDocument, kBefore);
        mDocument->ExecuteAction(edit(*desk.edit));
        const std::string edited = desk.GetCurve();
        desk.Start(kWrite);
        desk.Run("=0.2 10-14 flush =0.3 15-19 flush");
        const std::string recorded = desk.GetCurve();
        // A flush is no undo step, so this takes back the edit made before the recording.
        mDocument->Undo();
        EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 14=0.2 15=0.3 19=0.3 21=1 50=1");
        mDocument->Redo();
        EXPECT_EQ(desk.GetCurve(), recorded);
        mDocument->Undo();
        desk.Run("write");
        EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 14=0.2 15=0.3 19=0.3 21=1 50=1");
        mDocument->Undo();
        EXPECT_EQ(desk.GetCurve(), kBefore);
        desk.render->EndRender();
    }
}

TEST_F(AutomationTests, AWrittenRecordingCanBeUndoneWhileTheNextOneIsShown)
{
    Desk<float> desk(mDocument, "0=1 15=1 50=1");
    desk.Start(kWrite);
    desk.Run("=0.2 10-19 write =0.3 12-17 flush");
    mDocument->Undo();
    // What is left is the second pass over the original curve: its anchors at 11 and 19 have the
    // value 1 and not the 0.2 of the recording taken back.
    EXPECT_EQ(desk.GetCurve(), "0=1 11=1 12=0.3 17=0.3 19=1 50=1");
    desk.Run("write");
    mDocument->Undo();
    EXPECT_EQ(desk.GetCurve(), "0=1 15=1 50=1");
}

TEST_F(AutomationTests, AnyMixOfEditsAndRecordingsIsUndoneExactly)
{
    const auto line = [](double inRate) { return MF::CreateTimeTransform({}, inRate, kTime_Min, kTime_Max); };
    for (unsigned seed = 0; seed < 300; ++seed) {
        // A seed repeats its run, so the seed in the failure message is enough to get back to it.
        std::mt19937 random(seed);
        const auto any = [&](unsigned inCount) { return int(random() % inCount); };
        Desk<float> desk(mDocument, "0=1 12=2 30=0.5 50=1");
        const auto before = KeyframesOf<float>(desk.param);
        const std::function<IActionRef()> kEdits[] = {
            [&] { return desk.edit->CreateAddKeyframeAction(desk.At(any(50), float(any(9)) / 4)); },
            [&] { return desk.edit->CreateRemoveKeyframeRangeAction(Block(any(40)), Block(45)); },
            [&] { return desk.edit->CreateRippleAction(Block(any(40)), Block(3)); },
            [&] { return desk.edit->CreateMoveSegmentAction(Block(any(50)), 0.25); },
            [&] { return desk.edit->TransformKeyframes(line(1), line(2)); },
            [&] {
                const ICompoundActionRef recording = CreateCompoundAction();
                desk.edit->WriteAutomation(recording, kTime_Min, kTime_Max);
                return IActionRef(recording);
            },
        };
        desk.Start(any(2) ? kWrite : kLatch);
        // These mirror the document's undo stack, so that the loop neither undoes more than it did
        // nor redoes after a new edit, and knows at the end how many steps lead back.
        int done = 0, undone = 0;
        for (int step = 0; step < 25; ++step) {
            const int choice = any(10), block = any(40);
            if (choice < 3) {
                MoveControl(desk.param, float(any(9)) / 4);
                for (int i = 0; i < 10; ++i) desk.Play(block + i);
            } else if (choice < 5) {
                desk.Run("flush");
            } else if (choice < 7 && done > 0) {
                mDocument->Undo();
                --done, ++undone;
            } else if (choice == 7 && undone > 0) {
                mDocument->Redo();
                ++done, --undone;
            } else if (const IActionRef edit = kEdits[any(std::size(kEdits))]()) {
                // Reached by 8 and 9, and by 5 to 7 when there is nothing to undo or redo. An edit
                // that comes back null is skipped and not counted; one that is executed ends the
                // chance to redo.
                mDocument->ExecuteAction(edit);
                ++done, undone = 0;
            }
        }
        for (; done > 0; --done) mDocument->Undo();
        // Comes before the comparison, because a flush that was not written would still show in
        // the curve.
        desk.render->EndRender();
        ASSERT_EQ(KeyframesOf<float>(desk.param), before) << seed << ": " << desk.GetCurve();
    }
}

TEST_F(AutomationTests, ALockedParameterShowsItsRecordingAndRefusesIt)
{
    Desk<float> desk(mDocument, "0=1");
    desk.change->SetLocked(true);
    desk.Start(kWrite);
    desk.Run("=0.2 10-19 flush");
    EXPECT_EQ(desk.GetCurve(), "0=1 9=1 10=0.2 19=0.2 21=1");
    desk.Write();
    EXPECT_EQ(desk.GetCurve(), "0=1");
    EXPECT_TRUE(desk.param->IsLocked());
}

TEST_F(AutomationTests, WithoutKeyframingARecordingSetsTheStaticValue)
{
    Desk<float> desk(mDocument);
    // With keyframing off there is no curve to take the pass, so the value held last, 0.4, becomes
    // the static one, with a single message.
    desk.change->SetTimeVarying(false, false);
    desk.Start(kWrite);
    desk.Run("=0.2 10-19 flush =0.4 20-29");
    TakeMessageCount();
    desk.Write();
    EXPECT_EQ(TakeMessageCount(), 1);
    EXPECT_EQ(desk.GetCurve(), "");
    EXPECT_EQ(StaticValueOf<float>(desk.param), 0.4f);
}

TEST_F(AutomationTests, RangeAnchorsAndThinningShapeWhatIsWritten)
{
    using Anchors = IAudioComponentParamEditor;
    const TickTime kTick = TickTime::TicksToTime(1);
    // Whole blocks within the range are written. In the first case block 11 starts a tick too
    // early, so 12 is the first, and 17 would end a tick too late, so 16 is the last, with anchors
    // at 11 and 18. Thinning drops 11=0.3, which lies on the line from 10=0.2 to 12=0.4. That case
    // has to stay last, as the preference remains on until the fixture goes.
    const struct {
        std::function<void(Anchors&)> set;
        TickTime start, end;
        const char* expected;
    } kCases[] = {
        {[](Anchors&) {}, Block(11) + kTick, Block(18) - kTick, "5=1 11=1 12=0.4 16=0.4 18=1"},
        {[](Anchors&) {}, Block(21), Block(30), "5=1"},
        {[](Anchors& a) { a.SetAutomationAnchors(false, false); }, {}, kTime_Max, "5=1 10=0.2 11=0.3 12=0.4 19=0.4"},
        {[](Anchors& a) { a.SetExtendToRangeStart(true); }, Block(2), kTime_Max,
         "2=1 9=1 10=0.2 11=0.3 12=0.4 19=0.4 21=1"},
        {[](Anchors&) { WritePreference(kPrefsAudioAutomationThinningUseInterval, true); },
         {},
         kTime_Max,
         "5=1 9=1 10=0.2 12=0.4 19=0.4 21=1"},
    };
    for (const auto& each : kCases) {
        Desk<float> desk(mDocument, "5=1");
        each.set(*IAudioComponentParamEditorRef(desk.param));
        desk.Start(kWrite);
        desk.Run("=0.2 10-10 =0.3 11-11 =0.4 12-19");
        desk.Write(each.start, each.end);
        EXPECT_EQ(desk.GetCurve(), each.expected);
    }
}

TEST_F(AutomationTests, LinearThinningKeepsCornersAndOutliers)
{
    // A point on the line goes, and so does 1=0.105, which misses it by 0.005. 3=0.35 misses 0.3
    // by 0.05 and stays. In the last row the step from 0 to 0.001 is tiny, yet both its corners
    // stay and just a repeated 0.001 goes.
    const std::pair<const char*, const char*> kCases[] = {
        {"0=0 1=0.1 2=0.2 3=0.3", "0=0 3=0.3"},
        {"0=0 1=0.105 2=0.2 3=0.35 4=0.4", "0=0 2=0.2 3=0.35 4=0.4"},
        {"0=0 1=0 2=0.001 3=0.001 4=0.001", "0=0 1=0 2=0.001 4=0.001"},
    };
    for (const auto& [before, after] : kCases) {
        auto keyframes = KeyframesOf<float>(Desk<float>(mDocument, before).param);
        AutomationThinning{true, {}}.Apply(keyframes);
        EXPECT_EQ(Describe(keyframes), after);
    }
}

// However many keyframes a line replaces, it passes close by all of them.
TEST_F(AutomationTests, LinearThinningKeepsEverySlowMove)
{
    std::mt19937 random(1);
    double drift = 1;
    // A wide swing, a ripple of 0.0099 that stays just under the allowed 0.01, and a random walk
    // in steps below 0.005, which keeps its place in drift and so must be called block by block.
    const std::function<double(int)> kMoves[] = {
        [](int block) { return 1 + std::sin(block * 0.002); },
        [](int block) { return 1 + 0.0099 * std::cos(block * 0.05); },
        [&](int) { return drift = std::clamp(drift + (double(random() % 9999) - 4999) / 1e6, 0.1, 2.0); },
    };
    for (const auto& move : kMoves) {
        SCOPED_TRACE(&move - kMoves);
        std::vector<MF::Keyframe<float>> all;
        for (int block = 0; block < 5000; ++block) all.push_back(Desk<float>::At(block, float(move(block))));
        auto kept = all;
        AutomationThinning{true, {}}.Apply(kept);
        EXPECT_LT(kept.size(), all.size() / 8);

        // The thinned curve is read back through a parameter, so the test measures what lies
        // between the kept keyframes. The limit of 0.01 has a millionth on top for rounding.
        Desk<float> desk(mDocument);
        for (const auto& keyframe : kept) desk.change->AddKeyframe(keyframe, false);
        for (const auto& keyframe : all) {
            MF::Keyframe<float> found;
            desk.param->GetValueAtTime(keyframe.GetPosition(), nullptr, &found);
            ASSERT_NEAR(found.GetValue(), keyframe.GetValue(), 0.010001);
        }
    }
}

TEST_F(AutomationTests, AQuickPullThatIsHeldIsNoSlowFade)
{
    WritePreference(kPrefsAudioAutomationThinningUseInterval, true);
    // A line from 100=0.8 straight to 499=0.2 would be a fade of 399 blocks; 101=0.2 has to be
    // kept to prevent it.
    Check<float>({kWrite, "", "=0.8 100-100 =0.2 101-499", "99=1 100=0.8 101=0.2 499=0.2 501=1"});
}

TEST_F(AutomationTests, BlocksOfAnyLengthAreRecordedSoundly)
{
    for (const auto& [rate, expected] :
         {std::pair{kRate, "0=1 8=0.2 16=0.4 32=1"}, {kelmediatypes::kFrameRate_Zero, ""}}) {
        // The render's block is as long as eight of the script's, so blocks 8 and 16 follow each
        // other directly. The anchors move out with it: 8 - 8 = 0 before the pass, and 16 + 8 + 8
        // = 32 after it. With a rate of zero nothing is recorded.
        Desk<float> desk(mDocument);
        IAudioComponentParamPrivateRef(desk.param)->SetAutomationMode(kWrite);
        desk.render->PrepareRender(8 * kBlockFrames, rate, false);
        desk.Run("=0.2 8-8 =0.4 16-16 write");
        EXPECT_EQ(desk.GetCurve(), expected);
    }
}

// Random moves over a random curve, with flushes anywhere.
TEST_F(AutomationTests, ReadingPlaysWhatWasHeardWhileRecording)
{
    for (unsigned seed = 0; seed < 40; ++seed) {
        std::mt19937 random(seed);
        const auto anyValue = [&] { return float(random() % 9) / 4; };
        Desk<float> desk(mDocument);
        for (int block = 0; block < 400; block += 1 + random() % 60)
            desk.change->AddKeyframe(desk.At(block, anyValue()), false);
        const std::string before = desk.GetCurve();

        // A value that rests for less than four blocks is no hold, and is not kept as one.
        std::map<int, float> heard;
        desk.Start(kWrite);
        for (int block = 20; block < 300; ++block) {
            if (block % 4 == 0 && random() % 3 == 0) MoveControl(desk.param, anyValue());
            if (random() % 10 == 0) desk.Run("flush");
            heard[block] = desk.Play(block);
        }
        desk.Write();
        desk.render->EndRender();
        desk.Start(kRead);
        for (const auto& [block, value] : heard) ASSERT_EQ(desk.Play(block), value) << seed << " at " << block;
        mDocument->Undo();
        ASSERT_EQ(desk.GetCurve(), before) << seed;
    }
}

// Its box is set while the keyframes are locked, which a test can make last.
void WhileKeyframesAreLocked(const IComponentParamRef& inParam, std::function<void()> inFunction)
{
    struct SlowBox final : MF::ParamValue<float> {
        void SetValue(const float&) override { whileLocked(); }
        std::function<void()> whileLocked;
    };
    const IComponentParamRef clone = inParam->Clone(); // shares the lock
    const auto box = std::make_shared<SlowBox>();
    // The clone gets the box, so the caller's parameter keeps its own. Moving the clone's control
    // then runs inFunction under the lock that both share.
    IComponentParamPrivateRef(clone)->SetCurrentValueObject(box, false);
    box->whileLocked = std::move(inFunction);
    MoveControl(clone, 0.0f);
}

TEST_F(AutomationTests, PlaybackDoesNotWaitForTheKeyframes)
{
    Desk<float> desk(mDocument, "0=0.5");
    // Declared out here because the destructor of a future from std::async waits: inside the
    // function it would wait with the lock still held.
    std::future<void> playback;
    WhileKeyframesAreLocked(desk.param, [&] {
        playback = std::async(std::launch::async, [&] {
            desk.Start(kWrite);
            desk.Run("10-19");
        });
        // If playback needed the lock, it could not finish before this function returns. The limit
        // turns that into a failure instead of a hang.
        EXPECT_EQ(playback.wait_for(std::chrono::seconds(20)), std::future_status::ready);
    });
    playback.get();
    desk.Write();
    EXPECT_EQ(desk.GetCurve(), "0=0.5 9=0.5 10=1 19=1 21=0.5");
}

// Else an edit in between would take the flushed keyframes for the user's, and its undo would bring them back.
TEST_F(AutomationTests, ARecordingDoesNotEndBeforeItsFlushesAreOut)
{
    Desk<float> desk(mDocument, "0=0.5");
    desk.Start(kWrite);
    desk.Run("=0.2 10-19 flush");
    std::future<void> end;
    WhileKeyframesAreLocked(desk.param, [&] {
        end = std::async(std::launch::async, [&] { desk.render->EndRender(); });
        // Gives the other thread time to reach the lock. If it is slower than that the check still
        // holds, so a busy machine does not fail the test.
        end.wait_for(std::chrono::milliseconds(100));
        EXPECT_TRUE(desk.render->IsWritingAutomation());
    });
    end.get();
    EXPECT_EQ(desk.GetCurve(), "0=0.5");
}

} // namespace
} // namespace BE::Test
