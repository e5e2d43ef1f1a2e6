#include "Promise.h"
#include "Recipes/Clips.h"
#include "Recipes/Companions.h"
#include "Recipes/Delete.h"
#include "Recipes/MoveAndCloseUp.h"
#include "Recipes/Place.h"
#include "Recipes/RippleTrim.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"
#include "Support/Timeline.h"

namespace BE {
namespace {

using namespace Recipes;
using kelmediatypes::TickTime;

// 3,000 shots with their sound. Every third one has the name of its speaker, which goes with it.
struct Film : Test::MediaHost {
    static constexpr int kShots = 3000;
    static constexpr double kLength = 4; // seconds of a shot

    Film()
    {
        document->Add(sequence);
        Test::LayClips(sequence, scene.GetStage().Build(NewClips(kShots, kLength)), 0, 0);
        for (int shot = 0; shot < kShots; shot += 3) {
            const ITrackItemSelectionRef name = scene.GetStage().Build({.duration = 2, .hasAudio = false});
            Test::LayClips(sequence, name, kLength * shot + 1, 1);
            document->ExecuteAction(CreateAction(GroupWithShot{sequence, ItemsOf(name).front()}));
            if (shot >= kShots / 2) namesBehind->AddItem(ItemsOf(name).front());
        }
    }

    void DoAndUndo(const IActionRef& inAction) const
    {
        document->ExecuteAction(inAction);
        document->Undo();
    }

    Scene scene;
    const TestDocumentRef document = ORX::NewInstance<TestDocument>();
    const SequenceRef sequence = Test::MakeEmptyTimeline(2);
    const ITrackItemSelectionRef namesBehind = TrackItemSelectionFactory::CreateSelection();
    const TickTime middle{kLength * (kShots / 2)};
};

void EditInMiddle(benchmark::State& ioState)
{
    Film film;
    const ITrackItemRef shot = PictureAt(film.sequence, film.middle);
    const ITrackItemSelectionRef piece = film.scene.GetStage().Build(NewClips(1));
    for (auto _ : ioState) {
        film.DoAndUndo(CreateAction(Place{film.sequence, Recipes::Edit::kInsert, piece, film.middle + TickTime(2.0)}));
        film.DoAndUndo(CreateAction(DeleteShot{film.sequence, shot}));
        film.DoAndUndo(CreateAction(RippleTrim{film.sequence, shot, kSequenceTrimType_Tail, TickTime(-1.0)}));
        film.DoAndUndo(CreateAction(MoveAndCloseUp{film.sequence, shot->GetStart(), shot->GetEnd(), film.middle / 2}));
    }
}

void MoveNamesBehind(benchmark::State& ioState)
{
    const Film film;
    const ISequenceEditorRef editor(film.sequence);
    const IActionRef move = editor->CreateMoveItemsAction(film.namesBehind, TickTime(0.5), 0, 0, false, false, false,
                                                          false, kMediaType_Video);
    for (auto _ : ioState)
        for (int edit = 0; edit < 4; ++edit) film.DoAndUndo(move);
}
// The film behind an edit moves as a whole. If each name moved by itself, this would be several times as much.
const Promise sEdits{"recipes: edit among 3,000 shots / move the 500 names behind", EditInMiddle, MoveNamesBehind, 1.0};

} // namespace
} // namespace BE
