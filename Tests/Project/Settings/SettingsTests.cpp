/*
 * Puts settings objects, presets, editing mode conversion and the project log through their public
 * interfaces. The settings tests follow a value from its setter into a fresh copy, and through a
 * written tree into two readers. That tree, printed as text, also shows under which key a value is
 * stored. Further tests feed in hand-made trees of old versions, preset files and small XML
 * converter lists in a temporary folder. Class registration, the directory registry and the LC_ALL
 * variable are state of the whole process, so they have to be set before the objects that rely on
 * them are made or asked.
 */
#include <gmock/gmock.h>

#include "BE/Backend.h"
#include "BE/Core/ClassIDs.h"
#include "BE/Core/DocumentResults.h"
#include "BE/Project/IExportPreset.h"
#include "BE/Project/IProjectPreset.h"
#include "BE/Project/IScratchDiskSettings.h"
#include "BE/Project/IWorkspaceSettings.h"
#include "BE/Project/ProjectLog.h"
#include "Backend/Registration.h"
#include "Core/ClassIDs.h"
#include "Core/Serializer.h"
#include "MF/PixelAspect.h"
#include "Support/Documents.h"
#include "Support/TemporaryFolder.h"
#include "kelcore/Contract.h"

namespace {

using namespace BE;
using namespace BE::Test;
using namespace kelmediatypes;
using kelcore::utility::Guid;
using testing::HasSubstr;

// Holds what a text format easily damages: a tab, markup characters, a character that takes two
// UTF-16 units, and a line break at the very end, which trimming would lose.
const kelcore::UTF16String kText = u"a\t<b> & \U0001F3AC\n";
// The zero byte would cut the data short if it were handled as a C string, and 255 would change if
// a byte were widened with its sign.
const MF::BinaryData kData{0, 255, 7};
constexpr Guid kID{"11111111-2222-3333-4444-555555555555"};

// Creates the object by class ID alone, as a loader would, and holds it through the interface I.
// The classes must be registered by then, which the fixtures see to before their first test.
template <class I> ORX::InterfaceRef<I> Make(const Guid& inClassID)
{
    return ORX::InterfaceRef<I>(ORX::CreateClassInstanceRef(inClassID));
}

// What CopyFrom and the two readers make of an object.
template <class I> std::vector<ORX::InterfaceRef<I>> CopiesOf(const ORX::InterfaceRef<I>& inObject)
{
    // The empty copy gets its class from the object itself, so callers pass no ID, and CopyFrom
    // works between two objects of one class.
    const auto copy = Make<I>(ISerializeableRef(inObject)->GetClassID());
    copy->CopyFrom(inObject);
    const auto tree = Write(inObject);
    // Both readers get the same tree, so a difference between the last two results comes from the
    // reader and not from the writing. The order is fixed: CopyFrom, Read, StreamLoader.
    return {copy, ORX::InterfaceRef<I>(Read(*tree)), ORX::InterfaceRef<I>(StreamLoader().Read(*tree))};
}

// The key of the first line in which the documents of two objects differ.
std::string FirstChangedKey(const ORX::ORXUnknownRef& inBefore, const ORX::ORXUnknownRef& inAfter)
{
    // Walks both printed documents in step and stops at the first pair of lines that differ. The
    // result is empty if the documents are equal, and also if one merely continues where the other
    // ends, because the loop stops as soon as either runs out.
    std::istringstream before(Print(*Write(inBefore))), after(Print(*Write(inAfter)));
    std::string key;
    for (std::string a, b; key.empty() && std::getline(before, a) && std::getline(after, b);)
        if (a != b) std::istringstream(a) >> key;
    // The stream extraction skips the indent and stops at the next blank, so a line such as "
    // Quality = 50" yields "Quality". The key comes from the first document, not the second.
    return key;
}

// Ties a class ID to the interface I, so that a test names the class once and then lists its
// fields with one call each.
template <class I>
struct Fields {
    Guid classID;

