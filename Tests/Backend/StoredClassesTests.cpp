#include <functional>
#include <gtest/gtest.h>
#include <regex>
#include <set>

#include "BE/Clip/MasterClipFactory.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/ITreeEditor.h"
#include "BE/Core/TreeFactory.h"
#include "BE/Core/TreeItemFactory.h"
#include "BE/Marker/IDVDMarkers.h"
#include "BE/Marker/IMarkers.h"
#include "BE/Project/IProjectSettings.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/ISequencePreset.h"
#include "Backend/Registration.h"
#include "Backend/StoredKeys.h"
#include "Clip/Clip.h"
#include "Component/AudioComponentChain.h"
#include "Component/AudioFader.h"
#include "Component/AudioPanProcessor.h"
#include "Component/VideoComponentChain.h"
#include "Content/IContentPrivate.h"
#include "ORX/ClassFactory.h"
#include "Project/Project.h"
#include "Sequence/ClipTrackItem.h"
#include "Sequence/Sequence.h"
#include "Sequence/Track.h"
#include "Support/Documents.h"
#include "Support/ProjectHost.h"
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

template <class Chain> void GiveClip(const ORX::ORXUnknownRef& inItem)
{
    const ClipTrackItemRef item(inItem);
    const auto footage = MasterClipFactory::CreateMasterClip({MakeMedia()}, kelmediatypes::kTimeDisplay_25Timecode);
    item->SetChildClip(SequenceTestUtils::CreateTestChildClip(footage, item->GetMediaType()));
    item->SetComponentChain(ORX::NewInstance<Chain>());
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
    {kAudioClipTrackItemClassID, GiveClip<AudioComponentChain>},
    {kVideoClipTrackItemClassID, GiveClip<VideoComponentChain>},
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
    {kBinTreeItemClassID,
     [](const auto& object) {
         const auto item = TreeItemFactory::CreateDataTreeItem(u"Item", {}, true, false);
         ExecuteActionWithoutUndoOrNotification(
             ITreeEditorRef(TreeFactory::CreateTree(u""))->CreateAddItemAction(item, ITreeItemRef(object)));
     }},
    {kSequencePresetClassID,
     [](const auto& object) {
         ISequencePresetRef(object)->SetName(u"en_US", u"Film");
         ISequencePresetRef(object)->SetDescription(u"en_US", u"24 frames");
     }},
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

// An object of each class that can be stored by itself.
std::vector<std::pair<std::string, ORX::ORXUnknownRef>> MakeStoredObjects()
{
    RegisterClasses();
    std::vector<std::pair<std::string, ORX::ORXUnknownRef>> objects;
    for (const auto& entry : ORX::ClassFactory::GetRegisteredClasses()) {
        const ORX::ORXUnknownRef object = ORX::CreateClassInstanceRef(entry.id);
        if (!StoredObjectRef(object)) continue;
        if (IAudioTrackRef(object) || IAudioTrackGroupRef(object)) continue; // and these with their routing
        if (const IPropertiesRef properties{object}) SetProperties(properties);
        if (const auto fixture = kFixtures.find(entry.id); fixture != kFixtures.end()) fixture->second(object);
        objects.emplace_back(entry.className, object);
    }
    return objects;
}

// A copy holds all that its original does, under IDs of its own.
void ExpectWholeCopy(const ORX::ORXUnknownRef& inObject)
{
    ORX::ORXUnknownRef copy;
    const auto clone = [&](const auto& object) {
        if (object) copy = object->Clone();
    };
    clone(IClipRef(inObject));
    clone(IComponentRef(inObject));
    clone(IComponentChainRef(inObject));
    clone(IComponentParamRef(inObject));
    clone(IDVDMarkerRef(inObject));
    clone(IDVDMarkersRef(inObject));
    clone(IMarkerRef(inObject));
    clone(IMarkersRef(inObject));
    clone(IMasterClipRef(inObject));
    clone(ITrackGroupRef(inObject));
    clone(ITrackItemRef(inObject));
    clone(ITreeItemRef(inObject));
    clone(TrackRef(inObject));
    clone(Deprecated::IMediaRef(inObject));
    clone(Deprecated::IMediaStreamRef(inObject));
    if (const ISequenceRef sequence{inObject}) copy = sequence->CreateCopy();
    if (!copy) return;
    static const std::regex kIDs("(ID = |> |\n)[0-9a-f-]{36}");
    const auto print = [](const auto& object) { return std::regex_replace(Print(*Write(object)), kIDs, ""); };
    EXPECT_EQ(print(copy), print(inObject));
}

// Covers each class from the day it is registered: both readers bring back what the class writes.
TEST(StoredClasses, ComeBackTheSameOnBothRoads)
{
    for (const auto& [className, object] : MakeStoredObjects()) {
        SCOPED_TRACE(className);
        const auto tree = Write(object);
        const std::string document = Print(*tree);
        EXPECT_EQ(Print(*Write(object)), document);
        EXPECT_EQ(Print(*Write(Read(*tree))), document);
        EXPECT_EQ(Print(*Write(StreamLoader().Read(*tree))), document);
    }
}

// "Color#" for Color0, Color1 and so on.
std::string WithoutNumber(ORX::ImmutableString inKey)
{
    const std::string_view key = inKey.View(), name = key.substr(0, key.find_last_not_of("0123456789") + 1);
    return name.size() < key.size() ? std::string(name) + '#' : std::string(key);
}

// Adds the keys of a record and of all below it, without what hosts put into properties.
void ListKeys(const CompositeValue::Child& inChild, std::map<std::string, std::set<std::string>>& ioKeys)
{
    const auto* const record = std::get_if<const CompositeValue*>(&inChild.value);
    if (!record || inChild.key == Key("Properties")) return;
    for (const auto& children : {(*record)->GetKeyedValues(), (*record)->GetIndexedValues()})
        for (const CompositeValue::Child& child : children) {
            ioKeys[inChild.key.c_str()].insert(WithoutNumber(child.key));
            ListKeys(child, ioKeys);
        }
}

// What a record leaves out as a rule: a text, or a reference to an object of a class, or a list of one.
struct RareValue {
    const char *record, *key, *text;
    kelcore::utility::Guid classID = {};
    const char* item = nullptr;
};
const RareValue kRareValues[] = {
    {"AudioComponentChain", "ChannelType", "1"}, // without one there is no volume
    {"AudioComponentChain", "DefaultVol", "true"},
    {"AudioComponentChain", "FrameRate", "5292000"},
    {"AudioComponentParam", "IsLocked", "true"},
    {"AudioComponentParam", "IsTimeVarying", "false"},
    {"AudioSequenceSource", "AudioPreview", nullptr, kAudioSourceItemClassID},
    {"AudioTrackGroup", "MulticamPreviews", nullptr, kAudioSourceItemClassID, "MulticamPreview"},
    {"AudioTrackGroup", "TrackPreviews", nullptr, kAudioSourceItemClassID, "TrackPreview"},
    {"Clip", "InPoint", "254016000000"},
    {"Clip", "MaintainAudioPitch", "true"},
    {"Clip", "OutPoint", "508032000000"},
    {"Clip", "PlayBackwards", "true"},
    {"Clip", "PlaybackSpeed", "2"},
    {"Content", "EndBoundary", "2540160000000"},
    {"Content", "ProxyMedia", nullptr, kMediaClassID},
    {"Content", "StartBoundary", "0"},
    {"DVDButton", "CurrentText", "Play"},
    {"DVDButton", "ImageLayer0", "7"},
    {"DVDButton", "ImageLayersCount", "1"},
    {"DVDButton", "Justification", "1"},
    {"DVDMenu", "BackgroundAudioClip", nullptr, kMasterClipClassID},
    {"DVDMenu", "BackgroundVideoClip", nullptr, kMasterClipClassID},
    {"DVDMenu", "DefaultBackgroundAudioClip", nullptr, kMasterClipClassID},
    {"DVDMenu", "DefaultBackgroundClip", nullptr, kMasterClipClassID},
    {"DVDTextItem", "Justification", "1"},
    {"ExportPreset", "CompileSettings", nullptr, kCompileSettingsClassID},
    {"FilterPreset", "Component", nullptr, kVideoFilterComponentClassID},
    {"LumoCueMarkerData", "NamePair0", "name"},
    {"LumoCueMarkerData", "NameValuePairsCount", "1"},
    {"LumoCueMarkerData", "ValuePair0", "value"},
    {"Media", "RelativePath", "take.avi"},
    {"OverriddenAudioProperties", "ChannelCount", "2"},
    {"OverriddenAudioProperties", "Duration", "2540160000000"},
    {"OverriddenAudioProperties", "FrameCount", "480000"},
    {"OverriddenAudioProperties", "FrameRate", "5292000"},
    {"OverriddenVideoProperties", "Alpha", "1"},
    {"OverriddenVideoProperties", "Duration", "2540160000000"},
    {"OverriddenVideoProperties", "FAspect", "16,9"},
    {"OverriddenVideoProperties", "FDim", "720,576"},
    {"OverriddenVideoProperties", "Fields", "1"},
    {"OverriddenVideoProperties", "FrameCount", "250"},
    {"OverriddenVideoProperties", "FrameRate", "10160640000"},
    {"OverriddenVideoProperties", "PAR", "16,15"},
    {"PreviewMediaSerializer", "Media", nullptr, kMediaClassID},
    {"ProjectPreset", "ProjectSettings", nullptr, kProjectSettingsClassID},
    {"Tree", "RootBin", nullptr, kBinTreeItemClassID},
    {"TreeItemBase", "Data", nullptr, kPropertyMapClassID},
    {"VideoStream", "CodecType", "7"},
    {"VideoStream", "IgnoreAlpha", "true"},
    {"VideoStream", "InvertAlpha", "true"},
    {"VideoStream", "IsContinuousTime", "true"},
    {"VideoStream", "IsFrameRateOverridden", "true"},
    {"VideoStream", "IsNumberedStills", "true"},
    {"VideoStream", "IsStill", "true"},
    {"VideoStream", "RemovePulldown", "1"},
};

// To the record and all below it. What the class reads of them it has to write again, and to copy.
void AddRareValues(ValueTree& ioTree, const CompositeValue::Child& inChild)
{
    const auto* const found = std::get_if<const CompositeValue*>(&inChild.value);
    if (!found || !*found) return;
    auto& record = const_cast<CompositeValue&>(**found);
    for (const auto& children : {record.GetKeyedValues(), record.GetIndexedValues()})
        for (const CompositeValue::Child& child : children) AddRareValues(ioTree, child);
    for (const auto& [name, key, text, classID, item] : kRareValues) {
        if (inChild.key.View() != name) continue;
        const auto immutableKey = ORX::ImmutableString::CreateStatic(key);
        StoredValue value = std::string_view(text ? text : "");
        if (!text) {
            value = UniqueObjectRefValue{classID};
            ioTree.uniqueObjects[classID] = {nullptr, immutableKey, ORX::CreateClassInstanceRef(classID)};
        }
        if (item)
            record.CreateComposite(immutableKey).AddIndexedValue(0, ORX::ImmutableString::CreateStatic(item), value);
        else if (const StoredValue* const usual = record.FindValue(immutableKey))
            const_cast<StoredValue&>(*usual) = value;
        else
            record.AddValue(immutableKey, value);
    }
}

// A field that is neither written nor read any more would pass every comparison of one document with the next.
TEST(StoredClasses, HoldEveryKey)
{
    ProjectHost host;
    std::map<std::string, std::set<std::string>> keys;
    const auto list = [&](const ValueTree& tree) {
        for (const auto& each : tree.root.GetIndexedValues()) ListKeys(each, keys);
        for (const auto& [id, each] : tree.uniqueObjects) ListKeys({each.className, each.value}, keys);
    };
    auto objects = MakeStoredObjects();
    const IProjectRef project = host.MakeRichProject();
    std::vector<ISequenceRef> sequences;
    project->GetSequences(sequences);
    // The effects of a copy know where they are used.
    for (const ISequenceRef& each : sequences) AddSequenceToProject(project, each->CreateCopy(), host.sourceFactory);
    objects.emplace_back("the rich project", project);
    for (const auto& [name, object] : objects) {
        SCOPED_TRACE(name);
        const auto tree = Write(object);
        list(*tree);
        for (const auto& each : tree->root.GetIndexedValues()) AddRareValues(*tree, each);
        for (const auto& [id, each] : std::map(tree->uniqueObjects)) AddRareValues(*tree, {each.className, each.value});
        EXPECT_NO_THROW({
            const ORX::ORXUnknownRef read = Read(*tree);
            list(*Write(read));
            ExpectWholeCopy(read); // after the write, which forgets the relative paths of media
        });
    }
    std::string text = "\n";
    for (const auto& [record, names] : keys) {
        text += record + ':';
        for (const std::string& name : names) {
            if (text.size() - text.rfind('\n') + name.size() > 119) text += "\n   ";
            text += ' ' + name;
        }
        text += '\n';
    }
    EXPECT_EQ(text, kStoredKeys);
}

// Another value of the same type.
std::string MakeOther(std::string text)
{
    if (text == "true") return "false";
    if (text == "false") return "true";
    if (text.empty()) return "x";
    if (text.size() > 17 && text.find_first_of(",-", 1) == text.npos) return "1048576"; // no limit, or no time
    text.back() = text.back() == '1' ? '2' : '1';
    return text;
}

void VisitValues(const CompositeValue& inRecord, const std::function<void(CompositeValue::Child&)>& inVisit)
{
    for (const auto& children : {inRecord.GetKeyedValues(), inRecord.GetIndexedValues()})
        for (const CompositeValue::Child& child : children) {
            if (child.key == Key("Properties")) continue;
            if (std::holds_alternative<std::string_view>(child.value) || std::holds_alternative<Bytes>(child.value))
                inVisit(const_cast<CompositeValue::Child&>(child));
            if (const auto* const record = std::get_if<const CompositeValue*>(&child.value))
                VisitValues(**record, inVisit);
        }
}

// New objects are alike, so a value that the readers or a copy miss shows only when it is another one.
TEST(StoredClasses, BringBackEveryValue)
{
    // These depend on the class, on other values, or on what is there besides. InUse is left out when true.
    const std::set<std::string> kTied = {"AssignedChannel#",
                                         "ColorMapSize",
                                         "CurrentValue",
                                         "EditingModeGUID.Mac",
                                         "EditingModeGUID.Win",
                                         "EndBoundary",
                                         "First",
                                         "FontMapSize",
                                         "GroupRefCount",
                                         "ImageLayersCount",
                                         "InUse",
                                         "Keyframes",
                                         "KeyframeSetSize",
                                         "LinkRefCount",
                                         "MediaType",
                                         "NameValuePairsCount",
                                         "NumInputChannels",
                                         "PreviewPresetFileName.Mac",
                                         "PreviewPresetFileName.Win",
                                         "PreviewPresetVideoCodec.Mac",
                                         "PreviewPresetVideoCodec.Win",
                                         "SequenceID",
                                         "SizeMapSize",
                                         "StartBoundary",
                                         "StartKeyframePosition",
                                         "TimecodeFormat",
                                         "UnderlineMapSize"};
    // A copy gets these from its new place, makes them anew, or does without.
    const std::set<std::string_view> kNotCopied = {
        "AlternateTapeName", "ConformedAudioPath", "FilterPreset", "ID",
        "IsProxy",           "LogComment",         "TapeName",     "TrackRefCount"};
    const ORX::UInt8 kOtherBytes[] = {1, 2};
    for (const auto& [className, object] : MakeStoredObjects()) {
        SCOPED_TRACE(className);
        const auto tree = Write(object);
        const IUniqueSerializeableRef unique(object);
        const CompositeValue& record =
            unique ? *tree->uniqueObjects.at(unique->GetUniqueID()).value : RecordOf(*tree, 1);
        VisitValues(record, [&](CompositeValue::Child& child) {
            if (kTied.contains(WithoutNumber(child.key))) return;
            SCOPED_TRACE(child.key.c_str());
            const StoredValue old = child.value;
            std::string other;
            if (const auto* const text = std::get_if<std::string_view>(&old))
                child.value = std::string_view(other = MakeOther(std::string(*text)));
            else
                child.value = Bytes(kOtherBytes);
            const std::string document = Print(*tree);
            const ORX::ORXUnknownRef read = Read(*tree);
            EXPECT_EQ(Print(*Write(read)), document);
            EXPECT_EQ(Print(*Write(StreamLoader().Read(*tree))), document);
            if (!kNotCopied.contains(child.key.View())) ExpectWholeCopy(read);
            child.value = old;
        });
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
