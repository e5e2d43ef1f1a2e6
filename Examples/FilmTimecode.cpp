#include "FilmTimecode.h"

#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "ORX/Timecode.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

TickTime ReadTimecode(const ISequenceRef& inSequence, const UTF16String& inText)
{
    return ORX::Timecode::StringToTime(inText, inSequence->GetVideoFrameRate(), kTimeDisplay_25Timecode, false);
}

TickTime GetFirstTimecode(const ISequenceRef& inSequence)
{
    SerializeableValue<UTF16String> first;
    IPropertiesRef(inSequence)->GetValue(kFirstTimecode, first);
    return ReadTimecode(inSequence, first.GetValue());
}

UTF16String ShowTimecode(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const TickTime time = GetFirstTimecode(inSequence) + inTime;
    return ORX::Timecode(time, inSequence->GetVideoFrameRate(), kTimeDisplay_25Timecode).GetString();
}
