#pragma once
#include "BE/Host/Plugins.h"
#include "Document.h"

// A look is an effect with a value of the room's own, which all copies keep. By that it is found again.
BE::IComponentRef AddLook(Document& ioDocument, const BE::ITrackItemRef& inClip, const BE::IVideoFilterRef& inPlugin);
BE::IComponentRef FindLook(const BE::ITrackItemRef& inClip); // or an empty reference

// Gives a clip the look of another one. When the user has changed that, do it again: the old copy goes.
struct PasteLook {
    BE::ISequenceRef mSequence;
    BE::ITrackItemRef mFrom, mTo;

    void Commit(BE::ITransaction& transaction) const;
};
