#include "Gaps.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <set>

#include "BE/Clip/IVideoClip.h"
#include "BE/Component/AutomationMode.h"
#include "BE/Component/IAudioFilterComponent.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "Clips.h"
#include "Effects.h"
#include "MediaList.h"
#include "Mixer.h"
#include "SourceTime.h"
#include "Subtitles.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace {

// Plays a film picture by picture, and follows each clip down to its files. So it tells only of what is seen or heard,
// and when.
class GapFinder {
public:
    void Play(const ISequenceRef& inFilm)
    {
        mPicture = TickTime(1, inFilm->GetVideoFrameRate());
        const TickTime end = GetEndOf(inFilm, kMediaType_Video), endOfSound = GetEndOf(inFilm, kMediaType_Audio);
        for (; mTime < end || mTime + mPicture <= endOfSound; mTime += mPicture) {
            const bool isFilled = LookAt(inFilm, kMediaType_Video, mTime);
            LookAt(inFilm, kMediaType_Audio, mTime);
            if (end == kTime_Zero) continue; // sound without pictures
            if (mTime >= end) Tell(gaps.doubtful, u"Sound after the last picture");
            if (mTime < end && !isFilled) Tell(gaps.doubtful, u"Black, or a title on black");
        }
    }

    Gaps gaps;

private:
    void Tell(std::vector<Gap>& ioGaps, const UTF16String& inWhat, const TickTime& inSource = {}) const
    {
        for (Gap& gap : ioGaps | std::views::reverse)
            if (gap.what == inWhat && gap.end >= mTime) {
                gap.end = mTime + mPicture;
                return;
            }
        ioGaps.push_back({inWhat, mTime, mTime + mPicture, inSource});
    }

    // Answers whether footage fills the picture.
    bool LookAt(const ISequenceRef& inScene, const Guid& inMediaType, const TickTime& inTime,
                const std::optional<ORX::UInt64>& inCamera = {})
    {
        if (!inCamera && mSeen.insert(inScene.Get()).second) LookAtTracks(inScene);
        bool isFilled = false;
        for (const IClipTrackRef& track : inScene->GetTrackGroup(inMediaType)->CopyClipTracks()) {
            if (ITrackRef(track)->IsMuted() || (inCamera && *inCamera != ITrackRef(track)->GetIndex())) continue;
            const ITransitionTrackItemRef transition(track->GetItemAt(kTrackItemType_Transition, inTime));
            if (transition && !transition->GetTransition()) Tell(gaps.missing, transition->GetDisplayName());
            if (transition && inMediaType == kMediaType_Video) {
                for (const IClipTrackItemRef& clip :
                     {track->GetTransitionOutgoingItem(transition), track->GetTransitionIncomingItem(transition)})
                    isFilled |= LookAtClip(clip, inTime, /*in a transition*/ true);
            } else {
                const IClipTrackItemRef clip(track->GetItemAt(kTrackItemType_Clip, inTime));
                isFilled |= LookAtClip(clip, inTime, /*in a transition*/ false);
            }
        }
        return isFilled;
    }

    bool LookAtClip(const IClipTrackItemRef& inClip, const TickTime& inTime, bool inIsInTransition)
    {
        if (!inClip) return false; // a hole
        const UTF16String name = inClip->GetChildClip()->GetName();
        const TickTime time = GetSourceTime(inClip, inTime);
        if (inClip->IsMuted()) {
            const bool isPicture = ITrackItemRef(inClip)->GetMediaType() == kMediaType_Video;
            Tell(gaps.silenced, (isPicture ? u"Picture of " : u"Sound of ") + name, time); // the user may want only one
            return false;
        }
        LookAtEffects(inClip, name, time);
        // A recording may still run, and a nested scene be shorter by now.
        if (IsBeyondSource(inClip, inTime))
            Tell(inIsInTransition ? gaps.doubtful : gaps.missing, name + u" goes on beyond its footage", time);

        const bool isKeyed = IsKeyed(inClip);
        const IClipRef clip = ClipOf(ITrackItemRef(inClip));
        if (const ISequenceContentRef scene{clip->GetContent()}) {
            if (!scene->GetSequence()) Tell(gaps.missing, name, time);
            const auto camera =
                scene->IsMulticam() ? std::optional<ORX::UInt64>(scene->GetSelectedTrackIndex()) : std::nullopt;
            return scene->GetSequence() &&
                   LookAt(scene->GetSequence(), ITrackItemRef(inClip)->GetMediaType(), time, camera) && !isKeyed;
        }
        for (const IContentRef& content : GetPlayedContents(clip))
            if (content) LookAtFile(content, name, time);
        return LookAtFile(clip->GetContent(), name, time) && !isKeyed;
    }

    static bool IsKeyed(const IClipTrackItemRef& inClip)
    {
        return std::ranges::any_of(EffectsOf(inClip), [](const IComponentRef& effect) {
            const IVideoFilterComponentRef picture(effect);
            return picture && std::ranges::count(kKeyers, picture->GetMatchName().View()) > 0;
        });
    }

