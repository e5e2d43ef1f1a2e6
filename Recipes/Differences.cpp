#include "Differences.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <sstream>

#include "BE/Clip/IAudioClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "Clips.h"
#include "CompareCuts.h"
#include "Effects.h"
#include "Mixer.h"
#include "SetTitle.h"
#include "SourceTime.h"

using namespace BE;
using namespace kelmediatypes;

namespace {

// What has stayed, and in its order. A shot that has changed places is a difference, and so is one that is seen once
// now, and was seen twice.
std::vector<Part> FindStayed(const ISequenceRef& inOld, const ISequenceRef& inNew)
{
    const auto isBefore = [](const Part& a, const Part& b) {
        return a.newStart < b.newStart && a.oldStart + a.length <= b.oldStart;
    };
    std::vector<Part> parts = CompareCuts(inOld, inNew), stayed;
    std::ranges::stable_sort(parts, std::greater(), &Part::length);
    for (const Part& part : parts)
        if (std::ranges::all_of(stayed, [&](const Part& p) { return isBefore(p, part) || isBefore(part, p); }))
            stayed.push_back(part);
    std::ranges::sort(stayed, {}, &Part::newStart);
    return stayed;
}

// Tracks of pictures, tracks of sound, submixes, and the master track.
using Tracks = std::array<std::vector<ITrackRef>, 4>;

Tracks ListTracks(const ISequenceRef& inFilm)
{
    const auto list = [](const auto& tracks) { return std::vector<ITrackRef>(tracks.begin(), tracks.end()); };
    const IAudioTrackGroupRef mixer = MixerOf(inFilm);
    return {list(inFilm->GetTrackGroup(kMediaType_Video)->CopyClipTracks()),
            list(inFilm->GetTrackGroup(kMediaType_Audio)->CopyClipTracks()),
            list(mixer->CopySubMixTracks()),
            {ITrackRef(mixer->GetMasterTrack())}};
}

// What a track plays at one moment, and how. It is empty in a gap.
class Description {
public:
    Description(const ITrackRef& inTrack, const TickTime& inTime) { AddTrack(inTrack, inTime); }

    bool IsEmpty() const { return mText.view().empty(); }
    bool operator==(const Description& inOther) const
    {
        // After an edit the same curve can have other keyframes, and its values differ in their last digits.
        const auto isClose = [](double a, double b) { return std::abs(a - b) <= 1e-5 * std::max(1.0, std::abs(a)); };
        return mText.view() == inOther.mText.view() && std::ranges::equal(mNumbers, inOther.mNumbers, isClose) &&
               std::ranges::equal(mValues, inOther.mValues, [](const auto& a, const auto& b) { return *a == *b; });
    }

private:
    template <class... Values> void Add(const Values&... inValues) { ((mText << inValues << '\n'), ...); }
    void Add(const kelcore::UTF16String& inText) { Add(ORX::MakeStdString(inText)); }

    void AddTrack(const ITrackRef& inTrack, const TickTime& inTime)
    {
        if (const IClipTrackRef clips{inTrack}) {
            const ITrackItemRef clip = clips->GetItemAt(kTrackItemType_Clip, inTime);
            const ITrackItemRef item = clips->GetItemAt(kTrackItemType_Transition, inTime);
            if (const ITransitionTrackItemRef transition{item})
                Add(transition->GetMatchName().View(), (inTime - item->GetStart()).GetTicks(),
                    item->GetDuration().GetTicks());
            if (!IClipTrackItemRef(clip)) return;
            AddClip(clip, inTime);
        }
        Add(inTrack->IsMuted());
        if (const IAudioTrackRef sound{inTrack})
            for (const IComponentParamRef& control : ControlsOf(sound)) AddValue(control, inTime);
    }

    void AddClip(const ITrackItemRef& inItem, const TickTime& inTime)
    {
        const IClipRef clip = ClipOf(inItem);
        const IVideoClipRef picture(clip);
        const IAudioClipRef sound(clip);
        const bool isHeld = picture && picture->GetFrameHold();
        // After other cuts and speeds these can differ by a tick.
        constexpr FrameRate kGrid = kFrameRate_Audio48000;
        TickTime time = GetSourceTime(IClipTrackItemRef(inItem), isHeld ? inItem->GetStart() : inTime);
        TickTime timeOfEffects = clip->GetTimeTransform()->MapTime(inTime - inItem->GetStart(), false);
        for (TickTime* mapped : {&time, &timeOfEffects}) (*mapped += TickTime(1, kGrid) / 2).AlignToFrame(kGrid);

        Add(IClipTrackItemRef(inItem)->IsMuted(), time.GetTicks());
        Add(GetTitle(inItem)); // of a subtitle
        if (picture)
            Add(picture->GetFrameHold(), picture->GetHoldFilters(), picture->GetDeinterlaceOnHold(),
                picture->GetFrameBlend(), picture->GetScaleToFrameSize(), picture->GetReverseFieldDominance(),
                picture->GetFieldProcessing());
        if (sound) Add(sound->GetGain(), clip->GetMaintainAudioPitch());
        for (const IComponentRef& effect : EffectsOf(inItem)) {
            Add(effect->GetDisplayName());
            Add(effect->IsBypassed());
            for (std::size_t i = 0; i < effect->GetParamCount(); ++i) AddValue(effect->GetParam(i), timeOfEffects);
        }
        if (const ISequenceContentRef scene{clip->GetContent()}) return AddScene(scene, inItem->GetMediaType(), time);
        if (picture) return AddFile(clip->GetContent());
        for (ORX::UInt32 channel = 0; channel < AR::ChannelCountOf(sound->GetChannelType()); ++channel) {
            IContentRef content; // each channel can play another file, or nothing
            ORX::UInt64 channelOfContent = 0;
            sound->GetSecondaryContent(content, channel, channelOfContent);
            Add(channelOfContent);
            AddFile(content);
        }
    }

