#pragma once
#include "BE/Clip/ClipChannels.h"
#include "BE/Clip/IChildClip.h"
#include "BE/Core/MediaTypes.h"
#include "kelmediatypes/TimeDisplay.h"

namespace BE {

namespace Deprecated {
struct IMedia;
}
struct ICaptureSettings;
struct IClipLoggingInfo;

// For each clip the media or the sequence that it is to play.
using ClipSourceMap = std::map<IClipRef, ORX::ORXUnknownRef>;

// What a user imported: a clip for each stream of a media, or for each kind of track of a sequence. A media type picks
// the clips that an operation is about; kMediaType_Any picks all.
struct IMasterClip : ORX::ORXUnknown {
    ORX_INTERFACE_ID(IMasterClip, "7f6e7a11-fa80-474e-9aeb-aec063c182d5")
    using Time = kelmediatypes::TickTime;
    using MediaType = kelcore::utility::Guid;

    virtual kelcore::UTF16String GetName() const = 0;
    // Also renames the logged clip, and the sequence that it shows. Its clips on tracks keep their names.
    virtual IActionRef CreateSetNameAction(const kelcore::UTF16String& inName) = 0;

    virtual bool ContainsMedia(const MediaType& inMediaType) const = 0; // false for kMediaType_Any
    virtual ORX::UInt32 GetClipCount(const MediaType& inMediaType) const = 0;
    virtual IClipRef GetClip(const MediaType& inMediaType, ORX::UInt32 inIndex) const = 0; // empty past the last

    // A copy of a clip that shares its media; empty past the last. The in point of a still lies at one hour, so that
    // its head can be pulled out.
    virtual IChildClipRef CreateAudioChildClip(ORX::UInt32 inIndex, const kelmediatypes::FrameRate& inFrameRate) = 0;
    virtual IChildClipRef CreateVideoChildClip(ORX::UInt32 inIndex) = 0;
    virtual bool HasChildClipsInUse(const MediaType& inMediaType) const = 0;
    virtual ORX::UInt32 CountChildClipsInUse(const MediaType& inMediaType) const = 0;
    virtual bool IsChildClipInUse(const IClipRef& inClip) const = 0; // whether it is the clip of a child clip
    virtual void ClearChildClipIDs() = 0;

    // Both put other sources under the clips and all child clips, those on a clipboard too, at once and without undo.
    // The first one clears the points and the boundaries; the second one keeps what still fits, and makes and drops
    // clips as the streams ask, and has the file overwrite the names, the note and the times of the log. It can lose
    // the user's channel groups: set them again.
    //
    // Child clips stay at their times in the source. If the user has set a frame rate for the old media, set it for the
    // new ones before the call, without undo, or other frames are shown.
    //
    // RelinkClipSources moves them by the offset. For a file that begins elsewhere, pass the start of the old media
    // minus that of the new one, plus the start of the boundaries if there are any. Set these again by a step of undo,
    // or an undo of older edits moves keyframes. With inPreserveTimecode ReplaceMedia finds this offset itself, if the
    // new media hold all of the old one, or all of its pictures. If they do not, nothing moves, and other frames are
    // shown.
    virtual void RelinkClipSources(const ClipSourceMap& inSources, const Time& inMarkerOffset, const Time& inDuration,
                                   bool inKeepVideo, bool inKeepAudio) = 0;
    virtual void ReplaceMedia(const std::vector<ORX::InterfaceRef<Deprecated::IMedia>>& inMedia,
                              kelmediatypes::TimeDisplay inTimeDisplay,
                              const kelmediatypes::FrameRate& inVideoFrameRate,
                              const kelmediatypes::FrameRate& inAudioFrameRate, bool inPreserveTimecode) = 0;

    // The range that spans those of the clips, in clip time.
    virtual bool IsInPointSet(const MediaType& inMediaType) const = 0;
    virtual Time GetMinInPoint(const MediaType& inMediaType) const = 0;
    virtual IActionRef CreateSetInPointAction(const MediaType& inMediaType, const Time& inTime) = 0;
    virtual IActionRef CreateClearInPointAction(const MediaType& inMediaType) = 0;
    virtual bool IsOutPointSet(const MediaType& inMediaType) const = 0;
    virtual Time GetMaxOutPoint(const MediaType& inMediaType) const = 0;
    virtual IActionRef CreateSetOutPointAction(const MediaType& inMediaType, const Time& inTime) = 0;
    virtual IActionRef CreateClearOutPointAction(const MediaType& inMediaType) = 0;
    virtual Time GetDuration(const MediaType& inMediaType) const = 0;
    virtual Time GetMaxSourceDuration(const MediaType& inMediaType) const = 0;
    virtual Time GetMaxCurrentSourceDuration(const MediaType& inMediaType) const = 0;

    // A copy: change it and hand it to the action.
    virtual ORX::InterfaceRef<IClipLoggingInfo> GetLoggingInfo() const = 0;
    virtual IActionRef CreateSetLoggingInfoAction(const ORX::InterfaceRef<IClipLoggingInfo>& inLoggingInfo) = 0;
    virtual ORX::InterfaceRef<ICaptureSettings> GetCaptureSettings() const = 0; // no copy, so clone it; may be empty
    virtual IActionRef CreateSetCaptureSettingsAction(const ORX::InterfaceRef<ICaptureSettings>& inSettings) = 0;

    virtual ORX::ORXUnknownRef GetOwner() const = 0; // its item in a bin, if it has one

    // Makes any other node a part of the document for as long as the master clip is. It is not stored.
    virtual void AttachNode(const ORX::ORXUnknownRef& inNode) = 0;
    virtual void DetachNode(const ORX::ORXUnknownRef& inNode) = 0;

    // Copies with media of their own and no child clips. If this one shows a sequence, the first two show a copy of
    // that, and the two with a range show the same sequence. A range is in native time, and becomes their boundaries.
    virtual ORX::InterfaceRef<IMasterClip> Clone() = 0;
    virtual ORX::InterfaceRef<IMasterClip> CloneTakes(bool inTakeVideo, bool inTakeAudio) = 0;
    virtual ORX::InterfaceRef<IMasterClip> CloneTakesWithRange(const Time& inStart, const Time& inEnd, bool inTakeVideo,
                                                               bool inTakeAudio) = 0;
    virtual ORX::InterfaceRef<IMasterClip> CloneTakesWithInOutRange(bool inTakeVideo, bool inTakeAudio) = 0;

    // The piece of the source that it stands for, when that is not the whole.
    virtual bool HasBoundaries() const = 0;
    virtual bool GetBoundaries(Time& outStart, Time& outEnd) const = 0;
    virtual IActionRef CreateSetBoundariesAction(const Time& inStart, const Time& inEnd) = 0;

    // New groups also reach the audio clips of the child clips in use. None of these may lose its group, so make no
    // fewer after the first cut.
    virtual void GetAudioClipChannelGroups(ClipChannelGroups& outGroups) const = 0;
    virtual IActionRef CreateSetAudioClipChannelGroupsAction(const ClipChannelGroups& inGroups) = 0;
    virtual bool HasDefaultChannelMapping() const = 0; // no sound, or one stream as it is
};
using IMasterClipRef = ORX::InterfaceRef<IMasterClip>;

} // namespace BE
