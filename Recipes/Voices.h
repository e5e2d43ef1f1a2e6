#pragma once
#include <map>

#include "Companions.h"

namespace Recipes {

// The voices near an edit, each with those who are heard beside it, in times of its source. Afterwards nobody else may
// be for more than a tenth of a second, and these only where somebody was. Else the voice begins a little earlier or
// later, or the edit throws.
struct Speech {
    BE::IMasterClipRef who;
    kelmediatypes::TickTime start, end, source = {};
};
using Talk = std::vector<Speech>;
struct Voice {
    BE::ITrackItemRef clip;
    kelmediatypes::TickTime start; // before the edit
    Talk talk;
};
using Voices = std::vector<Voice>;
Voices FindVoices(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inStart,
                  const kelmediatypes::TickTime& inEnd);
void KeepVoicesAlone(BE::ITransaction& transaction, const BE::ISequenceRef& inSequence, const Voices& inBefore);

// Which of their words lie on which footage. When the film moves, another picture may get a few, and no more.
using Told = std::map<std::pair<BE::ITrackItemRef, BE::IMasterClipRef>,
                      std::pair<kelmediatypes::TickTime, kelmediatypes::TickTime>>;
Told FindWhatIsTold(const BE::ISequenceRef& inSequence, const Voices& inVoices);
void KeepVoicesOnPictures(const BE::ISequenceRef& inSequence, const Voices& inVoices, Told inBefore);

} // namespace Recipes
