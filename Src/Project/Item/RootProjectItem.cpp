/*
 * Ties the top bin to its project and takes its name from there.
 */
#include "Project/Item/RootProjectItem.h"

namespace BE {

void RootProjectItem::SetProject(const IProjectRef& inProject)
{
    KEL_REQUIRE(inProject != NULL);
    KEL_REQUIRE(ORX::IWeakReferenceCapableRef(inProject) != NULL);
    mProject = ORX::IWeakReferenceCapableRef(inProject)->GetWeakReference();
}

kelcore::UTF16String RootProjectItem::GetName() const
{
    // Once the project is gone the lock gives null, and the bin's own name answers.
    const IProjectRef project(ORX::LockedWeakReference(mProject));
    return project ? project->GetName() : Bin::GetName();
}

} // namespace BE
