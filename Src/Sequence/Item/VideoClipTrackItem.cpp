#include "Sequence/VideoClipTrackItem.h"

#include "BE/Clip/IVideoClip.h"
#include "BE/Core/BackendLock.h"
#include "BE/Core/MediaTypes.h"
#include "BE/Sequence/TrackMessages.h"
#include "Component/VideoComponentChain.h"
#include "Core/PostProcessContext.h"
#include "Sequence/Video/OldPixelAspectRatio.h"

namespace BE {

namespace {

void ChangeFrameRect(VideoClipTrackItem& ioItem, const ORX::ParamRect& inFrameRect)
{
    ioItem.SetFrameRect(inFrameRect);
    ioItem.NotifyChanged({});
}

void ChangePixelAspectRatio(VideoClipTrackItem& ioItem, const kelmediatypes::PixelAspectRatio& inRatio)
{
    ioItem.SetPixelAspectRatio(inRatio);
    ioItem.NotifyChanged({});
}

// Undo brings back the field, not what the getter answers, so an item that followed its clip does so again.
using SetFrameRectAction = SetAction<&VideoClipTrackItem::GetOwnFrameRect, &ChangeFrameRect>;
using SetPixelAspectRatioAction = SetAction<&VideoClipTrackItem::GetOwnPixelAspectRatio, &ChangePixelAspectRatio>;

} // namespace

VideoClipTrackItem::VideoClipTrackItem() { SetMediaType(kMediaType_Video); }

VideoClipTrackItemRef VideoClipTrackItem::Create(const IChildClipRef& inChildClip, const Time& inStart,
                                                 const Time& inEnd, ORX::UInt64 inTrackIndex)
{
    const auto item = ORX::NewInstance<VideoClipTrackItem>();
    item->Initialize(inChildClip, inStart, inEnd, kMediaType_Video, inTrackIndex,
                     ORX::NewInstance<VideoComponentChain>());
    return item;
}

VideoClipTrackItemRef VideoClipTrackItem::CreateCopy(const VideoClipTrackItem& inSource, bool inDetach,
                                                     bool inCloneChain)
{
    const auto copy = ORX::NewInstance<VideoClipTrackItem>();
    copy->CopyFrom(inSource, inDetach, inCloneChain ? nullptr : ORX::NewInstance<VideoComponentChain>());
    copy->mFrameRect = inSource.mFrameRect;
    copy->mPixelAspectRatio = inSource.mPixelAspectRatio;
    return copy;
}

IComponentChainRef VideoClipTrackItem::CreateChain() const { return ORX::NewInstance<VideoComponentChain>(); }

ORX::ParamRect VideoClipTrackItem::GetFrameRect() const
{
    return mFrameRect == ORX::ParamRect() ? IVideoClipRef(GetClip())->GetFrameRect() : mFrameRect;
}

VideoClipTrackItem::PixelAspectRatio VideoClipTrackItem::GetPixelAspectRatio() const
{
    if (mPixelAspectRatio != kelmediatypes::kPixelAspectRatio_Unknown) return mPixelAspectRatio;
    return IVideoClipRef(GetClip())->GetPixelAspectRatio();
}

IActionRef VideoClipTrackItem::CreateSetFrameRectAction(const ORX::ParamRect& inFrameRect)
{
    return CreateAction(SetFrameRectAction{this, inFrameRect});
}

IActionRef VideoClipTrackItem::CreateSetPixelAspectRatioAction(const PixelAspectRatio& inRatio)
{
    return CreateAction(SetPixelAspectRatioAction{this, inRatio});
}

void VideoClipTrackItem::SetChildClip(const IChildClipRef& inChildClip)
{
    ClipTrackItem::SetChildClip(inChildClip);
    InvalidateAll();
}

void VideoClipTrackItem::SetMuted(bool inIsMuted)
{
    ClipTrackItem::SetMuted(inIsMuted);
    InvalidateAll();
}

void VideoClipTrackItem::SetHeadTransition(const ITransitionTrackItemRef& inTransition)
{
    ClipTrackItem::SetHeadTransition(inTransition);
    InvalidateAll();
}

void VideoClipTrackItem::SetTailTransition(const ITransitionTrackItemRef& inTransition)
{
    ClipTrackItem::SetTailTransition(inTransition);
    InvalidateAll();
}

void VideoClipTrackItem::NotifyChanged(const ORX::ORXUnknownRef& inSender)
{
    ClipTrackItem::NotifyChanged(inSender);
    InvalidateAll();
}

void VideoClipTrackItem::NotifyComponentsChanged(const ORX::ORXUnknownRef& inSender)
{
    ClipTrackItem::NotifyComponentsChanged(inSender);
    InvalidateAll();
}

void VideoClipTrackItem::OnChildMessage(const ORX::Message& inMessage)
{
    const auto* changed = ORX::MessageAs<TrackItemChangedMessage>(inMessage);
    if (!changed || (changed->subject != GetHead() && changed->subject != GetTail()))
        return ClipTrackItem::OnChildMessage(inMessage);
    InvalidateAll();
    SendChangedMessage();
}

MF::IRenderableCutlistRef VideoClipTrackItem::GetRenderableCutlist(bool)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    MF::IRenderableCutlistRef cutlist;
    if (const auto factory = MF::GetCutlistFactory()) factory->CreateClipTrackItemCutlist(GetSelfReference(), cutlist);
    return cutlist;
}

MF::IRenderableCutlistRef VideoClipTrackItem::GetRenderableCutlistWithPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

MF::IRenderableCutlistRef VideoClipTrackItem::GetRenderableCutlistWithMatchingPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

void VideoClipTrackItem::PostProcess(PostProcessContext& ioContext)
{
    if (!ioContext.MarkVisited(GetSelfReference())) ClipTrackItem::PostProcess(ioContext);
}

void VideoClipTrackItem::PostLoad(const IProjectLoadSupportRef& inLoadSupport, PostProcessContext& ioContext)
{
    if (ioContext.MarkVisitedAndStep(GetSelfReference())) return;
    ClipTrackItem::PostLoad(inLoadSupport, ioContext);
    if (mHasOldPixelAspectRatio) CorrectOldPixelAspectRatio(mPixelAspectRatio, *inLoadSupport);
}

void VideoClipTrackItem::Serialize(Archive& ar)
{
    if (ar.IsReading()) mHasOldPixelAspectRatio = ar.StoredVersion() < 5;
    SerializePart(ar);
    ar.Value("FrameRect", mFrameRect);
    ar.Value("PixelAspectRatio", mPixelAspectRatio);
}

} // namespace BE
