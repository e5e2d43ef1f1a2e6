#pragma once
#include <functional>

#include "BE/Core/IExecutor.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/ITrack.h"
#include "TestCode/Sequence/Picture.h"
#include "TestCode/Sequence/Scene.h"

namespace BE {

// What stands behind a scene, for its methods and for rows that look at single objects.
//
//     Edit Scene::Slip(double inOffset)
//     {
//         return mStage->Perform("Slip", [&] { return mStage->GetEditor()->CreateSlipAction(...); });
//     }
class Stage {
public:
    // All that undo and redo have to bring back. The selection is no part of it.
    struct State {
        Picture picture;
        std::vector<std::string> switches, links, groups;
        std::vector<ITrackItemRef> items; // the very objects
    };

    struct Answer {
        std::string text; // a printed time, or the name of a result
        ITrackItemGroupRef feedback = nullptr;
        FeedbackPoints points = FeedbackPoints::kHidden;
    };

    explicit Stage(Scene& inScene);
    Scene& GetScene() { return mScene; }

    // A fixture builds a sequence with executors of its own, names its clips with the painter, and hands it over.
    Scene& Begin(const ISequenceRef& inSequence);

    const ISequenceRef& GetSequence() const { return mSequence; }
    ISequenceEditorRef GetEditor() const { return ISequenceEditorRef(mSequence); }
    ITrackItemSelectionRef GetSelection() const { return mSelection ? mSelection : mSequence->GetTrackItemSelection(); }
    void UseSelection(const ITrackItemSelectionRef& inSelection) { mSelection = inSelection; }
    const IExecutorRef& GetExecutor() const { return mExecutor; }
    Painter& GetPainter() { return mPainter; }

    ITrackItemSelectionRef Build(const Clips& inClips) const; // without letters
    ITrackItemSelectionRef Make(const Clips& inClips);        // with new letters
    ITrackItemSelectionRef MakeFixture(const Clips& inClips); // with the next letters from A on
    std::vector<ITrackItemRef> FindItems(std::string_view inNames,
                                         Where inWhere = Where::current()) const; // of each name some
    ITrackItemRef FindItem(std::string_view inName, Where inWhere = Where::current()) const
    {
        return FindItems(inName, inWhere).front();
    }
    ITrackItemSelectionRef Pick(std::string_view inNames, Where inWhere = Where::current()) const; // a new selection
    ITrackRef GetTrack(const TrackName& inName) const;

    // Both keep an exception of the engine for the check that follows, which knows its line.
    Edit Perform(std::string_view inName, const std::function<IActionRef()>& inCreate);
    Query Ask(std::string_view inName, const std::function<Answer()>& inAsk);

    void Undo(Where inWhere);
    void Redo(Where inWhere);
    void Replay();

    const State& GetState() const { return mSteps.at(mPosition).state; } // as it was recorded
    State Capture() const;
    static std::string Describe(const State& inExpected, const State& inActual); // how they differ, if they do
    void Expect(const ITrackItemGroupRef& inGroup, std::string_view inPicture, Where inWhere = Where::current()) const;
    void Expect(std::string_view inTitle, const std::vector<std::string>& inActual,
                std::initializer_list<std::string_view> inPictures, Where inWhere) const;

    // Fails, unless there is no difference.
    static void Report(std::string_view inTitle, std::string_view inDifference, Where inWhere);

private:
    friend class Edit;

    struct Step {
        std::string title; // "edit 2 (Slip)"
        Where where;       // of its check
        State state;
    };

    void Travel(const std::string& inTitle, void (IExecutor::*inMove)(ORX::UInt32), std::size_t inTarget,
                Where inWhere);

    Scene& mScene;
    const IExecutorRef mExecutor;
    ISequenceRef mSequence;
    ITrackItemSelectionRef mSelection; // if it is not the sequence's own
    Painter mPainter;
    std::vector<Step> mSteps; // the first is the fixture
    std::size_t mPosition = 0;
};

TrackTargets ReadTargets(std::string_view inTracks); // "v0 a1"
kelcore::utility::Guid ToMediaType(Grid inGrid);
std::string ToText(SequenceResult inResult); // "Ok", "NoRipple"

} // namespace BE
