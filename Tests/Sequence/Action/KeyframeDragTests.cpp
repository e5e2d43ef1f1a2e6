/*
 * Checks how keyframes are moved in time together with a clip, and how a segment between two of
 * them is raised. The fixture holds a parameter with four keyframes and a selection over it. Each
 * test puts one clip into the scene, performs an action and compares the keyframes as text, and
 * where it matters the clip too.
 */
#include "BE/Component/IComponentParamEditor.h"
#include "BE/Component/IComponentParamPrivate.h"
#include "BE/Component/IKeyframeSelection.h"
#include "Component/TestKeyframes.h"
#include "Component/VideoComponentParamClasses.h"
#include "Sequence/SceneTest.h"

namespace BE::Test {
namespace {

struct KeyframeDrags : SceneTest {
    KeyframeDrags()
    {
        for (const double seconds : {1.0, 2.0, 5.0, 7.0}) {
            IComponentParamPrivateRef(mParam)->AddKeyframe(MakeKeyframe(seconds, seconds * 10), false);
            // The keyframe at 5 stays unselected, so that each test has one that a drag must leave
            // alone.
            if (seconds != 5.0) mSelection->Select(TickTime(seconds));
        }
    }

    Edit Drag(double inOffset, bool inKeepItem)
    {
        return Do(stage.GetEditor()->CreateMoveTimeRemapKeyframesAction(
            Item("v: A"), mSelection, TickTime(inOffset), TickTime(0.5), TickTime(-0.5),
            MF::KeyframeRange<double, MF::Keyframe<double>>(), inKeepItem));
    }

    // Time and value of each keyframe, and a star when it is selected.
    std::string Keyframes() const
    {
        std::vector<TickTime> times;
        mParam->GetKeyframeTimes(kelmediatypes::kTime_Min, kelmediatypes::kTime_Max, times);
        std::ostringstream text;
        for (const TickTime& time : times) {
            MF::Keyframe<double> keyframe;
            mParam->GetKeyframeAtTime(time, keyframe);
            text << time.ToSeconds() << '=' << keyframe.GetValue() << (mSelection->IsSelected(time) ? "* " : " ");
        }
        return text.str();
    }

    const IComponentParamRef mParam = CreateParamForType(MF::ParamType<double>::kCode);
    // Built from mParam, which must therefore be declared first.
    const IKeyframeSelectionRef mSelection = KeyframeSelectionFactory::CreateSelection(mParam);
};

TEST_F(KeyframeDrags, MoveTheSelectedKeyframesWithoutLosingOneAndThenTheClip)
{
    Run([&] {
        s.Trimmed(1, 1, 2, 1);
        Drag(1, true).Gives("");
        // The keyframe from 1 lands on the time that the one from 2 leaves, and both keep their
        // values.
        EXPECT_EQ(Keyframes(), "2=10* 3=20* 5=50 8=70* ");
        s.Undo();
        EXPECT_EQ(Keyframes(), "1=10* 2=20* 5=50 7=70* ");
        // Without inKeepItem the two trims apply as well: the in point goes from 1 to 1.5 and the
        // end from 2 to 1.5.
        Drag(-1, false).Gives("v0: 0 A@1.5 1.5");
        EXPECT_EQ(Keyframes(), "0=10* 1=20* 5=50 6=70* ");
    });
}

TEST_F(KeyframeDrags, PassOverASelectedKeyframeThatHasGone)
{
    Run([&] {
        s.Trimmed(1, 1, 2, 1);
        // The selection isn't told to drop 7, so the drag meets a time without a keyframe.
        Do(IComponentParamEditorRef(mParam)->CreateRemoveKeyframeAction(TickTime(7.0))).Succeeds();
        Drag(1, true).Gives("");
        EXPECT_EQ(Keyframes(), "2=10* 3=20* 5=50 ");
    });
}

TEST_F(KeyframeDrags, RaiseTheTwoKeyframesOfASegment)
{
    Run([&] {
        s.Filled(1, 1);
        // Time 3 lies between the keyframes at 2 and 5, so both rise by 4, selected or not.
        Do(stage.GetEditor()->CreateMoveSegmentAction(nullptr, mParam, TickTime(3.0), 4)).Gives("");
        EXPECT_EQ(Keyframes(), "1=10* 2=24* 5=54 7=70* ");
    });
}

} // namespace
} // namespace BE::Test
