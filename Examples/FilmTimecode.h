#pragma once
#include "BE/Core/Keys.h"
#include "Document.h"

// The engine counts from zero. Where a film begins at 10:00:00:00, that is a value of the room's own on the sequence.
// With semicolons it stands for drop-frame numbers, also in a film from zero: 00;00;00;00.
inline constexpr BE::Key kFirstTimecode{"Room.FirstTimecode"};

Document::Time GetFirstTimecode(const BE::ISequenceRef& inSequence);
Document::Time ReadTimecode(const BE::ISequenceRef& inSequence, const kelcore::UTF16String& inText);
kelcore::UTF16String ShowTimecode(const BE::ISequenceRef& inSequence, const Document::Time& inTime);
