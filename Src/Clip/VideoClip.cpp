#include "Clip/VideoClip.h"

#include "BE/Clip/ClipMessages.h"
#include "BE/Core/BackendLock.h"

namespace BE {

template <class Value>
struct VideoClip::SetSettingAction {
    VideoClipRef mClip;
    Value Settings::* mSetting;
    Value mValue;

    void Commit(ITransaction& transaction) const
    {
        const Value oldValue = mClip->mSettings.*mSetting;
        transaction.AddUndoable([*this] { mClip->Set(mSetting, mValue); },
                                [=, *this] { mClip->Set(mSetting, oldValue); });
    }
};

struct VideoClip::SetPosterFrameAction {
    VideoClipRef mClip;
    Time mTime;

    void Commit(ITransaction& transaction) const
    {
        const Time oldFrame = mClip->mSettings.posterFrame, newFrame = mClip->ClipToNativeTime(mTime);
        transaction.AddUndoable([=, clip = mClip] { clip->SetNativePosterFrame(newFrame); },
                                [=, clip = mClip] { clip->SetNativePosterFrame(oldFrame); });
    }
};

VideoClipRef VideoClip::Create(const IVideoSegmentsRef& inContent, const kelmediatypes::FrameRate& inFrameRate)
{
    KEL_REQUIRE(inContent != NULL);
    KEL_REQUIRE(inFrameRate != kelmediatypes::kFrameRate_Zero);
    const VideoClipRef clip = ORX::NewInstance<VideoClip>();
    clip->Initialize(IContentRef(inContent), inFrameRate);
    return clip;
}

IClipRef VideoClip::CreateCopy(bool inCloneContent, bool inContentFlag) const
{
    const VideoClipRef copy = ORX::NewInstance<VideoClip>();
    copy->CopyFrom(*this, inCloneContent, inContentFlag);
    copy->mSettings = mSettings;
    return copy;
}

IActionRef VideoClip::CreateSetPosterFrameAction(const Time& inTime)
{
    return CreateAction(SetPosterFrameAction{this, inTime});
}
IActionRef VideoClip::CreateSetFrameHoldAction(ORX::UInt32 inCode)
{
    return CreateAction(SetSettingAction<ORX::UInt32>{this, &Settings::frameHold, inCode});
}
IActionRef VideoClip::CreateSetHoldFiltersAction(bool inIsOn)
{
    return CreateAction(SetSettingAction<bool>{this, &Settings::holdFilters, inIsOn});
}
IActionRef VideoClip::CreateSetDeinterlaceOnHoldAction(bool inIsOn)
{
    return CreateAction(SetSettingAction<bool>{this, &Settings::deinterlaceOnHold, inIsOn});
}
IActionRef VideoClip::CreateSetReverseFieldDominanceAction(bool inIsOn)
{
    return CreateAction(SetSettingAction<bool>{this, &Settings::reverseFieldDominance, inIsOn});
}
IActionRef VideoClip::CreateSetFieldProcessingAction(ORX::UInt32 inCode)
{
    return CreateAction(SetSettingAction<ORX::UInt32>{this, &Settings::fieldProcessing, inCode});
}
IActionRef VideoClip::CreateSetFrameBlendAction(bool inIsOn)
{
    return CreateAction(SetSettingAction<bool>{this, &Settings::frameBlend, inIsOn});
}
IActionRef VideoClip::CreateSetScaleToFrameSizeAction(bool inIsOn)
{
    return CreateAction(SetSettingAction<bool>{this, &Settings::scaleToFrameSize, inIsOn});
}

// It is shown in the bin and not played, so the cut list stays.
void VideoClip::SetNativePosterFrame(const Time& inTime)
{
    mSettings.posterFrame = inTime;
    SendMessage(VideoClipPosterFrameChangedMessage(this));
}

void VideoClip::OffsetMarks(const Time& inNativeOffset)
{
    Clip::OffsetMarks(inNativeOffset);
    mSettings.posterFrame = std::max(mSettings.posterFrame + inNativeOffset, kelmediatypes::kTime_Zero);
}

void VideoClip::NotifyClipChanged()
{
    Clip::NotifyClipChanged();
    InvalidateAll();
}

void VideoClip::DropCaches()
{
    MF::IRenderableCutlistRef dropped;
    const std::lock_guard lock(mCutlistLock);
    std::swap(mCutlist, dropped);
    ++mChangeCount;
}

MF::IRenderableCutlistRef VideoClip::GetRenderableCutlist(bool inCreate)
{
    std::unique_lock cutlistLock(mCutlistLock);
    if (mCutlist || !inCreate) return mCutlist;
    const ORX::UInt32 changeCount = mChangeCount;
    cutlistLock.unlock();

    MF::IRenderableCutlistRef cutlist;
    if (const MF::IRenderableCutlistFactoryRef factory = MF::GetCutlistFactory()) {
        const ORX::CriticalSectionLock lock(GetBackendLock());
        factory->CreateClipCutlist(GetSelfReference(), cutlist);
    }

    // After an edit in between it is good for this caller alone.
    const std::lock_guard lock(mCutlistLock);
    if (!mCutlist && mChangeCount == changeCount) mCutlist = cutlist;
    return cutlist;
}

// Previews belong to sequences.
MF::IRenderableCutlistRef VideoClip::GetRenderableCutlistWithPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}
MF::IRenderableCutlistRef VideoClip::GetRenderableCutlistWithMatchingPreviews(bool inCreate)
{
    return GetRenderableCutlist(inCreate);
}

void VideoClip::Serialize(Archive& ar)
{
    Clip::SerializePart(ar);
    ar.Value("PosterFrame", mSettings.posterFrame);
    ar.Value("FrameHold", mSettings.frameHold);
    ar.Value("HoldFilters", mSettings.holdFilters);
    ar.Value("DeinterlaceOnHold", mSettings.deinterlaceOnHold);
    ar.Value("ReverseFieldDominance", mSettings.reverseFieldDominance);
    ar.Value("FieldProcessing", mSettings.fieldProcessing);
    ar.Value("FrameBlend", mSettings.frameBlend);
    ar.Value("ScaleToFrameSize", mSettings.scaleToFrameSize);
}

} // namespace BE
