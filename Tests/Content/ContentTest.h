#pragma once
#include <gtest/gtest.h>

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Backend.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProject.h"
#include "BE/Project/IProjectSettings.h"
#include "Content/IContentPrivate.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "ORX/ClassFactory.h"
#include "Project/ProjectFactory.h"
#include "Support/DocumentTexts.h"
#include "Support/LoadSupport.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestMedia.h"
#include "Support/TestNode.h"

namespace BE::Test {

using namespace kelmediatypes;

// Has a name for the file cache, as a project has.
class NamedDocument final : public TestDocument {
public:
    ORX::ConstString GetRootString() override { return u"Project"; }
};

// Contents in a document, which notes what they tell.
struct ContentTest : testing::Test {
    ContentTest()
    {
        mDocument->onChildMessage = [this](const ORX::Message& inMessage) {
            if (const auto* change = ORX::MessageAs<ContentChangedMessage>(inMessage))
                mTold += change->start == kTime_Min && change->end == kTime_Max ? "changed " : "partly ";
            if (ORX::MessageAs<ContentInfoChangedMessage>(inMessage)) mTold += "info ";
        };
    }
    ~ContentTest() override
    {
        mDocument->ClearUndoStack();
        ORX::Messaging::DeliverPosted();
    }

    IContentRef Add(const ORX::ORXUnknownRef& inContent)
    {
        mDocument->Add(INodePrivateRef(inContent));
        return IContentRef(inContent);
    }
    std::string TakeTold() { return std::exchange(mTold, {}); }
    void Bound(const IContentRef& inContent, double inStart, double inEnd)
    {
        mDocument->ExecuteAction(
            IContentPrivateRef(inContent)->CreateSetBoundariesAction(TickTime(inStart), TickTime(inEnd)));
    }

    static std::string Save(const IContentRef& inContent)
    {
        const IFileCacheRef files = GetBackend()->GetFileCache();
        PreProcessContext context(u"Project", files->CreateTag(), u"/Project");
        IContentPrivateRef(inContent)->PreProcess(context);
        files->CommitTag(context.GetName(), context.GetNumber());
        return ToXML(inContent);
    }
    // A loaded sequence makes itself known to one.
    static IProjectRef NewProject()
    {
        return CreateProject(u"Other", IProjectSettingsRef(ORX::CreateClassInstanceRef(kProjectSettingsClassID)));
    }
    IContentRef Load(const std::string& inText, Road inRoad = Road::kValueTree)
    {
        const IContentRef content = Add(FromXML(inText, inRoad));
        PostProcessContext context({}, NewProject());
        IContentPrivateRef(content)->PostLoad(mLoadSupport, context);
        IContentPrivateRef(content)->PostProcess(context);
        return content;
    }

    static ORX::HashValue HashOf(const IContentRef& inContent)
    {
        AudioHashAccumulator bytes;
        IAudioRenderableRef(inContent)->AppendToRenderHash(bytes, false);
        return bytes.GetDigest();
    }

    const MediaHost mHost;
    const TemporaryFolder mFolder;
    const ORX::InterfaceRef<HostLoadSupport> mLoadSupport = ORX::NewInstance<HostLoadSupport>();
    std::string mTold;
    const TestDocumentRef mDocument = ORX::NewInstance<NamedDocument>();
};

} // namespace BE::Test