    // Value is deduced from the getter alone. The type_identity_t keeps inValue out of the
    // deduction, so that -7 or {1, 2, 30, 40} converts to whatever the getter returns. Argument is
    // deduced separately, since a setter may take a reference where the getter returns a value.
    template <class Value, class Argument>
    void Check(const char* inKey, Value (I::*inGet)() const, void (I::*inSet)(Argument),
               const std::type_identity_t<Value>& inValue) const
    {
        const auto object = Make<I>(classID);
        (*object.*inSet)(inValue);
        // Compares an untouched object with one that had a single setter called. The value passed
        // must therefore differ from the default, or no line changes, the key comes back empty and
        // the check fails. It fails too if the setter alters a field that is printed earlier.
        EXPECT_EQ(FirstChangedKey(Make<I>(classID), object), inKey);
        for (const auto& copy : CopiesOf(object)) EXPECT_TRUE((*copy.*inGet)() == inValue) << inKey;
    }
};

struct Settings : testing::Test {
    // Runs once for each test suite, not for each test. EditingModes inherits it, so a full run
    // calls RegisterClasses twice.
    static void SetUpTestSuite() { RegisterClasses(); }
};

TEST_F(Settings, KeepEveryFieldUnderItsKeyInCopiesAndOnBothRoads)
{
    {
        using I = IAudioSettings;
        const Fields<I> fields{kAudioSettingsClassID};
        fields.Check("FrameRate", &I::GetFrameRate, &I::SetFrameRate, kFrameRate_Audio44100);
        fields.Check("ChannelType", &I::GetChannelType, &I::SetChannelType, MF::kAudioChannelType_51);
    }
    {
        using I = IAudioCompileSettings;
        const Fields<I> fields{kAudioCompileSettingsClassID};
        // This number is above 2147483647, so it survives only if it is written and read as
        // unsigned 32 bits. The -7 in the next lines does the same for signed fields.
        fields.Check("Compressor", &I::GetCompressor, &I::SetCompressor, 0xF0E1D2C3);
        fields.Check("Interleave", &I::GetInterleave, &I::SetInterleave, -7);
        fields.Check("SampleType", &I::GetSampleType, &I::SetSampleType, -7);
        fields.Check("CodecPrivateData", &I::GetCodecPrivateData, &I::SetCodecPrivateData, kData);
    }
    {
        using I = ICaptureSettings;
        const Fields<I> fields{kCaptureSettingsClassID};
        fields.Check("RecordModuleDisplayName", &I::GetRecordModuleDisplayName, &I::SetRecordModuleDisplayName, kText);
        fields.Check("SupportedFileExtension", &I::GetSupportedFileExtension, &I::SetSupportedFileExtension, kText);
        fields.Check("RecorderID", &I::GetRecorderID, &I::SetRecorderID, kID);
        fields.Check("VideoFrameRate", &I::GetVideoFrameRate, &I::SetVideoFrameRate, kFrameRate_Audio44100);
        // Four different numbers, so that two sides swapped while writing or reading would show.
        fields.Check("VideoFrameSize", &I::GetVideoFrameSize, &I::SetVideoFrameSize, {1, 2, 30, 40});
        fields.Check("VideoCompressorFourCC", &I::GetVideoCompressorFourCC, &I::SetVideoCompressorFourCC, 0xF0E1D2C3);
        fields.Check("VideoCompressorDisplayName", &I::GetVideoCompressorDisplayName, &I::SetVideoCompressorDisplayName,
                     kText);
        fields.Check("AudioCompressorFourCC", &I::GetAudioCompressorFourCC, &I::SetAudioCompressorFourCC, 0xF0E1D2C3);
        fields.Check("AudioCompressorDisplayName", &I::GetAudioCompressorDisplayName, &I::SetAudioCompressorDisplayName,
                     kText);
        fields.Check("AudioFrameRate", &I::GetAudioFrameRate, &I::SetAudioFrameRate, kFrameRate_Audio44100);
        fields.Check("AudioSampleType", &I::GetAudioSampleType, &I::SetAudioSampleType, -7);
        fields.Check("AudioChannelType", &I::GetAudioChannelType, &I::SetAudioChannelType, -7);
        fields.Check("CapturePrefs0", &I::GetCapturePrefs0, &I::SetCapturePrefs0, kData);
        fields.Check("AbortCaptureOnDroppedFrames", &I::GetAbortCaptureOnDroppedFrames,
                     &I::SetAbortCaptureOnDroppedFrames, true);
    }
    {
        using I = ICompileSettings;
        const Fields<I> fields{kCompileSettingsClassID};
        fields.Check("CompilerClassIDFourCC", &I::GetCompilerClassIDFourCC, &I::SetCompilerClassIDFourCC, 0xF0E1D2C3);
        fields.Check("CompilerFourCC", &I::GetCompilerFourCC, &I::SetCompilerFourCC, 0xF0E1D2C3);
        fields.Check("CompilerPrefsData", &I::GetCompilerPrefsData, &I::SetCompilerPrefsData, kData);
        // A new object exports video and audio, so false is the value that makes a change here,
        // whereas BeepWhenFinished needs true.
        fields.Check("ExportVideo", &I::GetExportVideo, &I::SetExportVideo, false);
        fields.Check("ExportAudio", &I::GetExportAudio, &I::SetExportAudio, false);
        fields.Check("AddToProjectWhenFinished", &I::GetAddToProjectWhenFinished, &I::SetAddToProjectWhenFinished,
                     false);
        fields.Check("BeepWhenFinished", &I::GetBeepWhenFinished, &I::SetBeepWhenFinished, true);
        fields.Check("ExportWorkAreaOnly", &I::GetExportWorkAreaOnly, &I::SetExportWorkAreaOnly, true);
        fields.Check("EmbedProjectLink", &I::GetEmbedProjectLink, &I::SetEmbedProjectLink, true);
    }
    {
        using I = IVideoSettings;
        const Fields<I> fields{kVideoSettingsClassID};
        fields.Check("FrameRate", &I::GetFrameRate, &I::SetFrameRate, kFrameRate_Audio44100);
        fields.Check("FrameSize", &I::GetFrameSize, &I::SetFrameSize, {1, 2, 30, 40});
        fields.Check("PixelAspectRatio", &I::GetPixelAspectRatio, &I::SetPixelAspectRatio, {3, 2});
        fields.Check("MaximumBitDepth", &I::GetMaximumBitDepth, &I::SetMaximumBitDepth, true);
    }
    {
        using I = IVideoCompileSettings;
        const Fields<I> fields{kVideoCompileSettingsClassID};
        fields.Check("VideoCompilerClassIDFourCC", &I::GetVideoCompilerClassIDFourCC, &I::SetVideoCompilerClassIDFourCC,
                     0xF0E1D2C3);
        fields.Check("VideoFileTypeFourCC", &I::GetVideoFileTypeFourCC, &I::SetVideoFileTypeFourCC, 0xF0E1D2C3);
        fields.Check("Compressor", &I::GetCompressor, &I::SetCompressor, 0xF0E1D2C3);
        fields.Check("Depth", &I::GetDepth, &I::SetDepth, 77);
        fields.Check("RenderDepth", &I::GetRenderDepth, &I::SetRenderDepth, -7);
        fields.Check("CodecPrivateData", &I::GetCodecPrivateData, &I::SetCodecPrivateData, kData);
        fields.Check("Aspect43", &I::GetAspect43, &I::SetAspect43, true);
        fields.Check("Quality", &I::GetQuality, &I::SetQuality, 77);
        fields.Check("UseDataRate", &I::GetUseDataRate, &I::SetUseDataRate, true);
        fields.Check("DataRate", &I::GetDataRate, &I::SetDataRate, 77);
        fields.Check("ForceRecompress", &I::GetForceRecompress, &I::SetForceRecompress, false);
        fields.Check("ForceRecompressValue", &I::GetForceRecompressValue, &I::SetForceRecompressValue, 77);
        fields.Check("Deinterlace", &I::GetDeinterlace, &I::SetDeinterlace, true);
        fields.Check("IgnoreVideoFilters", &I::GetIgnoreVideoFilters, &I::SetIgnoreVideoFilters, true);
        fields.Check("OptimizeStills", &I::GetOptimizeStills, &I::SetOptimizeStills, true);
        fields.Check("FramesAtMarkers", &I::GetFramesAtMarkers, &I::SetFramesAtMarkers, true);
        fields.Check("RealTimePreview", &I::GetRealTimePreview, &I::SetRealTimePreview, false);
        fields.Check("VideoFieldType", &I::GetVideoFieldType, &I::SetVideoFieldType, FieldType(2));
        fields.Check("DoKeyframeEveryNFrames", &I::GetDoKeyframeEveryNFrames, &I::SetDoKeyframeEveryNFrames, true);
        fields.Check("DoKeyframeEveryNFramesValue", &I::GetDoKeyframeEveryNFramesValue,
                     &I::SetDoKeyframeEveryNFramesValue, 77);
        fields.Check("AddKeyframesAtMarkers", &I::GetAddKeyframesAtMarkers, &I::SetAddKeyframesAtMarkers, true);
        fields.Check("AddKeyframesAtEdits", &I::GetAddKeyframesAtEdits, &I::SetAddKeyframesAtEdits, true);
        fields.Check("RelativeFrameSize", &I::GetRelativeFrameSize, &I::SetRelativeFrameSize, -7);
    }
    {
        using I = IProjectSettings;
        const Fields<I> fields{kProjectSettingsClassID};
        fields.Check("CompilerPrefsData", &I::GetCompilerPrefsData, &I::SetCompilerPrefsData, kData);
        fields.Check("PlaymodulePrefsData", &I::GetPlaymodulePrefsData, &I::SetPlaymodulePrefsData, kData);
        fields.Check("EditingModeID", &I::GetEditingModeID, &I::SetEditingModeID, kID);
        fields.Check("PreviewFileFormatID", &I::GetPreviewFileFormatID, &I::SetPreviewFileFormatID, kID);
        fields.Check("VideoProxyFileFormatID", &I::GetVideoProxyFileFormatID, &I::SetVideoProxyFileFormatID, kID);
        fields.Check("VideoTimeDisplay", &I::GetVideoTimeDisplay, &I::SetVideoTimeDisplay, kTimeDisplay_Frames);
        fields.Check("VideoTimeDisplayInitial", &I::GetVideoTimeDisplayInitial, &I::SetVideoTimeDisplayInitial,
                     kTimeDisplay_Frames);
        fields.Check("AudioTimeDisplay", &I::GetAudioTimeDisplay, &I::SetAudioTimeDisplay, kTimeDisplay_Frames);
        fields.Check("ShouldScaleMedia", &I::GetShouldScaleMedia, &I::SetShouldScaleMedia, true);
    }
    {
        using I = IScratchDiskSettings;
        const Fields<I> fields{kScratchDiskSettingsClassID};
        fields.Check("CapturedVideoLocation", &I::GetCapturedVideoLocation, &I::SetCapturedVideoLocation, kText);
        fields.Check("CapturedAudioLocation", &I::GetCapturedAudioLocation, &I::SetCapturedAudioLocation, kText);
        fields.Check("VideoPreviewLocation", &I::GetVideoPreviewLocation, &I::SetVideoPreviewLocation, kText);
        fields.Check("AudioPreviewLocation", &I::GetAudioPreviewLocation, &I::SetAudioPreviewLocation, kText);
        fields.Check("DVDEncodingLocation", &I::GetDVDEncodingLocation, &I::SetDVDEncodingLocation, kText);
        fields.Check("TransferMediaLocation", &I::GetTransferMediaLocation, &I::SetTransferMediaLocation, kText);
    }
}

// Gives the parts of a project different values, from 11 upwards, so that a part which is lost or
// mistaken for another changes the printed document. Comparing whole documents then covers the
// nested parts without a getter call for each.
TEST_F(Settings, OfAProjectTakeAllTheirPartsAlong)
{
    const auto settings = Make<IProjectSettings>(kProjectSettingsClassID);
    settings->SetVideoTimeDisplayInitial(kTimeDisplay_25Timecode);
    settings->GetVideoSettings()->SetFrameSize({0, 0, 11, 12});
    // The audio settings of a project are reached through a second interface of the same object.
    IProjectSettingsDeprecatedRef(settings)->GetAudioSettings()->SetFrameRate(kFrameRate_Audio8000);
    settings->GetVideoCompileSettings()->GetVideoSettings()->SetFrameSize({0, 0, 13, 14});
    settings->GetAudioCompileSettings()->GetAudioSettings()->SetFrameRate(kFrameRate_Audio11025);
    settings->GetVideoProxyCompileSettings()->SetQuality(15);
    settings->GetAudioProxyCompileSettings()->SetInterleave(16);
    settings->GetCaptureSettings()->SetRecorderID(kID);
    // The bounds 0 and 100 are accepted as they are, and the next call shows that fractions are
    // kept. A negative number is refused, as the end of this test checks.
    settings->SetActionSafeArea(0, 100);
    settings->SetTitleSafeArea(17.5, 18);
    // This reference is the project's own part, not a copy: what is set through it below turns up
    // in the project's document.
    const IDefaultSequenceSettingsRef tracks = settings->GetDefaultSequenceSettings();
    tracks->SetTotalVideoTracks(20);
    // The count is raised before each use, so standard tracks get 21, 22 and 23 and submix tracks
    // 24, 25 and 26. The channel type kAudioChannelType_16 is the one stored under the keys that
    // end in 51Tracks.
    ORX::UInt32 count = 20;
    for (const bool isSubmix : {false, true})
        for (const auto type : {MF::kAudioChannelType_Mono, MF::kAudioChannelType_Stereo, MF::kAudioChannelType_16})
            tracks->SetAudioTrackCount(isSubmix, ++count, type);

    const std::string document = Print(*Write(settings));
    EXPECT_THAT(document, HasSubstr("  ActionSafeWidth = 0\n  ActionSafeHeight = 100\n"
                                    "  TitleSafeWidth = 17.5\n  TitleSafeHeight = 18\n"));
    EXPECT_THAT(document, HasSubstr("  TotalVideoTracks = 20\n"
                                    "  DefaultAudioStandardMonoTracks = 21\n"
                                    "  DefaultAudioStandardStereoTracks = 22\n"
                                    "  DefaultAudioStandard51Tracks = 23\n"
                                    "  DefaultAudioSubmixMonoTracks = 24\n"
                                    "  DefaultAudioSubmixStereoTracks = 25\n"
                                    "  DefaultAudioSubmix51Tracks = 26\n"));
    for (const auto& copy : CopiesOf(settings)) {
        EXPECT_EQ(Print(*Write(copy)), document);
        // The contents are equal at this point, so the comparison is about identity: a copy must
        // own its parts, or editing it would change the original as well.
        EXPECT_FALSE(copy->GetDefaultSequenceSettings() == tracks);
        EXPECT_FALSE(copy->GetVideoCompileSettings()->GetVideoSettings() ==
                     settings->GetVideoCompileSettings()->GetVideoSettings());
    }

    // For these settings, copying from null means going back to the state of a new object; the
    // empty key says that no line differs. It comes after the loop because tracks still belongs to
    // the project and the reset would alter it. Workspace settings treat null differently.
    tracks->CopyFrom(nullptr);
    EXPECT_EQ(FirstChangedKey(tracks, ORX::CreateClassInstanceRef(kDefaultSequenceSettingsClassID)), "");
    EXPECT_THROW(settings->SetTitleSafeArea(5, -1), kelcore::config::Error);
    EXPECT_THROW(settings->GetVideoCompileSettings()->SetVideoFieldType(kFieldType_Invalid), kelcore::config::Error);
}

// Settles which setters keep the object they are given and which take a copy. Video, audio and
// default sequence settings are shared with the caller; compile settings are copied together with
// the parts inside them.
TEST_F(Settings, ShareSomePartsAndCopyTheOthers)
{
    const auto project = Make<IProjectSettings>(kProjectSettingsClassID);
    const auto compile = Make<ICompileSettings>(kCompileSettingsClassID);
    const auto video = Make<IVideoCompileSettings>(kVideoCompileSettingsClassID);
    const auto audio = Make<IAudioCompileSettings>(kAudioCompileSettingsClassID);
    const auto picture = Make<IVideoSettings>(kVideoSettingsClassID);
    const auto sound = Make<IAudioSettings>(kAudioSettingsClassID);
    const auto tracks = Make<IDefaultSequenceSettings>(kDefaultSequenceSettingsClassID);
    video->SetVideoSettings(picture);
    audio->SetAudioSettings(sound);
    project->SetDefaultSequenceSettings(tracks);
    EXPECT_TRUE(video->GetVideoSettings() == picture && audio->GetAudioSettings() == sound &&
                project->GetDefaultSequenceSettings() == tracks);

    // The order carries the test: set a value, hand the objects over, then change the value again.
    // The holders must still show the first values, true and mono, although the originals now say
    // false and kAudioChannelType_16.
    picture->SetMaximumBitDepth(true);
    sound->SetChannelType(MF::kAudioChannelType_Mono);
    compile->SetVideoCompileSettings(video);
    compile->SetAudioCompileSettings(audio);
    project->SetVideoProxyCompileSettings(video);
    picture->SetMaximumBitDepth(false);
    sound->SetChannelType(MF::kAudioChannelType_16);
    for (const auto& copy : CopiesOf(compile)) {
        EXPECT_TRUE(copy->GetVideoCompileSettings()->GetVideoSettings()->GetMaximumBitDepth());
        EXPECT_EQ(copy->GetAudioCompileSettings()->GetAudioSettings()->GetChannelType(), MF::kAudioChannelType_Mono);
    }
    EXPECT_TRUE(project->GetVideoProxyCompileSettings()->GetVideoSettings()->GetMaximumBitDepth());

    const ICaptureSettingsRef capture = project->GetCaptureSettings();
    capture->SetRecorderID(kID);
    // A clone is another object with the same contents, so the identity differs while the recorder
    // ID agrees.
    EXPECT_FALSE(capture->Clone() == capture);
    EXPECT_EQ(capture->Clone()->GetRecorderID(), kID);
}

// The compressor of new video compile settings depends on the language in the environment. The
// variable is set before the object is made, because nothing calls a setter afterwards. One name
// carries an encoding suffix and the other does not, and both must be understood.
TEST_F(Settings, ChooseTheirCompressorByLanguage)
{
    for (const auto& [language, compressor] : {std::pair{"fr_FR.UTF-8", 0x64737670u}, {"ja_JP", 0x6473766Eu}}) {
        setenv("LC_ALL", language, true);
        EXPECT_EQ(Make<IVideoCompileSettings>(kVideoCompileSettingsClassID)->GetCompressor(), compressor);
    }
    // The environment is shared by the whole process, so ja_JP would otherwise go on deciding the
    // default compressor in later tests.
    unsetenv("LC_ALL");
}

// A name without a definition is not written at all: the first document has a record with no
// fields. Once a definition is set, both are stored.
TEST_F(Settings, OfAWorkspaceAreStoredOnlyWithADefinition)
{
    const auto workspace = Make<IWorkspaceSettings>(kWorkspaceSettingsClassID);
    workspace->SetWorkspaceName("Editing");
    EXPECT_EQ(Print(*Write(workspace)), "Root -> 1\nWorkspaceSettings #1 v1\n");
    workspace->SetWorkspaceDefinition("<a>\t\u00e9</a>");
    // Null leaves workspace settings as they are, unlike the track settings above. The loop proves
    // it, since the copies still carry the name and the definition.
    workspace->CopyFrom(nullptr);
    for (const auto& copy : CopiesOf(workspace)) {
        std::string name, definition;
        copy->GetWorkspaceName(name);
        copy->GetWorkspaceDefinition(definition);
        EXPECT_EQ(name + definition, "Editing<a>\t\u00e9</a>");
    }
}

// Each row stores one value under one key, lets a new object read it as the given version, and
// checks what the object writes afterwards. Rows come in neighbours around a version limit:
// "Interleave" is refused in version 4 and read in version 5.
TEST_F(Settings, ReadOldVersions)
{
    // Writes a ratio the way the document does, such as "10,11", so a computed expectation can
    // stand in the table beside literal ones.
    const auto textOf = [](PixelAspectRatio ratio) {
        return std::to_string(ratio.GetNumerator()) + ',' + std::to_string(ratio.GetDenominator());
    };
    // The text "too old" is a marker in the last column and is never compared with a document; it
    // selects the branch that expects an exception.
    const std::string id = kID.AsUTF8String(), none = Guid().AsUTF8String(), tooOld = "too old";
    // A stored value can be taken over, ignored in favour of a default, or translated. In version
    // 6 the ratio "948,1000" becomes "10,11", in version 8 "9,10" goes through
    // CorrectedPixelAspectRatio, and from version 9 it stays as stored. A higher version does not
    // always mean that a key is read: ExportVideo counts in version 2 but not in version 5.
    const struct {
        Guid classID;
        ORX::UInt32 version;
        std::string key, stored, read;
    } cases[] = {
        {kAudioSettingsClassID, 5, "ChannelType", "2", tooOld},
        {kAudioSettingsClassID, 6, "ChannelType", "2", "2"},
        {kAudioCompileSettingsClassID, 4, "Interleave", "2", tooOld},
        {kAudioCompileSettingsClassID, 5, "Interleave", "2", "2"},
        {kCaptureSettingsClassID, 5, "AudioSampleType", "2", "-1"},
        {kCaptureSettingsClassID, 6, "AbortCaptureOnDroppedFrames", "true", "false"},
        {kCaptureSettingsClassID, 7, "AbortCaptureOnDroppedFrames", "true", "true"},
        {kCaptureSettingsClassID, 8, "RecorderID", id, none},
        {kCaptureSettingsClassID, 9, "RecorderID", id, id},
        {kCompileSettingsClassID, 1, "ExportVideo", "false", "true"},
        {kCompileSettingsClassID, 2, "ExportVideo", "false", "false"},
        {kCompileSettingsClassID, 5, "ExportVideo", "false", "true"},
        {kDefaultSequenceSettingsClassID, 1, "TotalVideoTracks", "2", tooOld},
        {kExportPresetClassID, 0, "Description", "x", tooOld},
        {kProjectPresetClassID, 0, "Description", "x", tooOld},
        {kProjectSettingsClassID, 12, "AudioTimeDisplay", "201", tooOld},
        {kProjectSettingsClassID, 15, "EditingModeID", id, id},
        {kProjectSettingsClassID, 16, "VideoProxyFileFormatID", id, "f350219d-2118-4224-bd36-ace557562976"},
        {kProjectSettingsClassID, 17, "VideoTimeDisplayInitial", "999", "102"},
        {kScratchDiskSettingsClassID, 0, "DVDEncodingLocation", "/x", "SameAsProject"},
        {kScratchDiskSettingsClassID, 1, "DVDEncodingLocation", "/x", "/x"},
        {kScratchDiskSettingsClassID, 1, "TransferMediaLocation", "/x", "SameAsProject"},
        {kVideoSettingsClassID, 5, "MaximumBitDepth", "true", tooOld},
        {kVideoSettingsClassID, 6, "PixelAspectRatio", "948,1000", "10,11"},
        {kVideoSettingsClassID, 6, "PixelAspectRatio", "1896,1000", "40,33"},
        {kVideoSettingsClassID, 7, "MaximumBitDepth", "true", "false"},
        {kVideoSettingsClassID, 8, "PixelAspectRatio", "9,10", textOf(MF::CorrectedPixelAspectRatio({9, 10}))},
        {kVideoSettingsClassID, 9, "PixelAspectRatio", "9,10", "9,10"},
        {kVideoCompileSettingsClassID, 2, "Depth", "8", tooOld},
        {kVideoCompileSettingsClassID, 6, "VideoCompilerClassIDFourCC", "8", "1061109567"},
        {kVideoCompileSettingsClassID, 7, "RelativeFrameSize", "8", "1"},
        {kVideoCompileSettingsClassID, 8, "RenderDepth", "8", "0"},
        {kVideoPreviewCompileSettingsClassID, 1, "VideoPreviewSettings_PixelAspectRatio", "9,10", "10,11"},
        {kVideoPreviewCompileSettingsClassID, 2, "VideoPreviewSettings_PixelAspectRatio", "9,10", "9,10"},
    };
    for (const auto& [classID, version, key, stored, read] : cases) {
        SCOPED_TRACE(key + " in version " + std::to_string(version));
        // The tree has nothing but this one value, so the rows that expect a result also show that
        // absent fields do not stop a read.
        ValueTree tree;
        tree.root.AddValue(ORX::ImmutableString::CreateDynamic(key), std::string_view(stored));
        DataReaderImpl reader(tree);
        const auto object = Make<ISerializeable>(classID);
        if (read == tooOld) {
            // The version is rejected with an exception, so there is no object state worth
            // printing and the row ends here.
            EXPECT_THROW(object->SerializeIn(version, reader), exIncomingObjectVersionTooOld);
            continue;
        }
        object->SerializeIn(version, reader);
        // The line break and indent in front and the line break behind pin the match to a whole
        // line. Without them "Depth" would also match inside "RenderDepth", and an expected "1"
        // would accept "102".
        EXPECT_THAT(Print(*Write(object)), HasSubstr("\n  " + key + " = " + read + '\n'));
    }
}

// Saves a project preset, an export preset and a deliberately mismatched file, then loads them
// through the backend, wrong files first.
TEST_F(Settings, TravelInPresetFiles)
{
    const TemporaryFolder folder;
    const auto project = Make<IProjectPreset>(kProjectPresetClassID);
    project->SetProjectSettings(Make<IProjectSettings>(kProjectSettingsClassID));
    project->GetProjectSettings()->SetVideoTimeDisplayInitial(kTimeDisplay_Frames);
    project->SetDescription(kText);
    project->SetDeviceControlMatchName(u"Deck");
    project->SetDeviceControlPrivateData(kData);
    const auto movie = Make<IExportPreset>(kExportPresetClassID);
    const auto compile = Make<ICompileSettings>(kCompileSettingsClassID);
    // The preset keeps this very object. The prefs data is set on it only afterwards, and yet it
    // must arrive in the file.
    movie->SetCompileSettings(kCompileSettingsType_Still, compile);
    // The type for custom settings is refused when settings are passed along, and the failed call
    // must leave the earlier type in place: the loaded preset still says
    // kCompileSettingsType_Still.
    EXPECT_THROW(movie->SetCompileSettings(kCompileSettingsType_Custom, compile), kelcore::config::Error);
    compile->SetCompilerPrefsData(kData);
    movie->SetDescription(kText);
    ASSERT_EQ(project->Save(folder / u"project"), ORX::kResult_Success);
    ASSERT_EQ(movie->SaveToFile(folder / u"movie"), ORX::kResult_Success);
    // Stores bare compile settings under the key of an export preset. The loader finds an object
    // there, but one without the export preset interface, which gives a different result code from
    // a file of another preset kind.
    ASSERT_EQ(Serializer::SaveToFile(compile, Key("ExportPreset"), folder / u"other", {}), ORX::kResult_Success);

    IProjectPresetRef loadedProject;
    IExportPresetRef loadedMovie;
    EXPECT_EQ(GetBackend()->LoadProjectPreset(folder / u"movie", loadedProject), kResult_BadObjectData);
    EXPECT_EQ(GetBackend()->LoadExportPreset(folder / u"other", loadedMovie), ORX::kResult_NoInterface);
    // A failed load leaves the reference it was given empty, so both can be used again for the
    // real loads.
    EXPECT_FALSE(loadedProject || loadedMovie);
    ASSERT_EQ(GetBackend()->LoadProjectPreset(folder / u"project", loadedProject), 0);
    ASSERT_EQ(GetBackend()->LoadExportPreset(folder / u"movie", loadedMovie), 0);
    EXPECT_EQ(loadedProject->GetProjectSettings()->GetVideoTimeDisplayInitial(), kTimeDisplay_Frames);
    EXPECT_EQ(loadedProject->GetDescription() + loadedProject->GetDeviceControlMatchName(), kText + u"Deck");
    EXPECT_EQ(loadedProject->GetDeviceControlPrivateData(), kData);
    EXPECT_EQ(loadedMovie->GetCompileSettingsType(), kCompileSettingsType_Still);
    EXPECT_EQ(loadedMovie->GetCompileSettings()->GetCompilerPrefsData(), kData);
    EXPECT_EQ(loadedMovie->GetDescription(), kText);
}

// Settings with a folder of converter files.
struct EditingModes : Settings {
    using Values = std::vector<std::pair<std::string, std::string>>;

