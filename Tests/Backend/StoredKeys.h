#pragma once
#include <string_view>

namespace BE::Test {

// For each record of a document, the keys that it can hold. Files that are out there have them, so none may go.
inline constexpr std::string_view kStoredKeys = R"(
ArbVideoComponentParam: CurrentValue DiscontinuousInterpolate IsLocked IsTimeVarying KeyframeSetSize Name Node
    ParameterControlType ParameterID StartKeyframePosition StartKeyframeValue UnitsString kf.0.position kf.0.value
    kf.1.position kf.1.value
AudioClip: Clip Gain SecondaryContents SecondaryIndex
AudioClipTrack: AudioTrack ClipTrack PreviewItems RecordChannel
AudioClipTrackItem: ClipTrackItem ID
AudioCompileSettings: AudioSettings CodecPrivateData Compressor Interleave SampleType
AudioComponent: AudioComponentType ChannelType Component FrameRate
AudioComponentChain: AutomationMode ChannelType ComponentChain DefaultVol FrameRate
AudioComponentParam: CurrentValue IsInverted IsLocked IsTimeVarying Keyframes LowerBound Name Node ParameterControlType
    RangeLocked StartKeyframe Timestamp UnitsString UpperBound
AudioFader: AudioComponent
AudioFilterComponent: AudioComponent FilterIndex FilterMatchName FilterPreset OpaqueData
AudioMediaSource: MediaSource OriginalDuration
AudioMediaStream: Node ORProps
AudioMeter: AudioComponent NumChannels
AudioMixTrack: AudioTrack Inlet Track
AudioPreviewItem: End FilePath PreviewID Start TrackID
AudioSend: AudioComponent Panner Preroll SendIndex TargetChannelType TargetID
AudioSequenceSource: AudioPreview OriginalDuration SequenceSource
AudioSettings: ChannelType FrameRate
AudioStream: ChannelType CodecType ConformedAudioPath Duration FrameRate OriginalChannelType OverriddenSpeed SampleType
    SingleChannel
AudioTrack: Assign AutomationMode ChannelType ComponentOwner FrameRate ID MutedBySolo NextPannerID Panner Solo SubType
AudioTrackGroup: AutomationSafeFlags ID MasterTrack MulticamPreviews SubMixTracks TrackGroup TrackPreviews
AudioTrackInlet: ChannelType FrameRate Sources
AudioTransitionTrackItem: ChannelType FrameRate TransitionTrackItem
BinProjectItem: ProjectItem ProjectItemContainer
BinTreeItem: Expanded Items Sorted TreeItemBase
CaptureSettings: AbortCaptureOnDroppedFrames AudioChannelType AudioCompressorDisplayName AudioCompressorFourCC
    AudioFrameRate AudioSampleType CapturePrefs# RecordModuleDisplayName RecorderID SupportedFileExtension
    VideoCompressorDisplayName VideoCompressorFourCC VideoFrameRate VideoFrameSize
ChapterPoints: ChapterPoint
ChildClipIDSerializer: ID
ChildClipIDs: ChildClipID
Clip: ClipID FrameRate InPoint InUse MaintainAudioPitch MarkerOwner Node OutPoint PlayBackwards PlaybackSpeed Source
    TimeRemapping
ClipChannelGroupVectorSerializer: ClipChannelVectors
ClipChannelSerializer: SourceClipIndex mSourceChannelIndex
ClipChannelVectorSerializer: ChannelType ClipChannels
ClipChannelVectors: ClipChannelVectorItem
ClipChannels: ClipChannelItem
ClipItems: Index MediaType TrackItems
ClipLoggingInfo: CaptureMode ClipName DateShot Description LogNote MediaFrameRate MediaInPoint MediaOutPoint Scene
    ShotTake TapeName TimecodeFormat
ClipProjectItem: MasterClip ProjectItem
ClipTrack: ClipItems Track TransitionItems
ClipTrackItem: ComponentOwner GroupRefCount HeadTransition IsMuted LinkRefCount SubClip TailTransition TrackItem
Clips: Clip
CompileSettings: AddToProjectWhenFinished AudioCompileSettings BeepWhenFinished CompilerClassIDFourCC CompilerFourCC
    CompilerPrefsData EmbedProjectLink ExportAudio ExportVideo ExportWorkAreaOnly VideoCompileSettings
Component: Bypass DisplayName ID Intrinsic Node Params
ComponentChain: Components NextComponentID Node
ComponentOwner: Components
Components: Component
Content: EndBoundary Node ProxyEnabled ProxyMedia ProxyModificationState StartBoundary
DVDButton: ButtonLinkSubType ButtonLinkType ButtonLinkedItem ButtonOrderDownIndex ButtonOrderLeftIndex
    ButtonOrderRightIndex ButtonOrderTopIndex ButtonType ColorIndex# ColorMapSize CurrentText DefaultText
    FontFamilyName# FontIndex# FontMapSize FontStyle# FontStyleName# ImageLayer# ImageLayersCount ItemBounds
    Justification MenuItemInfo SizeIndex# SizeMapSize SubPictureLayerID TextColor# TextLayerID TextSize#
    ThumbnailLayerID Underline# UnderlineIndex# UnderlineMapSize
DVDChapterPoint: EndTime HasMotion PlaybackTime Text ThumbnailOffsetTime Time Type
DVDImageItem: ItemBounds MenuItemInfo
DVDLayoutTree: AutoPlay ChapterPoints DVDDirectoryPath DVDMainMenuBGPath DVDMainMenuPath DVDMenuList DVDSubMenuBGPath
    DVDSubMenuPath DVDTemplateName DVDThemeName
DVDMarker: DVDMarkerType First IsMotionButton Name Node Second ThumbnailOffset Time
DVDMarkerOwner: DVDMarkers
DVDMarkers: DVDMarker DVDMarkers Node
DVDMenu: BackgroundAudioClip BackgroundAudioClipDuration BackgroundAudioClipInPoint BackgroundVideoClip
    BackgroundVideoClipDuration BackgroundVideoClipInPoint DVDMenuItems DefaultBackgroundAudioClip
    DefaultBackgroundClip MenuBackgroundAudioTransition MenuBackgroundSynchedAudioVideo MenuBackgroundUseStillFrame
    MenuBackgroundVideoTransition MenuInfo MenuType MotionButtonpDuration
DVDMenuItems: DVDMenuItem
DVDMenuList: DVDMenu
DVDTextItem: ColorIndex# ColorMapSize CurrentText DefaultText FontFamilyName# FontIndex# FontMapSize FontStyle#
    FontStyleName# ItemBounds Justification MenuItemInfo SizeIndex# SizeMapSize TextColor# TextSize# Underline#
    UnderlineIndex# UnderlineMapSize
DefaultPanProcessor: DefaultPannerInputChannelType DefaultPannerOutputChannelType PanProcessor
DefaultSequenceSettings: DefaultAudioStandard51Tracks DefaultAudioStandardMonoTracks DefaultAudioStandardStereoTracks
    DefaultAudioSubmix51Tracks DefaultAudioSubmixMonoTracks DefaultAudioSubmixStereoTracks TotalVideoTracks
Dependency: Path Tag
DescriptionItem: First Second
Descriptions: DescriptionItem
DirectPanProcessor: AssignedChannel# NumInputChannels PanProcessor
EmptyTrackItem: TrackItem
ExportPreset: CompileSettings CompileSettingsType Description
FileProjectItem: FullPath ProjectItem
FilterPreset: AnchorInPoint AnchorOutPoint Component Description FilterMatchName MediaType Node Speed Type
Groups: Group
Items: Item
Link: TrackItemGroup
LinkContainer: Links
Links: Link
LumoCueMarkerData: IsNavigationType NamePair# NameValuePairsCount ValuePair#
Marker: Comments Duration First Name Node Second Time
MarkerOwner: Markers
Markers: Marker Markers Node
MasterClip: AudioClipChannelGroups CaptureSettings ChildClipIDs Clips LoggingInfo Name Node
Media: ActualMediaFilePath AlternateStart AlternateTapeName AudioStream CaptureStatus ConformedAudioRate FileKey
    FilePath IgnoreAudio IgnoreVideo ImplementationID ImporterPrefs Infinite IsProxy LogComment ModificationState Node
    OfflineReason OriginalStart RelativePath SingleAudioChannel Start StreamNumber TapeName Title UsesAlternateStart
    VideoStream
MediaSource: Content Media
MonoTo16ChannelPanProcessor: DirectPanProcessor
MonoTo51PanProcessor: PanProcessor
MonoToStereoPanProcessor: PanProcessor
MulticamPreviews: MulticamPreview
NameItem: First Second
Names: NameItem
Node: ID Properties
OverriddenAudioProperties: ChannelCount Duration FrameCount FrameRate
OverriddenVideoProperties: Alpha Duration FAspect FDim Fields FrameCount FrameRate PAR
PanProcessor: AudioComponent
Params: Param
PersistentGroup: LinkContainer TrackItemGroup
PersistentGroupContainer: Groups LinkContainer
PluginDependencyMap: Dependency
PointComponentParam: CurrentValue DiscontinuousInterpolate IsLocked IsTimeVarying Keyframes Name Node
    ParameterControlType ParameterID StartKeyframe UnitsString
Preferences: Properties
PreviewItems: PreviewItem
PreviewMediaSerializer: End ID Media Start
Project: AudioCompileSettings CustomCompileSettings MovieCompileSettings NextID NextSequenceID Node ProjectSettings
    ProjectWorkspace RootProjectItem ScratchDiskSettings StillCompileSettings VideoPreviewCompileSettings
ProjectItem: Name Node
ProjectItemContainer: Items
ProjectPreset: Description DeviceControlMatchName DeviceControlPrivateData ProjectSettings
ProjectSettings: ActionSafeHeight ActionSafeWidth AudioCompileSettings AudioProxyCompileSettings AudioSettings
    AudioTimeDisplay CaptureSettings CompilerPrefsData DefaultSequenceSettings EditingModeID PlaymodulePrefsData
    PreviewFileFormatID ShouldScaleMedia TitleSafeHeight TitleSafeWidth VideoCompileSettings VideoProxyCompileSettings
    VideoProxyFileFormatID VideoSettings VideoTimeDisplay VideoTimeDisplayInitial
PropertyActions: Properties
PropertyMap: Properties
RootProjectItem: ProjectItem ProjectItemContainer
S51To16ChannelPanProcessor: DirectPanProcessor
S51ToMonoPanProcessor: PanProcessor
S51ToStereoPanProcessor: PanProcessor
ScratchDiskSettings: AudioPreviewLocation CapturedAudioLocation CapturedVideoLocation DVDEncodingLocation
    TransferMediaLocation VideoPreviewLocation
SecondaryContent: ChannelIndex Content
SecondaryContents: SecondaryContentItem
Sequence: DVDLayoutTree DVDMarkerOwner ID MarkerOwner Name Node PersistentGroupContainer PreviewFormatIdentifier
    TrackGroups
SequencePreset: AudioChannelType AudioFrameRate AudioTimeDisplay Descriptions EditingModeGUID.Mac EditingModeGUID.Win
    InitialNumberOfFiveOneSubmixTracks InitialNumberOfFiveOneTracks InitialNumberOfMonoSubmixTracks
    InitialNumberOfMonoTracks InitialNumberOfStereoSubmixTracks InitialNumberOfStereoTracks InitialNumberOfVideoTracks
    Names PreviewPresetFileName.Mac PreviewPresetFileName.Win PreviewPresetVideoCodec.Mac PreviewPresetVideoCodec.Win
    PreviewVideoFrameSize VideoFieldType VideoFrameRate VideoFrameSize VideoPixelAspectRatio VideoTimeDisplay
    VideoUseMaxBitDepth VideoUseMaxRenderQuality
SequenceSource: Content IsMulticam SelectedTrackIndex Sequence
Sources: Source
StereoTo16ChannelPanProcessor: DirectPanProcessor
StereoTo51PanProcessor: PanProcessor
StereoToMonoPanProcessor: PanProcessor
StereoToStereoPanProcessor: PanProcessor
SubClip: Clip MasterClip Name Node
SubMixTracks: SubMixTrack
TimeComponentParam: CurrentValue DiscontinuousInterpolate IsLocked IsTimeVarying Keyframes LowerBound Name Node
    ParameterControlType ParameterID RangeLocked StartKeyframe UnitsString UpperBound
TimeRemapping: Keyframes Node
Track: ID Index IsLocked IsMuted IsSyncLocked MediaType Node
TrackGroup: First FrameRate NextTrackID Node Second Tracks
TrackGroups: TrackGroup
TrackItem: End MediaType Node Start TrackIndex TrackRefCount Type
TrackItemGroup: Node TrackItems
TrackItems: TrackItem
TrackPreviews: TrackPreview
Tracks: Track
TransitionItems: Index MediaType TrackItems
TransitionTrackItem: Alignment DisplayName HasIncomingClip HasOutgoingClip MatchName TrackItem
Tree: Node RootBin
TreeItem: TreeItemBase
TreeItemBase: Data Locked Name Node
VideoClip: Clip DeinterlaceOnHold FieldProcessing FrameBlend FrameHold HoldFilters PosterFrame ReverseFieldDominance
    ScaleToFrameSize
VideoClipTrack: ClipTrack
VideoClipTrackItem: ClipTrackItem FrameRect PixelAspectRatio
VideoCompileSettings: AddKeyframesAtEdits AddKeyframesAtMarkers Aspect# CodecPrivateData Compressor DataRate
    Deinterlace Depth DoKeyframeEveryNFrames DoKeyframeEveryNFramesValue ForceRecompress ForceRecompressValue
    FramesAtMarkers IgnoreVideoFilters OptimizeStills Quality RealTimePreview RelativeFrameSize RenderDepth UseDataRate
    VideoCompilerClassIDFourCC VideoFieldType VideoFileTypeFourCC VideoSettings
VideoComponentChain: ComponentChain DefaultMotion DefaultOpacity SeqID
VideoComponentParam: CurrentValue DiscontinuousInterpolate IsLocked IsTimeVarying Keyframes LowerBound Name Node
    ParameterControlType ParameterID RangeLocked StartKeyframe UnitsString UpperBound
VideoFilterComponent: Component KestraneFilterPrivateData MatchName PluginDependencyMap SequenceID VideoFilterType
VideoMediaSource: MediaSource OriginalDuration
VideoMediaStream: Node
VideoPreviewCompileSettings: VideoPreviewSettings_BitDepth VideoPreviewSettings_Compressor
    VideoPreviewSettings_FieldType VideoPreviewSettings_FrameRate VideoPreviewSettings_FrameSize
    VideoPreviewSettings_PixelAspectRatio VideoPreviewSettings_UseMaxBitDepth VideoPreviewSettings_VideoCodecPrefs
    VideoPreviewSettings_VideoCompilerClassID VideoPreviewSettings_VideoCompilerPrefs
    VideoPreviewSettings_VideoFileType
VideoSequenceSource: OriginalDuration SequenceSource
VideoSettings: FrameRate FrameSize MaximumBitDepth PixelAspectRatio
VideoStream: AlphaInfoIsUncertain AlphaType CodecType Duration FieldTypeIsUncertain FrameRate FrameRect IgnoreAlpha
    InvertAlpha IsAlphaMatteColorOverridden IsAlphaTypeOverridden IsContinuousTime IsFieldTypeOverridden
    IsFrameRateOverridden IsIgnoreAlphaOverridden IsInvertAlphaOverridden IsNumberedStills IsPAROverridden IsStill
    OriginalAlphaMatteColor OriginalFieldType OriginalPAR OveriddenFrameRate OverriddenAlphaMatterColor
    OverriddenAlphaType OverriddenFieldType OverriddenIgnoreAlpha OverriddenInvertAlpha OverriddenPAR PARIsUncertain
    RemovePulldown
VideoTrackGroup: EnablePT FieldType FrameRect PixelAspectRatio TrackGroup
VideoTransitionTrackItem: AntiAliasQuality BorderColor BorderWidth CenterPosition Direction EndPercent EndPosition
    PrivateData Reverse SequenceID StartPercent StartPosition SwitchSources TransitionTrackItem
WorkspaceSettings: WorkspaceDefinition WorkspaceName
)";

} // namespace BE::Test
