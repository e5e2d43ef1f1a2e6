/*
 * Holds a table of class IDs against the class registry of a started backend: each ID must be
 * registered under the name beside it and must make an object. The check runs only from the table
 * to the registry, so a registered class without a row passes unnoticed, and a new class is
 * covered once it gets a row. A changed ID or a renamed class makes its row fail. The rows stand
 * in byte order of their names, which puts DVDTextItem before DefaultPanProcessor, but the test
 * does not depend on that.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "BE/Backend.h"
#include "ORX/ClassFactory.h"

namespace BE {
namespace {

// People's files and hosts name classes by these IDs. A round trip would not notice if one changed.
constexpr std::pair<std::string_view, std::string_view> kClasses[] = {
    {"b8830d03-de02-41ee-84ec-fe566dc70cd9", "AudioClip"},
    {"097f6203-99ae-11d5-84f2-8cf14bde7040", "AudioClipTrack"},
    {"064ec682-9ba6-11d5-af2d-9ca32c7d6164", "AudioClipTrackItem"},
    {"34b10007-ab6d-49a7-bac5-7b60d919e387", "AudioCompileSettings"},
    {"3cb131d1-d3c0-47ae-a19a-bdf75ea11674", "AudioComponentChain"},
    {"1a38c583-ed5c-11d5-abc4-c1cbf61ec590", "AudioFader"},
    {"d77a90a0-6c9e-44bf-9b20-de8c21168fe1", "AudioFilterComponent"},
    {"f588da05-fc2a-4fbc-9383-74d653b379e3", "AudioMediaContent"},
    {"ab8eca79-6d07-4b06-aa94-f4c21d3f7061", "AudioMediaStream"},
    {"72ea4700-f615-11d5-abc4-c186585e63e0", "AudioMeter"},
    {"4b1d8400-e89e-11d5-abc4-a1a13b1e80a0", "AudioMixTrack"},
    {"4a394481-f491-11d5-abc4-c187665e55e0", "AudioSend"},
    {"e8d4cc83-38cb-491f-9d94-e5f7e3b205ee", "AudioSequenceContent"},
    {"6baf5521-b132-4634-840e-13cec5bc86a4", "AudioSettings"},
    {"104414bf-0ec6-4a80-a37e-1d6b2baf6280", "AudioSourceItem"},
    {"0b5cf52f-2b85-4863-890b-8844b64ecfe9", "AudioStream"},
    {"9b9238b9-53a8-4cc3-b03f-b36246d052e6", "AudioTrackGroup"},
    {"be3af080-e8c6-11d5-abc4-a1c6d5dee670", "AudioTrackInlet"},
    {"23f687b6-9c5a-42f4-bea1-e7b3e28e7082", "AudioTransitionTrackItem"},
    {"dbfd6653-24da-480e-a35e-ba45e9504e4b", "BinProjectItem"},
    {"5e0f46fa-384f-4c09-bc53-0b8e2b7005b5", "BinTreeItem"},
    {"328c2aa2-47f9-4211-805b-b6a6dbd4ca29", "CaptureSettings"},
    {"e0c58dc9-dbdd-4166-aef7-5db7e3f22e84", "ChildClip"},
    {"4e5c7474-0c8b-4b51-908f-1f5b607dc751", "ChildClipIDSerializer"},
    {"a3127a8c-95d4-456e-a7f5-171b3f922426", "ClipChannelGroupVectorSerializer"},
    {"5c89aa7a-89a6-4483-becd-f2b1def42316", "ClipChannelSerializer"},
    {"333d203b-3a53-4195-8894-fc7523ff3dc7", "ClipChannelVectorSerializer"},
    {"77ab7fdd-dcdf-465d-9906-7a330ca1e738", "ClipLoggingInfo"},
    {"cb4e0ed7-aca1-4171-8525-e3658dec06dd", "ClipProjectItem"},
    {"18a35d66-597e-4157-b783-938b5bec3547", "CompileSettings"},
    {"96396ae0-bb1b-42d9-88ff-2167cc58967a", "CompoundAction"},
    {"3a0e1f90-4925-4e63-96ab-e7e17f4840d6", "DVDButton"},
    {"2b5c9e12-4074-4dc5-a074-b6cfbeb95ea2", "DVDChapterPoint"},
    {"34752131-bb15-4011-ad35-b373ee811ea0", "DVDChapterPoints"},
    {"444ceaea-c9d1-4ca7-a190-3c3c88f1e233", "DVDImageItem"},
    {"32923dc7-77cb-40f0-8afb-b3baa65895b9", "DVDLayoutTree"},
    {"8e619f0a-6a9f-48eb-91af-a0fb1d6d8599", "DVDMarker"},
    {"efb6b9f5-5b1c-4eaa-83ef-d6f93b0cac79", "DVDMarkers"},
    {"f93cbf6c-b2c6-460f-aeb4-b556fa93204f", "DVDMenu"},
    {"2aabf1c5-fbb7-475a-8e9c-52f84670be7a", "DVDMenuItem"},
    {"c70ce81b-f48f-490b-b114-429683e59a0d", "DVDTextItem"},
    {"33a94282-ee2c-11d5-abc4-c1cd7f9e3c10", "DefaultPanProcessor"},
    {"567bdf53-d6d9-4d61-b2f1-f4834bebea9b", "DefaultSequenceSettings"},
    {"c1cffe9c-85f0-4a63-9e0a-27bcf0517f0d", "EmptyTrackItem"},
    {"25d33ce0-2c1f-453a-9609-785b58f6e587", "ExportPreset"},
    {"b28f14fe-793f-45be-bb28-fb82644995f4", "FileProjectItem"},
    {"ee52a7d2-069e-47f7-aa30-e3e3286b65a3", "FilterPreset"},
    {"149d4ea5-a7d4-4b34-9bb7-16d783904bf2", "Link"},
    {"9861be9e-a80d-432f-9b8c-78aa1485bfa1", "LumoCueMarkerData"},
    {"a45508e0-3ff7-4d04-90a7-2e0dfff4c910", "Marker"},
    {"bee50706-b524-416c-9f03-b596ce5f6866", "Markers"},
    {"fb11c33a-b0a9-4465-aa94-b6d5db2628cf", "MasterClip"},
    {"7a5c103e-f3ac-4391-b6b4-7cc3d2f9a7ff", "Media"},
    {"8c9778ad-af4e-4e98-99fe-542f4eda2dac", "MonoTo16ChannelPanProcessor"},
    {"5b61de83-eef0-11d5-abc4-c1cf9c9e1f30", "MonoTo51PanProcessor"},
    {"33a94283-ee2c-11d5-abc4-c1cd7f9e3c10", "MonoToStereoPanProcessor"},
    {"1ac6a2b8-c5d2-4c67-a4a0-9e36ca1506c3", "OverriddenAudioProperties"},
    {"3d5147cd-99dd-4ce6-bf86-3d63969d7690", "OverriddenVideoProperties"},
    {"6700f4ad-0996-4378-a60c-df97367023a6", "PersistentGroup"},
    {"f06902ec-e637-4744-a586-c26202143e36", "Preferences"},
    {"4b190d10-7d70-488c-9ad0-a45d2f73959d", "PreviewCache"},
    {"a3cdecce-0e72-4ad3-8b59-aa53b1b54070", "PreviewMediaSerializer"},
    {"62ad66dd-0dcd-42da-a660-6d8fbde94876", "Project"},
    {"998e1e7f-6ce3-44e3-ab65-fed134dce01a", "ProjectItemSelection"},
    {"8261b64a-36b7-4177-a7ff-6e8402fafdc5", "ProjectPreset"},
    {"50c16708-a1a1-4d2f-98d5-4e283ae28353", "ProjectSettings"},
    {"9fff0b33-741a-4819-8e4e-d3d113d0877d", "PropertyActions"},
    {"438d29fd-1954-48e2-9df3-5f96126af53a", "PropertyMap"},
    {"1c307a89-9318-47d7-a583-bf2553736543", "RootProjectItem"},
    {"f135f697-20e3-4a36-8ee1-355deb9ea1ae", "S51To16ChannelPanProcessor"},
    {"52454002-efca-11d5-abc4-c1cf8f1e2ca0", "S51ToMonoPanProcessor"},
    {"52454004-efca-11d5-abc4-c1cf8f1e2ca0", "S51ToStereoPanProcessor"},
    {"4c6ed82b-a81c-4df1-8bd0-750504c4b560", "ScratchDiskSettings"},
    {"f9d004b5-cb04-4e2f-af6f-64fadc2c4be9", "SecondaryContent"},
    {"6a15d903-8739-11d5-af2d-9b7855ad8974", "Sequence"},
    {"5e73dd7e-4f86-4917-80eb-08ddb2f4a5f3", "SequencePreset"},
    {"8fee35d6-84d2-49bc-b803-16f46fea74e3", "SharedClipVector"},
    {"1a356806-5dc5-4e2f-914c-d8353e1a6581", "StereoTo16ChannelPanProcessor"},
    {"52454000-efca-11d5-abc4-c1cf8f1e2ca0", "StereoTo51PanProcessor"},
    {"5b61de81-eef0-11d5-abc4-c1cf9c9e1f30", "StereoToMonoPanProcessor"},
    {"7bf86a01-efbe-11d5-abc4-c1ce2b1e9090", "StereoToStereoPanProcessor"},
    {"ace5148e-9c9b-40ed-9f82-64cb67308464", "TimeRemapping"},
    {"177f2841-dd5b-43bd-9d9a-79e231bd47dd", "Tree"},
    {"025f59ac-1f29-42c0-9897-ada1059bd547", "TreeItem"},
    {"474acfb5-4a80-406e-8bf5-3da3a1c739c3", "TreeItemSelection"},
    {"ec36dc6d-d5f9-416d-80b2-932ceff3350a", "UndoStack"},
    {"9308dbef-2440-4acb-9ab2-953b9a4e82ec", "VideoClip"},
    {"f68dcd81-8805-11d5-af2d-9bfa89d4ddd4", "VideoClipTrack"},
    {"368b0406-29e3-4923-9fcd-094fbf9a1089", "VideoClipTrackItem"},
    {"db372db5-7de2-4d3c-98ae-f42659d77b22", "VideoCompileSettings"},
    {"0970e08a-f58f-4108-b29a-1a717b8e12e2", "VideoComponentChain"},
    {"d10da199-beea-4dd1-b941-ed3a78766d50", "VideoFilterComponent"},
    {"e64ddf74-8fac-4682-8aa8-0e0ca2248949", "VideoMediaContent"},
    {"f96a5cae-a75d-496c-af1f-00ff3bd79004", "VideoMediaStream"},
    {"1c1976a6-26e2-454e-a788-8d0848a2312a", "VideoPreviewCache"},
    {"b447abe2-525c-43a1-af8d-bf89e3521b81", "VideoPreviewCompileSettings"},
    {"4752dfa9-7a7e-4a3b-a25b-cafde1a8d036", "VideoSequenceContent"},
    {"58474264-30c4-43a2-bba5-dc0812df8a3a", "VideoSettings"},
    {"a36e4719-3ec6-4a0c-ab11-8b4aab377aa5", "VideoStream"},
    {"9e9abf7a-0918-49c2-91ae-991b5dde77bb", "VideoTrackGroup"},
    {"3eeaed31-f78e-4144-b8e8-077656517181", "VideoTransitionTrackItem"},
    {"c4372273-e1aa-4683-98aa-a2ceadf3066c", "WorkspaceSettings"},
    {"543d007e-e30e-40b2-baec-b6cac30151bc", "XMLFileReader"},
    {"3f597b83-520b-42b7-a8ef-ff37aedac65f", "XMLFileWriter"},
    {"23be2973-c157-40bb-8323-455043f00af8", "XMLStringReader"},
    {"21680a0e-4c82-4ae0-8ef9-bc670ea57c20", "XMLStringWriter"},
};

// Each row is tested twice, by its name in the registry and by making objects. Making objects
// alone would not do, because some IDs differ in a single digit: 33a94282 is DefaultPanProcessor
// and 33a94283 is MonoToStereoPanProcessor. If these two were swapped, both would still make an
// object, and only the names would tell. The checks in the loop are all EXPECT, so one bad row
// hides no other and Shutdown is still reached.
TEST(ClassIDs, MakeTheClassesThatTheyAlwaysStoodFor)
{
    // Has to come before the registry is read, because it is Initialize that makes the backend's
    // classes known.
    Initialize();
    // Read once and kept in a variable, since the iterators found in the loop point into it.
    const auto registered = ORX::ClassFactory::GetRegisteredClasses();
    for (const auto& [text, name] : kClasses) {
        // Adds the class name to each failure in this pass. Without it, a failed creation would
        // not say which row it belongs to.
        SCOPED_TRACE(name);
        // The same Guid serves the lookup and the creation, so both halves of the pass speak of
        // one class.
        const kelcore::utility::Guid id(text);
        // Compares the id member of each entry and stops at the first match, so the name of that
        // entry is the one that counts.
        const auto entry = std::ranges::find(registered, id, &ORX::ClassFactory::ClassEntry::id);
        // An ID that is not registered gives an empty name. No row has one, so the check fails and
        // shows the expected class, and the end iterator is never dereferenced.
        EXPECT_EQ(entry == registered.end() ? "" : entry->className, name);

        // Both references are held at the same time. If the first were released before the second
        // was made, a new object could take over its address and pass for the same one.
        const ORX::ORXUnknownRef first = ORX::CreateClassInstanceRef(id), second = ORX::CreateClassInstanceRef(id);
        // The comparison below cannot replace this check: two empty references are equal too,
        // which would look right for a class that is to exist once.
        EXPECT_TRUE(first);
        // The ending fits two rows, PreviewCache and VideoPreviewCache, where both calls must
        // return one shared object. In every other row, VideoPreviewCompileSettings included, each
        // call must make a new one. A further class that exists once would need this condition
        // widened, unless its name ends the same way.
        EXPECT_EQ(first == second, name.ends_with("PreviewCache")) << "only these exist once";
    }
    // The references of the last row ended with its pass through the loop, so the test itself
    // holds no object when the backend goes down.
    Shutdown();
}

} // namespace
} // namespace BE
