#pragma once
#include <optional>

#include "BE/Editing.h"
#include "MF/Keyframe.h"

namespace Recipes {

// What there is to draw for one picture of a film. All of this is copied, so a thread of yours can draw while the user
// edits.
struct Layer;

// The screen shows the lighter file where the user has it on, and an export always the footage.
enum class DrawnFor { kExport, kScreen };

// By the name of its plug-in, with the value that each parameter has in this picture.
struct DrawnEffect {
    std::string name;
    std::vector<ORX::ObjectPtr<MF::KeyframeBase>> values;

    template <class T>
    const T& Get(std::size_t inParam) const
    {
        return static_cast<const MF::KeyframeWithValue<T>&>(*values.at(inParam)).GetValue();
    }
};

// A picture of a file or a title. Or a nested scene: first draw its layers into a picture of their own.
struct DrawnClip {
    BE::Deprecated::IMediaInfoRef file; // the object that has opened it; empty while it is missing
    MF::BinaryData settings;            // of its importer, such as the text of a title
    std::optional<std::vector<Layer>> scene;
    kelmediatypes::TickTime time;     // since the beginning of the file or the scene
    ORX::SInt64 picture = 0;          // its number in the file, from 0 on, at the frame rate that the user has set
    ORX::ParamRect frame;             // of the footage or the scene; first enlarge a proxy to this size
    std::vector<DrawnEffect> effects; // Opacity and Motion first

    // What else the user can have set.
    bool fitsIntoFrame = false; // Scale 100 shows all of it, whatever its size. Without this large files are cropped.
    bool blendsFrames = false;
    kelmediatypes::PixelAspectRatio pixelAspectRatio;
    kelmediatypes::FieldType fieldType;
    bool reversesFields = false, deinterlacesHold = false;
    ORX::UInt32 fieldProcessing = 0;
    ORX::UInt32 alphaType = 0; // 0 to 3, as in IVideoSource; 0 also where the user ignores it
    bool isAlphaInverted = false;
    ORX::ParamColor matteColor{};
};

struct Layer {
    std::size_t track = 0;               // from 1 on, as the effects count that name a track
    std::optional<DrawnClip> clip, next; // the second one only in a transition; a fade lacks one of them
    std::string transition;
    double progress = 0; // of the transition, between the start and the end that the user has set, from 0 to 1
    bool isReversed = false, switchesSources = false;
};

// From bottom to top, without what is muted.
std::vector<Layer> ReadLayers(const BE::ITrackGroup::ClipTrackList& inTracks, const kelmediatypes::TickTime& inTime,
                              DrawnFor inPurpose = DrawnFor::kExport);

} // namespace Recipes
