#pragma once
#include <map>

#include "MF/Source.h"
#include "MF/Types.h"
#include "ORX/Messaging.h"
#include "ORX/Strings.h"
#include "ORX/Unknown.h"
#include "ORX/Values.h"
#include "kelmediatypes/TickTime.h"
#include "kelmediatypes/TimeDisplay.h"
#include "kelmediatypes/VideoFormat.h"

namespace BE {

// What a host tells about media files, and how the engine asks for it.

using PluginDependencyMap = std::map<kelcore::UTF16String, kelcore::UTF16String>; // from a tag to a path

// In spite of its name, use what is in here: a project with other media cannot be saved.
namespace Deprecated {

// An opened media file. The engine keeps and hands on what the Flag operations answer, and gives it no meaning.
struct IMediaInfo : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaInfo, "44223F44-5A92-4FD9-8D08-2A9599CC5531")
    virtual ORX::UInt32 HasStream(const kelcore::utility::Guid& inMediaType) = 0; // how many there are
    // A stream as it lies in the file. CreateImporterStream makes the one that is played.
    virtual void GetImporterStream(MF::ISourceRef& outSource, const kelcore::utility::Guid& inMediaType,
                                   ORX::SInt32 inIndex) = 0;
    virtual kelcore::utility::Guid GetImplementationID() = 0;

    // The places of a stream pair in the file, -1 for what it lacks.
    virtual void GetStreamIndices(ORX::UInt64 inStreamNumber, ORX::SInt32& outAudioIndex,
                                  ORX::SInt32& outVideoIndex) = 0;

    // A project saves this path. It may be that of another machine, which the project came from and goes back to. Of
    // several files that are one take, answer the first, and give MediaFactory::CreateFileMedia the others.
    // Generated pictures answer any name without a slash. With an empty one they are offline after a load.
    virtual kelcore::UTF16String GetFilePath() = 0;
    virtual kelcore::UTF16String GetActualMediaFilePath(ORX::UInt64 inStreamNumber) = 0;
    virtual kelcore::UTF16String GetTitle(ORX::UInt64 inStreamNumber) = 0;
    // Where the host sends the messages below when the file changes. Empty for a file that never does.
    virtual ORX::ImmutableString GetStationName() = 0;

    // Another one for each file, and for each version of it: Hosting/Footage.md has a table of what to answer. Renders
    // and proxies play only while the footage answers what it did when they were made, also on another machine. Proxies
    // and rendered sound also go by the name of the file, but not by its folder: a file that gets another name loses
    // both.
    virtual void GetModificationState(MF::BinaryData& outState) = 0;

    // Opens a stream with the preferences. Sound may keep the rate of its file; the conformed rate is for a host that
    // conforms it. The path is that of sound conformed earlier, or empty. Look whether it is whole: conforming may have
    // been cut short. It may also have been read from a project, and then name any file.
    virtual ORX::Result CreateImporterStream(const kelcore::utility::Guid& inMediaType, ORX::SInt32 inIndex,
                                             const MF::BinaryData& inImporterPrefs,
                                             const kelmediatypes::FrameRate& inConformedRate,
                                             const kelcore::UTF16String& inConformedPath,
                                             MF::ISourceRef& outSource) = 0;
    virtual ORX::Result CloneWithImporterPrefs(ORX::InterfaceRef<IMediaInfo>& outInfo,
                                               const MF::BinaryData& inImporterPrefs) = 0;

    virtual bool Flag15() = 0;
    virtual bool Flag16() = 0;
    virtual bool Flag17() = 0;

    // Lets the user change how the file is read. A path names the file to use from now on.
    virtual ORX::Result ChangeImporterSettings(const ORX::ORXUnknownRef& inHostArgument,
                                               MF::BinaryData& ioImporterPrefs, PluginDependencyMap& ioDependencies,
                                               kelcore::UTF16String& outPath) = 0;
    virtual bool IsCacheable() = 0;
    virtual bool Flag20() = 0;

