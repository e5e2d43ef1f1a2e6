#include "Clip/MasterClip.h"

#include <algorithm>
#include <unordered_set>

#include "BE/Clip/ClipMessages.h"
#include "BE/Project/ICaptureSettings.h"
#include "Clip/ChildClip.h"
#include "Clip/ClipLoggingInfo.h"
#include "Clip/ClipSources.h"
#include "Clip/VideoClip.h"
#include "Marker/Markers.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

bool Matches(const IClipRef& inClip, const kelcore::utility::Guid& inMediaType)
{
    return inMediaType == kMediaType_Any || inClip->GetMediaType() == inMediaType;
}

using TimeGetter = TickTime (IClip::*)() const;

TickTime GetLeast(const std::vector<IClipRef>& inClips, TimeGetter inGet, TickTime inLimit)
{
    for (const IClipRef& clip : inClips) inLimit = std::min(inLimit, std::invoke(inGet, *clip));
    return inLimit;
}

TickTime GetGreatest(const std::vector<IClipRef>& inClips, TimeGetter inGet)
{
    TickTime greatest;
    for (const IClipRef& clip : inClips) greatest = std::max(greatest, std::invoke(inGet, *clip));
    return greatest;
}

// | still |--------------------  ->  ------------| still |--------
void MoveIntoStill(Clip& ioClip, const kelmediatypes::FrameRate& inFrameRate)
{
    const auto align = [&](TickTime inTime) { return inTime.AlignToFrame(inFrameRate); };
    const TickTime offset = align(kStillChildClipOffset);
    const TickTime inPoint = align(ioClip.GetInPoint() + offset), outPoint = align(ioClip.GetOutPoint() + offset);
    ioClip.SetInPoint(inPoint);
    ioClip.SetOutPoint(outPoint);

    const TickTime nativeOffset = ioClip.ClipToNativeTime(offset);
    MarkersRef(ioClip.GetMarkers())
        ->OffsetNativeTimesInRange(nativeOffset, nativeOffset, ioClip.GetNativeInPoint() + nativeOffset);
}

} // namespace

MasterClip::MasterClip() : Node("MasterClip"), mLoggingInfo(ORX::NewInstance<ClipLoggingInfo>())
{
    RegenerateUniqueID();
}

MasterClip::~MasterClip()
{
    RemoveChildNodes(*this, mClips.begin(), mClips.end());
    RemoveChildNodes(*this, mAttachedNodes.begin(), mAttachedNodes.end());
}

void MasterClip::SetName(const kelcore::UTF16String& inName)
{
    mName = inName;
    SendMessage(MasterClipNameChangedMessage(this));
}

IClipLoggingInfoRef MasterClip::GetLoggingInfo() const { return mLoggingInfo->Clone(); }

void MasterClip::SetLoggingInfo(const LoggingInfoRef& inLoggingInfo)
{
    mLoggingInfo = inLoggingInfo;
    SendMessage(MasterClipLoggingInfoChangedMessage(this));
}

kelcore::UTF16String MasterClip::GetLoggedName() const { return mLoggingInfo->GetClipName(); }

void MasterClip::SetLoggedName(const kelcore::UTF16String& inName)
{
    const IClipLoggingInfoRef log = GetLoggingInfo();
    log->SetClipName(inName);
    mLoggingInfo = log;
}

ICaptureSettingsRef MasterClip::GetCaptureSettings() const { return mCaptureSettings; }

void MasterClip::SetCaptureSettings(const CaptureSettingsRef& inSettings)
{
    mCaptureSettings = inSettings;
    SendMessage(MasterClipCaptureSettingsChangedMessage(this));
}

void MasterClip::AddClip(const IClipRef& inClip)
{
    mClips.push_back(inClip);
    AddChild(INodePrivateRef(inClip), false);
}

void MasterClip::RemoveClip(const IClipRef& inClip)
{
    const IClipRef clip = inClip; // the caller's may be that of the list
    std::erase(mClips, clip);
    RemoveChild(INodePrivateRef(clip));
}

std::vector<IClipRef> MasterClip::GetClips(const MediaType& inMediaType) const
{
    std::vector<IClipRef> clips = mClips;
    std::erase_if(clips, [&](const IClipRef& inClip) { return !Matches(inClip, inMediaType); });
    return clips;
}

