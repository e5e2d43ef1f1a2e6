#include "Sequence/TrackTest.h"

#include "TestCode/Sequence/Picture.h"

namespace BE::Test {

// The letter of a media is in its path, so it survives a load.
std::string TrackTest::Draw(const ClipTrackRef& inTrack)
{
    Painter painter;
    for (TrackItem* const item : inTrack->GetClipItemTrack().GetStoredItems()) {
        const IMediaContentRef content(ClipTrack::AsClip(item).GetClip()->GetContent());
        if (content) painter.NameAs(item, std::string(1, char(content->GetMedia()->GetFilePath().back())));
    }
    std::string text;
    for (const std::string& word : painter.Print(IClipTrackRef(inTrack))) text += (text.empty() ? "" : " ") + word;
    return text;
}

} // namespace BE::Test
