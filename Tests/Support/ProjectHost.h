#pragma once
#include "Support/LoadSupport.h"
#include "Support/Projects.h"
#include "Support/Studio.h"
#include "Support/TemporaryFolder.h"
#include "Support/TestCutlists.h"

namespace BE::Test {

// A host with all that whole projects need: media, effects, transitions, previews and disc menus.
class ProjectHost : public Studio {
public:
    ProjectHost();
    ~ProjectHost();

    // Holds an object of every class that project files know, with values that no new object has. It opens whole for
    // as long as this host lives.
    IProjectRef MakeRichProject();

    // One sequence of video clips that last a second each.
    struct Film {
        int clipCount, trackCount = 1, masterClipCount = 1;
        bool hasStockEffects = false;
    };
    IProjectRef MakeFilm(const Film& inFilm);
    static MediaFile GetFootage(int inIndex); // the file of one of its master clips

    // Keeps the IDs, and answers what the project had to report.
    ORX::InterfaceRef<TestLoadStatus> PostLoad(const IProjectRef& inProject) const;

    const TemporaryFolder folder;
    bool hasPlugins = true; // of effects, but for the intrinsic ones

private:
    const CutlistHost mCutlists;
};

} // namespace BE::Test
