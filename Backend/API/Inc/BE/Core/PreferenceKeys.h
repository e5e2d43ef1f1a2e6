#pragma once
#include "BE/Core/Keys.h"

// The keys of the application's preferences, which the backend answers as IProperties.
namespace BE {

// clang-format off

// What the engine reads too.

// Names of transitions, as strings. They have to be set before the engine asks for them.
inline constexpr Key
    kPrefsDefaultVideoTransitionMatchName{"BE.Prefs.DefaultVideoTransition"},
    kPrefsDefaultAudioTransitionMatchName{"BE.Prefs.DefaultAudioTransition"};

// Frames as UInt32, 30 by default, and ticks as SInt64, 5 seconds by default.
inline constexpr Key
    kPrefsDefaultVideoTransitionDuration{"BE.Prefs.DefaultVideoTransitionDuration"},
    kPrefsDefaultAudioTransitionDuration{"BE.Prefs.DefaultAudioTransitionDuration"};

// UInt32: channels as in the file (0, the default), each alone (1), each on both sides (2), in pairs (3), in sixes (4).
// UInt32 as AR::AudioChannelMix takes it, 2 by default.
inline constexpr Key
    kPrefsDefaultSourceChannelMapping{"BE.Prefs.DefaultSourceChannelMapping"},
    kPrefsAudioMixdownType{"BE.Prefs.Audio.MixdownType"};

// Folders, as strings: a path or one of these words. Empty stands for the folder of the project.
inline const kelcore::UTF16String kPrefsScratchDisksFolderMyDocuments = u"MyDocuments";
inline const kelcore::UTF16String kPrefsScratchDisksFolderSameAsProject = u"SameAsProject";
inline constexpr Key
    kPrefsScratchDisksFirstVideoCaptureFolder{"BE.Prefs.ScratchDisks.FirstVideoCaptureFolder"},
    kPrefsScratchDisksFirstAudioCaptureFolder{"BE.Prefs.ScratchDisks.FirstAudioCaptureFolder"},
    kPrefsScratchDisksFirstVideoPreviewFolder{"BE.Prefs.ScratchDisks.FirstVideoPreviewFolder"},
    kPrefsScratchDisksFirstAudioPreviewFolder{"BE.Prefs.ScratchDisks.FirstAudioPreviewFolder"},
    kPrefsScratchDisksFirstProxyFolder{"BE.Prefs.ScratchDisks.FirstProxyFolder"},
    kPrefsScratchDisksFirstDVDEncodingFolder{"BE.Prefs.ScratchDisks.FirstDVDEncodingFolder"},
    kPrefsScratchDisksTransferMediaFolder{"BE.Prefs.ScratchDisks.TransferMediaFolder"};

// Frames as UInt32, the ticks of a frame as SInt64, and bools.
inline constexpr Key
    kPrefsStillImagesDefaultDuration{"BE.Prefs.StillImages.Duration"},
    kPrefsStillImagesDefaultFramerate{"BE.Prefs.StillImages.DefaultFramerate"},
    kPrefsStillImagesDefaultIsDropFrame{"BE.Prefs.StillImages.DefaultIsDropFrame"},
    kPrefsSyntheticMediaDefaultFramerate{"BE.Prefs.SyntheticMedia.DefaultFramerate"},
    kPrefsSyntheticMediaDefaultIsDropFrame{"BE.Prefs.SyntheticMedia.DefaultIsDropFrame"};

// Floats, the interval in milliseconds, and bools.
inline constexpr Key
    kPrefsAudioMixerAutomatchTimeRate{"BE.Prefs.AudioMixer.AutomatchTimeRate"},
    kPrefsAudioAutomationThinningUseLinear{"BE.Prefs.Audio.Automation.Thinning.UseLinear"},
    kPrefsAudioAutomationThinningUseInterval{"BE.Prefs.Audio.Automation.Thinning.UseInterval"},
    kPrefsAudioAutomationThinningIntervalMSec{"BE.Prefs.Audio.Automation.Thinning.IntervalMSec"},
    kPrefsAudioAutoMuteVoiceover{"BE.Prefs.Audio.Automute.Voiceover"};

// What only the host reads, with types of its choice.

// General
inline constexpr Key
    kLastUsedDirectoryKey{"be.prefs.last.used.directory"},
    kPrefsDefaultProjectSettings{"BE.Prefs.DefaultProjectSettings"},
    kPrefsGeneralShowShortcutsInToolTips{"BE.Prefs.General.ShortcutsInToolTips"},
    kPrefsGeneralPrerollSeconds{"BE.Prefs.General.PrerollSeconds"},
    kPrefsGeneralPostrollSeconds{"BE.Prefs.General.PostrollSeconds"},
    kPrefsGeneralClipInOutWithMediaOffset{"BE.Prefs.General.ClipInOutWithMediaOffset"},
    kPrefsGeneralClipMediaFrameCountOffset{"BE.Prefs.General.ClipMediaFrameCountOffset"},
    kPrefsGeneralMetadataPropertyLinking{"BE.Prefs.General.MetadataPropertyLinking"},
    kPrefsGeneralPlaybackWorkareaAfterPreviewRender{"BE.Prefs.General.PlayWorkareaAfterPreviewRender"},
    kPrefsGeneralDefaultScaleToFrameSize{"BE.Prefs.General.DefaultScaleToFrameSize"},
    kPrefsGeneralRenderOptimization{"BE.Prefs.General.RenderOptimization"},
    kPrefsGeneralRenderAudioWithVideoPreviews{"BE.Prefs.General.RenderAudioWithVideoPreviews"},
    kPrefsGeneralFlexBinDoubleClickBehavior{"BE.Prefs.Flexbin.DoubleClickBehavior"},
    kPrefsGeneralFlexBinControlClickBehavior{"BE.Prefs.Flexbin.ControlClickBehavior"},
    kPrefsGeneralFlexBinAltClickBehavior{"BE.Prefs.Flexbin.AltClickBehavior"};

// Still images and renderer
inline const kelcore::UTF16String kPrefsStillImagesInterpretAlphaAskUser = u"AskUser";
inline const kelcore::UTF16String kPrefsStillImagesInterpretAlphaAlphaChannel = u"AlphaChannel";
inline const kelcore::UTF16String kPrefsStillImagesInterpretAlphaIgnore = u"Ignore";
inline constexpr Key
    kPrefsStillImagesLockAspectRatio{"BE.Prefs.StillImages.LockAspectRatio"},
    kPrefsStillImagesScaleToProject{"BE.Prefs.StillImages.ScaleToProject"},
    kPrefsStillImagesInterpretAlpha{"BE.Prefs.StillImages.InterpretAlpha"},
    kPrefsAcceleratedRendererLastUsedIdentifier{"BE.Prefs.AcceleratedRenderer.LastUsedIdentifier"},
    kPrefsAcceleratedRendererLastUsedDisplayName{"BE.Prefs.AcceleratedRenderer.LastUsedDisplayName"},
    kPrefsAcceleratedRendererOverridenIdentifier{"BE.Prefs.kPrefsAcceleratedRenderer.OverridenIdentifier"};

// Saving and undo
inline constexpr Key
    kPrefsAutoSaveDoSave{"BE.Prefs.AutoSave.DoSave"},
    kPrefsAutoSaveDoSaveInterval{"BE.Prefs.AutoSave.Interval"},
    kPrefsAutoSaveMaxProjectVersions{"BE.Prefs.AutoSave.MaxProjectVersions"},
    kPrefsUndoMaxLevels{"BE.Prefs.Undo.MaxLevels"},
    kPrefsAutomaticallyCreateDrafts{"BE.Prefs.AutomaticallyCreateDrafts"},
    kPrefsDraftsSettingsFile{"BE.Prefs.DraftsSettingsFile"};

// Scratch disks and cache
inline constexpr Key
    kPrefsScratchDisksSecondVideoCaptureFolder{"BE.Prefs.ScratchDisks.SecondVideoCaptureFolder"},
    kPrefsScratchDisksSecondAudioCaptureFolder{"BE.Prefs.ScratchDisks.SecondAudioCaptureFolder"},
    kPrefsScratchDisksSecondVideoPreviewFolder{"BE.Prefs.ScratchDisks.SecondVideoPreviewFolder"},
    kPrefsScratchDisksSecondAudioPreviewFolder{"BE.Prefs.ScratchDisks.SecondAudioPreviewFolder"},
    kPrefsScratchDisksSecondProxyFolder{"BE.Prefs.ScratchDisks.SecondProxyFolder"},
    kPrefsScratchDisksSecondDVDEncodingFolder{"BE.Prefs.ScratchDisks.SecondDVDEncodingFolder"},
    kPrefsScratchDisksMinFreeBeforeOverflow{"BE.Prefs.ScratchDisks.MinFreeBeforeOverflow"},
    kPrefsMediaCacheFilesSideBySide{"BE.Prefs.MediaCache.FilesSideBySide"};

// Labels
inline constexpr Key
    kPrefsLabelNameBase{"BE.Prefs.LabelNames."},
    kPrefsLabelName0{"BE.Prefs.LabelNames.0"},
    kPrefsLabelName1{"BE.Prefs.LabelNames.1"},
    kPrefsLabelName2{"BE.Prefs.LabelNames.2"},
    kPrefsLabelName3{"BE.Prefs.LabelNames.3"},
    kPrefsLabelName4{"BE.Prefs.LabelNames.4"},
    kPrefsLabelName5{"BE.Prefs.LabelNames.5"},
    kPrefsLabelName6{"BE.Prefs.LabelNames.6"},
    kPrefsLabelName7{"BE.Prefs.LabelNames.7"},
    kPrefsLabelColorBase{"BE.Prefs.LabelColors."},
    kPrefsLabelColor0{"BE.Prefs.LabelColors.0"},
    kPrefsLabelColor1{"BE.Prefs.LabelColors.1"},
    kPrefsLabelColor2{"BE.Prefs.LabelColors.2"},
    kPrefsLabelColor3{"BE.Prefs.LabelColors.3"},
    kPrefsLabelColor4{"BE.Prefs.LabelColors.4"},
    kPrefsLabelColor5{"BE.Prefs.LabelColors.5"},
    kPrefsLabelColor6{"BE.Prefs.LabelColors.6"},
    kPrefsLabelColor7{"BE.Prefs.LabelColors.7"},
    kPrefsLabelColorUnknown{"BE.Prefs.LabelColors.Unknown"},
    kPrefsDefaultLabelIndexBin{"BE.Prefs.LabelDefaults.Bin"},
    kPrefsDefaultLabelIndexSequence{"BE.Prefs.LabelDefaults.Sequence"},
    kPrefsDefaultLabelIndexVideo{"BE.Prefs.LabelDefaults.Video"},
    kPrefsDefaultLabelIndexAudio{"BE.Prefs.LabelDefaults.Audio"},
    kPrefsDefaultLabelIndexAV{"BE.Prefs.LabelDefaults.AV"},
    kPrefsDefaultLabelIndexStill{"BE.Prefs.LabelDefaults.Still"},
    kPrefsDefaultLabelIndexCorvane{"BE.Prefs.LabelDefaults.Corvane"};

// Audio and playback
inline constexpr Key
    kPrefsAudioScrubbing{"BE.Prefs.Audio.Scrubbing"},
    kPrefsPlaybackSettingsPlayerMode{"BE.Prefs.PlaybackSettings.PlayerMode"};

// Capture and device control
inline constexpr Key
    kPrefsDeviceControlPrerollTimeInSeconds{"ML.Prefs.DeviceControl.PrerollTimeinSeconds"},
    kPrefsDeviceControlCaptureLimitTimeInSeconds{"ML.Prefs.DeviceControl.CaptureLimitTimeInSeconds"},
    kPrefsDeviceControlTimecodeOffsetInQuarterFrames{"ML.Prefs.DeviceControl.TimecodeOffsetInQuarterFrames"},
    kPrefsDeviceControlPluginPrivateData{"ML.DeviceControl.Plugin.PrivateData"},
    kPrefsDeviceControlPluginName{"ML.DeviceControl.Plugin.Name"},
    kPrefsCaptureAbortOnDroppedFrames{"ML.Prefs.Capture.AbortOnDroppedFrames"},
    kPrefsCaptureUseLimit{"ML.Prefs.Capture.UseLimit"},
    kPrefsCaptureLimit{"ML.Prefs.Capture.Limit"},
    kPrefsCaptureReportOnDroppedFrames{"ML.Prefs.Capture.ReportOnDroppedFrames"},
    kPrefsCaptureBatchLogOnlyOnError{"ML.Prefs.Capture.BatchLogOnlyOnError"},
    kPrefsCapturePreferDeviceControlTimecode{"ML.Prefs.Capture.PreferDeviceControlTimecode"},
    kPrefsBatchCaptureIncludeHandles{"ML.Prefs.BatchCapture.IncludeHandles"},
    kPrefsBatchCaptureHandleAmount{"ML.Prefs.BatchCapture.HandleAmount"},
    kPrefsStopMotionOpacityLevel{"HC.Prefs.StopMotion.OpacityLevel"},
    kPrefsStopMotionNumberOfOnionSkins{"HC.Prefs.StopMotion.NumberOfOnionSkins"},
    kPrefsStopMotionPlaybackFrameRate{"HC.Prefs.StopMotion.PlaybackFrameRate"};

// Titler
inline constexpr Key
    kPrefsTitlerShowSafeTitleMargin{"FE.Prefs.Titler.ShowSafeTitleMargin"},
    kPrefsTitlerShowSafeActionMargin{"FE.Prefs.Titler.ShowSafeActionTitleMargin"},
    kPrefsTitlerStyleSwatchText{"FE.Prefs.Titler.StyleSwatchText"},
    kPrefsTitlerFontBrowserText{"FE.Prefs.Titler.FontBrowserText"},
    kPrefsTitlerDefaultTemplate{"FE.Prefs.Titler.DefaultTemplate"},
    kPrefsTitlerShowTimelineVideo{"FE.Prefs.Titler.ShowTimelineVideo"},
    kPrefsTitlerShowTextBaselines{"FE.Prefs.Titler.ShowTextBaselines"},
    kPrefsTitlerStylePaletteIconType{"FE.Prefs.Titler.StylePaletteIconType"},
    kPrefsTitlerTemplateMRU1{"FE.Prefs.Titler.TemplateMRU1"},
    kPrefsTitlerTemplateMRU2{"FE.Prefs.Titler.TemplateMRU2"},
    kPrefsTitlerTemplateMRU3{"FE.Prefs.Titler.TemplateMRU3"},
    kPrefsTitlerTemplateMRU4{"FE.Prefs.Titler.TemplateMRU4"},
    kPrefsTitlerDefaultStyle{"FE.Prefs.Titler.DefaultStyle"};

// Monitor and timeline
inline constexpr Key
    kPrefsTrimLargeOffsetFrames{"FE.Prefs.Monitor.Trim.LargeOffset.Frame"},
    kPrefsTrimLargeOffsetUnits{"FE.Prefs.Monitor.Trim.LargeOffset.Units"},
    kPrefsMonitorTimecodeOverlay{"FE.Prefs.Monitor.TimecodeOverlay"},
    kPrefsDebugTimelinePlayScrollMode{"FE.Prefs.Debug.PlayScroll.Mode"},
    kPrefsTimelineAudioKeyframesDisplayMode{"FE.Prefs.Timeline.Audio.Keyframes.Display.Mode"},
    kPrefsTimelineVideoKeyframesDisplayMode{"FE.Prefs.Timeline.Video.Keyframes.Display.Mode"},
    kPrefsImportWorkspaceFromProject{"FE.Prefs.ImportWorkspace"};

// Project manager
inline constexpr Key
    kPrefsProjectManagerCreateTrimmed{"HSL.ProjectManager.CreateTrimmed"},
    kPrefsProjectManagerExcludeUnused{"HSL.ProjectManager.ExcludeUnused"},
    kPrefsProjectManagerOnline{"HSL.ProjectManager.Online"},
    kPrefsProjectManagerIncludeHandles{"HSL.ProjectManager.IncludeHandles"},
    kPrefsProjectManagerHandleAmount{"HSL.ProjectManager.HandleAmount"},
    kPrefsProjectManagerIncludePreviews{"HSL.ProjectManager.IncludePreviews"},
    kPrefsProjectManagerIncludeConformedAudio{"HSL.ProjectManager.IncludeConformedAudio"},
    kPrefsProjectManagerIncludeProxies{"HSL.ProjectManager.IncludeProxies"},
    kPrefsProjectManagerRenameMedia{"HSL.ProjectManager.RenameMedia"},
    kPrefsProjectManagerDestinationPath{"HSL.ProjectManager.DestinationPath"};

// Automate to sequence
inline constexpr Key
    kPrefsAutomateToSequenceOrdering{"Project.AutomateToSequenceDialog.Ordering"},
    kPrefsAutomateToSequencePlacement{"Project.AutomateToSequenceDialog.Placement"},
    kPrefsAutomateToSequenceMode{"Project.AutomateToSequenceDialog.Mode"},
    kPrefsAutomateToSequenceClipOverlapFormat{"Project.AutomateToSequenceDialog.Overlap.Format"},
    kPrefsAutomateToSequenceClipOverlapDuration{"Project.AutomateToSequenceDialog.Overlap.Duration"},
    kPrefsAutomateToSequenceUseDefaultAudioTransition{"Project.AutomateToSequenceDialog.UseDefaultAudioTransition"},
    kPrefsAutomateToSequenceUseDefaultVideoTransition{"Project.AutomateToSequenceDialog.UseDefaultVideoTransition"},
    kPrefsAutomateToSequenceIgnoreAudio{"Project.AutomateToSequenceDialog.IgnoreAudio"},
    kPrefsAutomateToSequenceIgnoreVideo{"Project.AutomateToSequenceDialog.IgnoreVideo"};

// Content analysis
inline constexpr Key
    kPrefsContentAnalysisFaceDetection{"MZ.ContentAnalysis.FaceDetection"},
    kPrefsFaceDetectionSkipFrameQuality{"MZ.ContentAnalysis.FaceDetectionSkipFrameQuality"},
    kPrefsContentAnalysisAudioTranscription{"MZ.ContentAnalysis.AudioTranscription"},
    kPrefsTranscribeAudioLanguage{"MZ.TranscribeAudio.Language"},
    kPrefsTranscribeAudioQuality{"MZ.TranscribeAudio.Quality"},
    kPrefsTranscribeAudioIdentifySpeaker{"MZ.TranscribeAudio.IdentifySpeaker"},
    kPrefsTranscribeAudioCustomLanguageIndex{"MZ.TranscribeAudio.CustomLanguageIndex"};

// clang-format on

} // namespace BE