    void AddFile(const IContentRef& inContent)
    {
        const IMediaContentRef content(inContent);
        const Deprecated::IMediaRef media = content ? content->GetMedia() : nullptr;
        if (!media) return Add("nothing");
        const MF::BinaryData settings = media->GetImporterPrefs(); // the text of a title
        Add(media->GetFilePath());
        Add(media->GetTitle());
        Add(std::string(settings.begin(), settings.end()));
    }

    void AddScene(const ISequenceContentRef& inScene, const kelcore::utility::Guid& inMediaType, const TickTime& inTime)
    {
        if (!inScene->GetSequence()) return; // lost with a damaged part of the project
        for (const std::vector<ITrackRef>& tracks : ListTracks(inScene->GetSequence()))
            for (const ITrackRef& track : tracks) {
                if (track->GetMediaType() != inMediaType) continue;
                const bool isCamera = inScene->IsMulticam() && IClipTrackRef(track);
                if (!isCamera || track->GetIndex() == ORX::UInt64(inScene->GetSelectedTrackIndex()))
                    AddTrack(track, inTime);
            }
    }

    void AddValue(const IComponentParamRef& inParam, const TickTime& inTime)
    {
        if (inParam->IsArbitraryDataType() && inParam->IsTimeVarying()) {
            std::vector<TickTime> times; // only its plug-in knows what lies between them, and that can be missing
            inParam->GetKeyframeTimes(kTime_Min, kTime_Max, times);
            for (const TickTime& time : times) mValues.push_back(inParam->GetKeyframeRefAtTime(time));
            return;
        }
        const ORX::ObjectPtr<MF::KeyframeBase> value = inParam->GetStartKeyframe(); // a new one, of the right type
        inParam->GetValueAtTime(inTime, /*cache*/ nullptr, value.get());
        if (const auto* const number = dynamic_cast<const MF::KeyframeWithValue<float>*>(value.get()))
            mNumbers.push_back(number->GetValue());
        else if (const auto* const number = dynamic_cast<const MF::KeyframeWithValue<double>*>(value.get()))
            mNumbers.push_back(number->GetValue());
        else if (const auto* const point = dynamic_cast<const MF::PointKeyframe*>(value.get()))
            mNumbers.insert(mNumbers.end(), {point->GetValue().x, point->GetValue().y});
        else
            mValues.push_back(value);
        value->SetPosition(kTime_Zero);
    }

    std::ostringstream mText;
    std::vector<double> mNumbers;
    std::vector<ORX::ObjectPtr<MF::KeyframeBase>> mValues;
};

// What the first film does not have, or has otherwise.
std::vector<Difference> ListNew(const ISequenceRef& inOld, const ISequenceRef& inNew)
{
    const TickTime picture(1, inNew->GetVideoFrameRate());
    const std::vector<Part> parts = FindStayed(inOld, inNew);
    const Tracks before = ListTracks(inOld), now = ListTracks(inNew);
    std::vector<Difference> differences;
    for (std::size_t kind = 0; kind < now.size(); ++kind)
        for (std::size_t i = 0; i < now[kind].size(); ++i) {
            auto part = parts.begin();
            TickTime offset; // what lies between two parts is compared with what has followed the first one
            for (TickTime time; time < inNew->GetEnd(); time += picture) {
                if (part != parts.end() && time >= part->newStart) offset = part->oldStart - part->newStart, ++part;
                const Description played(now[kind][i], time);
                if (played.IsEmpty()) continue;
                if (i < before[kind].size() && Description(before[kind][i], time + offset) == played) continue;
                if (differences.empty() || differences.back().track != now[kind][i] || differences.back().end != time)
                    differences.push_back({now[kind][i], time, time});
                differences.back().end += picture;
            }
        }
    return differences;
}

} // namespace

Differences ListDifferences(const ISequenceRef& inOld, const ISequenceRef& inNew)
{
    return {ListNew(inNew, inOld), ListNew(inOld, inNew)};
}
