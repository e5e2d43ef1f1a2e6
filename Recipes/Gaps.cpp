#include "Gaps.h"

#include <algorithm>
#include <optional>
#include <set>

#include "BE/Clip/IVideoClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Host/Plugins.h"
#include "Clips.h"
#include "Effects.h"
#include "MediaList.h"
#include "Mixer.h"
#include "SourceTimes.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

// A recording may still run, and a nested scene be shorter by now. There a picture stands still, and sound is silent.
bool IsBeyondSource(const IClipTrackItemRef& inClip, const TickTime& inTime)
{
    const IClipRef clip = ClipOf(ITrackItemRef(inClip));
    const IVideoClipRef picture(clip);
    if (clip->GetContent()->IsInfinite() || (picture && picture->GetFrameHold())) return false;
    TickTime time = clip->GetTimeTransform()->MapTime(inTime - ITrackItemRef(inClip)->GetStart(), false);
    if (clip->GetPlayBackwards()) time -= TickTime::TicksToTime(1);
    return time < kTime_Zero || time >= clip->GetContent()->GetCurrentDuration();
}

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
            if (!isFilled && end > kTime_Zero)
                Tell(gaps.doubtful, mTime < end ? u"Black, or a title on black" : u"Sound after the last picture");
        }
    }

    Gaps gaps;

private:
    void Tell(std::vector<Gap>& ioGaps, const UTF16String& inWhat) const
    {
        for (Gap& gap : ioGaps)
            if (gap.what == inWhat && gap.end >= mTime) { // it goes on
                gap.end = mTime + mPicture;
                return;
            }
        ioGaps.push_back({inWhat, mTime, mTime + mPicture});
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
            isFilled |= LookAtClip(IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, inTime)), inTime);
        }
        return isFilled;
    }

    void LookAtTracks(const ISequenceRef& inScene)
    {
        for (const auto& [mediaType, kind] :
             {std::pair(kMediaType_Video, u"Picture track "), {kMediaType_Audio, u"Sound track "}})
            for (const IClipTrackRef& track : inScene->GetTrackGroup(mediaType)->CopyClipTracks())
                if (ITrackRef(track)->IsMuted())
                    gaps.doubtful.push_back({kind + ORX::MakeString(std::to_string(ITrackRef(track)->GetIndex() + 1)) +
                                             u" of " + inScene->GetName() + u" is muted"});
        for (const IAudioTrackRef& track : TracksOf(inScene)) {
            if (track->IsSolo()) gaps.doubtful.push_back({u"A track of " + inScene->GetName() + u" is solo"});
            for (const IComponentRef& effect : EffectsOf(track))
                if (effect->IsOffline()) gaps.missing.push_back({u"An effect in the mixer of " + inScene->GetName()});
        }
    }

    bool LookAtClip(const IClipTrackItemRef& inClip, const TickTime& inTime)
    {
        if (!inClip) return false; // a hole
        const UTF16String name = inClip->GetChildClip()->GetName();
        const Guid mediaType = ITrackItemRef(inClip)->GetMediaType();
        if (inClip->IsMuted()) { // the user may want only one of the two
            Tell(gaps.doubtful, (mediaType == kMediaType_Video ? u"Picture of " : u"Sound of ") + name);
            return false;
        }
        if (IsBeyondSource(inClip, inTime)) Tell(gaps.missing, name + u" goes on beyond its footage");
        for (const IComponentRef& effect : EffectsOf(inClip))
            if (effect->IsOffline())
                Tell(gaps.missing, u"An effect on " + name);
            else if (effect->IsBypassed())
                Tell(gaps.doubtful, effect->GetDisplayName() + u" is switched off on " + name);

        const IClipRef clip = ClipOf(ITrackItemRef(inClip));
        if (const ISequenceContentRef scene{clip->GetContent()}) {
            if (!scene->GetSequence()) Tell(gaps.missing, name);
            const auto camera =
                scene->IsMulticam() ? std::optional<ORX::UInt64>(scene->GetSelectedTrackIndex()) : std::nullopt;
            return scene->GetSequence() &&
                   LookAt(scene->GetSequence(), mediaType, GetSourceTime(inClip, inTime), camera);
        }
        bool isFilled = false;
        for (const IContentRef& content : GetPlayedContents(clip)) isFilled |= content && LookAtFile(content, name);
        return isFilled;
    }

    // A title has no file, and what lies below is seen beside its letters, as beside a logo with transparency.
    bool LookAtFile(const IContentRef& inContent, const UTF16String& inName)
    {
        const IMediaContentRef content(inContent);
        const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
        const Deprecated::IMediaStreamRef stream = media ? media->GetStream(inContent->GetMediaType()) : nullptr;
        if (!stream || media->IsOffline() || !stream->GetSourceRef()) {
            Tell(gaps.missing, inName);
            return true; // or it would also be told of as black
        }
        const Deprecated::IVideoStreamRef pictures(stream);
        const ORX::UInt32 alpha = pictures && !pictures->GetIgnoreAlpha() ? pictures->GetAlphaType() : 0;
        return alpha != 1 && alpha != 2 && Deprecated::IMediaFileRef(media->GetMediaInfo());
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

TickTime GetEndOf(const ISequenceRef& inFilm, const Guid& inMediaType)
{
    TickTime end;
    for (const ITrackItemRef& clip : ClipsOf(inFilm))
        if (clip->GetMediaType() == inMediaType && !TrackOf(inFilm, clip)->IsMuted() &&
            !IClipTrackItemRef(clip)->IsMuted())
            end = std::max(end, clip->GetEnd());
    return end;
}

} // namespace Recipes