bool MasterClip::ContainsMedia(const MediaType& inMediaType) const
{
    return inMediaType != kMediaType_Any && GetClip(inMediaType, 0);
}

ORX::UInt32 MasterClip::GetClipCount(const MediaType& inMediaType) const
{
    return ORX::UInt32(GetClips(inMediaType).size());
}

IClipRef MasterClip::GetClip(const MediaType& inMediaType, ORX::UInt32 inIndex) const
{
    for (const IClipRef& clip : mClips)
        if (Matches(clip, inMediaType) && inIndex-- == 0) return clip;
    return {};
}

IContentRef MasterClip::GetContent(const MediaType& inMediaType, ORX::UInt32 inIndex) const
{
    const IClipRef clip = GetClip(inMediaType, inIndex);
    return clip ? clip->GetContent() : nullptr;
}

IChildClipRef MasterClip::CreateAudioChildClip(ORX::UInt32 inIndex, const kelmediatypes::FrameRate& inFrameRate)
{
    const IClipRef clip = GetClip(kMediaType_Audio, inIndex);
    return clip ? CreateChildClip(clip, inFrameRate, this) : nullptr;
}

IChildClipRef MasterClip::CreateVideoChildClip(ORX::UInt32 inIndex)
{
    const IClipRef clip = GetClip(kMediaType_Video, inIndex);
    return clip ? CreateChildClip(clip, clip->GetFrameRate(), this) : nullptr;
}

IChildClipRef MasterClip::CreateAudioChildClipWithoutMasterClip(ORX::UInt32 inIndex)
{
    const IClipRef clip = GetClip(kMediaType_Audio, inIndex);
    return clip ? CreateChildClip(clip, clip->GetFrameRate(), nullptr) : nullptr;
}

IChildClipRef MasterClip::CreateVideoChildClipWithoutMasterClip(ORX::UInt32 inIndex)
{
    const IClipRef clip = GetClip(kMediaType_Video, inIndex);
    return clip ? CreateChildClip(clip, clip->GetFrameRate(), nullptr) : nullptr;
}

IChildClipRef MasterClip::CreateChildClip(const IClipRef& inClip, const kelmediatypes::FrameRate& inFrameRate,
                                          const IMasterClipPrivateRef& inMasterClip) const
{
    const ClipRef copy(IClipPrivateRef(inClip)->CloneSharingMediaContent(!inMasterClip));
    copy->SetFrameRate(inFrameRate);
    if (const VideoClipRef video{copy}; video && video->GetFrameBlend()) video->SetFrameBlend(false);
    if (IsStillContent(copy->GetContent())) {
        const IClipRef video = GetClip(kMediaType_Video, 0); // the sound begins with the picture
        MoveIntoStill(*copy, video ? video->GetFrameRate() : inFrameRate);
    }
    return ChildClip::Create(copy, mName, inMasterClip);
}

bool MasterClip::IsIDInUse(const kelcore::utility::Guid& inClipID, const MediaType& inMediaType) const
{
    const IClipRef clip = Clip::FindInUseClip(inClipID, this);
    return clip && Matches(clip, inMediaType);
}

bool MasterClip::HasChildClipsInUse(const MediaType& inMediaType) const
{
    return std::ranges::any_of(mChildClipIDs.GetAll(), [&](const auto& inID) { return IsIDInUse(inID, inMediaType); });
}

ORX::UInt32 MasterClip::CountChildClipsInUse(const MediaType& inMediaType) const
{
    const auto isInUse = [&](const auto& inID) { return IsIDInUse(inID, inMediaType); };
    return ORX::UInt32(std::ranges::count_if(mChildClipIDs.GetAll(), isInUse));
}

bool MasterClip::IsChildClipInUse(const IClipRef& inClip) const
{
    KEL_REQUIRE(inClip != NULL);
    return mChildClipIDs.Contains(inClip->GetClipID());
}

void MasterClip::AddChildClipID(const IClipRef& inClip)
{
    ClipRef(inClip)->SetCutFrom(this);
    mChildClipIDs.Append(inClip->GetClipID(), ClipRef(inClip)->GetWeakReference());
}

