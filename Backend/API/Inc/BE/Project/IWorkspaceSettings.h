#pragma once
#include "ORX/Unknown.h"
#include "kelcore/String.h"

namespace BE {

// The host's arrangement of windows for a project. A name without a definition is not stored.
struct IWorkspaceSettings : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IWorkspaceSettings, "74ddaa7d-1d9e-4953-9a77-5b42f9552759")
    virtual void GetWorkspaceDefinition(kelcore::UTF8String& outDefinition) const = 0;
    virtual void SetWorkspaceDefinition(const kelcore::UTF8String& inDefinition) = 0;
    virtual void GetWorkspaceName(kelcore::UTF8String& outName) const = 0;
    virtual void SetWorkspaceName(const kelcore::UTF8String& inName) = 0;

    // An empty reference changes nothing.
    virtual void CopyFrom(const ORX::InterfaceRef<IWorkspaceSettings>& inWorkspaceSettings) = 0;
};
using IWorkspaceSettingsRef = ORX::InterfaceRef<IWorkspaceSettings>;

} // namespace BE
