#include "CutlistFactory.h"

#include <algorithm>
#include <bit>
#include <set>

#include "BE/Clip/IChildClip.h"
#include "BE/Clip/IVideoClip.h"
#include "BE/Component/IVideoFilterComponent.h"
#include "BE/Content/IMediaContent.h"
#include "BE/Content/ISequenceContent.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackGroup.h"
#include "BE/Video/ImportedVideoSegmentNode.h"
#include "ORX/Hash.h"
#include "Recipes/Effects.h"

using kelcore::utility::Guid;
using namespace BE;
using namespace Recipes;
using namespace kelmediatypes;

namespace {

class Segment final : public MF::ISegmentRenderable, public MF::IPreviewRenderable {
    ORX_OBJECT(Segment, MF::ISegmentRenderable, MF::IPreviewRenderable)
public:
    explicit Segment(const ORX::ORXUnknownRef& inRender) : mRender(inRender) {}
    std::uint32_t GetFlags() override { return MF::kSegmentFlag_PreviewFromZero; }
    ORX::ORXUnknownRef GetPreviewMedia() override { return mRender; }

private:
    const ORX::ORXUnknownRef mRender; // empty when it has to be drawn
};

struct Hash : ORX::MixHash {
    template <class... Values> void Mix(const Values&... inValues) { (Add(&inValues, sizeof inValues), ...); }
    Guid ToGuid() const { return Guid(std::bit_cast<kelcore::utility::GUIDData>(static_cast<const MixHash&>(*this))); }
};

// With the handles of its curves and of its path.
template <class... Values>
void MixKeyframe(Hash& ioHash, const MF::KeyframeBase& inKeyframe)
{
    constexpr ORX::UInt32 kIn = MF::kfDirection_Incoming, kOut = MF::kfDirection_Outgoing;
    ioHash.Mix(inKeyframe.GetPosition(), inKeyframe.GetTemporalInterpolationMode(), inKeyframe.GetTemporalEase(kIn),
               inKeyframe.GetTemporalEase(kOut));
    if (const auto* const point = dynamic_cast<const MF::PointKeyframe*>(&inKeyframe))
        ioHash.Mix(point->GetSpatialInterpolationMode(), point->GetSpatialTangent(kIn), point->GetSpatialTangent(kOut));
    const auto mix = [&]<class Value>(std::type_identity<Value>) {
        if (inKeyframe.GetType() != MF::ParamType<Value>::kCode) return;
        const Value& value = static_cast<const MF::KeyframeWithValue<Value>&>(inKeyframe).GetValue();
        if constexpr (std::is_trivially_copyable_v<Value>)
            ioHash.Mix(value);
        else
            ioHash.Add(value.data(), value.size() * sizeof value[0]); // a text, or data of the plug-in
    };
    (mix(std::type_identity<Values>()), ...);
}

void MixParam(Hash& ioHash, const IComponentParam& inParam)
{
    constexpr auto mix = MixKeyframe<float, double, ORX::SInt32, ORX::UInt64, bool, ORX::ParamPoint<double>,
                                     kelcore::UTF16String, MF::BinaryData>;
    std::vector<TickTime> times;
    if (inParam.IsTimeVarying()) inParam.GetKeyframeTimes(kTime_Min, kTime_Max, times);
    if (times.empty()) mix(ioHash, *inParam.GetStartKeyframe());
    for (const TickTime& time : times) mix(ioHash, *inParam.GetKeyframeRefAtTime(time));
}

void MixEffects(Hash& ioHash, const IClipTrackItemRef& inShot)
{
    for (const IComponentRef& effect : EffectsOf(inShot)) {
        if (effect->IsOffline() || effect->IsBypassed()) continue;
        const std::string_view name = IVideoFilterComponentRef(effect)->GetMatchName().View();
        ioHash.Add(name.data(), name.size());
        std::vector<IComponentParamRef> params;
        effect->GetParams(params);
        for (const IComponentParamRef& param : params) MixParam(ioHash, *param);
    }
}

// Or the proxy that is drawn in its place. The node of the engine hashes the file with its version, the settings of its
// importer, such as the text of a title, and how the user has its pictures interpreted.
void MixFootage(Hash& ioHash, const IClipRef& inClip)
{
    const IContentRef content = inClip->GetContent();
    const Deprecated::IMediaRef file =
        content->IsProxyEnabled() ? content->GetProxyMedia() : IMediaContentRef(content)->GetMedia();
    const Deprecated::IVideoStreamRef stream(file ? file->GetStream(kMediaType_Video) : nullptr);
    if (!stream) return;
    const IVideoClipRef clip(inClip);
    const ImportedVideoSegmentNode picture(
        file, 0, inClip->GetInPoint(), inClip->GetOutPoint(), clip->GetReverseFieldDominance(),
        clip->GetFieldProcessing(), /*deinterlace in slow motion*/ false, clip->GetFrameBlend(),
        stream->GetIgnoreAlpha(), stream->GetInvertAlpha(), clip->GetScaleToFrameSize(), stream->GetRemovePulldown(),
        /*frame rate ratio*/ 1);
    ORX::HashValue value;
    picture.Hash(value);
    ioHash.Mix(value);
    if (const IMediaContentRef footage{content}; footage && content->IsProxyEnabled()) { // a proxy has its colours
        const MF::BinaryData settings = footage->GetMedia()->GetImporterPrefs();
        ioHash.Add(settings.data(), settings.size());
    }
}

// The whole scene, or the chosen camera if it is still there. A real renderer takes only the segments that are seen.
void MixScene(Hash& ioHash, const ISequenceContentRef& inScene)
{
    const ISequenceRef scene = inScene->GetSequence();
    const ITrackGroupRef tracks = scene ? scene->GetTrackGroup(kMediaType_Video) : nullptr;
    if (!tracks) return;
    MF::IRenderableCutlistProviderRef seen(tracks);
    if (inScene->IsMulticam()) {
        const auto camera = std::size_t(inScene->GetSelectedTrackIndex());
        if (camera >= tracks->GetClipTrackCount()) return;
        seen = MF::IRenderableCutlistProviderRef(tracks->GetClipTrack(camera));
    }
    if (const auto cutlist = seen->GetRenderableCutlist(true)) ioHash.Mix(cutlist->GetID());
}

void MixShot(Hash& ioHash, const IClipTrackItemRef& inShot, const TickTime& inStart, const TickTime& inEnd)
{
    if (!inShot || inShot->IsMuted()) return;
    const IClipRef clip = inShot->GetChildClip()->GetClip();
    TickTime first, last; // the piece that a subclip stands for
    clip->GetContent()->GetBoundaries(first, last);
    ioHash.Mix(first, last);
    // Not the in point: that counts from the end of a clip that runs backwards, and moves while a recording grows.
    for (const TickTime& time : {inStart, inEnd})
        ioHash.Mix(clip->GetTimeTransform()->MapTime(time - ITrackItemRef(inShot)->GetStart(), false));
    if (!clip->GetTimeRemapping()->IsIdentity()) MixParam(ioHash, *clip->GetTimeRemapping()->GetSpeedParam());
    const IVideoClipRef settings(clip); // they also hold for a nested scene
    ioHash.Mix(settings->GetFrameHold(), settings->GetHoldFilters(), settings->GetDeinterlaceOnHold(),
               settings->GetFrameBlend(), settings->GetScaleToFrameSize(), settings->GetReverseFieldDominance(),
               settings->GetFieldProcessing());

    if (const ISequenceContentRef scene{clip->GetContent()}; scene && !clip->GetContent()->IsProxyEnabled())
        MixScene(ioHash, scene);
    else
        MixFootage(ioHash, clip);
    MixEffects(ioHash, inShot);
}

// The same for the same pictures, so that a render is found again after an edit elsewhere, an undo or a load. Whatever
// is drawn has to go in: what is missing here can change, and the old render plays on. Empty where nothing is seen.
Hash HashWhatIsSeen(const ITrackGroup::ClipTrackList& inTracks, const TickTime& inStart, const TickTime& inEnd)
{
    Hash hash;
    if (inStart == inEnd) return hash;
    for (const IClipTrackRef& track : inTracks) {
        if (ITrackRef(track)->IsMuted()) continue;
        const ITrackItemRef item = track->GetItemAt(kTrackItemType_Transition, inStart);
        const ITransitionTrackItemRef transition(item);
        if (!transition) {
            MixShot(hash, IClipTrackItemRef(track->GetItemAt(kTrackItemType_Clip, inStart)), inStart, inEnd);
            continue;
        }
        // A real renderer adds the settings of the transition.
        const std::string_view name = transition->GetMatchName().View();
        hash.Add(name.data(), name.size());
        hash.Mix(inStart - item->GetStart(), item->GetDuration());
        MixShot(hash, track->GetTransitionOutgoingItem(transition), inStart, inEnd);
        hash.Mix('>');
        MixShot(hash, track->GetTransitionIncomingItem(transition), inStart, inEnd);
    }
    return hash;
}

// A segment begins wherever a clip or a transition begins or ends.
class Segments final : public MF::IRenderableCutlist {
    ORX_OBJECT(Segments, MF::IRenderableCutlist)
public:
    explicit Segments(const ITrackGroup::ClipTrackList& inTracks)
    {
        std::set<TickTime> edges;
        for (const IClipTrackRef& track : inTracks)
            for (const TrackItemType type : {kTrackItemType_Clip, kTrackItemType_Transition}) {
                IClipTrack::ItemList items;
                track->GetItems(type, items);
                for (const ITrackItemRef& item : items) edges.insert(item->GetStart()); // gaps are items too
            }
        TickTime start;
        Hash all;
        for (const TickTime& end : edges) {
            if (Hash seen = HashWhatIsSeen(inTracks, start, end); seen.count > 0) {
                seen.Mix(end - start);
                mSegments.push_back({start, end, start, seen.ToGuid()});
                all.Mix(start, mSegments.back().id);
            }
            start = end;
        }
        mID = all.ToGuid();
    }

