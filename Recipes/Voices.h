#pragma once
#include "Companions.h"

namespace Recipes {

// A voice lies over its pictures, and nobody talks into it. So an edit compares what is beside a voice with what was
// there before.
struct Neighbour { // a picture, or somebody who is heard
    BE::IMasterClipRef footage;
    bool isHeard;
    kelmediatypes::TickTime start, end; // since the voice began
    kelmediatypes::TickTime source;     // what is seen or heard first
    kelmediatypes::TickTime played;     // how much of it: a shot can play fast
};
struct Voice {
    BE::ITrackItemRef clip;
    kelmediatypes::TickTime start; // before the edit
    std::vector<Neighbour> neighbours;
};
using Voices = std::vector<Voice>;
Voices FindVoices(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                  const kelmediatypes::TickTime& inEnd);

// If somebody would be heard for longer beside a voice, this begins a little earlier or later, or the edit throws.
void KeepVoicesAlone(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Voices& inBefore,
                     const Change& inChange = {});

// When the film moves, each picture keeps its words, except where the user changes the order of the pictures.
void KeepVoicesOnPictures(const BE::ISequenceRef& inSequence, const Voices& inBefore, const Change& inChange);

} // namespace Recipes
