/*
 * Keeps the files a plug-in depends on as a map from tag to path, guarded by a lock, and tells
 * listeners when it changes. Setters go through ChangeAndNotify, which either notifies at once or,
 * between StartChanges and EndChanges, only notes the change so that one notification covers them
 * all. Undoable edits call the same SetDependency as direct ones.
 */
#include "BE/Utils/PluginDependencyRegistry.h"

namespace BE::Utils {

using kelcore::UTF16String;

namespace {

// Undo leaves a new tag with an empty path.
struct SetDependencyAction {
    IPluginDependencyRegistryRef mRegistry;
    UTF16String mTag, mPath;

    void Commit(ITransaction& transaction) const
    {
        // Read before the new path is set, or undo would restore the wrong one. Both lambdas copy
        // the action, so they do not depend on its lifetime.
        const UTF16String oldPath = mRegistry->GetDependency(mTag);
        transaction.AddUndoable([*this] { mRegistry->SetDependency(mTag, mPath); },
                                [=, *this] { mRegistry->SetDependency(mTag, oldPath); });
    }
};

} // namespace

// The change and its note are made under one lock, which is released before listeners are called,
// so they do not run while it is held. Inside a block inNotify is not consulted: the change is
// noted and EndChanges notifies.
template <class Change>
void PluginDependencyRegistry::ChangeAndNotify(Change inChange, bool inNotify)
{
    {
        const std::lock_guard lock(mLock);
        inChange();
        mHasChangedInBlock = mIsInBlock;
        if (mIsInBlock) return;
    }
    if (inNotify) NotifyDependenciesChanged();
}

bool PluginDependencyRegistry::HasDependencies() const
{
    const std::lock_guard lock(mLock);
    return !mDependencies.empty();
}

void PluginDependencyRegistry::GetDependencies(PluginDependencyMap& outDependencies) const
{
    const std::lock_guard lock(mLock);
    outDependencies = mDependencies;
}

UTF16String PluginDependencyRegistry::GetDependency(const UTF16String& inTag) const
{
    const std::lock_guard lock(mLock);
    const auto found = mDependencies.find(inTag);
    // An unknown tag and a tag with an empty path give the same answer.
    return found == mDependencies.end() ? UTF16String() : found->second;
}

void PluginDependencyRegistry::SetDependency(const UTF16String& inTag, const UTF16String& inPath)
{
    ChangeAndNotify([&] { GetMapToChange()[inTag] = inPath; });
}

void PluginDependencyRegistry::DeleteDependency(const UTF16String& inTag)
{
    ChangeAndNotify([&] { GetMapToChange().erase(inTag); });
}

void PluginDependencyRegistry::SetDependencies(const PluginDependencyMap& inDependencies, bool inNotify)
{
    ChangeAndNotify([&] { mDependencies = inDependencies; }, inNotify);
}

IActionRef PluginDependencyRegistry::CreateSetDependencyAction(const UTF16String& inTag, const UTF16String& inPath)
{
    return CreateAction(SetDependencyAction{this, inTag, inPath});
}

void PluginDependencyRegistry::StartChanges()
{
    const std::lock_guard lock(mLock);
    // Blocks do not nest: after several starts the first EndChanges closes the block.
    mIsInBlock = true;
}

void PluginDependencyRegistry::EndChanges()
{
    {
        const std::lock_guard lock(mLock);
        mIsInBlock = false;
        // Clears the note as it reads it. A block without changes ends silently.
        if (!std::exchange(mHasChangedInBlock, false)) return;
    }
    NotifyDependenciesChanged();
}

bool PluginDependencyRegistry::GetTrackingFlag() const
{
    const std::lock_guard lock(mLock);
    return mIsTracking;
}

void PluginDependencyRegistry::SetTrackingFlag(bool inIsTracking)
{
    const std::lock_guard lock(mLock);
    // Only the step from on to off swaps maps: the tracked entries replace the current ones, so a
    // dependency that was not tracked is gone, and the next tracking begins empty.
    if (mIsTracking && !inIsTracking) mDependencies = std::exchange(mTracked, {});
    mIsTracking = inIsTracking;
}

} // namespace BE::Utils
