/*
 * Turns rows of scenarios into test cases, and carries out the parts of a scene that select, lock,
 * compare and step through the history. MakeSuite wraps each row in a ScenarioCase, whose Run
 * hands the row's function to Play; Play runs it on a new scene and then has the stage replay the
 * edits. The scene's methods work on the one Stage that it owns and return the scene, so that
 * calls can be chained. Failed checks are reported with the caller's source location.
 */
#include "TestCode/Sequence/Scene.h"

#include "BE/Core/ICompoundAction.h"
#include "TestCode/Sequence/Stage.h"

namespace BE {

namespace {

class ScenarioCase final : public ORX::TestCaseBase {
public:
    ScenarioCase(const char* inClass, const Scenario& inRow)
        : TestCaseBase(inRow.name), mClass(inClass), mPlay(inRow.play)
    {}

    void Run(ORX::TestContext&) override
    {
        // The failure is caught by reference and thrown on with a bare throw, so the name written
        // into it here travels in the same object. A row "Foo" of the class "Bar" is reported as
        // BE::Bar::Test_Foo. Exceptions of other types pass unchanged.
        try {
            Play(mPlay);
        } catch (ORX::TestFailure& failure) {
            failure.function = "BE::" + std::string(mClass) + "::Test_" + GetName();
            throw;
        }
    }

private:
    // Only the pointer is kept, so the text has to outlive the case, as a literal does.
    const char* const mClass;
    void (*const mPlay)(Scene&);
};

IActionRef Switch(const Stage& inStage, std::string_view inTracks, IActionRef (ITrack::*inCreate)(bool), bool inValue)
{
    // The actions of all the named tracks go into one compound action, so "v0 a1" is switched by a
    // single edit.
    const ICompoundActionRef action = CreateCompoundAction();
    for (const TrackName& track : ReadTrackNames(inTracks))
        action->AddAction(std::invoke(inCreate, *inStage.GetTrack(track), inValue));
    return IActionRef(action);
}

// Some scenarios expect of a locked track what an open one gives too, so the lock itself is checked.
Scene& SetLocked(Stage& ioStage, std::string_view inTracks, bool inLocked, Where inWhere)
{
    const auto require = [&](bool locked) {
        for (const TrackName& track : ReadTrackNames(inTracks))
            if (ioStage.GetTrack(track)->IsLocked() != locked)
                Stage::Report(track.ToText(), locked ? " is not locked" : " is locked", inWhere);
    };
    // The opposite state is required first, so locking a track that is locked already fails
    // instead of passing unnoticed.
    require(!inLocked);
    const auto create = [&] { return Switch(ioStage, inTracks, &ITrack::CreateSetLockedAction, inLocked); };
    // An empty picture names no track, and a track that is not named must be unchanged: the lock
    // may not alter any items.
    Scene& scene = ioStage.Perform(inLocked ? "Lock" : "Unlock", create).Gives("", inWhere);
    require(inLocked);
    return scene;
}

} // namespace

Scene::Scene() : mStage(std::make_unique<Stage>(*this)) {}
// Defined here, where Stage is a complete type, because the unique_ptr has to delete it and the
// header only declares it.
Scene::~Scene() = default;

Scene& Scene::Select(std::string_view inItems, Where inWhere)
{
    for (const ITrackItemRef& item : mStage->FindItems(inItems, inWhere)) mStage->GetSelection()->AddItem(item);
    return *this;
}

Scene& Scene::SelectLinks(std::string_view inItems, Where inWhere)
{
    std::set<ITrackItemGroupRef> links;
    for (const ITrackItemRef& item : mStage->FindItems(inItems, inWhere)) {
        const ITrackItemGroupRef link = mStage->GetSequence()->GetLink(item, true);
        if (!link || !IClipTrackItemRef(item)->IsLinked())
            Stage::Report("the clip " + mStage->GetPainter().GetLetter(item), " has no link", inWhere);
        // A letter finds the clip's pieces on all tracks, so both halves of a pair lead to the
        // same link. The set lets only the first of them add it.
        if (links.insert(link).second) mStage->GetSelection()->AddLink(link);
    }
    return *this;
}

Scene& Scene::Deselect(std::string_view inItems, Where inWhere)
{
    for (const ITrackItemRef& item : mStage->FindItems(inItems, inWhere)) mStage->GetSelection()->RemoveItem(item);
    return *this;
}

Scene& Scene::Deselect()
{
    mStage->GetSelection()->Clear();
    return *this;
}

Scene& Scene::Lock(std::string_view inTracks, Where inWhere) { return SetLocked(*mStage, inTracks, true, inWhere); }

Scene& Scene::Unlock(std::string_view inTracks, Where inWhere) { return SetLocked(*mStage, inTracks, false, inWhere); }

Scene& Scene::ClearSyncLock(std::string_view inTracks, Where inWhere)
{
    return mStage
        ->Perform("ClearSyncLock", [&] { return Switch(*mStage, inTracks, &ITrack::CreateSetSyncLockedAction, false); })
        .Gives("", inWhere);
}

Scene& Scene::Shows(std::string_view inPicture, Where inWhere)
{
    const Painter& painter = mStage->GetPainter();
    // No earlier picture is passed, so a track that the text lacks is expected to be empty, not
    // unchanged as in Edit::Gives.
    Stage::Report("the sequence", Compare(painter.Normalise(inPicture), painter.Print(mStage->GetSequence())), inWhere);
    return *this;
}

Scene& Scene::Links(std::initializer_list<std::string_view> inPictures, Where inWhere)
{
    mStage->Expect("links", mStage->Capture().links, inPictures, inWhere);
    return *this;
}

Scene& Scene::Groups(std::initializer_list<std::string_view> inPictures, Where inWhere)
{
    mStage->Expect("groups", mStage->Capture().groups, inPictures, inWhere);
    return *this;
}

Scene& Scene::Selected(std::string_view inPicture, Where inWhere)
{
    mStage->Expect(ITrackItemGroupRef(mStage->GetSelection()), inPicture, inWhere);
    return *this;
}

Scene& Scene::Undo(Where inWhere)
{
    mStage->Undo(inWhere);
    return *this;
}

Scene& Scene::Redo(Where inWhere)
{
    mStage->Redo(inWhere);
    return *this;
}

void Play(void (*inRow)(Scene&))
{
    Scene scene;
    inRow(scene);
    // Reached only when the row has passed; a failure in the row leaves before the replay.
    scene.GetStage().Replay();
}

ORX::TestSuite* MakeSuite(const char* inName, const char* inClass, std::initializer_list<Scenario> inRows)
{
    auto* const suite = new ORX::TestSuite(inName);
    for (const Scenario& row : inRows) suite->AddTest(new ScenarioCase(inClass, row));
    return suite;
}

} // namespace BE
