#include "Project/ProjectFactory.h"

#include "Core/DocumentThread.h"
#include "Project/Project.h"
#include "Project/ProjectProxy.h"

namespace BE {

IProjectRef CreateProject(const kelcore::UTF16String& inName, const IProjectSettingsRef& inSettings)
{
    const auto project = ORX::NewInstance<Project>();
    project->Initialize(inName, inSettings);
    return CreateProjectProxy(project);
}

IProjectRef CloneProject(const IProjectRef& inProject, const IProgressRef& inProgress)
{
    const IProjectRef copy = inProject->Clone(inProgress);
    return copy ? CreateProjectProxy(copy) : nullptr;
}

ORX::Result LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress, IProjectRef& outProject)
{
    KEL_REQUIRE(!inFilePath.empty());
    ProjectRef project;
    const ORX::Result result = Project::Load(inFilePath, inProgress, project);
    if (!ORX::ResultSucceeded(result)) return result;
    const DocumentOpening opening(project->GetLateListeners());
    outProject = CreateProjectProxy(project);
    return result;
}

} // namespace BE