    EditingModes()
    {
        // Points the plug-in directory at this test's own folder. The members are built before
        // this body runs, so mSettings exists before the registration; the directory matters only
        // once a conversion searches it. Registering the name again replaces the earlier path.
        ORX::DirectoryRegistry::RegisterDirectory("plugins.localized", mPlugins.GetPath());
        ORX::Directory::CreateOnDisk(mPlugins / u"Editing Modes", false);
    }

    // Takes a single digit only: the last group of the ID has eleven zeros in front of it and room
    // for one more character.
    static std::string ID(int inDigit) { return "00000000-0000-0000-0000-00000000000" + std::to_string(inDigit); }
    // Reads the last byte of the ID, which undoes ID() for 0 to 9. An empty Guid gives 0 as well.
    static int DigitOf(const Guid& inID) { return inID.GetGUID().Data4[7]; }

    // Writes one list with items numbered from 1, as in Converter1, Converter2, and the number of
    // items in front. With inMissing the announced number exceeds the items present: no items and
    // inMissing 1 announce one that cannot be found. Values go in unescaped, so they must not
    // contain markup characters.
    void AddFile(const char16_t* inName, const std::string& inList, const std::string& inItem,
                 const std::vector<Values>& inItems, std::size_t inMissing = 0)
    {
        std::ostringstream text;
        text << "<KestraneData Version='3'><" << inList << " Version='1'><" << inList << ".Count>"
             << inItems.size() + inMissing << "</" << inList << ".Count>";
        for (std::size_t i = 1; i <= inItems.size(); ++i) {
            text << '<' << inItem << i << " Version='1'>";
            for (const auto& [key, value] : inItems[i - 1])
                text << '<' << inItem << '.' << key << '>' << value << "</" << inItem << '.' << key << '>';
            text << "</" << inItem << i << '>';
        }
        text << "</" << inList << "></KestraneData>";
        WriteWholeFile(mPlugins / u"Editing Modes/" + inName, text.str());
    }

