#include <algorithm>

#include "BE/Clip/ClipMessages.h"
#include "BE/Clip/IClipLoggingInfo.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Core/BackendLock.h"
#include "BE/Sequence/ISequence.h"
#include "Clip/AudioClip.h"
#include "Clip/ClipSources.h"
#include "Clip/MasterClip.h"
#include "Clip/SoundSources.h"
#include "Clip/SourceChange.h"
#include "Clip/VideoClip.h"
#include "Content/Content.h"
#include "Content/Nesting.h"
#include "Core/AnsweredEdit.h"
#include "Core/MessagePool.h"
#include "Media/IMediaPrivate.h"
#include "Media/MediaRates.h"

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

// Sound that comes after its pictures, or they after it, plays the same piece and is marked as they are, wherever the
// history leads.
void MasterClip::JoinClipAction::Do() const
{
    const ClipRef clip(mNewClip), old(mOldClip);
    TickTime start = kTime_Invalid, end = kTime_Invalid;
    old->GetContent()->GetBoundaries(start, end);
    ContentRef(clip->GetContent())->ApplyBoundaries(start, end, false);
    if (const double speed = old->GetPlaybackSpeed(); speed != clip->GetPlaybackSpeed()) clip->SetPlaybackSpeed(speed);
    clip->SetPlayBackwards(old->GetPlayBackwards());
    clip->SetNativeOutPointQuietly(old->IsOutPointSet() ? old->GetNativeOutPoint() : kTime_Invalid);
    clip->SetNativeInPoint(old->IsInPointSet() ? old->GetNativeInPoint() : kTime_Invalid);
}

// The clips of a master clip go on with the new media, and their cuts with them. New media get new clips; clips that
// are left without one go, and the first of their kind takes over their cuts:
//
//     | V: a | A1: a | A2: b |  ->  | V: c | A1: c |          V, A1 and their cuts play c, and so do the cuts of A2
//
// Making one asks all that there is to ask and changes nothing, so whatever is wrong with the media shows before the
// master clip is touched.
class MasterClip::MediaReplacement {
public:
    MediaReplacement(MasterClip& ioMaster, const std::vector<IMediaRef>& inMedia, const FrameRate& inVideoFrameRate,
                     const FrameRate& inAudioFrameRate, bool inPreserveTimecode)
        : mMaster(ioMaster), mMedia(inMedia), mVideoFrameRate(inVideoFrameRate), mOldClips(ioMaster.mClips),
          mStillDuration(GetDefaultStillDuration(inVideoFrameRate))
    {
        SurveyOldClips();
        PlanVideoClip();
        for (const IMediaRef& media : inMedia)
            if (media->HasStreams(kMediaType_Audio)) PlanAudioClip(media, inAudioFrameRate);
        if (mFirstMedia && !mFirstMedia->IsInfinite()) {
            mNew.start = mFirstMedia->GetStart();
            mNew.pictures = GetFirstStream()->GetDuration();
        }
        mKeepsTimecode = inPreserveTimecode && mFirstMedia && HoldsTheOldMedia();
    }

    IUndoableRef Apply(kelmediatypes::TimeDisplay inTimeDisplay)
    {
        const IClipLoggingInfoRef log = mMaster.GetLoggingInfo();
        if (mFirstMedia) UpdateLoggingInfo(*log, inTimeDisplay);
        mMaster.mLoggingInfo = log;
        const bool hadSound = mMaster.ContainsMedia(kMediaType_Audio);
        const SoundSources oldSound = hadSound ? mMaster.ListSound() : mMaster.ListSoundOfCuts();
        const TransactionRef steps = ORX::NewInstance<Transaction>();
        SourceChange change;
        JoinNewClips(*steps, change);
        std::vector<IClipRef> clips;
        for (const PlannedClip& planned : mPlan) {
            PlayNewMedia(change, planned);
            clips.push_back(planned.clip);
        }
        steps->AddAction(ExchangeClipsAction{&mMaster, clips});
        for (const IClipRef& cut : mMaster.FindChildClips()) TakeAlong(*steps, change, cut);
        {
            const AnsweredEdit answered(steps);
            mMaster.FollowNewMedia(oldSound);
        }
        mMaster.SendMessage(MasterClipClipChangedMessage(&mMaster));
        return change.MakeAtOnce(steps->GetUndoables());
    }

private:
    struct Footage {
        TickTime start;    // as its file tells it
        TickTime piece;    // where the part of it begins that is played
        TickTime length;   // of the longest stream that has an end
        TickTime pictures; // their length, or that of the first sound if there are none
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
        for (const IClipRef& clip : mOldClips) {
            mOld.length = std::max(mOld.length, clip->GetContent()->GetCurrentDuration());
            mOld.isStill |= IsStillContent(clip->GetContent());
        }
        const bool hasVideo = mMaster.ContainsMedia(kMediaType_Video);
        const IContentRef content = mMaster.GetContent(hasVideo ? kMediaType_Video : kMediaType_Audio, 0);
        if (!IMediaContentRef(content)) return;
        mOld.start = content->GetMediaStart();
        mOld.piece = GetStartOfPiece(*content);
        mOld.pictures = content->GetCurrentDuration();
    }

