#pragma once
#include "BE/Project/ICompileSettings.h"

namespace BE {

// The settings of an export in a file of their own. The backend loads it.
struct IExportPreset : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IExportPreset, "404a6f32-6cfe-487e-ab9a-1b8ee08f64e9")
    virtual ORX::Result SaveToFile(const kelcore::UTF16String& inFilePath) = 0;

    // For a movie, a still or audio only. The preset shares the object; a new one has none.
    virtual CompileSettingsType GetCompileSettingsType() const = 0;
    virtual ICompileSettingsRef GetCompileSettings() const = 0;
    virtual void SetCompileSettings(CompileSettingsType inCompileSettingsType,
                                    const ICompileSettingsRef& inCompileSettings) = 0;

    virtual kelcore::UTF16String GetDescription() const = 0;
    virtual void SetDescription(const kelcore::UTF16String& inText) = 0;
};
using IExportPresetRef = ORX::InterfaceRef<IExportPreset>;

} // namespace BE
