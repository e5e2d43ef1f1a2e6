#pragma once
#include "BE/Editing.h"

namespace Recipes {

// An edge, a cut or the footage of a shot moves, and the rest of the film stays. It goes as far as footage and
// neighbours allow, and throws where that is not at all. Pass what SelectShot answers, or SelectOne for a picture or a
// sound alone.

// | A |  B  |  ->  | A |   | B |
BE::IActionRef Trim(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inClips,
                    BE::SequenceTrimType inSide, const kelmediatypes::TickTime& inWish);
// | A | B |  ->  |  A  |B|        The sound goes along. It stays for a picture alone, and beside a silent one, unless a
//                                 face would have no words there. A chapter that begins there goes along, with its
//                                 song.
BE::IActionRef Roll(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inClips,
                    BE::SequenceTrimType inSide, const kelmediatypes::TickTime& inWish);
// | cde |  ->  | bcd |        With a wish above zero.
BE::IActionRef Slip(const BE::ISequenceRef& inSequence, const BE::ITrackItemSelectionRef& inClips,
                    const kelmediatypes::TickTime& inWish);

} // namespace Recipes