    static bool IsStill(const IMediaRef& inMedia, const Deprecated::IMediaStreamRef& inStream)
    {
        const Deprecated::IVideoStreamRef pictures(inStream);
        return inMedia->IsInfinite() &&
               (inStream->GetDuration() == kInfiniteMediaDuration || (pictures && pictures->IsStill()));
    }

    void SurveyNewStream(const IMediaRef& inMedia, const Deprecated::IMediaStreamRef& inStream)
    {
        if (!mFirstMedia) mFirstMedia = inMedia;
        const TickTime duration = inStream->GetDuration();
        if (!inMedia->IsInfinite() && duration != kInfiniteMediaDuration) mNew.length = std::max(mNew.length, duration);
        mNew.isStill |= IsStill(inMedia, inStream);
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
            const Deprecated::IMediaStreamRef stream = media->GetStream(kMediaType_Video);
            if (!stream) continue;
            SurveyNewStream(media, stream);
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
        const Deprecated::IMediaStreamRef stream = inMedia->GetStream(kMediaType_Audio);
        SurveyNewStream(inMedia, stream);
        const bool isStill = IsStill(inMedia, stream);
        if (const ClipRef clip = TakeOldClip(kMediaType_Audio, [](const IClip&) { return true; })) {
            KEL_REQUIRE(clip->GetContent()->GetContentType() != kContentType_Sequence);
            const bool getsStillDuration = isStill && !clip->GetContent()->IsInfinite();
            return mPlan.push_back({clip, inMedia, stream->GetDuration(), getsStillDuration});
        }
        const IAudioRenderableRef content(CreateAudioContent(inMedia));
        mPlan.push_back({AudioClip::Create(content, inFrameRate), nullptr, {}, isStill});
    }

    void UpdateLoggingInfo(IClipLoggingInfo& ioLog, kelmediatypes::TimeDisplay inTimeDisplay) const
    {
        const bool hasVideo = mFirstMedia->HasStreams(kMediaType_Video);
        const bool hasSound =
            std::ranges::any_of(mMedia, [](const IMediaRef& each) { return each->HasStreams(kMediaType_Audio); });
        FrameRate rate = mVideoFrameRate;
        if (hasVideo)
            rate = GetVideoStream(mFirstMedia)->GetFrameRate();
        else if (mMedia.front()->HasStreams(kMediaType_Audio))
            rate = GetAudioStream(mMedia.front())->GetFrameRate();

        // First: it refuses what is no timecode.
        const bool isDropFrame = IsDropFrame(mFirstMedia).value_or(false);
        ioLog.SetTimecodeFormat(FindTimeDisplay(rate, isDropFrame).value_or(inTimeDisplay));
        ioLog.SetMediaFrameRate(rate);
        ioLog.SetCaptureMode(GetCaptureMode(hasVideo, hasSound));
        ioLog.SetClipName(mFirstMedia->GetTitle());
        ioLog.SetTapeName(mFirstMedia->GetTapeName());
        ioLog.SetLogNote(mFirstMedia->GetLogComment());
        if (mFirstMedia->IsInfinite()) return;
        ioLog.SetMediaInPoint(mNew.start);
        ioLog.SetMediaOutPoint(mNew.start + mFirstMedia->GetDuration());
    }

    Deprecated::IMediaStreamRef GetFirstStream() const
    {
        return mFirstMedia->GetStream(mFirstMedia->HasStreams(kMediaType_Video) ? kMediaType_Video : kMediaType_Audio);
    }

