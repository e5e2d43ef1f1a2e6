#pragma once
#include "BE/Editing.h"

// The title is a value of its shot, so it is as long as that, and goes wherever that goes.
struct SetTitle {
    BE::ITrackItemRef mShot;
    kelcore::UTF16String mText;

    void Commit(BE::ITransaction& transaction) const;
};
kelcore::UTF16String GetTitle(const BE::ITrackItemRef& inShot);
