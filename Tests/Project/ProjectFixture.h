/*
 * Builds, edits and reads back a project for tests. The free functions turn items, containers and
 * whole projects into selections, lists or text that a test can compare. The fixture makes loose
 * items with its static functions, places them with Add, and makes further changes by running
 * actions through the project's own executor. Posted messages are flushed by DeliverAll, which
 * Close runs both before and after letting the project go.
 */
#pragma once
#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IClipProjectItem.h"
#include "BE/Project/IProjectItemContainer.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/ProjectItemFactory.h"
#include "BE/Sequence/ISequenceEditor.h"
#include "BE/Sequence/TrackFactory.h"
#include "BE/Sequence/TrackItemSelectionFactory.h"
#include "ORX/ClassFactory.h"
#include "Support/LoadSupport.h"
#include "Support/OwnRegistry.h"
#include "Support/ProjectHost.h"
#include "Support/TestSequence.h"

namespace BE {

using Items = std::vector<IProjectItemRef>;

inline IProjectItemSelectionRef Select(const Items& inItems)
{
    const IProjectItemSelectionRef selection(ORX::CreateClassInstanceRef(kProjectItemSelectionClassID));
    selection->AddItems(inItems);
    return selection;
}

inline Items ItemsOf(const ORX::ORXUnknownRef& inContainer)
{
    Items items;
    IProjectItemContainerRef(inContainer)->GetItems(items);
    return items;
}

// Lists names in GetItems order, with the contents of a nested container in brackets, by
// recursion. A root holding bin A with x and y, then a file z, gives "A(x y) z"; an empty bin
// gives "A()".
inline std::string NamesOf(const ORX::ORXUnknownRef& inContainer)
{
    std::string text;
    for (const IProjectItemRef& item : ItemsOf(inContainer)) {
        text += (text.empty() ? "" : " ") + ORX::MakeStdString(item->GetName());
        // A selection is listed flat, so selecting bin A gives "A" whatever the bin holds.
        if (IProjectItemContainerRef(item) && !IProjectItemSelectionRef(inContainer)) text += "(" + NamesOf(item) + ")";
    }
    return text;
}

inline IMasterClipRef MasterClipOf(const IProjectItemRef& inItem)
{
    return IClipProjectItemRef(inItem)->GetMasterClip();
}

inline ISequenceRef SequenceOf(const IProjectItemRef& inItem)
{
    return MasterClipUtils::GetSequence(MasterClipOf(inItem));
}

inline std::string TextOf(const IProjectRef& inProject)
{
    std::string text;
    // A failed save fails the test without stopping it, so the caller still gets a string.
    EXPECT_TRUE(ORX::ResultSucceeded(inProject->SaveToString(nullptr, text)));
    return text;
}

inline void DeliverAll()
{
    // Handling a message can post more, so passes go on until one delivers nothing.
    while (ORX::Messaging::DeliverPosted() > 0) {}
}

// A new project in a running engine.
struct ProjectFixture : testing::Test {
    ~ProjectFixture() override { Close(); }

    static IProjectItemRef NewBin(const kelcore::UTF16String& inName)
    {
        return ProjectItemFactory::CreateBinProjectItem(inName);
    }
    static IProjectItemRef NewFile(const kelcore::UTF16String& inPath)
    {
        return ProjectItemFactory::CreateFileProjectItem(inPath);
    }
    static IProjectItemRef NewClip()
    {
        return ProjectItemFactory::CreateClipProjectItem(
            MasterClipFactory::CreateMasterClip({BE::Test::MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode));
    }
    static IProjectItemRef NewSequence()
    {
        const ISequenceRef sequence = BE::Test::MakeSequence();
        ExecuteActionWithoutUndoOrNotification(ISequenceEditorRef(sequence)->CreateAppendClipTrackAction(
            TrackFactory::CreateVideoClipTrack(kelmediatypes::kFrameRate_VideoPAL)));
        return ProjectItemFactory::CreateClipProjectItem(MasterClipFactory::CreateMasterClip(sequence, nullptr));
    }
    // Of a sequence, another item for the same sequence.
    static IProjectItemRef NewPieceOf(const IProjectItemRef& inItem)
    {
        return ProjectItemFactory::CreateClipProjectItem(
            MasterClipOf(inItem)->CloneTakesWithRange({}, kelmediatypes::TickTime(1.0), true, true));
    }

    IExecutorRef Executor() const { return IExecutorRef(mProject); }
    IProjectItemRef Root() const { return mProject->GetRootItem(); }
    IProjectItemRef Add(const IProjectItemRef& inItem, const IProjectItemRef& inBin = nullptr)
    {
        return BE::Test::AddToProject(mProject, inItem, inBin);
    }
    void Delete(const Items& inItems, bool inDeleteChildClips = false)
    {
        Executor()->ExecuteAction(mProject->CreateDeleteProjectItemsAction(Select(inItems), inDeleteChildClips));
    }
    void Lay(const IProjectItemRef& inFootage, const IProjectItemRef& inSequence, double inStart) // the picture alone
    {
        const ITrackItemSelectionRef clips = TrackItemSelectionFactory::CreateSelection(
            MasterClipOf(inFootage), kelmediatypes::kFrameRate_VideoPAL, nullptr, {}, true, false, false);
        // The sequence's editor makes the action, but the project's executor runs it, as in
        // Delete.
        Executor()->ExecuteAction(ISequenceEditorRef(SequenceOf(inSequence))
                                      ->CreateAddItemsActionWithoutTargets(clips, kelmediatypes::TickTime(inStart), 0,
                                                                           0, false, false, false,
                                                                           MF::kMediaType_Video));
    }
    std::string Saved() const { return TextOf(mProject); }
    // The first delivery happens while mProject still holds the project, the second takes what its
    // release may post. A test may call this early, as the destructor's repeat finds mProject
    // already null, but must not use Root, Add or Saved afterwards.
    void Close()
    {
        DeliverAll();
        mProject = nullptr;
        DeliverAll();
    }

    // Members are built in this order and destroyed in reverse, so the host exists before the
    // project and outlives it. mFolder must stay ahead of the paths made from it.
    BE::Test::ProjectHost mHost;
    const TemporaryFolder mFolder;
    const kelcore::UTF16String mPath = mFolder / u"film.ktproj", mOtherPath = mFolder / u"other.ktproj";
    IProjectRef mProject = BE::Test::MakeProject();
};

} // namespace BE
