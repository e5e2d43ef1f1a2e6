/*
 * Takes the first timecode of footage from its title, and tells by the end of that title whether
 * there is sound. GetStart parses the name, and GetTimecode adds a time counted from the first
 * picture. The provider passes its path to OpenTimedFootage and turns a null from there into an
 * error result.
 */
#include "TimedFootage.h"

#include "BE/Core/MediaTypes.h"
#include "BE/Media/Relinking.h"
#include "ORX/Timecode.h"

using kelcore::UTF16String;
using kelcore::utility::Guid;
using namespace BE;
using namespace kelmediatypes;
using Deprecated::IMediaInfoRef;

ORX::UInt32 TimedFootage::HasStream(const Guid& inMediaType)
{
    return inMediaType != kMediaType_Audio || !GetTitle(0).ends_with(u"mute");
}

// Our recorders leave out no numbers. With drop-frame numbers, pass the time display of those.
TickTime TimedFootage::GetStart()
{
    return ORX::Timecode::StringToTime(GetTitle(0), GetPictureRate(), kTimeDisplay_None, /*unused*/ false);
}

UTF16String TimedFootage::GetTimecode(const TickTime& inTime)
{
    // A file that starts at 10:00:02:00 gives 10:00:05:00 for a time of three seconds.
    return ORX::Timecode(GetStart() + inTime, GetPictureRate(), kTimeDisplay_None).GetString();
}

IMediaInfoRef OpenTimedFootage(const UTF16String& inPath)
{
    if (inPath == kTitlePath) return OpenFootage(inPath);
    const auto footage = ORX::NewInstance<TimedFootage>(inPath);
    return footage->OpenStreams() ? IMediaInfoRef(footage) : nullptr;
}

ORX::Result TimedFootageProvider::GetMediaInfo(Guid&, UTF16String& ioFilePath, UTF16String&, MF::BinaryData&,
                                               PluginDependencyMap&, bool, const FrameRate&, const PixelAspectRatio&,
                                               const ORX::ParamRect&, const FrameRate&, IMediaInfoRef& outInfo)
{
    outInfo = OpenTimedFootage(ioFilePath);
    return outInfo ? ORX::kResult_Success : kResult_MediaFileNotFound;
}
