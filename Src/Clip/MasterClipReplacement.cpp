#include <algorithm>

#include "BE/Clip/ClipMessages.h"
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Sequence/ISequence.h"
#include "Clip/AudioClip.h"
#include "Clip/ChannelGroups.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/SourceChange.h"
#include "Clip/VideoClip.h"
#include "Content/Content.h"
#include "Content/Nesting.h"
#include "Core/AnsweredEdit.h"
#include "Core/MessagePool.h"
#include "Media/IMediaPrivate.h"

namespace BE {

using Deprecated::IMediaRef;
using kelmediatypes::FrameRate, kelmediatypes::TickTime;
using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Zero;

// The two lists trade places, so that each older edit finds the one that it left.
struct MasterClip::ExchangeClipsAction {
    MasterClipRef mMasterClip;
    std::vector<IClipRef> mOtherClips;

    void Do()
    {
        std::vector<IClipRef>& clips = mMasterClip->mClips;
        clips.swap(mOtherClips);
        AddChildNodes(*mMasterClip, clips.begin(), clips.end());
        for (const IClipRef& other : mOtherClips)
            if (std::ranges::count(clips, other) == 0) mMasterClip->RemoveChild(INodePrivateRef(other));
    }
    void Undo() { Do(); }
};

// Making one asks all that there is to ask and changes nothing, so whatever is wrong with the media shows before the
// master clip is touched.
class MasterClip::MediaReplacement {
public:
    MediaReplacement(MasterClip& ioMaster, const std::vector<IMediaRef>& inMedia, const FrameRate& inVideoFrameRate,
                     const FrameRate& inAudioFrameRate)
        : mMaster(ioMaster), mMedia(inMedia), mVideoFrameRate(inVideoFrameRate), mOldClips(ioMaster.mClips),
          mStillDuration(GetDefaultStillDuration(inVideoFrameRate))
    {
        SurveyOldClips();
        PlanVideoClip();
        for (const IMediaRef& media : inMedia)
            if (media->HasStreams(kMediaType_Audio)) PlanAudioClip(media, inAudioFrameRate);
    }

    IUndoableRef Apply(kelmediatypes::TimeDisplay inTimeDisplay, bool inPreserveTimecode)
    {
        if (mFirstMedia) UpdateLoggingInfo(*mMaster.mLoggingInfo, inTimeDisplay);
        const bool hadSound = mMaster.ContainsMedia(kMediaType_Audio);
        const SoundSources oldSound = hadSound ? mMaster.ListSound() : mMaster.ListSoundOfCuts();
        const TransactionRef steps = ORX::NewInstance<Transaction>();
        SourceChange change = ExchangeClips(*steps, inPreserveTimecode && HoldsTheOldMedia());
        {
            const AnsweredEdit answered(steps);
            mMaster.FollowNewMedia(oldSound);
        }
        mMaster.SendMessage(MasterClipClipChangedMessage(&mMaster));
        return change.MakeAtOnce(steps->GetUndoables());
    }

private:
    struct Footage {
        TickTime start, length; // of the longest stream that has an end
        bool isStill = false;
    };
    struct PlannedClip {
        ClipRef clip;
        IMediaRef media; // empty when the clip is new and plays it already
        TickTime duration;
        bool getsStillDuration;
    };

    void SurveyOldClips()
    {
        bool hasStart = false;
        for (const IClipRef& clip : mOldClips) {
            const IContentRef content = clip->GetContent();
            mOld.length = std::max(mOld.length, content->GetCurrentDuration());
            mOld.isStill |= IsStillContent(content);
            if (const IMediaContentRef piece{content}; piece && !std::exchange(hasStart, true))
                mOld.start = piece->GetSourceStart();
        }
    }

    // Answers whether the stream is a still.
    bool NoteStream(const IMediaRef& inMedia, const TickTime& inDuration, bool inIsStillStream)
    {
        if (!mFirstMedia) mFirstMedia = inMedia;
        const bool hasNoLength = inDuration == kInfiniteMediaDuration;
        if (!inMedia->IsInfinite() && !hasNoLength) mNew.length = std::max(mNew.length, inDuration);
        const bool isStill = inMedia->IsInfinite() && (inIsStillStream || hasNoLength);
        mNew.isStill |= isStill;
        return isStill;
    }

    template <class Predicate> ClipRef TakeOldClip(const MediaType& inType, Predicate inFits)
    {
        const auto found = std::find_if(mOldClips.begin(), mOldClips.end(), [&](const IClipRef& inClip) {
            return inClip->GetMediaType() == inType && inFits(*inClip);
        });
        if (found == mOldClips.end()) return {};
        const ClipRef clip(*found);
        mOldClips.erase(found);
        return clip;
    }

