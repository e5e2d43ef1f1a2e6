#pragma once
#include "MF/Cutlist.h"

// The part of a renderer that turns tracks into what it has to draw: a run of segments, each with an ID for what is
// seen in it. The engine keeps the list, asks for a new one after an edit, and files video previews under those IDs.
// It calls under the backend lock.
class CutlistFactory final : public MF::IRenderableCutlistFactory {
    ORX_OBJECT(CutlistFactory, MF::IRenderableCutlistFactory)
public:
    using Cutlist = MF::IRenderableCutlistRef;
    using Object = const ORX::ORXUnknownRef&;
    using Previews = std::map<kelcore::utility::Guid, std::vector<MF::PreviewRecord>>;

    // A real renderer would rebuild only the range, and take the rest from the previous list.
    ORX::Result UpdateTrackGroupCutlist(Object inTrackGroup, const Time&, const Time&, Cutlist,
                                        Cutlist& outCutlist) override;
    ORX::Result UpdateClipTrackCutlist(Object inClipTrack, const Time&, const Time&, Cutlist,
                                       Cutlist& outCutlist) override;

    // The renders that it gets were filed under the IDs of the list or of its segments.
    ORX::Result CreateCutlistWithPreviews(const Cutlist& inCutlist, const Previews& inPreviews,
                                          Cutlist& outCutlist) override;

    // This one shows nothing but sequences.
    ORX::Result CreateClipTrackItemCutlist(Object, Cutlist&) override { return ORX::kResult_Failure; }
    ORX::Result CreateClipCutlist(Object, Cutlist&) override { return ORX::kResult_Failure; }
    ORX::Result CreateMediaContentCutlist(Object, Cutlist&) override { return ORX::kResult_Failure; }
    ORX::Result CreateVideoStreamCutlist(Object, Cutlist&) override { return ORX::kResult_Failure; }
    ORX::Result CreateMulticamCutlist(ORX::ORXUnknownRef&, Object, Object, const std::map<Time, std::uint64_t>&, bool,
                                      bool, Cutlist&) override
    {
        return ORX::kResult_Failure;
    }
};