    // A title has no file, and what lies below is seen beside its letters, as beside a logo with transparency.
    bool LookAtFile(const IContentRef& inContent, const UTF16String& inName, const TickTime& inTime)
    {
        const IMediaContentRef content(inContent);
        const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
        const Deprecated::IMediaStreamRef stream = media ? media->GetStream(inContent->GetMediaType()) : nullptr;
        if (!stream || media->IsOffline() || !stream->GetSourceRef()) Tell(gaps.missing, inName, inTime);
        const Deprecated::IVideoStreamRef pictures(stream);
        const ORX::UInt32 alpha = pictures && !pictures->GetIgnoreAlpha() ? pictures->GetAlphaType() : 0;
        if (alpha == 1 || alpha == 2) return false;
        return !media || !media->GetMediaInfo() || Deprecated::IMediaFileRef(media->GetMediaInfo());
    }

    // There a picture stands still, and sound is silent.
    static bool IsBeyondSource(const IClipTrackItemRef& inClip, const TickTime& inTime)
    {
        const IClipRef clip = ClipOf(ITrackItemRef(inClip));
        const IVideoClipRef picture(clip);
        if (clip->GetContent()->IsInfinite() || (picture && picture->GetFrameHold())) return false;
        TickTime time = clip->GetTimeTransform()->MapTime(inTime - ITrackItemRef(inClip)->GetStart(), false);
        if (clip->GetPlayBackwards()) time -= TickTime::TicksToTime(1);
        const TickTime end = clip->GetContent()->GetCurrentDuration();
        const bool isFreeze = time == end && !clip->GetTimeRemapping()->IsIdentity(); // of the last picture, as wanted
        return time < kTime_Zero || (time >= end && !isFreeze);
    }

    // While a plug-in of sound is missing, it has only the name by which it is looked for.
    void LookAtEffects(const ORX::ORXUnknownRef& inTrackOrClip, const UTF16String& inName, const TickTime& inTime = {})
    {
        const bool isClip(IClipTrackItemRef{inTrackOrClip});
        const auto tell = [&](std::vector<Gap>& gaps, const UTF16String& what) {
            isClip ? Tell(gaps, what, inTime) : gaps.push_back({what});
        };
        for (const IComponentRef& effect : EffectsOf(inTrackOrClip)) {
            const IAudioFilterComponentRef sound(effect);
            const UTF16String name =
                effect->IsOffline() && sound ? ORX::MakeString(sound->GetMatchName().View()) : effect->GetDisplayName();
            if (effect->IsOffline())
                tell(gaps.missing, name + u" on " + inName);
            else if (effect->IsBypassed())
                tell(gaps.doubtful, name + u" is switched off on " + inName);
        }
    }

    void LookAtTracks(const ISequenceRef& inScene)
    {
        const auto tell = [&](const UTF16String& what) { gaps.silenced.push_back({what}); };
        const auto nameOf = [&](const char16_t* kind, const ORX::ORXUnknownRef& track) {
            return kind + ORX::MakeString(std::to_string(ITrackRef(track)->GetIndex() + 1)) + u" of " +
                   inScene->GetName();
        };
        for (const IClipTrackRef& track : inScene->GetTrackGroup(kMediaType_Video)->CopyClipTracks())
            if (ITrackRef(track)->IsMuted() && !HoldsOnlySubtitles(ITrackRef(track)))
                tell(nameOf(u"Picture track ", track) + u" is muted");

        const std::vector<IAudioTrackRef> tracks = TracksOf(inScene);
        for (const IAudioTrackRef& track : tracks) {
            const bool isClipTrack(IClipTrackRef{track});
            const UTF16String name = track == MixerOf(inScene)->GetMasterTrack()
                                         ? u"The master track of " + inScene->GetName()
                                         : nameOf(isClipTrack ? u"Sound track " : u"Submix ", track);
            if (isClipTrack && ITrackRef(track)->IsMuted()) {
                tell(name + u" is muted");
                continue;
            }
            if (track->IsSolo()) tell(name + u" is solo");
            if (IsMutedByFader(track)) tell(name + u" is muted by its fader");
            if (HasUnheardRides(track)) tell(name + u" does not follow its automation");
            if (!IsLedToMaster(track, tracks)) tell(name + u" is led nowhere");
            LookAtEffects(track, name);
        }
    }

    static bool HasUnheardRides(const IAudioTrackRef& inTrack)
    {
        return inTrack->GetAutomationMode() == kAutomationMode_Off &&
               std::ranges::any_of(ControlsOf(inTrack), [](const auto& control) { return !control->HasNoKeyframes(); });
    }

    // Through submixes. One of them can lead nowhere, or back to itself.
    static bool IsLedToMaster(IAudioTrackRef inTrack, const std::vector<IAudioTrackRef>& inTracks)
    {
        for (std::size_t step = 0; step < inTracks.size(); ++step) {
            if (inTrack->GetSubType() == kAudioTrackType_Master) return true;
            const auto output = std::ranges::find(inTracks, inTrack->GetOutputAssignment(), &IAudioTrack::GetID);
            if (output == inTracks.end()) return false;
            inTrack = *output;
        }
        return false;
    }

    TickTime mTime, mPicture; // of the film, also in its scenes
    std::set<const ISequence*> mSeen;
};

} // namespace

Gaps FindGaps(const ISequenceRef& inFilm)
{
    GapFinder finder;
    finder.Play(inFilm);
    return std::move(finder.gaps);
}
