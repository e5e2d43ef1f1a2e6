#pragma once
#include <map>
#include <optional>

#include "Document.h"

// Several cameras have filmed the same. Each is a track of pictures in a scene, and the film plays a clip of that
// scene, which shows one of them. In the film these clips lie on the lowest track of pictures.

// Lays the files of a camera on a track of the scene, each by its timecode. `inFirst` is the timecode at which the
// scene begins. One that is more than four hours earlier belongs to the next day. A timecode does not tell the day, so
// pass the files of one day or one night alone. It refuses all of them if one would cover another.
void PlaceByTimecode(Document& ioDocument, const BE::ISequenceRef& inScene, int inTrack,
                     const std::vector<BE::IMasterClipRef>& inFiles, const Document::Time& inFirst);

// From now on every new clip of the scene shows one camera, and fits into the frame of its film. Its sound stays the
// whole mix of the scene.
void ShowOneCamera(Document& ioDocument, const BE::IMasterClipRef& inScene);

// Cuts the shot with its sound, and goes on with another camera up to the next cut. Music and titles run on.
struct SwitchCamera {
    BE::ISequenceRef mFilm;
    Document::Time mTime;
    int mCamera; // its track in the scene, from 0 on

    void Commit(BE::ITransaction& transaction) const;
};

// What the user has switched while the film was playing: the camera at each press, and when he has stopped. From the
// first press on it takes the place of all that was switched there before. Other shots on the track stay.
//
// Old cuts that are of no use any more go, with their dissolves. A cut stays where a piece was cut out, changed in
// speed or ends in a dissolve, and where its two sides differ in their effects, levels and notes, or in what is muted.
struct KeepSwitches {
    BE::ISequenceRef mFilm;
    std::map<Document::Time, int> mPresses;
    Document::Time mStop;

    void Commit(BE::ITransaction& transaction) const;
};

// The same while the film plays on: call it every few minutes with all presses so far, or a crash loses them. Pass what
// it has answered to the next call, also to the last one. So all of them are one step of undo, unless the user edits
// something else between them.
ORX::UInt32 KeepSoFar(Document& ioDocument, const KeepSwitches& inSwitches, std::optional<ORX::UInt32> inLast = {});

// The clip in the scene that a track of the film shows at a time, and the time in its file. Empty where the chosen
// camera was not running, or where another shot lies.
struct CameraShot {
    BE::IClipTrackItemRef clip;
    Document::Time time;
};
CameraShot GetCameraShot(const BE::ISequenceRef& inFilm, const Document::Time& inTime, int inTrack = 0);

// The sounds of a scene in one clip of its mix, each microphone apart: the clip in the scene, its start and end in the
// film, and the time in its file at which that begins. Muted ones are there, too, but not heard. Refuses a clip of
// other footage, and one that plays at another speed, or backwards.
struct SceneSound {
    BE::IClipTrackItemRef clip;
    Document::Time start, end, time;
    bool isHeard;
};
std::vector<SceneSound> GetSceneSounds(const BE::IClipTrackItemRef& inMix);

// The clock of a camera or a recorder runs a little fast or slow. At the first time it is in step. A later clap lies at
// the wrong time, and belongs to the right one. All three are times of the scene. All files on the track are corrected,
// but not their copies in layouts: do the same there. What a camera records later keeps its old speed, so wait until it
// has stopped.
struct CorrectDrift {
    BE::ISequenceRef mScene;
    BE::ITrackRef mTrack;
    Document::Time mFirst, mWrong, mRight;

    void Commit(BE::ITransaction& transaction) const;
};

// Picture in picture: the slides large, and the speaker small in a corner. The cameras, from bottom to top, are copied
// into a sequence of their own, which becomes one more camera of the scene. It is answered: scale its clips by their
// Motion.
BE::ISequenceRef AddLayout(Document& ioDocument, const BE::ISequenceRef& inScene, const std::vector<int>& inCameras,
                           const kelcore::UTF16String& inName);

void Cameras(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
