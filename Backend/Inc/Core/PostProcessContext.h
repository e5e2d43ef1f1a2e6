#pragma once
#include "BE/Host/Progress.h"
#include "BE/Sequence/ISequence.h"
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

    // Effects and transitions know their sequence by its number. Another one may have the same, since sequences that
    // came inside others keep the numbers of the project that they came from; so the one that is being finished is
    // asked first.
    ISequenceRef FindSequence(ORX::UInt32 inID) const;
    template <class Finish> void FinishSequence(const ISequenceRef& inSequence, Finish inFinish)
    {
        const ISequenceRef outer = std::exchange(mSequence, inSequence);
        inFinish();
        mSequence = outer;
    }

private:
    IProgressRef mProgress;
    ORX::ORXUnknownRef mProject;
    ISequenceRef mSequence; // that PostLoad is in
    VisitedObjects mLoaded;
};

} // namespace BE
