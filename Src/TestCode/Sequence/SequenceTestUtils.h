#pragma once
#include <functional>

#include "BE/Clip/IMasterClip.h"
#include "BE/Core/IProperties.h"
#include "BE/Core/IPropertyActions.h"
#include "BE/Core/Serializeable.h"
#include "BE/Host/Plugins.h"
#include "BE/Media/IMedia.h"
#include "BE/Sequence/IAudioTrackGroup.h"
#include "BE/Sequence/IClipTrack.h"
#include "BE/Sequence/ISequenceEditor.h"

// The single objects that the scenarios of the time line are made of. Every call makes new ones, and no file is
// touched.
namespace BE::SequenceTestUtils {

using kelcore::utility::Guid;
using kelmediatypes::FrameRate, kelmediatypes::TickTime;

void Execute(const IActionRef& inAction); // on an executor that is gone afterwards

// In no project, and without clip tracks.
ISequenceRef CreateSequence(const FrameRate& inVideoRate = kelmediatypes::kFrameRate_VideoNTSC,
                            const FrameRate& inAudioRate = kelmediatypes::kFrameRate_Audio48000,
                            MF::AudioChannelType inChannelType = MF::kAudioChannelType_Stereo);
IClipTrackRef CreateClipTrack(const Guid& inMediaType, const FrameRate& inRate,
                              MF::AudioChannelType inChannelType = MF::kAudioChannelType_Stereo);
void CreateClipTracks(const ISequenceEditorRef& inEditor, const Guid& inMediaType, ORX::UInt64 inCount,
                      const FrameRate& inRate, MF::AudioChannelType inChannelType = MF::kAudioChannelType_Stereo);

// Pictures at 30 frames a second, and one group of stereo sound at 48 kHz whatever the preferences say.
IMasterClipRef CreateTestAVMasterClip(const TickTime& inDuration);
IMasterClipRef CreateTestVideoMasterClip(const TickTime& inDuration);
IMasterClipRef CreateTestAudioMasterClip(const TickTime& inDuration);
void SetPoints(const IMasterClipRef& inMasterClip, const Guid& inMediaType, const TickTime& inInPoint,
               const TickTime& inOutPoint);
IChildClipRef CreateTestChildClip(const IMasterClipRef& inMasterClip, const Guid& inMediaType);

// From time zero on, with a link for each pair.
ITrackItemSelectionRef CreateSingleAVClipSelection(const TickTime& inDuration, const FrameRate& inRate);
ITrackItemSelectionRef CreateMultipleAVClipSelection(ORX::UInt32 inCount, const TickTime& inDuration,
                                                     const FrameRate& inRate);

TrackTargets CreateAllTracksMap(); // the first ten audio tracks and the first ten video tracks

ITransitionRef CreateTestTransition(const Guid& inMediaType, const kelcore::UTF16String& inDisplayName); // does nothing
ITransitionTrackItemRef CreateTestTransitionItem(const Guid& inMediaType, const TickTime& inDuration,
                                                 float inAlignment);

// Whether an object answers these, and what every stored object of a document answers.
template <class... Faces>
bool IsStoredAndAnswers(const ORX::ORXUnknownRef& inObject)
{
    return ISerializeableRef(inObject) && IPropertyActionsRef(inObject) && IPropertiesRef(inObject) &&
           (ORX::InterfaceRef<Faces>(inObject) && ...);
}

// A switch is off; the action turns it on, undo off and redo on.
void CheckSwitch(const std::function<bool()>& inIsOn, const IActionRef& inSwitchOn);

} // namespace BE::SequenceTestUtils