    // By its timecode old footage is found again in new footage that holds all of it, or all of its pictures, for a
    // recorder may have run on. Up to a frame: the sound of each file ends elsewhere in the last one.
    bool HoldsTheOldMedia() const
    {
        const IMediaStreamPrivateRef stream(GetFirstStream());
        const TickTime start = stream->ToPlayedTime(mOld.start - mNew.start) + mOld.piece;
        const TickTime room = TickTime(1, mVideoFrameRate) - start;
        return start >= kTime_Zero && (mOld.length <= mNew.length + room || mOld.pictures <= mNew.pictures + room);
    }

    // The starts are told at the rate of the file, and the user may have its pictures or its sound played at another.
    // Sound that has lost its clock, and so begins at zero, or is not met by it, goes along with the pictures.
    TickTime GetOffset(const Content& inOldContent, const IMediaRef& inNewMedia) const
    {
        if (!mKeepsTimecode) return kTime_Zero;
        const Deprecated::IMediaStreamRef stream = inNewMedia->GetStream(inOldContent.GetMediaType());
        const IMediaStreamPrivateRef played(stream);
        const TickTime oldStart = inOldContent.GetMediaStart(), newStart = inNewMedia->GetStart();
        const TickTime offset = played->ToPlayedTime(oldStart - newStart);
        const TickTime start = offset + GetStartOfPiece(inOldContent), end = start + inOldContent.GetCurrentDuration();
        const bool hasClock = newStart != kTime_Zero || oldStart == kTime_Zero;
        const bool hasMet = start < stream->GetDuration() && end > kTime_Zero;
        return hasClock && hasMet ? offset : played->ToPlayedTime(mOld.start - mNew.start);
    }

    void PlayNewMedia(SourceChange& ioChange, const PlannedClip& inPlanned) const
    {
        const auto& [clip, media, duration, getsStillDuration] = inPlanned;
        if (getsStillDuration) {
            clip->SetNativeOutPointQuietly(mStillDuration);
            clip->SetNativeInPoint(kTime_Zero);
        }
        if (media) {
            const ContentRef content(clip->GetContent());
            AddFootage(ioChange, clip, GetOffset(*content, media), duration);
            content->Retarget(media);
        }
        if (const AudioClipRef audio{clip}) audio->ResetSecondaryContents();
    }

    // First they are as an old clip was, and then they move along with it.
    void JoinNewClips(ITransaction& ioSteps, SourceChange& ioChange) const
    {
        const auto old = std::ranges::find_if(mPlan, [](const PlannedClip& each) { return bool(each.media); });
        if (old == mPlan.end()) return;
        const TickTime offset = GetOffset(*ContentRef(old->clip->GetContent()), old->media);
        for (const PlannedClip& planned : mPlan) {
            if (planned.media || planned.getsStillDuration) continue;
            ioSteps.AddAction(JoinClipAction{planned.clip, old->clip});
            AddFootage(ioChange, planned.clip, offset, {});
        }
    }

    void AddFootage(SourceChange& ioChange, const ClipRef& inClip, const TickTime& inOffset,
                    const std::optional<TickTime>& inLength) const
    {
        ioChange.AddSource({.old = ContentRef(inClip->GetContent()),
                            .offset = inOffset,
                            .length = inLength,
                            .markEnd = mNew.length > kTime_Zero ? mNew.length : kelmediatypes::kTime_Max});
        ioChange.AddFootage(inClip);
    }

    // A cut plays the very content of a clip, and so has the new media already, unless that clip is gone.
    void TakeAlong(ITransaction& ioSteps, SourceChange& ioChange, const IClipRef& inCut) const
    {
        const ContentRef content(inCut->GetContent()), heir(mMaster.GetContent(inCut->GetMediaType(), 0));
        const bool isTakenOver = heir && std::ranges::count(mMaster.mClips, content, &IClip::GetContent) == 0;
        if (isTakenOver)
            ioChange.AddSource({.old = content, .now = heir, .offset = GetOffset(*content, GetMediaOf(heir))});
        ioChange.AddCut(inCut, GetOffsetForStill(*inCut));
        if (isTakenOver) ioSteps.AddAction(ClipRef(inCut)->CreateReplaceContentAction(heir));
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
    bool mKeepsTimecode = false;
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
        return MediaReplacement(*this, inMedia, inVideoFrameRate, inAudioFrameRate, inPreserveTimecode)
            .Apply(inTimeDisplay);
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
