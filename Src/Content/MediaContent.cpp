#include "Content/MediaContent.h"

#include <algorithm>

#include "BE/Content/ContentMessages.h"
#include "BE/Core/SerializationErrors.h"
#include "BE/Media/MediaMessages.h"
#include "Core/CannotBeSaved.h"
#include "Core/PostProcessContext.h"
#include "Core/PreProcessContext.h"
#include "FileCache/FileCache.h"
#include "Media/Media.h"
#include "kelcore/Debug.h"

namespace BE {

using kelmediatypes::kTime_Zero;
using kelmediatypes::TickTime;

MediaContent::MediaContent() = default;
MediaContent::~MediaContent() { MediaContent::ClearSource(); }

void MediaContent::InitMedia(const Deprecated::IMediaRef& inMedia, const Deprecated::IMediaStreamRef& inStream)
{
    mOriginalDuration = inStream->GetDuration();
    SetChild(mMedia, inMedia);
    SetChild(mStream, inStream);
}

void MediaContent::InitMediaStream(const IMediaStreamRef& inMediaStream)
{
    const auto duration = inMediaStream->GetSourceProperties()->GetDuration();
    mOriginalDuration = duration.mIsSet ? duration.mValue : kTime_Zero;
    SetChild(mMediaStream, inMediaStream);
}

void MediaContent::CopyFrom(const MediaContent& inOther, bool inQuiet)
{
    Content::CopyFrom(inOther);
    SetChild(mMedia, inOther.mMedia, inQuiet);
    SetChild(mStream, inOther.mStream, inQuiet);
    SetChild(mMediaStream, inOther.mMediaStream, inQuiet);
}

void MediaContent::SetRoot(Node* inRoot)
{
    if (inRoot == GetRoot()) return;
    Content::SetRoot(inRoot);
    NoteFootage();
}

void MediaContent::NoteFootage() const
{
    if (mMedia && GetRoot()) FileCache::Get()->NoteFootage(mMedia->GetFilePath());
}

void MediaContent::ClearSource()
{
    SetChild(mStream, {});
    SetChild(mMedia, {});
    SetChild(mMediaStream, {});
}

bool MediaContent::Plays(const kelcore::UTF16String& inFilePath, ORX::UInt64 inStreamNumber) const
{
    return mMedia && mMedia->GetStreamNumber() == inStreamNumber && mMedia->GetFilePath() == inFilePath;
}

// The proxy of another source would play in place of the new one, and be deleted at the first word from it.
void MediaContent::Retarget(const ORX::ORXUnknownRef& inNewTarget)
{
    KEL_REQUIRE(inNewTarget != NULL);
    KEL_REQUIRE(Deprecated::IMediaRef(inNewTarget) != NULL || IMediaStreamRef(inNewTarget) != NULL);
    if (const Deprecated::IMediaRef media{inNewTarget}) {
        const Deprecated::IMediaStreamRef stream = media->GetStream(GetMediaType());
        KEL_ENSURE_AS(stream != NULL, "mStream != NULL");
        if (!Plays(media->GetFilePath(), media->GetStreamNumber())) LeaveProxy();
        SetChild(mMedia, media);
        SetChild(mStream, stream);
        NoteFootage();
    } else {
        LeaveProxy();
        ClearSource();
        SetChild(mMediaStream, IMediaStreamRef(inNewTarget));
    }
    ForgetRenderHashes();
}

void MediaContent::GetChildren(bool inOwnedOnly, NodeList& ioChildren) const
{
    Content::GetChildren(inOwnedOnly, ioChildren);
    ioChildren.emplace_back(mMedia);
    ioChildren.emplace_back(mMediaStream);
    ioChildren.emplace_back(mStream);
}

Deprecated::IMediaRef MediaContent::GetMedia() const { return mMedia; }
IMediaStreamRef MediaContent::GetMediaStream() const { return mMediaStream; }
kelcore::UTF16String MediaContent::GetName() const { return mMedia ? mMedia->GetTitle() : u""; }
TickTime MediaContent::GetMediaStart() const { return mMedia ? mMedia->GetStart() : kTime_Zero; }
bool MediaContent::IsStandardRateVideo() const { return mMedia->IsStandardRateVideoFile(); }

TickTime MediaContent::GetSourceStart() const
{
    return mMedia->GetStart() + (mStartBoundary == kelmediatypes::kTime_Invalid ? kTime_Zero : mStartBoundary);
}

bool MediaContent::IsInfinite() const
{
    if (mMedia) return mMedia->IsInfinite();
    return mMediaStream &&
           mMediaStream->GetSourceProperties()->GetDuration().mState == ImporterHost::kSourceProperty_Endless;
}

TickTime MediaContent::GetSourceDuration() const
{
    if (mStream) return mStream->GetDuration();
    const auto duration = mMediaStream->GetSourceProperties()->GetDuration();
    return duration.mIsSet ? duration.mValue : mOriginalDuration;
}

kelcore::UTF16String MediaContent::GetFileKey() const { return mMedia ? mMedia->GetFileKey() : u""; }

bool MediaContent::GetModificationState(MF::BinaryData& outState) const
{
    if (mMedia) mMedia->GetModificationState(outState);
    return bool(mMedia);
}

void MediaContent::OnChildMessage(const ORX::Message& inMessage)
{
    if (const auto* changed = ORX::MessageAs<Deprecated::MediaChangedMessage>(inMessage))
        HandleMediaChanged(changed->subject);
    else if (const auto* offline = ORX::MessageAs<Deprecated::MediaOfflineMessage>(inMessage))
        HandleMediaChanged(offline->subject);
    else if (const auto* online = ORX::MessageAs<Deprecated::MediaOnlineMessage>(inMessage))
        HandleMediaChanged(online->subject);
    else if (const auto* properties = ORX::MessageAs<Deprecated::MediaPropertiesChangedMessage>(inMessage))
        HandleMediaPropertiesChanged(properties->subject);
    else if (const auto* stream = ORX::MessageAs<MediaStreamChangedMessage>(inMessage))
        HandleMediaStreamChanged(stream->subject);
}

void MediaContent::OnMessage(const ORX::Message& inMessage)
{
    Content::OnMessage(inMessage);
    if (const auto* added = ORX::MessageAs<ProxyAddedToPoolMessage>(inMessage); added && IsMeantBy(*added))
        AdoptProxyFromPool();
}

// Needs no word from the host, unlike a look into the pool.
bool MediaContent::IsMeantBy(const ProxyAddedToPoolMessage& inMessage) const
{
    return GetMediaType() == inMessage.mediaType && Plays(inMessage.filePath, inMessage.streamNumber);
}

void MediaContent::HandleMediaChanged(const ORX::ORXUnknownRef& inMedia)
{
    if (!mMedia || inMedia != mMedia) {
        Content::HandleMediaChanged(inMedia);
        if (mOwesProxyCheck) CheckProxyCompatibility();
        return;
    }
    NoteFootage(); // it may have been found in another place
    ForgetRenderHashes();
    CheckProxyModification();
    CheckProxyCompatibility();
    SendChanged();
    const Deprecated::IMediaStreamRef stream = mMedia->GetStream(GetMediaType());
    AnswerWithDuration(stream ? std::max(mOriginalDuration, stream->GetDuration()) : kTime_Zero);
}

// A media that is being looked for does not know its length.
void MediaContent::CheckProxyCompatibility()
{
    const auto isPending = [](const auto& media) { return media->GetMediaState(false) == kMediaState_Pending; };
    const Deprecated::IMediaRef proxy = GetProxyMedia();
    mOwesProxyCheck = proxy && (isPending(mMedia) || isPending(proxy));
    if (proxy && !mOwesProxyCheck && !IsCompatible(proxy)) DropProxy();
}

// The pictures decide, when there are some to compare.
bool MediaContent::IsCompatible(const Deprecated::IMediaRef& inProxy) const
{
    const auto bothHave = [&](const auto& type) { return inProxy->HasStreams(type) && mMedia->HasStreams(type); };
    const auto& type = bothHave(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio;
    return !bothHave(type) || MediaRef(mMedia)->IsCompatibleStream(inProxy, type);
}

void MediaContent::HandleMediaPropertiesChanged(const ORX::ORXUnknownRef& inMedia)
{
    if (mMedia && inMedia == mMedia) SendMessage(ContentInfoChangedMessage(this));
}

void MediaContent::HandleMediaStreamChanged(const ORX::ORXUnknownRef& inMediaStream)
{
    if (!mMediaStream || inMediaStream != mMediaStream) return;
    ForgetRenderHashes();
    CheckProxyModification();
    SendChanged();
}

// Files have no place for an importer's stream, and a project saved without it could not be opened.
void MediaContent::PreProcess(PreProcessContext& ioContext)
{
    if (ioContext.MarkVisited(IContentRef(this))) return;
    if (!mMedia) throw exCannotBeSaved("A clip plays an importer's stream, which no file can hold");
    IMediaPrivateRef(mMedia)->PreSave(ioContext);
    Content::PreProcess(ioContext);
}

void MediaContent::PostProcess(PostProcessContext& ioContext)
{
    if (ioContext.MarkVisited(IContentRef(this))) return;
    IMediaPrivateRef(mMedia)->PostProcess(ioContext);
    Content::PostProcess(ioContext);
}

void MediaContent::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    KEL_REQUIRE(inLoadSupport != NULL);
    if (ioContext.MarkVisitedAndStep(IContentRef(this))) return;
    IMediaPrivateRef(mMedia)->PostLoad(inLoadSupport, ioContext, false);
    Content::PostLoad(inLoadSupport, ioContext);
    mOriginalDuration = std::max(mOriginalDuration, GetSourceDuration()); // boundaries may reach beyond it
}

void MediaContent::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("MediaSource", 3);
    if (ar.Version() >= 3)
        Content::SerializePart(ar);
    else
        Node::SerializePart(ar);
    ar.Ref("Media", mMedia);
    ar.AfterRead([this] { AddChild(INodePrivateRef(mMedia), false); });
}

void MediaContent::SerializeWithDuration(Archive& ar, const char* inClassName)
{
    if (ar.Version() < 1) throw exIncomingObjectVersionTooOld(inClassName, ar.Version());
    SerializePart(ar);
    ar.Value("OriginalDuration", mOriginalDuration);
    ar.AfterRead([this] { TakeStreamOfReadMedia(); });
}

void MediaContent::TakeStreamOfReadMedia()
{
    SetChild(mStream, mMedia->GetStream(GetMediaType()));
    if (mStream) return;

    if (kelcore::debug::GetDatabaseValue("ProjectLoadAllowAddMissingStream", "true") != "true")
        throw exIllegalData(DescribeMissingStream());
    SetChild(mStream, CreateMissingStream());
    MediaStreamOldRef(mStream)->SetOwnerMedia(mMedia);
    mOriginalDuration = kTime_Zero;
}

} // namespace BE
