#include "Content/Content.h"

#include "BE/Audio/AudioHashAccumulator.h"
#include "BE/Content/ContentMessages.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/BackendLock.h"
#include "Content/IEndFollower.h"
#include "Content/ProxyPool.h"
#include "Core/AnsweredEdit.h"
#include "Core/Archive.h"
#include "Core/PreProcessContext.h"
#include "Core/Steps.h"
#include "FileCache/FileCache.h"
#include "Media/Media.h"

namespace BE {

using kelmediatypes::TickTime;

namespace {

struct SetBoundariesAction {
    ContentRef mContent;
    TickTime mStart, mEnd;

    void Commit(ITransaction& transaction) const
    {
        const bool isClearing = mStart == kelmediatypes::kTime_Invalid && mEnd == kelmediatypes::kTime_Invalid;
        KEL_REQUIRE(isClearing || (mStart >= kelmediatypes::kTime_Zero && mEnd >= mStart));
        TickTime oldStart = kelmediatypes::kTime_Invalid, oldEnd = kelmediatypes::kTime_Invalid;
        mContent->GetBoundaries(oldStart, oldEnd);
        transaction.AddUndoable([*this] { mContent->ApplyBoundaries(mStart, mEnd, true); },
                                [=, *this] { mContent->ApplyBoundaries(oldStart, oldEnd, true); });
    }
};

// An undo brings the proxy back, and takes one that was attached since. A redo has them trade places again. Neither
// touches that of other footage, which the content may have got meanwhile.
struct DropProxyAction {
    ContentRef mContent;
    Deprecated::IMediaRef mSource = GetSource();
    Content::ProxyUse mOtherProxy = {};

    Deprecated::IMediaRef GetSource() const { return IMediaContentRef(IContentRef(mContent))->GetMedia(); }

