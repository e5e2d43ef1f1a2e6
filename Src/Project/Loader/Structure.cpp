#include "Project/Loader/Structure.h"

#include <algorithm>
#include <string_view>

#include "kelcore/ProcessWide.h"

namespace BE::ProjectLoader {

namespace {

// A record that a class writes and that is missing here would be passed over, and its content lost.
struct Row {
    std::string_view name;          // where one element name has two roles, "/" and the role follow it
    std::string_view children = {}; // with blanks between them; one that holds only texts and references needs no row
};

// clang-format off
constexpr Row kObjects[] = {
    {"ArbVideoComponentParam", "Node"},
    {"AudioClip", "Clip SecondaryContents"},
    {"AudioClipTrack", "ClipTrack AudioTrack PreviewItems"},
    {"AudioClipTrackItem", "ClipTrackItem"},
    {"AudioCompileSettings"},
    {"AudioComponentChain", "ComponentChain"},
    {"AudioComponentParam", "Node"},
    {"AudioFader", "AudioComponent"},
    {"AudioFilterComponent", "AudioComponent"},
    {"AudioMediaSource", "MediaSource"},
    {"AudioMeter", "AudioComponent"},
    {"AudioMixTrack", "AudioTrack Track"},
    {"AudioPreviewItem"},
    {"AudioSend", "AudioComponent"},
    {"AudioSequenceSource", "SequenceSource"},
    {"AudioSettings"},
    {"AudioSourceItem"},
    {"AudioStream"},
    {"AudioTrackGroup", "MulticamPreviews SubMixTracks TrackGroup TrackPreviews"},
    {"AudioTrackInlet", "Sources"},
    {"AudioTransitionTrackItem", "TransitionTrackItem"},
    {"BE.Marker.LumoCueMarkerData"},
    {"BinProjectItem", "ProjectItemContainer ProjectItem"},
    {"CaptureSettings"},
    {"ChildClipIDSerializer"},
    {"ClipChannelGroupVectorSerializer", "ClipChannelVectors"},
    {"ClipChannelSerializer"},
    {"ClipChannelVectorSerializer", "ClipChannels"},
    {"ClipLoggingInfo"},
    {"ClipProjectItem", "ProjectItem"},
    {"CompileSettings"},
    {"DefaultPanProcessor", "PanProcessor"},
    {"DefaultSequenceSettings"},
    {"Dependency"},
    {"DVDButton"},
    {"DVDChapterPoint"},
    {"DVDChapterPoints", "ChapterPoints"},
    {"DVDImageItem"},
    {"DVDLayoutTree", "ChapterPoints DVDMenuList"},
    {"DVDMarker", "Node"},
    {"DVDMarkers", "DVDMarkers/list Node"},
    {"DVDMenu", "DVDMenuItems"},
    {"DVDTextItem"},
    {"EmptyTrackItem", "TrackItem"},
    {"FileProjectItem", "ProjectItem"},
    {"Link", "TrackItemGroup"},
    {"Marker", "Node"},
    {"Markers", "Markers/list Node"},
    {"MasterClip", "ChildClipIDs Clips Node"},
    {"Media", "Node PluginDependencyMap"},
    {"MonoTo16ChannelPanProcessor", "DirectPanProcessor"},
    {"MonoTo51PanProcessor", "PanProcessor"},
    {"MonoToStereoPanProcessor", "PanProcessor"},
    {"PersistentGroup", "LinkContainer TrackItemGroup"},
    {"PointComponentParam", "Node"},
    {"PreviewMediaSerializer"},
    {"Project", "Node"},
    {"ProjectSettings"},
    {"RootProjectItem", "ProjectItemContainer ProjectItem"},
    {"S51To16ChannelPanProcessor", "DirectPanProcessor"},
    {"S51ToMonoPanProcessor", "PanProcessor"},
    {"S51ToStereoPanProcessor", "PanProcessor"},
    {"ScratchDiskSettings"},
    {"SecondaryContent"},
    {"Sequence", "DVDMarkerOwner MarkerOwner Node PersistentGroupContainer TrackGroups"},
    {"StereoTo16ChannelPanProcessor", "DirectPanProcessor"},
    {"StereoTo51PanProcessor", "PanProcessor"},
    {"StereoToMonoPanProcessor", "PanProcessor"},
    {"StereoToStereoPanProcessor", "PanProcessor"},
    {"SubClip", "Node"},
    {"TimeComponentParam", "Node"},
    {"TimeRemapping", "Node"},
    {"VideoClip", "Clip"},
    {"VideoClipTrack", "ClipTrack"},
    {"VideoClipTrackItem", "ClipTrackItem"},
    {"VideoCompileSettings"},
    {"VideoComponentChain", "ComponentChain"},
    {"VideoComponentParam", "Node"},
    {"VideoFilterComponent", "Component PluginDependencyMap"},
    {"VideoMediaSource", "MediaSource"},
    {"VideoPreviewCompileSettings"},
    {"VideoSequenceSource", "SequenceSource"},
    {"VideoSettings"},
    {"VideoStream"},
    {"VideoTrackGroup", "TrackGroup PreviewItems"},
    {"VideoTransitionTrackItem", "TransitionTrackItem"},
    {"WorkspaceSettings"},
};

// The records of base classes, and lists.
constexpr Row kParts[] = {
    {"AudioComponent", "Component"},
    {"AudioTrack", "ComponentOwner"},
    {"Clip", "MarkerOwner Node"},
    {"ClipItems", "TrackItems"},
    {"ClipTrack", "Track ClipItems TransitionItems"},
    {"ClipTrackItem", "ComponentOwner TrackItem"},
    {"Component", "Node Params"},
    {"ComponentChain", "Components Node"},
    {"Content", "Node"},
    {"DirectPanProcessor", "PanProcessor"},
    {"DVDMarkers/list", "DVDMarker/item"},
    {"LinkContainer", "Links"},
    {"Markers/list", "Marker/item"},
    {"MediaSource", "Content"},
    {"Node", "Properties"},
    {"PanProcessor", "AudioComponent"},
    {"PersistentGroupContainer", "LinkContainer Groups"},
    {"ProjectItem", "Node"},
    {"ProjectItemContainer", "Items"},
    {"SequenceSource", "Content"},
    {"Track", "Node"},
    {"TrackGroup", "Node Tracks"},
    {"TrackGroups", "TrackGroup/item"},
    {"TrackItem", "Node"},
    {"TrackItemGroup", "Node TrackItems"},
    {"TransitionItems", "TrackItems"},
    {"TransitionTrackItem", "PluginDependencyMap TrackItem"},
};
// clang-format on

Structure Expand(const Row& inRow)
{
    Structure structure{ORX::ImmutableString::CreateDynamic(inRow.name.substr(0, inRow.name.find('/'))), {}};
    for (std::string_view rest = inRow.children; !rest.empty();) {
        const std::string_view child = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(child.size() + 1, rest.size()));
        const Row* const part = std::ranges::find(kParts, child, &Row::name);
        structure.children.push_back(Expand(part == std::end(kParts) ? Row{child} : *part));
    }
    return structure;
}

} // namespace

const Structure* Structure::FindChild(ORX::ImmutableString inName) const
{
    const auto found = std::ranges::find(children, inName, &Structure::name);
    return found == children.end() ? nullptr : &*found;
}

const Structure& GetProjectStructure()
{
    struct Root : Structure {
        Root() : Structure(Expand({"KestraneData"}))
        {
            for (const Row& object : kObjects) children.push_back(Expand(object));
        }
    };
    return kelcore::ProcessWide<Root>();
}

} // namespace BE::ProjectLoader
