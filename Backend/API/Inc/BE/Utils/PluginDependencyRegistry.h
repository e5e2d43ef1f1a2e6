#pragma once
#include <mutex>

#include "BE/Utils/PluginDependencies.h"

namespace BE::Utils {

// The base of whatever keeps dependencies: a media, or a plug-in of the host. It may be used from any thread.
class BE_EXPORT PluginDependencyRegistry : public IPluginDependencyRegistry, public Deprecated::IPluginDependency {
    ORX_PART(PluginDependencyRegistry, IPluginDependencyRegistry, Deprecated::IPluginDependency)
public:
    bool HasDependencies() const override;
    void GetDependencies(PluginDependencyMap& outDependencies) const override;
    void SetDependency(const UTF16String& inTag, const UTF16String& inPath) override;
    IActionRef CreateSetDependencyAction(const UTF16String& inTag, const UTF16String& inPath) override;
    UTF16String GetDependency(const UTF16String& inTag) const override;
    FileType GetAllowableFileTypes(const UTF16String&) const override { return kAnyFileType; }
    void GetAllowableExtensions(const UTF16String&, std::vector<UTF16String>&) const override {}
    void DeleteDependency(const UTF16String& inTag) override;
    void StartChanges() override;
    void EndChanges() override;
    bool GetTrackingFlag() const override;
    void SetTrackingFlag(bool inIsTracking) override;

    void GetPluginDependencies(PluginDependencyMap& outDependencies) override { GetDependencies(outDependencies); }
    void SetPluginDependencies(const PluginDependencyMap& inDependencies) override
    {
        SetDependencies(inDependencies, true);
    }

    // Takes effect at once, even while tracking.
    void SetDependencies(const PluginDependencyMap& inDependencies, bool inNotify);
    const PluginDependencyMap& AccessDependencies() const { return mDependencies; } // while no other thread writes

protected:
    // Called without the lock, on the thread that made the change.
    virtual void NotifyDependenciesChanged() {}

private:
    template <class Change> void ChangeAndNotify(Change inChange, bool inNotify = true);
    PluginDependencyMap& GetMapToChange() { return mIsTracking ? mTracked : mDependencies; }

    mutable std::mutex mLock;
    PluginDependencyMap mDependencies, mTracked;
    bool mIsTracking = false;
    bool mIsInBlock = false;
    bool mHasChangedInBlock = false;
};

} // namespace BE::Utils