    void Do()
    {
        if (GetSource() == mSource) mContent->ApplyProxyUse(std::exchange(mOtherProxy, mContent->GetProxyUse()));
    }
    void Undo() { Do(); }
};

using SetOriginalDurationAction = SetAction<&Content::GetOriginalDuration, &Content::ChangeOriginalDuration>;
using SetProxyEnabledAction = SetAction<&Content::IsProxySwitchedOn, &Content::ApplyProxyEnabled>;

ContentChangedMessage ChangedOverAllTime(IContent* inContent)
{
    return {inContent, kelmediatypes::kTime_Min, kelmediatypes::kTime_Max};
}

} // namespace

Content::Content() : Node("Source") {}
Content::~Content()
{
    TryStep([&] { ExchangeProxy({}); });
}

void Content::ListenToProxyPool() { ORX::StationUtils::AddListener(ProxyPool::Get()->GetStationName(), this); }

void Content::CopyFrom(const Content& inOther)
{
    mStartBoundary = inOther.mStartBoundary;
    mEndBoundary = inOther.mEndBoundary;
    mOriginalDuration = inOther.mOriginalDuration;
    SetProxyUse(inOther.mProxy);
}

void Content::GetChildren(bool, NodeList& ioChildren) const { ioChildren.emplace_back(mProxy.media); }

void Content::SendChanged() { SendMessage(ChangedOverAllTime(this)); }

void Content::ChangeOriginalDuration(const TickTime& inDuration)
{
    SetOriginalDuration(inDuration);
    SendChanged();
}

void Content::SetOriginalDuration(const TickTime& inDuration)
{
    const TickTime oldEnd = GetDuration();
    mOriginalDuration = inDuration;
    const TickTime offset = GetDuration() - oldEnd;
    if (offset == kelmediatypes::kTime_Zero) return;
    for (Node* const parent : GetParents())
        if (const IEndFollowerRef follower{INodeRef(parent)}) follower->OnEndMoved(offset);
}

void Content::AnswerWithDuration(const TickTime& inDuration)
{
    if (inDuration != mOriginalDuration) AnswerEdit(SetOriginalDurationAction{this, inDuration});
}

TickTime Content::GetDuration() const
{
    // Older files do not tell the original one.
    if (HasBoundaries() || mOriginalDuration == kelmediatypes::kTime_Invalid) return GetCurrentDuration();
    return mOriginalDuration;
}

TickTime Content::GetCurrentDuration() const
{
    if (HasBoundaries()) return mEndBoundary - mStartBoundary;
    return std::max(GetSourceDuration(), kelmediatypes::kTime_Zero); // a file may not know its length yet
}

bool Content::HasBoundaries() const
{
    KEL_REQUIRE(mStartBoundary == kelmediatypes::kTime_Invalid ? mEndBoundary == kelmediatypes::kTime_Invalid
                                                               : mEndBoundary != kelmediatypes::kTime_Invalid);
    return mStartBoundary != kelmediatypes::kTime_Invalid;
}

bool Content::GetBoundaries(TickTime& outStart, TickTime& outEnd) const
{
    if (!HasBoundaries()) return false;
    outStart = mStartBoundary;
    outEnd = mEndBoundary;
    return true;
}

IActionRef Content::CreateSetBoundariesAction(const TickTime& inStart, const TickTime& inEnd)
{
    return CreateAction(SetBoundariesAction{this, inStart, inEnd});
}

void Content::ApplyBoundaries(const TickTime& inStart, const TickTime& inEnd, bool inNotify)
{
    mStartBoundary = inStart;
    mEndBoundary = inEnd;
    if (inNotify) SendChanged();
}

void Content::AppendSpanTo(AudioHashAccumulator& ioHash) const
{
    TickTime start, end = GetCurrentDuration();
    GetBoundaries(start, end);
    ioHash.AddValue(start.GetTicks());
    ioHash.AddValue(end.GetTicks());
}

bool Content::HasProxy() const { return mProxy.media && !mProxy.media->IsOffline(); }
Deprecated::IMediaRef Content::GetProxyMedia() const { return mProxy.media; }

// Outside all projects the last who plays a proxy takes its file along.
void Content::ExchangeProxy(const Deprecated::IMediaRef& inProxy)
{
    const Deprecated::IMediaRef old = mProxy.media;
    SetChild(mProxy.media, inProxy);
    if (old && old != inProxy) FileCache::Get()->DeleteUnneeded(old->GetFilePath());
}

void Content::SetProxy(const Deprecated::IMediaRef& inProxy)
{
    ExchangeProxy(inProxy);
    ClaimProxy();
    ForgetRenderHashes();
}

void Content::SetRoot(Node* inRoot)
{
    Node::SetRoot(inRoot);
    // A clip that was deleted or copied has not heard of its file.
    ForgetRenderHashes();
    if (inRoot && HasSourceChangedSince(mProxy)) LeaveProxy();
    ClaimProxy();
}

// Wherever the content has it from: the host, the pool, a project file, or a clip of another project.
void Content::ClaimProxy()
{
    if (mProxy.media && GetRoot())
        FileCache::Get()->ClaimFile(GetRootString(), mProxy.media->GetFilePath(), IFileOwnerRef(mProxy.media));
}

void Content::SetProxyMedia(const Deprecated::IMediaRef& inProxyMedia)
{
    KEL_REQUIRE(inProxyMedia != NULL);
    KEL_REQUIRE(inProxyMedia->HasStreams(GetMediaType()));
    const ORX::CriticalSectionLock lock(GetBackendLock());
    FileCache::Get()->NoteProxy(inProxyMedia->GetFilePath());
    SetProxy(inProxyMedia);
    inProxyMedia->SetIsProxy(true);
    NoteProxiedSource();
    PrepareProxy();
    mProxy.isEnabled = true;
    SendChanged();
    ProxyPool::Get()->AddProxy(inProxyMedia, this);
    ExecuteWithMessagePool(ChangedOverAllTime(this));
    SetDirty();
}

void Content::DeleteProxy()
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    const Deprecated::IMediaRef proxy = mProxy.media;
    if (!proxy) return;
    FileCache::Get()->DeleteOwnFile(proxy->GetFilePath(), IFileOwnerRef(proxy));
    ProxyPool::Get()->RemoveProxy(proxy);
    SetDirty();
}

void Content::OnMessage(const ORX::Message& inMessage)
{
    if (const auto* deleted = ORX::MessageAs<ProxyDeletedFromPoolMessage>(inMessage)) DetachProxy(deleted->subject);
}

void Content::AdoptProxyFromPool()
{
    if (mProxy.media) return;
    const Deprecated::IMediaRef proxy = ProxyPool::Get()->FindProxy(this);
    if (!proxy) return;
    SetProxy(proxy);
    mProxy.isEnabled = false;
    NoteProxiedSource(); // or the next word from it would delete the proxy
    SendChanged();
}

void Content::DetachProxy(const Deprecated::IMediaRef& inMedia)
{
    const auto plays = [&](const ProxyUse& use) {
        return use.media && FileCache::Get()->IsSameFile(inMedia->GetFilePath(), use.media->GetFilePath());
    };
    if (plays(mDroppedProxy)) mDroppedProxy = {};
    if (!plays(mProxy)) return;
    LeaveProxy();
    ExecuteWithMessagePool(ChangedOverAllTime(this));
    SendChanged();
}