    virtual void GetImporterData(MF::BinaryData& outData) = 0;
    virtual kelcore::UTF16String GetImporterText() = 0;
    // Still being written. Only the menu of a disc asks, and draws itself anew when its background is complete.
    virtual bool IsFilePending() = 0;
};
using IMediaInfoRef = ORX::InterfaceRef<IMediaInfo>;

// What a host sends on the station of the information, besides AR::AudioWaveformChangedMessage. After a
// MediaInfoChangedMessage the engine asks for new streams, such as the longer ones of a recording. A media whose
// pictures cannot be shown is offline until the next one finds them; a media without pictures needs its sound.
// MediaInfoDeletedMessage takes the media offline at once.
struct MediaInfoChangedMessage : ORX::MessageImpl<MediaInfoChangedMessage> {};
struct MediaInfoDeletedMessage : ORX::MessageImpl<MediaInfoDeletedMessage> {};
struct MediaMetaDataChangedMessage : ORX::MessageImpl<MediaMetaDataChangedMessage> {};
struct MediaMetaDataLoggingInfoChangedMessage : ORX::MessageImpl<MediaMetaDataLoggingInfoChangedMessage> {};

// The file of a conformed sound, or of media information. For a title, leave out IMediaFile.
struct IMediaFile : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaFile, "10DF352D-CA53-4BD9-9868-2307EFF2ACA7")
    virtual kelcore::UTF16String GetFilePath() = 0;
    virtual kelcore::utility::Guid GetFirstID() = 0; // may both be "no value"
    virtual kelcore::utility::Guid GetSecondID() = 0;
    virtual void ReleaseFile(const kelcore::UTF16String& inPath, const MF::BinaryData& inImporterPrefs) = 0;
    virtual ORX::Result RefreshFile(const kelcore::UTF16String& inPath, const MF::BinaryData& inImporterPrefs,
                                    const PluginDependencyMap& inDependencies) = 0;
    // Asked for rendered files and proxies that nobody needs, and never for footage, unless you call
    // IFileCache::DeleteFile. To be careful, look whether the path lies in your folders for these.
    virtual ORX::Result DeleteFile(const kelcore::UTF16String& inPath, const MF::BinaryData& inImporterPrefs) = 0;
    virtual bool Flag10() = 0;
};
using IMediaFileRef = ORX::InterfaceRef<IMediaFile>;

// What was noted about a recording. Media information answers it for files that carry such notes.
struct IMediaLoggingInfo : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaLoggingInfo, "3DFB9242-8F68-485C-B136-6D308E733F1C")
    virtual bool GetLoggingFlag() = 0;
    virtual kelmediatypes::TickTime GetStart() = 0;
    virtual kelmediatypes::TickTime GetAlternateStart() = 0;
    virtual kelcore::UTF16String GetLogComment() = 0;
    virtual kelcore::UTF16String GetTapeName() = 0;
    virtual kelcore::UTF16String GetAlternateTapeName() = 0;
    virtual bool IsDropFrame() = 0;
    virtual bool UsesAlternateStart() = 0;
};
using IMediaLoggingInfoRef = ORX::InterfaceRef<IMediaLoggingInfo>;

// Media information that wants to know how its streams are interpreted.
struct IMediaStreamSettingsSink : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaStreamSettingsSink, "75ADDFF0-5F46-4E00-BA7F-75D7EA859049")
    virtual void SetStreamSettings(const MF::BinaryData& inImporterPrefs, ORX::UInt64 inStreamNumber,
                                   const kelmediatypes::TickTime& inDuration,
                                   const kelmediatypes::FrameRate& inConformedRate, ORX::UInt64 inValue,
                                   bool inIsPixelAspectRatioOverridden,
                                   const kelmediatypes::PixelAspectRatio& inPixelAspectRatio,
                                   kelmediatypes::TimeDisplay inVideoDisplay, kelmediatypes::TimeDisplay inAudioDisplay,
                                   bool inCarriesPulldown) = 0;
};
using IMediaStreamSettingsSinkRef = ORX::InterfaceRef<IMediaStreamSettingsSink>;

