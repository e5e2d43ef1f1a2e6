#pragma once
#include <gtest/gtest.h>

#include "BE/Clip/MasterClipFactory.h"
#include "Support/DocumentTexts.h"
#include "Support/FakeDiscHost.h"
#include "Support/TestMedia.h"

namespace BE::Test {

struct DiscTest : testing::Test {
    static IMasterClipRef MakeClip(const MediaFile& inFile = {})
    {
        return MasterClipFactory::CreateMasterClip({MakeMedia(inFile)}, kelmediatypes::kTimeDisplay_Frames);
    }

    // "Title" with its third and fourth letter in another format, and all but the first and last selected.
    static void MixFormats(FakeItem& ioText)
    {
        ioText.SetFont(2, 2, u"Serif", u"Bold", FontStyle(-1));
        ioText.SetSize(2, 2, 12.5);
        ioText.SetColor(2, 2, {0x0000FF});
        ioText.SetUnderline(2, 2, true);
        ioText.SetJustification(TextJustification(0x80000001));
        ioText.state.firstSelected = 1;
        ioText.state.selectedCount = 3;
    }

    const MediaHost mHost;
    const IDVDLayoutTreeRef mTree = DVDFactory::CreateDVDLayoutTree();
};

} // namespace BE::Test
