#pragma once
#include "BE/Export.h"
#include "BE/Sequence/ISequence.h"
#include "BE/Sequence/ITrackItemSelection.h"

namespace BE {

namespace Deprecated {
struct ISourceFactory;
}
struct IChildClip;
struct IMasterClip;

// Makes what is to be added to a sequence: items that lie on no track, linked where they belong together. A clip that
// is shorter than a frame gives no item.
namespace TrackItemSelectionFactory {

using Time = kelmediatypes::TickTime;
using FrameRate = kelmediatypes::FrameRate;
using ChildClip = ORX::InterfaceRef<IChildClip>;
using MasterClip = ORX::InterfaceRef<IMasterClip>;
using SourceFactory = ORX::InterfaceRef<Deprecated::ISourceFactory>;

BE_EXPORT ITrackItemSelectionRef CreateSelection();

// Of child clips, whose in and out points are aligned to the frame rate; without one, or with zero, to that of the
// first clip. An item starts at its in point. A positive offset delays the sound, a negative one the picture. Picture
// and sound are linked, and either may be missing.
BE_EXPORT ITrackItemSelectionRef CreateSelection(const ChildClip& inChildClip, const FrameRate& inFrameRate,
                                                 const SourceFactory& inSourceFactory);
BE_EXPORT ITrackItemSelectionRef CreateSelection(const ChildClip& inChildClip, const SourceFactory& inSourceFactory);
BE_EXPORT ITrackItemSelectionRef CreateSelection(const ChildClip& inVideoChildClip, const ChildClip& inAudioChildClip,
                                                 const SourceFactory& inSourceFactory, const Time& inOffset,
                                                 const FrameRate& inFrameRate);
BE_EXPORT ITrackItemSelectionRef CreateSelection(const ChildClip& inVideoChildClip,
                                                 const std::vector<ChildClip>& inAudioChildClips,
                                                 const SourceFactory& inSourceFactory, const Time& inOffset,
                                                 const FrameRate& inFrameRate);

// Of master clips: an item for each video clip and for each group of audio channels, on tracks from 0 on. The one with
// the earliest in point starts at the time. Sound takes the rate of the sequence, or else of the first audio clip.
//
// With inUseNativeRate it keeps its own, and all child clips are cut without their master clip: that neither counts
// them as its uses nor takes them along when it is deleted. For an edit, pass false.
BE_EXPORT ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                                 const SourceFactory& inSourceFactory, bool inUseNativeRate);
BE_EXPORT ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                                 const SourceFactory& inSourceFactory, const Time& inTime,
                                                 bool inIncludeVideo, bool inIncludeAudio, bool inUseNativeRate);

// One after the other, each from a whole frame on. Those that contain the sequence are left out, unless all do.
BE_EXPORT ITrackItemSelectionRef CreateSelection(const std::vector<MasterClip>& inMasterClips, FrameRate inFrameRate,
                                                 const SourceFactory& inSourceFactory, bool inIncludeVideo,
                                                 bool inIncludeAudio, const ISequenceRef& inSequence,
                                                 bool inUseNativeRate);

// On the tracks that the maps give for each video clip and each group of channels.
inline constexpr int kNoTrack = -1; // leaves it out
BE_EXPORT ITrackItemSelectionRef CreateSelection(const MasterClip& inMasterClip, FrameRate inFrameRate,
                                                 const SourceFactory& inSourceFactory,
                                                 const std::vector<int>& inVideoTracks,
                                                 const std::vector<int>& inAudioTracks, const ISequenceRef& inSequence,
                                                 bool inUseNativeRate);

// Links the given items themselves and changes their tracks: to those that are listed, or down to 0 for each media
// type.
BE_EXPORT ITrackItemSelectionRef CreateLinkedSelection(const std::vector<ITrackItemRef>& inVideoItems,
                                                       const std::vector<ITrackItemRef>& inAudioItems,
                                                       const std::vector<int>& inVideoTracks,
                                                       const std::vector<int>& inAudioTracks);
BE_EXPORT ITrackItemSelectionRef CreateLinkedSelection(const ITrackItemSelectionRef& inSelection);

// New items from time zero on that play the clips of the given ones between the two points. The flags are not used.
BE_EXPORT ITrackItemSelectionRef CreateSelectionFromSrcInAndOutPoint(const ITrackItemRef& inItem,
                                                                     const FrameRate& inFrameRate,
                                                                     const SourceFactory& inSourceFactory, bool inFlag1,
                                                                     bool inFlag2, const Time& inInPoint,
                                                                     const Time& inOutPoint);
BE_EXPORT ITrackItemSelectionRef CreateSelectionFromSrcInAndOutPoint(const ITrackItemRef& inVideoItem,
                                                                     const ITrackItemRef& inAudioItem,
                                                                     const FrameRate& inFrameRate,
                                                                     const SourceFactory& inSourceFactory,
                                                                     const Time& inInPoint, const Time& inOutPoint);

// Fits the given items themselves into the target duration: by their speed, or by trimming the side (a
// SequenceTrimType) if they are too long. The further items, which may be missing, follow the audio item.
BE_EXPORT ITrackItemSelectionRef Create4PointSelection(const ITrackItemRef& inVideoTrackItem,
                                                       const ITrackItemRef& inAudioTrackItem,
                                                       const ITrackItemSelectionRef& inFurtherItems,
                                                       const Time& inSourceDuration, const Time& inTargetDuration,
                                                       bool inFitToFill, ORX::UInt32 inSideToTrim,
                                                       const FrameRate& inFrameRate);

} // namespace TrackItemSelectionFactory

} // namespace BE
