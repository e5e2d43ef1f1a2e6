#pragma once
#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectItemContainer.h"
#include "BE/Project/IProjectItemSelection.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Project/ProjectItemFactory.h"
#include "ORX/ClassFactory.h"
#include "Support/LoadSupport.h"
#include "Support/OwnRegistry.h"
#include "Support/TestMedia.h"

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

inline std::string NamesOf(const ORX::ORXUnknownRef& inContainer)
{
    std::string text;
    for (const IProjectItemRef& item : ItemsOf(inContainer)) {
        text += (text.empty() ? "" : " ") + ORX::MakeStdString(item->GetName());
        if (IProjectItemContainerRef(item) && !IProjectItemSelectionRef(inContainer)) text += "(" + NamesOf(item) + ")";
    }
    return text;
}

inline void DeliverAll()
{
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

    IExecutorRef Executor() const { return IExecutorRef(mProject); }
    IProjectItemRef Root() const { return mProject->GetRootItem(); }
    IProjectItemRef Add(const IProjectItemRef& inItem, const IProjectItemRef& inBin = nullptr)
    {
        Executor()->ExecuteAction(mProject->CreateAddProjectItemsAction(Select({inItem}), inBin ? inBin : Root()));
        return inItem;
    }
    void Delete(const Items& inItems, bool inDeleteChildClips = false)
    {
        Executor()->ExecuteAction(mProject->CreateDeleteProjectItemsAction(Select(inItems), inDeleteChildClips));
    }
    std::string Saved() const
    {
        std::string text;
        EXPECT_TRUE(ORX::ResultSucceeded(mProject->SaveToString(nullptr, text)));
        return text;
    }
    void Close()
    {
        DeliverAll();
        mProject = nullptr;
        DeliverAll();
    }

    const BE::Test::MediaHost mHost;
    const TemporaryFolder mFolder;
    IProjectRef mProject =
        GetBackend()->CreateProject(u"Film", IProjectSettingsRef(ORX::CreateClassInstanceRef(kProjectSettingsClassID)));
};

} // namespace BE
