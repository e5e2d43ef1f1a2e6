#include "Drawing.h"

#include "BE/Clip/IVideoClip.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/IVideoTransitionTrackItem.h"
#include "Clips.h"
#include "Effects.h"
#include "SourceTimes.h"

using namespace BE;
using namespace kelmediatypes;

namespace Recipes {

namespace {

std::vector<DrawnEffect> ReadEffects(const IClipTrackItemRef& inClip, const TickTime& inTime)
{
    std::vector<DrawnEffect> effects;
    for (const IComponentRef& effect : EffectsOf(inClip)) {
        if (effect->IsBypassed() || effect->IsOffline()) continue;
        DrawnEffect& drawn = effects.emplace_back(std::string(IVideoFilterComponentRef(effect)->GetMatchName().View()));
        std::vector<IComponentParamRef> params;
        effect->GetParams(params);
        for (const IComponentParamRef& param : params) {
            drawn.values.push_back(param->GetStartKeyframe()); // a new one, of the right type
            param->GetValueAtTime(inTime, /*cache*/ nullptr, drawn.values.back().get());
        }
    }
    return effects;
}

// A multicam scene shows the chosen camera, if that is still there.
std::vector<Layer> ReadScene(const ISequenceContentRef& inScene, const TickTime& inTime, DrawnFor inPurpose)
{
    const ISequenceRef sequence = inScene->GetSequence();
    if (!sequence) return {}; // lost with a damaged part of the project
    ITrackGroup::ClipTrackList tracks = sequence->GetTrackGroup(kMediaType_Video)->CopyClipTracks();
    if (inScene->IsMulticam()) {
        const auto camera = std::size_t(inScene->GetSelectedTrackIndex());
        tracks = camera < tracks.size() ? ITrackGroup::ClipTrackList{tracks[camera]} : ITrackGroup::ClipTrackList();
    }
    return ReadLayers(tracks, inTime, inPurpose);
}

void ReadSettings(const IVideoClipRef& inClip, DrawnClip& outDrawn)
{
    outDrawn.frame = inClip->GetFrameRect();
    outDrawn.fitsIntoFrame = inClip->GetScaleToFrameSize();
    outDrawn.blendsFrames = inClip->GetFrameBlend();
    outDrawn.pixelAspectRatio = inClip->GetPixelAspectRatio();
    outDrawn.fieldType = inClip->GetFieldType();
    outDrawn.reversesFields = inClip->GetReverseFieldDominance();
    outDrawn.deinterlacesHold = inClip->GetDeinterlaceOnHold();
    outDrawn.fieldProcessing = inClip->GetFieldProcessing();
}

void ReadPictures(const Deprecated::IVideoStreamRef& inPictures, DrawnClip& outDrawn)
{
    if (!inPictures) return;
    outDrawn.picture = outDrawn.time.ToFrame64(inPictures->GetFrameRate());
    if (inPictures->GetIgnoreAlpha()) return;
    outDrawn.alphaType = inPictures->GetAlphaType();
    outDrawn.isAlphaInverted = inPictures->GetInvertAlpha();
    outDrawn.matteColor = inPictures->GetAlphaMatteColor();
}

// What is drawn of a clip; empty for a scene without a proxy.
Deprecated::IMediaRef GetDrawnMedia(const IContentRef& inContent, DrawnFor inPurpose)
{
    if (inPurpose == DrawnFor::kScreen && inContent->IsProxyEnabled() && inContent->HasProxy())
        return inContent->GetProxyMedia();
    const IMediaContentRef footage(inContent);
    return footage ? footage->GetMedia() : nullptr;
}

std::optional<DrawnClip> ReadClip(const IClipTrackItemRef& inClip, const TickTime& inTime, DrawnFor inPurpose)
{
    if (!inClip || inClip->IsMuted()) return {};
    const IClipRef clip = inClip->GetChildClip()->GetClip();
    const IVideoClipRef settings(clip);
    const TickTime start = ITrackItemRef(inClip)->GetStart();
    DrawnClip drawn;
    const TickTime held = settings->GetFrameHold() ? start : inTime;
    drawn.time = GetSourceTime(inClip, held);
    // Not the time of the picture: a zoom moves on while a slow shot repeats its pictures.
    const TickTime timeOfEffects = settings->GetHoldFilters() ? held : inTime;
    drawn.effects = ReadEffects(inClip, clip->GetTimeTransform()->MapTime(timeOfEffects - start, false));
    ReadSettings(settings, drawn);
    if (const Deprecated::IMediaRef media = GetDrawnMedia(clip->GetContent(), inPurpose)) {
        drawn.file = media->GetMediaInfo();
        // A proxy has none of its own, and without them it would have other colours than the export.
        const IMediaContentRef footage(clip->GetContent());
        drawn.settings = (footage ? footage->GetMedia() : media)->GetImporterPrefs();
        ReadPictures(Deprecated::IVideoStreamRef(media->GetStream(kMediaType_Video)), drawn);
    } else if (const ISequenceContentRef scene{clip->GetContent()})
        drawn.scene = ReadScene(scene, drawn.time, inPurpose);
    return drawn;
}

} // namespace

std::vector<Layer> ReadLayers(const ITrackGroup::ClipTrackList& inTracks, const TickTime& inTime, DrawnFor inPurpose)
{
    std::vector<Layer> layers;
    for (const IClipTrackRef& track : inTracks) {
        if (ITrackRef(track)->IsMuted()) continue;
        Layer layer;
        layer.track = ITrackRef(track)->GetIndex() + 1;
        const ITrackItemRef item = track->GetItemAt(kTrackItemType_Transition, inTime);
        if (const ITransitionTrackItemRef transition{item}) { // a real renderer adds the settings of its plug-in
            layer.clip = ReadClip(track->GetTransitionOutgoingItem(transition), inTime, inPurpose);
            layer.next = ReadClip(track->GetTransitionIncomingItem(transition), inTime, inPurpose);
            layer.transition = transition->GetMatchName().View();
            const IVideoTransitionTrackItemRef settings(item);
            const double start = settings->GetStartPercent(), end = settings->GetEndPercent();
            layer.progress = start + (end - start) * ((inTime - item->GetStart()) / item->GetDuration());
            layer.isReversed = settings->GetReverse();
            layer.switchesSources = settings->GetSwitchSources();
        } else {
            layer.clip = ReadClip(IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, inTime)), inTime, inPurpose);
        }
        if (layer.clip || layer.next) layers.push_back(std::move(layer));
    }
    return layers;
}

} // namespace Recipes
