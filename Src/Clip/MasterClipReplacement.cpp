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
#include "Core/MessagePool.h"

namespace BE {

using Deprecated::IMediaRef;
using kelmediatypes::FrameRate, kelmediatypes::TickTime;
using kelmediatypes::kTime_Invalid, kelmediatypes::kTime_Zero;

namespace {

void Retarget(const IContentRef& inContent, const ORX::ORXUnknownRef& inSource, const TickTime& inDuration)
{
    const IContentPrivateRef content(inContent);
    content->Retarget(inSource);
    content->SetOriginalDuration(inDuration);
}

// What a content played before. An older entry of the history may change which piece of it that was.
struct OldSource {
    TickTime duration;
    TickTime start; // of the whole, as the operation counts it

    static OldSource Of(const IContentRef& inContent, const TickTime& inStart)
    {
        const ContentRef content(inContent);
        return {content->HasBoundaries() ? content->GetOriginalDuration() : content->GetDuration(), inStart};
    }
    TickTime GetDurationOf(const IContent& inPiece) const
    {
        return inPiece.HasBoundaries() ? inPiece.GetDuration() : duration;
    }
};

TickTime GetStartBoundary(const IContent& inContent)
{
    TickTime start, end;
    inContent.GetBoundaries(start, end);
    return start;
}

} // namespace

// Making one asks all that there is to ask and changes nothing, so whatever is wrong with the media shows before the
// master clip is touched.
class MasterClip::MediaReplacement {
public:
    MediaReplacement(MasterClip& ioMaster, const std::vector<IMediaRef>& inMedia, const FrameRate& inVideoFrameRate,
                     const FrameRate& inAudioFrameRate)
        : mMaster(ioMaster), mMedia(inMedia), mVideoFrameRate(inVideoFrameRate), mOldClips(ioMaster.mClips),
          mOldVideo(GetRange(kMediaType_Video)), mOldAudio(GetRange(kMediaType_Audio)),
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
        ExchangeClips();
        UpdateChannelGroups();
        ClearPointsBehindTheEnd();
        mMaster.SendMessage(MasterClipClipChangedMessage(&mMaster));
        return FollowTheFrames(inPreserveTimecode);
    }

private:
    struct Range {
        TickTime in, out;
    };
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

    Range GetRange(const MediaType& inType) const
    {
        return {mMaster.GetMinInPoint(inType), mMaster.GetMaxOutPoint(inType)};
    }

