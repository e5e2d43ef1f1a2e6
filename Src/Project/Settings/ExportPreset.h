#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IExportPreset.h"
#include "Core/Stored.h"

namespace BE {

class ExportPreset final : public IExportPreset, public Stored<ExportPreset> {
    ORX_OBJECT(ExportPreset, IExportPreset, StoredObject)
public:
    static constexpr StoredClass kClass{kExportPresetClassID, "ExportPreset", 1, 1};
    void Serialize(Archive& ar) override;

    static ORX::Result LoadFromFile(const kelcore::UTF16String& inFilePath, IExportPresetRef& outPreset);
    ORX::Result SaveToFile(const kelcore::UTF16String& inFilePath) override;

    CompileSettingsType GetCompileSettingsType() const override { return mType; }
    ICompileSettingsRef GetCompileSettings() const override { return mCompileSettings; }
    void SetCompileSettings(CompileSettingsType inCompileSettingsType,
                            const ICompileSettingsRef& inCompileSettings) override;
    kelcore::UTF16String GetDescription() const override { return mDescription; }
    void SetDescription(const kelcore::UTF16String& inText) override { mDescription = inText; }

private:
    CompileSettingsType mType = kCompileSettingsType_None;
    ICompileSettingsRef mCompileSettings;
    kelcore::UTF16String mDescription;
};

} // namespace BE
