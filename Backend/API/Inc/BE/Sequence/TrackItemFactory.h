#pragma once
#include "BE/Export.h"
#include "BE/Sequence/IClipTrackItem.h"
#include "BE/Sequence/IFeedbackTrackItem.h"
#include "BE/Sequence/ITransitionTrackItem.h"
#include "MF/Types.h"

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}

// Makes items that start at zero and lie on no track yet. The alignment of a transition is where its cut lies: 0 at its
// start, 1 at its end.
class BE_EXPORT TrackItemFactory {
public:
    using Time = kelmediatypes::TickTime;

    // The settings of IVideoTransitionTrackItem, with the values of a new one.
    struct OfflineVideoTransitionData {
        ORX::ParamPoint<float> startPosition{0.5f, 0.5f}, endPosition{0.5f, 0.5f}, centerPosition{0.5f, 0.5f};
        float startPercent = 0, endPercent = 1;
        float borderWidth = 0;
        ORX::ParamColor borderColor;
        bool switchSources = false, reverse = false;
        std::vector<ORX::UInt8> direction;
        ORX::SInt32 antiAliasQuality = 1;
        MF::BinaryData privateData;

        bool operator==(const OfflineVideoTransitionData&) const = default;
    };

    // As long as the clip, and at its rate whatever rate is given. An empty reference for a clip without length.
    static IClipTrackItemRef CreateClipTrackItem(const IChildClipRef& inChildClip,
                                                 const kelmediatypes::FrameRate& inFrameRate,
                                                 const ORX::InterfaceRef<Deprecated::ISourceFactory>& inSourceFactory,
                                                 ORX::UInt64 inTrackIndex);

    static ITransitionTrackItemRef CreateTransitionTrackItem(const ITransitionRef& inTransition, const Time& inDuration,
                                                             float inAlignment);
    // For video. The private data are those of the plug-in, not those of the record.
    static ITransitionTrackItemRef CreateTransitionTrackItem(const ITransitionRef& inTransition,
                                                             const OfflineVideoTransitionData& inData,
                                                             const Time& inDuration, float inAlignment);
    // Without a plug-in; a dummy has no name either.
    static ITransitionTrackItemRef CreateTransitionTrackItem(const ORX::ImmutableString& inMatchName,
                                                             const Time& inDuration, float inAlignment,
                                                             const kelcore::utility::Guid& inMediaType);
    static ITransitionTrackItemRef CreateDummyTransitionTrackItem(const kelcore::utility::Guid& inMediaType,
                                                                  const Time& inDuration, float inAlignment);

    static IFeedbackTrackItemRef CreateFeedbackTrackItem(const ITrackItemRef& inSourceItem); // a clip or a transition
};

} // namespace BE
