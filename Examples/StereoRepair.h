#pragma once
#include "BE/Clip/IMasterClip.h"
#include "Document.h"

// The channels of a file as mono clips, or as stereo pairs: 1 and 2, 3 and 4, and so on.
BE::ClipChannelGroups MakeGroups(ORX::UInt64 inChannelCount, MF::AudioChannelType inLayout);

// These shots of one stereo file have their sound as two mono clips. Each gets one stereo clip, on a new track. It
// comes from a copy of the footage, which goes into the bin, for later shots. The old footage cannot change: it has to
// keep the channels that its clips use.
//
// The new clips have the speed and direction of the old ones. Gain, volume, effects and fades are lost. Throws if not
// all shots have their sound on the same two tracks: then repair those of each pair of tracks on their own.
void RepairStereo(Document& ioDocument, const BE::ISequenceRef& inSequence,
                  const std::vector<BE::ITrackItemRef>& inPictures, const Document::SourceFactory& inPreviews);
