#pragma once
#include <map>

#include "BE/Clip/IAudioClip.h"
#include "BE/Core/ICompoundAction.h"
#include "Document.h"

// The channels of a file as mono clips, or as stereo pairs: 1 and 2, 3 and 4, and so on.
BE::ClipChannelGroups MakeGroups(ORX::UInt64 inChannelCount, MF::AudioChannelType inLayout);

// The clips on the track have their sound as two mono clips, and should have one stereo clip. That comes from a clone
// of the master clip, because the old one cannot take a channel group away from its clips. A mono track takes no stereo
// clip, so new tracks stand in for the old ones. On a track that is there, the new sound could cover other sound.
class StereoRepair {
public:
    StereoRepair(Document& ioDocument, const BE::ISequenceRef& inSequence, const BE::IMasterClipRef& inFootage,
                 const Document::SourceFactory& inPreviews);

    void Add(const BE::ITrackItemRef& inPicture);
    void Do(); // one step of undo for all cuts; the clone gets an item in the bin, for the next cuts

private:
    ORX::SInt64 FindNewTrack(ORX::UInt64 inOldTrack);
    BE::ITrackItemSelectionRef TakeSoundOf(const BE::ITrackItemRef& inOld);

    Document& mDocument;
    const BE::ISequenceRef mSequence;
    const BE::IMasterClipRef mStereo;
    const Document::SourceFactory mPreviews;
    std::map<ORX::UInt64, ORX::UInt64> mNewTracks; // by the old ones
    const BE::ICompoundActionRef mEdits = BE::CreateCompoundAction();
};
