#include <optional>

#include "BE/Core/DocumentResults.h"
#include "BE/Project/ProjectMessages.h"
#include "Component/StockEffectPrototypes.h"
#include "Core/DocumentThread.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "Core/ProgressStage.h"
#include "Core/Serializer.h"
#include "Core/SerializerTraceScope.h"
#include "Core/StorageResults.h"
#include "FileCache/FileCache.h"
#include "Media/RelinkQueue.h"
#include "Project/Loader/ProjectLoader.h"
#include "Project/Project.h"

using kelcore::UTF16String;
using ORX::Result;

namespace BE {

namespace {

constexpr Key kProjectKey("Project");
constexpr int kTraceLevel = 6;

// Marks the files that a save refers to, so that closing the project leaves them. Unless a file has been written, the
// marks of the one that is still there stay in force.
class SaveTag {
public:
    SaveTag(FileCache& ioCache, const UTF16String& inContextKey)
        : mCache(ioCache), mContextKey(inContextKey), mNumber(ioCache.CreateTag())
    {}
    ~SaveTag()
    {
        if (!mIsKept) mCache.CancelTag(mContextKey, mNumber);
    }
    SaveTag(const SaveTag&) = delete;
    SaveTag& operator=(const SaveTag&) = delete;

    ORX::UInt32 GetNumber() const { return mNumber; }
    void Commit() // in place of the save before it
    {
        mCache.CommitTag(mContextKey, mNumber);
        Keep();
    }
    void Keep() { mIsKept = true; } // beside all others

private:
    FileCache& mCache;
    const ORX::ConstString mContextKey;
    const ORX::UInt32 mNumber;
    bool mIsKept = false;
};

} // namespace

Result Project::Load(const UTF16String& inFilePath, const IProgressRef& inProgress, ProjectRef& outProject)
{
    const SerializerTraceScope trace("BE.Project.Load", kTraceLevel, "Loading project file");
    const StockEffectPrototypes prototypes;
    FileCache::Get()->ForgetFilesOfClosedProjects();
    ORX::LateListeners listeners;
    const DocumentOpening opening(listeners);
    const std::size_t faultCount = CountLoggedFaults();
    ORX::UInt32 version = 0;
    ORX::ORXUnknownRef object;
    const Result loaded = ProjectLoader::SniffProjectVersion(inFilePath, version)
                              ? ProjectLoader::LoadProject(inFilePath, inProgress, object)
                              : Serializer::LoadFromFile(inFilePath, kProjectKey, inProgress, object);
    const Result result = Serializer::TakeAs(loaded, object, outProject);
    if (!ORX::ResultSucceeded(result)) return result;

    outProject->SetPath(inFilePath);
    if (version != 0) outProject->mStoredVersion = version;
    outProject->StoreScratchDiskSettings();
    outProject->mLateListeners = std::move(listeners);
    return CountLoggedFaults() == faultCount ? result : kResult_OpenWithoutDamagedParts;
}

void Project::PostLoad(const IProjectLoadSupportRef& inProjectLoadSupport, const IProgressRef& inProgress)
{
    const RelinkHold hold;
    {
        const DocumentOpening opening(mLateListeners);
        mRootBin->SetProject(this);
        KEL_REQUIRE(inProjectLoadSupport != NULL);

        // The numbers belong to those in the bins. What lies inside another sequence may have brought one along.
        std::vector<ISequenceRef> sequences;
        GetSequences(sequences);
        for (const ISequenceRef& sequence : sequences)
            if (sequence->GetID() != 0) AddSequence(sequence, true);

        PostProcessContext context(inProgress, IProjectRef(this));
        mRootBin->PostLoad(inProjectLoadSupport, context);
        for (const ISequenceRef& sequence : std::exchange(mPendingSequences, {})) AddSequence(sequence, false);
    }
    if (!mPath.empty()) FileCacheRef(mFileCache)->TagNamedFiles(mContextKey, FileCache::GetLocation(mPath));
    mLateListeners.Join();
}

Result Project::Save(const UTF16String& inFilePath, bool inSetAsProjectPath, const IProgressRef& inProgress)
{
    KEL_REQUIRE(!inFilePath.empty());
    const UTF16String path = inFilePath;
    TakeChosenScratchDisks();
    std::optional<ORX::UInt32> written;
    const auto write = [&](const IProgressRef& progress) {
        if (!mExecutor->IsExecuting())
            written = mExecutor->GetChangeIndex(); // half an edit is no state to come back to
        const SerializerTraceScope trace("BE.Project.Save", kTraceLevel, "Writing project to disk");
        return Serializer::SaveToFile(IProjectRef(this), kProjectKey, path, progress);
    };
    const Result result = Write(FileCache::GetLocation(path), path, inProgress, write);
    if (!ORX::ResultSucceeded(result) || !inSetAsProjectPath) return result;

    SetPath(path);
    mSavedState = written;
    SendMessage(ProjectDirtyMessage(this));
    return result;
}

Result Project::SaveToString(const IProgressRef& inProgress, std::string& outText)
{
    const UTF16String contextKey = mName.empty() ? u"Unnamed" : mName; // a clone has no name
    return Write(contextKey, {}, inProgress, [&](const IProgressRef& progress) {
        return Serializer::SaveToString(IProjectRef(this), kProjectKey, progress, outText);
    });
}

// A host may let its user edit from the progress. So that hears nothing between the pass over the project and the
// moment when the serializer has all of it in a tree.
Result Project::Write(const UTF16String& inContextKey, const UTF16String& inFilePath, const IProgressRef& inProgress,
                      const WriteFunction& inWrite)
{
    return RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        if (!HasBoundedDepth()) return kResult_BadObjectData;
        SaveTag tag(*FileCacheRef(mFileCache), inContextKey);
        ProgressStage whole(progress, 1, 20);
        const Result result = [&] {
            const ProgressStage writing(progress, 19, 2);
            {
                std::optional<SerializerTraceScope> trace;
                if (!inFilePath.empty()) trace.emplace("BE.Project.Save", kTraceLevel, "Preprocessing project save");
                PreProcessContext context(inContextKey, tag.GetNumber(), inFilePath);
                mRootBin->PreProcess(context);
            }
            return inWrite(progress);
        }();
        if (ORX::ResultSucceeded(result)) inFilePath.empty() ? tag.Keep() : tag.Commit(); // a host may keep every text
        whole.Step(1);
        return result;
    });
}

IProjectRef Project::Clone(const IProgressRef& inProgress)
{
    const StockEffectPrototypes prototypes;
    IProjectRef copy;
    if (!HasBoundedDepth()) return copy;
    RunWithProgress(inProgress, [&](const IProgressRef& progress) {
        const ProgressStage stage(progress, 1, 100);
        return Serializer::Clone(IProjectRef(this), progress, copy);
    });
    return copy;
}

void Project::SetPath(const UTF16String& inPath)
{
    const UTF16String path = ORX::PathUtils::ToAbsolutePath(inPath);
    FileCacheRef(mFileCache)->MoveProject(mPath, path);
    mPath = path;
    mName = ORX::PathUtils::GetFullFilePart(path);
    SendMessage(ProjectNameChangedMessage(this));
}

} // namespace BE