    Guid GetID() override { return mID; }

    ORX::Result GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment) override
    {
        if (inIndex >= mSegments.size()) return ORX::kResult_Failure;
        outSegment = mSegments[inIndex];
        return ORX::kResult_Success;
    }

    ORX::Result GetSegmentAtTime(const TickTime& inTime, MF::CutlistSegment& outSegment) override
    {
        const auto found = std::ranges::upper_bound(mSegments, inTime, {}, &MF::CutlistSegment::end);
        if (found == mSegments.end() || found->start > inTime) return ORX::kResult_Failure;
        return GetSegment(std::uint32_t(found - mSegments.begin()), outSegment);
    }

    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid&) override
    {
        return ORX::NewInstance<Segment>(/*render*/ nullptr);
    }

private:
    Guid mID;
    std::vector<MF::CutlistSegment> mSegments;
};

class SegmentsWithRenders final : public MF::IRenderableCutlist {
    ORX_OBJECT(SegmentsWithRenders, MF::IRenderableCutlist)
public:
    SegmentsWithRenders(const MF::IRenderableCutlistRef& inSegments, const CutlistFactory::Previews& inRenders)
        : mSegments(inSegments), mRenders(inRenders)
    {}

    Guid GetID() override { return mSegments->GetID(); }
    ORX::Result GetSegment(std::uint32_t inIndex, MF::CutlistSegment& outSegment) override
    {
        return mSegments->GetSegment(inIndex, outSegment);
    }
    ORX::Result GetSegmentAtTime(const TickTime& inTime, MF::CutlistSegment& outSegment) override
    {
        return mSegments->GetSegmentAtTime(inTime, outSegment);
    }
    MF::ISegmentRenderableRef GetSegmentRenderable(const Guid& inSegmentID) override
    {
        const auto found = mRenders.find(inSegmentID);
        return found == mRenders.end() ? mSegments->GetSegmentRenderable(inSegmentID)
                                       : ORX::NewInstance<Segment>(found->second.back().media);
    }

private:
    const MF::IRenderableCutlistRef mSegments;
    const CutlistFactory::Previews mRenders;
};

} // namespace

ORX::Result CutlistFactory::UpdateTrackGroupCutlist(Object inTrackGroup, const Time&, const Time&, Cutlist,
                                                    Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<Segments>(ITrackGroupRef(inTrackGroup)->GetClipTracks());
    return ORX::kResult_Success;
}

ORX::Result CutlistFactory::UpdateClipTrackCutlist(Object inClipTrack, const Time&, const Time&, Cutlist,
                                                   Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<Segments>(std::vector{IClipTrackRef(inClipTrack)});
    return ORX::kResult_Success;
}

ORX::Result CutlistFactory::CreateCutlistWithPreviews(const Cutlist& inCutlist, const Previews& inPreviews,
                                                      Cutlist& outCutlist)
{
    outCutlist = ORX::NewInstance<SegmentsWithRenders>(inCutlist, inPreviews);
    return ORX::kResult_Success;
}