    void SurveyOldClips()
    {
        for (const IClipRef& clip : mOldClips) {
            mOld.length = std::max(mOld.length, clip->GetNativeSourceDuration());
            mOld.isStill |= IsStillContent(clip->GetContent());
            const IContentRef content = clip->GetContent();
            if (const IMediaContentRef piece{content}; piece && mOldSources.empty())
                mOld.start = piece->GetSourceStart();
            mOldSources[content] = OldSource::Of(content, content->GetMediaStart());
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
        mSpeed = clip->GetPlaybackSpeed();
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
        mLayouts.push_back(GetAudioStream(inMedia)->GetChannelType());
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
        ioLog.SetCaptureMode(GetCaptureMode(hasVideo, !mLayouts.empty()));
        ioLog.SetClipName(mFirstMedia->GetTitle());
        ioLog.SetTapeName(mFirstMedia->GetTapeName());
        ioLog.SetLogNote(mFirstMedia->GetLogComment());
        if (mFirstMedia->IsInfinite()) return;
        mNew.start = mFirstMedia->GetStart();
        ioLog.SetMediaInPoint(mNew.start);
        ioLog.SetMediaOutPoint(mNew.start + mFirstMedia->GetDuration());
    }

    // Child clips play the very contents of these clips, and so follow by themselves.
    void ExchangeClips()
    {
        for (const auto& [clip, media, duration, getsStillDuration] : mPlan) {
            if (media) Retarget(clip->GetContent(), media, duration);
            if (const AudioClipRef audio{clip}) audio->ResetSecondaryContents();
            if (getsStillDuration) {
                clip->SetNativeInPoint(kTime_Zero);
                clip->SetNativeOutPointQuietly(mStillDuration);
            }
            clip->RebuildTimeTransform();
            if (media && VideoClipRef(clip)) clip->NotifyClipChanged();
        }
        mMaster.mClips.clear();
        for (const PlannedClip& planned : mPlan) mMaster.AddClip(planned.clip);
        RemoveChildNodes(mMaster, mOldClips.begin(), mOldClips.end());

        // A new clip takes over the cuts of the old one.
        const IContentRef pictures = mMaster.GetContent(kMediaType_Video, 0);
        for (const IClipRef& cut : mMaster.FindChildClips()) {
            if (!pictures || !VideoClipRef(cut) || cut->GetContent() == pictures) continue;
            mOldSources[pictures] = {cut->GetNativeSourceDuration(), cut->GetContent()->GetMediaStart()};
            IClipPrivateRef(cut)->ReplaceContent(pictures);
        }
    }

    // What the user assigned survives where the layout does.
    void UpdateChannelGroups()
    {
        const ClipChannelGroups oldGroups = mMaster.mChannelGroups;
        const std::vector<SourceChannelMapping> mappings = ListSourceChannels(mLayouts);
        mMaster.SetInitialSourceChannelMappings(mappings, false);
        if (mappings.empty() || oldGroups.empty()) return;

        ClipChannelGroups& groups = mMaster.mChannelGroups;
        if (groups.size() != oldGroups.size() || groups[0].mChannelType != oldGroups[0].mChannelType) {
            for (const IClipRef& clip : mMaster.FindChildClips())
                if (const AudioClipRef audio{clip}) RepairChannels(*audio);
            return;
        }
        for (std::size_t group = 0; group < groups.size(); ++group) {
            const std::vector<ClipChannel>& oldChannels = oldGroups[group].mChannels;
            std::vector<ClipChannel>& channels = groups[group].mChannels;
            for (std::size_t i = 0; i < std::min(channels.size(), oldChannels.size()); ++i)
                if (oldChannels[i].mSourceClipIndex == kNoSourceClip || mMaster.HasSourceChannel(oldChannels[i]))
                    channels[i] = oldChannels[i];
        }
    }

    void RepairChannels(AudioClip& ioChild) const
    {
        const std::vector<IClipRef> sources = mMaster.GetClips(kMediaType_Audio);
        const auto exists = [&](const ChannelSource& inSource) {
            return std::ranges::any_of(sources, [&](const IClipRef& inClip) {
                return inClip->GetContent() == inSource.content &&
                       inSource.channelIndex < AudioClipRef(inClip)->GetChannelCount();
            });
        };
        if (ioChild.GetSecondaryIndex() >= mMaster.mChannelGroups.size()) ioChild.SetSecondaryIndex(0);
        for (ORX::UInt64 channel = 0; channel < ioChild.GetChannelCount(); ++channel) {
            const ChannelSource source = ioChild.GetChannelSource(channel), plain{sources[0]->GetContent(), channel};
            if (!source.content && exists(plain))
                ioChild.AssignSecondaryContent(plain.content, channel, channel);
            else if (source.content && !exists(source))
                ioChild.AssignSecondaryContent(nullptr, kNoSourceChannel, channel);
        }
    }

    void ClearPointsBehindTheEnd() const
    {
        if (mNew.length == kelmediatypes::kTime_Max || mNew.length <= kTime_Zero) return;
        const TickTime limit = mNew.length / mSpeed;
        for (const PlannedClip& planned : mPlan) {
            Clip& clip = *planned.clip;
            const Range& old = clip.GetMediaType() == kMediaType_Video ? mOldVideo : mOldAudio;
            if (old.in >= limit) clip.SetNativeInPoint(kTime_Invalid);
            clip.SetNativeOutPoint(clip.IsOutPointSet() && old.out <= limit ? clip.GetNativeOutPoint() : kTime_Invalid);
        }
    }

    // By its timecode old footage is found again in new footage that holds all of it, up to a frame: the sound of each
    // file ends elsewhere in the last one.
    IUndoableRef FollowTheFrames(bool inPreserveTimecode) const
    {
        const TickTime newEnd = mNew.start + mNew.length + TickTime(1, mVideoFrameRate);
        const bool isFound = inPreserveTimecode && mOld.start >= mNew.start && mOld.start + mOld.length <= newEnd;
        return MoveCuts([=, master = MasterClipRef(&mMaster), sources = mOldSources, wasStill = mOld.isStill,
                         isStill = mNew.isStill] {
            const auto getOffset = [&](const IContentRef& content) {
                return isFound ? sources.at(content).start - content->GetMediaStart() : kTime_Zero;
            };
            std::vector<SourceChange> changes;
            for (const IClipRef& clip : master->GetClips(kMediaType_Any))
                if (const IContentRef content = clip->GetContent(); sources.contains(content))
                    changes.emplace_back(clip, kTime_Zero).MoveMarks(getOffset(content));
            for (const IClipRef& cut : master->FindChildClips()) {
                const IContentRef content = cut->GetContent();
                if (!sources.contains(content)) continue; // it goes on playing a media that has been dropped
                SourceChange& change = changes.emplace_back(cut, sources.at(content).GetDurationOf(*content));
                if (wasStill && !isStill)
                    change.MoveCut(-change.GetStart());
                else if (isStill && !wasStill)
                    change.MoveCut(TickTime(kStillChildClipOffset).AlignToFrame(cut->GetFrameRate()));
                else
                    change.MoveCut(content->HasBoundaries() ? kTime_Zero : getOffset(content));
            }
            return changes;
        });
    }

    MasterClip& mMaster;
    const std::vector<IMediaRef>& mMedia;
    const FrameRate mVideoFrameRate;
    std::vector<IClipRef> mOldClips; // those that are not in the plan
    const Range mOldVideo, mOldAudio;
    const TickTime mStillDuration;
    std::map<IContentRef, OldSource> mOldSources;
    Footage mOld, mNew;
    IMediaRef mFirstMedia; // with video, if any has
    double mSpeed = 1.0;   // of the last clip that stays
    std::vector<PlannedClip> mPlan;
    std::vector<MF::AudioChannelType> mLayouts;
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
    ChangeAtOnce(*FindNodeInDocument(), [&] {
        return MediaReplacement(*this, inMedia, inVideoFrameRate, inAudioFrameRate)
            .Apply(inTimeDisplay, inPreserveTimecode);
    });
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
        std::map<IContentRef, OldSource> sources;
        for (const IClipRef& each : GetClips(kMediaType_Any)) {
            const IContentRef content = each->GetContent();
            if (!isKept(each)) {
                std::erase(mClips, each); // but its cuts still play its content
                RemoveChild(INodePrivateRef(each));
                continue;
            }
            sources.emplace(content, OldSource::Of(content, inMarkerOffset - GetStartBoundary(*content)));
            Retarget(content, inSources.at(each), inDuration);
        }
        return MoveCuts([=, master = MasterClipRef(this)] {
            std::map<IContentRef, OldSource> pieces;
            std::vector<SourceChange> changes;
            for (const IClipRef& clip : master->GetClips(kMediaType_Any)) {
                const IContentRef content = clip->GetContent();
                const auto source = sources.find(content);
                if (source == sources.end()) continue;
                const TickTime offset = source->second.start + GetStartBoundary(*content);
                pieces[content] = {source->second.GetDurationOf(*content), offset};
                changes.emplace_back(clip, kTime_Zero).MoveMarksAndClearRange(offset);
            }
            for (const IClipRef& cut : master->FindChildClips()) {
                // The cuts of a media play the very contents of the master clip, but each cut of a sequence has its
                // own.
                const IContentRef own = cut->GetContent();
                const bool isNest = own->GetContentType() == kContentType_Sequence;
                const IContentRef content = isNest ? master->GetContent(own->GetMediaType(), 0) : own;
                const auto piece = pieces.find(content);
                if (piece == pieces.end()) continue;
                if (isNest) {
                    Retarget(own, GetSourceOf(content), inDuration);
                    ContentRef(own)->ApplyBoundaries(kTime_Invalid, kTime_Invalid, false);
                }
                changes.emplace_back(cut, piece->second.duration).MoveCut(piece->second.start);
            }
            return changes;
        });
    });
}

} // namespace BE
