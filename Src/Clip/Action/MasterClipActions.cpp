#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/ICaptureSettings.h"
#include "BE/Sequence/ISequence.h"
#include "Clip/MasterClip.h"
#include "Content/IContentPrivate.h"
#include "Core/CompoundAction.h"

namespace BE {

namespace {

struct SetMasterClipNameAction : SetAction<&MasterClip::GetName, &MasterClip::SetName> {
    void Commit(ITransaction& transaction) const
    {
        SetAction::Commit(transaction);
        if (const ISequenceRef sequence = MasterClipUtils::GetSequence(mObject))
            transaction.AddAction(sequence->CreateSetNameAction(mNewValue));
    }
};

using SetOfflineClipNameAction = SetAction<&IClipLoggingInfo::GetClipName, &IClipLoggingInfo::SetClipName>;
using SetClipLoggingInfoAction = SetAction<&MasterClip::GetLoggingInfoReference, &MasterClip::SetLoggingInfo>;
using SetClipCaptureSettingsAction = SetAction<&MasterClip::GetCaptureSettings, &MasterClip::SetCaptureSettings>;

template <class Create>
IActionRef CreateActionForEach(const std::vector<IClipRef>& inClips, Create inCreate)
{
    const ICompoundActionRef compound = CreateCompoundAction();
    for (const IClipRef& clip : inClips) compound->AddAction(inCreate(*clip));
    return IActionRef(compound);
}

} // namespace

IActionRef MasterClip::CreateSetNameAction(const kelcore::UTF16String& inName)
{
    return ComposeActions({CreateAction(SetMasterClipNameAction{{this, inName}}),
                           CreateAction(SetOfflineClipNameAction{mLoggingInfo, inName})});
}

IActionRef MasterClip::CreateSetLoggingInfoAction(const LoggingInfoRef& inLoggingInfo)
{
    return CreateAction(SetClipLoggingInfoAction{this, inLoggingInfo->Clone()});
}

IActionRef MasterClip::CreateSetCaptureSettingsAction(const CaptureSettingsRef& inSettings)
{
    return CreateAction(SetClipCaptureSettingsAction{this, inSettings ? inSettings->Clone() : nullptr});
}

IActionRef MasterClip::CreateSetInPointAction(const MediaType& inMediaType, const Time& inTime)
{
    return CreateActionForEach(GetClips(inMediaType), [&](IClip& clip) { return clip.CreateSetInPointAction(inTime); });
}

IActionRef MasterClip::CreateClearInPointAction(const MediaType& inMediaType)
{
    return CreateActionForEach(GetClips(inMediaType), [](IClip& clip) { return clip.CreateClearInPointAction(); });
}

IActionRef MasterClip::CreateSetOutPointAction(const MediaType& inMediaType, const Time& inTime)
{
    return CreateActionForEach(GetClips(inMediaType),
                               [&](IClip& clip) { return clip.CreateSetOutPointAction(inTime); });
}

IActionRef MasterClip::CreateClearOutPointAction(const MediaType& inMediaType)
{
    return CreateActionForEach(GetClips(inMediaType), [](IClip& clip) { return clip.CreateClearOutPointAction(); });
}

IActionRef MasterClip::CreateSetBoundariesAction(const Time& inStart, const Time& inEnd)
{
    return CreateActionForEach(mClips, [&](IClip& clip) {
        return IContentPrivateRef(clip.GetContent())->CreateSetBoundariesAction(inStart, inEnd);
    });
}

} // namespace BE