    // The old video clip stays for the media with its stream number; else the first media gets a new one.
    void PlanVideoClip()
    {
        for (const IMediaRef& media : mMedia) {
            if (!media->HasStreams(kMediaType_Video)) continue;
            const Deprecated::IVideoStreamRef stream = GetVideoStream(media);
            NoteStream(media, stream->GetDuration(), stream->IsStill());
            const ClipRef clip = TakeOldClip(kMediaType_Video, [&](const IClip& inClip) {
                return GetMediaOf(inClip.GetContent())->GetStreamNumber() == media->GetStreamNumber();
            });
            if (clip) return mPlan.push_back({clip, media, stream->GetDuration(), false});
        }
        if (!mFirstMedia) return;
        const IContentRef content = CreateVideoContent(mFirstMedia);
        const bool isStill = GetVideoStream(mFirstMedia)->IsStill() || IsStillContent(content);
        mPlan.push_back({VideoClip::Create(IVideoSegmentsRef(content), mVideoFrameRate), nullptr, {}, isStill});
    }

    // The old audio clips stay in their order, whatever streams they had.
    void PlanAudioClip(const IMediaRef& inMedia, const FrameRate& inFrameRate)
    {
        const TickTime duration = inMedia->GetStream(kMediaType_Audio)->GetDuration();
        const bool isStill = NoteStream(inMedia, duration, false);
        mHasSound = true;
        if (const ClipRef clip = TakeOldClip(kMediaType_Audio, [](const IClip&) { return true; })) {
            KEL_REQUIRE(clip->GetContent()->GetContentType() != kContentType_Sequence);
            return mPlan.push_back({clip, inMedia, duration, isStill && !clip->GetContent()->IsInfinite()});
        }
        const IAudioRenderableRef content(CreateAudioContent(inMedia));
        mPlan.push_back({AudioClip::Create(content, inFrameRate), nullptr, {}, isStill});
    }

    void UpdateLoggingInfo(IClipLoggingInfo& ioLog, kelmediatypes::TimeDisplay inTimeDisplay)
    {
        const bool hasVideo = mFirstMedia->HasStreams(kMediaType_Video);
        FrameRate rate = mVideoFrameRate;
        if (hasVideo)
            rate = GetVideoStream(mFirstMedia)->GetFrameRate();
        else if (mMedia.front()->HasStreams(kMediaType_Audio))
            rate = GetAudioStream(mMedia.front())->GetFrameRate();

        // First: it refuses what is no timecode.
        const bool isDropFrame = IsDropFrame(mFirstMedia).value_or(false);
        ioLog.SetTimecodeFormat(FrameRateToTimeDisplay(rate, isDropFrame).value_or(inTimeDisplay));
        ioLog.SetMediaFrameRate(rate);
        ioLog.SetCaptureMode(GetCaptureMode(hasVideo, mHasSound));
        ioLog.SetClipName(mFirstMedia->GetTitle());
        ioLog.SetTapeName(mFirstMedia->GetTapeName());
        ioLog.SetLogNote(mFirstMedia->GetLogComment());
        if (mFirstMedia->IsInfinite()) return;
        mNew.start = mFirstMedia->GetStart();
        ioLog.SetMediaInPoint(mNew.start);
        ioLog.SetMediaOutPoint(mNew.start + mFirstMedia->GetDuration());
    }

    // By its timecode old footage is found again in new footage that holds all of it, up to a frame: the sound of each
    // file ends elsewhere in the last one.
    bool HoldsTheOldMedia() const
    {
        const TickTime newEnd = mNew.start + mNew.length + TickTime(1, mVideoFrameRate);
        return mOld.start >= mNew.start && mOld.start + mOld.length <= newEnd;
    }

    // Child clips play the very contents of these clips, and so get the new media by themselves.
    SourceChange ExchangeClips(ITransaction& transaction, bool inKeepsTimecode)
    {
        const auto getOffset = [&](const ContentRef& inContent, const TickTime& inNewStart) {
            return inKeepsTimecode ? inContent->GetMediaStart() - inNewStart : kTime_Zero;
        };
        SourceChange change;
        for (const auto& [clip, media, duration, getsStillDuration] : mPlan) {
            if (getsStillDuration) {
                clip->SetNativeOutPointQuietly(mStillDuration);
                clip->SetNativeInPoint(kTime_Zero);
            }
            if (media) {
                const ContentRef content(clip->GetContent());
                change.AddSource({.old = content,
                                  .now = content,
                                  .offset = getOffset(content, media->GetStart()),
                                  .length = duration,
                                  .markEnd = mNew.length > kTime_Zero ? mNew.length : kelmediatypes::kTime_Max});
                change.AddFootage(clip);
                content->Retarget(media);
            }
            if (const AudioClipRef audio{clip}) audio->ResetSecondaryContents();
        }
        std::vector<IClipRef> clips;
        for (const PlannedClip& planned : mPlan) clips.push_back(planned.clip);
        transaction.AddAction(ExchangeClipsAction{&mMaster, clips});

        // The first clip of each kind takes over the cuts of those that are gone.
        for (const IClipRef& cut : mMaster.FindChildClips()) {
            const ContentRef content(cut->GetContent()), heir(mMaster.GetContent(cut->GetMediaType(), 0));
            const bool isTakenOver = heir && std::ranges::count(mMaster.mClips, content, &IClip::GetContent) == 0;
            if (isTakenOver)
                change.AddSource({.old = content, .now = heir, .offset = getOffset(content, heir->GetMediaStart())});
            change.AddCut(cut, GetOffsetForStill(*cut));
            if (isTakenOver) IClipPrivateRef(cut)->ReplaceContent(heir);
        }
        return change;
    }

