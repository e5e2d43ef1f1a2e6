#include "Project/Settings/ExportPreset.h"

#include "Core/Serializer.h"
#include "kelcore/Contract.h"

namespace BE {

void ExportPreset::Serialize(Archive& ar)
{
    ar.Value("CompileSettingsType", mType);
    ar.Ref("CompileSettings", mCompileSettings);
    ar.Value("Description", mDescription);
}

ORX::Result ExportPreset::LoadFromFile(const kelcore::UTF16String& inFilePath, IExportPresetRef& outPreset)
{
    return Serializer::LoadFromFile(inFilePath, kClass.name, {}, outPreset);
}

ORX::Result ExportPreset::SaveToFile(const kelcore::UTF16String& inFilePath)
{
    return Serializer::SaveToFile(IExportPresetRef(this), kClass.name, inFilePath, {});
}

void ExportPreset::SetCompileSettings(CompileSettingsType inCompileSettingsType,
                                      const ICompileSettingsRef& inCompileSettings)
{
    KEL_REQUIRE((inCompileSettingsType == kCompileSettingsType_Movie) ||
                (inCompileSettingsType == kCompileSettingsType_Still) ||
                (inCompileSettingsType == kCompileSettingsType_AudioOnly));
    KEL_REQUIRE(inCompileSettings != NULL);
    mType = inCompileSettingsType;
    mCompileSettings = inCompileSettings;
}

} // namespace BE
