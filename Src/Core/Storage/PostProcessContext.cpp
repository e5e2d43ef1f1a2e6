#include "Core/PostProcessContext.h"

#include "BE/Project/IProject.h"

namespace BE {

ISequenceRef PostProcessContext::FindSequence(ORX::UInt32 inID) const
{
    if (mSequence && mSequence->GetID() == inID) return mSequence;
    const IProjectRef project(mProject);
    return project ? project->FindSequence(inID) : nullptr;
}

} // namespace BE