void MasterClip::ReplaceChildClipID(const kelcore::utility::Guid& inOldID, const IClipRef& inClip)
{
    mChildClipIDs.ReplaceFirst(inOldID, inClip->GetClipID(), ClipRef(inClip)->GetWeakReference());
}

template <class Find>
static std::vector<IClipRef> FindEachOnce(const std::vector<kelcore::utility::Guid>& inIDs, Find inFind)
{
    std::vector<IClipRef> clips;
    std::unordered_set<kelcore::utility::Guid> seen;
    for (const kelcore::utility::Guid& id : inIDs)
        if (const IClipRef clip = inFind(id); clip && seen.insert(id).second) clips.push_back(clip);
    return clips;
}

std::vector<IClipRef> MasterClip::FindChildClips() const
{
    return FindEachOnce(mChildClipIDs.GetAll(), [this](const auto& inID) {
        return IClipRef(ORX::LockedWeakReference(mChildClipIDs.GetClip(inID)));
    });
}

std::vector<IClipRef> MasterClip::FindChildClipsInUse() const
{
    return FindEachOnce(mChildClipIDs.GetAll(), [this](const auto& inID) { return Clip::FindInUseClip(inID, this); });
}

bool MasterClip::IsInPointSet(const MediaType& inMediaType) const
{
    return std::ranges::any_of(GetClips(inMediaType), &IClip::IsInPointSet);
}

bool MasterClip::IsOutPointSet(const MediaType& inMediaType) const
{
    return std::ranges::any_of(GetClips(inMediaType), &IClip::IsOutPointSet);
}

TickTime MasterClip::GetMinInPoint(const MediaType& inMediaType) const
{
    return GetLeast(GetClips(inMediaType), &IClip::GetInPoint, GetMaxSourceDuration(inMediaType));
}

TickTime MasterClip::GetMaxOutPoint(const MediaType& inMediaType) const
{
    return GetGreatest(GetClips(inMediaType), &IClip::GetOutPoint);
}

TickTime MasterClip::GetDuration(const MediaType& inMediaType) const
{
    return GetMaxOutPoint(inMediaType) - GetMinInPoint(inMediaType);
}

TickTime MasterClip::GetMaxSourceDuration(const MediaType& inMediaType) const
{
    return GetGreatest(GetClips(inMediaType), &IClip::GetSourceDuration);
}

TickTime MasterClip::GetMaxCurrentSourceDuration(const MediaType& inMediaType) const
{
    return GetGreatest(GetClips(inMediaType), &IClip::GetCurrentSourceDuration);
}

bool MasterClip::HasBoundaries() const { return GetContent(kMediaType_Any, 0)->HasBoundaries(); }

bool MasterClip::GetBoundaries(Time& outStart, Time& outEnd) const
{
    return GetContent(kMediaType_Any, 0)->GetBoundaries(outStart, outEnd);
}

void MasterClip::AttachNode(const ORX::ORXUnknownRef& inNode)
{
    const INodePrivateRef node(inNode);
    if (node && mAttachedNodes.insert(node).second) AddChild(node, false);
}

void MasterClip::DetachNode(const ORX::ORXUnknownRef& inNode)
{
    const INodePrivateRef node(inNode);
    if (mAttachedNodes.erase(node)) RemoveChild(node);
}

void MasterClip::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    for (const IClipRef& clip : mClips) ioChildren.emplace_back(clip);
    if (!inOwnedOnly) ioChildren.insert(ioChildren.end(), mAttachedNodes.begin(), mAttachedNodes.end());
}

void MasterClip::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* const change = ORX::MessageAs<ClipChangedMessage>(inMessage)) {
        if (std::find(mClips.begin(), mClips.end(), change->subject) == mClips.end()) return;
        if (change->subject->GetMediaType() == kMediaType_Audio) SyncAudioClipsToMedia(change->subject);
        SendMessage(MasterClipClipChangedMessage(this));
    } else if (ORX::MessageAs<ClipInfoChangedMessage>(inMessage)) {
        SendMessage(MasterClipClipChangedMessage(this));
    } else if (ORX::MessageAs<VideoClipPosterFrameChangedMessage>(inMessage)) {
        SendMessage(MasterClipLoggingInfoChangedMessage(this));
    }
}

} // namespace BE
