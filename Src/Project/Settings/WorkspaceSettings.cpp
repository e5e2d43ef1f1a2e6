/*
 * Stores a workspace's name and definition together, or neither.
 */
#include "Project/Settings/WorkspaceSettings.h"

namespace BE {

void WorkspaceSettings::Serialize(Archive& ar)
{
    // Without a definition, not even the name is written. Data of another version leaves the
    // members alone.
    if (ar.Version() != kClass.version || (ar.IsWriting() && mDefinition.empty())) return;
    if (ar.Reader()) mName = mDefinition = {};
    ar.Value("WorkspaceName", mName);
    ar.Value("WorkspaceDefinition", mDefinition);
}

void WorkspaceSettings::CopyFrom(const IWorkspaceSettingsRef& inWorkspaceSettings)
{
    if (!inWorkspaceSettings) return;
    inWorkspaceSettings->GetWorkspaceName(mName);
    inWorkspaceSettings->GetWorkspaceDefinition(mDefinition);
}

} // namespace BE
