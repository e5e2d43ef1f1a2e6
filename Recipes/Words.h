#pragma once
#include "BE/Editing.h"

// A word, or a line of several, with its times.
struct Speech {
    BE::IMasterClipRef mFootage; // who speaks
    kelmediatypes::TickTime mStart, mEnd;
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
    kelmediatypes::TickTime mLater;

    void Commit(BE::ITransaction& transaction) const;
};

// The words that are heard in the film, with the times of the film. A word that a cut halves belongs to the side with
// its middle. What is muted, or plays backwards, has none.
Speeches ListWords(const BE::ISequenceRef& inFilm, const std::string& inLanguage = {});
