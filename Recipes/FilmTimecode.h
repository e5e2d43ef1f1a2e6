#pragma once
#include "BE/Core/Keys.h"
#include "BE/Editing.h"

// The engine counts from zero. Where a film begins at 10:00:00:00, that is a value of the room's own on the sequence.
// With semicolons it stands for drop-frame numbers, also in a film from zero: 00;00;00;00.
inline constexpr BE::Key kFirstTimecode{"Room.FirstTimecode"};

kelmediatypes::TickTime GetFirstTimecode(const BE::ISequenceRef& inSequence);
kelmediatypes::TickTime ReadTimecode(const BE::ISequenceRef& inSequence, const kelcore::UTF16String& inText);
kelcore::UTF16String ShowTimecode(const BE::ISequenceRef& inSequence, const kelmediatypes::TickTime& inTime);
