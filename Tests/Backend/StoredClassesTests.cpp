#include <functional>
#include <gtest/gtest.h>
#include <set>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/IProperties.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "Backend/Registration.h"
#include "Clip/Clip.h"
#include "Component/AudioFader.h"
#include "Component/AudioPanProcessor.h"
#include "Content/IContentPrivate.h"
#include "ORX/ClassFactory.h"
#include "Project/Project.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Sequence.h"
#include "Support/Documents.h"
#include "Support/TestMedia.h"
#include "Support/TestSequence.h"
#include "TestCode/Sequence/SequenceTestUtils.h"

namespace {

using namespace BE;
using namespace BE::Test;

void AddVolumeAndMute(const ORX::ORXUnknownRef& inComponent)
{
    IComponentRef(inComponent)->SetParams(AudioFader::Create(1.0f)->GetAllParams());
}
void AddPannerParams(const ORX::ORXUnknownRef& inPanner) { dynamic_cast<AudioPanProcessor&>(*inPanner).CreateParams(); }
void GiveMedia(const ORX::ORXUnknownRef& inContent) { IContentPrivateRef(inContent)->Retarget(MakeMedia()); }
void GiveSequence(const ORX::ORXUnknownRef& inContent) { IContentPrivateRef(inContent)->Retarget(MakeSequence()); }

// The records that it writes exist from the first read on.
void ReadNothing(const ORX::ORXUnknownRef& inObject)
{
    IObjectSerializeableRef(inObject)->SerializeInFromObject(Object(kRootKey));
}

void PlayFirstClipOfMedia(const ORX::ORXUnknownRef& inClip)
{
    const ClipRef clip(inClip);
    const IClipRef model = MasterClipFactory::CreateMasterClip({MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode)
                               ->GetClip(clip->GetMediaType(), 0);
    clip->Initialize(model->GetContent(), model->GetFrameRate());
}

void GiveSound(const ORX::ORXUnknownRef& inItem)
{
    const auto footage = MasterClipFactory::CreateMasterClip({MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode);
    ClipTrackItemRef(inItem)->SetChildClip(SequenceTestUtils::CreateTestChildClip(footage, kMediaType_Audio));
}

// A load gives the first time display a value when it has none.
IProjectSettingsRef MakeProjectSettings()
{
    const IProjectSettingsRef settings(ORX::CreateClassInstanceRef(kProjectSettingsClassID));
    settings->SetVideoTimeDisplayInitial(kelmediatypes::kTimeDisplay_Frames);
    return settings;
}

// Makes what a new object needs before it can be written, for classes that cannot be written empty.
const std::map<kelcore::utility::Guid, std::function<void(const ORX::ORXUnknownRef&)>> kFixtures = {
    {kAudioClipClassID, PlayFirstClipOfMedia},
    {kVideoClipClassID, PlayFirstClipOfMedia},
    {kAudioClipTrackItemClassID, GiveSound},
    {kSequenceClassID,
     [](const auto& object) {
         SequenceRef(object)->CreateMarkers();
         SequenceRef(object)->CreateDVDMarkers();
     }},
    {kProjectClassID, [](const auto& object) { ProjectRef(object)->Initialize(u"Film", MakeProjectSettings()); }},
    {kAudioFaderClassID, AddVolumeAndMute},
    {kAudioMediaContentClassID, GiveMedia},
    {kVideoMediaContentClassID, GiveMedia},
    {kAudioSequenceContentClassID, GiveSequence},
    {kVideoSequenceContentClassID, GiveSequence},
    {kDVDButtonClassID, ReadNothing},
    {kDVDLayoutTreeClassID, ReadNothing},
    {kDVDTextItemClassID, ReadNothing},
    {kAudioSendClassID, AddVolumeAndMute},
    {kMonoTo51PanProcessorClassID, AddPannerParams},
    {kMonoToStereoPanProcessorClassID, AddPannerParams},
    {kStereoTo51PanProcessorClassID, AddPannerParams},
    {kStereoToStereoPanProcessorClassID, AddPannerParams},
    {kProjectSettingsClassID, [](const auto& object) { IProjectSettingsRef(object)->CopyFrom(MakeProjectSettings()); }},
};

// One property of each kind that is stored.
void SetProperties(const IPropertiesRef& inProperties)
{
    const IPropertiesRef map(ORX::CreateClassInstanceRef(kPropertyMapClassID));
    for (const IPropertiesRef& properties : {map, inProperties}) {
        properties->SetValue(Key("Text"), SerializeableValue<kelcore::UTF16String>(u"<&>"), true);
        properties->SetBinary(Key("Bytes"), {1, 2}, true);
    }
    inProperties->SetObject(Key("Object"), map, true);
}

// Covers each class from the day it is registered: both readers bring back what the class writes.
TEST(StoredClasses, ComeBackTheSameOnBothRoads)
{
    RegisterClasses();
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        SCOPED_TRACE(entry.className);
        const ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(entry.id);
        if (!StoredObjectRef(object)) continue;
        if (IAudioTrackRef(object) || IAudioTrackGroupRef(object)) continue; // and these with their routing
        if (const IPropertiesRef properties{object}) SetProperties(properties);
        if (const auto fixture = kFixtures.find(entry.id); fixture != kFixtures.end()) fixture->second(object);

        const auto tree = Write(object);
        const std::string document = Print(*tree);
        EXPECT_EQ(Print(*Write(object)), document);
        EXPECT_EQ(Print(*Write(Read(*tree))), document);
        EXPECT_EQ(Print(*Write(StreamLoader().Read(*tree))), document);
    }
}

// The loader would pass over the objects of a class that its table lacks.
TEST(StoredClasses, AreKnownToTheLoaderOfProjects)
{
    const std::set<std::string_view> kNeverAnObjectOfAProject = {"BinTreeItem",
                                                                 "ExportPreset",
                                                                 "FilterPreset",
                                                                 "LumoCueMarkerData",
                                                                 "OpaquePersistentProperty",
                                                                 "Preferences",
                                                                 "ProjectPreset",
                                                                 "PropertyActions",
                                                                 "PropertyMap",
                                                                 "SequencePreset",
                                                                 "SharedClipVector",
                                                                 "AudioMediaStream",
                                                                 "VideoMediaStream",
                                                                 "OverriddenAudioProperties",
                                                                 "OverriddenVideoProperties",
                                                                 "Tree",
                                                                 "TreeItem"};
    RegisterClasses();
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        const StoredObjectRef object(ORX::CreateClassInstanceRef(entry.id));
        if (!object || kNeverAnObjectOfAProject.contains(object->GetClassName().View())) continue;
        EXPECT_TRUE(ProjectLoader::GetProjectStructure().FindChild(object->GetClassName()))
            << object->GetClassName().c_str();
    }
}

} // namespace
