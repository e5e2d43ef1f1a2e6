#pragma once
#include "BE/Core/ClassIDs.h"
#include "BE/Project/IProjectPreset.h"
#include "Core/Stored.h"

namespace BE {

class ProjectPreset final : public IProjectPreset, public Stored<ProjectPreset> {
    ORX_OBJECT(ProjectPreset, IProjectPreset, StoredObject)
public:
    static constexpr StoredClass kClass{kProjectPresetClassID, "ProjectPreset", 1, 1};
    void Serialize(Archive& ar) override;

    static ORX::Result LoadFromFile(const kelcore::UTF16String& inFilePath, IProjectPresetRef& outPreset);
    ORX::Result Save(const kelcore::UTF16String& inFilePath) override;

    IProjectSettingsRef GetProjectSettings() const override { return mProjectSettings; }
    void SetProjectSettings(const IProjectSettingsRef& inProjectSettings) override;
    kelcore::UTF16String GetDescription() const override { return mDescription; }
    void SetDescription(const kelcore::UTF16String& inText) override { mDescription = inText; }
    kelcore::UTF16String GetDeviceControlMatchName() const override { return mDeviceControlMatchName; }
    void SetDeviceControlMatchName(const kelcore::UTF16String& inMatchName) override;
    MF::BinaryData GetDeviceControlPrivateData() const override { return mDeviceControlPrivateData; }
    void SetDeviceControlPrivateData(const MF::BinaryData& inData) override { mDeviceControlPrivateData = inData; }

private:
    IProjectSettingsRef mProjectSettings;
    kelcore::UTF16String mDescription;
    kelcore::UTF16String mDeviceControlMatchName;
    MF::BinaryData mDeviceControlPrivateData;
};

} // namespace BE