    // A cut of a still has room before its head, and one of moving pictures begins with the first.
    std::optional<TickTime> GetOffsetForStill(const IClip& inCut) const
    {
        if (mOld.isStill == mNew.isStill) return {};
        return mOld.isStill ? SourceChange::kToFirstFrame
                            : TickTime(kStillChildClipOffset).AlignToFrame(inCut.GetFrameRate());
    }

    MasterClip& mMaster;
    const std::vector<IMediaRef>& mMedia;
    const FrameRate mVideoFrameRate;
    std::vector<IClipRef> mOldClips; // those that are not in the plan
    const TickTime mStillDuration;
    Footage mOld, mNew;
    IMediaRef mFirstMedia; // with video, if any has
    std::vector<PlannedClip> mPlan;
    bool mHasSound = false;
};

// In no bin it has no root, but its clips on the time lines have one.
INodePrivateRef MasterClip::FindNodeInDocument()
{
    if (!GetRoot())
        if (const auto clips = FindChildClipsInUse(); !clips.empty()) return INodePrivateRef(clips.front());
    return this;
}

void MasterClip::ReplaceMedia(const std::vector<IMediaRef>& inMedia, kelmediatypes::TimeDisplay inTimeDisplay,
                              const FrameRate& inVideoFrameRate, const FrameRate& inAudioFrameRate,
                              bool inPreserveTimecode)
{
    if (inMedia.empty()) return;
    const ORX::CriticalSectionLock lock(GetBackendLock());
    ChangeAtOnce(*FindNodeInDocument(), [&] {
        return MediaReplacement(*this, inMedia, inVideoFrameRate, inAudioFrameRate)
            .Apply(inTimeDisplay, inPreserveTimecode);
    });
    for (const IMediaRef& media : inMedia) IMediaPrivateRef(media)->StartAudioConform();
}

void MasterClip::RelinkClipSources(const ClipSourceMap& inSources, const Time& inMarkerOffset, const Time& inDuration,
                                   bool inKeepVideo, bool inKeepAudio)
{
    const ORX::CriticalSectionLock lock(GetBackendLock());
    const auto isKept = [&](const IClipRef& inClip) {
        return inClip->GetMediaType() == kMediaType_Video ? inKeepVideo : inKeepAudio;
    };
    const auto hasSource = [&](const IClipRef& inClip) {
        const auto source = inSources.find(inClip);
        return source != inSources.end() && (IMediaRef(source->second) || ISequenceRef(source->second));
    };
    for (const IClipRef& clip : mClips) KEL_REQUIRE_AS(!isKept(clip) || hasSource(clip), "sequence != 0");
    for (const IClipRef& cut : FindChildClips())
        for (const auto& [clip, source] : inSources) RequireNoRing(ISequenceRef(source), *ClipRef(cut));

    ChangeAtOnce(*FindNodeInDocument(), [&] {
        SourceChange change;
        const auto relink = [&](const ContentRef& inContent, const ORX::ORXUnknownRef& inSource, const Time& inOffset) {
            change.AddSource({.old = inContent,
                              .now = inContent,
                              .offset = inOffset,
                              .length = inDuration,
                              .piece = SourceChange::Boundaries(),
                              .markEnd = kTime_Zero});
            inContent->Retarget(inSource);
        };
        const std::vector<IClipRef> cuts = FindChildClips();
        for (const IClipRef& clip : GetClips(kMediaType_Any)) {
            if (!isKept(clip)) {
                RemoveClip(clip); // but its cuts still play its content
                continue;
            }
            const ContentRef content(clip->GetContent());
            const Time offset = inMarkerOffset - GetStartOfPiece(*content);
            relink(content, inSources.at(clip), offset);
            change.AddFootage(clip);
            // The cuts of a media play this very content, but each cut of a sequence has its own.
            for (const IClipRef& cut : cuts)
                if (cut->GetMediaType() == clip->GetMediaType() && GetSequenceOf(cut->GetContent()))
                    relink(ContentRef(cut->GetContent()), inSources.at(clip), offset);
        }
        for (const IClipRef& cut : cuts) change.AddCut(cut);
        return change.MakeAtOnce();
    });
    for (const auto& [clip, source] : inSources)
        if (const IMediaPrivateRef media{source}) media->StartAudioConform();
}

} // namespace BE
