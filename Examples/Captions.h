#pragma once
#include "Document.h"

// A word, or a line of several, with its times.
struct Speech {
    BE::IMasterClipRef mFootage; // who speaks
    Document::Time mStart, mEnd;
    kelcore::UTF16String mText;
};
using Speeches = std::vector<Speech>;

// The words of footage, with the times of its file. They belong to the footage, so they stay with its sound whatever
// happens to the clips, and a corrected word is right in all films. A translation has the name of its language, and
// stands beside them. A scene can have words, too, with the times of the scene: then those of its footage do not count.
struct SetWords {
    BE::IMasterClipRef mFootage;
    Speeches mWords;
    std::string mLanguage = {};

    void Commit(BE::ITransaction& transaction) const;
};
Speeches GetWords(const BE::IMasterClipRef& inFootage, const std::string& inLanguage = {});

// A new file of the footage begins elsewhere. In all languages its words are this much later in it, or earlier below 0.
struct MoveWords {
    BE::IMasterClipRef mFootage;
    Document::Time mLater;

    void Commit(BE::ITransaction& transaction) const;
};

// The words that are heard in the film, with the times of the film. A word that a cut halves belongs to the side with
// its middle. What is muted, or plays backwards, has none.
Speeches ListWords(const BE::ISequenceRef& inFilm, const std::string& inLanguage = {});

// Words become captions. A new one begins after a pause or the end of a sentence, and before the line gets too long.
Speeches MakeCaptions(const Speeches& inWords);

// Subtitle files count in milliseconds. The first picture that shows a subtitle is the nearest one.
ORX::SInt64 ToMilliseconds(const Document::Time& inTime);
Document::Time ToPicture(ORX::SInt64 inMilliseconds, const kelmediatypes::FrameRate& inRate);
std::string WriteSubtitles(const Speeches& inCaptions); // the text of an SRT file

// Subtitles that the user moves, trims and cuts by hand: a clip for each, on a new track of pictures, which is
// answered. The text is a value of the clip (SetTitle in Everybody.h). The track is muted, so no rendered picture
// contains it. Where two lines overlap, the later one covers the earlier one.
BE::ITrackRef AddSubtitles(Document& ioDocument, const BE::ISequenceRef& inFilm, const Speeches& inLines,
                           const BE::ITrackRef& inTrack = nullptr); // or onto a track of others
Speeches ListSubtitles(const BE::ITrackRef& inTrack);
bool HoldsOnlySubtitles(const BE::ITrackRef& inTrack); // so nothing is lost when the track is muted

// Those that are seen in a clip of another sequence, which plays the film of the track, with the times of that
// sequence. A clip that plays backwards has none.
Speeches ListSubtitles(const BE::ITrackRef& inTrack, const BE::ITrackItemRef& inClip);

// A subtitle that an edit has halved still shows all of its text, also the words that are gone. These are the subtitles
// that have another length or text than before the edit, so that the user can correct them.
Speeches ListChangedSubtitles(Speeches inBefore, const BE::ITrackRef& inTrack);

// A recording that runs along with a speaker, such as that of his screen, becomes a part of his shot. Edits of the shot
// then keep it in step. Replace throws for such a shot, so lock the tracks of the recording for that.
struct LinkRecording {
    BE::ISequenceRef mFilm;
    BE::ITrackItemRef mSpeaker, mRecording;

    void Commit(BE::ITransaction& transaction) const;
};

// Plays a course that is cut by its words.
void Captions(const kelcore::UTF16String& inFolder, const Document::SourceFactory& inPreviews);
