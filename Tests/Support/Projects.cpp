/*
 * Makes, fills and closes projects through the engine's own classes and actions. Items go in by an
 * action that the project executes, and a sequence is first wrapped in a master clip and a project
 * item. A numbered sequence skips all that and is handed straight to the project.
 */
#include "Support/Projects.h"

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/ProjectItemFactory.h"
#include "Backend/Registration.h"
#include "ORX/ClassFactory.h"
#include "ORX/Messaging.h"
#include "Project/IProjectPrivate.h"
#include "Sequence/Sequence.h"

namespace BE::Test {

IProjectRef MakeProject(const kelcore::UTF16String& inName)
{
    // Must come first, since the settings below are created by class ID.
    RegisterClasses();
    const IProjectSettingsRef settings(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    settings->SetVideoTimeDisplayInitial(kelmediatypes::kTimeDisplay_Frames); // or the first load would set it
    return GetBackend()->CreateProject(inName, settings);
}

void CloseProject(IProjectRef& ioProject)
{
    ioProject = nullptr;
    // Delivering a message can post further ones, so this goes on until a round delivers nothing.
    while (ORX::Messaging::DeliverPosted() > 0) {}
}

IProjectItemRef AddToProject(const IProjectRef& inProject, const IProjectItemRef& inItem, IProjectItemRef inBin)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItem(inItem);
    if (!inBin) inBin = inProject->GetRootItem();
    IExecutorRef(inProject)->ExecuteAction(inProject->CreateAddProjectItemsAction(selection, inBin));
    return inItem;
}

IProjectItemRef AddSequenceToProject(const IProjectRef& inProject, const ISequenceRef& inSequence,
                                     const Deprecated::ISourceFactoryRef& inSourceFactory)
{
    const IMasterClipRef masterClip = MasterClipFactory::CreateMasterClip(inSequence, inSourceFactory);
    return AddToProject(inProject, ProjectItemFactory::CreateClipProjectItem(masterClip));
}

ISequenceRef AddNumberedSequence(const IProjectRef& inProject, ORX::UInt32 inID)
{
    const SequenceRef sequence = Sequence::Create(u"Scene", false);
    // Set before the project gets the sequence, so that the search below finds it under this ID.
    sequence->SetID(inID);
    IProjectPrivateRef(inProject)->AddSequence(sequence, false);
    return inProject->FindSequence(inID);
}

} // namespace BE::Test
