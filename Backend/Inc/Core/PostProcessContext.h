#pragma once
#include "BE/Host/Progress.h"
#include "Core/VisitedObjects.h"

namespace BE {

// Goes from object to object after a load, twice: once to finish each object with what the host knows (PostLoad), once
// to settle what concerns several of them (PostProcess). Each pass has a visited mark of its own.
class PostProcessContext : public VisitedObjects {
public:
    explicit PostProcessContext(const IProgressRef& inProgress = nullptr, const ORX::ORXUnknownRef& inProject = nullptr)
        : mProgress(inProgress), mProject(inProject)
    {}

    // For PostLoad: also advances the progress by one for a new object.
    bool MarkVisitedAndStep(const ORX::ORXUnknownRef& inObject)
    {
        const bool wasVisited = mLoaded.MarkVisited(inObject);
        if (!wasVisited && mProgress) mProgress->Step(1);
        return wasVisited;
    }

    const ORX::ORXUnknownRef& GetProject() const { return mProject; } // the one being loaded

private:
    IProgressRef mProgress;
    ORX::ORXUnknownRef mProject;
    VisitedObjects mLoaded;
};

} // namespace BE