// Media information that follows changes of the files it depends on.
struct IImporterSettingsTarget : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IImporterSettingsTarget, "D0BE395A-974D-42A6-B3EA-E9B8F75F321E")
    virtual void SetDependencies(const PluginDependencyMap& inDependencies, const MF::BinaryData& inImporterPrefs) = 0;
};
using IImporterSettingsTargetRef = ORX::InterfaceRef<IImporterSettingsTarget>;

// The picture of a file. The object also answers MF::ISource, and IMediaInfo for media that are generated. Properties
// that the file does not state for certain are marked uncertain.
struct IVideoSource : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IVideoSource, "43ae9645-7d91-46a0-89d5-d740809f53c3")
    virtual kelmediatypes::FrameRate GetFrameRate() = 0;
    virtual ORX::ParamRect GetFrameRect() = 0;
    virtual kelmediatypes::PixelAspectRatio GetPixelAspectRatio() = 0;
    virtual bool IsPixelAspectRatioUncertain() = 0;
    virtual kelmediatypes::FieldType GetFieldType() = 0;
    virtual bool IsFieldTypeUncertain() = 0;
    virtual ORX::UInt32 GetAlphaType() = 0; // 0 to 3
    virtual bool IsAlphaInverted() = 0;
    virtual ORX::ParamColor GetAlphaMatteColor() = 0;
    virtual bool IsAlphaUncertain(ORX::UInt32 inAlphaType) = 0;
    virtual bool IsNumberedStills() = 0;
    virtual ORX::UInt32 GetCodecType() = 0;
    virtual bool IsContinuousTime() = 0;
    virtual bool CarriesPulldown() = 0;
};
using IVideoSourceRef = ORX::InterfaceRef<IVideoSource>;

} // namespace Deprecated

// Opens media files for the engine. Called from several threads at once. The path, the importer preferences and the
// dependencies are what the project holds, and nobody has checked them. The other values are those of the streams as
// they were saved, with what the user has corrected, such as the rate of the pictures.
//
// The next save writes the path that the information tells; one that is only written to ioFilePath is lost. So for a
// file found elsewhere, tell the new path if the user stays with the project, and the old one if it goes back to the
// machine that it came from.
//
// Give up on a disk that does not answer. While media are linked in the background, a few calls that never return stop
// the media of all projects, and Shutdown. After DisableAsyncMediaRelinking such a call stops only its PostLoad.
struct IMediaInfoProvider : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaInfoProvider, "4ab12b4e-79d3-4aa7-8498-635defc56be7")
    virtual ORX::Result GetMediaInfo(kelcore::utility::Guid& ioImplementationID, kelcore::UTF16String& ioFilePath,
                                     kelcore::UTF16String& ioTitle, MF::BinaryData& ioImporterPrefs,
                                     PluginDependencyMap& ioDependencies, bool inNumberedStills,
                                     const kelmediatypes::FrameRate& inVideoRate,
                                     const kelmediatypes::PixelAspectRatio& inPixelAspectRatio,
                                     const ORX::ParamRect& inFrameRect, const kelmediatypes::FrameRate& inAudioRate,
                                     Deprecated::IMediaInfoRef& outInfo) = 0;
};
using IMediaInfoProviderRef = ORX::InterfaceRef<IMediaInfoProvider>;

// Shows how far the media of a loaded project have been found again.
struct IMediaInfoStatusHandler : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMediaInfoStatusHandler, "8753acd6-44c1-49e1-a401-2a73b7b3cbbf")
    virtual void MediaInfoRelinked(const kelcore::UTF16String& inFilePath, ORX::UInt32 inCompleted,
                                   ORX::UInt32 inRequested) = 0;
};
using IMediaInfoStatusHandlerRef = ORX::InterfaceRef<IMediaInfoStatusHandler>;

} // namespace BE
