/*
 * Gives one version of a film material of its own. A version is a renamed copy, made without an
 * undo step. Separating then clones the footage behind one clip, puts the clone under the clips of
 * the sequence that shared it, and adds it to the root of the project, all within the caller's
 * transaction.
 */
#include "Versions.h"

#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "Bins.h"
#include "Clips.h"
#include "Expect.h"
#include "Replace.h"
#include "Source.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

ISequenceRef MakeVersion(const ISequenceRef& inSequence, const UTF16String& inName)
{
    const ISequenceRef version = inSequence->CreateCopy();
    ExecuteActionWithoutUndoOrNotification(version->CreateSetNameAction(inName));
    return version;
}

void Separate::Commit(ITransaction& transaction) const
{
    const IMasterClipRef shared = FootageOf(mClip), own = shared->Clone();
    if (const ISequenceRef scene = MasterClipUtils::GetSequence(own))
        IPropertiesRef(scene)->SetValue(kOriginalScene, SerializeableValue(SourceOf(mClip).scene),
                                        /*persistent*/ true);

    const ISequenceEditorRef editor(mSequence);
    for (const ITrackItemRef& clip : ClipsOf(mSequence)) {
        if (FootageOf(clip) != shared) continue; // also the sound that has gone along with its picture
        const ITrackItemSelectionRef shot = SelectShot(mSequence, clip);
        // The editable copy of a selection leaves out what is locked, so a smaller count means
        // that part of the shot could not follow.
        Expect(ItemsOf(editor->CopyEditableSelection(shot)).size() == ItemsOf(shot).size(),
               "clips that are not locked");
        transaction.AddAction(Replace{mSequence, clip, own});
    }
    transaction.AddAction(AddToBin(mProject, ProjectItemFactory::CreateClipProjectItem(own), mProject->GetRootItem()));
}
