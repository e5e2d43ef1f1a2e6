#pragma once
#include "BE/Project/IProject.h"

// Projects as hosts get them: behind a proxy, whose end closes them.
namespace BE {

IProjectRef CreateProject(const kelcore::UTF16String& inName, const ORX::InterfaceRef<IProjectSettings>& inSettings);
IProjectRef CloneProject(const IProjectRef& inProject, const IProgressRef& inProgress); // empty when that fails
ORX::Result LoadProject(const kelcore::UTF16String& inFilePath, const IProgressRef& inProgress,
                        IProjectRef& outProject);

} // namespace BE