// No wish of the user's, so an undo brings it back, and its file stays until the project is closed.
void Content::DropProxy()
{
    if (!mProxy.media) return;
    const ProxyUse last = std::exchange(mDroppedProxy, mProxy);
    AnswerEdit(DropProxyAction{this});
    RecallProxy(last);
}

// One that was made after a link goes with the undo of that link, and comes back with its source.
void Content::RecallProxy(const ProxyUse& inUse)
{
    if (mProxy.media || !inUse.media) return;
    if (IsCompatible(inUse.media) && !HasSourceChangedSince(inUse)) ApplyProxyUse(inUse);
}

// The file cache forgets the key of a file that it deletes.
void Content::ApplyProxyUse(const ProxyUse& inUse)
{
    const Deprecated::IMediaRef& media = inUse.media;
    const bool isDeleted = media && !media->IsOffline() && FileCache::Get()->GetFileKey(media->GetFilePath()).empty();
    SetProxyUse(isDeleted ? ProxyUse() : inUse);
    SendChanged();
}

void Content::SetProxyUse(const ProxyUse& inUse)
{
    SetProxy(inUse.media);
    mProxy = inUse;
}

void Content::LeaveProxy()
{
    SetProxyUse({});
    mDroppedProxy = {};
}

void Content::NoteProxiedSource()
{
    GetModificationState(mProxy.sourceState);
    mProxy.sourceKey = GetFileKey();
}

// Two files may be of one size and date, or have a host that tells neither.
bool Content::HasSourceChangedSince(const ProxyUse& inUse) const
{
    if (!inUse.media) return false;
    if (!inUse.sourceKey.empty() && GetFileKey() != inUse.sourceKey) return true;
    MF::BinaryData state;
    return GetModificationState(state) && state != inUse.sourceState;
}

void Content::CheckProxyModification()
{
    if (HasSourceChangedSince(mProxy)) DropProxy();
    RecallProxy(mDroppedProxy);
}

IActionRef Content::CreateSetProxyEnabledAction(bool inIsEnabled)
{
    return CreateAction(SetProxyEnabledAction{this, inIsEnabled});
}

void Content::ApplyProxyEnabled(bool inIsEnabled)
{
    mProxy.isEnabled = mDroppedProxy.isEnabled = inIsEnabled; // a redo switches before the proxy is back
    SendChanged();
}

void Content::HandleMediaChanged(const ORX::ORXUnknownRef& inMedia)
{
    if (!mProxy.media || inMedia != mProxy.media) return;
    ClaimProxy(); // its file may have been found in another place
    ForgetRenderHashes();
    SendChanged();
}

void Content::PreProcess(PreProcessContext& ioContext)
{
    if (!mProxy.media) return;
    IMediaPrivateRef(mProxy.media)->PreSave(ioContext);
    FileCache::Get()->NameInSave(ioContext.GetSave(), mProxy.media->GetFilePath());
}

void Content::PostProcess(PostProcessContext& ioContext)
{
    if (mProxy.media) IMediaPrivateRef(mProxy.media)->PostProcess(ioContext);
}

void Content::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (!mProxy.media) return;
    IMediaPrivateRef(mProxy.media)->PostLoad(inLoadSupport, ioContext, false);
    FileCache::Get()->NoteNamed(GetRootString(), mProxy.media->GetFilePath());
    MF::BinaryData state;
    GetModificationState(state);
    mProxy.sourceKey = GetFileKey();
    if (state == mProxy.sourceState && mProxy.media->GetStream(GetMediaType()))
        PrepareProxy();
    else
        SetProxy({});
}

void Content::SerializePart(Archive& outer)
{
    Archive ar = outer.Part("Content", 6);
    Node::SerializePart(ar);
    if (ar.Version() >= 2) {
        ar.Value("StartBoundary", mStartBoundary);
        ar.Value("EndBoundary", mEndBoundary);
    }
    if (ar.Version() >= 3) ar.Ref("ProxyMedia", mProxy.media);
    if (ar.Version() >= 4) ar.Value("ProxyEnabled", mProxy.isEnabled);
    if (ar.Version() >= 5) ar.Value("ProxyModificationState", mProxy.sourceState);
    ar.AfterRead([this] {
        const bool isSpan = mStartBoundary != kelmediatypes::kTime_Invalid && mStartBoundary <= mEndBoundary;
        if (!isSpan) mStartBoundary = mEndBoundary = kelmediatypes::kTime_Invalid;
        AddChild(INodePrivateRef(mProxy.media), false);
    });
}

} // namespace BE