    const TemporaryFolder mPlugins;
    const IProjectSettingsRef mSettings = Make<IProjectSettings>(kProjectSettingsClassID);
};

// The codes of an old project are matched against the converter items of all files in the folder.
// A file that does not parse is passed over, and so is an item without an ID: "NOID" is found in
// the second file instead. The first item also asks for a size and a subtype, and the second takes
// over where these do not fit, as with 720 by 576.
TEST_F(EditingModes, OfOldProjectsAreFoundByTheirCodes)
{
    const std::string list = "LegacyEditingModeConverters";
    WriteWholeFile(mPlugins / u"Editing Modes/0.xml", "<broken");
    AddFile(u"1.xml", list, "Converter",
            {{{"ClassID", "MPGI"},
              {"Filetype", "MPEG"},
              {"Subtype", "MPIN"},
              {"Width", "720"},
              {"Height", "480"},
              {"ID", ID(1)},
              {"FileFormatID", ID(8)},
              {"RecorderID", ID(9)}},
             {{"ClassID", "MPGI"}, {"Filetype", "MPEG"}, {"Subtype", ""}, {"ID", ID(2)}},
             {{"ClassID", "DV"}, {"ID", ID(3)}},
             {{"ClassID", "NOID"}}});
    AddFile(u"2.xml", list, "Converter", {{{"ClassID", "NOID"}, {"ID", ID(4)}}});
    // The numbers are the characters of the codes, first character in the highest byte: 0x4D504749
    // is "MPGI". A short code is filled up with zero bytes, so "DV" is 0x44560000.
    const struct {
        FourCC compilerClass, fileType, subtype;
        ORX::UInt32 width, height;
        int mode;
    } cases[] = {
        {0x4D504749, 0x4D504547, 0x4D50494E, 720, 480, 1},
        {0x4947504D, 0x4745504D, 0x4E49504D, 720, 480, 1}, // the bytes reversed
        {0x4D504749, 0x4D504547, 0x4D50494E, 720, 576, 2},
        {0x4D504749, 0x4D504547, 0x4D50494E, 640, 480, 2},
        {0x4D504749, 0x4D504547, 1, 720, 480, 2},
        {0x4D504749, 1, 0x4D50494E, 720, 480, 0},
        {0x44560000, 0x44560000, 1, 1, 1, 3}, // a short text, which stands for the file type too
        {0x4E4F4944, 0x4E4F4944, 1, 1, 1, 4},
    };
    for (const auto& [compilerClass, fileType, subtype, width, height, mode] : cases) {
        // The same object serves all rows, so each call must replace the previous mode. The row
        // that expects 0 follows one that found 2, which shows that a search without a match
        // clears the mode.
        mSettings->ConvertLegacyEditingMode(compilerClass, fileType, subtype, width, height);
        EXPECT_EQ(DigitOf(mSettings->GetEditingModeID()), mode);
    }

    mSettings->GetVideoCompileSettings()->SetVideoFileTypeFourCC(0x4D504547);
    mSettings->GetVideoCompileSettings()->SetCompressor(0x4D50494E);
    mSettings->SetShouldScaleMedia(true);
    // The last row left mode 4 in the object, so this tree stores 4. When the old versions below
    // come out with mode 1, it can only have been found through the codes.
    const auto tree = Write(mSettings);
    // 1297106761 is 0x4D504749 in decimal, the "MPGI" of the first converter. Record 1 is the
    // project itself, since it is the root object.
    RecordOf(*tree, 1).AddValue(Key("EditingModeFourCC"), std::string_view("1297106761"));
    // Only the version number changes between the two reads of one tree. Both take the mode, the
    // file format and the recorder from the converter, and the proxy settings take the compressor
    // of the main ones. The stored ShouldScaleMedia counts from version 14 on, so version 13 reads
    // false.
    for (const ORX::UInt32 version : {13, 14}) {
        RecordOf(*tree, 1).version = version;
        const IProjectSettingsRef old(Read(*tree));
        EXPECT_EQ(DigitOf(old->GetEditingModeID()), 1);
        EXPECT_EQ(DigitOf(old->GetPreviewFileFormatID()), 8);
        EXPECT_EQ(DigitOf(old->GetCaptureSettings()->GetRecorderID()), 9);
        EXPECT_EQ(old->GetVideoCompileSettings()->GetVideoCompilerClassIDFourCC(), 0x4D504749u);
        EXPECT_EQ(old->GetVideoProxyCompileSettings()->GetCompressor(), 0x4D50494Eu);
        EXPECT_EQ(old->GetShouldScaleMedia(), version == 14);
    }

    // This file parses, but announces an item it does not have. That is an error, unlike the
    // unreadable file, which is skipped. The codes in the call match no converter, so the search
    // gets as far as this file.
    AddFile(u"3.xml", list, "Converter", {}, 1);
    EXPECT_THROW(mSettings->ConvertLegacyEditingMode(1, 1, 1, 1, 1), exNestedDataNotFound);
}

// Conversion works in both directions between the Windows and Mac columns. Files without a
// cross-platform list are passed over, and the first list found is the only one used: mode 8
// stands in the second list and stays 8.
TEST_F(EditingModes, OfTheOtherPlatformComeFromTheFirstList)
{
    const auto converter = [](int winMode, int winFormat, int macMode, int macFormat) {
        return Values{{"WinEditingModeID", ID(winMode)},
                      {"WinFileFormatID", ID(winFormat)},
                      {"MacEditingModeID", ID(macMode)},
                      {"MacFileFormatID", ID(macFormat)}};
    };
    AddFile(u"0.xml", "LegacyEditingModeConverters", "Converter", {});
    AddFile(u"1.xml", "CrossPlatformConverters", "CrossPlatformConverter",
            {converter(1, 2, 3, 4), converter(5, 0, 6, 7)});
    AddFile(u"2.xml", "CrossPlatformConverters", "CrossPlatformConverter", {converter(8, 0, 9, 0)});
    // Columns are mode and format before, then mode and format after. Mode 1 with format 9 stays
    // unchanged because its item asks for format 2, while the item for mode 5, which has format 0,
    // accepts format 9 and gives 6 and 7.
    const int cases[][4] = {{1, 2, 3, 4}, {3, 4, 1, 2}, {1, 9, 1, 9}, {5, 9, 6, 7}, {8, 1, 8, 1}};
    for (const auto& [mode, format, newMode, newFormat] : cases) {
        mSettings->SetEditingModeID(Guid(ID(mode)));
        mSettings->SetPreviewFileFormatID(Guid(ID(format)));
        // The return value tells whether the mode was replaced, so rows that keep their mode
        // expect false.
        EXPECT_EQ(mSettings->ConvertCrossPlatformEditingMode(), newMode != mode);
        EXPECT_EQ(DigitOf(mSettings->GetEditingModeID()), newMode);
        EXPECT_EQ(DigitOf(mSettings->GetPreviewFileFormatID()), newFormat);
    }

    // With no folder to search, the outcome differs from a list without a match: the call reports
    // a change and the mode is cleared instead of kept.
    ORX::DirectoryRegistry::RegisterDirectory("plugins.localized", mPlugins / u"missing");
    EXPECT_TRUE(mSettings->ConvertCrossPlatformEditingMode());
    EXPECT_EQ(mSettings->GetEditingModeID(), Guid());
}

// Entries are kept in two groups, and the presence of a detail argument decides the group, even if
// that argument is default-constructed. Asking for an empty group returns false.
TEST(ProjectLog, KeepsEntriesWithDetailApart)
{
    ProjectLog log(u"Film");
    std::vector<ProjectLoadLogEntry> entries;
    log.AddEntry({1, Key("Blur")});
    log.AddEntry({2, Key("Wipe")});
    EXPECT_FALSE(log.GetEntries(ProjectLog::kWithDetail, entries));
    log.AddEntry({3, Key("Echo"), OptionalLoadLogData()});
    ASSERT_TRUE(log.GetEntries(ProjectLog::kWithoutDetail, entries));
    // 2 names neither group. The refused call must leave the vector alone, as the two entries from
    // the call before are checked next, in the order they were added.
    EXPECT_FALSE(log.GetEntries(2, entries));
    EXPECT_TRUE(entries.size() == 2 && entries[1].GetResult() == 2);
    // A successful call replaces the contents of the vector: one entry remains, not three.
    ASSERT_TRUE(log.GetEntries(ProjectLog::kWithDetail, entries));
    EXPECT_TRUE(entries.size() == 1 && entries[0].GetResult() == 3);
}

} // namespace
