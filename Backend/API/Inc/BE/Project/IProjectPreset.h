#pragma once
#include "BE/Project/IProjectSettings.h"

namespace BE {

// The settings of a project in a file of their own. The backend loads it.
struct IProjectPreset : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IProjectPreset, "825b4b81-a6f6-40ac-a471-9f2ab2ea6b0f")
    virtual ORX::Result Save(const kelcore::UTF16String& inFilePath) = 0;

    // The preset shares the object; a new one has none.
    virtual IProjectSettingsRef GetProjectSettings() const = 0;
    virtual void SetProjectSettings(const IProjectSettingsRef& inProjectSettings) = 0;

    virtual kelcore::UTF16String GetDescription() const = 0;
    virtual void SetDescription(const kelcore::UTF16String& inText) = 0;
    virtual kelcore::UTF16String GetDeviceControlMatchName() const = 0;
    virtual void SetDeviceControlMatchName(const kelcore::UTF16String& inMatchName) = 0; // not empty
    virtual MF::BinaryData GetDeviceControlPrivateData() const = 0;
    virtual void SetDeviceControlPrivateData(const MF::BinaryData& inData) = 0;
};
using IProjectPresetRef = ORX::InterfaceRef<IProjectPreset>;

} // namespace BE
