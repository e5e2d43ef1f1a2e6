#include "FilmTimecode.h"

#include "BE/Core/IProperties.h"
#include "BE/Core/SerializeableValue.h"
#include "ORX/Timecode.h"

using kelcore::UTF16String;
using namespace BE;
using namespace kelmediatypes;

namespace {

UTF16String GetFirstText(const ISequenceRef& inSequence)
{
    SerializeableValue<UTF16String> first;
    IPropertiesRef(inSequence)->GetValue(kFirstTimecode, first);
    return first.GetValue();
}

// The frame rate says how many numbers a second has. The time display says only which of them are left out.
TimeDisplay GetDisplay(const ISequenceRef& inSequence)
{
    const FrameRate rate = inSequence->GetVideoFrameRate();
    if (GetFirstText(inSequence).find(u';') != UTF16String::npos) {
        if (rate == kFrameRate_VideoNTSC) return kTimeDisplay_2997DropTimecode;
        if (rate == kFrameRate_VideoNTSC_HD) return kTimeDisplay_5994DropTimecode;
    }
    return kTimeDisplay_None;
}

} // namespace

TickTime ReadTimecode(const ISequenceRef& inSequence, const UTF16String& inText)
{
    return ORX::Timecode::StringToTime(inText, inSequence->GetVideoFrameRate(), GetDisplay(inSequence), false);
}

TickTime GetFirstTimecode(const ISequenceRef& inSequence) { return ReadTimecode(inSequence, GetFirstText(inSequence)); }

UTF16String ShowTimecode(const ISequenceRef& inSequence, const TickTime& inTime)
{
    const TickTime time = GetFirstTimecode(inSequence) + inTime;
    return ORX::Timecode(time, inSequence->GetVideoFrameRate(), GetDisplay(inSequence)).GetString();
}
