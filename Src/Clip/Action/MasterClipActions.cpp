#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Clip/MasterClipUtils.h"
#include "BE/Project/ICaptureSettings.h"
#include "BE/Sequence/ISequence.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/SourceChange.h"
#include "Core/CompoundAction.h"

namespace BE {

using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Zero;

namespace {

using SetLoggedNameAction = SetAction<&MasterClip::GetLoggedName, &MasterClip::SetLoggedName>;
using SetClipLoggingInfoAction = SetAction<&MasterClip::GetLoggingInfoReference, &MasterClip::SetLoggingInfo>;
using SetClipCaptureSettingsAction = SetAction<&MasterClip::GetCaptureSettings, &MasterClip::SetCaptureSettings>;

struct SetMasterClipNameAction : SetAction<&MasterClip::GetName, &MasterClip::SetName> {
    void Commit(ITransaction& transaction) const
    {
        SetAction::Commit(transaction);
        transaction.AddAction(SetLoggedNameAction{mObject, mNewValue});
        if (const ISequenceRef sequence = MasterClipUtils::GetSequence(mObject))
            transaction.AddAction(sequence->CreateSetNameAction(mNewValue));
    }
};

template <class Create>
IActionRef CreateActionForEach(const std::vector<IClipRef>& inClips, Create inCreate)
{
    const ICompoundActionRef compound = CreateCompoundAction();
    for (const IClipRef& clip : inClips) compound->AddAction(inCreate(*clip));
    return IActionRef(compound);
}

} // namespace

// The cuts stay on their frames, and so do the marks and markers that the piece still holds:
//
//     |------[ cut ]--------|  ->  |--[ cut ]----------|
struct MasterClip::SetBoundariesAction {
    MasterClipRef mMasterClip;
    Time mStart, mEnd;

    void Commit(ITransaction& transaction) const
    {
        const bool isWhole = mStart == kTime_Invalid && mEnd == kTime_Invalid;
        KEL_REQUIRE(isWhole || (mStart >= kTime_Zero && mEnd >= mStart));
        SourceChange change;
        for (const IClipRef& clip : mMasterClip->mClips) {
            const ContentRef content(clip->GetContent());
            change.AddSource({.old = content,
                              .piece = SourceChange::Boundaries{mStart, mEnd},
                              .markEnd = isWhole ? kelmediatypes::kTime_Max : mEnd - mStart});
            change.AddFootage(clip);
        }
        for (const IClipRef& cut : mMasterClip->FindChildClips()) change.AddCut(cut);
        change.AddTo(transaction);
    }
};

void MasterClip::FollowRate(ITransaction& transaction, const Deprecated::IMediaStreamRef& inStream, double inStretch)
{
    SourceChange change;
    for (const IClipRef& clip : mClips) {
        const ContentRef content(clip->GetContent());
        const Deprecated::IMediaRef media = GetMediaOf(content);
        if (!media || media->GetStream(clip->GetMediaType()) != inStream) continue;
        change.AddSource({.old = content, .stretch = inStretch, .length = content->GetOriginalDuration() * inStretch});
        change.AddFootage(clip);
    }
    for (const IClipRef& cut : FindChildClips()) change.AddCut(cut);
    change.AddTo(transaction);
}

// A compound, to which a host can add what belongs to the same step.
IActionRef MasterClip::CreateSetNameAction(const kelcore::UTF16String& inName)
{
    return ComposeActions({CreateAction(SetMasterClipNameAction{{this, inName}})});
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
    return CreateAction(SetBoundariesAction{this, inStart, inEnd});
}

} // namespace BE
