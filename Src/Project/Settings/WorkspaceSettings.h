/*
 * Keeps a workspace as two strings, its name and its definition, which the getters write into the
 * caller's string.
 */
#pragma once
#include "BE/Project/IWorkspaceSettings.h"
#include "Core/ClassIDs.h"
#include "Core/Stored.h"

namespace BE {

class WorkspaceSettings final : public IWorkspaceSettings, public Stored<WorkspaceSettings> {
    ORX_OBJECT(WorkspaceSettings, IWorkspaceSettings, StoredObject)
public:
    // Serialize accepts exactly this version. Raising it makes data stored as version 1 be passed
    // over, unless that test is changed too.
    static constexpr StoredClass kClass{kWorkspaceSettingsClassID, "WorkspaceSettings", 1};
    void Serialize(Archive& ar) override;

    void GetWorkspaceDefinition(kelcore::UTF8String& outDefinition) const override { outDefinition = mDefinition; }
    void SetWorkspaceDefinition(const kelcore::UTF8String& inDefinition) override { mDefinition = inDefinition; }
    void GetWorkspaceName(kelcore::UTF8String& outName) const override { outName = mName; }
    void SetWorkspaceName(const kelcore::UTF8String& inName) override { mName = inName; }

    void CopyFrom(const IWorkspaceSettingsRef& inWorkspaceSettings) override;

private:
    kelcore::UTF8String mName, mDefinition;
};

} // namespace BE
