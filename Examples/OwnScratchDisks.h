#pragma once
#include <mutex>

#include "BE/Editing.h"

// Every load puts the scratch disks of its project into the preferences. This notes those that are there now, and
// brings them back. Setting them by hand would count as a choice of the user, and every open project would take it
// over.
class OwnScratchDisks {
public:
    OwnScratchDisks() { mKeeper->LoadScratchDiskSettings(); }
    ~OwnScratchDisks() { PutBack(); }
    OwnScratchDisks(const OwnScratchDisks&) = delete;

    void PutBack() const
    {
        const std::lock_guard lock(mMutex);
        mKeeper->StoreScratchDiskSettings();
    }

private:
    mutable std::mutex mMutex;
    const BE::IProjectRef mKeeper = BE::GetBackend()->CreateProject(
        u"Scratch disks", BE::IProjectSettingsRef(ORX::CreateClassInstanceRef(BE::kProjectSettingsClassID)));
};
