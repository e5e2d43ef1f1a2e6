#include "Autosave.h"

#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "Expect.h"
#include "ORX/Files.h"

using kelcore::UTF16String;
using namespace BE;

namespace {

constexpr Key kProjectSaveTime{"Room.ProjectSaveTime"};

ORX::SInt64 ToNumber(const Document::SaveTime& inTime) { return inTime ? inTime->time_since_epoch().count() : 0; }

} // namespace

void Autosave::SaveIfChanged(const Document& inDocument)
{
    const IProjectRef& project = inDocument.GetProject();
    if (!project->IsDirty()) { // the user has undone what the copy holds
        ORX::File::Delete(mPath);
        return;
    }
    const ORX::UInt32 state = IExecutorRef(project)->GetChangeIndex();
    const bool hasCopy = Document::GetSaveTime(mPath).has_value(); // none once the project has been saved
    if (hasCopy && state == mSavedState) return;
    const SerializeableValue saveTime(ToNumber(inDocument.GetKnownSaveTime()));
    IPropertiesRef(project)->SetValue(kProjectSaveTime, saveTime, /*persistent*/ true);
    ExpectSuccess(project->Save(mPath, /*as the project's path*/ false, /*progress*/ nullptr), "a copy");
    mSavedState = state;
}

bool Autosave::MayReplace(const Document& inCopy, const UTF16String& inProjectPath)
{
    SerializeableValue<ORX::SInt64> saveTime;
    return IPropertiesRef(inCopy.GetProject())->GetValue(kProjectSaveTime, saveTime) &&
           saveTime.GetValue() == ToNumber(Document::GetSaveTime(inProjectPath));
}
