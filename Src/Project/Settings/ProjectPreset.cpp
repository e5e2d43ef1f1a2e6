#include "Project/Settings/ProjectPreset.h"

#include "Core/Serializer.h"
#include "kelcore/Contract.h"

namespace BE {

void ProjectPreset::Serialize(Archive& ar)
{
    ar.Ref("ProjectSettings", mProjectSettings);
    ar.Value("Description", mDescription);
    ar.Value("DeviceControlMatchName", mDeviceControlMatchName);
    ar.Value("DeviceControlPrivateData", mDeviceControlPrivateData);
}

ORX::Result ProjectPreset::LoadFromFile(const kelcore::UTF16String& inFilePath, IProjectPresetRef& outPreset)
{
    return Serializer::LoadFromFile(inFilePath, kClass.name, {}, outPreset);
}

ORX::Result ProjectPreset::Save(const kelcore::UTF16String& inFilePath)
{
    return Serializer::SaveToFile(IProjectPresetRef(this), kClass.name, inFilePath, {});
}

void ProjectPreset::SetProjectSettings(const IProjectSettingsRef& inProjectSettings)
{
    KEL_REQUIRE(inProjectSettings != NULL);
    mProjectSettings = inProjectSettings;
}

void ProjectPreset::SetDeviceControlMatchName(const kelcore::UTF16String& inMatchName)
{
    KEL_REQUIRE(!inMatchName.empty());
    mDeviceControlMatchName = inMatchName;
}

} // namespace BE
